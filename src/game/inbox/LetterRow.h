#pragma once

#include <optional>
#include <string>

#include "framework/records/CommunityRequest.h"
#include "game/inbox/Answer.h"
#include "logic/model/CampaignsDataManager.h"
#include "ui/pieces/Label.h"

namespace tilvora {

/// A gift or a wish, as a row shows it.
struct Letter {
    std::string name;                   // of its button
    std::optional<std::string> avatar;  // the sender's; without one it comes from the game
    Label::Words from, words;
    std::string button;  // the piece of art; "" when there is nothing to press
    Answer answer = Answer::None;
    Callback<> press;
    bool operator==(const Letter&) const = default;
};

/// What a request becomes by the player's press; "" when it can only be read.
std::string nextStatus(const CommunityUserRequest& request);
/// The social network's id of the friend; "" when there is none.
std::string friendOf(const CommunityUserRequest& request);
/// Taking a friend's gift sends one back, and answering a friend's wish fulfils it. Guests can do neither.
bool sendsBack(const CommunityUserRequest& request);

Letter letterOf(const CommunityUserRequest& request);
/// The gift for a purchase; or what the service says of a campaign that is neither this nor a mission.
Letter letterOf(const CampaignsDataManager::Campaign& bundle);

class LetterRow final : public RowOf<Letter> {
public:
    using RowOf::RowOf;

protected:
    void init() override;

private:
    void addWords(double left, double right);
    NodePtr picture(double side) const;
};

}  // namespace tilvora
