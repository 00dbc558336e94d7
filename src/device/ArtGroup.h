#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/Owner.h"
#include "device/Node.h"
#include "device/Symbols.h"

namespace tilvora {

class ArtSheet;
struct ArtPart;

/// Symbols that are drawn together, once, at their final size; from then on copies are taken by name.
/// The drawing runs on other threads, or comes from the disk when it was done before. The group's end destroys all
/// copies.
///
///     _art.add(rack, "obj_rack_mc1");
///     _art.draw(this, &RackView::onArt);              // void onArt(bool isReady)
///     NodePtr rack = _art.make("obj_rack_mc1");
class ArtGroup : public Owner {
public:
    explicit ArtGroup(std::string label = "");
    ~ArtGroup();

    /// As the symbol is now; later changes to it do not count.
    void add(const Symbol& symbol, const std::string& alias);

    /// Tells its end in a later turn: true when all can be taken, false when something could not be drawn.
    template <class Class, class Member>
    void draw(Class* owner, Member operation) {
        start(owner->life(), [=](bool isReady) { (owner->*operation)(isReady); });
    }
    bool isReady() const { return _isReady; }
    /// Whether the disk had it; for labels only.
    bool isCached() const { return _isCached; }

    /// A new tree of nodes: every named part is a container of that name, in stage units, with the symbol's own origin.
    /// Parts whose names hold "stop_raster" are one picture each. None for a name that is not there, or before the end.
    NodePtr make(const std::string& alias);

private:
    struct Picture;

    void start(std::weak_ptr<const void> life, std::function<void(bool)> done);
    void onRead(std::shared_ptr<const ArtSheet>& sheet);
    void drawAll();
    void onDrawn(std::shared_ptr<Picture>& picture);
    void onSheet(std::shared_ptr<const ArtSheet>& sheet);
    void finish(bool isReady);
    NodePtr build(const ArtPart& part);

    std::string _label;
    std::map<std::string, std::unique_ptr<ArtPart>> _parts;
    std::vector<std::shared_ptr<Picture>> _pictures;
    size_t _waiting = 0;
    bool _hasFailed = false, _isReady = false, _isCached = false;
    std::string _path;
    std::weak_ptr<const void> _life;
    std::function<void(bool)> _done;
    std::vector<std::weak_ptr<Node>> _made;
};

}  // namespace tilvora
