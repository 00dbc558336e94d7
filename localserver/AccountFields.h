#pragma once

#include "base/Fields.h"
#include "localserver/Accounts.h"

namespace tilvora::localserver {

/// What every client may read of a player. The server keeps more: secrets, and the user name, which opens the account.
constexpr Field<Account> ACCOUNT_FIELDS[] = {{"UserID", &Account::id},
                                             {"DisplayName", &Account::displayName},
                                             {"MembershipID", &Account::membershipID},
                                             {"UserBalance", &Account::balance},
                                             {"ActivatedBoosters", &Account::boosters},
                                             {"ActivatedLottery", &Account::lottery},
                                             {"PlayerSkill", &Account::skill},
                                             {"PlayerRank", &Account::rank},
                                             {"PlayerRankPercent", &Account::rankPercent},
                                             {"PlayerScore", &Account::score},
                                             {"JoinDate", &Account::joined},
                                             {"AvatarUrl", &Account::avatar},
                                             {"CountryCode", &Account::country},
                                             {"RoomID", &Account::roomID},
                                             {"PracticeRoomID", &Account::practiceRoomID},
                                             {"TotalGamesPlayed", &Account::gamesPlayed},
                                             {"TotalGamesWon", &Account::gamesWon}};

/// What the player reads besides.
constexpr Field<Account> WISH_FIELDS[] = {{"PlayNowMinPref", &Account::shortestTurn},
                                          {"PlayNowMaxPref", &Account::longestTurn}};

}  // namespace tilvora::localserver
