#pragma once

#include <string>

#include "base/Owner.h"
#include "base/Single.h"

namespace tilvora {

struct RestReply;

/// Loads the profiles of the players at the table. An answer goes to whoever has that membership by then.
class ProfileLoads : public Owner, public Single<ProfileLoads> {
public:
    ProfileLoads() : Single("ProfileLoads") {}
    void load(const std::string& membershipID);

private:
    void onProfile(RestReply& reply);
};

}  // namespace tilvora
