#pragma once

#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pieces/MeshClipAnimator.h"

namespace Engine {
class Sprite;
class SpriteRenderer;
} // namespace Engine

namespace Puzzle::Match3 {

/// The view of a special piece. It appears where chips have flown together, flies into the piece that it is swiped
/// onto, and bursts when it goes off.
class BonusPieceView : public CellObjectView {
public:
    void Tap() override;
    void WindShake() override;
    void MergePrepare() override;
    void Merge() override;
    void ReshufflePlay(Puzzle::CellPosition from, Puzzle::CellPosition to) override;
    void ReshuffleFinish() override;
    bool SmartDestroy() override;

    void Describe(Base::Fields& f) override;

protected:
    using Effect = Engine::Ref<Engine::SceneObject>;

    void OnInit() override;
    void OnBeforeDestroy() override;
    bool CanHideView() const override { return true; }

    /// It goes off. Those that fuse with others never do.
    virtual void GoOff();
    /// It is swiped together with another piece. Most are gone when they have flown there.
    virtual void Fuse(const ICellObject& other, bool isFirstRole);
    /// For so long it is still to be seen then.
    virtual DeltaTime StaysAfterDeath() const { return DeltaTime(staysAfterDeathMs); }

    void Play(const char* clip);
    /// Beside the view, which may go before the effect is over.
    void PlayHere(const Effect& effect);
    void SetShown(bool isShown);
    void Leave();

    Base::Connections events;
    BoardShakeData boardShake; // when it goes off

private:
    // --- what the designer sets
    Engine::Ref<MeshClipAnimator> art;
    Effect explosion, mergeEffect, fusionEffect;
    int staysAfterDeathMs = 100;

    bool isFusing = false;
    bool isLeaving = false, isGone = false; // it goes by itself, and has gone
};

/// A rocket lies in the direction in which it will fly.
class RocketView final : public BonusPieceView {
public:
    void Describe(Base::Fields& f) override {
        BonusPieceView::Describe(f);
        f("body", body);
    }

protected:
    void OnInit() override;
    void GoOff() override;

private:
    Engine::Ref<Engine::SceneObject> body;
};

/// What flies along a line: half a rocket, or a booster.
class BulletView final : public CellObjectView {
public:
    bool SmartDestroy() override;
    void Describe(Base::Fields& f) override {
        CellObjectView::Describe(f);
        f("body", body);
    }

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    bool CanBeShaken() const override { return false; }

private:
    Engine::Ref<Engine::SceneObject> body;
    Base::Connections events;
};

/// What two pieces make together is nothing but effects.
class CombinationView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnBeforeDestroy() override;

private:
    using Effect = Engine::Ref<Engine::SceneObject>;
    void Blast(const Effect& effect);

    Effect charge, blast, secondBlast;
    BoardShakeData boardShake;
    bool flashes = false, breaksGlass = false;
    Base::Connections events;
};

/// The bomb or rocket that a seeker has dropped.
class SeekerCargoView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnChangedCell() override;

private:
    Engine::Ref<Engine::SceneObject> effect;
    BoardShakeData boardShake;
};

} // namespace Puzzle::Match3
