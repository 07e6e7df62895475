#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Engine {
class ParticleEffect;
}

namespace Puzzle::Match3 {

class IShrinkingLine;

/// A coin, or a key, pops out of its cell and flies to where it is counted. Coins of the bank first fall out in front
/// of it.
class CoinView final : public CellObjectView {
public:
    bool SmartDestroy() override { return false; }
    bool BlockDeath() const override { return true; }

    void Describe(Base::Fields& f) override;

protected:
    void BuildViewComponents(ViewComponents& components) override;
    void OnInit() override;
    void OnBeforeDestroy() override;

private:
    void PopOut();
    void Collect();

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> coin;
    Engine::Ref<Engine::SceneObject> created, trail; // effects
    Base::Vector2 spawnRadius{0.2f, 0.5f};           // how far from the centre of its cell one appears
    Base::Vector2 bankDegrees{220, 320}, bankDistance{1, 1.5f};
    int bankTimeMs = 250; // for which one from the bank falls

    CollectViewComponent* collecting = nullptr;
    Base::Connections events;
};

/// The coin of bonus levels shines when few are left.
class BonusLevelCoinView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;

private:
    Engine::Ref<Engine::SceneObject> glare;
    int maxItemsForGlare = 3;
};

/// Reaches out over the cells of an element that draws back with each hit. It follows smoothly.
class ShrinkingLineView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;

private:
    const IShrinkingLine& Line() const;
    void ShowLength();

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> body;   // to the right; it is turned the way that the element goes
    Engine::Ref<Engine::SpriteRenderer> bar; // stretched over all cells
    Engine::Ref<Engine::SceneObject> end;    // rides on the far end
    Engine::Ref<Engine::ParticleEffect> sparks;
    float cellsPerSecond = 4;

    float length = 0; // in cells, without that of the element itself
};

} // namespace Puzzle::Match3
