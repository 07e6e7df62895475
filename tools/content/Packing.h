#pragma once

#include <utility>
#include <vector>

namespace ContentBuild {

struct Box {
    int x, y, width, height;
};

/// Places all boxes on a sheet without overlaps and returns its size. The height is 0 if they don't fit on one sheet.
std::pair<int, int> Pack(std::vector<Box>& boxes);

} // namespace ContentBuild
