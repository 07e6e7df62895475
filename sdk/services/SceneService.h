#pragma once

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/SceneObject.h"
#include "sdk/services/ServiceContainer.h"

namespace Modules::General {

namespace Detail {
/// Both return null, and log an error, if the file is missing.
std::shared_ptr<Engine::SceneObject> LoadTemplate(const std::string& address);
std::shared_ptr<Engine::Config> LoadConfig(const std::string& address);

/// Copy of a template that survives changes of the scene. Destroyed together with this object.
struct SurvivingCopy {
    explicit SurvivingCopy(const Engine::SceneObject& prefab);
    ~SurvivingCopy();
    Engine::Ref<Engine::SceneObject> object;
};
} // namespace Detail

/// Type of file from which designers can create a service: a config, or a template that has the component.
template <class T>
using ServiceResource = std::conditional_t<std::is_base_of_v<Engine::Config, T>, Engine::Config, Engine::SceneObject>;

template <class T>
std::shared_ptr<ServiceResource<T>> LoadServiceResource(const std::string& address) {
    if constexpr (std::is_base_of_v<Engine::Config, T>)
        return Detail::LoadConfig(address);
    else
        return Detail::LoadTemplate(address);
}

/// Returns the shared instance: the loaded config itself, or the component of the loaded template. Null if the template
/// has no such component.
template <class T>
ServiceObject ServiceOf(std::shared_ptr<ServiceResource<T>> resource) {
    T* service = nullptr;
    if constexpr (std::is_base_of_v<Engine::Config, T>)
        service = dynamic_cast<T*>(resource.get());
    else if (resource)
        service = resource->template Get<T>();
    // The service belongs to the resource, so the owner keeps a shared_ptr to that.
    auto sharedResource = std::make_unique<std::shared_ptr<ServiceResource<T>>>(std::move(resource));
    return {service, MakeServiceObject(std::move(sharedResource)).owner};
}

/// Creates a copy of the resource for the service, which may change it. The copy of a template survives changes of the
/// scene, and is destroyed with the service.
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
