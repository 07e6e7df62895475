#pragma once

#include "engine/content/Config.h"

#include <vector>

namespace Modules::General {

/// The names of the records that the A/B test service has to ask for.
class RequiredAbDataStorage : public Engine::Config {
public:
    std::vector<std::string> requiredAbDataClasses;
    void Describe(Base::Fields& f) override { f("requiredAbDataClasses", requiredAbDataClasses); }
};

} // namespace Modules::General
