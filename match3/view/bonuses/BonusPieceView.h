#pragma once

#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pieces/MeshAnimators.h"

namespace Puzzle::Match3 {

/// Base of the views of special pieces. The piece appears when the chips of its match have flown together, merges with
/// another special piece after a swap, and explodes when it goes off.
class BonusPieceView : public CellObjectView {
public:
    void Tap() override;
    void WindShake() override;
    void MergePrepare() override;
    void Merge() override;
    void PreGameSpawn() override;
    void Appear() override;

    void Describe(Base::Fields& f) override;

protected:
    bool OutlivesObject() const override { return isKept; }
    using Effect = Engine::Ref<Engine::SceneObject>;

    void OnInit() override;
    void OnBeforeDestroy() override;
    bool CanHideView() const override { return true; }
    bool HasFlightTrail() const override { return false; }
    void Landed() override;

    /// Called when the piece goes off. Not called for pieces that have merged with another one, unless they call
    /// EndFusion().
    virtual void GoOff();
    /// Plays the effects of the explosion.
    virtual void Explode() { PlayBeside(explosion); }
    /// Called when the player has swapped the piece with `other`, and both merge. The view flies there and then ends.
    /// `isFirstRole` is true for the piece that the player has moved.
    virtual void Fuse(const ICellObject& other, bool isFirstRole);
    /// Returns how long the view stays visible after GoOff().
    virtual DeltaTime TimeAfterDeath() const { return DeltaTime(100); }

    void Play(const char* clip, const char* next = "idle");
    void SetShown(bool isShown);
    /// Destroys the view after this time, even if the rules remove the piece before.
    void LeaveAfter(DeltaTime time);
    /// Keeps the view when the rules remove the piece. It must then call Finish() itself.
    void KeepView() { isKept = true; }
    /// Plays the merge with another piece, and returns its duration. For `isSwapped` see SimpleMergeAnimationFactory.
    /// With `isMoving` false the view stays where it is.
    DeltaTime FlyInto(const ICellObject& other, bool isFirstRole, bool isSwapped, bool isMoving = true);
    /// Lets the piece go off when it dies, although it has merged.
    void EndFusion() { isFusing = false; }

    Engine::Ref<IMeshAnimator> art;
    Effect explosion, fusionEffect;

private:
    void PlayPreGameEffect();

    // --- fields of the template
    Effect mergeEffect, preGameEffect;
    int preGameVfxDelayMs = 0;
    bool tapsTwice = false; // plays the clip "tap" twice

    bool isFusing = false;
    bool isKept = false; // see KeepView()
};

/// View of a bomb, which shakes the board when it explodes.
class BombView final : public BonusPieceView {
public:
    void Describe(Base::Fields& f) override {
        BonusPieceView::Describe(f);
        FIELDS(f, boardShake, lightningShake);
    }

protected:
    void OnInit() override;
    void GoOff() override;
    void Explode() override;

private:
    BoardShakeData boardShake;
    BoardShakeData lightningShake; // for bombs made by a lightning: many of them explode together

    bool hasGlowed = false; // its own cell
};

/// View of a rocket, rotated to the direction in which it will fly.
class RocketView final : public BonusPieceView {
public:
    void Describe(Base::Fields& f) override {
        BonusPieceView::Describe(f);
        FIELDS(f, body);
    }

protected:
    void OnInit() override;
    void Explode() override;

private:
    bool IsVertical() const;

    Engine::Ref<Engine::SceneObject> body;
};

} // namespace Puzzle::Match3
