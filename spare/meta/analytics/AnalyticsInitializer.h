#pragma once

#include "app/network/InternetManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/time/Ask.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "spare/meta/analytics/AnalyticsKeys.h"

namespace Dodi {

/// Reports the start of the game to all analytics services, after checking the internet connection. The game reports it
/// at once instead, to the services that its config names.
class AnalyticsInitializer final {
public:
    AnalyticsInitializer(Modules::General::AnalyticsManager& analyticsManager, InternetManager& internetManager)
        : analyticsManager(analyticsManager), internetManager(internetManager) {}

    Engine::Routine InitializeRoutine() const {
        const auto isOnline = co_await Engine::Ask<bool>([this](auto done) { internetManager.ForceUpdate(done); });
        using namespace AnalyticsKeys;
        analyticsManager.SendEvent(EventNames::GameStart,
                                   {{Parameters::InternetConnection, Base::ToText(isOnline.value_or(false))},
                                    {Parameters::SoundEnabled, Base::ToText(!Engine::App().device.mediaMuted)}});
    }

private:
    Modules::General::AnalyticsManager& analyticsManager;
    InternetManager& internetManager;
};

} // namespace Dodi
