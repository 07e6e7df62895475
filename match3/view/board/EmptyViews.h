#pragma once

#include "match3/view/board/BoardComponentView.h"
#include "match3/view/board/Fixtures.h"

// Views that show nothing, for templates that need a view. Templates of objects in cells can use CellObjectView for
// this.
namespace Puzzle::Match3 {

class EmptyBoardComponentView final : public BoardComponentView<IBoardComponent> {};

class EmptyCellComponentView final : public ComponentViewBinding<InCells::PlaceComponent, CellViewBinding> {};

class EmptyBorderObjectView final : public BorderObjectView {};

} // namespace Puzzle::Match3
