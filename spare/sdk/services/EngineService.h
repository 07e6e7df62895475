#pragma once

#include "sdk/services/SceneService.h"
#include "spare/sdk/services/ServiceProvider.h"

#include <memory>
#include <string>
#include <utility>

namespace Modules::General {

/// A service that designers have made.
template <class T>
class EngineFluentDescriptor : public ServiceFluentDescriptor<T> {
public:
    using Resource = std::shared_ptr<ServiceResource<T>>;

    EngineFluentDescriptor(ServiceProvider& services, std::string pathToResource)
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
EngineFluentDescriptor<T> CreateEngineService(ServiceProvider& services, std::string pathToResource) {
    return {services, std::move(pathToResource)};
}

} // namespace Modules::General
