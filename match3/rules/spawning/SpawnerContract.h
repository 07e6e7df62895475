#pragma once

#include "puzzle/board/CellObject.h"

namespace Puzzle::Match3 {

/// Stands in a cell and fills it with new pieces when gravity finds it empty.
class ISpawnerCellObject : public ICellObject {
public:
    static constexpr std::string_view Name = "Spawner";

    /// Makes the next piece and attaches it to the spawner's own cell. Null when there is none to make.
    virtual ICellObject* Spawn() = 0;

protected:
    using ICellObject::ICellObject;
};

} // namespace Puzzle::Match3
