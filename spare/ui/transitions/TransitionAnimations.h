#pragma once

#include "spare/app/downloads/AssetBundleLink.h"
#include "engine/content/Config.h"
#include "engine/scene/SceneObject.h"

#include <vector>

/// For covers whose movements may have to be downloaded; those of the game have theirs at hand.
namespace Dodi {

using TransitionAnimation = AssetBundleLink<Engine::SceneObject>;

/// What moves on a cover while a level of one difficulty loads.
struct TransitionAnimationsPack {
    TransitionAnimation backgroundAnimation, leftPartAnimation, rightPartAnimation;

    void Unload() {
        for (auto* link : {&backgroundAnimation, &leftPartAnimation, &rightPartAnimation}) link->Release();
    }
    void Describe(Base::Fields& f) { FIELDS(f, backgroundAnimation, leftPartAnimation, rightPartAnimation); }
};

/// Movements for covers that may have to be downloaded: each is loaded by itself.
class SkeletonTransitionBundleResources final : public Engine::Config {
public:
    std::vector<TransitionAnimationsPack> transitionAnimations; // by difficulty
    TransitionAnimation enterAnimation, exitAnimation;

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
