#pragma once

#include "base/Math.h"
#include "puzzle/values/Time.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Puzzle::Match3 {

/// How far a part of a view is moved, turned and stretched away from its place.
struct TransformPose {
    Base::Vector3 translate, rotate; // rotate in degrees about each axis
    Base::Vector3 scale = Base::Vector3::One;
};

/// A pose for each moment. Those from the designer keep no state, so any number of views can play one at the same time.
class ITransformAnimation {
public:
    static constexpr DeltaTime Forever{0x7FFFFFFF};

    virtual ~ITransformAnimation() = default;

    virtual DeltaTime Duration() const = 0;
    /// How long it takes to fade out when it is cancelled.
    virtual DeltaTime ExitDuration() const { return DeltaTime::Zero; }
    virtual TransformPose GetTransform(Time time) = 0;
};

struct AnimationOptions {
    Time startTime;
    float weight = 1;
    bool endless = false;
};

/// Plays animations by name, on layers: what plays on one layer adds up to one pose. A view has a node for each layer.
class TransformAnimator {
public:
    using Animation = std::shared_ptr<ITransformAnimation>;

    /// One that plays under this name already starts again, as the new animation; of the options only the start time
    /// counts then.
    void AddAnimation(std::string_view name, int layer, Animation animation, AnimationOptions options = {});
    /// Lets it fade out.
    void CancelAnimation(std::string_view name, int layer);
    void CancelAllAnimations();
    /// What fades out is not playing.
    bool IsPlayingAnimation(std::string_view name, int layer) const;

    void Update(DeltaTime dTime);
    /// False when nothing plays on the layer.
    bool TryGetTransform(TransformPose& pose, int layer) const;
    bool HasActiveLayers() const;
    std::vector<int> GetActiveLayers() const;

    /// Shows what another one plays, which is also the one to move it on.
    void Attach(TransformAnimator& other);
    void Detach();
    /// Plays what the other one plays at the moment as well. Both then move it on.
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
