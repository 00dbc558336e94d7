#pragma once

#include "base/Xml.h"

namespace tilvora::localserver {

struct Account;

/// The two campaigns that pay for adverts: coins for a video, and an advert between two games.
void addAdvertCampaigns(Xml& campaigns, const Account& account);
/// Whether it was one of them. A video brings its coins each time; the adverts between games end.
bool collectAdvert(int campaign, Account& account);

}  // namespace tilvora::localserver
