#pragma once

#include "base/Math.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// Small things that names, lists and rectangles can't do by themselves.
namespace Dodi {

namespace AdditionalStringUtils {
/// "player_level_count" becomes "playerLevelCount", or "PlayerLevelCount".
std::string SnakeCaseToPascal(std::string_view text);
std::string SnakeCaseToPascalFirstUpper(std::string_view text);
/// "PlayerLevel.MaxCount" becomes "player_level.max_count"; of several capital letters in a row each stays where it is.
std::string StringToSnakeCase(std::string_view text);
} // namespace AdditionalStringUtils

namespace ListExtensions {
/// Moves an item to the end. Nothing happens where there is none.
template <class Item>
void PutOnTop(std::vector<Item>& list, int index) {
    if (index < 0 || std::cmp_greater_equal(index, list.size())) return;
    std::rotate(list.begin() + index, list.begin() + index + 1, list.end());
}
} // namespace ListExtensions

/// Puts rectangles together that make up a larger one: walls of cells become walls of a few pieces.
class RectCombiner {
public:
    /// They stand on or beside each other, and are equally wide or high there.
    static bool IsNeighboursRect(Base::Rect a, Base::Rect b);
    static Base::Rect CombineNeighboursRects(Base::Rect a, Base::Rect b);
    /// The first two that fit. False when there are none.
    static bool TryCombine(std::vector<Base::Rect>& list);
    static void CombineWallRects(std::vector<Base::Rect>& list) {
        while (TryCombine(list)) {
        }
    }
};

} // namespace Dodi
