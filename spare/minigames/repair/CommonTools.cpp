/*
 * Destroys objects at a chosen moment or after their effects, stores and restores the poses of a
 * tree of objects, and starts movements along curves. The pose functions share GetChildren(),
 * whose order is the only link between a state and its object. The movements are components, added
 * to the moved object and started at once by a static function.
 */
#include "spare/minigames/repair/CommonTools.h"

#include "engine/drawing/Camera.h"
#include "minigames/repair/Dynamics.h"

#include <stdexcept>

namespace Minigames {

using Base::Vector3;

// Each event of the component passes its own moment, so with None nothing is ever destroyed. At
// the chosen moment the component also removes itself, even if there was no camera to destroy.
void AutodestroyableComponent::DestroyAt(AutodestroyAction moment) {
    if (moment != autodestroyAction) return;
    if (destroingComponent == DestroingComponent::SceneObject) Object().Destroy();
    if (destroingComponent == DestroingComponent::Camera)
        if (auto* camera = Object().Get<Engine::Camera>()) camera->Destroy();
    Destroy();
}

void FxDestroyer::Started() {
    // Without listeners nothing is subscribed, so the object stays.
    for (const auto& listener : listeners)
        connections += listener->OnParticleStopped.Subscribe([this] {
            if (++generalSystemsFinishCount == listeners.size()) Object().Destroy();
        });
}

// --- ObjectsTransformRestorer

namespace ObjectsTransformRestorer {

std::vector<Engine::SceneObject*> GetChildren(Engine::SceneObject& root, ObjectsType type, const Checker& checker) {
    std::vector<Engine::SceneObject*> found;
    if (type == ObjectsType::None) return found;
    for (const auto& child : root.Children()) {
        // An inactive object hides everything below it as well. One that only fails the type or
        // the checker is left out itself, but the search goes on below it.
        if (!child->IsActive()) continue;
        const bool fits = type == ObjectsType::Transform || child->Get<Screws::PhysicalPendulum>();
        if (fits && (!checker || checker(*child))) found.push_back(child.get());
        for (Engine::SceneObject* below : GetChildren(*child, type, checker)) found.push_back(below);
    }
    return found;
}

// Names are not stored. Restoring needs the same type and checker, and a tree with the same active
// objects in the same order.
TransformStates GetTransformStates(Engine::SceneObject& root, ObjectsType type, const Checker& checker) {
    TransformStates states;
    for (const Engine::SceneObject* child : GetChildren(root, type, checker))
        states.States.push_back({child->LocalPosition(), child->LocalScale(), child->LocalRotation()});
    return states;
}

void ApplyTransformStates(Engine::SceneObject& root, ObjectsType type, const TransformStates& states,
                          const Checker& checker) {
    const auto children = GetChildren(root, type, checker);
    // Checked before the first change, so that a throw leaves all poses as they were. Surplus
    // states are ignored: with 3 objects and 5 states, the last 2 are unused.
    if (children.size() > states.States.size())
        throw std::out_of_range("There are more objects below " + root.Name() + " than states");
    for (std::size_t i = 0; i < children.size(); ++i) {
        const TransformState& state = states.States[i];
        children[i]->SetLocalScale(state.LocalScale);
        children[i]->SetLocalRotation(state.LocalRotation);
        children[i]->SetLocalPosition(state.LocalPosition);
    }
}

} // namespace ObjectsTransformRestorer

// --- movements

void ObjectRotatorCurved::StartRotate(Engine::SceneObject& objToRot, Vector3 finalRot, Base::Curve curve,
                                      std::function<void()> onComplete) {
    objToRot.Add<ObjectRotatorCurved>().Begin(finalRot, std::move(curve), std::move(onComplete));
}

void ObjectShifterCurved::StartMove(Engine::SceneObject& objToMove, Vector3 finalPos, Base::Curve curve,
                                    std::function<void()> onFinished, std::function<void(Vector3)> onPosUpdated) {
    // isInWorld makes finalPos a place in the world, so it has to be set before Begin().
    auto& shifter = objToMove.Add<ObjectShifterCurved>();
    shifter.isInWorld = true;
    shifter.onFinished = std::move(onFinished);
    shifter.Begin(finalPos, std::move(curve), std::move(onPosUpdated));
}

} // namespace Minigames
