#pragma once

#include <memory>

#include "ui/popups/Window.h"

namespace tilvora {

/// At a table of the player's own, until the first friend comes: calls them.
std::shared_ptr<Window> makeWaitingForFriends(Message message);
/// A friend can be joined.
std::shared_ptr<Window> makeFriendIsOnline(Message message);

}  // namespace tilvora
