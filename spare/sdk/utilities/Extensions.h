#pragma once

#include "base/Math.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Helper functions for names, lists and rectangles.
namespace Dodi {

namespace AdditionalStringUtils {
/// "player_level_count" becomes "playerLevelCount", or "PlayerLevelCount".
std::string SnakeCaseToPascal(std::string_view text);
std::string SnakeCaseToPascalFirstUpper(std::string_view text);
/// "PlayerLevel.MaxCount" becomes "player_level.max_count". Of several capital letters in a row only the first gets an
/// underscore.
std::string StringToSnakeCase(std::string_view text);
} // namespace AdditionalStringUtils

namespace ListExtensions {
/// Moves the element at `index` to the end. Does nothing if there is none.
template <class Item>
void PutOnTop(std::vector<Item>& list, int index) {
    if (index < 0 || std::cmp_greater_equal(index, list.size())) return;
    std::rotate(list.begin() + index, list.begin() + index + 1, list.end());
}
} // namespace ListExtensions

/// Joins adjacent rectangles into larger ones, for example the cells of a wall.
class RectCombiner {
public:
    /// Whether the rectangles touch or overlap, and are equally wide (one above the other) or high (side by side).
    static bool IsNeighboursRect(Base::Rect a, Base::Rect b);
    static Base::Rect CombineNeighboursRects(Base::Rect a, Base::Rect b);
    /// Joins the first two adjacent rectangles. Returns false if there are none.
    static bool TryCombine(std::vector<Base::Rect>& list);
    static void CombineWallRects(std::vector<Base::Rect>& list) {
        while (TryCombine(list)) {
        }
    }
};

} // namespace Dodi
