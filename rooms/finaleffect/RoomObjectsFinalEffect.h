#pragma once

#include "base/Curve.h"
#include "base/Lifetime.h"
#include "engine/content/Config.h"
#include "engine/motion/Tween.h"
#include "engine/ui/RectTransform.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Camera;
}

namespace Dodi {

class RoomObjectSlot;

/// How stars fly from a new thing to the button of the tasks.
class RoomObjectsFinalEffectConfig final : public Engine::Config {
public:
    float duration = 1, effectScreenHideDelay = 0.3f;
    Base::Curve xParticleFlyEase = Base::Curve::Linear(), yParticleFlyEase = Base::Curve::Linear();
    void Describe(Base::Fields& f) override;
};

/// Lies over all screens while they fly.
class RoomObjectsFinalScreenEffect final : public BaseFrame {
public:
    /// A star from each start, along the same points; `onComplete` when they have arrived. Both lists are places of
    /// this frame.
    void Play(const std::vector<Base::Vector2>& startPositions, const std::vector<Base::Vector2>& pathPositions,
              std::function<void()> onComplete, std::function<void()> onEffectHided);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    std::vector<Engine::Ref<Engine::RectTransform>> particles;
    Engine::Sequence flight;
};

class RoomObjectsFinalEffectManager {
public:
    Base::Signal<> OnEffectPlayed, OnEffectComplete, OnEffectHided;

    /// Lets stars fly from what the slot shows to a button. Answers how long that takes; 0 when there is nothing to
    /// see, of which the listeners are told at once.
    float PlayEffect(const RoomObjectSlot& slot, const Engine::SceneObject* tasksButton);

private:
    Base::Lifetime lifetime; // stars may outlive the one who sent them
};

} // namespace Dodi
