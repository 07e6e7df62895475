/*
 * Chooses the settings of the environment: a debug build takes the instance from its content, any
 * other build gets fixed ones.
 */
#include "app/configs/Environment.h"

#include "sdk/log/BuildInfo.h"

namespace Dodi {

void EnvironmentSettings::Describe(Base::Fields& f) {
    FIELDS(f, environmentType, isDebuggerConsoleEnabled, isCheatPanelEnabled);
}

const EnvironmentSettings& Environment::Settings() {
    if (Modules::General::BuildInfo::IsDebugBuild) return EnvironmentSettings::Instance();
    // Built on the first call and then shared, so the returned reference stays valid.
    static const EnvironmentSettings playerSettings = [] {
        EnvironmentSettings settings;
        settings.environmentType = EnvironmentType::Prod;
        settings.isDebuggerConsoleEnabled = settings.isCheatPanelEnabled = false;
        return settings;
    }();
    return playerSettings;
}

} // namespace Dodi
