#pragma once

#include "base/EnumNames.h"
#include "engine/content/Config.h"

#include <vector>

namespace Modules::General {

/// Stores; settings combine them.
enum class SupportedPlarforms { None = 0, iOS = 1, Google = 2, Huawei = 4, Amazon = 8, WebGl = 16, All = 31 };
ENUM_NAMES(SupportedPlarforms, None, iOS, Google, Huawei, Amazon, WebGl, All);

/// Which services the application starts, and where they come from. Their order is their own.
class InitializationQueueConfiguration : public Engine::Config {
public:
    struct ServiceBinding {
        std::string serviceClass;
        /// The service is a component on a copy of this template, or this config, or else a new object.
        std::string servicePrefab, serviceAsset;
        SupportedPlarforms supportedPlarforms = SupportedPlarforms::All;

        bool IsForThisStore() const;
        void Describe(Base::Fields& f);
    };

    std::vector<ServiceBinding> serviceBindings;

    // For tools that write one.

    /// None when the class is not listed.
    ServiceBinding* GetBinding(const std::string& serviceClass);
    /// In place of what is said of the class already.
    void AddBinding(ServiceBinding binding);
    /// The one that GetBinding finds.
    void RemoveBinding(const std::string& serviceClass);

    void Describe(Base::Fields& f) override;
};

} // namespace Modules::General
