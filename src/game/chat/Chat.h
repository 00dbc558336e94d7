#pragma once

#include <memory>
#include <string>

#include "device/Button.h"
#include "game/board/BigTable.h"
#include "game/chat/ChatPanel.h"
#include "game/chat/EmojiPictures.h"

namespace tilvora {

/// What the player can say: the icon beside their seat, and the panel that it opens. After a line the icon is grey for
/// some seconds, so that nobody floods the table.
class Chat : public Owner {
public:
    /// `art` is that of the seats.
    explicit Chat(ArtPiece& art) : emoji(art), _art(art) {}

    /// The icon ends at the left edge of the seats' row. None while the catalogue switches the quick chat off.
    void build(const NodePtr& row);
    void release();

    void showChatPanel();
    bool isPanelOpen() const { return _panel && _panel->isPanelOpen(); }
    /// The player can say the next line.
    void enableChatIcon();

    EmojiPictures emoji;

private:
    void onChatIconTapped();
    void say(std::string& line);
    void disableChatIcon();
    void onAppActivate();
    void onTableSize(BigTable::Changed& table);
    void onTouch(const Touch& touch);
    /// It is open, and doesn't slide away.
    bool isInUse() const;
    void closePanel();

    ArtPiece& _art;
    std::shared_ptr<Button> _icon;
    std::shared_ptr<ChatPanel> _panel;
};

}  // namespace tilvora
