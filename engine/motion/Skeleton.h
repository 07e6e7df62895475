#pragma once

#include "engine/motion/Animations.h"

#include <array>
#include <deque>

namespace Engine {

/// Plays clips by name on its object and what is below. There are four tracks for clips that play at the same time;
/// later tracks override earlier ones. A clip raises EventRaised by the action "Event": {"time": 0.4, "action":
/// "Event", "text": "appeared"}.
class Skeleton final : public Animated {
public:
    struct Entry {
        std::string animation; // empty: nothing plays on the track
        int track = 0;
        bool loop = false;
        bool isComplete = false; // holds its last pose; never true for loops
    };

    float timeScale = 1;

    Base::Signal<const Entry&> AnimationStarted;
    /// Raised at the end of an animation, and of each loop.
    Base::Signal<const Entry&> AnimationCompleted;
    Base::Signal<const Entry&, const std::string& /*event*/> EventRaised;

    bool Has(std::string_view animation) const { return clips.find(animation) != clips.end(); }
    /// Length() and EventTime() return seconds, or -1 if there is no such animation, or no such event in it.
    float Length(std::string_view animation) const;
    float EventTime(std::string_view animation, std::string_view event) const;
    /// True if any of the animations has this event.
    bool HasEvent(std::string_view event) const;

    /// Plays an animation in place of what plays and is queued on the track. Its first pose shows at once. Unknown
    /// names are ignored.
    void Play(const std::string& animation, int track = 0, bool loop = false);
    /// Plays an animation after all that plays and is queued on the track: when the previous one ends, or, if `delay`
    /// is not 0, this many seconds after the start of the previous one.
    void Queue(const std::string& animation, int track = 0, bool loop = false, float delay = 0);
    const Entry& Current(int track = 0) const { return At(track).entry; }
    bool IsQueued(std::string_view animation, int track = 0) const;
    bool HasQueue(int track = 0) const { return !At(track).queue.empty(); }
    /// Stops the track and empties its queue. What it has moved stays as it is, or gets its original values with
    /// `reset`.
    void Clear(int track, bool reset = false);
    /// Stops all tracks, and gives everything its original values.
    void Reset();

    void Describe(Base::Fields& f) override;
    void Animate(float seconds) override;

protected:
    void Destroyed() override { bound.clear(); }

private:
    struct QueuedAnimation {
        std::string animation;
        bool loop;
        float delay;
    };
    struct Track {
        Entry entry;
        std::shared_ptr<BoundClip> clip;
        float time = 0, elapsed = 0; // seconds; `time` starts again with each loop, `elapsed` does not
        bool isFresh = false;        // the events at time 0 are still to be called
        int playCount = 0;           // grows with each start, so that a new one is noticed
        std::deque<QueuedAnimation> queue;
    };
    static constexpr int TrackCount = 4;

    const Track& At(int track) const { return tracks.at(static_cast<std::size_t>(track)); }
    Track& At(int track) { return tracks.at(static_cast<std::size_t>(track)); }
    const Clip* Find(std::string_view animation) const;
    void BindAll();
    void Start(const QueuedAnimation& next, Track& track);
    /// Returns true at the end of the animation or of a loop.
    bool Advance(Track& track, float seconds);
    void Raise(std::string event);

    std::map<std::string, std::shared_ptr<const Clip>, std::less<>> clips;
    std::map<std::string, std::shared_ptr<BoundClip>, std::less<>> bound;
    std::array<Track, TrackCount> tracks;
    const Entry* raisingEntry = nullptr; // entry whose events are being called, or null
};

} // namespace Engine
