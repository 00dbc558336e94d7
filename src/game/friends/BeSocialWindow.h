#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/home/HomeOffer.h"
#include "ui/pieces/Label.h"

namespace tilvora {

/// One drawing in two forms: a guest is asked to connect an account of the social network, or a player to rate the
/// game.
class BeSocialWindow final : public HomeOffer {
public:
    enum Form { BeSocial, RateUs };
    explicit BeSocialWindow(Form form);

    /// Whether the game has a page in a store.
    static bool canRate();

protected:
    void build() override;

private:
    void buildConnect();
    void buildRating();
    void hide(const std::vector<const char*>& parts);
    std::shared_ptr<Label> write(const std::string& holder, const char* key, TextStyle style);

    struct Press {
        const char *part, *name, *holder, *key;
        void (BeSocialWindow::*act)();
    };
    std::shared_ptr<Label> addButton(const Press& press);
    void onConnect();
    void onRate();
    void onLater();
    void onClose();

    Form _form;
};

}  // namespace tilvora
