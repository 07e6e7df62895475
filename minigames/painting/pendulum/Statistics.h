#pragma once

#include "minigames/painting/PaintingController.h"

#include <array>

namespace QuonMinigames::Pendulum {

/// Counts how many balls of each paint were thrown: "BlotsA", "BlotsB", "BlotsC" and "BlotsTotal". "Colors" is the
/// number of different paints.
class IngameStatisticsBlotsCounter final : public PaintingMinigames::IngameStatisticsBase {
public:
    void AddBlot(int index);
    void Reset() { blots = {}; }
    int BlotsTotal() const { return blots[0] + blots[1] + blots[2]; }
    float Count(const std::string& source) const override;

private:
    std::array<int, 3> blots{};
};

/// Counts how the bucket swings: straight through the middle ("Verticals", "Horizontals", "Diagonals"), and around it
/// ("Circles").
class IngameStatisticsDrawingCounter final : public PaintingMinigames::IngameStatisticsBase {
public:
    /// Must be called each frame, with the bucket's position relative to its resting position.
    void Refresh(Base::Vector2 point);
    /// Called when the bucket has stopped and will start elsewhere. The distance between both places doesn't count.
    void OnUserStopsBucket() {
        CWCircledSectors = CCWCircledSectors = 0;
        prevFarRoundSector = -1;
        prevCirclesRoundSector = 1;
    }
    float Count(const std::string& source) const override;

private:
    /// Returns one of eight directions from the middle, 0 = towards the player. -1 = near the middle.
    static int SectorOf(Base::Vector2 point);

    int HorizontalMoves = 0, VerticalMoves = 0, DiagonalMoves = 0, Circles = 0;
    int prevFarRoundSector = -1, prevCirclesRoundSector = 1;
    /// Number of changes from one direction to the next, clockwise and counter-clockwise, without a change back.
    int CWCircledSectors = 0, CCWCircledSectors = 0;
};

} // namespace QuonMinigames::Pendulum
