#pragma once

#include "base/Curve.h"
#include "engine/content/Config.h"
#include "engine/input/PointerEvent.h"
#include "engine/scene/Component.h"
#include "engine/sound/Haptics.h"
#include "engine/time/OwnRoutine.h"

#include <string>
#include <vector>

namespace Dodi {

/// Base of the reactions of a room object to a touch.
class ClickReactionBase : public Engine::Component {
public:
    virtual void ClickReaction() = 0;
};

/// Reactions that are played together; RoomObject::PlayReaction() finds them by their key.
struct ClickReactionConfig {
    std::string Key;
    std::vector<Engine::Ref<ClickReactionBase>> Reactions;
    void Describe(Base::Fields& f) { FIELDS(f, Key, Reactions); }
};

class ClickReactionHaptic final : public ClickReactionBase {
public:
    void ClickReaction() override;
    void Describe(Base::Fields& f) override { FIELDS(f, hapticType); }

private:
    Engine::Haptic hapticType = Engine::Haptic::Medium;
};

/// Config of a reaction that lasts `ShakeTime` seconds. Meanwhile its curves are read from time 0 to time 1. Shake
/// curves move the object by their value times the multiplier, zoom curves scale it.
class ShakeProfile final : public Engine::Config {
public:
    float ShakeTime = 0.4f, ShakeMultiplierX = 400, ShakeMultiplierY = 400;
    Base::Curve ShakeCurveX, ShakeCurveY, ZoomCurveX, ZoomCurveY;
    void Describe(Base::Fields& f) override;
};

/// Base of reactions that are animated by a ShakeProfile. Another touch restarts the animation.
class ClickReactionWithProfile : public ClickReactionBase {
public:
    void ClickReaction() override;
    void Describe(Base::Fields& f) override { FIELDS(f, profile); }

protected:
    virtual void Begin() {}
    virtual void Apply(const ShakeProfile& profile, float progress) = 0;
    virtual void End() = 0;

private:
    Engine::Routine Run();

    std::shared_ptr<ShakeProfile> profile;
    Engine::OwnRoutine running;
};

/// Shakes the object about the place where it rests.
class ClickReactionMove final : public ClickReactionWithProfile {
protected:
    void Begin() override;
    void Apply(const ShakeProfile& profile, float progress) override;
    void End() override;

private:
    bool moveInProgress = false;
    Base::Vector3 startLocalPos;
};

/// Scales the object and `additionalTransforms` around `pivot`, a point of the object's parent. All of them are moved
/// below a holder object at that point, so that a ClickReactionMove can run at the same time.
class ClickReactionScale final : public ClickReactionWithProfile {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Apply(const ShakeProfile& profile, float progress) override;
    void End() override;

private:
    Base::Vector3 pivot;
    std::vector<Engine::Ref<Engine::SceneObject>> additionalTransforms;
    Engine::Ref<Engine::SceneObject> holder;
};

} // namespace Dodi
