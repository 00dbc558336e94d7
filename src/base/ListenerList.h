#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "base/Operation.h"
#include "base/Owner.h"

namespace tilvora {

/// Who listens to what at one sender. Events and touches are both delivered by it.
/// During a delivery anyone may stop, join or end, the sender too: whoever has stopped is not called any more,
/// whoever is new hears the next delivery.
class ListenerList {
public:
    /// What is listened to: a type's text and what it carries.
    struct Key {
        uint64_t text = 0;
        const void* payload = nullptr;
        bool operator==(const Key&) const = default;
    };

    ListenerList() = default;
    ~ListenerList();
    ListenerList(const ListenerList&) = delete;
    ListenerList& operator=(const ListenerList&) = delete;

    /// The same key, owner and operation count once, in their first place.
    template <class Payload, class Class, class Member>
    void add(Key key, Class* owner, Member operation) {
        static_assert(std::is_base_of_v<Owner, Class>, "who listens is an Owner");
        add({key, owner->life(), owner, owner, Operation(operation), &call<Payload, Class, Member>});
    }
    void remove(Key key, const Owner* owner, const Operation& operation);
    bool has(Key key) const;
    /// Calls all who listen to `key`, in the order of listening. An exception goes to the error hook, the others still
    /// hear.
    void deliver(Key key, void* payload);

    /// The listeners that have heard one event on its way through several senders.
    using Heard = std::vector<std::pair<const Owner*, Operation>>;
    /// Leaves out who is in `heard` already, and adds the others.
    void deliverOnce(Key key, void* payload, Heard& heard);

private:
    using Call = void (*)(void* object, const Operation&, void* payload);
    struct Listener {
        Key key;
        std::weak_ptr<const void> life;
        const Owner* owner;
        void* object;
        Operation operation;
        Call call;
    };
    struct List {
        std::vector<Listener> listeners;
        int deliveries = 0;  // under way; until they have ended nothing moves
        bool hasGaps = false;
    };

    template <class Payload, class Class, class Member>
    static void call(void* object, const Operation& operation, void* payload) {
        auto* self = static_cast<Class*>(object);
        const auto member = operation.as<Member>();
        if constexpr (std::is_void_v<Payload>) {
            (self->*member)();
        } else if constexpr (std::is_invocable_v<Member, Class*>) {
            (self->*member)();
        } else {
            (self->*member)(*static_cast<Payload*>(payload));
        }
    }

    void add(Listener listener);
    void deliverTo(Key key, void* payload, Heard* heard);
    static void closeGaps(List& list);

    std::shared_ptr<List> _list;  // outlives the sender until a delivery under way has ended
};

}  // namespace tilvora
