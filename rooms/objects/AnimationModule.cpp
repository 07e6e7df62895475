/*
 * Plays named animations on the skeleton of a room object and turns the skeleton's signals into
 * callbacks by track and signals for the whole module. Requests meet in PlayAnimation, which
 * announces the name, stores the callbacks, starts the configured timers and only then starts the
 * skeleton; completions and events come back through the subscriptions made in Created. A callback
 * is taken out of its slot before it is called, so it runs at most once per request. The component
 * at the end is separate: it keeps a part busy with random animations and can follow the module's
 * play signal.
 */
#include "rooms/objects/AnimationModule.h"

#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/drawing/BlendMode.h"
#include "engine/drawing/Material.h"
#include "rooms/objects/VisualComponent.h"
#include "rooms/room/RoomObject.h"

#include <algorithm>
#include <map>
#include <stdexcept>

namespace Dodi {

// Looks the room object up on first use and keeps the pointer. It throws rather than return null,
// so callers use the result unchecked.
RoomObject& RoomObjectModule::Owner() const {
    if (!owner) owner = Object().Get<RoomObject>();
    if (!owner) throw std::logic_error("'" + Object().Name() + "' is no room object");
    return *owner;
}

void AnimationModule::Describe(Base::Fields& f) {
    FIELDS(f, appearDuration, appearDurationIgnoreAnimation, enableActiveIdle, activeIdleDelay, timerAnimationInfos);
}

Engine::Skeleton* AnimationModule::GetSkeleton() const {
    const VisualComponent* visual = Owner().Visual();
    return visual ? visual->GetSkeleton() : nullptr;
}

void AnimationModule::Created() {
    Engine::Skeleton* skeleton = GetSkeleton();
    if (!skeleton) return;
    SetupBlendModes();
    connections += skeleton->AnimationStarted.Subscribe([this](const Engine::Skeleton::Entry& entry) {
        // Another animation cancels the waiting "idle_active", which would otherwise interrupt it.
        // "idle_active" itself is left out because it is started from inside that very tween.
        if (entry.animation != IdleActiveAnimation) activeIdle.Kill();
    });
    connections += skeleton->AnimationCompleted.Subscribe([this](const auto& entry) { Complete(entry); });
    connections += skeleton->EventRaised.Subscribe([this](const auto& entry, const std::string& event) {
        // An event that has a configured time is dropped here, since its timer raises it;
        // otherwise listeners would get it twice.
        if (!FindTimerTime(entry.animation, event)) OnEventInvoke(entry.animation, entry.track, event);
    });
}

void AnimationModule::Destroyed() {
    activeIdle.Kill();
    for (auto& timer : timers) timer.Kill();
}

static std::optional<Engine::PsBlendMode> BlendModeOf(const std::string& part) {
    using enum Engine::PsBlendMode;
    constexpr std::pair<const char*, Engine::PsBlendMode> Endings[] = {
        {"blend_shadow", Multiply}, {"multiply", Multiply}, {"blend_reflection", Screen}, {"screen", Screen}};
    // The comparison is case-sensitive: "lamp_multiply" gets Multiply, while "lamp_Multiply" keeps
    // its material as it is.
    for (auto& [ending, mode] : Endings)
        if (part.ends_with(ending)) return mode;
    return {};
}

/// Sets the blend modes of shadows and reflections. Artists choose them by the end of a part's name.
void AnimationModule::SetupBlendModes() const {
    // One copy for each pair of original material and mode. Three shadow parts with the same
    // material thus share a single Multiply copy, and the original stays unchanged for the parts
    // that still use it.
    std::map<std::pair<std::shared_ptr<Engine::Material>, Engine::PsBlendMode>, std::shared_ptr<Engine::Material>>
        materials;
    for (auto* part : GetSkeleton()->Object().GetAllBelow<Engine::Renderer>(Engine::Inactive::Too)) {
        const auto mode = BlendModeOf(part->Object().Name());
        if (!mode) continue;
        auto& material = materials[{part->SharedMaterial(), *mode}];
        if (!material) {
            material = std::make_shared<Engine::Material>(*part->SharedMaterial());
            SetBlendingMode(*material, *mode);
        }
        part->SetMaterial(material);
    }
}

void AnimationModule::Started() {
    const Engine::Skeleton* skeleton = GetSkeleton();
    if (!skeleton || !LaunchIdleOnStart) return;
    // An animation that is already playing is not replaced by "idle". StartActiveIdle then acts
    // only if it is "idle" or "idle_active".
    if (const std::string playing = skeleton->Current().animation; playing.empty())
        PlayIdleAnimation();
    else
        StartActiveIdle(playing);
}

bool AnimationModule::IsAnimationExists(const std::string& name) const {
    const Engine::Skeleton* skeleton = GetSkeleton();
    return skeleton && skeleton->Has(name);
}

bool AnimationModule::IsPlayingAnimation(std::string_view name, int track) const {
    const Engine::Skeleton* skeleton = GetSkeleton();
    return skeleton && skeleton->Current(track).animation == name;
}

// --- playing

void AnimationModule::PlayAnimation(const std::string& name, int track, bool loop, Callback onComplete,
                                    std::function<void(const std::string&)> onEvent) {
    OnPlayAnimation.Raise(name, track);
    // A missing animation returns before anything is stored, so the one now playing on the track
    // keeps its callbacks and timers.
    if (!IsAnimationExists(name)) {
        if (onComplete) onComplete();
        return;
    }
    // This discards the callbacks of the previous animation on the track. Tracks are 0 to 3; `at`
    // throws for others, also for negative ones, which become huge as std::size_t.
    callbacks.at(std::size_t(track)) = {std::move(onComplete), std::move(onEvent)};
    StartTimers(name, track);
    GetSkeleton()->Play(name, track, loop);
    // Parts with a skeleton of their own play the same name along. Created subscribes only to the
    // main skeleton, so their completions and events don't reach the callbacks.
    if (const auto* visual = dynamic_cast<const AnimatedVisualComponent*>(Owner().Visual()))
        for (auto& part : visual->subRenderers)
            if (Engine::Skeleton* skeleton = part ? part->GetSkeleton() : nullptr) skeleton->Play(name, track, loop);
}

void AnimationModule::PlayIdleAnimation(Callback onComplete) {
    if (VisualComponent* visual = Owner().Visual()) visual->LocalOrderToDefault();
    if (Engine::Skeleton* skeleton = GetSkeleton(); skeleton && !skeleton->Has(IdleAnimation)) {
        // The cleared animation is abandoned like a replaced one, so its callbacks must not stay
        // in the slot for a later completion.
        callbacks[0] = {};
        skeleton->Clear(0, true); // objects without "idle" stand still in their initial pose
    }
    // Also reached without "idle": the request is still announced by OnPlayAnimation, and
    // `onComplete` is called at once.
    PlayAnimation(IdleAnimation, 0, true, std::move(onComplete));
}

void AnimationModule::PlaySelectAnimation(Callback onComplete) {
    if (VisualComponent* visual = Owner().Visual()) visual->LocalOrderToFront();
    PlayAnimation(SelectAnimation, 0, false, std::move(onComplete));
}

void AnimationModule::PlayInteractionAnimation() {
    if (VisualComponent* visual = Owner().Visual()) visual->LocalOrderToFront();
    PlayAnimation(InteractionAnimation, 0, false);
}

void AnimationModule::PlayAppearAnimation(Callback onAppeared, Callback onSwitched, Callback onComplete) {
    if (VisualComponent* visual = Owner().Visual()) visual->LocalOrderToFront();
    const Engine::Skeleton* skeleton = GetSkeleton();
    // With no event to wait for, the end of the animation stands for the moment of appearing.
    // Without a skeleton or without "appear", both callbacks run before this method returns.
    if (!skeleton || (!skeleton->HasEvent(AppearedEvent) && !skeleton->HasEvent(SwitchEvent)))
        return PlayAnimation(AppearAnimation, 0, false, [=] {
            if (onAppeared) onAppeared();
            if (onComplete) onComplete();
        });
    PlayAnimation(AppearAnimation, 0, false, std::move(onComplete), [=](const std::string& event) {
        if (onAppeared && Base::EqualIgnoringCase(event, AppearedEvent)) onAppeared();
        if (onSwitched && Base::EqualIgnoringCase(event, SwitchEvent)) onSwitched();
    });
}

bool AnimationModule::TryPlayDisappearAnimation(Callback onComplete) {
    if (VisualComponent* visual = Owner().Visual()) visual->LocalOrderToMiddle();
    if (!GetSkeleton()) { // nothing can be animated: the object is gone at once
        if (onComplete) onComplete();
        return false;
    }
    // Must come before PlayAnimation, which would restart the animation and discard the callback
    // of the first request.
    if (IsPlayingAnimation(DisappearAnimation)) return false;
    // If the skeleton has no "disappear", `onComplete` has already run when this method returns
    // true.
    PlayAnimation(DisappearAnimation, 0, false, std::move(onComplete));
    return true;
}

void AnimationModule::Complete(const Engine::Skeleton::Entry& entry) {
    // The slot is emptied before the call because the callback may start another animation on this
    // track; emptying it afterwards would wipe the new callbacks. It also means that a loop
    // reports only its first round.
    const Callback callback = std::exchange(callbacks.at(std::size_t(entry.track)).complete, nullptr);
    // The check looks at track 0, whatever the entry's track is. A callback that fails it is used
    // up all the same.
    if (callback && IsPlayingAnimation(entry.animation)) callback();
    StartActiveIdle(entry.animation);
    OnCompleteAnimation.Raise(entry.animation, entry.track);
}

void AnimationModule::CompleteCurrentAnimation(int track, bool isReset) {
    Engine::Skeleton* skeleton = GetSkeleton();
    if (!skeleton) return;
    const Engine::Skeleton::Entry entry = skeleton->Current(track);
    // Complete has to run before Clear, because it calls the callback only while the animation is
    // still the current one.
    if (!entry.animation.empty()) Complete(entry);
    skeleton->Clear(track, isReset);
}

void AnimationModule::SetTimeScale(float timeScale) {
    if (Engine::Skeleton* skeleton = GetSkeleton()) skeleton->timeScale = timeScale;
}

// Follows "idle" with "idle_active" in one of two ways. With a positive delay it is played once,
// and its completion leads back here to arrange the next one. Without a delay it is started as a
// loop, and only from "idle": reacting to its own completions would restart it every round.
void AnimationModule::StartActiveIdle(std::string_view animation) {
    if (!enableActiveIdle || (animation != IdleAnimation && animation != IdleActiveAnimation)) return;
    if (activeIdleDelay > 0) {
        activeIdle.Kill();
        activeIdle = Engine::CallAfter(activeIdleDelay, *this, [this] {
                         PlayAnimation(IdleActiveAnimation, 0, false);
                     }).SetUnscaled();
    } else if (animation == IdleAnimation) {
        PlayAnimation(IdleActiveAnimation, 0, true);
    }
}

// --- events

const AnimationModule::TimerAnimationInfo* AnimationModule::FindTimers(std::string_view animation) const {
    // Names from the template match in any case, unlike in IsPlayingAnimation. If an animation is
    // listed twice, the first entry wins.
    const auto found = std::ranges::find_if(
        timerAnimationInfos, [&](auto& info) { return Base::EqualIgnoringCase(info.AnimationName, animation); });
    return found == timerAnimationInfos.end() ? nullptr : &*found;
}

// A configured time of 0 is a valid result and differs from having no entry, which gives an empty
// optional.
std::optional<float> AnimationModule::FindTimerTime(std::string_view animation, std::string_view event) const {
    const TimerAnimationInfo* timerInfo = FindTimers(animation);
    if (!timerInfo) return {};
    const auto found = std::ranges::find_if(timerInfo->EventInfos,
                                            [&](auto& info) { return Base::EqualIgnoringCase(info.EventName, event); });
    return found == timerInfo->EventInfos.end() ? std::nullopt : std::optional(found->Time);
}

void AnimationModule::StartTimers(const std::string& animation, int track) {
    // There is one list for all tracks: "tap" on track 1 also cancels the pending timed events of
    // "appear" on track 0.
    for (auto& timer : std::exchange(timers, {})) timer.Kill();
    const TimerAnimationInfo* info = FindTimers(animation);
    if (!info) return;
    for (const auto& [event, time] : info->EventInfos)
        timers.push_back(Engine::CallAfter(
            time, *this, [this, animation, track, event] { OnEventInvoke(animation, track, event); }));
}

void AnimationModule::OnEventInvoke(const std::string& animation, int track, const std::string& event) {
    // Taken before OnEvent is raised, as a listener may start another animation and refill the
    // slot. The first event uses the callback up even if the callback ignores that name.
    const auto callback = std::exchange(callbacks.at(std::size_t(track)).event, nullptr);
    OnEvent.Raise(animation, event);
    if (callback) callback(event);
}

// --- durations

float AnimationModule::FindEventTime(std::string_view animation, std::string_view event) const {
    // Configured times come first here too, so that the result agrees with the moment when the
    // event is really raised.
    if (const auto time = FindTimerTime(animation, event)) return *time;
    const Engine::Skeleton* skeleton = GetSkeleton();
    return skeleton ? skeleton->EventTime(animation, event) : -1;
}

float AnimationModule::GetAnimationDuration(std::string_view animation) const {
    const Engine::Skeleton* skeleton = GetSkeleton();
    return skeleton ? skeleton->Length(animation) : -1;
}

// If "select" lasts 1.2 seconds and has "appeared" at 0.4, the result is 0.4; without the event it
// is 1.2. An event at 0 counts as well.
float AnimationModule::EffectiveDuration(const char* animation) const {
    if (const float time = FindEventTime(animation, AppearedEvent); time >= 0) return time;
    const float length = GetAnimationDuration(animation);
    return length > 0 ? length : AppearDuration();
}

float AnimationModule::AppearDuration() const {
    if (!GetSkeleton()) return DurationWithoutSkeleton();
    // Values up to 0.01 count as not set. A value of 0.5 wins even if "appeared" comes at 0.8.
    if (appearDurationIgnoreAnimation > 0.01f) return appearDurationIgnoreAnimation;
    if (const float time = FindEventTime(AppearAnimation, AppearedEvent); time >= 0) return time;
    return CompleteDuration();
}

float AnimationModule::CompleteDuration() const {
    const Engine::Skeleton* skeleton = GetSkeleton();
    if (!skeleton) return DurationWithoutSkeleton();
    const float length = skeleton->Length(AppearAnimation);
    // With "appear" lasting 1.5 seconds, an `appearDuration` of 0 gives 1.5 and one of 2 gives 2.
    // If it is 0 and the skeleton has no "appear", the result is 0, not the 1 used without a
    // skeleton.
    return appearDuration < 0.01f && length > 0 ? length : appearDuration;
}

// --- parts that play by themselves

void SkeletonAnimationCustomLoop::Describe(Base::Fields& f) {
    FIELDS(f, startWithAnimation, animations, minDelay, maxDelay);
}

void SkeletonAnimationCustomLoop::Created() {
    if (auto* skeleton = Object().Get<Engine::Skeleton>())
        connections += skeleton->AnimationCompleted.Subscribe([this](auto&) {
            next =
                Engine::CallAfter(Engine::App().random.Float(minDelay, maxDelay), *this, [this] { PlayAnimation(); });
        });
    auto* module = Object().GetAbove<AnimationModule>();
    // Subscribed in Created, not in Enabled, because an inactive part has to hear the signal that
    // switches it on again.
    if (module && !startWithAnimation.empty())
        connections += module->OnPlayAnimation.Subscribe([this](const std::string& name, int track) {
            // Only track 0 counts, so a "tap" played on top leaves the part as it is. Switching it
            // on or off runs Enabled or Disabled, which start and stop the chain.
            if (track == 0) Object().SetActive(Base::EqualIgnoringCase(name, startWithAnimation));
        });
}

void SkeletonAnimationCustomLoop::PlayAnimation() {
    auto* skeleton = Object().Get<Engine::Skeleton>();
    if (skeleton && !animations.empty()) skeleton->Play(Engine::App().random.Pick(animations));
}

} // namespace Dodi
