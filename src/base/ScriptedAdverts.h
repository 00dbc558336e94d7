#pragma once

#include "base/Adverts.h"
#include "base/Owner.h"
#include "base/Time.h"

namespace tilvora {

/// Adverts that come and close by themselves. Each one is loaded after a second and seen for three.
class ScriptedAdverts final : public Adverts, public Owner {
public:
    AdvertConsent choice{.status = AdvertConsent::Obtained, .isPersonalised = true};
    AdvertPlace place = AdvertPlace::Outside;
    bool hasForm = true;         // to ask the player with
    bool isAnswered = true;      // else the player closes the question
    bool isAway = false;         // nothing can be loaded
    bool canOpen = true;         // what was loaded
    double opensAfter = 0;       // seconds
    bool isWatchedToEnd = true;  // a video, by the player
    std::string story;           // what the game has asked for: "load video, show video, "

    bool isAvailable() const override { return true; }
    void loadConsent(const Callback<bool>& done) override { done(true); }
    AdvertConsent consent() const override { return choice; }
    bool showConsentForm(const Callback<>& chosen) override {
        story += "ask, ";
        if (!hasForm) return false;
        time().after(1, this, &ScriptedAdverts::choose, chosen);
        return true;
    }
    void start(const std::string&, const Callback<bool>& ready, const Callback<AdvertNews>& news) override {
        _news = news;
        ready(true);
    }
    void load(AdvertKind kind, const std::string& unit, bool isPersonalised) override {
        note(isPersonalised ? "load" : "load impersonal", kind, " " + unit);
        time().after(1, this, &ScriptedAdverts::tell, kind, isAway ? AdvertNews::Failed : AdvertNews::Loaded);
    }
    AdvertPlace show(AdvertKind kind) override {
        note("show", kind);
        if (!canOpen) return AdvertPlace::None;
        const bool isPaid = kind == AdvertKind::RewardedVideo && isWatchedToEnd;
        time().after(opensAfter, this, &ScriptedAdverts::tell, kind, AdvertNews::Opened);
        if (isPaid) time().after(opensAfter + 2, this, &ScriptedAdverts::tell, kind, AdvertNews::Rewarded);
        time().after(opensAfter + 3, this, &ScriptedAdverts::tell, kind, AdvertNews::Closed);
        return place;
    }

private:
    void choose(const Callback<>& chosen) {
        if (isAnswered) choice.status = AdvertConsent::Obtained;
        chosen();
    }
    void note(const std::string& wish, AdvertKind kind, const std::string& more = "") {
        story += wish + (kind == AdvertKind::RewardedVideo ? " video" : " advert") + more + ", ";
    }
    void tell(AdvertKind kind, AdvertNews::Event event) { _news({kind, event, ""}); }

    Callback<AdvertNews> _news;
};

}  // namespace tilvora
