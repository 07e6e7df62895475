#pragma once

#include "match3/rules/guide/GuideSteps.h"
#include "match3/screen/guide/FadePresenter.h"

#include <optional>
#include <utility>
#include <vector>

namespace Engine {
class RectTransform;
} // namespace Engine

namespace Puzzle::Match3 {

class BoardViewBinding;
class IMatch3GameUI;

/// Finds what a step of a tutorial is about: the cells that the step names, the generators, portals or walls of the
/// board, or a part of a panel.
class GuideSubject final {
public:
    /// If `ui` is null, no panel is found.
    GuideSubject(const GuideStepProcessor& step, const BoardViewBinding& board, IMatch3GameUI* ui)
        : step(&step), board(&board), ui(ui) {}

    const GuideStepProcessor& Step() const { return *step; }
    bool Is(std::string_view kind) const;

    std::vector<CellPosition> FindCells() const;
    /// Returns the area that stays bright for a cell, in cells.
    Base::Rect AreaOf(CellPosition cell) const;
    const Engine::RectTransform* FindPanel() const;
    /// Returns the two cells to swap, or twice the one to tap. None if the player has to do something else.
    std::optional<std::pair<FixedVector2, FixedVector2>> FindMove() const;
    /// Whether an arrow points at the panel, with the speech bubble beside it.
    bool HasArrow() const;
    /// Returns which touches reach the game during the step: all of them if the step is about the goals or raises
    /// pieces in front of the dimming, or if the player may do anything.
    FadePresenter::Touches Touches() const;

private:
    const GuideStepProcessor* step;
    const BoardViewBinding* board;
    IMatch3GameUI* ui;
};

} // namespace Puzzle::Match3
