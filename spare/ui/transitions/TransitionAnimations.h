#pragma once

#include "spare/app/downloads/AssetBundleLink.h"
#include "engine/content/Config.h"
#include "engine/scene/SceneObject.h"

#include <vector>

// Animations of covers that may have to be downloaded. The animations of the game's covers are shipped with it.
namespace Dodi {

using TransitionAnimation = AssetBundleLink<Engine::SceneObject>;

/// Animations of the cover that is shown while a level of one difficulty loads.
struct TransitionAnimationsPack {
    TransitionAnimation backgroundAnimation, leftPartAnimation, rightPartAnimation;

    void Unload() {
        for (auto* link : {&backgroundAnimation, &leftPartAnimation, &rightPartAnimation}) link->Release();
    }
    void Describe(Base::Fields& f) { FIELDS(f, backgroundAnimation, leftPartAnimation, rightPartAnimation); }
};

/// Animations of all covers. Each of them is loaded separately.
class SkeletonTransitionBundleResources final : public Engine::Config {
public:
    std::vector<TransitionAnimationsPack> transitionAnimations; // by difficulty
    TransitionAnimation enterAnimation, exitAnimation;

    TransitionAnimationsPack& GetLoaderAnimationsByDifficulty(int difficulty) {
        return transitionAnimations.at(std::size_t(difficulty));
    }
    /// Releases only these two animations. The packs must be released by their own Unload().
    void Unload() {
        for (auto* link : {&enterAnimation, &exitAnimation}) link->Release();
    }
    void Describe(Base::Fields& f) override { FIELDS(f, transitionAnimations, enterAnimation, exitAnimation); }
};

} // namespace Dodi
