#include "game/table/Rack.h"

#include "base/Device.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/ScreenState.h"
#include "game/layers/WindowsManager.h"
#include "logic/controllers/ControllerContainer.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/HistoryManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/rules/PutTiles.h"
#include "logic/rules/Sets.h"
#include "ui/assets/AssetsManager.h"

namespace tilvora {

namespace {

constexpr size_t DEALT = 14;            // tiles; a player with fewer has laid some
constexpr double PURCHASE_ANSWER = 8;   // seconds
constexpr double AFTER_ACTIVATION = 4;  // seconds; the table's view has come

bool isOwnTurn() {
    return models().game.isSelfTurn() && models().game.isGameProgressStatus();
}

bool isPlaying() {
    const PlayerModel* self = models().table.selfPlayer();
    return self && self->playerInGame;
}

}  // namespace

Rack::Rack() : _board(TilesContainer::i()) {}

void Rack::setMVC() {
    RackView::setMVC();
    _board.listen(TilesContainer::RELEASED, this, &Rack::onReleased);
    _board.listen(TilesContainer::DRAWN, this, &Rack::onDrawn);
    GameModel& game = models().game;
    game.listen(GameModelEvent::START_GAME, this, &Rack::setTurn);
    game.listen(GameModelEvent::PASS_TURN, this, &Rack::setTurn);
    game.listen(GameModelEvent::UPDATE_ALL, this, &Rack::setTurn);
    game.listen(GameModelEvent::GAME_END, this, &Rack::setTurn);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &Rack::onAppActivate);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_RELOADED, this, &Rack::onReloaded);
}

// --- What the models tell

void Rack::updateGameStart() {
    _gameID = models().game.gameID;
    _wasInitialMeld = _hasLaidSet = false;
    endReshuffle();
    _limit.readSettings();
    _limit.startTurn();
    _board.enableTiles(true);
    _board.drawTiles(Side::Rack, models().rack.matrix(), Entrance::Dealt);
    saveCurrTiles();
    TurnButtons buttons = _buttons;
    buttons.sorts = true;
    show(buttons);
    if (AssetsManager::instance().room.showReshuffle() && isPlaying()) time().restart(1, this, &Rack::offerReshuffle);
}

void Rack::updateGameEnd() {
    _wasInitialMeld = false;
    _startingTiles.clear();
    _board.resetTilesList(Side::Rack);
    endReshuffle();
    show({});
}

void Rack::updateAllProperties(RackModelEvent::Updated& update) {
    _board.enableTiles(true);
    if (update.isAfterReshuffle) {
        _board.drawTilesAfterReshuffle(models().rack.matrix());
        time().after(0.3, this, &Rack::playLater, std::string("ReshuffleTilesBack"));
        saveCurrTiles();
    } else {
        _board.drawTiles(Side::Rack, models().rack.matrix());
        onTurnUnseen();
    }
    stopReshuffle();
    TurnButtons buttons = _buttons;
    buttons.sorts = !models().rack.matrix().isEmpty();
    show(buttons);
}

/// A game or a turn may have begun while the player looked away: no other event tells of it.
void Rack::onTurnUnseen() {
    const GameModel& game = models().game;
    const bool isOtherGame = _gameID != 0 && _gameID != game.gameID;
    if (isOtherGame || !game.isGameProgressStatus()) _wasInitialMeld = _hasLaidSet = false;
    _gameID = game.gameID;
    if (!isOwnTurn() || !saveCurrTiles()) return;
    _isAlertState = false;
    _limit.readSettings();
    _limit.startTurn();
    endReshuffle();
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
        celebrate();
        endReshuffle();
        showMain(TurnButtons::Idle);
    }
    _board.enableTiles(true);
    _board.drawTiles(Side::Rack, models().rack.matrix());
    if (isOwnTurn()) {
        if (saveCurrTiles()) endReshuffle();
        if (models().game.playerSettings.vibrate) device().vibrate(300);
        showMain(TurnButtons::GetTile);  // also when the turn before was the player's
    }
}

void Rack::updateGameButtons(RackModelEvent::Buttons& buttons) {
    showMain(!isOwnTurn() ? TurnButtons::Idle : buttons.hasHistory ? TurnButtons::Done : TurnButtons::GetTile);
    if (buttons.undoIsSetTableToRack) {
        _limit.giveBack();
        enablePutTiles();
    }
    if (!_needToReshuffle) return;
    if (buttons.hasHistory) {
        time().restart(0.3, this, &Rack::undoButtonClicked);
    } else {
        _needToReshuffle = false;
        onReshuffleClicked();
    }
}

void Rack::startAutoMode(RackModelEvent::AutoMode& mode) {
    RackView::startAutoMode(mode);
    _wasInitialMeld = true;
}

void Rack::endAutoMode() {
    RackView::endAutoMode();
    if (isOwnTurn()) showMain(TurnButtons::GetTile);
}

void Rack::setTurn() {
    const GameModel& game = models().game;
    Turn turn;
    if (isOwnTurn() && isPlaying() && game.turnTime > 0) turn = {game.turnTime, game.leftTime};
    if (turn.timeLeft > 0) {
        if (turn.timeLeft == turn.turnTime) _limit.startTurn();
        showMain(models().rack.matrix().noTileRemoved() ? TurnButtons::GetTile : TurnButtons::Done);
    } else {
        _isAlertState = false;
        showMain(TurnButtons::Idle);
    }
    send(TURN, turn);
}

bool Rack::isAssistMode() const {
    constexpr int BEGINNER = 1;  // the highest level
    return !ScreenState::isBG() && models().game.isGameProgressStatus() && isPlaying() &&
           AssetsManager::instance().player.gameSkill <= BEGINNER;
}

bool Rack::saveCurrTiles() {
    std::set<Tile> tiles = HistoryManager::instance().laidTiles();
    for (const Tile& tile : models().rack.matrix().tiles()) tiles.insert(tile);
    const std::vector<Tile> before = std::exchange(_startingTiles, {tiles.begin(), tiles.end()});
    if (_startingTiles.size() < DEALT) _wasInitialMeld = true;
    return _startingTiles != before;
}

void Rack::celebrate() {
    const bool hasLaid = models().rack.matrix().tiles().size() < _startingTiles.size();
    if (!hasLaid || !AssetsManager::instance().switches.showTileEffects) return;
    double delay = _board.bigTable.isAnimatingTableSize() ? 1 : 0.5;
    bool isWhole = false;
    for (const LaidSet& set : laidSets(models().table.matrix(), _startingTiles, !_hasLaidSet)) {
        time().after(delay, this, &Rack::celebrateSet, set);
        delay += 0.2;
        isWhole |= set.isWhole;
        _wasInitialMeld = true;
    }
    _hasLaidSet |= isWhole;
}

void Rack::celebrateSet(const LaidSet& set) {
    if (!models().table.matrix().getFrom(set.first).isThere()) return;
    _board.frames.effect(_board.boxOf(Side::Table, set.first, set.count), set.effect);
}

// --- What the board tells

void Rack::onReleased() {
    _isAlertState = false;
}

void Rack::onDrawn(TilesContainer::Drawn& drawn) {
    if (drawn.side == Side::Rack) enablePutTiles();
    if (drawn.side == Side::Table) _isAlertState = false;  // it has warned of other sets
}

void Rack::enablePutTiles() {
    TurnButtons buttons = _buttons;
    const bool isReady = isOwnTurn() && buttons.main != TurnButtons::Idle && !buttons.isReshuffleBusy &&
                         readySets(models().rack.matrix()).count > 0;
    buttons.putTiles = !isReady ? TurnButtons::Off : _limit.left() > 0 ? TurnButtons::Ready : TurnButtons::UsedUp;
    show(buttons);
}

// --- The buttons

void Rack::show(const TurnButtons& buttons) {
    if (buttons == _buttons) return;
    _buttons = buttons;
    send(TURN_BUTTONS, TurnButtons(buttons));
}

void Rack::showMain(TurnButtons::Main main) {
    TurnButtons buttons = _buttons;
    buttons.main = main;
    buttons.undo = main == TurnButtons::Done;
    show(buttons);
    enablePutTiles();
}

void Rack::submitClicked() {
    TurnButtons buttons = _buttons;
    buttons.reshuffle = false;
    show(buttons);
    if (_buttons.main == TurnButtons::GetTile) return getTileButtonClicked();
    if (_buttons.main == TurnButtons::Done) meldButtonClicked();
}

void Rack::getTileButtonClicked() {
    track("getTileButtonClicked", LabelFrom::Ui);
    submit();
    send(RackViewEvent::GET_TILE_CLICKED);
}

void Rack::meldButtonClicked() {
    track("meldButtonClicked", LabelFrom::Ui);
    if (AssetsManager::instance().switches.showAlerts && !_isAlertState) {
        if (!_wasInitialMeld && !isFirstMeldFine()) return;
        _wasInitialMeld = true;
        std::vector<Sequence> sequences;
        scan(models().table.matrix(), sequences);
        bool isWrong = false;
        for (const Sequence& one : sequences) {
            if (one.check.isValid()) continue;
            isWrong = true;
            _board.frames.frame(_board.boxOf(Side::Table, one.first, static_cast<int>(one.tiles.size())));
        }
        if (isWrong) {
            track("meldButtonClicked_invalid", LabelFrom::Ui);
            WindowsManager::i().setupInvalidSetWindow(WindowsManager::Wrong::Set);
            return warn();
        }
    }
    track("meldButtonClicked_ok", LabelFrom::Ui);
    submit();
    send(RackViewEvent::MELD_CLICKED);
}

bool Rack::isFirstMeldFine() {
    const InitialMeld meld = checkInitialMeld(models().table.matrix(), _startingTiles);
    if (meld.result == InitialMeld::Fine) return true;
    for (const InitialMeld::Wrong& wrong : meld.wrong) {
        _board.frames.frame(_board.boxOf(Side::Table, wrong.first, wrong.count), SetFrames::WRONG,
                            wrong.isInvalid ? SetFrames::Shows::BlinkTwice : SetFrames::Shows::Steady);
    }
    const bool isInvalid = meld.result == InitialMeld::Invalid;
    track(isInvalid ? "meldButtonClicked_initialInvalid" : "meldButtonClicked_initial", LabelFrom::Ui);
    if (isInvalid) {
        WindowsManager::i().setupInvalidSetWindow(WindowsManager::Wrong::Set);
    } else {
        WindowsManager::i().setupInvalidInitialWindow();
    }
    warn();
    return false;
}

void Rack::warn() {
    _isAlertState = true;
    playSound("alert");
}

void Rack::submit() {
    endReshuffle();
    _isAlertState = false;
    _board.enableTiles(false);
    _limit.startTurn();
    showMain(TurnButtons::Idle);
    playSound("Click");
    send(TURN, {});
}

void Rack::undoButtonClicked() {
    track("undoButtonClicked", LabelFrom::Ui);
    playSound("Click");
    send(RackViewEvent::UNDO_CLICKED);
}

void Rack::putTilesClicked() {
    if (_buttons.putTiles == TurnButtons::Off) return;
    if (_limit.left() <= 0) {
        track("AutoMeldLimit", LabelFrom::Ui);
        return WindowsManager::i().showToast(
            "tooltip_limit_sets_put",
            {"UI_PutTiles_button_useage_limit", {{"[amount]", std::to_string(_limit.perTurn())}}},
            WindowsManager::Where::Game, 4);
    }
    track("AutoMeldClicked", LabelFrom::Ui);
    playSound("Click");
    const std::vector<Move> moves = putTiles(models().rack.matrix(), models().table.matrix(), _limit.left());
    for (const Move& move : moves) controllers().table.play(move);
    _limit.use(static_cast<int>(moves.size()));
    enablePutTiles();
}

void Rack::sortRackByNumber() {
    send(RackViewEvent::SORT_NUMBER_CLICKED, {isAssistMode() ? Jokers::CompletePairs : Jokers::StayAside});
    playSound("sort1");
}

void Rack::sortRackByColor() {
    send(RackViewEvent::SORT_COLOR_CLICKED);
    playSound("sort2");
}

// --- Another rack, for coins

void Rack::offerReshuffle() {
    track("showReshuffle", LabelFrom::Ui);
    TurnButtons buttons = _buttons;
    buttons.reshuffle = true;
    show(buttons);
}

void Rack::onReshuffleClicked() {
    TurnButtons buttons = _buttons;
    buttons.isReshuffleBusy = true;
    buttons.putTiles = TurnButtons::Off;
    show(buttons);
    time().restart(PURCHASE_ANSWER, this, &Rack::onReshuffleUnanswered);
    if (_buttons.undo) {
        _needToReshuffle = true;
        return undoButtonClicked();
    }
    track("onReshuffleClicked", LabelFrom::Ui);
    send(RackViewEvent::RESHUFFLE_CLICKED);
}

void Rack::reshuffleBuyingResult(RackModelEvent::Bought& result) {
    time().cancel(this, &Rack::onReshuffleUnanswered);
    if (result.success) {
        _board.disposeRackTiles();
        time().after(0.5, this, &Rack::playLater, std::string("reshuffle"));
        return;
    }
    TurnButtons buttons = _buttons;
    buttons.isReshuffleBusy = false;
    show(buttons);
    enablePutTiles();
    WindowsManager::i().setupGeneralWindow(
        {.name = "onReshuffle", .words = {"UI_General_NoCreditsReshuffle"}, .ok = Message::Button{}});
}

void Rack::onReshuffleUnanswered() {
    _needToReshuffle = false;
    TurnButtons buttons = _buttons;
    buttons.isReshuffleBusy = false;
    show(buttons);
    enablePutTiles();
    WindowsManager::i().setupGeneralWindow(
        {.name = "onReshuffle", .words = {"UI_General_PurchaseNotComplete"}, .ok = Message::Button{}});
}

void Rack::onAppActivate() {
    time().restart(AFTER_ACTIVATION, this, &Rack::hideReshuffleIfNeeded);
}

void Rack::onReloaded() {
    _limit.startTurn();
    enablePutTiles();
}

/// Only a rack as it was dealt can be exchanged, and during an absence it may have got more tiles.
void Rack::hideReshuffleIfNeeded() {
    if (_buttons.reshuffle && models().rack.matrix().tiles().size() != DEALT) endReshuffle();
}

/// It is no longer waited for, but offered on.
void Rack::stopReshuffle() {
    _needToReshuffle = false;
    time().cancel(this, &Rack::undoButtonClicked);
    time().cancel(this, &Rack::onReshuffleUnanswered);
    TurnButtons buttons = _buttons;
    buttons.isReshuffleBusy = false;
    show(buttons);
}

void Rack::endReshuffle() {
    stopReshuffle();
    time().cancel(this, &Rack::offerReshuffle);
    TurnButtons buttons = _buttons;
    buttons.reshuffle = false;
    show(buttons);
}

}  // namespace tilvora
