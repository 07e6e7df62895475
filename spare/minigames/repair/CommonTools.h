#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "engine/scene/SceneObject.h"
#include "spare/minigames/framework/CurvedMotions.h"
#include "spare/sdk/effects/TemplateHelpers.h"

// Small components for templates, and movements that end by themselves.
namespace Minigames {

/// Destroys its object, or only the camera on it, at the chosen moment.
class AutodestroyableComponent final : public Engine::Component {
public:
    enum class AutodestroyAction : std::uint8_t { None, OnAwake, OnStart, OnUpdate, OnLateUpdate };
    friend ENUM_NAMES(AutodestroyAction, None, OnAwake, OnStart, OnUpdate, OnLateUpdate);
    enum class DestroingComponent : std::uint8_t { None, SceneObject, Camera };
    friend ENUM_NAMES(DestroingComponent, None, SceneObject, Camera);

    AutodestroyAction autodestroyAction = AutodestroyAction::OnAwake;
    DestroingComponent destroingComponent = DestroingComponent::SceneObject;

    void Describe(Base::Fields& f) override { FIELDS(f, autodestroyAction, destroingComponent); }

protected:
    void Created() override { DestroyAt(AutodestroyAction::OnAwake); }
    void Started() override { DestroyAt(AutodestroyAction::OnStart); }
    void Update() override { DestroyAt(AutodestroyAction::OnUpdate); }
    void LateUpdate() override { DestroyAt(AutodestroyAction::OnLateUpdate); }

private:
    void DestroyAt(AutodestroyAction moment);
};

// Stores the poses of all objects below another one, and restores them. For templates in which objects are knocked
// over; no present craft has any.
namespace ObjectsTransformRestorer {

/// Transform: all objects. PhysicsBody: only those that swing.
enum class ObjectsType : std::uint8_t { None, Transform, PhysicsBody };
ENUM_NAMES(ObjectsType, None, Transform, PhysicsBody);

struct TransformState {
    Base::Vector3 LocalPosition, LocalScale = Base::Vector3::One;
    Base::Quaternion LocalRotation;
    void Describe(Base::Fields& f) { FIELDS(f, LocalPosition, LocalRotation, LocalScale); }
};
struct TransformStates {
    std::vector<TransformState> States;
    void Describe(Base::Fields& f) { FIELDS(f, States); }
};
/// Returns false for objects that should be left out.
using Checker = std::function<bool(const Engine::SceneObject&)>;

/// Returns the active objects, each before those below it.
std::vector<Engine::SceneObject*> GetChildren(Engine::SceneObject& root, ObjectsType type, const Checker& checker = {});
TransformStates GetTransformStates(Engine::SceneObject& root, ObjectsType type, const Checker& checker = {});
/// Throws if there are more objects than states.
void ApplyTransformStates(Engine::SceneObject& root, ObjectsType type, const TransformStates& states,
                          const Checker& checker = {});

} // namespace ObjectsTransformRestorer

class ObjectsTransformRestorerComponent final : public Engine::Component {
public:
    ObjectsTransformRestorer::ObjectsType objectsType = ObjectsTransformRestorer::ObjectsType::Transform;

    /// These do nothing. Use GetTransformStates() and ApplyTransformStates() instead.
    void SaveState() {}
    void RestoreState() {}

    void Describe(Base::Fields& f) override { FIELDS(f, objectsType); }
};

/// Destroys its object when the particles of all listeners have ended.
class FxDestroyer final : public Engine::Component {
public:
    std::vector<Engine::Ref<Dodi::ParticleCallbackListener>> listeners;

    void Describe(Base::Fields& f) override { FIELDS(f, listeners); }

protected:
    void Started() override;

private:
    std::size_t generalSystemsFinishCount = 0;
};

/// Component that is updated by an OrderedBehavioursController. Its owner must call Init().
class OrderedBehaviour : public Engine::Component {
public:
    virtual void Init() {}
    virtual void OrderedFixedUpdate() {}
    virtual void OrderedUpdate() {}
    virtual void OrderedLateUpdate() {}
};

/// Updates its components in the order of the list.
class OrderedBehavioursController final : public Engine::Component {
public:
    std::vector<Engine::Ref<OrderedBehaviour>> orderedBehaviours;

    void Describe(Base::Fields& f) override { FIELDS(f, orderedBehaviours); }

protected:
    void FixedUpdate() override { ForEach(&OrderedBehaviour::OrderedFixedUpdate); }
    void Update() override { ForEach(&OrderedBehaviour::OrderedUpdate); }
    void LateUpdate() override { ForEach(&OrderedBehaviour::OrderedLateUpdate); }

private:
    void ForEach(void (OrderedBehaviour::*step)()) const {
        for (const auto& behaviour : orderedBehaviours)
            if (behaviour) (behaviour.Get()->*step)();
    }
};

/// Rotates its object like the base class, but always takes the whole duration of the curve, however small the rotation
/// is.
class ObjectRotatorCurved final : public QuonMinigames::ObjectRotatorCurved {
public:
    static void StartRotate(Engine::SceneObject& objToRot, Base::Vector3 finalRot, Base::Curve curve,
                            std::function<void()> onComplete = {});
};

/// Moves its object like the base class, but in the world instead of relative to its parent.
class ObjectShifterCurved final : public QuonMinigames::ObjectShifterCurved {
public:
    static void StartMove(Engine::SceneObject& objToMove, Base::Vector3 finalPos, Base::Curve curve,
                          std::function<void()> onFinished = {}, std::function<void(Base::Vector3)> onPosUpdated = {});
};

} // namespace Minigames
