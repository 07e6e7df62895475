#pragma once

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/SceneObject.h"
#include "sdk/services/ServiceContainer.h"

namespace Modules::General {

namespace Detail {
/// None, and a line in the log, when the content has no such template.
std::shared_ptr<Engine::SceneObject> LoadTemplate(const std::string& address);
std::shared_ptr<Engine::Config> LoadConfig(const std::string& address);

struct SurvivingCopy {
    explicit SurvivingCopy(const Engine::SceneObject& prefab);
    ~SurvivingCopy();
    Engine::Ref<Engine::SceneObject> object;
};
} // namespace Detail

/// What a service that designers have made is made of: a config, or a template with the component.
template <class T>
using ServiceResource = std::conditional_t<std::is_base_of_v<Engine::Config, T>, Engine::Config, Engine::SceneObject>;

template <class T>
std::shared_ptr<ServiceResource<T>> LoadServiceResource(const std::string& address) {
    if constexpr (std::is_base_of_v<Engine::Config, T>)
        return Detail::LoadConfig(address);
    else
        return Detail::LoadTemplate(address);
}

/// The config, or the component of the template: that which all have who load it. None when it has no such component.
template <class T>
ServiceObject ServiceOf(std::shared_ptr<ServiceResource<T>> resource) {
    T* service = nullptr;
    if constexpr (std::is_base_of_v<Engine::Config, T>)
        service = dynamic_cast<T*>(resource.get());
    else if (resource)
        service = resource->template Get<T>();
    return {service, MakeServiceObject(std::make_unique<decltype(resource)>(std::move(resource))).owner};
}

/// The service has a copy of its own, which it may change. That of a component survives the end of its scene, and goes
/// with the service.
template <class T>
ServiceObject ServiceOnCopyOf(const ServiceResource<T>& resource) {
    if constexpr (std::is_base_of_v<Engine::Config, T>) {
        const auto* const config = dynamic_cast<const T*>(&resource);
        return config ? MakeServiceObject(Engine::App().content.CopyOf(*config)) : ServiceObject();
    } else {
        auto copy = std::make_unique<Detail::SurvivingCopy>(resource);
        T* const service = copy->object->template Get<T>();
        return {service, MakeServiceObject(std::move(copy)).owner};
    }
}

} // namespace Modules::General
