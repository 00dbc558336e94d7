/*
 * Keeps a list of the living views, and binds each to its model once, before its init.
 */
#include "ui/views/BaseView.h"

namespace tilvora {

BaseView::BaseView(const std::string& key) {
    setName(key);
    _views.push_back(this);
}

BaseView::~BaseView() {
    std::erase(_views, this);
}

void BaseView::bind() {
    if (!std::exchange(_isBound, true)) setMVC();
}

void BaseView::onStage() {
    bind();
    init();
}

}  // namespace tilvora
