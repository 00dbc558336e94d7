#pragma once

#include <vector>

#include "device/Dialogs.h"
#include "ui/popups/ListWindow.h"

namespace tilvora {

/// A question of `Dialogs`, with a row for each answer.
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
