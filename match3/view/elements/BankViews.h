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

class IBankCellObject;
class IBankElement;

/// Shows health as a bar and as a number. Hidden while the health is full or 0.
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

/// View of the elements that guard the bank. Shows one picture over all cells of the element, and a key if the bank
/// still wants one.
class BankGuardView : public StateBasedCellObjectView, public IIgnorePreGameAnimation, public IGoalSourceView {
public:
    /// Position of the key, relative to the view.
    Base::Vector3 NextPieceOffset() const override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    /// Returns only 1 (alive) or 0 for an IBankElement. Its health bar shows the exact health.
    int Health() const override;
    void OnDamaged(const Damage& damage) override;
    MeshAnimation DamageAnimation() const override;
    void PlayHitSound(int healthLeft) const override;
    /// Returns whether a hit animation may begin now. If so, refuses others for `damageDelayMs`, so that hits at the
    /// same time play only one.
    bool TryBeginHit();

private:
    const IBankElement* Element() const;
    bool GoesWithVault() const;
    void OnHit(const Damage& damage);

    // --- fields of the template
    Engine::Ref<HealthBar> healthBar;          // may be empty
    Engine::Ref<Engine::SceneObject> key;      // may be empty
    bool isStretched = false;                  // the picture is as wide as the element
    Engine::Ref<Engine::SpriteRenderer> stand; // below the picture, as wide as the element; may be empty
    bool sways = false;                        // leans away from the side of the hit
    int damageDelayMs = 0;                     // shortest time from one hit animation to the next

    Time nextDamage;
};

/// View of the vault. Keys fly to it, and the last one opens it. When it breaks, its wreck stays on the board.
class BankView final : public BankGuardView, public ICollectTarget {
public:
    Engine::SceneObject* FindTargetTransform(const IEntityData&) override { return keyhole.Get(); }
    void SetAnimationDuration(const IEntityData& data, DeltaTime duration) override;

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void FatalDamageReceived() override;
    MeshAnimation DamageAnimation() const override;
    /// Returns 3 for a locked vault, 2 for an open one, and 0 for a broken one.
    int Health() const override;

private:
    const IBankCellObject& Bank() const;
    void ShowKeys();
    void TakeKey();
    void Open();

    // --- fields of the template
    Engine::Ref<Engine::SceneObject> keyhole, keys;
    Engine::Ref<Engine::Text> keyNumber;
    Engine::Ref<Engine::SceneObject> opened, wreck; // effects
    BoardShakeData boardShake;                      // when it breaks

    int keysInFlight = 0;
    bool isLocked = false; // state that is shown
};

} // namespace Puzzle::Match3
