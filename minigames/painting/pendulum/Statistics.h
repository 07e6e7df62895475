#pragma once

#include "minigames/painting/PaintingController.h"

#include <array>

namespace QuonMinigames::Pendulum {

/// How many balls of each paint were thrown: "BlotsA", "BlotsB", "BlotsC", "BlotsTotal", and the "Colors" among them.
class IngameStatisticsBlotsCounter final : public PaintingMinigames::IngameStatisticsBase {
public:
    void AddBlot(int index);
    void Reset() { blots = {}; }
    int BlotsTotal() const { return blots[0] + blots[1] + blots[2]; }
    float Count(const std::string& source) const override;

private:
    std::array<int, 3> blots{};
};

/// How the bucket swings: straight through the middle ("Verticals", "Horizontals", "Diagonals"), and around it
/// ("Circles").
class IngameStatisticsDrawingCounter final : public PaintingMinigames::IngameStatisticsBase {
public:
    /// The bucket is here now, seen from where it hangs at rest.
    void Refresh(Base::Vector2 point);
    /// It begins anew elsewhere: what lies between is no stroke, and no part of a circle.
    void OnUserStopsBucket() {
        CWCircledSectors = CCWCircledSectors = 0;
        prevFarRoundSector = -1;
        prevCirclesRoundSector = 1;
    }
    float Count(const std::string& source) const override;

private:
    /// Eight directions, beginning with the one towards the player. None near the middle.
    static int SectorOf(Base::Vector2 point);

    int HorizontalMoves = 0, VerticalMoves = 0, DiagonalMoves = 0, Circles = 0;
    int prevFarRoundSector = -1, prevCirclesRoundSector = 1;
    /// Steps from one direction to the next, in each sense, without a step back.
    int CWCircledSectors = 0, CCWCircledSectors = 0;
};

} // namespace QuonMinigames::Pendulum
