#include "engine/motion/Skeleton.h"

#include "base/Text.h"
#include "engine/scene/SceneObject.h"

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
        for (const ClipEvent& own : clip->events)
            if (Base::EqualIgnoringCase(own.text, event)) return own.time;
    return -1;
}

bool Skeleton::HasEvent(std::string_view event) const {
    for (auto& [animation, clip] : clips)
        if (EventTime(animation, event) >= 0) return true;
    return false;
}

void Skeleton::BindAll() {
    // All at once, while everything is still where the designer put it.
    if (bound.empty())
        for (auto& [name, clip] : clips)
            if (clip) bound.emplace(name, std::make_shared<BoundClip>(clip, Object()));
}

void Skeleton::Play(const std::string& animation, int track, bool loop) {
    BindAll();
    const auto clip = bound.find(animation);
    if (clip == bound.end()) return;
    Track& playing = At(track);
    if (playing.clip && playing.clip != clip->second) playing.clip->Restore();
    playing = {{animation, track, loop}, clip->second, 0, true, playing.play + 1};
    playing.clip->Show(0);
    AnimationStarted.Raise(Entry(playing.entry));
}

void Skeleton::Clear(int track, bool reset) {
    Track& playing = At(track);
    const auto clip = playing.clip;
    playing = {.play = playing.play + 1};
    if (reset && clip) clip->Restore();
}

void Skeleton::Reset() {
    for (int track = TrackCount; track-- > 0;) Clear(track, true); // later ones move on top of the earlier ones
}

void Skeleton::Animate(float seconds) {
    for (Track& track : tracks) {
        if (!track.clip || track.entry.isComplete) continue;
        const auto clip = track.clip; // whoever hears of it may play something else
        const Entry entry = track.entry;
        const int play = track.play;
        const float length = clip->GetClip().length;
        const float from = std::exchange(track.isFresh, false) ? -1 : track.time;
        const float to = track.time + seconds * timeScale;
        const bool isAtEnd = to >= length;
        clip->Show(std::min(to, length));
        track.time = isAtEnd && length > 0 ? std::fmod(to, length) : to;
        track.isFresh = isAtEnd;
        track.entry.isComplete = isAtEnd && !entry.loop;

        speaking = &entry;
        clip->CallEvents(from, std::min(to, length));
        speaking = nullptr;
        if (isAtEnd && track.play == play) AnimationCompleted.Raise(entry);
    }
}

void Skeleton::Raise(std::string event) {
    if (speaking) EventRaised.Raise(*speaking, event);
}

} // namespace Engine
