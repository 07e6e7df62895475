#pragma once

#include "base/EnumNames.h"
#include "base/Text.h"
#include "sdk/singletons/AssetSingleton.h"

namespace Dodi {

enum class EnvironmentType : std::int32_t { Dev, Prod, Stage };
ENUM_NAMES(EnvironmentType, Dev, Prod, Stage);

/// Which servers a build talks to, and what developers find in it. A build for players is always `Prod`, and has
/// nothing for developers, whatever its content says.
class EnvironmentSettings : public Modules::General::AssetSingleton<EnvironmentSettings> {
public:
    EnvironmentType environmentType = EnvironmentType::Dev;
    bool isDebuggerConsoleEnabled = true; // the log can be read on the screen
    bool isCheatPanelEnabled = true;      // cheats in levels, and a clock that can be turned

    void Describe(Base::Fields& f) override;
};

class Environment {
public:
    static const EnvironmentSettings& Settings();
    static bool IsProd() { return Settings().environmentType == EnvironmentType::Prod; }
    /// How folders on servers are called: "PROD".
    static std::string GetEnvironmentTypePathPart(EnvironmentType type) { return Base::Upper(Base::NameOf(type)); }
};

} // namespace Dodi
