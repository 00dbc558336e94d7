#pragma once

#include <stdexcept>

namespace tilvora {

/// Base of the services that exist once for each platform: `class Files : public Current<Files>`.
/// The object made last is in use; when it ends, the one before it is again.
template <class Service>
class Current {
public:
    static Service& current() {
        if (!_current) throw std::logic_error("No platform: make one before anything asks for its services");
        return *static_cast<Service*>(_current);
    }
    static bool exists() { return _current != nullptr; }

    Current(const Current&) = delete;
    Current& operator=(const Current&) = delete;

protected:
    Current() : _before(_current) { _current = this; }
    ~Current() { _current = _before; }

private:
    Current* _before;
    static inline Current* _current = nullptr;
};

}  // namespace tilvora
