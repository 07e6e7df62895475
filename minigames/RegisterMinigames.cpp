#include "minigames/RegisterMinigames.h"

#include "engine/content/Content.h"
#include "minigames/framework/ui/UITutorialWidget.h"
#include "minigames/pottery/MinigameController.h"
#include "minigames/pottery/tournament/LikesTournamentMainScreen.h"

namespace QuonMinigames {

void RegisterMinigames(Engine::Content& content) {
    content.components
        .Add<Minigame, MainPanel, HidingPart, ButtonGroup, ContentButton, UIBackgroundListener, UITutorialWidget>();
    content.components.Add<Potter::Pot, PotterPvP::LikesTournamentMainScreen, PotterPvP::SculptingScreen>();
    content.components.Add("PotteryController", Engine::ClassOf<Potter::MinigameController>());
    content.configs.Add<Potter::MinigameConfig>("PotteryMinigame");
    content.configs.Add<Potter::MinigameEnvironment>("PotteryEnvironment");
}

} // namespace QuonMinigames
