/*
 * Plays named clips on four tracks, each with a queue, and reports starts, ends and events through
 * signals. Play() and Queue() hand a clip to Start(), which shows its first pose; Animate() then
 * moves the tracks in order through Advance() and starts what is queued once it is due. Listeners
 * may play or clear a track while it is being advanced, so Start() and Clear() raise its
 * playCount, which Animate() and Advance() compare before they go on.
 */
#include "engine/motion/Skeleton.h"

#include "base/Text.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace Engine {

void Skeleton::Describe(Base::Fields& f) {
    f("clips", clips)("timeScale", timeScale).Action<&Skeleton::Raise>("Event", this);
}

const Clip* Skeleton::Find(std::string_view animation) const {
    const auto found = clips.find(animation);
    return found == clips.end() ? nullptr : found->second.get();
}

float Skeleton::Length(std::string_view animation) const {
    const Clip* clip = Find(animation);
    return clip ? clip->length : -1;
}

float Skeleton::EventTime(std::string_view animation, std::string_view event) const {
    if (const Clip* clip = Find(animation))
        for (const ClipEvent& clipEvent : clip->events)
            if (Base::EqualIgnoringCase(clipEvent.text, event)) return clipEvent.time;
    return -1;
}

bool Skeleton::HasEvent(std::string_view event) const {
    for (auto& [animation, clip] : clips)
        if (EventTime(animation, event) >= 0) return true;
    return false;
}

void Skeleton::BindAll() {
    // Binds all clips at once, since each of them notes the present values of its fields as the original ones.
    if (bound.empty())
        for (auto& [name, clip] : clips)
            if (clip) bound.emplace(name, std::make_shared<BoundClip>(clip, Object()));
}

void Skeleton::Play(const std::string& animation, int track, bool loop) {
    if (!Has(animation)) return;
    At(track).queue.clear();
    Start({animation, loop, 0}, At(track));
}

void Skeleton::Queue(const std::string& animation, int track, bool loop, float delay) {
    if (!Has(animation)) return;
    Track& playing = At(track);
    // A completed clip still makes the next one wait for its delay: with a delay of 3, queued 2
    // seconds after the start, it begins one second later.
    const bool isOver = !playing.clip || (playing.entry.isComplete && playing.elapsed >= delay);
    if (playing.queue.empty() && isOver) return Start({animation, loop, delay}, playing);
    playing.queue.push_back({animation, loop, delay});
}

bool Skeleton::IsQueued(std::string_view animation, int track) const {
    return std::ranges::find(At(track).queue, animation, &QueuedAnimation::animation) != At(track).queue.end();
}

void Skeleton::Start(const QueuedAnimation& next, Track& track) {
    BindAll();
    const auto clip = bound.find(next.animation);
    if (clip == bound.end()) return;
    // Another clip may not touch the same fields, so the old one gives them back first. The same
    // clip simply starts over.
    if (track.clip && track.clip != clip->second) track.clip->Restore();
    track.entry = {next.animation, static_cast<int>(&track - tracks.data()), next.loop};
    track.clip = clip->second;
    track.time = track.elapsed = 0;
    track.isFresh = true;
    ++track.playCount;
    track.clip->ApplyFields(0);
    AnimationStarted.Raise(Entry(track.entry));
}

void Skeleton::Clear(int track, bool reset) {
    Track& playing = At(track);
    const auto clip = playing.clip;
    // All but the count returns to its default, the queue included. `clip` above keeps the bound
    // clip alive for Restore().
    playing = {.playCount = playing.playCount + 1};
    if (reset && clip) clip->Restore();
}

void Skeleton::Reset() {
    // Backwards, since later tracks override earlier ones.
    for (int track = TrackCount; track-- > 0;) Clear(track, true);
}

void Skeleton::Animate(float seconds) {
    for (Track& track : tracks) {
        track.elapsed += seconds * timeScale;
        const int playCount = track.playCount;
        const bool isAtEnd = track.clip && !track.entry.isComplete && Advance(track, seconds * timeScale);
        if (track.playCount != playCount || track.queue.empty()) continue;
        const float delay = track.queue.front().delay;
        // Without a delay, the next animation waits for the frame in which a clip or a loop ends,
        // so it also takes over from a looping one.
        if (delay > 0 ? track.elapsed < delay : !isAtEnd) continue;
        // Taken out before Start(), whose listeners may change the queue.
        const QueuedAnimation next = std::move(track.queue.front());
        track.queue.pop_front();
        Start(next, track);
    }
}

bool Skeleton::Advance(Track& track, float seconds) {
    const auto clip = track.clip; // a callback may play another animation
    const Entry entry = track.entry;
    const int playCount = track.playCount;
    const float length = clip->GetClip().length;
    // Example for a loop of length 1, at 0.9 with a step of 0.3: pose and events stop at 1, and
    // `time` becomes 0.2. The next call then begins at -1 instead of 0.2, so that the events up to
    // 0.2 are not left out.
    const float from = std::exchange(track.isFresh, false) ? -1 : track.time;
    const float to = track.time + seconds;
    const bool isAtEnd = to >= length;
    clip->ApplyFields(std::min(to, length));
    track.time = isAtEnd && length > 0 ? std::fmod(to, length) : to;
    track.isFresh = isAtEnd;
    track.entry.isComplete = isAtEnd && (!entry.loop || length <= 0); // a clip without length never loops

    raisingEntry = &entry;
    clip->CallEvents(from, std::min(to, length));
    raisingEntry = nullptr;
    if (isAtEnd && track.playCount == playCount) AnimationCompleted.Raise(entry);
    return isAtEnd;
}

void Skeleton::Raise(std::string event) {
    if (raisingEntry) EventRaised.Raise(*raisingEntry, event);
}

} // namespace Engine
