#pragma once

#include <string_view>

#include "base/ListenerList.h"

namespace tilvora {

/// What can be sent: its text and the plain struct that it carries, or nothing.
///
///     /// The player's coins changed.
///     struct BalanceChanged { int balance = 0; int raised = 0; };
///     inline constexpr EventType<BalanceChanged> BALANCE{"modelUserBalance"};
template <class Payload = void>
class EventType {
public:
    constexpr explicit EventType(std::string_view text) : _text(text) {
        for (const char c : text) _hash = (_hash ^ static_cast<unsigned char>(c)) * 0x100000001b3;
    }
    constexpr std::string_view text() const { return _text; }
    ListenerList::Key key() const { return {_hash, &PAYLOAD}; }
    /// Types are equal when their texts are; a model can keep them in a table of its own.
    constexpr bool operator==(const EventType& other) const { return _hash == other._hash; }

private:
    static constexpr char PAYLOAD = 0;

    std::string_view _text;
    uint64_t _hash = 0xcbf29ce484222325;
};

/// Sends events to its listeners.
///
///     model.listen(BALANCE, this, &HomeScreen::onBalance);   // void onBalance(BalanceChanged&), or onBalance()
///     model.send(BALANCE, {.balance = 480, .raised = 25});
class EventSource {
public:
    /// `owner` hears `type` from now until it ends or stops. The same pair listens once, however often it registers.
    template <class Payload, class Class, class Member>
    void listen(const EventType<Payload>& type, Class* owner, Member operation) {
        _listeners.add<Payload>(type.key(), owner, operation);
    }
    template <class Payload, class Member>
    void unlisten(const EventType<Payload>& type, const Owner* owner, Member operation) {
        _listeners.remove(type.key(), owner, Operation(operation));
    }
    template <class Payload>
    bool hasListener(const EventType<Payload>& type) const {
        return _listeners.has(type.key());
    }

    /// When this returns, all listeners have finished. The payload goes by reference: the sender reads what they
    /// changed.
    void send(const EventType<>& type) { _listeners.deliver(type.key(), nullptr); }
    template <class Payload>
    void send(const EventType<Payload>& type, std::type_identity_t<Payload>& payload) {
        _listeners.deliver(type.key(), &payload);
    }
    template <class Payload>
    void send(const EventType<Payload>& type, std::type_identity_t<Payload>&& payload) {
        _listeners.deliver(type.key(), &payload);
    }

protected:
    EventSource() = default;
    ~EventSource() = default;

private:
    ListenerList _listeners;
};

}  // namespace tilvora
