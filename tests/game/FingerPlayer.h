#pragma once

#include "base/Time.h"
#include "device/Stage.h"
#include "device/TextField.h"
#include "game/start/Tilvora.h"
#include "logic/interface/InboxEvents.h"
#include "tests/TestClient.h"
#include "ui/assets/AssetsManager.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {

/// The whole program, played with a finger.
class FingerPlayer : public TestClient {
public:
    FingerPlayer() : FingerPlayer(Options{}) {}
    explicit FingerPlayer(const Options& options) : TestClient(options) {}

    /// From home into the practice room, until the player's first turn.
    bool enterGame() {
        if (!goHome()) return false;
        takeBonus();
        finger().tap("practice");
        return waitForTurn();
    }
    /// Of a player who knows the game: no hint covers the table.
    bool waitForTurn() {
        return waitFor(60, [] {
            models().game.account.level.skill = 2;
            return models().game.isGameProgressStatus() && models().game.isSelfTurn();
        });
    }
    /// What home offers by itself: coins for a new player with the tutorial, and the daily bonus.
    void takeBonus() {
        wait(2);
        for (; openPopups().isOpen("BonusWindow"); wait(2)) {
            finger().tap("btnOK");
            leaveTutorial();
        }
    }
    void leaveTutorial() {
        if (!openPopups().isOpen("tutorial")) return;
        wait(2);
        finger().tap("txtClose");
    }
    /// Whether they look into the inbox that opens by itself at home. Others close it at once.
    bool readsInbox = false;
    TestFinger& finger() { return desktop.finger; }
    static bool canPress(const std::string& name) {
        try {
            return TestFinger::reachable(name) != Point{};
        } catch (const std::invalid_argument&) {
            return false;
        }
    }

    /// All that can be read on a node.
    static std::string wordsOf(const Node& node) {
        std::string words;
        for (const NodePtr& child : node.children()) {
            if (!child->isVisible()) continue;
            const auto* field = dynamic_cast<const TextField*>(child.get());
            const std::string one = field ? field->text() : wordsOf(*child);
            if (!one.empty()) words += (words.empty() ? "" : " ") + one;
        }
        return words;
    }
    /// All that can be read on the stage.
    static std::string seen() {
        const std::string below = wordsOf(*stage().root()), above = wordsOf(*stage().top());
        return below + (below.empty() || above.empty() ? "" : " ") + above;
    }

    /// The first field below a node that holds these words; null when none does.
    static const TextField* fieldWith(const std::string& words, const Node& node) {
        for (const NodePtr& child : node.children()) {
            const auto* field = dynamic_cast<const TextField*>(child.get());
            if (!field || field->text().find(words) == std::string::npos) field = fieldWith(words, *child);
            if (field) return field;
        }
        return nullptr;
    }

    /// The words below a node that stand out of their box, had to become too small to read, lack a value, or are only a
    /// key.
    static std::string lostWords(const Node& node) {
        const double smallest = 0.018 * stage().height();
        std::string lost;
        for (const NodePtr& child : node.children()) {
            if (!child->isVisible()) continue;
            const auto field = std::dynamic_pointer_cast<TextField>(child);
            if (!field || field->text().empty()) {
                lost += lostWords(*child);
                continue;
            }
            const Rect text = field->textBounds();
            const TextStyle& box = field->style();
            const bool isOut =
                (box.width > 0 && text.width > box.width + 1) || (box.height > 0 && text.height > box.height + 1);
            const bool isUnfinished = field->text().find_first_of("{[|") != std::string::npos ||
                                      field->text().find("UI_") != std::string::npos ||
                                      field->text().find("\\n") != std::string::npos;
            if (isOut || isUnfinished || (field->shownSize() < smallest && field->shownSize() < 0.7 * box.size))
                lost += "'" + field->text() + "' ";
        }
        return lost;
    }

protected:
    std::shared_ptr<void> makeGame() override {
        for (const NodePtr& layer : {stage().root(), stage().top()}) layer->clear();  // of the start before
        stage().start();  // it may have ended in the background
        auto game = std::make_shared<Tilvora>();
        if (std::exchange(_wasStarted, true)) stage().send(GRAPHICS_READY);  // a stage tells it once
        GeneralModel::instance().listen(GeneralModelEvent::TYPE_USER_INBOX_UPDATE, this, &FingerPlayer::onInbox);
        openPopups().listen(OpenPopups::OPENED, this, &FingerPlayer::onOpened);
        return game;
    }

private:
    void onInbox(GeneralModelEvent::InboxUpdate& inbox) {
        if (!inbox.loadingOnlyForAdverts) _isInboxUnwanted = !inbox.isByUser && !readsInbox;
    }
    /// Perhaps much later than its news.
    void onOpened() { time().restart(0, this, &FingerPlayer::closeInbox); }
    void closeInbox() {
        if (!_isInboxUnwanted || !openPopups().isOpen("inbox")) return;
        _isInboxUnwanted = false;
        openPopups().close("inbox");
    }

    bool _wasStarted = false, _isInboxUnwanted = false;
};

}  // namespace tilvora
