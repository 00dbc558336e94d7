#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

#include "base/Operation.h"
#include "base/Owner.h"

namespace tilvora {

/// An owner and its operation, to be called once or often. Calls nothing after the owner's end, nor when it is empty.
///
///     Callback<HttpReply> done(this, &Catalogue::onReply);     // void onReply(HttpReply&), or without the reply
///     Callback<> press(this, &Home::onTile, index);            // void onTile(int index)
///
/// What holds it may end during the call. Values given with the operation come first and are copied.
template <class... Payload>
class Callback {
public:
    Callback() = default;
    template <class Class, class Member, class... Values>
    Callback(Class* owner, Member operation, Values... values) : _life(owner->life()), _operation(operation) {
        static_assert(std::is_base_of_v<Owner, Class>, "who is called is an Owner");
        _call = std::make_shared<const Call>([owner, operation, ... values = std::move(values)](Payload&... payload) {
            if constexpr (std::is_invocable_v<Member, Class*, const Values&..., Payload&...>) {
                (owner->*operation)(values..., payload...);
            } else {
                (owner->*operation)(values...);
            }
        });
    }

    void operator()(Payload&... payload) const {
        if (_life.expired()) return;
        const std::shared_ptr<const Call> call = _call;
        (*call)(payload...);
    }
    void operator()(Payload&&... payload) const
        requires(sizeof...(Payload) > 0)
    {
        (*this)(payload...);
    }

    /// False when it is empty or its owner has ended.
    explicit operator bool() const { return !_life.expired(); }

    /// Equal when owner and operation are, whatever values were given with them.
    bool operator==(const Callback& other) const {
        return !_life.owner_before(other._life) && !other._life.owner_before(_life) && _operation == other._operation;
    }

private:
    using Call = std::function<void(Payload&...)>;

    std::weak_ptr<const void> _life;
    std::optional<Operation> _operation;
    std::shared_ptr<const Call> _call;
};

}  // namespace tilvora
