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

/// A service that designers have made.
template <class T>
class EngineFluentDescriptor : public ServiceFluentDescriptor<T> {
public:
    using Resource = std::shared_ptr<ServiceResource<T>>;

    EngineFluentDescriptor(ServiceContainer& services, std::string pathToResource)
        : ServiceFluentDescriptor<T>(services, nullptr), source(std::make_shared<Source>(std::move(pathToResource))) {
        this->descriptor.make = [source = source](ServiceScope&) { return source->Make(); };
    }

    /// In place of what lies there.
    EngineFluentDescriptor& SetReferenceToResource(Resource reference) {
        source->reference = std::move(reference);
        return *this;
    }
    /// It is read for the first service only, and stays for the next ones.
    EngineFluentDescriptor& SetKeepReferenceToResource(bool isKept) {
        source->isKept = isKept;
        return *this;
    }
    /// Each service that is made is a copy, unless this says false.
    EngineFluentDescriptor& SetInstantiateOnDemand(bool isCopied) {
        source->isCopied = isCopied;
        return *this;
    }

private:
    struct Source {
        explicit Source(std::string path) : path(std::move(path)) {}
        ServiceObject Make() {
            const Resource resource = reference ? reference : LoadServiceResource<T>(path);
            if (isKept) reference = resource;
            if (!resource) return {};
            return isCopied ? ServiceOnCopyOf<T>(*resource) : ServiceOf<T>(resource);
        }
        const std::string path;
        Resource reference;
        bool isKept = false, isCopied = true;
    };
    const std::shared_ptr<Source> source;
};

/// It is read when the service is first asked for:
/// `CreateEngineService<Diary>(services, "Diary").BindTo<IDiary>().AsSingleton();`
template <class T>
EngineFluentDescriptor<T> CreateEngineService(ServiceContainer& services, std::string pathToResource) {
    return {services, std::move(pathToResource)};
}

} // namespace Modules::General
