#pragma once

#include "logic/interface/InboxEvents.h"

namespace tilvora {

// Inboxes for pictures, and for the test of all words.
GeneralModelEvent::InboxUpdate fullInbox();
GeneralModelEvent::InboxUpdate giftsOnly();
GeneralModelEvent::InboxUpdate oneLetter();
GeneralModelEvent::InboxUpdate emptyInbox();

}  // namespace tilvora
