#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/Current.h"
#include "base/Owner.h"
#include "device/Node.h"

namespace tilvora {

/// A question with up to eleven answers and "Cancel". One at a time: a second one replaces the first, which hears
/// nothing.
class Dialogs : public Owner, public Current<Dialogs> {
public:
    static constexpr size_t MOST = 11;

    /// `operation(int)` hears which option was chosen, from 0; nothing when it was cancelled.
    template <class Class, class Member>
    void choose(const std::string& title, const std::vector<std::string>& options, const std::string& cancel,
                Class* owner, Member operation) {
        show(title, options, cancel, owner->life(), [=](int option) { (owner->*operation)(option); });
    }
    void close();
    bool isOpen() const { return _window != nullptr; }

    void onChosen(int option);

private:
    void show(const std::string& title, std::vector<std::string> options, const std::string& cancel,
              std::weak_ptr<const void> life, std::function<void(int)> chosen);

    NodePtr _window;
    std::weak_ptr<const void> _life;
    std::function<void(int)> _chosen;
};

inline Dialogs& dialogs() {
    return Dialogs::current();
}

}  // namespace tilvora
