/*
 * Loads two film strips when a room's theme is complete, cuts each into frames and hands them out
 * through CLIP. The arrival of the left one starts the clock for both: it plays after 9 seconds,
 * and from 309 seconds on one of the two is due every 300.
 */
#include "ui/assets/HolidayPromotion.h"

#include "base/Time.h"
#include "device/Image.h"
#include "device/Picture.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/model/ModelContainer.h"
#include "ui/assets/RoomTheme.h"

namespace tilvora {

namespace {

constexpr const char *LEFT = "animationLeft", *RIGHT = "animationRight";
constexpr double FIRST_PLAY = 9;  // seconds after the left film has come

NodePtr filmOf(const Bitmap& picture) {
    const NodePtr film = std::make_shared<Node>();
    film->setTouchable(false);
    const double side = picture.height;
    // A strip of 1000 by 100 yields ten square frames; a rest narrower than the height is dropped
    // by the integer division.
    for (int i = 0; i < picture.width / picture.height; ++i) {
        const auto frame = std::make_shared<Image>(Texture::of(cropped(picture, {i * side, 0, side, side})));
        frame->setName("frame_" + std::to_string(i + 1));
        film->add(frame);
    }
    return film;
}

}  // namespace

HolidayPromotion::HolidayPromotion(const RoomContext& room, RoomTheme& theme) : _room(room) {
    theme.listen(RoomTheme::COMPLETE, this, &HolidayPromotion::onThemeComplete);
}

void HolidayPromotion::onThemeComplete() {
    const bool isHere = _room.isCountryRoom() || _room.roomCatID == BasicResourceManager::VIP_ROOMS_CAT_ID;
    if (!isHere || !configuration().holidayPromotions) return;
    // This runs after each complete theme. Films that have come aren't fetched again, while one
    // that failed has left its clip null and gets another try.
    if (!_right.clip) load(RIGHT);
    if (!_left.clip) load(LEFT);
}

void HolidayPromotion::load(const char* name) {
    const BasicResourceManager& resources = BasicResourceManager::instance();
    _pictures.load({.name = name,
                    .address = resources.generalResourcesDirectory() + "/ui_assets/promotions/Darurev/" + name +
                               ".png?version=" + resources.configuration().uiAssetsVersion},
                   this, &HolidayPromotion::onPicture);
}

void HolidayPromotion::onPicture(const LoadedPicture& picture) {
    if (picture.failure != LoadedPicture::None) return;
    const bool isLeft = picture.name == LEFT;
    Film& film = isLeft ? _left : _right;
    film.clip = filmOf(picture.bitmap);
    film.animation = std::make_unique<FrameAnimation>(film.clip);
    // The first frame stands still until play() starts at frame 2.
    film.animation->show(1);
    send(CLIP, {film.clip, isLeft});
    if (!isLeft) return;
    time().after(FIRST_PLAY, this, &HolidayPromotion::playLeft);
    time().after(REPLAY + FIRST_PLAY, this, &HolidayPromotion::showSideAnimation);
}

void HolidayPromotion::playLeft() {
    _left.animation->play({.from = 2});
}

void HolidayPromotion::showSideAnimation() {
    // Beside a running game only the right one moves.
    const Film& film = models().game.isGameProgressStatus() ? _right : _left;
    // The right film may not have come; then this turn passes without a movement, and the timer
    // below goes on regardless.
    if (film.animation) film.animation->play({.from = 2});
    time().after(REPLAY, this, &HolidayPromotion::showSideAnimation);
}

}  // namespace tilvora
