#pragma once

#include "puzzle/data/EntityData.h"

namespace Puzzle {

class Border;
class BorderData;
class Cell;
class CellData;
class IBorderComponent;
class IBorderObject;
class IBorderObjectComponent;
class ICellComponent;
class ICellObject;
class ICellObjectComponent;

/// Types that ObjectHolder and PlacedObject need for objects in cells, and for those on borders.
struct InCells {
    using Place = Cell;
    using PlaceData = CellData;
    using PlaceComponent = ICellComponent;
    using Object = ICellObject;
    using Component = ICellObjectComponent;
    using ComponentData = ICellObjectComponentData;
};

struct OnBorders {
    using Place = Border;
    using PlaceData = BorderData;
    using PlaceComponent = IBorderComponent;
    using Object = IBorderObject;
    using Component = IBorderObjectComponent;
    using ComponentData = IBorderObjectComponentData;
};

} // namespace Puzzle
