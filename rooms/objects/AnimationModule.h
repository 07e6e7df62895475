#pragma once

#include "engine/motion/Skeleton.h"
#include "engine/motion/Tween.h"

#include <array>
#include <optional>

namespace Dodi {

class RoomObject;

/// Base of what belongs to a room object and stands beside it.
class RoomObjectModule : public Engine::Component {
public:
    RoomObject& Owner() const;

private:
    mutable RoomObject* owner = nullptr;
};

/// Plays the movements of a room object. They have the same names in all objects, and other components listen to what
/// is played: sounds, effects and clips also go with movements that the object itself doesn't have.
class AnimationModule final : public RoomObjectModule {
public:
    static constexpr const char *AppearAnimation = "appear", *DisappearAnimation = "disappear", *IdleAnimation = "idle",
                                *IdleActiveAnimation = "idle_active", *SelectAnimation = "select",
                                *TapAnimation = "tap", *OpenAnimation = "open", *InteractionAnimation = "interaction",
                                *AppearSwitchAnimation = "appear_day_night",
                                *DisappearSwitchAnimation = "disappear_day_night", *SwitchOnAnimation = "switch_on",
                                *SwitchOffAnimation = "switch_off", *SwitchAnimation = "switch", *OnAnimation = "on",
                                *OffAnimation = "off";
    static constexpr const char *AppearedEvent = "appeared", *SwitchEvent = "switch", *IdleSfxEvent = "idle_sfx",
                                *InteractionEvent = "interaction";

    using Callback = std::function<void()>;

    Base::Signal<const std::string& /*animation*/, const std::string& /*event*/> OnEvent;
    /// Everything that is asked for, before it begins, whether the object has it or not.
    Base::Signal<const std::string& /*animation*/, int /*track*/> OnPlayAnimation;
    Base::Signal<const std::string& /*animation*/, int /*track*/> OnCompleteAnimation;

    /// Begins to idle by itself.
    bool LaunchIdleOnStart = true;

    Engine::Skeleton* GetSkeleton() const;
    bool IsAnimationExists(const std::string& name) const;
    bool IsPlayingAnimation(std::string_view name, int track = 0) const;

    /// `onComplete` comes at the end, or after the first loop; at once when the object has no such animation; never
    /// when another one takes its place before, or when it only plays on top of another one. `onEvent` hears the first
    /// thing that happens in it; who wants to know of all has the signals above.
    void PlayAnimation(const std::string& name, int track, bool loop, Callback onComplete = {},
                       std::function<void(const std::string&)> onEvent = {});
    void PlayIdleAnimation(Callback onComplete = {});
    void PlaySelectAnimation(Callback onComplete = {});
    void PlayInteractionAnimation();
    void PlayTapAnimation(int track) { PlayAnimation(TapAnimation, track, false); }
    // Of lamps and whatever else can be switched.
    void PlaySwitchOnAnimation(int track, Callback onComplete = {}) {
        PlayAnimation(SwitchOnAnimation, track, false, std::move(onComplete));
    }
    void PlaySwitchOffAnimation(int track, Callback onComplete = {}) {
        PlayAnimation(SwitchOffAnimation, track, false, std::move(onComplete));
    }
    void PlaySwitchAnimation(int track, Callback onComplete = {}) {
        PlayAnimation(SwitchAnimation, track, false, std::move(onComplete));
    }
    void PlayOnAnimation(int track) { PlayAnimation(OnAnimation, track, true); }
    void PlayOffAnimation(int track) { PlayAnimation(OffAnimation, track, true); }

    /// Either `onAppeared` or `onSwitched` comes, if the animation begins with what they are called after. At its end
    /// `onAppeared` comes only when none of the object's animations says such things.
    void PlayAppearAnimation(Callback onAppeared, Callback onSwitched, Callback onComplete);
    /// False when nothing moves: the object is going already, and nobody is called, or it stands still, and that is
    /// done.
    bool TryPlayDisappearAnimation(Callback onComplete);

    /// As if it had come to its end.
    void CompleteCurrentAnimation(int track = 0, bool isReset = false);
    void SetTimeScale(float timeScale);

    // In seconds; -1 when there is none.
    float FindEventTime(std::string_view animation, std::string_view event) const;
    float GetAnimationDuration(std::string_view animation) const;

    // In seconds. What stands still takes a second to appear, or what the designer says.
    float AppearDuration() const;
    /// With what follows after the object is there.
    float CompleteDuration() const;
    float SelectDuration() const { return DurationOf(SelectAnimation); }
    float DisappearDuration() const { return DurationOf(DisappearAnimation); }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Started() override;
    void Destroyed() override;

private:
    void SetupBlendModes() const;

    struct Waiting {
        Callback complete;
        std::function<void(const std::string&)> event;
    };

    /// Says when something happens in an animation, in place of what that says itself.
    struct TimerAnimationInfo {
        struct EventInfo {
            std::string EventName;
            float Time = 0; // seconds after it has begun
            void Describe(Base::Fields& f) { FIELDS(f, EventName, Time); }
        };
        std::string AnimationName;
        std::vector<EventInfo> EventInfos;
        void Describe(Base::Fields& f) { FIELDS(f, AnimationName, EventInfos); }
    };
    const TimerAnimationInfo* TimesOf(std::string_view animation) const;
    std::optional<float> TimeOf(std::string_view animation, std::string_view event) const;
    void StartTimers(const std::string& animation, int track);
    void OnEventInvoke(const std::string& animation, int track, const std::string& event);

    void Complete(const Engine::Skeleton::Entry& entry);
    float DurationOf(const char* animation) const;
    float StillDuration() const { return appearDuration > 0 ? appearDuration : 1; }
    void StartActiveIdle(std::string_view after);

    float appearDuration = 0, appearDurationIgnoreAnimation = 0;
    bool enableActiveIdle = false;
    float activeIdleDelay = 0;
    Engine::Tween activeIdle;
    std::vector<TimerAnimationInfo> timerAnimationInfos;
    std::vector<Engine::Tween> timers; // of the latest animation
    std::array<Waiting, 4> waiting;    // by track
};

/// Lets a part of a room object play about by itself, with pauses, while the object plays a certain animation.
class SkeletonAnimationCustomLoop final : public Engine::Component {
public:
    void PlayAnimation();
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Enabled() override { PlayAnimation(); }
    void Disabled() override { next.Kill(); }

private:
    std::string startWithAnimation;
    std::vector<std::string> animations;
    float minDelay = 0, maxDelay = 1;
    Engine::Tween next;
};

} // namespace Dodi
