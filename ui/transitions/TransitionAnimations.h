#pragma once

#include "engine/content/AssetLoad.h"
#include "engine/content/Config.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace Dodi {

/// What moves on a cover while a level of one difficulty loads.
struct TransitionAnimationsPack {
    Engine::AssetLink<Engine::SceneObject> backgroundAnimation, leftPartAnimation, rightPartAnimation;

    auto GetBackgroundAnimationAsync() { return backgroundAnimation.Load(); }
    auto GetLeftPartAnimationAsync() { return leftPartAnimation.Load(); }
    auto GetRightPartAnimationAsync() { return rightPartAnimation.Load(); }
    void Unload() {
        for (auto* link : {&backgroundAnimation, &leftPartAnimation, &rightPartAnimation}) link->Release();
    }
    void Describe(Base::Fields& f) { FIELDS(f, backgroundAnimation, leftPartAnimation, rightPartAnimation); }
};

/// Movements for covers that may have to be downloaded.
class SkeletonTransitionBundleResources final : public Engine::Config {
public:
    std::vector<TransitionAnimationsPack> transitionAnimations; // by difficulty
    Engine::AssetLink<Engine::SceneObject> enterAnimation, exitAnimation;

    auto GetEnterAnimationAsync() { return enterAnimation.Load(); }
    auto GetExitAnimationAsync() { return exitAnimation.Load(); }
    TransitionAnimationsPack& GetLoaderAnimationsByDifficulty(int difficulty) {
        return transitionAnimations.at(std::size_t(difficulty));
    }
    /// The packs stay until each is told.
    void Unload() {
        for (auto* link : {&enterAnimation, &exitAnimation}) link->Release();
    }
    void Describe(Base::Fields& f) override { FIELDS(f, transitionAnimations, enterAnimation, exitAnimation); }
};

} // namespace Dodi
