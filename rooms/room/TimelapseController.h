#pragma once

#include "engine/motion/Tween.h"
#include "rooms/room/RoomObjectSlot.h"

namespace Dodi {

/// Shows how the room was renovated: everything is old again, and then one thing after the other comes back.
class TimelapseController final : public Engine::Component {
public:
    /// The callback comes after the last step.
    void StartTimelaps(std::function<void()> onFinished);
    bool IsTimelapseActive() const { return isTimelapseActive; }
    /// In place of what the designer has listed: all that quests bring, each after the one before has moved.
    void CreateOrderedSequence();

    void Describe(Base::Fields& f) override;

private:
    struct TimelapsObjectData {
        Engine::Ref<RoomObjectSlot> roomObjectSlot;
        float delay = 0; // until the next one
        bool isOverrideTimeScale = false;
        float overrideTimeScale = 1;
        void Describe(Base::Fields& f);
    };

    float timeScale = 1;
    std::vector<TimelapsObjectData> roomObjectSlotsSequence;
    bool isTimelapseActive = false;
};

} // namespace Dodi
