#pragma once

#include "engine/scene/Component.h"
#include "puzzle/values/Time.h"

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {
class Animator;
struct AnimatorPlan;
class Skeleton;
} // namespace Engine

namespace Puzzle::Match3 {

/// Clip of a piece's art, and the track on which it plays. Tracks with a higher number override lower ones.
struct MeshAnimation {
    std::string clipName = "idle";
    std::uint8_t trackId = 0;
    /// Restarts the clip if it is launched while it plays.
    bool isRestartAvailable = false;
    /// Replaces the clips of the art, if this clip is part of another set.
    std::shared_ptr<const Engine::AnimatorPlan> controller = nullptr;
    /// Milliseconds before what follows may begin; 0: the length of the clip.
    int duration = 0;

    void Describe(Base::Fields& f);
};

enum class AnimationMode : std::uint8_t {
    SetTrack,     // at once
    SetNextTrack, // after the current clip of the track
};

/// Plays clips of a piece's art by name, whether it is animated by an animator or a skeleton.
class IMeshAnimator : public Engine::Component {
public:
    mutable Base::Signal<int /*track*/, const std::string& /*clip*/> OnAnimationFinished;
    /// Raised by an event within a clip.
    mutable Base::Signal<int /*track*/, const std::string& /*clip*/, std::string_view /*event*/> OnAnimationEvent;

    virtual void LaunchAnimation(AnimationMode mode, const MeshAnimation& animation) = 0;
    /// Looping clips count as playing until another clip replaces them.
    virtual bool IsPlaying(int trackId, std::string_view clipName) const = 0;
    /// Like IsPlaying(), but false while the clip still waits for its first frame.
    virtual bool HasStarted(int trackId, std::string_view clipName) const = 0;
    /// Returns true if any clip of the art has this event.
    virtual bool HasEvent(std::string_view eventName) const = 0;
    /// Returns the length of one repetition; zero if the art has no such clip.
    virtual DeltaTime Length(std::string_view clipName) const = 0;
    /// Returns the time before what follows the animation may begin.
    DeltaTime DurationOf(const MeshAnimation& animation) const {
        return animation.duration > 0 ? DeltaTime(animation.duration) : Length(animation.clipName);
    }
    /// Ends all clips and restores the initial state of the art.
    virtual void CleanState() = 0;
};

/// Plays art with an Engine::Animator: each clip is a state, each track a layer. A track has one playing and at most
/// one waiting clip. Clips raise events by the action "AnimationEvent" with a text such as "0,damage,end" (track, clip,
/// event). Events of clips that no longer play are ignored.
class MeshClipAnimator final : public IMeshAnimator {
public:
    static constexpr int TrackCount = 4;

    void LaunchAnimation(AnimationMode mode, const MeshAnimation& animation) override;
    bool IsPlaying(int trackId, std::string_view clipName) const override;
    bool HasStarted(int trackId, std::string_view clipName) const override;
    bool HasEvent(std::string_view eventName) const override;
    DeltaTime Length(std::string_view clipName) const override;
    void CleanState() override;
    /// Replaces all states of the animator, and ends all clips.
    void SetPlan(std::shared_ptr<const Engine::AnimatorPlan> plan);

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    struct Track {
        std::string current; // empty: nothing plays
        std::optional<MeshAnimation> next;
        bool loops = false, hasClip = false; // whether `current` loops, and whether the art has such a clip
    };

    void AnimationEvent(const std::string& message);

    Engine::Ref<Engine::Animator> animator;
    std::array<Track, TrackCount> tracks;
};

/// Plays art with an Engine::Skeleton. Any number of clips can wait on a track, and IsPlaying() is true for them, too.
/// The skeleton is disabled when the last clip has ended.
class SkeletonMeshAnimator final : public IMeshAnimator {
public:
    void LaunchAnimation(AnimationMode mode, const MeshAnimation& animation) override;
    bool IsPlaying(int trackId, std::string_view clipName) const override;
    bool HasStarted(int trackId, std::string_view clipName) const override;
    bool HasEvent(std::string_view eventName) const override;
    DeltaTime Length(std::string_view clipName) const override;
    void CleanState() override;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Skeleton> component;
    int lastTrack = 0; // track of the last launched clip
};

} // namespace Puzzle::Match3
