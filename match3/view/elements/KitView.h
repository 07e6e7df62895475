#pragma once

#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/elements/GoalPieceView.h"
#include "match3/view/pieces/MeshAnimators.h"

namespace Engine {
class Sprite;
}

namespace Puzzle::Match3 {

class TilemapController;

/// View of an element over many cells, each of which has its own health. Shows one surface below all of them, and a
/// part on each cell.
class KitView final : public CellObjectView, public IGoalSourceView {
public:
    void Tap() override;
    Base::Vector3 NextPieceOffset() const override;

    void Describe(Base::Fields& f) override;

protected:
    bool OutlivesObject() const override { return Observer().IsDead(); }
    void OnInit() override;
    void OnBeforeDestroy() override;
    bool CanHideView() const override { return true; }

private:
    struct PartView {
        CellOffset Offset;
        Engine::SceneObject* Object;
        IMeshAnimator* Art;
    };

    void AddPieces();
    void AddFillers();
    Puzzle::CellPosition OnSurface(CellOffset offset) const { return {offset.X - lowerLeft.X, offset.Y - lowerLeft.Y}; }
    PartView& ViewAt(CellOffset offset);
    void ShowHealth(const PartView& view, int health);
    void PlayInCell(CellOffset offset, const Engine::Ref<Engine::SceneObject>& effect);

    // --- fields of the template
    Engine::Ref<TilemapController> surface;
    Engine::Ref<IMeshAnimator> art;                     // of the whole element; the parent of all parts
    Engine::Ref<Engine::SceneObject> piece;             // template of a part
    Engine::Ref<Engine::SceneObject> filler;            // template for the corner where four parts meet; may be empty
    std::vector<std::shared_ptr<Engine::Sprite>> looks; // sprites of a part by its health, from 0
    std::vector<std::shared_ptr<Engine::Sprite>> gapsSprites; // random sprites for the child "Cracks" of a whole part
    float gapsChance = 0.5f;                                  // fraction of the whole parts that have cracks
    float minScaleGaps = 1, maxScaleGaps = 1;
    /// Effects: `tapFx` on all parts after a tap, `damageFx` and `breakFx` on a part that is hit or broken, `endFx` on
    /// all parts at the end.
    Engine::Ref<Engine::SceneObject> tapFx, damageFx, breakFx, endFx;
    bool crumbles = false;       // broken parts disappear with the surface below; false: all stay until the end
    int destroyDelayMs = 100;    // after the death of the element
    int delayDisableTileMs = 50; // from a broken part to its surface
    BoardShakeData shakeData{Base::Curve({{0, 0.05f}, {0.3f, 0}}), 26, 0, false}; // after a tap

    std::vector<PartView> pieces;
    std::vector<PartView> fillers; // `Offset` is that of the lower left of the four parts
    CellOffset lowerLeft;          // of all cells of the element
    CellOffset lastBroken, touched;
};

} // namespace Puzzle::Match3
