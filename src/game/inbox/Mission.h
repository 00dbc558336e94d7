#pragma once

#include <string>
#include <vector>

#include "logic/model/CampaignsDataManager.h"
#include "ui/pieces/Label.h"

namespace tilvora {

/// A mission as the player reads it: what is to be done, how much of it is, and where it goes on.
struct Mission {
    using State = CampaignsDataManager::MissionState;
    struct Room {
        int category = 0;
        std::string name;  // of its art and texts
        int price = 0, fromSkill = 0;
        int target = 0, games = 0;  // at most the target
    };

    std::string title;  // "PlayRoom" counts games, "WinRoom" those that are won
    State state = State::STATE_FIRST;
    std::vector<Room> rooms;  // one or two
    Gift prize;

    int gamesLeft() const;
    int percent() const;
    /// The room to play in: the more expensive one of two, until its games are done.
    const Room& next() const;
    Label::Words words() const;
    void finish();
};

/// With the games that this device has counted, or those of the service when the time is over.
Mission missionOf(const CampaignsDataManager::Campaign& campaign);

}  // namespace tilvora
