#pragma once

#include "base/Find.h"
#include "sdk/singletons/AssetSingleton.h"

#include <algorithm>

namespace Modules::General {

/// Which records of A/B tests the game needs, for tools that ask a server for them.
class RequiredAbDataStorage final : public AssetSingleton<RequiredAbDataStorage> {
public:
    template <class T>
    void AddTestData() {
        if (const std::string name(Base::FullTypeName<T>()); !Base::Contains(requiredAbDataClasses, name))
            requiredAbDataClasses.push_back(name);
    }
    template <class T>
    void RemoveTestData() {
        std::erase(requiredAbDataClasses, Base::FullTypeName<T>());
    }
    /// By their whole names.
    const std::vector<std::string>& GetAllTestDataTypes() const { return requiredAbDataClasses; }

    void Describe(Base::Fields& f) override { FIELDS(f, requiredAbDataClasses); }

private:
    std::vector<std::string> requiredAbDataClasses;
};

} // namespace Modules::General
