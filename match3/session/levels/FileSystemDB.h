#pragma once

#include "puzzle/storage/HierarchicalDB.h"

namespace Puzzle::HierarchicalDB {

/// The root of a store that is a folder on the disk, with its folders and files. What goes wrong with one is reported
/// to the engine's log. Keep the root as a const one to have it read only.
std::shared_ptr<DirNode> OpenFolder(const std::string& path);

} // namespace Puzzle::HierarchicalDB
