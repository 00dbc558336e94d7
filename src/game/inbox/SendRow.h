#pragma once

#include "base/Callback.h"
#include "ui/list/ListRow.h"

namespace tilvora {

/// What an inbox with hardly anything in it offers instead: to send gifts to friends, and what gifts are.
struct SendOffer {
    bool isEmpty = true;   // else there is one letter above
    double height = 1;     // beside a usual row: all that is left of the list
    bool canSend = false;  // there is a social network
    Callback<> explain, sendBooster, sendLottery;
    bool operator==(const SendOffer&) const = default;
};

class SendRow final : public RowOf<SendOffer> {
public:
    using RowOf::RowOf;
    double share() const override { return data().height; }

protected:
    void init() override;

private:
    void addPicture(double middle);
    void addGifts(double middle);
    /// "What is this?", centred there.
    void addQuestion(double centre, double middle);
};

}  // namespace tilvora
