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

/// What an object of a room does when it is touched.
class ClickReactionBase : public Engine::Component {
public:
    virtual void ClickReaction() = 0;
};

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

/// How things shake: curves over the share of the time.
class ShakeProfile final : public Engine::Config {
public:
    float ShakeTime = 0.4f, ShakeMultiplierX = 400, ShakeMultiplierY = 400;
    Base::Curve ShakeCurveX, ShakeCurveY, ZoomCurveX, ZoomCurveY;
    void Describe(Base::Fields& f) override;
};

/// One that takes its time. Another touch begins it anew.
class ClickReactionWithProfile : public ClickReactionBase {
public:
    void ClickReaction() override;
    void Describe(Base::Fields& f) override { FIELDS(f, profile); }

protected:
    virtual void Begin() {}
    virtual void Show(const ShakeProfile& profile, float share) = 0;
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
    void Show(const ShakeProfile& profile, float share) override;
    void End() override;

private:
    bool moveInProgress = false;
    Base::Vector3 startLocalPos;
};

/// Squeezes the object, and others that go along, about a point of its parent: they stand on a holder of their own
/// there, so that they can shake at the same time.
class ClickReactionScale final : public ClickReactionWithProfile {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Show(const ShakeProfile& profile, float share) override;
    void End() override;

private:
    Base::Vector3 pivot;
    std::vector<Engine::Ref<Engine::SceneObject>> additionalTransforms;
    Engine::Ref<Engine::SceneObject> holder;
};

} // namespace Dodi
