#pragma once

#include "engine/motion/Tween.h"
#include "rooms/room/RoomObjectSlot.h"

namespace Dodi {

/// Shows how the room was renovated: everything is old again, and then one thing after the other comes back.
class TimelapseController final : public Engine::Component {
public:
    void StartTimelaps(std::function<void()> onFinished);
    bool IsTimelapseActive() const { return isTimelapseActive; }
    /// Replaces the sequence of the template: all slots that quests open, each when the previous one has ended its
    /// animation.
    void CreateOrderedSequence();

    void Describe(Base::Fields& f) override;

private:
    /// One step of the timelapse: a slot shows its new object again.
    struct TimelapsObjectData {
        Engine::Ref<RoomObjectSlot> roomObjectSlot;
        float delay = 0; // seconds until the next step, at normal speed
        bool isOverrideTimeScale = false;
        float overrideTimeScale = 1;
        void Describe(Base::Fields& f);
    };

    float timeScale = 1;
    std::vector<TimelapsObjectData> roomObjectSlotsSequence;
    bool isTimelapseActive = false;
};

} // namespace Dodi
