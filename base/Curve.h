#pragma once

#include <vector>

namespace Base {

/// A point of a curve with the slopes on both sides of it. An infinite slope holds the value until the next key.
struct CurveKey {
    float time = 0, value = 0;
    float inTangent = 0, outTangent = 0;

    friend bool operator==(const CurveKey&, const CurveKey&) = default;
};

/// A value that changes smoothly from key to key, and stands still before the first and after the last one. A curve
/// without keys is "no curve": it tests false, and its value is 0.
class Curve {
public:
    Curve() = default;
    explicit Curve(std::vector<CurveKey> keys);

    static Curve Constant(float value);
    static Curve Linear(CurveKey from = {0, 0}, CurveKey to = {1, 1});
    static Curve EaseInOut(CurveKey from = {0, 0}, CurveKey to = {1, 1});

    explicit operator bool() const { return !keys.empty(); }
    float At(float time) const;
    /// The time of the last key.
    float Duration() const { return keys.empty() ? 0 : keys.back().time; }

    /// In order of time.
    const std::vector<CurveKey>& Keys() const { return keys; }
    /// Answers where the key now stands.
    int Add(const CurveKey& key);
    int Move(int index, const CurveKey& key);
    void Remove(int index);

    friend bool operator==(const Curve&, const Curve&) = default;

private:
    std::vector<CurveKey> keys;
};

} // namespace Base
