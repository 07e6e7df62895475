#pragma once

#include "minigames/pottery/MinigameController.h"
#include "tests/minigames/CraftOnScreen.h"

namespace QuonMinigames::Potter {

/// Fixture: a craft of the pottery, driven by touches.
struct PotteryOnScreen : CraftOnScreen {
    void Enter(const std::string& environment, MinigameParams params = {}) {
        CraftOnScreen::Enter("Pottery", environment, std::move(params));
    }
    MinigameController& Controller() const { return *minigame->Object().Get<MinigameController>(); }
    Workshop& TheWorkshop() const { return Controller().workshop; }
    Pot& ThePot() const { return *TheWorkshop().pot; }

    /// Returns the point of the screen that shows the point at this distance from the axis of the pot, at this height.
    Base::Vector2 PointAt(float distance, float height) const {
        return Controller().camera->WorldToScreen({distance, height, 0}).XY();
    }
    /// Ends the shaping after a short touch, without changing the clay.
    void LeaveClayAsItIs() {
        Drag({PointAt(0, 0.3f)}, 0.1);
        Play(0.4);
        Apply();
    }
    /// Shapes the clay as wanted: first its height, then its wall from bottom to top, in up to 12 rounds.
    void ShapeAsWanted() {
        const Contour& wanted = Controller().Environment().Sculpting.Contour;
        const TurningObjectParameters& shape = ThePot().Shape();
        for (int round = 0; round < 12 && State() == "Sculpting"; ++round) {
            const float up = wanted.height - shape.Height();
            Drag({PointAt(0.1f, 0.3f), PointAt(0.1f, 0.3f + up)}, 0.8);
            for (float y = 0.05f; y < wanted.height && State() == "Sculpting"; y += 0.09f) {
                float nearestY = y, radius = 0;
                shape.GetRadiusForY(nearestY, radius);
                const float difference = wanted.GetRadius(y) - radius;
                if (std::abs(difference) > 0.02f)
                    Drag({PointAt(radius + 0.1f, y), PointAt(radius + 0.1f + difference * 1.3f, y)}, 0.12);
            }
        }
    }
};

} // namespace QuonMinigames::Potter
