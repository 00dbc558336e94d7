/*
 * Builds the layers of the game screen, hangs them into the holder and can bring rack and tiles to
 * the front again. The layers exist from construction on but have no parent until setHolder, which
 * adds them from back to front and then paints the first ground. A later colour goes through
 * changeBackground, which swaps the picture in the rearmost layer and tells the listeners.
 */
#include "game/layers/GameManager.h"

#include "ui/layout/TableAreas.h"
#include "ui/popups/Window.h"

namespace tilvora {

namespace {

NodePtr layer(const char* name) {
    auto node = std::make_shared<Node>();
    node->setName(name);
    return node;
}

}  // namespace

GameManager::GameManager()
    : Single("GameManager"),
      backHolder(layer("backHolder")),
      playersHolder(layer("playersHolder")),
      sizesHolder(std::make_shared<TableAreas>()),
      actionButtonsHolder(layer("actionButtonsHolder")),
      rackHolder(layer("rackHolder")),
      tilesHolder(layer("tilesHolder")),
      windowsHolder(layer("windowsHolder")),
      effectsHolder(layer("effectsHolder")) {
    sizesHolder->setName("sizesHolder");
}

void GameManager::setHolder(const NodePtr& holder) {
    _holder = holder;
    for (const NodePtr& one : {backHolder, playersHolder, sizesHolder, actionButtonsHolder, rackHolder, tilesHolder,
                               windowsHolder, effectsHolder}) {
        _holder->add(one);
    }
    changeBackground(0);
}

void GameManager::changeBackground(uint32_t rgb) {
    _background = rgb;
    // Found by the name that makeBackground gives it; under another name the old picture would
    // stay and the grounds would pile up.
    if (const NodePtr old = backHolder->findChild("background")) old->destroy();
    backHolder->add(makeBackground(), 0);
    send(BACKGROUND_CHANGED);
}

std::shared_ptr<Image> GameManager::makeBackground() {
    const auto background = _background == 0 ? grounds.blue() : grounds.coloured(_background);
    background->setName("background");
    return background;
}

void GameManager::onTableSize() {
    // The cast holds because the constructor makes this node as TableAreas.
    std::static_pointer_cast<TableAreas>(sizesHolder)->draw();
    for (const NodePtr& popup : windowsHolder->children()) {
        if (const auto window = std::dynamic_pointer_cast<Window>(popup)) window->followTable();
    }
}

void GameManager::verifyTilesHolderOnTop() {
    if (!_holder) return;
    const auto liftAbove = [&](const NodePtr& upper, const NodePtr& lower) {
        if (upper->index() < lower->index()) _holder->add(upper, lower->index());
    };
    // The rack goes first: lifted after the tiles, it could end up above them.
    liftAbove(rackHolder, actionButtonsHolder);
    liftAbove(tilesHolder, rackHolder);
}

}  // namespace tilvora
