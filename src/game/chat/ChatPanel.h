#pragma once

#include <string>

#include "game/chat/EmojiPictures.h"
#include "ui/pieces/ArtPiece.h"

namespace tilvora {

/// The quick chat: as high as the screen, it slides in from the right edge and offers faces and phrases. One tap says
/// one and closes it.
class ChatPanel : public Node {
public:
    static constexpr double SLIDE = 0.25;  // seconds

    /// `say` gets the line.
    ChatPanel(EmojiPictures& emoji, Callback<std::string> say);

    bool isPanelOpen() const;
    void close() { slide(false); }
    /// Answers whether it opened.
    bool togglePanel();

protected:
    void onStage() override;

private:
    void slide(bool isIn);
    void drawArt();
    void onArt(bool isReady);
    void buildFaces(const NodePtr& ground);
    void buildWords(const NodePtr& ground);
    void onChosen(std::string& line);

    EmojiPictures& _emoji;
    Callback<std::string> _say;
    ArtPiece _art{"the quick chat", this, &ChatPanel::drawArt, &ChatPanel::onArt};
    double _width = 0;  // once it is built
};

}  // namespace tilvora
