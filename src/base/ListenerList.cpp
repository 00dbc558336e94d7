/*
 * Keeps listeners in the order they joined and calls those whose key matches. The list is held by
 * shared pointer and removal just marks an entry as ended, so a callback may add, remove or
 * destroy the sender while a delivery walks the list. Marked entries are erased when no delivery
 * is under way any more.
 */
#include "base/ListenerList.h"

#include <algorithm>

#include "base/Errors.h"

namespace tilvora {

ListenerList::~ListenerList() {
    // A delivery under way shares this list; emptied, it ends its loop after the current call.
    if (_list) _list->listeners.clear();
}

void ListenerList::add(Listener listener) {
    if (listener.life.expired()) return;
    if (!_list) _list = std::make_shared<List>();
    // Erasing shifts entries, and a running delivery walks by index.
    if (_list->deliveries == 0) closeGaps(*_list);
    for (const Listener& other : _list->listeners) {
        // An ended listener doesn't count as the same, since a new owner may stand at its old
        // address.
        if (other.key == listener.key && other.owner == listener.owner && other.operation == listener.operation &&
            !other.life.expired())
            return;
    }
    _list->listeners.push_back(std::move(listener));
}

void ListenerList::remove(Key key, const Owner* owner, const Operation& operation) {
    if (!_list) return;
    for (Listener& listener : _list->listeners) {
        if (listener.key == key && listener.owner == owner && listener.operation == operation) {
            // Without its life the entry counts as expired at once, yet keeps its place for
            // deliveries that are walking the list.
            listener.life.reset();
            _list->hasGaps = true;
        }
    }
}

bool ListenerList::has(Key key) const {
    return _list && std::ranges::any_of(_list->listeners, [&](const Listener& listener) {
               return listener.key == key && !listener.life.expired();
           });
}

void ListenerList::deliver(Key key, void* payload) {
    deliverTo(key, payload, nullptr);
}

void ListenerList::deliverOnce(Key key, void* payload, Heard& heard) {
    deliverTo(key, payload, &heard);
}

void ListenerList::deliverTo(Key key, void* payload, Heard* heard) {
    if (!_list) return;
    // Keeps the list alive if a call destroys the sender; from here on only this pointer is used,
    // no member.
    const std::shared_ptr<List> list = _list;
    // Fixed before the first call: with 3 listeners, one that joins during the delivery becomes
    // the fourth and isn't reached.
    const size_t count = list->listeners.size();
    ++list->deliveries;
    for (size_t i = 0; i < count && i < list->listeners.size(); ++i) {
        const Listener& listener = list->listeners[i];
        if (listener.key != key) continue;
        if (listener.life.expired()) {
            list->hasGaps = true;
            continue;
        }
        if (heard) {
            const std::pair who(listener.owner, listener.operation);
            if (std::ranges::find(*heard, who) != heard->end()) continue;
            // Noted before the call, so a nested delivery with the same list of heard ones leaves
            // this listener out too.
            heard->push_back(who);
        }
        // Copied, since the list may grow and move during the call.
        const Call call = listener.call;
        void* const object = listener.object;
        const Operation operation = listener.operation;
        guarded([&] { call(object, operation, payload); });
    }
    // Nested deliveries count as well, so the outermost one clears up.
    if (--list->deliveries == 0) closeGaps(*list);  // the sender itself may be gone
}

void ListenerList::closeGaps(List& list) {
    // Ended owners are noticed in deliveries; a list that is only added to looks for them whenever it is full.
    if (!list.hasGaps && list.listeners.size() < list.listeners.capacity()) return;
    std::erase_if(list.listeners, [](const Listener& listener) { return listener.life.expired(); });
    list.hasGaps = false;
}

}  // namespace tilvora
