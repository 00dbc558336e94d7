#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/ListenerList.h"
#include "base/Owner.h"
#include "device/Filter.h"
#include "device/Geometry.h"

namespace tilvora {

class Node;
class Painter;
struct Touch;
using NodePtr = std::shared_ptr<Node>;

/// A part of the display tree. By itself it only holds others; subclasses draw something. A parent owns its children. A
/// node that is destroyed takes its subtree along, whoever still holds it: its tweens, calls, listeners and touches end
/// silently, and later calls on it do nothing.
class Node : public Owner, public std::enable_shared_from_this<Node> {
public:
    Node();
    virtual ~Node();

    const std::string& name() const { return _name; }
    /// Names need not be unique and can change.
    void setName(std::string name) { _name = std::move(name); }

    // Place and look. Nothing ties visible, alpha and touchable to each other.
    double x() const { return _x; }
    double y() const { return _y; }
    double scaleX() const { return _scaleX; }  // negative mirrors
    double scaleY() const { return _scaleY; }
    double rotation() const { return _rotation; }  // degrees, clockwise
    double alpha() const { return _alpha; }
    bool isVisible() const { return _isVisible; }
    bool isTouchable() const { return _isTouchable; }
    const Filter& filter() const { return _looks ? _looks->own : _filter; }
    const std::optional<Rect>& clip() const { return _clip; }

    void setX(double x);
    void setY(double y);
    void setPosition(Point place);
    void setScale(double scale);
    void setScaleX(double scale);
    void setScaleY(double scale);
    void setRotation(double degrees);
    void setAlpha(double alpha);  // clamped to 0..1
    void setVisible(bool isVisible);
    /// An untouchable node lets touches through, with all in it.
    void setTouchable(bool isTouchable);
    void setFilter(const Filter& filter);
    /// In own coordinates; neither drawn nor hit outside.
    void setClip(std::optional<Rect> clip);

    /// The size of the box in the parent's coordinates.
    double width() const;
    double height() const;
    /// Rescale from the natural size, also when the scale is 0 now. What has a size of its own changes that instead.
    virtual void setWidth(double width);
    virtual void setHeight(double height);

    /// The usual place of popups, whose origin is their centre.
    void centreOnStage();

    // Children; index 0 is behind all. Adding a node that has a parent moves it, with its children, tweens and
    // listeners.
    void add(const NodePtr& child);
    void add(const NodePtr& child, int index);
    /// Like `add`, but the child stays on the screen as it is: its place, size and turn change with the parent.
    void addInPlace(const NodePtr& child);
    /// The direct child with that name, the lowest if there are several. A missing one is told in the log, and an empty
    /// node that stands nowhere takes its place: a part that art has under another name must not end the game.
    NodePtr child(std::string_view name) const;
    /// Like `child`, for what may be missing: it is null then, and the log says nothing.
    NodePtr findChild(std::string_view name) const;
    const std::vector<NodePtr>& children() const { return _children; }
    /// Its place among its parent's children, -1 without a parent.
    int index() const;
    /// The indexes from the stage down to this node. Of two nodes the one that is drawn later has the larger ones.
    std::vector<int> placeInTree() const;
    NodePtr parent() const { return _parent ? _parent->weak_from_this().lock() : nullptr; }
    /// Puts a child in front of its siblings.
    void raise(const NodePtr& child);
    /// Destroys all children.
    void clear();
    /// Detaches all children but those of that name.
    void detachAllBut(std::string_view name);

    /// Takes the node out of the tree. It stays usable, and may come back.
    void detach();
    void destroy();
    bool isDestroyed() const { return _isDestroyed; }
    bool isOnStage() const { return _isOnStage; }

    // Boxes and points. Bounds take in scale, rotation and all children, the invisible too; clips and filters change
    // nothing.
    Rect bounds(const Node& inCoordinatesOf) const;
    Rect boundsInParent() const;
    Rect stageBounds() const;
    /// The natural box: own content and children in own coordinates.
    Rect ownBounds() const;
    Point toStage(Point own) const;
    Point fromStage(Point onStage) const;
    const Affine& matrix() const;  // own coordinates to the parent's
    Affine stageMatrix() const;

    /// Whether a point in own coordinates hits the node itself, not a child; by default its content's box.
    virtual bool isHit(Point own) const { return contentBox().contains(own); }

    /// `operation(const Touch&)` hears every phase of a touch that began on this node or in it.
    template <class Class, class Member>
    void onTouch(Class* owner, Member operation) {
        _touches.add<const Touch>({}, owner, operation);
    }
    /// Whether somebody listens to its touches.
    bool hears() const { return _touches.has({}); }
    /// A hand instead of the arrow while the mouse is over it.
    void setHandCursor(bool isHand) { _hasHandCursor = isHand; }
    bool hasHandCursor() const { return _hasHandCursor; }

protected:
    /// Called when the node first comes onto the stage; name and size are set before. Nodes build themselves here.
    virtual void onStage() {}
    /// Called at its end, before that of its children. Gives back what is not a node.
    virtual void onDestroyed() {}

    /// The box of what the node itself draws, empty for a container.
    virtual Rect contentBox() const { return {}; }
    /// Where `paint` may draw; larger than the node's box for what has no size of its own.
    virtual Rect paintBox() const { return contentBox(); }
    /// Draws only itself, in own coordinates; the renderer sees to children, clip, alpha and filter.
    virtual void paint(Painter&) const {}
    /// To be called when what `paint` or `contentBox` answers has changed.
    void contentChanged();
    /// On top of the node's own scale, about its origin: a look that comes and goes whatever else moves the node.
    void setLookScale(double scale);
    /// After the node's own filter, which its owner may change meanwhile.
    void setLookFilter(const Filter& filter);

private:
    friend class Stage;
    friend class Renderer;
    friend class Touches;

    /// What the last frame showed of this node and all in it, so that the next one redraws no more than it must.
    struct Drawn {
        Rect box;                    // in the parent's coordinates; empty when nothing was seen
        bool isStale = true;         // its place or look has changed since
        bool isContentStale = true;  // what it draws itself has
        bool isStaleBelow = true;    // something in it has
    };

    struct Filters {
        Filter own, look;
    };

    void placeChanged();
    void lookChanged();
    void boundsChanged();
    void markStale();
    void markStaleBelow();
    /// The box in other coordinates, `matrix` leading there from the node's own.
    Rect boundsThrough(const Affine& matrix) const;
    Rect seenOnStage(Rect box) const;
    void take(const NodePtr& child, size_t index);
    void letGo(Node& child);
    void enterStage();
    void leaveStage();
    void end();

    // First the fields that are read of every node in every frame.
    mutable Drawn _drawn;
    double _alpha = 1;
    bool _isVisible = true, _isTouchable = true, _hasHandCursor = false;
    bool _isDestroyed = false, _isOnStage = false, _wasOnStage = false;
    mutable bool _isMatrixStale = false, _areBoundsStale = true;
    mutable Affine _matrix;
    std::vector<NodePtr> _children;
    Node* _parent = nullptr;  // which owns this node, so it is there as long as it is set

    double _x = 0, _y = 0, _scaleX = 1, _scaleY = 1, _rotation = 0, _lookScale = 1;
    mutable Rect _ownBounds;
    std::optional<Rect> _clip;
    Filter _filter;  // as it is shown
    std::unique_ptr<Filters> _looks;
    std::string _name;
    ListenerList _touches;
};

/// A point of one node's coordinates in another's.
Point convert(Point point, const Node& from, const Node& to);

}  // namespace tilvora
