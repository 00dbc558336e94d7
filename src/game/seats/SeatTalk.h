#pragma once

#include <memory>
#include <string>
#include <vector>

#include "device/TextField.h"
#include "game/chat/EmojiPictures.h"

namespace tilvora {

/// What a player says: a bubble beside their photo, for some seconds. While the table is enlarged nobody sees the seat:
/// three lines are kept and told afterwards.
class SeatTalk : public Node {
public:
    /// `shown` hears when the bubble comes and goes.
    SeatTalk(ArtPiece& art, EmojiPictures& emoji, Callback<bool> shown);

    void showChatBubble(const std::string& line);
    void hideChatBubble();
    bool isTalking() const { return _isTalking; }

    void keep(const std::string& line);
    /// One after the other, soon.
    void tellKept();
    /// Somebody else sits there, or nobody.
    void reset();

private:
    bool fill(const std::string& line);
    void onLeft();
    void tellNext();

    EmojiPictures& _emoji;
    Callback<bool> _shown;
    NodePtr _bubble, _face;
    std::shared_ptr<TextField> _words;
    std::vector<std::string> _kept;
    bool _isTalking = false;
};

}  // namespace tilvora
