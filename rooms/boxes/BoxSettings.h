#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Dodi {

/// One step of unpacking a box. Slots are given by their AnalyticsId; the object in question always has the id 1.
struct BoxSettingsStep {
    enum class BehaviourType : std::int32_t {
        PlayAnimation,          // the box plays AnimationSequence, maybe after a tap
        OpenNextObject,         // an object appears in its slot
        OpenNextObjectWithDrag, // the player drags an object from the box to its slot
        PackNextObjectWithDrag, // the player drags an object from its slot into the box
        OpenDependencyObjects,  // like OpenNextObject; analytics get no result
    };
    friend ENUM_NAMES(BehaviourType, PlayAnimation, OpenNextObject, OpenNextObjectWithDrag, PackNextObjectWithDrag,
                      OpenDependencyObjects);

    BehaviourType Type = BehaviourType::PlayAnimation;
    bool PlayAnimationWaitGessture = false;          // PlayAnimation waits for a tap on the box
    std::vector<std::string> AnimationSequence;      // of the box
    std::int32_t RoomObjectSlotId = 0;               // slot that is opened
    std::int32_t TargetRoomObjectSlotId = 0;         // slot to or from which the object is dragged
    std::int32_t DragRoomObjectSlotId = 0;           // slot that shows the object while it is dragged
    std::string FlyAnimationName, IdleAnimationName; // of the dragged object, one after the other
    std::string tapTutorialCode, dragTutorialCode;   // keys of the tutorials' texts
    bool isTapTutorialAdditional = true, isDragTutorialAdditional = true; // only for players who hesitate

    bool WithDrag() const {
        return Type == BehaviourType::OpenNextObjectWithDrag || Type == BehaviourType::PackNextObjectWithDrag;
    }
    void Describe(Base::Fields& f);
};

struct BoxSettings {
    std::int32_t BoxSlotId = 0;
    std::vector<BoxSettingsStep> StateEntries;
    void Describe(Base::Fields& f) { f("SlotID", BoxSlotId)("Entries", StateEntries, {.required = true}); }
};

} // namespace Dodi
