#pragma once

#include "base/Owner.h"

namespace tilvora {

class WindowStage;

/// Gives the window its picture for the task bar, a moment after the start: the first frame comes before it.
class WindowIcon final : public Owner {
public:
    explicit WindowIcon(WindowStage* stage);

private:
    void show();

    WindowStage* _stage;
};

}  // namespace tilvora
