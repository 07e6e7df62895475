/*
 * Tries sheets of several widths and keeps the one with the smallest area. For each width, the
 * boxes are placed from the highest to the lowest on a skyline, which stores for each column how
 * far it is filled. Only a better sheet copies its positions to the caller's boxes.
 */
#include "tools/content/Packing.h"

#include <algorithm>
#include <climits>
#include <cstdint>
#include <numeric>

namespace ContentBuild {

namespace {

constexpr int MaxSide = 4096;

/// Puts each box at the lowest place on the skyline of those before it. Returns the height, or INT_MAX if one doesn't
/// fit.
int PackInto(int width, std::vector<Box>& boxes, const std::vector<std::size_t>& order) {
    std::vector<int> skyline(std::size_t(width), 0);
    int height = 0;
    for (const std::size_t index : order) {
        Box& box = boxes[index];
        int best = INT_MAX;
        // With heights 5 5 0 0 and a box of width 2, x goes from 0 to 1 to 2, where the box lies
        // at 0.
        for (int x = 0; x + box.width <= width; ++x) {
            const auto highest = std::max_element(skyline.begin() + x, skyline.begin() + x + box.width);
            if (*highest < best) {
                best = *highest;
                box.x = x;
                box.y = best;
            }
            if (best == 0) break;
            // the box can only lie lower behind this highest point
            x = static_cast<int>(highest - skyline.begin());
        }
        if (best == INT_MAX) return INT_MAX;
        // Gaps below the box are lost, since the skyline knows only the top of each column.
        std::fill_n(skyline.begin() + box.x, box.width, box.y + box.height);
        height = std::max(height, box.y + box.height);
    }
    return height;
}

} // namespace

std::pair<int, int> Pack(std::vector<Box>& boxes) {
    std::vector<std::size_t> order(boxes.size());
    std::iota(order.begin(), order.end(), 0);
    // Sorts indices, so the boxes keep their order for the caller.
    std::stable_sort(order.begin(), order.end(),
                     [&](std::size_t a, std::size_t b) { return boxes[a].height > boxes[b].height; });
    int widest = 1;
    for (const Box& box : boxes) widest = std::max(widest, box.width);

    std::pair<int, int> best{0, 0};
    std::vector<Box> trial = boxes;
    for (const int width : {widest, 256, 512, 1024, 1536, 2048, 3072, MaxSide}) {
        if (width < widest || width > MaxSide) continue;
        const int height = PackInto(width, trial, order);
        // With equal areas the earlier, narrower sheet stays.
        if (height > MaxSide || (best.second && std::int64_t(width) * height >= std::int64_t(best.first) * best.second))
            continue;
        best = {width, height};
        boxes = trial;
    }
    return best;
}

} // namespace ContentBuild
