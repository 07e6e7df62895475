/*
 * Scatters sprites by drawing a weighted count for each record, then a random position for each
 * sprite, and keeps a position only if it is far enough from those already placed. The settings
 * are held by reference and must outlive the randomizer.
 */
#include "match3/view/board/AreaRandomizer.h"

#include "engine/app/Log.h"
#include "engine/drawing/Sprite.h"
#include "match3/rules/spawning/EmitPreset.h"

#include <algorithm>
#include <limits>

namespace Puzzle::Match3 {

using Base::Vector2;

void AreaRandomizerSettings::Record::Describe(Base::Fields& f) {
    f("possibleCounts", possibleCounts)("possibleSprites", possibleSprites);
}

void AreaRandomizerSettings::Describe(Base::Fields& f) {
    f("areaMin", AreaMin)("areaMax", AreaMax)("minDistance", MinDistance)("records", SettingsRecords);
}

void AreaRandomizer::RandomizeArea(std::vector<AreaRandomizerData>& list, const RandomSource& nextRandom) const {
    constexpr int GeneratePositionAttempts = 5;
    const auto pick = [&](const auto& items) {
        std::vector<decltype(items.data())> rows;
        for (const auto& item : items) rows.push_back(&item);
        return RandomWithWeight(rows, nextRandom());
    };
    const auto fraction = [&] {
        return static_cast<float>(nextRandom()) / static_cast<float>(std::numeric_limits<std::int32_t>::max());
    };
    // Checks the whole list, so the minimum distance also holds between sprites of different
    // records. A distance of exactly MinDistance is allowed.
    const auto isFree = [&](Vector2 position) {
        return std::ranges::all_of(
            list, [&](const auto& other) { return (other.Position - position).Length() >= settings.MinDistance; });
    };

    list.clear();
    for (const auto& record : settings.SettingsRecords) {
        const auto* count = pick(record.possibleCounts);
        // A record for which no count could be picked adds nothing.
        for (int i = 0; count && i < count->Value; ++i)
            for (int attempt = 0;; ++attempt) {
                // Attempts 0 to 4 each try a position; the sixth pass ends the search.
                if (attempt == GeneratePositionAttempts) {
                    Engine::Log::Message("Regenerate"); // gives up this sprite: the area is nearly full
                    break;
                }
                // x is drawn in its own statement because C++ leaves the order of evaluating
                // function arguments open. The same random numbers thus give the same positions.
                const float x = Base::Mix(settings.AreaMin.x, settings.AreaMax.x, fraction());
                const Vector2 position(x, Base::Mix(settings.AreaMin.y, settings.AreaMax.y, fraction()));
                if (!isFree(position)) continue;
                const auto* sprite = pick(record.possibleSprites);
                list.push_back({position, sprite ? sprite->Value : nullptr});
                break;
            }
    }
}

} // namespace Puzzle::Match3
