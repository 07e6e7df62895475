#pragma once

#include "match3/view/animation/FlightShadow.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Engine {
class Text;
}

// Views of elements that create new pieces.
namespace Puzzle::Match3 {

class ICannonChipsCellObject;
enum class SpawnerMode : std::int32_t;

/// View of a cannon that shoots chips onto the board. Its look shows how far it is charged.
class CannonChipsView final : public StateBasedCellObjectView {
public:
    void Tap() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    /// Returns the number of the look: from 1 for an empty cannon to 4, and 5 for a closed one.
    int Health() const override;
    void OnDamaged(const Damage& damage) override {
        if (!isShooting) ShowHit(damage);
    }

private:
    const ICannonChipsCellObject& Cannon() const;
    Base::Vector3 Muzzle() const;
    void Shoot();
    void ShowCharge();
    void PlayChargeSound() const;

    // --- fields of the template
    Base::Vector2 muzzle{0.45f, 0.35f}; // in cells, for a cannon that points to the right
    Engine::Ref<Engine::SceneObject> shot;
    int shotVfxDelayMs = 60, spawnDelayMs = 60; // before the effect of a shot, and before a chip flies

    bool isShooting = false, hasNewCharge = false;
};

/// View of a machine that gives candies when it is hit. The sound of a hit plays at once. The animation follows when
/// the candies have room on the board.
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
    void PlayHitSound(int) const override {} // played by OnDamaged() already
    MeshAnimation DamageAnimation() const override;

private:
    MeshAnimation breaks{"crumble"};
};

/// View of a candy that flies to its cell, with its shadow on the board.
class CandyInstanceView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    bool CanBeShaken() const override { return false; }

private:
    // --- fields of the template
    Engine::Ref<Engine::SceneObject> body;
    Engine::Ref<Engine::SpriteRenderer> candy;
    std::vector<std::shared_ptr<Engine::Sprite>> sprites; // by colour
    Base::Curve sizeLifetime, speedLifetime;              // size and covered fraction of the path, over the flight
    float angleLifetime = 25;                             // tilt at the start of the flight, in degrees
    FlightShadow flightShadow;

    DeltaTime flown;
};

/// View of a shop. When it breaks, the pieces in it fly out.
class ChineseShopView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override {
        StateBasedCellObjectView::Describe(f);
        FIELDS(f, doors);
    }

protected:
    void OnInit() override;

private:
    std::vector<Engine::Ref<Engine::SceneObject>> doors; // pieces fly out of them in turn
};

/// View of a spawner beside the cell that it fills. It can show icons of the pieces that are likely to come next.
class SpawnerView final : public CellObjectView {
public:
    /// Position of the spawner in the world.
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

    // --- fields of the template
    Engine::Ref<Engine::SceneObject> content; // not shown for SpawnerMode::PointOfBirth
    Engine::Ref<Engine::SceneObject> emission;
    std::vector<Engine::Ref<Engine::SceneObject>> likelyObjects; // groups for one icon, for two, and so on
    float offsetPosition = 1;                                    // distance from its cell, in cells
    // Only in the level editor: the mark of a PointOfBirth, and the number of another spawner's preset.
    Engine::Ref<Engine::SceneObject> birthModeIndicator;
    Engine::Ref<Engine::Text> presetId;

    SpawnerMode shownMode{};
};

} // namespace Puzzle::Match3
