#pragma once

#include "base/Math.h"

#include <functional>
#include <memory>
#include <vector>

namespace Base {
class Fields;
}
namespace Engine {
class Sprite;
}

namespace Puzzle::Match3 {

template <class T>
struct AreaRandomizerSettingsItem {
    T Value{};
    int Weight = 1;

    void Describe(Base::Fields& f) { f("value", Value)("weight", Weight); }
};

/// Which sprites are scattered over an area, and how many.
struct AreaRandomizerSettings {
    struct Record {
        std::vector<AreaRandomizerSettingsItem<int>> possibleCounts;
        std::vector<AreaRandomizerSettingsItem<std::shared_ptr<Engine::Sprite>>> possibleSprites;

        void Describe(Base::Fields& f);
    };

    Base::Vector2 AreaMin, AreaMax; // in cells
    float MinDistance = 0;          // between two sprites, in cells
    std::vector<Record> SettingsRecords;

    void Describe(Base::Fields& f);
};

/// Scatters sprites over an area at random. Leaves out sprites for which it finds no free place.
class AreaRandomizer {
public:
    struct AreaRandomizerData {
        Base::Vector2 Position;
        std::shared_ptr<Engine::Sprite> Sprite;
    };
    using RandomSource = std::function<int()>; // returns a number from 0 to the largest int32

    explicit AreaRandomizer(const AreaRandomizerSettings& settings) : settings(settings) {}

    /// Replaces the content of `list`.
    void RandomizeArea(std::vector<AreaRandomizerData>& list, const RandomSource& nextRandom) const;

private:
    const AreaRandomizerSettings& settings;
};

} // namespace Puzzle::Match3
