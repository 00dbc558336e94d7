#pragma once

#include <string>

#include "base/Single.h"
#include "logic/community/RESTProtocol.h"

namespace tilvora {

/// Brings the profiles of those at the table. An answer goes to the seat that has that membership by then.
class ProfileLoads : public Owner, public Single<ProfileLoads> {
public:
    ProfileLoads() : Single("ProfileLoads") {}
    void load(const std::string& membershipID);

private:
    void onProfile(RestReply& reply);
};

}  // namespace tilvora
