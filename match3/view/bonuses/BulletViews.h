#pragma once

#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/pieces/CellObjectView.h"

// Views of objects that fly along a row or a column.
namespace Puzzle::Match3 {

/// View of one half of a rocket. Becomes visible when it starts to move. At the end only its trail stays visible for a
/// moment.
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
    /// Called at the end of the flight. The trail may still be visible.
    virtual void OnEnd() {}
    virtual void BeforeHit(const Cell& cell);

private:
    Engine::Ref<Engine::SceneObject> body;
    bool hasEnded = false;
};

/// View of a booster that clears a row or a column. In a column it plays an effect on each cell, shakes the board once,
/// and ends at the panel below the board.
class BoosterBulletView final : public BulletView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnEnd() override;
    void FadedOut() override;
    void BeforeHit(const Cell&) override {} // Reach() lights up the cells

private:
    /// Lights up the row or column at once, because the booster itself comes from outside of the board.
    void ShowAim(bool isDown);
    /// Called when the booster has reached a cell. Plays the effects of the next one.
    void Reach(Puzzle::CellPosition cell);
    bool IsAtPanel() const;

    // --- fields of the template
    Engine::Ref<Engine::SceneObject> across, down;                // looks for a row and for a column
    Engine::Ref<Engine::SceneObject> aim;                         // effect in the middle of the row; may be empty
    Engine::Ref<Engine::SceneObject> cellHit, endAcross, endDown; // effects
    Base::Vector2 bulletOffset;                                   // distance between its end and the edge of the panel
    BoardShakeData boardShake;
    int destroyTimeOutMs = 0; // after the trail has gone, before the view ends

    bool hasShaken = false;
};

} // namespace Puzzle::Match3
