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

/// A movement of a piece's own art, on a track: later tracks move on top of the earlier ones.
struct MeshAnimation {
    std::string clipName = "idle";
    std::uint8_t trackId = 0;
    /// Begins anew when it is launched while it plays.
    bool isRestartAvailable = false;
    /// Of which it is a part, if that is another one than the art has.
    std::shared_ptr<const Engine::AnimatorPlan> controller = nullptr;
    /// In milliseconds, for what follows it; 0: as long as the art takes.
    int duration = 0;

    void Describe(Base::Fields& f);
};

enum class AnimationMode : std::uint8_t {
    SetTrack,     // now
    SetNextTrack, // after what plays on the track
};

/// Lets views play the movements of their art by name, whatever that is made of.
class IMeshAnimator : public Engine::Component {
public:
    mutable Base::Signal<int /*track*/, const std::string& /*clip*/> OnAnimationFinished;
    /// A clip tells of it on its way.
    mutable Base::Signal<int /*track*/, const std::string& /*clip*/, std::string_view /*event*/> OnAnimationEvent;

    virtual void LaunchAnimation(AnimationMode mode, const MeshAnimation& animation) = 0;
    /// Looping clips play until another one takes their place.
    virtual bool IsPlaying(int trackId, std::string_view clipName) const = 0;
    /// The same, and it has been seen already.
    virtual bool HasStarted(int trackId, std::string_view clipName) const = 0;
    /// Whether any of the art's clips tells of it.
    virtual bool HasEvent(std::string_view eventName) const = 0;
    /// How long it takes once; none for a clip that the art does not have.
    virtual DeltaTime Length(std::string_view clipName) const = 0;
    /// Until what follows it may begin.
    DeltaTime DurationOf(const MeshAnimation& animation) const {
        return animation.duration > 0 ? DeltaTime(animation.duration) : Length(animation.clipName);
    }
    /// Back to how the art was at first.
    virtual void CleanState() = 0;
};

/// For art that an animator moves: each clip is a state of it, each track a layer. One clip plays on a track, and one
/// more waits for it. A clip calls the action "AnimationEvent" with a text like "0,damage,end"; events of clips that no
/// longer play are dropped.
class MeshClipAnimator final : public IMeshAnimator {
public:
    static constexpr int TrackCount = 4;

    void LaunchAnimation(AnimationMode mode, const MeshAnimation& animation) override;
    bool IsPlaying(int trackId, std::string_view clipName) const override;
    bool HasStarted(int trackId, std::string_view clipName) const override;
    bool HasEvent(std::string_view eventName) const override;
    DeltaTime Length(std::string_view clipName) const override;
    void CleanState() override;
    /// Exchanges all its movements. What plays ends.
    void SetPlan(std::shared_ptr<const Engine::AnimatorPlan> plan);

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    struct Track {
        std::string current; // empty: none
        std::optional<MeshAnimation> next;
        bool ends = false, isOn = false; // the second one: the art has this clip
    };

    void AnimationEvent(const std::string& message);

    Engine::Ref<Engine::Animator> animator;
    std::array<Track, TrackCount> tracks;
};

/// For art that a skeleton moves. Any number of clips can wait on a track, and they count as playing, too. When the
/// last one has ended the art rests until the next.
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
    int lastTrack = 0; // on which a clip was launched
};

} // namespace Puzzle::Match3
