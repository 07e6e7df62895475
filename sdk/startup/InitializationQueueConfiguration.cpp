#include "sdk/startup/InitializationQueueConfiguration.h"

#include "base/Find.h"
#include "sdk/startup/PlatformInfo.h"

namespace Modules::General {

bool InitializationQueueConfiguration::ServiceBinding::IsForThisStore() const {
    const auto includes = [&](SupportedPlarforms store) {
        return (static_cast<int>(supportedPlarforms) & static_cast<int>(store)) != 0;
    };
    switch (PlatformInfo::AndroidTarget()) {
    case AndroidTarget::GooglePlay: return includes(SupportedPlarforms::Google);
    case AndroidTarget::Amazon: return includes(SupportedPlarforms::Amazon);
    case AndroidTarget::Huawei: return includes(SupportedPlarforms::Huawei);
    default: return false;
    }
}

void InitializationQueueConfiguration::ServiceBinding::Describe(Base::Fields& f) {
    FIELDS(f, serviceClass, servicePrefab, serviceAsset, supportedPlarforms);
}

InitializationQueueConfiguration::ServiceBinding*
InitializationQueueConfiguration::GetBinding(const std::string& serviceClass) {
    return Base::FindBy(serviceBindings, serviceClass, &ServiceBinding::serviceClass);
}

void InitializationQueueConfiguration::AddBinding(ServiceBinding binding) {
    if (auto* const existing = GetBinding(binding.serviceClass))
        *existing = std::move(binding);
    else if (!binding.serviceClass.empty())
        serviceBindings.push_back(std::move(binding));
}

void InitializationQueueConfiguration::RemoveBinding(const std::string& serviceClass) {
    if (const auto* const existing = GetBinding(serviceClass))
        serviceBindings.erase(serviceBindings.begin() + (existing - serviceBindings.data()));
}

void InitializationQueueConfiguration::Describe(Base::Fields& f) { FIELDS(f, serviceBindings); }

} // namespace Modules::General
