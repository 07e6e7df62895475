/*
 * Gives the shared RaceScreens the regatta's window names, icons and texts, and opens the
 * information window itself. Texts are built from the config and the player's place at the time of
 * the call.
 */
#include "features/regatta/RegattaScreens.h"

#include "base/Text.h"
#include "engine/text/Languages.h"
#include "features/common/CupStartWindow.h"
#include "features/regatta/Regatta.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

// Used both for the shared setup and in ShowInfoWindow, so that both mean the same window.
static constexpr const char* InfoName = "RegattaInfoWindow";

RegattaScreens::RegattaScreens(MainManager& game, RegattaFeatureController& regatta, EventButton& button,
                               const RegattaFeatureConfig& config)
    : RaceScreens(game, regatta, button, config.Data.BriefingConfig,
                  {.startWindow = "RegattaStartWindow",
                   .raceScreen = "RegattaRaceScreen",
                   .endWindow = "RegattaEndWindow",
                   .infoWindow = InfoName,
                   .icon = "features/regatta/Regatta",
                   .stepIcon = "features/regatta/Boat",
                   .rewardsWindow = "RegattaRewardWindow",
                   .texts = "regatta",
                   .logPrefix = "Regatta] ",
                   .emptyIdMessage = "[Regatta] Id is empty",
                   .completed = "regatta.common.completed"}),
      config(config) {}

int RegattaScreens::LowestLevel() const { return config.UnlockTriggerData.Match3LevelIndex; }

// A previousPlace of 0 means that there is no earlier result. Place 2 gives the "again" text with
// the number 2, while 0 gives the first text with the goal, which is 10 by default.
std::string RegattaScreens::StartText(int previousPlace) const {
    const std::string term = previousPlace > 0 ? "regatta.start.again" : "regatta.start";
    return Base::Format(Engine::Translate(term), previousPlace > 0 ? previousPlace : config.Data.Match3LevelsGoal);
}

// Only three texts are used, so place 5 gets the one for place 3.
std::string RegattaScreens::PlaceText(int place) const {
    return Engine::Translate("regatta.place" + std::to_string(std::clamp(place, 1, 3)));
}

void RegattaScreens::ShowInfoWindow(std::function<void()>) {
    game.ui.Popups->Show<CupStartWindow>(InfoName, [this](auto* window) {
        // The window may be missing when the callback runs; then nothing is filled in.
        if (!window) return;
        window->Show(TimeText(), 0, config.Data.PrizePlaces, StartText(0));
        ShowRacers(*window);
        infoClick = window->PlayPressed.Subscribe([this] { game.ui.Popups->Hide(); });
    });
}

} // namespace Dodi
