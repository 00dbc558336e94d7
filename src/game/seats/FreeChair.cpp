/*
 * Lays out the words, the price and the buttons of a seat where nobody sits, and then switches
 * between them. The seat brings its own buttons, coin and robot; the constructor places the two
 * buttons and adds three texts sized to the panel. After that show changes what is visible, the
 * words and the robot's place.
 */
#include "game/seats/FreeChair.h"

#include <cmath>

#include "framework/SizeManager.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

FreeChair::FreeChair(const NodePtr& seat, Size panel) : _seat(seat) {
    // Margins follow the stage's scale, the size of the words follows the panel: one that is 88
    // high gives 0.5, so the 84 of the invitation becomes 42.
    const double k = SizeManager::i().design_appScale(), v = panel.height / 176;
    const double button = seat->child("stop_raster_btn_invite")->boundsInParent().width;
    for (const char* name : {"stop_raster_btn_invite", "btn_add_robot"})
        seat->child(name)->setX(std::round(panel.width - 1.25 * button));

    const auto words = [&](const Rect& box, const char* key, double size) {
        auto label = Label::make({.width = box.width,
                                  .height = box.height,
                                  .font = Font::BUTTONS,
                                  .size = size,
                                  .align = Align::Centre,
                                  .shrinks = true},
                                 {key});
        label->setPosition({std::round(box.x), std::round(box.y)});
        seat->add(label);
        return label;
    };
    // For a panel 400 wide and a button 80 wide, the buttons are set to x 300 and the invitation
    // ends at 272.
    const double left = 24 * k, free = panel.width - 1.6 * button - left;
    _invitation = words({left, 0.3 * panel.height, free, 0.58 * panel.height}, "UI_ChairSit", 84 * v);
    const double edge = 16 * k, wide = panel.width - 1.25 * button - 1.5 * edge;  // as far as the button
    // This text overlaps the invitation in height, which works because show never makes both
    // visible.
    _robot = words({edge, 0.59 * panel.height, wide, 0.3 * panel.height}, "UI_ChairAddRobot", 42 * v);

    const NodePtr robotButton = seat->child("btn_add_robot");
    const Rect coin = robotButton->child("icon_price")->boundsInParent();
    _price = TextField::make({.width = 1.2 * coin.width,
                              .height = 1.5 * coin.height,
                              .font = Font::FIGURES,
                              .size = 60 * v,
                              .align = Align::Right,
                              .shrinks = true});
    // The text is 1.5 times as high as the coin and begins a quarter of the coin's height above
    // it, so both have the same middle.
    _price->setPosition({std::round(coin.x - 0.85 * coin.width), std::round(coin.y - 0.25 * coin.height)});
    robotButton->add(_price);
}

// A mode other than Sit, Invite and AddRobot hides both buttons, the words and the robot.
void FreeChair::show(const SeatLook& look) {
    const bool isRobotWanted = look.mode == SeatLook::AddRobot;
    const bool isFree = look.mode == SeatLook::Sit || look.mode == SeatLook::Invite;
    _seat->child("stop_raster_btn_invite")->setVisible(isFree);
    const NodePtr button = _seat->child("btn_add_robot"), robot = _seat->child("robot_1");
    button->setVisible(isRobotWanted);
    robot->setVisible(isRobotWanted);
    _invitation->setVisible(isFree);
    _invitation->setWords({look.mode == SeatLook::Invite ? "UI_ChairInvite" : "UI_ChairSit"});
    _robot->setVisible(isRobotWanted);
    // A price of 0 or less shows neither coin nor figure, and the robot stands over the middle of
    // its words. With a price it stands midway between the seat's left origin and the price: the
    // price's x counts from the button, so 300 and 16 make 316, and the robot's centre is at 158.
    const bool hasPrice = look.robotPrice > 0;
    button->child("icon_price")->setVisible(hasPrice);
    _price->setText(hasPrice ? std::to_string(look.robotPrice) : "");
    // Beside its price, or above its words.
    place(robot, {.centre = hasPrice ? (button->x() + _price->x()) / 2 : _robot->boundsInParent().centre().x});
}

}  // namespace tilvora
