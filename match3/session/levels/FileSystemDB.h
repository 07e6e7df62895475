#pragma once

#include "puzzle/storage/HierarchicalDB.h"

namespace Puzzle::HierarchicalDB {

/// Opens a folder on disk as a store. File errors are reported by Debug::Exception(), and reach the log only if there
/// is a SimulationLog. To make the store read-only, hold it as a pointer to const.
std::shared_ptr<DirNode> OpenFolder(const std::string& path);

} // namespace Puzzle::HierarchicalDB
