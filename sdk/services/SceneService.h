#pragma once

#include "engine/scene/SceneObject.h"
#include "sdk/services/ServiceContainer.h"

namespace Modules::General {

namespace Detail {
struct SurvivingCopy {
    explicit SurvivingCopy(const Engine::SceneObject& prefab);
    ~SurvivingCopy();
    Engine::Ref<Engine::SceneObject> object;
};
} // namespace Detail

/// A service that is a component: it stands on a new copy of this template, which survives the end of its scene and
/// goes with the service. None when the template has no such component.
template <class T>
ServiceObject ServiceOnCopyOf(const Engine::SceneObject& prefab) {
    auto copy = std::make_unique<Detail::SurvivingCopy>(prefab);
    T* const service = copy->object->Get<T>();
    return {service, MakeServiceObject(std::move(copy)).owner};
}

} // namespace Modules::General
