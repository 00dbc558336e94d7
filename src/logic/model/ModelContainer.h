#pragma once

#include "base/Single.h"
#include "logic/model/GameModel.h"
#include "logic/model/GameRequests.h"
#include "logic/model/ProductsModel.h"
#include "logic/model/RackModel.h"
#include "logic/model/StoreProducts.h"
#include "logic/model/TableModel.h"

namespace tilvora {

/// The models of the game screen. They are never replaced.
class ModelContainer : public Single<ModelContainer> {
public:
    // In the .cpp, or every file that asks for the instance compiles all members again.
    ModelContainer();
    ~ModelContainer();

    RackModel rack;
    TableModel table;
    GameModel game;
    ProductsModel products;
    StoreProducts storeProducts;

    /// The managers that carry out what the models need; none at first.
    GameRequests& requests() const { return *_requests; }
    void setRequests(GameRequests* requests) { _requests = requests ? requests : &_nobody; }

    /// A message of the server was applied to all models: now their views hear of it.
    void refresh();

private:
    GameRequests _nobody;
    GameRequests* _requests = &_nobody;
};

inline ModelContainer& models() {
    return ModelContainer::instance();
}
inline GameModel& game() {
    return models().game;
}

}  // namespace tilvora
