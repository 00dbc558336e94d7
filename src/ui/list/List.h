#pragma once

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "device/Shapes.h"
#include "device/Touch.h"
#include "device/Wheel.h"
#include "ui/list/ListRow.h"

namespace tilvora {

/// Rows that a finger or the mouse wheel scrolls: they follow the finger, resist beyond the ends, glide on and come to
/// rest inside. Rows outside the view are not in the tree and cost nothing.
///
///     _list->setParams(width, height, rowWidth);
///     _list->show<GiftRow>(gifts, 90 * k);      // std::vector<Gift>; again whenever they change
///
/// A list of different rows is filled by `generateList`.
class List : public Node, public WheelTarget {
public:
    using RowPtr = std::shared_ptr<ListRow>;

    /// `border` is the empty band above and below the rows.
    void setParams(int width, int height, int rowWidth, int border = 0);

    /// Shows these rows and no others, from where the list is scrolled to. An old row that shows the same as a new one
    /// stays in its place, so take rows that you want to talk to from `rows`.
    void generateList(const std::vector<RowPtr>& rows);
    /// A row of that class for each struct; `more` goes to each constructor after the struct.
    template <class Row, class Data, class... More>
    void show(const std::vector<Data>& data, double rowHeight, const More&... more) {
        std::vector<RowPtr> rows;
        for (const Data& each : data) {
            rows.push_back(std::make_shared<Row>(each, more...));
            rows.back()->setRow(_rowWidth, std::floor(rowHeight));
        }
        generateList(rows);
    }
    /// From the top.
    const std::vector<RowPtr>& rows() const { return _rows; }
    unsigned numOfItems() const { return static_cast<unsigned>(_rows.size()); }

    enum class Animate { No, Yes };
    /// Animated, the row plays how it goes and stays in the count until then.
    void removeRow(int index, Animate animate = Animate::No);
    /// Also a row that has left the list meanwhile.
    void removeMe(const RowPtr& row);

    /// All rows go; the list can be filled again.
    void clear() { generateList({}); }

    /// The art that the rows take their pieces from; it must outlive the list.
    void setArt(RowArt& art) { _art = &art; }
    RowArt* art() const { return _art; }

    /// Kept for the list's owner, not drawn.
    void setTitle(const std::string& title) { _title = title; }
    const std::string& title() const { return _title; }

    /// Scrolls at once until this row is the first in view, or as far as the rows go.
    void scrollTo(size_t row);
    /// How far the rows are scrolled up.
    double scrolled() const { return _border - _y; }
    bool onWheel(double notches) override;

protected:
    Rect contentBox() const override { return {0, 0, _width, _height}; }
    Rect paintBox() const override { return {}; }
    void onDestroyed() override;

private:
    void onFinger(const Touch& touch);
    void begin(const Touch& touch);
    void follow(const Touch& touch);
    void glide();
    void moveTo(double y);
    void showBarNow();
    void onStopped();

    /// The rows have changed: where each stands, and how far all can move.
    void stack();
    /// Rows that were there before glide to their new places from where they were seen.
    void closeUp(const std::map<const ListRow*, double>& seenAt);
    /// Moves the rows at once to where they may rest.
    void settle();
    void showRows();
    void showBar();
    double view() const { return _height - 2 * _border; }
    double overlap() const { return std::max(0.0, _total - view()); }

    double _width = 0, _height = 0, _rowWidth = 0, _border = 0;
    std::string _title;
    std::vector<RowPtr> _rows;
    std::vector<double> _tops;  // of the rows, below the first one's
    double _total = 0;          // their height
    NodePtr _holder;            // of the rows in view; its y is how far they are scrolled
    std::shared_ptr<ColourBox> _bar;
    RowArt* _art = nullptr;
    double _y = 0;
    double _goal = 0;  // where they come to rest when no finger holds them

    struct Sample {
        double y = 0, time = 0;
    };
    Sample _newer, _older;  // where the rows were, for the speed at the release
    Point _began;
    double _grip = 0;  // from the rows' top to the finger
    bool _isHeld = false, _isScrolling = false, _isBarShown = false, _isTurning = false;
};

}  // namespace tilvora
