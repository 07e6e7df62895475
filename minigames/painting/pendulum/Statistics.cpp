/*
 * Counts paint blots and the swings and circles of a bucket, and gives out each number under a
 * text name, or 0 for an unknown one. Refresh() turns a position into a sector with SectorOf(),
 * then feeds two independent trackers, one for passes through the middle and one for circles.
 */
#include "minigames/painting/pendulum/Statistics.h"

#include "base/Numbers.h"

#include <algorithm>

namespace QuonMinigames::Pendulum {

void IngameStatisticsBlotsCounter::AddBlot(int index) {
    if (std::size_t(index) < blots.size()) ++blots[std::size_t(index)];
}

float IngameStatisticsBlotsCounter::Count(const std::string& source) const {
    if (source == "BlotsTotal") return float(BlotsTotal());
    if (source == "Colors") return float(std::ranges::count_if(blots, [](int count) { return count > 0; }));
    constexpr std::string_view kinds[] = {"BlotsA", "BlotsB", "BlotsC"};
    const auto kind = std::ranges::find(kinds, source);
    return kind == std::end(kinds) ? 0 : float(blots[std::size_t(kind - kinds)]);
}

int IngameStatisticsDrawingCounter::SectorOf(Base::Vector2 point) {
    constexpr float nearMiddle = 5;
    if (point.Length() < nearMiddle) return -1;
    // Sectors go clockwise: -y gives atan2 = Pi and (1 + 1) * 4 = 8, which wraps to 0; -x gives 2,
    // +y 4 and +x 6.
    return Base::Round((std::atan2(point.x, point.y) / Base::Pi + 1) * 4) % 8;
}

void IngameStatisticsDrawingCounter::Refresh(Base::Vector2 point) {
    const int sector = SectorOf(point);
    constexpr float minDistance = 10;
    // Nothing is stored within 10 units, so a pass from sector 0 through the middle to 4 compares
    // these two and counts as vertical. On a way around, the sectors between replace the old one.
    if (point.Length() >= minDistance && sector != prevFarRoundSector) {
        const bool hasCrossedMiddle = prevFarRoundSector >= 0 && (sector + 4) % 8 == prevFarRoundSector;
        if (hasCrossedMiddle && sector % 4 == 0)
            ++VerticalMoves;
        else if (hasCrossedMiddle && sector % 4 == 2)
            ++HorizontalMoves;
        else if (hasCrossedMiddle)
            ++DiagonalMoves;
        prevFarRoundSector = sector;
    }

    const int previous = std::exchange(prevCirclesRoundSector, sector);
    if (sector < 0 || previous < 0 || sector == previous) return;
    const int step = (sector - previous + 8) % 8;
    const bool isClockwise = step == 1, isCounterClockwise = step == 7;
    if (!isClockwise && !isCounterClockwise) return;
    int& circled = isClockwise ? CWCircledSectors : CCWCircledSectors;
    int& opposite = isClockwise ? CCWCircledSectors : CWCircledSectors;
    opposite = 0;
    ++circled;
    if (circled <= 8) return; // a circle ends a little beyond its beginning
    // The ninth change completes the first circle and leaves 1, so a further circle in the same
    // direction takes eight.
    circled -= 8;
    ++Circles;
}

float IngameStatisticsDrawingCounter::Count(const std::string& source) const {
    if (source == "Verticals") return float(VerticalMoves);
    if (source == "Horizontals") return float(HorizontalMoves);
    if (source == "Diagonals") return float(DiagonalMoves);
    return source == "Circles" ? float(Circles) : 0;
}

} // namespace QuonMinigames::Pendulum
