#pragma once

#include "sdk/services/SceneService.h"
#include "spare/sdk/services/ServiceProvider.h"

#include <memory>
#include <string>
#include <utility>

namespace Modules::General {

/// Registers a service whose object is an asset of the content: a config, or a component on a template.
template <class T>
class EngineFluentDescriptor : public ServiceFluentDescriptor<T> {
public:
    using Resource = std::shared_ptr<ServiceResource<T>>;

    EngineFluentDescriptor(ServiceProvider& services, std::string pathToResource)
        : ServiceFluentDescriptor<T>(services, nullptr), source(std::make_shared<Source>(std::move(pathToResource))) {
        this->descriptor.make = [source = source](ServiceScope&) { return source->Make(); };
    }

    /// Uses `reference` instead of loading the asset from the path.
    EngineFluentDescriptor& SetReferenceToResource(Resource reference) {
        source->reference = std::move(reference);
        return *this;
    }
    /// Keeps the loaded asset for services that are made later. By default each of them loads it again.
    EngineFluentDescriptor& SetKeepReferenceToResource(bool isKept) {
        source->isKept = isKept;
        return *this;
    }
    /// With true (the default) each service is a copy of the asset, with false it is the asset itself.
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

/// Registers a service whose asset is loaded when the service is first requested:
/// `CreateEngineService<Diary>(services, "Diary").BindTo<IDiary>().AsSingleton();`
template <class T>
EngineFluentDescriptor<T> CreateEngineService(ServiceProvider& services, std::string pathToResource) {
    return {services, std::move(pathToResource)};
}

} // namespace Modules::General
