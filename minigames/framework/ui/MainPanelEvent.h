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
        TouchMoveEnd = 14,     // the finger stands still, or leaves while it was moving
        TouchClick = 15,       // the finger leaves where it came down
        TouchFastClick = 16,   // and has not stayed for long
        TouchDoubleClick = 17, // for the second time
        TouchDoubleDown = 18,  // follows the second TouchDown
        TutorialFadeTouchDown = 30,
    };

    TypeOfEvent EventType = TypeOfEvent::Unknown;
    /// In pixels from the lower left corner of the screen.
    Base::Vector2 TouchPoint = {}, TouchDelta = {};
    /// Of a listener that is patient.
    bool isPatient = false;
    /// In shares of the screen. A way is measured by its height in both directions; that of a patient touch by its
    /// width and height, as the points are.
    Base::Vector2 TouchViewportPoint() const;
    Base::Vector2 TouchViewportDelta() const;
    /// In its group.
    int ButtonIndex = -1;
    /// Empty: the player has not pressed it, the game has chosen for him.
    std::string ItemId = {};
};

} // namespace QuonMinigames
