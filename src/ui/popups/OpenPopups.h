#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Events.h"
#include "base/Single.h"
#include "device/Shapes.h"
#include "ui/popups/Popup.h"

namespace tilvora {

/// All open popups, and the one darkening layer: it stands behind the topmost of them that wants it, so nothing is
/// darkened twice, and what lies below gets it back.
class OpenPopups : public Owner, public EventSource, public Single<OpenPopups> {
public:
    using PopupPtr = std::shared_ptr<Popup>;

    OpenPopups() : Single("OpenPopups") {}

    static constexpr EventType<> OPENED{"popupOpened"}, CLOSED{"popupClosed"};

    /// On top of the holder, which is the stage's root unless told. False when one of that name is open in it: that one
    /// stays, the new one is dropped. To have two of a name, add them to their holder like any node.
    bool open(const PopupPtr& popup, NodePtr holder = nullptr);

    /// The lowest of that name, in one holder or in any; none when there is none.
    PopupPtr find(std::string_view name, const NodePtr& holder = nullptr) const;
    bool isOpen(std::string_view name, const NodePtr& holder = nullptr) const { return bool(find(name, holder)); }
    bool isAnyOpen(const NodePtr& holder = nullptr) const { return !in(holder).empty(); }
    void close(std::string_view name, const NodePtr& holder = nullptr);
    void closeAll(std::string_view exceptName = "", const NodePtr& holder = nullptr);

private:
    friend class Popup;
    std::vector<PopupPtr> in(const NodePtr& holder) const;
    void add(Popup& popup);
    void remove(const Popup& popup);
    /// Whenever a popup was built or closed.
    void placeDarkness();
    /// Takes a popup out of the tree, after it has been seen to leave.
    void takeAway(Popup& popup);
    void onLeft(const std::weak_ptr<Node>& popup);
    /// A notice that follows another one in the same frame takes its place: only the words are new. False when there is
    /// none to follow.
    bool takePlace(const Popup& popup);

    std::vector<std::weak_ptr<Popup>> _popups;  // in the order of opening
    std::shared_ptr<ColourBox> _darkness;
};

inline OpenPopups& openPopups() {
    return OpenPopups::instance();
}

}  // namespace tilvora
