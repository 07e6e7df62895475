#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Dodi {

/// One thing that happens while a box is unpacked. Slots are named by their analyticsId; what comes out of the box is
/// always the object 1 of its slot.
struct BoxSettingsStep {
    enum class BehaviourType : std::int32_t {
        PlayAnimation,          // of the box, maybe after a tap on it
        OpenNextObject,         // is there all at once
        OpenNextObjectWithDrag, // the player takes it out of the box and to its place
        PackNextObjectWithDrag, // the player takes it from its place into the box
        OpenDependencyObjects,
    };
    friend ENUM_NAMES(BehaviourType, PlayAnimation, OpenNextObject, OpenNextObjectWithDrag, PackNextObjectWithDrag,
                      OpenDependencyObjects);

    BehaviourType Type = BehaviourType::PlayAnimation;
    bool PlayAnimationWaitGessture = false;
    std::vector<std::string> AnimationSequence; // of the box
    std::int32_t RoomObjectSlotId = 0;          // is opened
    std::int32_t TargetRoomObjectSlotId = 0;    // where the player brings it, or takes it from
    std::int32_t DragRoomObjectSlotId = 0;      // what is seen in his hand
    std::string FlyAnimationName, IdleAnimationName;
    std::string tapTutorialCode, dragTutorialCode; // texts
    bool isTapTutorialAdditional = true, isDragTutorialAdditional = true;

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
