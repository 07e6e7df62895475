#include "minigames/RegisterMinigames.h"

#include "engine/content/Content.h"
#include "minigames/framework/ui/UITutorialWidget.h"
#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames {

void RegisterMinigames(Engine::Content& content) {
    content.components
        .Add<Minigame, MainPanel, HidingPart, ButtonGroup, ContentButton, UIBackgroundListener, UITutorialWidget>();
    content.components.Add<Potter::Pot>();
    content.components.Add("PotteryController", Engine::ClassOf<Potter::MinigameController>());
    content.configs.Add<Potter::MinigameConfig>("PotteryMinigame");
    content.configs.Add<Potter::MinigameEnvironment>("PotteryEnvironment");
}

} // namespace QuonMinigames
