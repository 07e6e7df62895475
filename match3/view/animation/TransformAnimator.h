#pragma once

#include "base/Math.h"
#include "puzzle/values/Time.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Puzzle::Match3 {

/// Movement, rotation and scale of a part of a view, relative to its state at rest.
struct TransformPose {
    Base::Vector3 translate, rotate; // rotate in degrees about each axis
    Base::Vector3 scale = Base::Vector3::One;
};

/// Animation that gives a pose for each moment. Animations from templates and configs have no state, so any number of
/// views can share one.
class ITransformAnimation {
public:
    static constexpr DeltaTime Forever{0x7FFFFFFF};

    virtual ~ITransformAnimation() = default;

    virtual DeltaTime Duration() const = 0;
    /// Duration of the fade-out after the animation is cancelled.
    virtual DeltaTime ExitDuration() const { return DeltaTime::Zero; }
    virtual TransformPose GetTransform(Time time) = 0;
};

struct AnimationOptions {
    /// Moment of the animation at which it begins.
    Time startTime;
    float weight = 1;
    bool endless = false; // keeps the last pose until it is cancelled
};

/// Plays animations by name, on layers. The animations of one layer add up to one pose; the view applies it to the
/// layer's node.
class TransformAnimator {
public:
    using Animation = std::shared_ptr<ITransformAnimation>;

    /// Starts an animation. If the layer plays one with this name already, the new one replaces it and takes over its
    /// weight and `endless`.
    void AddAnimation(std::string_view name, int layer, Animation animation, AnimationOptions options = {});
    /// Fades the animation out.
    void CancelAnimation(std::string_view name, int layer);
    /// Removes all animations at once, without fading them out.
    void CancelAllAnimations();
    /// Returns false if the animation fades out already.
    bool IsPlayingAnimation(std::string_view name, int layer) const;

    void Update(DeltaTime dTime);
    /// Sets `pose` to the sum of the layer's animations. If nothing plays there, sets the pose at rest and returns
    /// false.
    bool TryGetTransform(TransformPose& pose, int layer) const;
    bool HasActiveLayers() const;
    std::vector<int> GetActiveLayers() const;

    /// Attach() shares all animations of another animator, also later ones. While attached, only the other animator's
    /// Update() advances them.
    void Attach(TransformAnimator& other);
    void Detach();
    /// Adds the animations that the other animator plays now. Both share them from then on: each Update() of either one
    /// advances them.
    void CopyFrom(const TransformAnimator& other);

private:
    struct Entry {
        std::string name;
        Animation animation;
        Time time, cancelTime;
        float weight;
        bool endless, isCancelled = false;

        bool IsOver() const;
        void AddTo(TransformPose& pose) const;
    };
    using Layers = std::vector<std::vector<std::shared_ptr<Entry>>>;

    Entry* Find(std::string_view name, int layer) const;

    std::shared_ptr<Layers> layers = std::make_shared<Layers>();
    bool isAttached = false;
};

} // namespace Puzzle::Match3
