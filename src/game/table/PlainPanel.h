#pragma once

#include <memory>

#include "device/Button.h"
#include "device/TextField.h"
#include "game/table/Rack.h"

namespace tilvora {

/// The plainest buttons that a game can be played with, beside the table.
class PlainPanel final : public Node {
public:
    explicit PlainPanel(Rack& rack) : _rack(rack) {}

protected:
    void onStage() override;

private:
    std::shared_ptr<Button> add(const std::string& name, const std::string& words, Callback<> press);
    void show();
    void goHome();

    Rack& _rack;
    double _y = 0;
    std::shared_ptr<Button> _submit, _undo, _putTiles;
    std::shared_ptr<TextField> _submitWords;
};

}  // namespace tilvora
