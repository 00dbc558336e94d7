#pragma once

#include <vector>

#include "device/Dialogs.h"
#include "ui/popups/ListWindow.h"

namespace tilvora {

/// A question of `Dialogs` with its answers, two in a row when there are many.
class ChoiceWindow final : public ListWindow {
public:
    explicit ChoiceWindow(Dialogs::Question question);
    /// Over everything.
    static NodePtr show(const Dialogs::Question& question);

protected:
    std::vector<RowPtr> rows() override;
    void onClosed() override { dialogs().close(); }

private:
    Dialogs::Question _question;
};

}  // namespace tilvora
