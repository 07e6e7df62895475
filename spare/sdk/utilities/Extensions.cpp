/*
 * Converts names between snake case and camel or Pascal case, and joins aligned rectangles into
 * larger ones. The two parts share no state. Joining goes pair by pair: TryCombine looks for two
 * rectangles that IsNeighboursRect accepts and replaces them by their bounds, and CombineWallRects
 * repeats this until no pair is left.
 */
#include "spare/sdk/utilities/Extensions.h"

#include "base/Numbers.h"
#include "base/Text.h"

#include <algorithm>

namespace Dodi {

using Base::NearlyEqual;

// --- names

std::string AdditionalStringUtils::SnakeCaseToPascal(std::string_view text) {
    std::string result;
    bool isUpper = false;
    for (const char c : text) {
        if (c != '_') result += isUpper ? Base::Upper({&c, 1}) : std::string(1, c);
        // An underscore is dropped and marks the next character for upper case, so "_a__b" becomes
        // "AB".
        isUpper = c == '_';
    }
    return result;
}

std::string AdditionalStringUtils::SnakeCaseToPascalFirstUpper(std::string_view text) {
    const std::string result = SnakeCaseToPascal(text);
    // substr throws if its start lies behind the end, so the minimum keeps an empty text working.
    return Base::Upper(result.substr(0, 1)) + result.substr(std::min<std::size_t>(1, result.size()));
}

std::string AdditionalStringUtils::StringToSnakeCase(std::string_view text) {
    const auto isCapital = [](char c) { return c >= 'A' && c <= 'Z'; };
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const bool startsWord = isCapital(text[i]) && i > 0 && !isCapital(text[i - 1]);
        if (startsWord && text[i - 1] != '_' && text[i - 1] != '.') result += '_';
        result += Base::Lower(text.substr(i, 1));
    }
    return result;
}

// --- rectangles

namespace {

Base::Rect BoundsOf(Base::Rect a, Base::Rect b) {
    const float x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    return {x, y, std::max(a.Max().x, b.Max().x) - x, std::max(a.Max().y, b.Max().y) - y};
}

} // namespace

bool RectCombiner::IsNeighboursRect(Base::Rect a, Base::Rect b) {
    // Touching edges count because of `<=`: unit cells at y = 0 and y = 1 in one column give 1 <=
    // 1.
    if (NearlyEqual(a.Center().x, b.Center().x))
        return NearlyEqual(a.width, b.width) && std::max(a.y, b.y) <= std::min(a.Max().y, b.Max().y);
    return NearlyEqual(a.Center().y, b.Center().y) && NearlyEqual(a.height, b.height) &&
           std::max(a.x, b.x) <= std::min(a.Max().x, b.Max().x);
}

Base::Rect RectCombiner::CombineNeighboursRects(Base::Rect a, Base::Rect b) {
    // Compares the centres but neither size nor distance, so callers test with IsNeighboursRect
    // first. Rectangles out of line give `a` unchanged.
    const bool areInLine = NearlyEqual(a.Center().x, b.Center().x) || NearlyEqual(a.Center().y, b.Center().y);
    return areInLine ? BoundsOf(a, b) : a;
}

bool RectCombiner::TryCombine(std::vector<Base::Rect>& list) {
    for (std::size_t i = 0; i < list.size(); ++i)
        for (std::size_t j = i + 1; j < list.size(); ++j) {
            if (!IsNeighboursRect(list[i], list[j])) continue;
            const Base::Rect combined = CombineNeighboursRects(list[i], list[j]);
            // `j` is greater than `i`, so erasing it first leaves `i` valid. Each join shortens
            // the list by one, which lets CombineWallRects end.
            list.erase(list.begin() + static_cast<std::ptrdiff_t>(j));
            list.erase(list.begin() + static_cast<std::ptrdiff_t>(i));
            list.push_back(combined);
            return true;
        }
    return false;
}

} // namespace Dodi
