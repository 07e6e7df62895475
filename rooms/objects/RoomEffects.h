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

/// A few pulses in the hand.
class RoomObjectVibroEffect final : public Engine::Component {
public:
    void Play();
    void Stop() { running.Stop(); }
    void Describe(Base::Fields& f) override;

private:
    std::int32_t hapticsCount = 0;
    float pauseBetweenHaptic = 0, startDelay = 0;
    Engine::Haptic hapticType = Engine::Haptic::Light;
    Engine::OwnRoutine running;
};

/// Particles that belong to something in a room and lie right in front of it or behind.
class RoomEffect : public Engine::Component {
public:
    void SetSortingOrder(int order);

    void PlayEffect();
    /// What flies already flies on.
    void StopEffect();
    void StopEffectImmediately();

    void Describe(Base::Fields& f) override;

protected:
    void CopiedFrom(const Component& original) override;

private:
    void Fade(float from, float to, float seconds);

    Engine::Ref<Engine::ParticleEffect> effect;
    Engine::Ref<RoomObjectVibroEffect> vibroEffect;
    bool isLockOverrideSortingOrder = false;
    std::optional<std::vector<int>> ownOrders; // of all its particles, as the designer made them

    std::vector<Engine::Ref<Engine::ParticleEffect>> effectsForFadout;
    bool isFadingIn = false, isFadingOut = false;
    float fadeInTime = 0.1f, fadeOutTime = 0.5f;
    Engine::Tween fade;
};

/// Comes and goes with the animations of its room object.
class RoomObjectEffect : public RoomEffect {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void Disabled() override { playing.Clear(); }

private:
    void AnimationStarted(const std::string& name);

    std::vector<std::string> animations;
    std::string animationEventName;
    bool stopWhenDisappear = false;
    /// Each play begins anew, and only its own animations count.
    bool stopImmediatelyBeforePlay = false;
    Base::Connections playing;
};

/// A fire, which is also lit when its object comes out of a box, and goes out while that is carried.
class RoomObjectEffectFireplace final : public RoomObjectEffect {};

/// Moves a thing that has no skeleton, or a part of one, by clips: as it comes, is chosen and goes.
class RoomObjectAnimation final : public Engine::Component {
public:
    void Appear();
    void InstantDisappear() { PlayAnimation(instantDisappearClip); }
    void Disappear() { PlayAnimation(disappearClip); }
    void Select() { PlayAnimation(appearClip); }

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void Disabled() override { playing.Disconnect(); }

private:
    void PlayAnimation(const std::string& clip);

    Engine::Ref<RoomObject> roomObject; // whose movements it follows; the one above it, where none is set
    Engine::Ref<Engine::ClipPlayer> roomObjectAnimation;
    std::string appearClip, disappearClip, instantDisappearClip; // of the player
    bool delayBeforeAppear = false;                              // it is gone until then
    float delayTime = 0;                                         // seconds
    Base::Connection playing;
};

/// Moves something as soon as what stands in a slot has come to rest: curtains that open, a cat that lies down.
class RoomObjectSlotEffect final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Started() override;

private:
    Engine::Ref<RoomObjectSlot> roomObjectSlot; // the one above it, where none is set
    Engine::Ref<Engine::ClipPlayer> slotAnimation;
    std::string clip;
    Base::Connection playing; // of what has come last
};

} // namespace Dodi
