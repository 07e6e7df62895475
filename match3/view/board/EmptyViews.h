#pragma once

#include "match3/view/board/BoardComponentView.h"
#include "match3/view/board/Fixtures.h"

/// For things that are to have a view which shows nothing. For what stands in cells a `CellObjectView` will do.
namespace Puzzle::Match3 {

class EmptyBoardComponentView final : public BoardComponentView<IBoardComponent> {};

class EmptyCellComponentView final : public ComponentViewBinding<InCells::PlaceComponent, CellViewBinding> {};

class EmptyBorderObjectView final : public BorderObjectView {};

} // namespace Puzzle::Match3
