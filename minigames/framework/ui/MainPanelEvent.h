#pragma once

#include "base/EnumNames.h"
#include "base/Math.h"

#include <string>

namespace QuonMinigames {

/// Something the player has done on the panel of a craft minigame.
struct MainPanelEvent {
    enum class TypeOfEvent : std::uint8_t {
        Unknown = 0,
        ButtonClose_Click = 1,
        ButtonRevert_Click = 2,
        ButtonApply_Click = 3,
        ButtonGroup_Click = 4,
        ButtonSkip_Click = 5,
        TouchActive = 8, // each frame while the finger is down
        TouchDown = 10,
        TouchUp = 11,
        TouchMove = 12,
        TouchMoveBegin = 13,
        TouchMoveEnd = 14,     // stands still, or is lifted while it was moving
        TouchClick = 15,       // lifted near the point where it came down
        TouchFastClick = 16,   // the same, after a short time
        TouchDoubleClick = 17, // the second fast click in a row
        TouchDoubleDown = 18,  // the second TouchDown in a row
        TutorialFadeTouchDown = 30,
    };

    TypeOfEvent EventType = TypeOfEvent::Unknown;
    /// In pixels from the lower left corner of the screen.
    Base::Vector2 TouchPoint = {}, TouchDelta = {};
    /// Whether the event was raised by a patient UIBackgroundListener.
    bool isPatient = false;
    /// As fractions of the screen's width and height. But a delta is divided by the height in both directions, unless
    /// `isPatient`.
    Base::Vector2 TouchViewportPoint() const;
    Base::Vector2 TouchViewportDelta() const;
    /// Index of the button in its row.
    int ButtonIndex = -1;
    /// Id of the chosen object. Empty if the game has chosen, not the player.
    std::string ItemId = {};
};

} // namespace QuonMinigames
