#pragma once

#include <utility>
#include <vector>

namespace ContentBuild {

struct Box {
    int x, y, width, height;
};

/// Places all boxes on a sheet without overlaps and answers its size; the height is 0 when they do not fit on one.
std::pair<int, int> Pack(std::vector<Box>& boxes);

} // namespace ContentBuild
