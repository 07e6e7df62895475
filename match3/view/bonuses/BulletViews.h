#pragma once

#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/pieces/CellObjectView.h"

/// The views of what flies along a row or column.
namespace Puzzle::Match3 {

/// Half a rocket. It is seen from when it moves, and its tail runs out after it.
class BulletView : public CellObjectView {
public:
    bool SmartDestroy() override;
    void Describe(Base::Fields& f) override {
        CellObjectView::Describe(f);
        FIELDS(f, body);
    }

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    bool CanBeShaken() const override { return false; }
    bool HasEnded() const { return hasEnded; }
    /// Its tail may still be seen for a while.
    virtual void OnEnd() {}
    virtual void BeforeHit(const Cell& cell);

private:
    Engine::Ref<Engine::SceneObject> body;
    bool hasEnded = false;
};

/// The booster that sweeps a line. Down a column it strikes sparks from every cell, shakes the board once, and comes to
/// its end at the panel below.
class BoosterBulletView final : public BulletView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnEnd() override;
    void FadedOut() override;
    void BeforeHit(const Cell&) override {}

private:
    /// The next cell shines before it is there.
    void Reach(Puzzle::CellPosition cell);
    bool IsAtPanel() const;

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> across, down;                // how it looks
    Engine::Ref<Engine::SceneObject> cellHit, endAcross, endDown; // effects
    Base::Vector2 bulletOffset;                                   // how far from the edge of the panel below it ends
    BoardShakeData boardShake;
    int destroyTimeOutMs = 0; // for which it is still there after its end

    bool hasShaken = false;
};

} // namespace Puzzle::Match3
