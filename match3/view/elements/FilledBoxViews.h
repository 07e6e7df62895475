#pragma once

#include "match3/view/elements/GoalPieceView.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

/// The views of boxes with pieces of a goal in them.
namespace Puzzle::Match3 {

/// The first hit takes its cover away. Then one piece after the other leaves its place, the last one first. Pieces with
/// a movement of their own for that go when it is over, and the box with the last of them.
class FilledBoxView : public StateBasedCellObjectView, public IGoalSourceView {
public:
    Base::Vector3 GoalPlace() const override;
    std::shared_ptr<Engine::Sprite> GoalLook() const override;

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void DamageApplyFinished() override;
    void LastHitShown() override;
    /// Of an empty box, an open and a closed one.
    int GradeNumber(int ofHealth) const override;
    const std::vector<Engine::Ref<Engine::SceneObject>>& Content() const { return content; }

private:
    void TakeCover();
    void ShowContent(int health);
    void TakeOut(std::size_t index);
    const Engine::SceneObject* LastPiece() const;

protected:
    /// When a piece goes.
    virtual void PlayPieceEffect(std::size_t index);
    void PlayAtPiece(const Engine::Ref<Engine::SceneObject>& effect, std::size_t index);

private:
    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> cover; // may be empty
    std::vector<Engine::Ref<Engine::SceneObject>> content;
    Engine::Ref<Engine::SceneObject> pieceFx;
    bool coverStaysForHit = false; // until that has been shown
    int pieceDelayMs = 0;          // from the hit until its piece goes

    std::vector<std::size_t> leaving; // pieces that are still to be seen
};

/// The glasses on a bar, with a drink of its colour in each.
class ColorBarView final : public FilledBoxView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnDamaged(const Damage& damage) override;

private:
    std::size_t Index() const; // of its colour; one past the last for none
    void ShiftColor();
    void ShowColor(std::size_t color);
    void PlayPieceEffect(std::size_t index) override;

    // --- what the designer sets
    std::vector<std::shared_ptr<Engine::Sprite>> glasses;   // by colour; the last one is for none
    std::vector<Engine::Ref<Engine::SceneObject>> splashes; // by the colour shown before; the last one is for none
    std::vector<Engine::Ref<Engine::SceneObject>> extras;   // by the glass; there may be fewer
    int delayToShiftColorMs = 250;                          // until a new colour is seen to come
    MeshAnimation changeColor{"shudder", 0, true};          // as long as it takes to come

    std::size_t shown = 0, coming = 0; // the colour and the next one, as indices
    DeltaTime shifting;                // since it has begun to change
    bool isShifting = false;           // the glasses show the old colour below the new one
};

} // namespace Puzzle::Match3
