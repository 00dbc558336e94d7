/*
 * Builds one column of turn buttons from prepared art and keeps it in step with the state of the
 * turn. drawArt() has to run first with the same rows, because the constructor makes its nodes by
 * the aliases registered there. The constructor ties the presses to the rack, then adds either
 * words or signs to the faces. After that show() compares each new state with the last one, so
 * that fades and pops start only when something has changed.
 */
#include "game/table/ActionButtons.h"

#include "device/Button.h"
#include "device/Touches.h"
#include "device/Tween.h"
#include "game/board/TilesContainer.h"
#include "logic/model/ModelContainer.h"
#include "ui/pieces/Label.h"
#include "ui/pieces/Motion.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {

constexpr double ROW = 194;    // height of a button in its symbol
constexpr double MIDDLE = 11;  // the face's is that much above the button's, whose lip lies below
constexpr double DISC = 108;

const Filter DIMMED = Filter().saturation(-0.5).contrast(-0.5).brightness(-0.1);
const ButtonOptions LOOKS{
    .pressed = {.scale = 0.99, .filter = DIMMED}, .disabled = {.filter = DIMMED}, .limited = {.filter = DIMMED}};

struct Kind {
    const char *name, *symbol, *bigSymbol;
};
constexpr Kind SUBMIT{"submit", "obj_Right_Button_Submit", "obj_Right_Button_Submit_forBig"};
constexpr Kind UNDO{"undo", "obj_Right_Button_Undo", "obj_Right_Button_Undo_ForBig"};
constexpr Kind PUT_TILES{"autoMeld", "obj_Right_Button_Auto_Meld", "obj_Right_Button_Auto_Meld_ForBig"};
constexpr Kind RESHUFFLE{"reshuffle", "obj_Right_Button_Reshuffle", "obj_Right_Button_Reshuffle_ForBig"};

// Drawing and making both go through this, so the two sides agree: "undo" for the big table gives
// "stop_raster_button_undo_mc1_forBig".
std::string aliasOf(const std::string& name, bool isBig) {
    return "stop_raster_button_" + name + "_mc1" + (isBig ? "_forBig" : "");
}

/// It still takes the touch: an impatient one would reach the table behind it.
void setLook(Button& button, bool isEnabled) {
    button.setLook(isEnabled ? Button::Enabled : Button::Disabled);
}

}  // namespace

void ActionButtons::drawArt(ArtPiece& art, const Rows& rows) {
    const double k = rows.height / ROW;
    for (const Kind& kind : {SUBMIT, UNDO, PUT_TILES, RESHUFFLE}) {
        // Compares pointers, not text. It holds because the list copies SUBMIT together with its
        // pointer.
        const bool isHigh = kind.name == SUBMIT.name;
        const double scale = scaleToHeight(kind.symbol, (isHigh ? 2 : 1) * rows.height);
        const Symbol wide = art.add(kind.symbol, aliasOf(kind.name, false), scale);
        // The width still missing, in the symbol's own units: for a row of 300, a symbol 260 wide
        // and a scale of 0.5 it is 80. Only the face is widened by it, so the icon keeps its
        // proportions.
        const double more = (rows.width - wide.width()) / scale;
        Symbol face = wide.child("button_enable");
        face.setWidth(face.width() + more);
        wide.child("icon_enable").setX(rows.width / scale / 2);

        const double bigScale = scaleToHeight(kind.bigSymbol, rows.height);
        const Symbol narrow = art.add(kind.bigSymbol, aliasOf(kind.name, true), bigScale);
        Symbol bigFace = narrow.child("button_enable");
        // The symbol was scaled to one row, so the second row is added to the face alone, again in
        // the symbol's units.
        if (isHigh) bigFace.setHeight(bigFace.height() + rows.height / bigScale);
    }
    art.add("obj_Right_Button_Exit_forBig", aliasOf("exit", true), scaleToHeight(UNDO.bigSymbol, rows.height));
    art.add("obj_Credit", "icon_price_mc1", scaleToHeight("obj_Credit", 0.3 * rows.height));
    art.add("white_circle_mc", "stop_raster_circle_mc1", k);
    // bigWidth() reads the undo art for the big table, so this must follow the loop that adds it.
    art.add("obj_plus", "icon_plus_mc1", scaleToWidth("obj_plus", 0.65 * bigWidth(art)));
    art.add("v_mc_white", "icon_v_mc1", scaleToWidth("v_mc_white", 0.7 * bigWidth(art)));
}

double ActionButtons::bigWidth(const ArtPiece& art) {
    return art.symbol(aliasOf(UNDO.name, true)).width();
}

ActionButtons::ActionButtons(ArtPiece& art, const Rows& rows, Rack& rack, bool isBig)
    : _art(art), _rows(rows), _isBig(isBig) {
    _submit = add(SUBMIT.name, {&rack, &Rack::submitClicked});
    _undo = add(UNDO.name, {&rack, &Rack::undoButtonClicked});
    for (const auto& button : {_submit, _undo}) button->setFinal();  // words of the chat lie over them
    _putTiles = add(PUT_TILES.name, {&rack, &Rack::putTilesClicked});
    _reshuffle = add(RESHUFFLE.name, {&rack, &Rack::onReshuffleClicked});
    _reshuffle->setCosts(true);
    // Undo and reshuffle share this second row, and offerReshuffle() fades between them. With a
    // height of 100 and a gap of 8 it starts at 205 and the row below it at 313.
    const double second = 2 * rows.height + rows.gap - 3;
    place(_submit, {.left = 0, .top = -3});
    place(_undo, {.left = 0, .top = second});
    place(_reshuffle, {.left = 0, .top = second});
    place(_putTiles, {.left = 0, .top = second + rows.height + rows.gap});
    _reshuffle->setVisible(false);

    _getTile = std::make_shared<Node>();
    _done = std::make_shared<Node>();
    _counter = std::make_shared<PoolCounter>(_art.make("stop_raster_circle_mc1"));
    // Both faces lie in the one button and show() makes one of them visible. The counter belongs
    // to the first face and disappears with it.
    _submit->add(_getTile);
    _submit->add(_done);
    _getTile->add(_counter);
    isBig ? addSigns() : addWords();
    // _shown still holds the same defaults, so this sets looks and faces without starting a fade,
    // a pop or a touch guard.
    show({});
}

std::shared_ptr<Button> ActionButtons::add(const std::string& name, Callback<> press) {
    auto button = std::make_shared<Button>(std::move(press), LOOKS);
    button->setName(name);
    const NodePtr art = _art.make(aliasOf(name, _isBig));
    button->add(art);
    // The middle of the art comes to the button's origin, which is why the boxes and places
    // further down are measured from the centre and go negative.
    centreIn(art, {});
    Node::add(button);
    return button;
}

void ActionButtons::write(const NodePtr& parent, const char* key, double size, const Rect& box) const {
    // The size is given for a row of 194 and scaled to the real one; words too long for the box
    // shrink.
    const auto label = Label::make({.width = box.width,
                                    .height = box.height,
                                    .font = Font::BUTTONS,
                                    .size = size * _rows.height / ROW,
                                    .align = Align::Centre,
                                    .shrinks = true},
                                   {key});
    addShadow(*label);
    parent->add(label);
    centreIn(label, box);
}

/// Across the face of a button with words; its middle and height are those of the design.
Rect ActionButtons::line(double middle, double height) const {
    // For a row 97 high and 232 wide, k is 0.5: line(0, 140) gives a box 200 wide and 70 high that
    // starts at -100 and -40.5.
    const double k = _rows.height / ROW, width = _rows.width - 64 * k;
    return {-width / 2, (middle - MIDDLE - height / 2) * k, width, height * k};
}

void ActionButtons::addWords() {
    const double k = _rows.height / ROW;
    write(_done, "UI_Done", 94, line(0, 300));
    write(_putTiles, "UI_PutTiles", 78, line(0, 140));
    if (_rows.isNarrow) {
        write(_getTile, "UI_GetTile", 94, line(-66, 160));
        place(_counter, {.centre = 0, .top = (14 - MIDDLE) * k + 4});
    } else {
        // Words and counter are centred as one group, capped so that they don't drift apart on a
        // wide button. At k = 1 and a width of 500 the group takes 438: 318 for the words, 12
        // between and 108 for the disc.
        const double group = std::min(_rows.width - 62 * k, 504 * k), disc = DISC * k;
        const Rect words = line(0, 300);
        write(_getTile, "UI_GetTile", 94, {-group / 2, words.y, group - disc - 12 * k, words.height});
        place(_counter, {.right = group / 2, .middle = -MIDDLE * k});
    }
    const Rect face = line(0, 140);
    if (_rows.isNarrow) return addNewTiles(face.width);
    const double price = 136 * k;
    // The right 136 units of the face are kept for the price, and the words get the rest.
    write(_reshuffle, "UI_NewTiles", 78, {face.x, face.y, face.width - price, face.height});
    addPrice({face.right() - price / 2 + 8 * k, -MIDDLE * k});
}

/// Where there is little room the words stand above the price.
void ActionButtons::addNewTiles(double width) {
    const double k = _rows.height / ROW;
    write(_reshuffle, "UI_NewTiles", 50, {-width / 2, -89 * k, width, 94 * k});
    addPrice({0, 38 * k});
}

/// What another rack costs stands round that place.
void ActionButtons::addPrice(Point centre) {
    const NodePtr coin = _art.make("icon_price_mc1");
    // Made without a figure; offerReshuffle() writes it whenever the offer changes.
    _price = TextField::make({.width = coin->width(),
                              .height = 1.2 * coin->height(),
                              .font = Font::FIGURES,
                              .size = coin->height(),
                              .align = Align::Right,
                              .shrinks = true});
    const double k = _rows.height / ROW;
    const Filter glow = Filter().glow(0, 0.5, 2 * k);
    for (const NodePtr& part : {NodePtr(_price), coin}) {
        part->setFilter(glow);
        _reshuffle->add(part);
    }
    // Figure and coin meet at the centre with 4 * k between them. The figure is aligned to the
    // right, so a longer one grows leftwards and the coin stays put.
    place(_price, {.right = centre.x - 2 * k, .middle = centre.y});
    place(coin, {.left = centre.x + 2 * k, .middle = centre.y});
}

void ActionButtons::addSigns() {
    const double k = _rows.height / ROW;
    const NodePtr plus = _art.make("icon_plus_mc1"), tick = _art.make("icon_v_mc1");
    // Goes in at the first place, before the counter that is already there.
    _getTile->add(plus, 0);
    _done->add(tick);
    centreIn(plus, {0, -42 * k, 0, 0});
    centreIn(tick, {0, -MIDDLE * k, 0, 0});
    _counter->setScale(0.87);
    place(_counter, {.right = 80 * k, .bottom = 148 * k});
    addNewTiles(152 * k);

    const auto exit = add("exit", {&TilesContainer::i().bigTable, &BigTable::makeTableBiggerSoon, false});
    exit->setAlpha(0.8);
    // Its bottom edge is one gap above the column's origin, so it stands over the first button.
    place(exit, {.left = 0, .bottom = -_rows.gap});
}

void ActionButtons::show(const TurnButtons& buttons) {
    // The new state is stored at once and the old one kept for the comparisons below.
    const TurnButtons before = std::exchange(_shown, buttons);
    const bool isDone = buttons.main == TurnButtons::Done;
    setLook(*_submit, buttons.main != TurnButtons::Idle);
    _getTile->setVisible(!isDone);
    _done->setVisible(isDone);
    // "Done" has gone by itself: the turn ran out, and after an absence the next one begins soon or has begun. A press
    // that was meant for it would end that one, too.
    constexpr double UNNOTICED = 0.3;  // seconds
    if (before.main == TurnButtons::Done && !isDone) touch().changed(*_submit, UNNOTICED);
    // Only the step into Done makes the tick pop; repeated updates during Done leave it alone.
    if (_isBig && isDone && before.main != TurnButtons::Done) {
        _done->setScale(0.4);
        tween(_done, 1.4).to({.scale = 1}).ease(Ease::ElasticOut);
    }
    setLook(*_undo, buttons.undo);
    setLook(*_putTiles, buttons.putTiles != TurnButtons::Off);
    // UsedUp counts as enabled in the line before, so this has to come after it.
    if (buttons.putTiles == TurnButtons::UsedUp) _putTiles->setLook(Button::Limited);
    setLook(*_reshuffle, !buttons.isReshuffleBusy);
    if (buttons.reshuffle != before.reshuffle) offerReshuffle(buttons.reshuffle);
    // A withdrawn offer vanishes at once, while undo fades back in its place.
    _reshuffle->setVisible(buttons.reshuffle);
    // A busy button counts as not offered, so its return to use is reported to the touch code as
    // well.
    const bool wasOffered = before.reshuffle && !before.isReshuffleBusy;
    if (buttons.reshuffle && !wasOffered) touch().changed(*_reshuffle);
}

void ActionButtons::announceTurn(double after) {
    _submit->setScale(1);
    appear(_submit).delay(after);
}

void ActionButtons::offerReshuffle(bool isOffered) {
    // Goes from the given alpha to its opposite: 0 fades in, 1 fades out. A running fade is
    // stopped first, or two tweens would pull at the same alpha.
    const auto fade = [](const std::shared_ptr<Button>& button, double from) {
        stopTweens(button, Property::Alpha);
        button->setAlpha(from);
        tween(button, 0.45).delay(0.2).to({.alpha = 1 - from}).ease(Ease::Linear);
    };
    // There may be no such product; the price is then left empty.
    const auto rack = models().products.offered(ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY);
    _price->setText(rack ? std::to_string(rack->price) : "");
    if (!isOffered) return fade(_undo, 0);
    fade(_reshuffle, 0);
    if (!_isBig) return fade(_undo, 1);
    // A fade of undo may still be running and would bring it back after alpha is set to 0.
    stopTweens(_undo, Property::Alpha);
    _undo->setAlpha(0);  // its sign would lie behind small words
}

}  // namespace tilvora
