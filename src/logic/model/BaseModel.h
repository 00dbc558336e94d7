#pragma once

#include <functional>
#include <vector>

#include "base/Events.h"
#include "framework/ScreenState.h"

namespace tilvora {

/// Whether the views see a move at once, or only where many of them lead.
enum class Show { Yes, No };

/// A part of the game's state that tells its views what changed. One message of the server is applied to all models it
/// touches, then each is refreshed: the views see the whole message or nothing of it.
class BaseModel : public Owner, public EventSource {
public:
    /// Sends the events that wait, oldest first. What their listeners queue waits for the next time.
    void refresh();

protected:
    BaseModel() = default;

    template <class Payload>
    void queue(const EventType<Payload>& type, std::type_identity_t<Payload> payload) {
        _standbyEvents.push_back([this, &type, payload = std::move(payload)]() mutable { send(type, payload); });
    }
    void queue(const EventType<>& type) {
        _standbyEvents.push_back([this, &type] { send(type); });
    }
    /// False in the background: the state then changes without news, and the return brings the table's whole state.
    static bool isSeen() { return !ScreenState::isBackground; }

private:
    std::vector<std::function<void()>> _standbyEvents;
};

}  // namespace tilvora
