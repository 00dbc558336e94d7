#pragma once

#include "base/Fields.h"
#include "localserver/Accounts.h"

namespace tilvora::localserver {

/// As any client reads a player, and as the server keeps one. The secrets are not among them, and neither is the user
/// name: it opens the account.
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
                                             {"Birthday", &Account::birthday},
                                             {"Gender", &Account::gender},
                                             {"AvatarUrl", &Account::avatar},
                                             {"CountryCode", &Account::country},
                                             {"RoomID", &Account::roomID},
                                             {"PracticeRoomID", &Account::practiceRoomID},
                                             {"TotalGamesPlayed", &Account::gamesPlayed},
                                             {"TotalGamesWon", &Account::gamesWon},
                                             {"PlayNowMinPref", &Account::shortestTurn},
                                             {"PlayNowMaxPref", &Account::longestTurn}};

}  // namespace tilvora::localserver
