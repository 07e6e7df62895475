#pragma once

#include "base/EnumNames.h"
#include "engine/content/Config.h"

#include <vector>

namespace Modules::General {

/// Stores, as flags that can be combined.
enum class SupportedPlarforms { None = 0, iOS = 1, Google = 2, Huawei = 4, Amazon = 8, WebGl = 16, All = 31 };
ENUM_NAMES(SupportedPlarforms, None, iOS, Google, Huawei, Amazon, WebGl, All);

/// List of the services that the application starts. Their order is defined by their classes (see InitQueueService),
/// not by this list.
class InitializationQueueConfiguration : public Engine::Config {
public:
    struct ServiceBinding {
        std::string serviceClass;
        /// Template or config from which the service is created (see ServiceResource). If both are empty, the service
        /// is a new object.
        std::string servicePrefab, serviceAsset;
        SupportedPlarforms supportedPlarforms = SupportedPlarforms::All;

        bool IsForThisStore() const;
        void Describe(Base::Fields& f);
    };

    std::vector<ServiceBinding> serviceBindings;

    // For tools that edit the list:

    /// Returns null if the class is not in the list.
    ServiceBinding* GetBinding(const std::string& serviceClass);
    /// Adds a binding, or replaces the one of the same class.
    void AddBinding(ServiceBinding binding);
    /// Removes the binding that GetBinding() returns.
    void RemoveBinding(const std::string& serviceClass);

    void Describe(Base::Fields& f) override;
};

} // namespace Modules::General
