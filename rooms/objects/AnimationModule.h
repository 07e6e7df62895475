#pragma once

#include "engine/motion/Skeleton.h"
#include "engine/motion/Tween.h"

#include <array>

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
                                *TapAnimation = "tap", *OpenAnimation = "open",
                                *DisappearSwitchAnimation = "disappear_day_night";
    static constexpr const char *AppearedEvent = "appeared", *SwitchEvent = "switch";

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

    /// The callback comes at the end, or after the first loop; at once when the object has no such animation; never
    /// when another one takes its place on the track before.
    void PlayAnimation(const std::string& name, int track, bool loop, Callback onComplete = {},
                       std::function<void(const std::string&)> onEvent = {});
    void PlayIdleAnimation(Callback onComplete = {});
    void PlaySelectAnimation(Callback onComplete = {});
    void PlayTapAnimation(int track) { PlayAnimation(TapAnimation, track, false); }

    /// `onAppeared` comes when the object says so in its animation, and at its end at the latest.
    void PlayAppearAnimation(Callback onAppeared, Callback onSwitched, Callback onComplete);
    /// False, without a callback, when the object is going already.
    bool TryPlayDisappearAnimation(Callback onComplete);

    /// As if it had come to its end.
    void CompleteCurrentAnimation(int track = 0, bool isReset = false);
    void SetTimeScale(float timeScale);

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
    void Destroyed() override { activeIdle.Kill(); }

private:
    void SetupBlendModes() const;

    struct Waiting {
        Callback complete;
        std::function<void(const std::string&)> event;
    };

    void Complete(const Engine::Skeleton::Entry& entry);
    float DurationOf(const char* animation) const;
    float StillDuration() const { return appearDuration > 0 ? appearDuration : 1; }
    void StartActiveIdle(std::string_view after);

    float appearDuration = 0, appearDurationIgnoreAnimation = 0;
    bool enableActiveIdle = false;
    float activeIdleDelay = 0;
    Engine::Tween activeIdle;
    std::array<Waiting, 4> waiting; // by track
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
