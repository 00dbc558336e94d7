#pragma once

#include <string>
#include <vector>

#include "base/Events.h"
#include "device/Node.h"

namespace tilvora {

/// A part of the game screen that shows one of the models. Its name is its key: "game", "rack", "table", and "player1"
/// to "player4" for the seats. What the player wants, it sends on itself; its controller listens.
class BaseView : public Node, public EventSource {
public:
    explicit BaseView(const std::string& key);
    ~BaseView() override;

    /// All that there are, in the order of their making.
    static const std::vector<BaseView*>& viewsList() { return _views; }

    /// From now on it hears its model. Only the first call counts; the UI root makes it when the models stand, the
    /// stage when the view is younger.
    void bind();

protected:
    /// Listens to its model, and lets its controller listen to it.
    virtual void setMVC() = 0;
    /// On the stage: builds itself and listens to its own parts.
    virtual void init() {}

private:
    void onStage() final;

    static inline std::vector<BaseView*> _views;
    bool _isBound = false;
};

}  // namespace tilvora
