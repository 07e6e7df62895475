#pragma once

#include "engine/motion/Animations.h"

#include <array>
#include <deque>

namespace Engine {

/// Moves what is below its object by clips with names. A clip plays on a track; later tracks move on top of the earlier
/// ones. On its way it may say that something has happened: {"time": 0.4, "action": "Event", "text": "appeared"}.
class Skeleton final : public Animated {
public:
    struct Entry {
        std::string animation; // empty: the track is free
        int track = 0;
        bool loop = false;
        bool isComplete = false; // holds its last moment; looping ones never are
    };

    float timeScale = 1;

    Base::Signal<const Entry&> AnimationStarted;
    /// At the end of each loop.
    Base::Signal<const Entry&> AnimationCompleted;
    Base::Signal<const Entry&, const std::string& /*event*/> EventRaised;

    bool Has(std::string_view animation) const { return clips.find(animation) != clips.end(); }
    /// In seconds; -1 when there is no such animation, or no such event in it.
    float Length(std::string_view animation) const;
    float EventTime(std::string_view animation, std::string_view event) const;
    /// Whether any of the animations has it.
    bool HasEvent(std::string_view event) const;

    /// In place of what plays on the track, and of what waits there. Its first moment shows at once.
    void Play(const std::string& animation, int track = 0, bool loop = false);
    /// Behind all that plays and waits on the track: when the one before it ends, or so many seconds after that began.
    void Queue(const std::string& animation, int track = 0, bool loop = false, float delay = 0);
    const Entry& Current(int track = 0) const { return At(track).entry; }
    bool IsQueued(std::string_view animation, int track = 0) const;
    bool HasQueue(int track = 0) const { return !At(track).next.empty(); }
    /// Whatever the track has moved stays as it is, or goes back to how it was in the beginning.
    void Clear(int track, bool reset = false);
    /// Nothing plays, and everything is as it was in the beginning.
    void Reset();

    void Describe(Base::Fields& f) override;
    void Animate(float seconds) override;

protected:
    void Destroyed() override { bound.clear(); }

private:
    struct Next {
        std::string animation;
        bool loop;
        float delay;
    };
    struct Track {
        Entry entry;
        std::shared_ptr<BoundClip> clip;
        float time = 0, played = 0; // the first one begins anew with each loop
        bool isFresh = false;       // events of its first moment are still to come
        int play = 0;               // counts, so that each play is another one
        std::deque<Next> next;
    };
    static constexpr int TrackCount = 4;

    const Track& At(int track) const { return tracks.at(static_cast<std::size_t>(track)); }
    Track& At(int track) { return tracks.at(static_cast<std::size_t>(track)); }
    const Clip* Find(std::string_view animation) const;
    void BindAll();
    void Start(const Next& next, Track& track);
    /// Answers whether it has come to an end.
    bool Move(Track& track, float seconds);
    void Raise(std::string event);

    std::map<std::string, std::shared_ptr<const Clip>, std::less<>> clips;
    std::map<std::string, std::shared_ptr<BoundClip>, std::less<>> bound;
    std::array<Track, TrackCount> tracks;
    const Entry* speaking = nullptr; // whose events are being called
};

} // namespace Engine
