#pragma once

#include "match3/view/elements/GoalPieceView.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

// Views of boxes that contain pieces of a goal.
namespace Puzzle::Match3 {

class IFilledBox;

/// View of a box whose cover disappears with the first hit. After that each hit removes a piece, the last one first.
/// Pieces that have an IMeshAnimator first play "damage". The view ends when the last piece has disappeared.
class FilledBoxView : public StateBasedCellObjectView, public IGoalSourceView {
public:
    Base::Vector3 NextPieceOffset() const override;
    std::shared_ptr<Engine::Sprite> NextPieceSprite() const override;

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnDamaged(const Damage& damage) override;
    void DamageApplyFinished() override;
    void LastHitShown() override;
    /// Returns 1 for an empty box, 2 for an open one, and 3 for a closed one.
    int GradeNumber(int ofHealth) const override;
    const std::vector<Engine::Ref<Engine::SceneObject>>& Content() const { return content; }
    /// Called when a piece disappears.
    virtual void PlayPieceEffect(std::size_t index);
    void PlayAtPiece(const Engine::Ref<Engine::SceneObject>& effect, std::size_t index);

private:
    const IFilledBox& Box() const;
    void RemoveCover();
    void RemoveLostPieces(int health);
    void TakeOut(std::size_t index);
    const Engine::SceneObject* LastPiece() const;

    // --- fields of the template
    Engine::Ref<Engine::SceneObject> cover; // may be empty
    std::vector<Engine::Ref<Engine::SceneObject>> content;
    Engine::Ref<Engine::SceneObject> pieceFx;
    bool coverStaysForHit = false; // removes the cover after the hit, not at its start
    int pieceDelayMs = 0;          // from the hit until its piece disappears

    std::vector<std::size_t> leaving; // pieces that will disappear soon
};

/// View of a bar with glasses. All have drinks of the same colour, which can change.
class ColorBarView final : public FilledBoxView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnDamaged(const Damage& damage) override;

private:
    std::size_t ColorIndex() const; // index of the colour; Color::Count if colourless
    void ShiftColor();
    void ShowColor(std::size_t color);
    void PlayPieceEffect(std::size_t index) override;

    // --- fields of the template
    std::vector<std::shared_ptr<Engine::Sprite>> glasses;   // by colour; the last one is for colourless
    std::vector<Engine::Ref<Engine::SceneObject>> splashes; // effects by `shownColor`; the last one is for colourless
    std::vector<Engine::Ref<Engine::SceneObject>> extras;   // effects by glass; may be fewer
    int delayToShiftColorMs = 250;                          // before a new colour becomes visible
    MeshAnimation changeColor{"shudder", 0, true};          // its length is the duration of the change

    std::size_t shownColor = 0, nextColor = 0; // indices of the old and the new colour
    DeltaTime shiftTime;                       // time since the start of the change
    bool isShifting = false;                   // a change is in progress
};

} // namespace Puzzle::Match3
