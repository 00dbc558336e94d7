#pragma once

#include <functional>
#include <stdexcept>
#include <string>
#include <utility>

namespace tilvora {

/// The managers, containers and big models that exist once. They are taken down in the reverse order of their making,
/// so that a test can start a fresh client as often as it likes.
class Singles {
public:
    static void takeDown();

private:
    template <class T>
    friend class Single;
    static void keep(std::function<void()> destroy);
};

/// `class RoomCatalogue : public Single<RoomCatalogue>`, then `RoomCatalogue::instance()`.
/// A subclass takes the place of its base when it is made before anyone asks, as `LogicProtocol` does.
template <class T>
class Single {
public:
    /// Made at the first use when it needs nothing for it.
    static T& instance() {
        if (!_instance) {
            if constexpr (std::is_default_constructible_v<T>) {
                make<T>();
            } else {
                throw std::logic_error("Asked for a manager that nobody has made yet");
            }
        }
        return *static_cast<T*>(_instance);
    }
    static bool exists() { return _instance != nullptr; }

    template <class Actual = T, class... Args>
    static Actual& make(Args&&... args) {
        auto* made = new Actual(std::forward<Args>(args)...);
        Singles::keep([made] { delete made; });
        return *made;
    }

    Single(const Single&) = delete;
    Single& operator=(const Single&) = delete;

protected:
    /// `name` for the message of a second construction: "LogicManager already created".
    explicit Single(const char* name) {
        if (_instance) throw std::logic_error(std::string(name) + " already created");
        _instance = this;
    }
    ~Single() {
        if (_instance == this) _instance = nullptr;
    }

private:
    static inline Single* _instance = nullptr;
};

}  // namespace tilvora
