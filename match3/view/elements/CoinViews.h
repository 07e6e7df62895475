#pragma once

#include "match3/view/animation/AnimationFactories.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

#include <optional>

namespace Puzzle::Match3 {

/// View of a coin or a key that pops out of its cell and flies to its goal. Coins of the bank first fall down in front
/// of it.
class CoinView final : public CellObjectView {
public:
    bool BlockDeath() const override { return true; }

    void Describe(Base::Fields& f) override;

protected:
    bool OutlivesObject() const override { return true; }
    void BuildViewComponents(ViewComponents& components) override;
    void OnInit() override;
    void OnBeforeDestroy() override;

private:
    void PopOut();
    void Collect();

    // --- fields of the template
    Engine::Ref<Engine::SceneObject> coin;
    Engine::Ref<Engine::SceneObject> created, trail, bankTrail; // effects
    std::optional<CollectTransformAnimationFactory> flight;     // empty: the default one
    CollectTransformAnimationFactory bankFlight;
    TransformCurves fall;                  // of a coin from the bank
    Base::Vector2 spawnRadius{0.2f, 0.5f}; // minimum and maximum distance from the centre of the cell
    /// Ranges for coins from the bank: the direction in which they fall, and the square root of the distance in cells.
    Base::Vector2 bankCoinDegrees{220, 320}, startMoveOffset{1, 1.5f};
    Base::Vector2 bankPlace;                  // position of the money, relative to the bank's cell
    int durationStartMoveMs = 200;            // duration of `fall`
    bool onlyIfWanted = false;                // invisible if no goal wants it
    Engine::Ref<Engine::SceneObject> arrived; // effect where the view ends

    Base::Vector3 startOffset; // from the cell
    Engine::Ref<Engine::SceneObject> shownTrail;
    CollectViewComponent* collecting = nullptr;
};

/// View of a coin in bonus levels, which glares when only few are left. After a hit it drifts aside and flies to the
/// goal as a spark.
class BonusLevelCoinView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void FatalDamageReceived() override;
    void PlayEndSound() override {} // played when the flight starts

private:
    Engine::Ref<Engine::SceneObject> glare, created; // `created`: effect at the start of the flight
    int maxItemsForGlareEnable = 3;
    float maxRandomSpawnRadius = 0.8f; // in cells
    int durationStartMoveMs = 300;
};

} // namespace Puzzle::Match3
