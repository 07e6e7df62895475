/*
 * Builds a new set of rules on each call, with the features of the objects that the tests use.
 */
#include "tests/puzzle/board/Layers.h"

namespace Layers {

std::shared_ptr<GameRules> MakeRules() {
    auto rules = std::make_shared<GameRules>();
    rules->Add<SealFeature>();
    rules->Add<LayerFeature<0>>();
    rules->Add<LayerFeature<1>>();
    // Layers 3 and 5 share group 1, so a cell takes only one of them.
    rules->Add<LayerFeature<3>>().AddParameter(std::make_shared<Group>(1));
    rules->Add<LayerFeature<4>>();
    rules->Add<LayerFeature<5>>().AddParameter(std::make_shared<Group>(1));
    rules->Add<BoxFeature>().AddParameter(std::make_shared<Group>(2));
    rules->Add<BoxPartFeature>();
    rules->Add<WallFeature<2>>();
    rules->Add<WallFeature<7>>();
    return rules;
}

} // namespace Layers
