#pragma once

#include "base/EnumNames.h"
#include "engine/motion/Animations.h"
#include "engine/motion/Tween.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/sound/Haptics.h"
#include "engine/time/OwnRoutine.h"

#include <optional>

namespace Dodi {

class RoomObject;
class RoomObjectSlot;

/// Lets the device vibrate a few times.
class RoomObjectVibroEffect final : public Engine::Component {
public:
    void Play();
    void Stop() { running.Stop(); }
    void Describe(Base::Fields& f) override;

private:
    std::int32_t hapticsCount = 0;
    float pauseBetweenHaptic = 0, startDelay = 0; // seconds
    Engine::Haptic hapticType = Engine::Haptic::Light;
    Engine::OwnRoutine running;
};

/// Particle effect of a room object, drawn right in front of the object or right behind it.
class RoomEffect : public Engine::Component {
public:
    void SetSortingOrder(int order);

    void PlayEffect();
    /// Stops emitting. Existing particles live on, or fade out if `isFadingOut` is set.
    void StopEffect();
    void StopEffectImmediately();

    void Describe(Base::Fields& f) override;

protected:
    void CopiedFrom(const Component& original) override;

private:
    void Fade(float from, float to, float seconds);

    Engine::Ref<Engine::ParticleEffect> effect;
    Engine::Ref<RoomObjectVibroEffect> vibroEffect;
    /// True: SetSortingOrder() changes nothing.
    bool isLockOverrideSortingOrder = false;
    std::optional<std::vector<int>> templateOrders; // sorting orders in the template

    std::vector<Engine::Ref<Engine::ParticleEffect>> effectsForFadout;
    bool isFadingIn = false, isFadingOut = false;
    float fadeInTime = 0.1f, fadeOutTime = 0.5f;
    Engine::Tween fade;
};

/// Particle effect that starts and stops with animations and events of its room object.
class RoomObjectEffect : public RoomEffect {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void Disabled() override { animationEvents.Clear(); }

private:
    void AnimationStarted(const std::string& name);

    /// The animations and the event that start the effect.
    std::vector<std::string> animations;
    std::string animationEventName;
    bool stopWhenDisappear = false;
    /// Removes old particles when an animation starts the effect. Other animations then don't stop the effect.
    bool stopImmediatelyBeforePlay = false;
    Base::Connections animationEvents;
};

/// Fire of a room object. It is also lit when the object has come out of a box, and put out when the player has dragged
/// the object to its place.
class RoomObjectEffectFireplace final : public RoomObjectEffect {};

/// Plays clips when a room object appears, is selected or disappears. For objects without a skeleton, or parts of them.
class RoomObjectAnimation final : public Engine::Component {
public:
    void Appear();
    void InstantDisappear() { PlayAnimation(instantDisappearClip); }
    void Disappear() { PlayAnimation(disappearClip); }
    void Select() { PlayAnimation(appearClip); }

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void Disabled() override { animationEvents.Disconnect(); }

private:
    void PlayAnimation(const std::string& clip);

    Engine::Ref<RoomObject> roomObject; // whose animations are followed; null: the nearest one above
    Engine::Ref<Engine::ClipPlayer> roomObjectAnimation;
    std::string appearClip, disappearClip, instantDisappearClip; // names of clips
    bool delayBeforeAppear = false;                              // plays instantDisappearClip, and waits `delayTime`
    float delayTime = 0;                                         // seconds
    Base::Connection animationEvents;
};

/// Plays a clip when a new object in a slot begins to idle: curtains open, a cat lies down.
class RoomObjectSlotEffect final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Started() override;

private:
    Engine::Ref<RoomObjectSlot> roomObjectSlot; // null: the nearest one above
    Engine::Ref<Engine::ClipPlayer> slotAnimation;
    std::string clip;
    Base::Connection animationEvents; // to the latest object of the slot
};

} // namespace Dodi
