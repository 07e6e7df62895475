#pragma once

#include "engine/motion/Skeleton.h"
#include "engine/motion/Tween.h"

#include <array>
#include <optional>

namespace Dodi {

class RoomObject;

/// Base of components that serve a RoomObject and stand on the same scene object.
class RoomObjectModule : public Engine::Component {
public:
    RoomObject& Owner() const;

private:
    mutable RoomObject* owner = nullptr;
};

/// Plays the animations of a room object, which have the same names in all objects. Sounds, effects and clips follow
/// them by OnPlayAnimation, which is also raised for animations that the object doesn't have.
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
    /// Raised for each requested animation before it starts, whether the object has it or not.
    Base::Signal<const std::string& /*animation*/, int /*track*/> OnPlayAnimation;
    Base::Signal<const std::string& /*animation*/, int /*track*/> OnCompleteAnimation;

    /// Whether the object plays "idle" from the start, without being asked.
    bool LaunchIdleOnStart = true;

    Engine::Skeleton* GetSkeleton() const;
    bool IsAnimationExists(const std::string& name) const;
    bool IsPlayingAnimation(std::string_view name, int track = 0) const;

    /// Calls `onComplete` at the end of the animation or of its first loop; at once if the object doesn't have the
    /// animation; never if another one replaces it first, or if it plays on top of another one (track > 0). `onEvent`
    /// is only called for the first event of the animation; OnEvent is raised for all.
    void PlayAnimation(const std::string& name, int track, bool loop, Callback onComplete = {},
                       std::function<void(const std::string&)> onEvent = {});
    void PlayIdleAnimation(Callback onComplete = {});
    void PlaySelectAnimation(Callback onComplete = {});
    void PlayInteractionAnimation();
    void PlayTapAnimation(int track) { PlayAnimation(TapAnimation, track, false); }
    // For lamps and other objects that can be switched.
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

    /// Plays "appear". Calls `onAppeared` or `onSwitched` if its first event is "appeared" or "switch". If no animation
    /// of the object has such events, `onAppeared` is called at the end, before `onComplete`.
    void PlayAppearAnimation(Callback onAppeared, Callback onSwitched, Callback onComplete);
    /// Plays "disappear". Returns false if the object has no skeleton (`onComplete` is called at once), or is
    /// disappearing already (`onComplete` is never called).
    bool TryPlayDisappearAnimation(Callback onComplete);

    /// Stops the animation of a track, and calls its callbacks as if it had ended. With `isReset` all parts go back to
    /// how they were before any animation.
    void CompleteCurrentAnimation(int track = 0, bool isReset = false);
    void SetTimeScale(float timeScale);

    // In seconds; -1 if there is no such animation or event.
    float FindEventTime(std::string_view animation, std::string_view event) const;
    float GetAnimationDuration(std::string_view animation) const;

    // In seconds. For objects without a skeleton, all of these return `appearDuration`, or 1 if that is 0.
    float AppearDuration() const; // until the object has appeared
    /// Returns the length of the whole "appear" animation, which may go on after the object has appeared.
    float CompleteDuration() const;
    float SelectDuration() const { return EffectiveDuration(SelectAnimation); }
    float DisappearDuration() const { return EffectiveDuration(DisappearAnimation); }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Started() override;
    void Destroyed() override;

private:
    void SetupBlendModes() const;

    struct TrackCallbacks {
        Callback complete;
        std::function<void(const std::string&)> event;
    };

    /// Times for the events of an animation, set in the template. They replace events of the same name in the
    /// animation.
    struct TimerAnimationInfo {
        struct EventInfo {
            std::string EventName;
            float Time = 0; // seconds after the start of the animation
            void Describe(Base::Fields& f) { FIELDS(f, EventName, Time); }
        };
        std::string AnimationName;
        std::vector<EventInfo> EventInfos;
        void Describe(Base::Fields& f) { FIELDS(f, AnimationName, EventInfos); }
    };
    const TimerAnimationInfo* FindTimers(std::string_view animation) const;
    std::optional<float> FindTimerTime(std::string_view animation, std::string_view event) const;
    void StartTimers(const std::string& animation, int track);
    void OnEventInvoke(const std::string& animation, int track, const std::string& event);

    void Complete(const Engine::Skeleton::Entry& entry);
    /// Returns the time of the event "appeared" in an animation. Without this event, the whole animation counts;
    /// without the animation, AppearDuration().
    float EffectiveDuration(const char* animation) const;
    float DurationWithoutSkeleton() const { return appearDuration > 0 ? appearDuration : 1; }
    void StartActiveIdle(std::string_view animation);

    /// Seconds; 0: as the animation says. The first one replaces CompleteDuration(), the second one AppearDuration().
    float appearDuration = 0, appearDurationIgnoreAnimation = 0;
    bool enableActiveIdle = false;
    float activeIdleDelay = 0; // seconds before each "idle_active"; 0: it is looped
    Engine::Tween activeIdle;
    std::vector<TimerAnimationInfo> timerAnimationInfos;
    std::vector<Engine::Tween> timers;       // for the events of the latest animation
    std::array<TrackCallbacks, 4> callbacks; // by track
};

/// Plays random animations on a part of a room object, with random pauses. If `startWithAnimation` is set, the part is
/// only active while the room object plays that animation.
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
    float minDelay = 0, maxDelay = 1; // seconds between two animations
    Engine::Tween next;
};

} // namespace Dodi
