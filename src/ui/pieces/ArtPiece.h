#pragma once

#include <string>
#include <vector>

#include "base/Callback.h"
#include "device/ArtGroup.h"

namespace tilvora {

/// The art of one thing on the screen: a seat, a panel, a window. Its owner says what is to be drawn, and builds itself
/// when that is there.
///
///     class Rack : public Node {
///         void drawArt() { _art.add("obj_Rack_4", "rack", k).child("sort_panel").setWidth(386); }
///         void onArt(bool isReady) { if (isReady) add(_art.make("rack")); }
///         ArtPiece _art{"the rack", this, &Rack::drawArt, &Rack::onArt};
///     };
///     _art.prepare();
///
/// `onArt` is called once, in a later turn, and only while the player looks: what gets ready in the background is told
/// when they are back. After a failure or a `release` the art can be prepared again.
class ArtPiece : public Owner {
public:
    /// A symbol of assets/art/, the name under which copies are taken, and its scale beside the others.
    struct Row {
        std::string symbol, alias;
        double scale = 1;
    };

    /// The label is only for people, who read it when something is missing.
    template <class Class>
    ArtPiece(std::string label, Class* owner, void (Class::*draw)(), void (Class::*onArt)(bool isReady))
        : _label(std::move(label)), _draw(owner, draw), _onArt(owner, onArt) {}

    // For `draw`. Each symbol is fresh and can be changed until `draw` returns.
    Symbol add(const std::string& symbol, const std::string& alias, double scale = 1);
    void add(const std::vector<Row>& table, double scale);
    /// One that was added.
    Symbol symbol(const std::string& alias) const;

    /// Draws the art, unless it is there or on its way. `then` is told in any case, after the owner, so it finds the
    /// piece built.
    void prepare(Callback<bool> then = {});
    /// The art got ready in the background; for what is not worth showing later.
    void whenUnseen(Callback<> call) { _onUnseen = std::move(call); }

    bool isReady() const { return _state == State::Ready; }
    /// Whether the disk had it; for labels only.
    bool isCached() const { return _group && _group->isCached(); }
    /// A new copy, see `ArtGroup::make`; none before the art is ready.
    NodePtr make(const std::string& alias, const std::vector<std::string>& parts = {}) {
        return _group ? _group->make(alias, parts) : nullptr;
    }
    /// Gives the art back: all copies end. A preparation that is under way ends without a word.
    void release();

private:
    enum class State { None, Drawing, Ready };
    struct Draft {
        Symbol symbol;
        std::string alias;
    };

    void onDrawn(bool isReady);
    void tellLater(void (ArtPiece::*tell)(bool), bool isReady);
    void tell(bool isReady);
    void tellOthers(bool isReady);

    std::string _label;
    Callback<> _draw, _onUnseen;
    Callback<bool> _onArt;
    std::vector<Callback<bool>> _then;
    std::vector<Draft> _drafts;
    std::unique_ptr<ArtGroup> _group;
    State _state = State::None;
};

/// The scale that makes a symbol that high. To the nearest hundredth, so that screens of nearly the same size share
/// their pictures.
double scaleToHeight(const std::string& symbol, double height);
double scaleToWidth(const std::string& symbol, double width);

}  // namespace tilvora
