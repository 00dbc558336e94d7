/*
 * Joins the rack's models, the board of tiles and the buttons of the turn. Model events come in
 * through the update methods and setTurn(), the board's through onReleased(), onRefused() and
 * onDrawn(), and the player's presses through the Clicked methods, which send requests to the
 * controllers. Whatever changes what the player can do ends in updateButtons(), which works out
 * the whole state and sends it if it differs. _startingTiles ties much of this together: it holds
 * the tiles of the turn's beginning, by which new turns, laid sets and first melds are recognised.
 */
#include "game/table/Rack.h"

#include "base/Device.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "game/layers/GameManager.h"
#include "game/table/AutoModePanel.h"
#include "game/windows/WindowsManager.h"
#include "logic/controllers/ControllerContainer.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/HistoryManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/rules/PutTiles.h"
#include "ui/assets/AssetsManager.h"
#include "ui/popups/Toast.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

bool isOwnTurn() {
    return models().game.isSelfTurn() && models().game.isGameProgressStatus();
}

bool isPlaying() {
    const PlayerModel* self = models().table.selfPlayer();
    return self && self->playerInGame;
}

RackViewEvent::Sort sortFor(const Rack& rack) {
    // The same choice serves both ways of sorting: jokers complete sets for players who are
    // helped, and stay aside for the others.
    return {rack.isAssistMode() ? Jokers::CompleteSets : Jokers::StayAside};
}

}  // namespace

Rack::Rack() : _board(TilesContainer::i()) {}

void Rack::setMVC() {
    RackView::setMVC();
    _board.follow(*this);
    _board.listen(TilesContainer::RELEASED, this, &Rack::onReleased);
    _board.listen(TilesContainer::REFUSED, this, &Rack::onRefused);
    _board.listen(TilesContainer::DRAWN, this, &Rack::onDrawn);
    GameManager::i().tilesHolder->onTouch(this, &Rack::onTile);
    GameModel& game = models().game;
    // Four events share one handler, since setTurn() takes all it needs from the models and not
    // from the event.
    game.listen(GameModelEvent::START_GAME, this, &Rack::setTurn);
    game.listen(GameModelEvent::PASS_TURN, this, &Rack::setTurn);
    game.listen(GameModelEvent::UPDATE_ALL, this, &Rack::setTurn);
    game.listen(GameModelEvent::GAME_END, this, &Rack::setTurn);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_RELOADED, this, &Rack::onReloaded);
}

// --- What the models tell

void Rack::updateGameStart() {
    _gameID = models().game.gameID;
    _hasLaidSet = false;
    _purchase.end();
    _limit.startTurn();
    _board.enableTiles(true);
    _board.drawTiles(Side::Rack, models().rack.matrix(), Entrance::Dealt);
    // The tiles that were dealt are the first turn's starting tiles, also when another player
    // begins.
    saveCurrTiles();
    offerNewTiles();
}

void Rack::updateGameEnd() {
    _startingTiles.clear();
    _board.clearSoon();
    _purchase.end();
    allow(false);
}

void Rack::updateAllProperties(RackModelEvent::Updated& update) {
    _board.enableTiles(true);
    if (update.isAfterReshuffle) {
        _board.drawTilesAfterReshuffle(models().rack.matrix());
        // The sound waits 0.3 seconds, while the redrawing above has already begun.
        time().after(0.3, this, &Rack::playLater, std::string("ReshuffleTilesBack"));
        saveCurrTiles();
    } else {
        _board.drawTiles(Side::Rack, models().rack.matrix());
        onTurnUnseen();
    }
    _purchase.stop();
    offerNewTiles();
}

/// For the tiles that were dealt, while there is nothing to undo. The game may have begun in the background, or the
/// rack have grown there.
void Rack::offerNewTiles() {
    // Once a tile was laid or the rack is no longer as dealt, the offer is over for good and not
    // merely put off.
    if (_buttons.undo || !models().rack.isAsDealt()) return _purchase.end();
    const bool isPossible = AssetsManager::instance().room.showReshuffle() && isPlaying() && !isAutoMode();
    // Several events lead here; only from None is an offer begun, so one that is already under way
    // isn't started again.
    if (isPossible && _purchase.state() == RackPurchase::None) _purchase.offerSoon();
}

/// A game or a turn may have begun in the background: no other event tells of it.
void Rack::onTurnUnseen() {
    const GameModel& game = models().game;
    // 0 means that no game was seen yet, so the first one isn't taken for a change.
    const bool isOtherGame = _gameID != 0 && _gameID != game.gameID;
    if (isOtherGame || !game.isGameProgressStatus()) _hasLaidSet = false;
    _gameID = game.gameID;
    // Unchanged starting tiles mean that this is the turn already known. Its warning and its limit
    // are then left alone.
    if (!isOwnTurn() || !saveCurrTiles()) return;
    _warning.close();
    _limit.startTurn();
}

void Rack::setTiles(RackModelEvent::TilesSet& tiles) {
    _board.drawTiles(Side::Rack, models().rack.matrix(), tiles.afterSort ? Entrance::Sorted : Entrance::Slide);
}

void Rack::updateTilesAdded(RackModelEvent::TilesAdded& tiles) {
    _board.addTiles(tiles.tilesList);
}

void Rack::updatePassTurn(RackModelEvent::TurnPassed& turn) {
    RackView::updatePassTurn(turn);
    if (turn.currentSelfTurn) {
        _board.dropAllTiles();
        // The turn's sets are celebrated unless the game ended with another winner. This must come
        // before saveCurrTiles() below, which replaces the starting tiles that celebrate()
        // compares with.
        if (turn.isWon || !turn.isGameOver) celebrate(turn.isWon);
        _purchase.end();
        allow(false);
    }
    _board.enableTiles(!turn.isGameOver);
    _board.drawTiles(Side::Rack, models().rack.matrix());
    if (turn.isGameOver) return _purchase.end();
    if (!isOwnTurn()) return;
    Toast::endEarly({"UI_NotYourTurn"}, WindowsManager::holder(WindowsManager::Where::Game));
    // The order matters: saveCurrTiles() has to run in any case, so it stands first in the
    // condition.
    if (saveCurrTiles() && !models().rack.isAsDealt()) _purchase.end();
    if (models().game.playerSettings.vibrate) device().vibrate(300);
    allow(true);  // also when the turn before was the player's
}

void Rack::updateGameButtons(RackModelEvent::Buttons& buttons) {
    // Undoing a set that was laid gives back its share of the turn's limit.
    if (buttons.undoIsSetTableToRack) _limit.giveBack();
    allow(true);
    // While a bought rack is awaited, a change of the buttons must not end or renew the purchase.
    if (_purchase.state() != RackPurchase::Awaited) offerNewTiles();
}

void Rack::startAutoMode(RackModelEvent::AutoMode& mode) {
    RackView::startAutoMode(mode);
    _purchase.end();
    _board.dropAllTiles();
    updateButtons();
}

void Rack::endAutoMode() {
    RackView::endAutoMode();
    allow(true);
}

void Rack::setTurn() {
    const GameModel& game = models().game;
    Turn turn;
    // In all other cases the turn keeps its zeros, which stand for "not the player's turn" both
    // below and for the listeners of TURN.
    if (isOwnTurn() && isPlaying() && game.turnTime > 0) turn = {game.turnTime, game.leftTime};
    if (turn.timeLeft <= 0) {
        _warning.endTurn();
    } else if (turn.timeLeft == turn.turnTime) {
        _limit.startTurn();
        _warning.beginTurn();
    }
    allow(turn.timeLeft > 0);
    send(TURN, turn);
}

bool Rack::isAssistMode() const {
    constexpr int BEGINNER = 1;  // the highest level
    return !ScreenState::isBG() && models().game.isGameProgressStatus() && isPlaying() &&
           models().game.account.level.skill <= BEGINNER;
}

bool Rack::wasInitialMeld() {
    const PlayerModel* self = models().table.selfPlayer();
    // Without a player of one's own at the table the answer is no.
    return self && self->hasMelded;
}

// Answers whether the tiles differ from those saved last. What was laid is added to the rack, so a
// turn in progress gives the same result as at its start: 11 tiles in the rack and 3 laid are
// still the same 14.
bool Rack::saveCurrTiles() {
    std::vector<Tile> tiles = models().rack.matrix().tiles();
    for (const auto& [tile, cell] : HistoryManager::instance().laidTiles()) tiles.push_back(tile);
    // The player may have put the rack in another order, which must not count as other tiles.
    std::ranges::sort(tiles);
    const std::vector<Tile> before = std::exchange(_startingTiles, std::move(tiles));
    return _startingTiles != before;
}

void Rack::playLater(const std::string& sound) {
    playSound(sound);
}

void Rack::celebrate(bool hasWon) {
    // Fewer tiles than at the start of the turn means that some were laid.
    const bool hasLaid = models().rack.matrix().tiles().size() < _startingTiles.size();
    if (!hasLaid || !AssetsManager::instance().switches.showTileEffects) return;
    constexpr double NEXT_SET = 0.2, LOOKED_AT = 3;  // seconds
    double delay = _board.bigTable.isAnimatingTableSize() ? 1 : 0.5;
    bool isWhole = false;
    // The last argument is true until a whole set was laid in this game; _hasLaidSet is therefore
    // updated only after this call.
    const std::vector<LaidSet> sets = laidSets(models().table.matrix(), _startingTiles, !_hasLaidSet);
    if (hasWon) _board.finale.celebrate(_board.tilesOf(sets), delay);
    for (const LaidSet& set : sets) {
        time().after(delay, this, &Rack::celebrateSet, set, hasWon);
        // Three sets begin at 0.5, 0.7 and 0.9 seconds, or half a second later while the table is
        // changing its size.
        delay += NEXT_SET;
        isWhole |= set.isWhole;
    }
    _hasLaidSet |= isWhole;
    // Tells listeners how long the sets are worth looking at: 3.6 seconds for three of them.
    if (!sets.empty()) send(CELEBRATED, {LOOKED_AT + NEXT_SET * static_cast<double>(sets.size())});
}

void Rack::celebrateSet(const LaidSet& set, bool hasWon) {
    // This runs after a delay, in which the table may have changed; a set that is gone gets no
    // frame.
    if (!models().table.matrix().getFrom(set.first).isThere()) return;
    _board.frames.celebrate(_board.boxOf(Side::Table, set.first, set.count), set.praise, hasWon);
}

// --- What the board tells

/// The messages would hide the tile and where it goes.
void Rack::onTile(const Touch& touch) {
    if (!touch.began() || !models().game.isSelfTurn()) return;
    WindowsManager::i().closeTurnNotices();
    Toast::endEarly({"UI_PoolEmpty"}, WindowsManager::holder(WindowsManager::Where::Game));
}

void Rack::onReleased() {
    if (isOwnTurn()) _warning.close();  // while others play, a rack is put in order beside the words
}

void Rack::onRefused(TilesContainer::Refused& refused) {
    // Taps that enlarge the table meet its tiles: while others have their turn they are no wish to play.
    const bool wantsToPlay = models().game.isSelfTurn() || refused.from == Side::Rack;
    // While the server plays for the player, "not your turn" would puzzle them, so they are asked
    // whether to stop it.
    if (isAutoMode() && wantsToPlay) return AutoModePanel::i().showStopPopup();
    WindowsManager::i().showToast("notTurn", {"UI_NotYourTurn"});
}

void Rack::onDrawn(TilesContainer::Drawn& drawn) {
    if (drawn.side == Side::Rack) {
        _board.frames.removeFrom(SizeManager::i().rack.area);  // the sets that they marked may stand elsewhere now
        updateButtons();
    }
    if (drawn.side == Side::Table) _warning.forget();
}

// --- The buttons

void Rack::allow(bool canAct) {
    // This is only one of three conditions. updateButtons() also asks whether it is the player's
    // turn and whether auto mode is off, so allow(true) can be called without checking either.
    _canAct = canAct;
    updateButtons();
}

void Rack::updateButtons() {
    const Matrix& rack = models().rack.matrix();
    const bool findsSets = AssetsManager::instance().switches.isMultipleDragging;
    const TurnButtons buttons = buttonsFor({.canAct = _canAct && isOwnTurn() && !isAutoMode(),
                                            .hasLaid = !rack.noTileRemoved(),
                                            .hasMoved = HistoryManager::instance().hasTableMoves(),
                                            .hasTiles = !rack.isEmpty(),
                                            .hasReadySet = findsSets && readySets(rack).count > 0,
                                            .setsLeft = _limit.left(),
                                            .isReshuffleOffered = _purchase.state() == RackPurchase::Offered,
                                            .isReshuffleAwaited = _purchase.state() == RackPurchase::Awaited});
    // Many events lead here, and most change nothing that the buttons show. Listeners that come
    // later must read the state themselves.
    if (buttons == _buttons) return;
    // Stored before it is sent, because listeners may read it back from the rack, as
    // PlainPanel::show() does.
    _buttons = buttons;
    // A copy goes out, as listeners receive it by a reference that they could write to.
    send(TURN_BUTTONS, TurnButtons(buttons));
}

void Rack::submitClicked() {
    _limit.startTurn();  // also by a "Done" that only warns
    _purchase.end();
    // GetTile and Done share one button, and the state that was sent last decides which is meant.
    // With Idle nothing is handed in.
    if (_buttons.main == TurnButtons::GetTile) return getTileButtonClicked();
    if (_buttons.main == TurnButtons::Done) meldButtonClicked();
}

void Rack::getTileButtonClicked() {
    track("getTileButtonClicked", LabelFrom::Ui);
    submit();
    send(RackViewEvent::GET_TILE_CLICKED);
}

void Rack::meldButtonClicked() {
    if (_warning.isTooNew()) return;  // an impatient second tap costs no turn
    track("meldButtonClicked", LabelFrom::Ui);
    // The first "Done" on a faulty table ends in a warning and sends nothing. The second finds
    // isGiven() true, skips the checks and goes out, unless the table was redrawn in between and
    // the warning forgotten.
    if (AssetsManager::instance().switches.showAlerts && !_warning.isGiven()) {
        _warning.close();  // what was said of the last turn would soon go by itself, and take the new words along
        // Before the first meld its own rules are checked first; wrong sets are looked for only
        // when these find nothing to say.
        if (!wasInitialMeld() && _warning.warnOfFirstMeld()) return;
        if (_warning.warnOfWrongSets()) return;
    }
    track("meldButtonClicked_ok", LabelFrom::Ui);
    submit();
    send(RackViewEvent::MELD_CLICKED);
}

// Locks the board and the buttons before the caller sends its request, so the player can't go on
// changing a turn that is being handed in. The empty TURN tells listeners that no time is left to
// show.
void Rack::submit() {
    _warning.close();
    _board.enableTiles(false);
    allow(false);
    playSound("Click");
    send(TURN, {});
}

void Rack::undoButtonClicked() {
    track("_Rack_Undo", LabelFrom::Ui);
    playSound("Click");
    track("undoButtonClicked", LabelFrom::Ui);
    _warning.close();
    send(RackViewEvent::UNDO_CLICKED);
}

void Rack::putTilesClicked() {
    if (_buttons.putTiles == TurnButtons::Off) return;
    // Checked here although the button shows it, because this press is to be answered with words.
    if (_limit.left() <= 0) {
        track("AutoMeldLimit", LabelFrom::Ui);
        return WindowsManager::i().showToast(
            "tooltip_limit_sets_put",
            {"UI_PutTiles_button_useage_limit", {{"[amount]", std::to_string(_limit.perTurn())}}},
            WindowsManager::Where::Game, 4);
    }
    track("AutoMeldClicked", LabelFrom::Ui);
    playSound("Click");
    _warning.close();  // its window would hide the tiles
    // All moves are found before the first is played, since playing them changes the very tiles
    // that the search reads.
    const std::vector<Move> moves = putTiles(models().rack.matrix(), models().table.matrix(), _limit.left());
    for (const Move& move : moves) controllers().table.play(move);
    // Each move counts once: with 3 left, two moves leave one for the rest of the turn.
    _limit.use(static_cast<int>(moves.size()));
    // Has to follow use(), so that the buttons are worked out with the new count.
    updateButtons();
}

void Rack::sortRackByNumber() {
    // Only asks for the sorting. The tiles move when the model answers through setTiles(), which
    // then draws them as sorted.
    send(RackViewEvent::SORT_NUMBER_CLICKED, sortFor(*this));
    playSound("sort1");
}

void Rack::sortRackByColor() {
    send(RackViewEvent::SORT_COLOR_CLICKED, sortFor(*this));
    playSound("sort2");
}

void Rack::buyRack() {
    // The new rack arrives by updateAllProperties(), marked as coming after a reshuffle.
    send(RackViewEvent::RESHUFFLE_CLICKED);
}

void Rack::onReloaded() {
    // What is left of the limit is part of the buttons' state, so they are worked out again right
    // after it.
    _limit.startTurn();
    updateButtons();
}

}  // namespace tilvora
