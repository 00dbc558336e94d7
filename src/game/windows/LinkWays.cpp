/*
 * Decides which ways of sending a room link can be offered, and moves the visible nodes of a row
 * together around its middle.
 */
#include "game/windows/LinkWays.h"

#include <algorithm>
#include <cmath>

#include "base/Services.h"
#include "framework/RoomTypesManager.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {

bool canSendLinkBy(const std::string& channel) {
    const Configuration& settings = configuration();
    // Without a share address there is nothing to send, so this comes before the channels.
    if (RoomTypesManager::instance().pwf_shareURL.empty()) return false;
    if (channel == "whatsapp") return !settings.messageLink.empty();
    if (channel == "twitter") return !settings.postLink.empty();
    if (channel == "sms") return services().sharing->isAvailable();  // phones have both
    return true;  // what no program takes is copied, for the player to paste
}

// Needs at least two nodes, the first two still at their even places, since start and gap are read
// from them even when hidden. With nodes at 0, 100, 200 and 300 and one hidden, the start moves by
// half a gap and the visible ones land at 50, 150 and 250.
void closeRanks(const std::vector<NodePtr>& row) {
    const double first = row.front()->x(), gap = row.at(1)->x() - first;
    const auto hidden = std::ranges::count_if(row, [](const NodePtr& node) { return !node->isVisible(); });
    double x = first + gap * static_cast<double>(hidden) / 2;
    for (const NodePtr& node : row) {
        if (!node->isVisible()) continue;
        // Just the place is rounded; x keeps its fraction, so rounding errors don't add up along
        // the row.
        node->setX(std::round(x));
        x += gap;
    }
}

}  // namespace tilvora
