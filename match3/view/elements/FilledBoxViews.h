#pragma once

#include "match3/view/elements/GoalPieceView.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

/// The views of boxes with pieces of a goal in them.
namespace Puzzle::Match3 {

/// The first hit takes its cover away. Then one piece after the other leaves its place, the last one first.
class FilledBoxView : public StateBasedCellObjectView, public IGoalSourceView {
public:
    Base::Vector3 GoalPlace() const override;
    std::shared_ptr<Engine::Sprite> GoalLook() const override;

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    const std::vector<Engine::Ref<Engine::SceneObject>>& Content() const { return content; }

private:
    void ShowContent(int health);
    const Engine::SceneObject* LastPiece() const;

protected:
    /// When a piece goes.
    virtual Engine::Ref<Engine::SceneObject> PieceEffect() const { return pieceFx; }

private:
    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> cover; // may be empty
    std::vector<Engine::Ref<Engine::SceneObject>> content;
    Engine::Ref<Engine::SceneObject> coverFx, pieceFx;
};

/// The glasses on a bar, with a drink of its colour in each.
class ColorBarView final : public FilledBoxView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;

private:
    void ShowColor();
    Engine::Ref<Engine::SceneObject> PieceEffect() const override;

    // --- what the designer sets
    std::vector<std::shared_ptr<Engine::Sprite>> glasses;   // by colour; the last one is for none
    std::vector<Engine::Ref<Engine::SceneObject>> splashes; // by the colour that a glass has shown
    int shiftDelayMs = 250;                                 // until a new colour is seen

    std::size_t shown = 0; // the colour, as an index
};

} // namespace Puzzle::Match3
