#pragma once

#include <memory>
#include <optional>
#include <string>

#include "base/Events.h"
#include "device/Image.h"
#include "logic/interface/SettingsEvents.h"

namespace tilvora {

/// A photo of the player's own under the tiles, toned down so that they stand out. What is kept is its address: it
/// comes back with every game that is shown.
class TablePhoto : public EventSource, public Owner {
public:
    TablePhoto();

    static constexpr EventType<> CHANGED{"tablePhotoChanged"};
    bool isShown() const { return _photo != nullptr; }
    /// The colour at its lower edge.
    std::optional<uint32_t> edge() const { return _photo ? std::optional(_edge) : std::nullopt; }
    /// Takes the photo away for good.
    void forget();
    /// The game is shown: brings the photo back some seconds later, unless it is there.
    void comeBackSoon();

private:
    struct Read {
        std::string address;
        Bitmap bitmap;
    };
    void onPicked(GeneralModelEvent::CameraRoll& picked) { read(picked.address); }
    void comeBack();
    void leave();
    void read(const std::string& address);
    void onRead(Read& read);
    void show(Read& read);
    void hide();

    std::string _wanted;  // the address of the one that is shown or on its way
    std::shared_ptr<Image> _photo;
    uint32_t _edge = 0;
};

}  // namespace tilvora
