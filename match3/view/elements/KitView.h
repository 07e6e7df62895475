#pragma once

#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/elements/GoalPieceView.h"
#include "match3/view/pieces/MeshAnimators.h"

namespace Engine {
class Sprite;
}

namespace Puzzle::Match3 {

class TilemapController;

/// Shows an element over many cells, each of which is worn down by itself: one surface below them all, and a piece on
/// each.
class KitView final : public CellObjectView, public IGoalSourceView {
public:
    void Tap() override;
    Base::Vector3 GoalPlace() const override;

    void Describe(Base::Fields& f) override;

protected:
    bool GoesLater() const override { return Observer().IsDead(); }
    void OnInit() override;
    void OnBeforeDestroy() override;
    bool CanHideView() const override { return true; }

private:
    struct Piece {
        CellOffset Place;
        Engine::SceneObject* Object;
        IMeshAnimator* Art;
    };

    void AddPieces();
    void AddFillers();
    Puzzle::CellPosition OnSurface(CellOffset place) const { return {place.X - low.X, place.Y - low.Y}; }
    Piece& At(CellOffset place);
    void ShowHealth(const Piece& at, int health);
    void PlayAt(CellOffset place, const Engine::Ref<Engine::SceneObject>& effect);

    // --- what the designer sets
    Engine::Ref<TilemapController> surface;
    Engine::Ref<IMeshAnimator> art;                           // of the whole; the pieces come below it
    Engine::Ref<Engine::SceneObject> piece;                   // how one is built
    Engine::Ref<Engine::SceneObject> filler;                  // lies where the corners of four meet; may be empty
    std::vector<std::shared_ptr<Engine::Sprite>> looks;       // of a piece by its health, from 0
    std::vector<std::shared_ptr<Engine::Sprite>> gapsSprites; // "Cracks" of the piece shows them while that is whole
    float gapsChance = 0.5f;                                  // of the pieces that have some
    float minScaleGaps = 1, maxScaleGaps = 1;
    /// At each piece that is touched, hit or broken, and at all in the end.
    Engine::Ref<Engine::SceneObject> tapFx, damageFx, breakFx, endFx;
    bool crumbles = false;       // broken pieces vanish with their ground; or else all stay until the last one breaks
    int destroyDelayMs = 100;    // after its death
    int delayDisableTileMs = 50; // after a piece that crumbles
    BoardShakeData shakeData{Base::Curve({{0, 0.05f}, {0.3f, 0}}), 26, 0, false}; // when it is touched

    std::vector<Piece> pieces;
    std::vector<Piece> fillers; // at the lower left of their pieces
    CellOffset low;             // the lower left corner
    CellOffset lastBroken, touched;
};

} // namespace Puzzle::Match3
