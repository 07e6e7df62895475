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

/// What a step of the guide is about: cells that it names, or what its kind finds by itself, on the board or on a
/// panel.
class GuideSubject final {
public:
    /// Without a UI there are no panels.
    GuideSubject(const GuideStepProcessor& step, const BoardViewBinding& board, IMatch3GameUI* ui)
        : step(&step), board(&board), ui(ui) {}

    const GuideStepProcessor& Step() const { return *step; }
    bool Is(std::string_view kind) const;

    std::vector<CellPosition> FindCells() const;
    /// What stays bright of it, in cells.
    Base::Rect AreaOf(CellPosition cell) const;
    const Engine::RectTransform* FindPanel() const;
    /// The one move that it wants, if it wants one.
    std::optional<std::pair<FixedVector2, FixedVector2>> FindMove() const;
    /// An arrow shows what the narrator speaks of, and he stands beside that.
    bool IsExplained() const;
    /// Where all is dark, or the player is free to do what he likes, the board can be touched everywhere.
    FadePresenter::Touches Touches() const;

private:
    const GuideStepProcessor* step;
    const BoardViewBinding* board;
    IMatch3GameUI* ui;
};

} // namespace Puzzle::Match3
