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

/// Config of the stars that fly from a new object to the tasks button.
class RoomObjectsFinalEffectConfig final : public Engine::Config {
public:
    float duration = 1, effectScreenHideDelay = 0.3f; // seconds
    Base::Curve xParticleFlyEase = Base::Curve::Linear(), yParticleFlyEase = Base::Curve::Linear();
    void Describe(Base::Fields& f) override;
};

/// Overlay above all screens in which the stars fly.
class RoomObjectsFinalScreenEffect final : public BaseFrame {
public:
    /// Lets a star fly from each start position along the same path; positions are local to this frame. Calls
    /// `onComplete` when the stars have arrived, and `onEffectHided` when they have been hidden.
    void Play(const std::vector<Base::Vector2>& startPositions, const std::vector<Base::Vector2>& pathPositions,
              std::function<void()> onComplete, std::function<void()> onEffectHided);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    std::vector<Engine::Ref<Engine::RectTransform>> particles;
    Engine::Sequence flight;
};

/// Lets stars fly from a new object in a room to the tasks button.
class RoomObjectsFinalEffectManager {
public:
    /// Complete: the stars have arrived. Hided: the stars have been hidden. Played: as Hided, but only if there were
    /// stars.
    Base::Signal<> OnEffectPlayed, OnEffectComplete, OnEffectHided;

    /// Starts the stars at the object that the slot shows. Returns the duration in seconds. Without stars it returns 0,
    /// and raises OnEffectComplete and OnEffectHided at once.
    float PlayEffect(const RoomObjectSlot& slot, const Engine::SceneObject* tasksButton);

private:
    Base::Lifetime lifetime; // the stars may outlive this object
};

} // namespace Dodi
