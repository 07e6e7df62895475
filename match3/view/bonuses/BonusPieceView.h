#pragma once

#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pieces/MeshAnimators.h"

namespace Puzzle::Match3 {

/// The view of a special piece. It appears where chips have flown together, flies into the piece that it is swiped
/// onto, and bursts when it goes off.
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
    bool GoesLater() const override { return isLeaving; }
    using Effect = Engine::Ref<Engine::SceneObject>;

    void OnInit() override;
    void OnBeforeDestroy() override;
    bool CanHideView() const override { return true; }
    bool HasFlightTrail() const override { return false; }
    void Landed() override;

    /// It goes off. Those that fuse with others mostly never do.
    virtual void GoOff();
    /// What is seen then.
    virtual void Explode() { PlayBeside(explosion); }
    /// It is swiped together with another piece. Most are gone when they have flown there.
    virtual void Fuse(const ICellObject& other, bool isFirstRole);
    /// For so long it is still to be seen then.
    virtual DeltaTime StaysAfterDeath() const { return DeltaTime(100); }

    void Play(const char* clip, const char* next = "idle");
    void SetShown(bool isShown);
    /// It goes when the time is up. Until then it stays, whatever the rules do.
    void LeaveAfter(DeltaTime time);
    void StayOn() { isLeaving = true; }
    /// Flies into the other piece, or lets that come. Answers how long it takes.
    DeltaTime FlyInto(const ICellObject& other, bool isFirstRole, bool isSwapped, bool isMoving = true);
    /// It goes off all the same, when the other one has come.
    void EndFusion() { isFusing = false; }

    Engine::Ref<IMeshAnimator> art;
    Effect explosion, fusionEffect;

private:
    void PlayPreGameEffect();

    // --- what the designer sets
    Effect mergeEffect, preGameEffect;
    int preGameVfxDelayMs = 0;
    bool tapsTwice = false; // it shows each tap two times

    bool isFusing = false;
    bool isLeaving = false; // it goes by itself
};

/// Blows up the square around it, and shakes the board.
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
    BoardShakeData lightningShake; // where a lightning has made it, many go off together
};

/// A rocket lies in the direction in which it will fly.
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
