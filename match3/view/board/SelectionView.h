#pragma once

#include "match3/rules/playing/Selection.h"
#include "match3/view/board/BoardComponentView.h"

namespace Puzzle::Match3 {

/// Marks the cell that the player has selected.
class SelectionBoardComponentView final : public BoardComponentView<ISelectionBoardComponent> {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, mark); }

    /// CellPosition::Invalid hides the mark.
    void ShowSelection(CellPosition cell);

protected:
    void OnInit() override;

private:
    Engine::Ref<Engine::SceneObject> mark;
};

} // namespace Puzzle::Match3
