#pragma once

#include "base/Find.h"
#include "sdk/singletons/AssetSingleton.h"

namespace Modules::General {

/// List of the A/B test records that the game needs, for tools that request them from a server.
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
    /// Returns full class names, with namespaces.
    const std::vector<std::string>& GetAllTestDataTypes() const { return requiredAbDataClasses; }

    void Describe(Base::Fields& f) override { FIELDS(f, requiredAbDataClasses); }

private:
    std::vector<std::string> requiredAbDataClasses;
};

} // namespace Modules::General
