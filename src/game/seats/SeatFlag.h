#pragma once

#include <memory>
#include <string>

#include "device/Image.h"
#include "device/PictureQueue.h"

namespace tilvora {

/// The flag of a player's country, once it has come.
class SeatFlag : public Owner {
public:
    /// In its place on the seat's art.
    explicit SeatFlag(const Node& seat);

    /// Two small letters, or "".
    void setCountry(const std::string& code);
    void setVisible(bool isVisible) { _flag->setVisible(isVisible); }

private:
    void onPicture(const LoadedPicture& picture);

    NodePtr _place;  // in the art; nobody sees it
    std::shared_ptr<Image> _flag;
    std::string _country;
    PictureQueue _pictures;
};

}  // namespace tilvora
