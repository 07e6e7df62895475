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
} // namespace Engine

namespace Puzzle::Match3 {

/// A movement of a piece's own art: a state of its animator, on a track, which is a layer of it.
struct MeshAnimation {
    std::string clipName = "idle";
    std::uint8_t trackId = 0;
    /// Begins anew when it is launched while it plays.
    bool isRestartAvailable = false;
    /// Of which it is a part, if that is another one than the art has.
    std::shared_ptr<const Engine::AnimatorPlan> controller = nullptr;

    void Describe(Base::Fields& f);
};

enum class AnimationMode : std::uint8_t {
    SetTrack,     // now
    SetNextTrack, // after what plays on the track
};

/// Lets views play the movements of their art by name, one a track and one more that waits for it.
class MeshClipAnimator final : public Engine::Component {
public:
    static constexpr int TrackCount = 4;

    mutable Base::Signal<int /*track*/, const std::string& /*clip*/> OnAnimationFinished;
    /// A clip calls the action "AnimationEvent" with a text like "0,damage,end". Events of clips that no longer play
    /// are dropped.
    mutable Base::Signal<int /*track*/, const std::string& /*clip*/, std::string_view /*event*/> OnAnimationEvent;

    void LaunchAnimation(AnimationMode mode, const MeshAnimation& animation);
    /// Looping clips play until another one takes their place.
    bool IsPlaying(int trackId, std::string_view clipName) const;
    /// The same, and it has been seen already.
    bool HasStarted(int trackId, std::string_view clipName) const;
    /// Whether any of the art's clips tells of it.
    bool HasEvent(std::string_view eventName) const;
    /// How long it takes once; none for a clip that the art does not have.
    DeltaTime Length(std::string_view clipName) const;
    /// Back to the art's first states.
    void CleanState();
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

} // namespace Puzzle::Match3
