#pragma once

#include "base/EnumNames.h"
#include "base/Text.h"
#include "sdk/singletons/AssetSingleton.h"

namespace Dodi {

enum class EnvironmentType : std::int32_t { Dev, Prod, Stage };
ENUM_NAMES(EnvironmentType, Dev, Prod, Stage);

/// Servers that a build uses, and its tools for developers. A build for players always uses `Prod`, and has no such
/// tools, whatever its content says.
class EnvironmentSettings : public Modules::General::AssetSingleton<EnvironmentSettings> {
public:
    EnvironmentType environmentType = EnvironmentType::Dev;
    bool isDebuggerConsoleEnabled = true; // the log can be read on the screen
    bool isCheatPanelEnabled = true;      // cheats in levels, and a clock that developers can change

    void Describe(Base::Fields& f) override;
};

class Environment {
public:
    static const EnvironmentSettings& Settings();
    static bool IsProd() { return Settings().environmentType == EnvironmentType::Prod; }
    /// Returns the name of a folder on servers, such as "PROD".
    static std::string GetEnvironmentTypePathPart(EnvironmentType type) { return Base::Upper(Base::NameOf(type)); }
};

} // namespace Dodi
