#pragma once

#include "puzzle/storage/HierarchicalDB.h"

namespace Puzzle::HierarchicalDB {

/// Opens a folder on disk as a store. File errors are reported to the engine's log. To make the store read-only, hold
/// it as a pointer to const.
std::shared_ptr<DirNode> OpenFolder(const std::string& path);

} // namespace Puzzle::HierarchicalDB
