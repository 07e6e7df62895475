#pragma once

#include "match3/view/animation/FlightShadow.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Engine {
class Text;
}

/// The views of what makes new pieces.
namespace Puzzle::Match3 {

enum class SpawnerMode : std::int32_t;

/// Grows brighter the more it is loaded, and lets the chips fly out of its barrel.
class CannonChipsView final : public StateBasedCellObjectView {
public:
    void Tap() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    /// From 1 for an empty one to 4; then the closed one.
    int Health() const override;
    void OnDamaged(const Damage& damage) override {
        if (!isShooting) ShowHit(damage);
    }

private:
    Base::Vector3 Muzzle() const;
    void Shoot();
    void ShowCharge();
    void PlayChargeSound() const;

    // --- what the designer sets
    Base::Vector2 muzzle{0.45f, 0.35f}; // of one that points to the right, in cells
    Engine::Ref<Engine::SceneObject> shot;
    int shotVfxDelayMs = 60, spawnDelayMs = 60; // from when it begins to shoot until that is seen, and chips set off

    bool isShooting = false, hasNewCharge = false;
};

/// A blow is heard at once, and seen when the candies that it brings have room on the board. After the last one it
/// breaks.
class CandyMachineView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override {
        StateBasedCellObjectView::Describe(f);
        FIELDS(f, breaks);
    }

protected:
    void OnInit() override;
    int Health() const override;
    void OnDamaged(const Damage&) override { StateBasedCellObjectView::PlayHitSound(Health()); }
    void PlayHitSound(int) const override {}
    MeshAnimation DamageAnimation() const override;

private:
    MeshAnimation breaks{"crumble"};
};

/// A candy on its way, with its shadow on the board.
class CandyInstanceView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    bool CanBeShaken() const override { return false; }

private:
    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> body;
    Engine::Ref<Engine::SpriteRenderer> candy;
    std::vector<std::shared_ptr<Engine::Sprite>> sprites; // by colour
    Base::Curve sizeLifetime, speedLifetime;              // over the flight: how large it is, and how far
    float angleLifetime = 25;                             // how much it leans when it sets off, in degrees
    FlightShadow flightShadow;

    DeltaTime flown;
};

/// When it breaks, what was in it flies out.
class ChineseShopView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override {
        StateBasedCellObjectView::Describe(f);
        FIELDS(f, doors);
    }

protected:
    void OnInit() override;

private:
    std::vector<Engine::Ref<Engine::SceneObject>> doors; // each lets one out, in turn
};

/// A generator that players see, beside the cell that it fills: with what is likely to come next.
class SpawnerView final : public CellObjectView {
public:
    /// Where the generator stands.
    Base::Vector2 ViewPosition() const;

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    bool CanBeShaken() const override { return false; }
    bool IgnoreBoardMask() const override { return true; }

private:
    SpawnerMode Mode() const;
    void Show();
    void OnObjectSpawned(const ICellObject& object);

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> content; // for a generator that lets things fall
    Engine::Ref<Engine::SceneObject> emission;
    std::vector<Engine::Ref<Engine::SceneObject>> likelyObjects; // for one icon, for two, and so on
    float offsetPosition = 1;                                    // from its cell, in cells
    // For the editor, which shows all of them: what marks an ordinary one, and the number of a generator's preset.
    Engine::Ref<Engine::SceneObject> birthModeIndicator;
    Engine::Ref<Engine::Text> presetId;

    SpawnerMode shownMode{};
};

} // namespace Puzzle::Match3
