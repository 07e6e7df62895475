#pragma once

#include <compare>
#include <functional>
#include <string>

namespace Puzzle::Match3 {

/// Id of a certain kind, such as an asset or a text, so that the compiler refuses ids of another kind.
template <class Kind>
struct TextId {
    std::string Id;

    friend auto operator<=>(const TextId&, const TextId&) = default;
};

using AssetId = TextId<struct Asset>;
using AssetBundleId = TextId<struct AssetBundle>;
using LocalizationId = TextId<struct Localization>;

} // namespace Puzzle::Match3

template <class Kind>
struct std::hash<Puzzle::Match3::TextId<Kind>> {
    std::size_t operator()(const Puzzle::Match3::TextId<Kind>& id) const { return std::hash<std::string>()(id.Id); }
};
