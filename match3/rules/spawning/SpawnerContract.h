#pragma once

#include "puzzle/board/CellObject.h"

namespace Puzzle::Match3 {

/// Spawner as gravity sees it: it fills its cell with a new piece when the cell is empty.
class ISpawnerCellObject : public ICellObject {
public:
    static constexpr std::string_view Name = "Spawner";

    /// Makes the next piece and attaches it to the spawner's own cell. Returns null if there is none to make.
    virtual ICellObject* Spawn() = 0;

protected:
    using ICellObject::ICellObject;
};

} // namespace Puzzle::Match3
