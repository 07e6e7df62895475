#pragma once

#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/board/IgnorePreGameAnimation.h"
#include "match3/view/elements/GoalPieceView.h"
#include "match3/view/elements/StateBasedCellObjectView.h"
#include "match3/view/pieces/Collecting.h"

namespace Engine {
class Text;
}

namespace Puzzle::Match3 {

class IBankElement;

/// How much something bears, as a bar and as a number. It is shown once it is less than in the beginning.
class HealthBar final : public Engine::Component {
public:
    void Begin(int newMaxHealth);
    void Show(int health);

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::SpriteRenderer> bar;
    Engine::Ref<Engine::Text> number;
    float width = 1.4f; // of the full bar, in cells

    int maxHealth = 1;
};

/// The guards of the bank: one picture over all their cells, and a key on those that have one for the bank.
class BankGuardView : public StateBasedCellObjectView, public IIgnorePreGameAnimation, public IGoalSourceView {
public:
    /// Its key.
    Base::Vector3 GoalPlace() const override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    /// Of those that have a bar only whether they live: that shows the rest.
    int Health() const override;
    void OnDamaged(const Damage& damage) override;
    MeshAnimation DamageAnimation() const override;
    void PlayHitSound(int healthLeft) const override;
    /// Hits that come together move it once.
    bool IsMovedAnew();

private:
    const IBankElement* Element() const;
    bool GoesWithVault() const;
    void OnHit(const Damage& damage);

    // --- what the designer sets
    Engine::Ref<HealthBar> healthBar;     // may be empty
    Engine::Ref<Engine::SceneObject> key; // may be empty
    bool isStretched = false;             // over its width
    Engine::Ref<Engine::SpriteRenderer> stand; // below one that is stretched, and as wide; may be empty
    bool sways = false;                   // away from the side on which it was hit
    int damageDelayMs = 0;                // from the beginning of one such movement to the next, at least

    Time nextDamage;
};

/// The vault. Its keys fly to it, and with the last one it opens. Broken, it stays as it is.
class BankView final : public BankGuardView, public ICollectTarget {
public:
    Engine::SceneObject* FindTargetTransform(const IEntityData&) override { return keyhole.Get(); }
    void SetAnimationDuration(const IEntityData& data, DeltaTime duration) override;

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void FatalDamageReceived() override;
    MeshAnimation DamageAnimation() const override;
    /// 2 for the open one and 3 for the shut one.
    int Health() const override;

private:
    void ShowKeys();
    void TakeKey();
    void Open();

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> keyhole, keys;
    Engine::Ref<Engine::Text> keyNumber;
    Engine::Ref<Engine::SceneObject> opened, wreck; // effects
    BoardShakeData boardShake;                      // when it breaks

    int keysInFlight = 0;
    bool isLocked = false; // as it is shown
};

} // namespace Puzzle::Match3
