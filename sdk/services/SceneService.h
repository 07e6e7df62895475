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

/// A service that is a component: it stands on a new copy of this template, which survives the end of its scene and
/// goes with the service. None when the template has no such component.
template <class T>
ServiceObject ServiceOnCopyOf(const Engine::SceneObject& prefab) {
    auto copy = std::make_unique<Detail::SurvivingCopy>(prefab);
    T* const service = copy->object->Get<T>();
    return {service, MakeServiceObject(std::move(copy)).owner};
}

/// What lies at an address of the content, a config or a component of a template: that which all have who load it.
template <class T>
ServiceObject ServiceAt(const std::string& address) {
    const auto keep = [](auto asset, T* service) {
        return ServiceObject{service, MakeServiceObject(std::make_unique<decltype(asset)>(std::move(asset))).owner};
    };
    if constexpr (std::is_base_of_v<Engine::Config, T>) {
        auto config = std::dynamic_pointer_cast<T>(Detail::LoadConfig(address));
        T* const service = config.get();
        return keep(std::move(config), service);
    } else {
        auto prefab = Detail::LoadTemplate(address);
        T* const service = prefab ? prefab->template Get<T>() : nullptr;
        return keep(std::move(prefab), service);
    }
}

/// The same as the service's own, which it may change.
template <class T>
ServiceObject ServiceOnCopyAt(const std::string& address) {
    if constexpr (std::is_base_of_v<Engine::Config, T>) {
        const auto config = std::dynamic_pointer_cast<T>(Detail::LoadConfig(address));
        return config ? MakeServiceObject(Engine::App().content.CopyOf(*config)) : ServiceObject();
    } else {
        const auto prefab = Detail::LoadTemplate(address);
        return prefab ? ServiceOnCopyOf<T>(*prefab) : ServiceObject();
    }
}

/// A service that designers have made.
template <class T>
class EngineFluentDescriptor : public ServiceFluentDescriptor<T> {
public:
    EngineFluentDescriptor(ServiceContainer& services, std::string pathToResource)
        : ServiceFluentDescriptor<T>(services, nullptr), path(std::move(pathToResource)) {
        SetInstantiateOnDemand(true);
    }

    /// Each service that is made is a copy, unless this says false.
    EngineFluentDescriptor& SetInstantiateOnDemand(bool isCopied) {
        this->descriptor.make = [path = path, isCopied](ServiceScope&) {
            return isCopied ? ServiceOnCopyAt<T>(path) : ServiceAt<T>(path);
        };
        return *this;
    }

private:
    const std::string path;
};

/// It is read when the service is first asked for:
/// `CreateEngineService<Diary>(services, "Diary").BindTo<IDiary>().AsSingleton();`
template <class T>
EngineFluentDescriptor<T> CreateEngineService(ServiceContainer& services, std::string pathToResource) {
    return {services, std::move(pathToResource)};
}

} // namespace Modules::General
