#pragma once

#include "engine/content/Config.h"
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

/// A service that is a component: it stands on a new copy of this template, which survives the end of its scene and
/// goes with the service. None when the template has no such component.
template <class T>
ServiceObject ServiceOnCopyOf(const Engine::SceneObject& prefab) {
    auto copy = std::make_unique<Detail::SurvivingCopy>(prefab);
    T* const service = copy->object->Get<T>();
    return {service, MakeServiceObject(std::move(copy)).owner};
}

/// What lies at an address of the content: a component on a copy of its template, or a config itself.
template <class T>
ServiceObject ServiceAt(const std::string& address) {
    if constexpr (std::is_base_of_v<Engine::Config, T>) {
        auto config = std::make_unique<std::shared_ptr<T>>(std::dynamic_pointer_cast<T>(Detail::LoadConfig(address)));
        T* const service = config->get();
        return {service, MakeServiceObject(std::move(config)).owner};
    } else {
        const auto prefab = Detail::LoadTemplate(address);
        return prefab ? ServiceOnCopyOf<T>(*prefab) : ServiceObject();
    }
}

/// It is read when the service is first asked for:
/// `CreateEngineService<Diary>(services, "Diary").BindTo<IDiary>().AsSingleton();`
template <class T>
ServiceFluentDescriptor<T> CreateEngineService(ServiceContainer& services, std::string pathToResource) {
    return services.CreateService<T>([path = std::move(pathToResource)](ServiceScope&) { return ServiceAt<T>(path); });
}

} // namespace Modules::General
