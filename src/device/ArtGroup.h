#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/Callback.h"
#include "device/Node.h"
#include "device/Symbols.h"

namespace tilvora {

class ArtPicture;
struct ArtPart;
struct DrawnArt;

/// Symbols that are drawn together, once, at their final size; from then on copies are taken by name.
/// The drawing runs on other threads, or comes from the disk when it was done before. In a window that has grown all is
/// drawn anew, so that it stays sharp. The group's end destroys all copies, also parts that stand elsewhere by then.
///
///     _art.add(rack, "obj_rack_mc1");
///     _art.draw(this, &RackView::onArt);              // void onArt(bool isReady)
///     NodePtr rack = _art.make("obj_rack_mc1");
class ArtGroup : public Owner {
public:
    /// The label is only for people, who read it when something is missing.
    explicit ArtGroup(std::string label = "a group");
    ~ArtGroup();

    /// Takes the symbol as it is now, without later changes. An alias that holds "stop_raster" makes it one picture.
    void add(const Symbol& symbol, const std::string& alias);

    /// Draws what was added since the last time. Tells its end in a later turn: true when all can be taken, false when
    /// something could not be drawn or was no symbol.
    template <class Class, class Member>
    void draw(Class* owner, Member operation) {
        start({owner, operation});
    }
    /// Whether everything that was added can be taken in this very step.
    bool isReady() const;
    /// Whether the disk had it; for labels only.
    bool isCached() const;

    /// A new tree of nodes: every named part is a container of that name, in stage units, with the symbol's own origin.
    /// Parts whose names hold "stop_raster" are one picture each. With `parts`, only these of the parts directly in the
    /// symbol are made: the others cost nothing, and it keeps its size. What is not there, or not yet, becomes an empty
    /// node and a line in the log.
    NodePtr make(const std::string& alias, const std::vector<std::string>& parts = {});

private:
    struct Art {
        Symbol symbol;                          // as it was when it was added
        std::shared_ptr<const DrawnArt> drawn;  // none before the first time
        std::shared_ptr<const DrawnArt> next;   // that is being drawn
    };
    struct Made {
        std::weak_ptr<Node> node;
        ArtPicture* picture;  // the node, if it is one; art and number serve to draw it anew
        std::shared_ptr<const DrawnArt> art;
        int number;
    };

    void start(Callback<bool> done);
    template <class Condition>
    void drawThose(Condition isWanted);
    void onScaleChanged();
    void onSettled();
    void takeDrawn();
    NodePtr build(const ArtPart& part, const std::shared_ptr<const DrawnArt>& art,
                  const std::vector<std::string>& parts);

    std::string _label;
    std::map<std::string, Art> _arts;
    bool _isIncomplete = false;  // a symbol was missing
    std::vector<Callback<bool>> _waiting;
    std::vector<Made> _made;  // each part too: it may have moved elsewhere
};

}  // namespace tilvora
