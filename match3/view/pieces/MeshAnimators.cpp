/*
 * Plays clips by name on numbered tracks, with two implementations behind one interface.
 * MeshClipAnimator keeps its own record of the playing and the waiting clip of a track, and
 * compares it with the state of the animator in Update() to notice when a clip has ended.
 * SkeletonMeshAnimator keeps almost no state: it passes launches on to the skeleton, which has its
 * own queue, and turns the skeleton's signals into those of the interface. In both,
 * OnAnimationFinished comes last, because its handlers may launch further clips.
 */
#include "match3/view/pieces/MeshAnimators.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Clip.h"
#include "engine/motion/Skeleton.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

void MeshAnimation::Describe(Base::Fields& f) {
    f("clip", clipName)("track", trackId)("restart", isRestartAvailable);
    f("controller", controller)("duration", duration);
}

// --- MeshClipAnimator

void MeshClipAnimator::Describe(Base::Fields& f) {
    // Clips call the action by this name, and HasEvent() searches for the same name, so both have
    // to change together.
    f("animator", animator).Action<&MeshClipAnimator::AnimationEvent>("AnimationEvent", this);
}

// Starts a clip or lets it wait. With SetNextTrack on an empty track the clip starts at once; on a
// busy one it replaces a clip that waits already, and its controller is not applied before its
// turn comes.
void MeshClipAnimator::LaunchAnimation(AnimationMode mode, const MeshAnimation& animation) {
    if (animation.trackId >= TrackCount)
        return Engine::Log::Error("There is no track " + std::to_string(animation.trackId) + " for " +
                                  animation.clipName);
    Track& track = tracks[animation.trackId];
    if (mode == AnimationMode::SetNextTrack && !track.current.empty()) {
        track.next = animation;
        return;
    }
    // SetTrack also drops the waiting clip, even if the requested clip is playing already and
    // simply goes on.
    track.next.reset();
    // Comes before the check for a restart: a different plan clears the tracks, so a clip of the
    // same name starts anew from the new set.
    if (animation.controller) SetPlan(animation.controller);
    if (track.current == animation.clipName && !animation.isRestartAvailable) return;
    track.current = animation.clipName;
    animator->RestoreFields();
    const auto* plan = animator->Plan();
    const auto layer = std::size_t(animation.trackId);
    // On higher tracks the clip is first looked up in the layer of that number, such as
    // "Glow.hint" for the clip "hint" and a layer named "Glow". If that fails, or on track 0, the
    // plain name is used.
    const bool isOnLayer = layer > 0 && plan && layer < plan->layers.size() &&
                           animator->Play(plan->layers[layer].name + "." + animation.clipName);
    if (!isOnLayer) animator->Play(animation.clipName);
    const auto state = animator->Current(animation.trackId);
    track.loops = state.loops;
    // Update() takes a different state name as a sign that the animator has moved on. That holds
    // only if the clip was really there at the start.
    track.hasClip = state.name == animation.clipName;
}

// An invalid track number throws here, while LaunchAnimation() logs it.
bool MeshClipAnimator::IsPlaying(int trackId, std::string_view clipName) const {
    return tracks.at(static_cast<std::size_t>(trackId)).current == clipName;
}

// Searches the layers in order and takes the first state of this name that has a clip. The speed
// of the state counts: a clip of 1 s at speed 2 lasts 0.5 s.
DeltaTime MeshClipAnimator::Length(std::string_view clipName) const {
    if (const Engine::AnimatorPlan* plan = animator->Plan())
        for (const auto& layer : plan->layers)
            for (const auto& state : layer.states)
                if (state.name == clipName && state.clip)
                    return DeltaTime::FromSeconds(state.clip->length / state.speed);
    return DeltaTime::Zero;
}

bool MeshClipAnimator::HasEvent(std::string_view eventName) const {
    if (const Engine::AnimatorPlan* plan = animator->Plan())
        for (const auto& layer : plan->layers)
            for (const auto& state : layer.states)
                if (state.clip && std::ranges::any_of(state.clip->events, [&](const Engine::ClipEvent& event) {
                        // The event is the last part of the text: "0,damage,end" matches "end".
                        return event.action == "AnimationEvent" && Base::Split(event.text, ",").back() == eventName;
                    }))
                    return true;
    return false;
}

bool MeshClipAnimator::HasStarted(int trackId, std::string_view clipName) const {
    return IsPlaying(trackId, clipName) && animator->Current(trackId).played > 0;
}

// The current plan again changes nothing and lets its clips go on. Another plan ends playing and
// waiting clips without raising OnAnimationFinished.
void MeshClipAnimator::SetPlan(std::shared_ptr<const Engine::AnimatorPlan> plan) {
    if (animator->Plan() == plan.get()) return;
    tracks = {};
    animator->RestoreFields();
    animator->SetPlan(std::move(plan));
}

void MeshClipAnimator::CleanState() {
    tracks = {};
    animator->Rebind();
}

void MeshClipAnimator::Update() {
    constexpr float AlmostOver = 0.999f;
    for (int i = 0; i < TrackCount; ++i) {
        Track& track = tracks[static_cast<std::size_t>(i)];
        if (track.current.empty()) continue;
        const auto state = animator->Current(i);
        const bool isReplaced = track.hasClip && state.name != track.current; // by a transition of the animator
        // A looping clip ends here only by a transition. Others are also over once `played`
        // reaches the threshold, so 0.9995 is enough.
        if (!isReplaced && (track.loops || state.played < AlmostOver)) continue;
        // The track is emptied before the next clip is launched, and the name is kept for the
        // signal. Handlers therefore find the waiting clip already playing, and a SetTrack of
        // their own replaces it.
        const std::string finished = std::exchange(track.current, {});
        if (const auto next = std::exchange(track.next, {})) LaunchAnimation(AnimationMode::SetTrack, *next);
        OnAnimationFinished.Raise(i, finished);
    }
}

void MeshClipAnimator::AnimationEvent(const std::string& message) {
    const std::vector<std::string> parts = Base::Split(message, ",");
    const auto track = parts.size() == 3 ? Base::ParseNumber<int>(parts[0]) : std::nullopt;
    // The range is checked first, because IsPlaying() throws for a track that does not exist. A
    // text without exactly three parts is ignored.
    if (track && *track >= 0 && *track < TrackCount && IsPlaying(*track, parts[1]))
        OnAnimationEvent.Raise(*track, parts[1], parts[2]);
}

// --- SkeletonMeshAnimator

void SkeletonMeshAnimator::Describe(Base::Fields& f) { f("component", component, {.child = "."}); }

void SkeletonMeshAnimator::Created() {
    connections += component->EventRaised.Subscribe([this](const auto& entry, const std::string& event) {
        OnAnimationEvent.Raise(entry.track, entry.animation, event);
    });
    connections += component->AnimationCompleted.Subscribe([this](const auto& entry) {
        // Only the track of the latest launch can switch the skeleton off, and only if nothing
        // waits on it. Clips that end on other tracks leave it enabled.
        if (entry.track == lastTrack && !component->HasQueue(lastTrack)) component->SetEnabled(false);
        OnAnimationFinished.Raise(entry.track, entry.animation); // last, because a handler may launch the next clip
    });
}

// Enables the skeleton first, since it may have been switched off after its last clip.
// isRestartAvailable and controller have no effect here.
void SkeletonMeshAnimator::LaunchAnimation(AnimationMode mode, const MeshAnimation& animation) {
    component->SetEnabled(true);
    lastTrack = animation.trackId;
    if (mode == AnimationMode::SetNextTrack)
        component->Queue(animation.clipName, lastTrack);
    else
        component->Play(animation.clipName, lastTrack);
}

bool SkeletonMeshAnimator::IsPlaying(int trackId, std::string_view clipName) const {
    return HasStarted(trackId, clipName) || component->IsQueued(clipName, trackId);
}

// Clips that still wait in the queue don't count here, unlike in IsPlaying().
bool SkeletonMeshAnimator::HasStarted(int trackId, std::string_view clipName) const {
    const auto& current = component->Current(trackId);
    return current.animation == clipName && !current.isComplete;
}

bool SkeletonMeshAnimator::HasEvent(std::string_view eventName) const { return component->HasEvent(eventName); }

DeltaTime SkeletonMeshAnimator::Length(std::string_view clipName) const {
    // Asks Has() first, so that an unknown clip gives zero as the interface promises.
    return component->Has(clipName) ? DeltaTime::FromSeconds(component->Length(clipName)) : DeltaTime::Zero;
}

void SkeletonMeshAnimator::CleanState() { component->Reset(); }

} // namespace Puzzle::Match3
