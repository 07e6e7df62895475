/*
 * Adapts the shared race windows to the regatta through its own texts, lowest level and
 * information window.
 */
#pragma once

#include "features/races/RaceScreens.h"

namespace Dodi {

class RegattaFeatureConfig;
class RegattaFeatureController;

/// Windows and button of the regatta.
class RegattaScreens final : public RaceScreens {
public:
    RegattaScreens(MainManager& game, RegattaFeatureController& regatta, EventButton& button,
                   const RegattaFeatureConfig& config);

private:
    std::string StartText(int previousPlace) const override;
    std::string PlaceText(int place) const override;
    int LowestLevel() const override;
    void ShowInfoWindow(std::function<void()> done) override;

    // Held by reference, so it must outlive the screens.
    const RegattaFeatureConfig& config;
    // Play button of the information window, subscribed again each time it is shown.
    Base::Connection infoClick;
};

} // namespace Dodi
