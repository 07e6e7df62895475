#pragma once

#include "match3/view/animation/AnimationFactories.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

#include <optional>

namespace Puzzle::Match3 {

/// A coin, or a key, pops out of its cell and flies to where it is counted. Coins of the bank first fall out in front
/// of it.
class CoinView final : public CellObjectView {
public:
    bool BlockDeath() const override { return true; }

    void Describe(Base::Fields& f) override;

protected:
    bool GoesLater() const override { return true; }
    void BuildViewComponents(ViewComponents& components) override;
    void OnInit() override;
    void OnBeforeDestroy() override;

private:
    void PopOut();
    void Collect();

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> coin;
    Engine::Ref<Engine::SceneObject> created, trail, bankTrail; // effects
    std::optional<CollectTransformAnimationFactory> flight;     // its own way; none: that of all pieces
    CollectTransformAnimationFactory bankFlight;
    TransformCurves fall;                  // of one from the bank, over its way
    Base::Vector2 spawnRadius{0.2f, 0.5f}; // how far from the centre of its cell one appears
    Base::Vector2 bankCoinDegrees{220, 320}, startMoveOffset{1, 1.5f};
    Base::Vector2 bankPlace;                  // where the money lies in the bank, from its own cell
    int durationStartMoveMs = 200;            // for which one from the bank falls
    bool onlyIfWanted = false;                // or it is never seen
    Engine::Ref<Engine::SceneObject> arrived; // an effect where it goes

    Base::Vector3 from; // where it appears, from its cell
    Engine::Ref<Engine::SceneObject> shownTrail;
    CollectViewComponent* collecting = nullptr;
};

/// The coin of bonus levels shines when few are left. Struck, it drifts aside and flies off as a spark.
class BonusLevelCoinView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void FatalDamageReceived() override;
    void PlayEndSound() override {} // but when it sets off

private:
    Engine::Ref<Engine::SceneObject> glare, created; // the second one is an effect, of when it sets off
    int maxItemsForGlareEnable = 3;
    float maxRandomSpawnRadius = 0.8f; // in cells
    int durationStartMoveMs = 300;
};

} // namespace Puzzle::Match3
