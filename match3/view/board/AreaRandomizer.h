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

/// How small pictures lie about in an area.
struct AreaRandomizerSettings {
    struct Record {
        std::vector<AreaRandomizerSettingsItem<int>> possibleCounts;
        std::vector<AreaRandomizerSettingsItem<std::shared_ptr<Engine::Sprite>>> possibleSprites;

        void Describe(Base::Fields& f);
    };

    Base::Vector2 AreaMin, AreaMax;
    float MinDistance = 0; // from one to the other
    std::vector<Record> SettingsRecords;

    void Describe(Base::Fields& f);
};

/// Scatters them. What finds no place is left out.
class AreaRandomizer {
public:
    struct AreaRandomizerData {
        Base::Vector2 Position;
        std::shared_ptr<Engine::Sprite> Sprite;
    };
    using Chance = std::function<int()>; // from 0 up to the largest number

    explicit AreaRandomizer(const AreaRandomizerSettings& settings) : settings(settings) {}

    void RandomizeArea(std::vector<AreaRandomizerData>& list, const Chance& chance) const;

private:
    const AreaRandomizerSettings& settings;
};

} // namespace Puzzle::Match3
