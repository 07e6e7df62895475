#include "sdk/startup/InitializationQueueConfiguration.h"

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

void InitializationQueueConfiguration::Describe(Base::Fields& f) { FIELDS(f, serviceBindings); }

} // namespace Modules::General
