#include "base/Gradient.h"

#include "base/Numbers.h"

#include <algorithm>
#include <stdexcept>

namespace Base {

namespace {

template <class Key>
void ClampAndSort(std::vector<Key>& keys) {
    if (keys.size() > Gradient::MaxKeys) throw std::length_error("a gradient has at most 8 keys of a kind");
    for (auto& key : keys) key.time = Clamp01(key.time);
    std::stable_sort(keys.begin(), keys.end(), [](const Key& a, const Key& b) { return a.time < b.time; });
}

template <class Key, class Value>
Value Sample(const std::vector<Key>& keys, Value Key::*value, Value defaultValue, float time) {
    if (keys.empty()) return defaultValue;
    const auto next = std::find_if(keys.begin(), keys.end(), [&](const Key& key) { return key.time > time; });
    if (next == keys.begin()) return (*next).*value;
    if (next == keys.end()) return keys.back().*value;
    const auto& previous = next[-1];
    return Mix(previous.*value, (*next).*value, (time - previous.time) / (next->time - previous.time));
}

} // namespace

Gradient::Gradient(std::vector<ColorKey> colorKeys, std::vector<AlphaKey> alphaKeys)
    : colors(std::move(colorKeys)), alphas(std::move(alphaKeys)) {
    ClampAndSort(colors);
    ClampAndSort(alphas);
}

Color Gradient::At(float time) const {
    return Sample(colors, &ColorKey::color, Color::White, time).WithAlpha(Sample(alphas, &AlphaKey::alpha, 1.f, time));
}

} // namespace Base
