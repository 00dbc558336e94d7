#pragma once

#include <string>
#include <vector>

#include "ui/list/List.h"
#include "ui/list/Rows.h"
#include "ui/popups/Popup.h"

namespace tilvora {

/// A title above a list, nearly as high as the stage; a touch beside it closes it. Such a window is a table of rows and
/// what their controls do:
///
///     class Reminders final : public ListWindow {
///     public:
///         Reminders() : ListWindow("reminders", "UI_Reminders") {}
///
///     protected:
///         std::vector<RowPtr> rows() override {
///             return {tickRow({"daily", {"UI_Daily"}}, _isDaily, {this, &Reminders::onDaily}),
///                     valueRow({"coins", {"UI_Coins"}}, "25")};
///         }
///
///     private:
///         void onDaily() {
///             _isDaily = !_isDaily;
///             refresh();
///         }
///
///         bool _isDaily = false;
///     };
///
/// What the player changes stands in the window. A row is only built when it is seen.
class ListWindow : public Popup, public RowArt {
public:
    /// The drawn window, in units of its design.
    struct Frame {
        std::string symbol = "obj_Settings_Profile_Window";
        double height = 1397;
        Point title{900, 130}, close{1671, 130};  // their middles
        Rect list{48, 219, 1704, 1108};
        bool isStretched = false;  // to the stage's width, by `drawArt`
    };
    struct Shape {
        double row = 0.16;      // the height of a usual row, of what is seen of the list
        double darkness = 0.6;  // behind the window
        double height = 0.97;   // of the stage's
        Frame frame = {};
    };
    /// `title` is a key of the dictionary. `pieces` are symbols that the window's own controls need, beside those of
    /// Rows.h.
    ListWindow(const std::string& name, std::string title, std::vector<ArtPiece::Row> pieces, const Shape& shape);
    ListWindow(const std::string& name, std::string title, std::vector<ArtPiece::Row> pieces = {})
        : ListWindow(name, std::move(title), std::move(pieces), Shape()) {}

    NodePtr piece(const std::string& alias) override { return make(alias); }
    double unit() const override { return _unit; }

protected:
    /// From the top, made from what the window knows now.
    virtual std::vector<RowPtr> rows() = 0;
    /// Something that the rows show has changed. Rows that still show the same stay, and the list stays where it is.
    void refresh();

    void setTitle(Label::Words title);

    void build() override;

    const std::shared_ptr<List>& list() const { return _list; }
    /// As high as a row with a share of 1.
    double usualRow() const;

private:
    void onLanguage();

    Label::Words _title;
    std::shared_ptr<Label> _titleLabel;
    Shape _shape;
    const std::shared_ptr<List> _list = std::make_shared<List>();
    Size _view;  // of the list
    double _unit = 1;
};

}  // namespace tilvora
