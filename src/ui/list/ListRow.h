#pragma once

#include <memory>
#include <string>
#include <typeinfo>
#include <utility>

#include "device/Node.h"

namespace tilvora {

class List;

/// What a window lends to its rows.
class RowArt {
public:
    virtual ~RowArt() = default;
    /// A new copy of a piece of its art.
    virtual NodePtr piece(const std::string& alias) = 0;
    /// What a unit of its design is on the stage.
    virtual double unit() const = 0;
};

/// A row of a list. It has its size from the start and builds itself when it first comes into view. Its buttons are
/// plain `Button`s: once the finger scrolls the list, they let go.
class ListRow : public Node {
public:
    /// Sets its size, before the list gets it.
    void setRow(double width, double height) { _size = {width, height}; }
    double rowWidth() const { return _size.width; }
    double rowHeight() const { return _size.height; }
    /// Its number from the top, -1 when it is in no list.
    int index() const;
    /// Its height beside the window's usual row.
    virtual double share() const { return 1; }

protected:
    virtual void init() = 0;
    /// Whether it shows what the other would, so that the list can keep it.
    virtual bool isLike(const ListRow&) const { return false; }
    /// Plays how it goes and then calls `List::removeMe`.
    virtual void put_v();

    List* list() const { return _list; }
    /// The art that the list's window lends; null when it lends none.
    RowArt* art() const;
    /// Builds it anew, since what it shows has changed; also while it is out of view.
    void rebuild() {
        if (!_isBuilt) return;
        clear();
        init();
    }

    void onStage() override {
        _isBuilt = true;
        init();
    }
    Rect contentBox() const override { return {0, 0, _size.width, _size.height}; }
    Rect paintBox() const override { return {}; }

private:
    friend class List;

    Size _size;
    List* _list = nullptr;
    bool _isBuilt = false;
};

/// A row that shows a plain struct and knows no model.
///
///     struct Gift { std::string from; int coins = 0; bool operator==(const Gift&) const = default; };
///     class GiftRow : public RowOf<Gift> {
///     public:
///         using RowOf::RowOf;
///
///     protected:
///         void init() override { add(TextField::make({.size = 30}, data().from)); }
///     };
template <class Data>
class RowOf : public ListRow {
public:
    explicit RowOf(Data data) : _data(std::move(data)) {}

    const Data& data() const { return _data; }
    /// Drawn again only when it differs.
    void show(const Data& data) {
        if (data == _data) return;
        _data = data;
        rebuild();
    }

protected:
    bool isLike(const ListRow& other) const override {
        const auto* same = dynamic_cast<const RowOf*>(&other);
        return same && typeid(*this) == typeid(other) && same->_data == _data;
    }

    Data _data;
};

}  // namespace tilvora
