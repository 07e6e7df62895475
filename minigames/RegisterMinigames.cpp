#include "minigames/RegisterMinigames.h"

#include "engine/content/Content.h"
#include "minigames/framework/ui/SettingsPlate.h"
#include "minigames/framework/ui/UITutorialWidget.h"
#include "minigames/pottery/MinigameController.h"
#include "minigames/pottery/tournament/LikesTournamentMainScreen.h"
#include "minigames/repair/Cord.h"
#include "minigames/repair/GlueCream.h"
#include "minigames/repair/MinigameGameplay.h"
#include "minigames/repair/Skin.h"
#include "minigames/repair/Solid.h"

namespace QuonMinigames {

void RegisterMinigames(Engine::Content& content) {
    content.components.Add<Minigame, MainPanel, SettingsPlate, HidingPart, ButtonGroup, ContentButton,
                           UIBackgroundListener, UITutorialWidget>();
    content.components.Add<Potter::Pot, PotterPvP::LikesTournamentMainScreen, PotterPvP::SculptingScreen>();
    content.components.Add("PotteryController", Engine::ClassOf<Potter::MinigameController>());
    content.configs.Add<Potter::MinigameConfig>("PotteryMinigame");
    content.configs.Add<Potter::MinigameEnvironment>("PotteryEnvironment");

    using namespace Minigames::Screws;
    content.components.Add<Solid, Skin, Cord, Pendulum, GlueCream, GlueTail, InsertObject, Instrument, RepairObject,
                           RepairObjectPlane, CameraShaker, ProgressPoint, ProgressPoints>();
    content.components.Add("RepairController", Engine::ClassOf<MinigameGameplay>());
    content.configs.Add<Minigames::Screws::MinigameConfig>("RepairMinigame");
    content.configs.Add<Task>("RepairTask");
}

} // namespace QuonMinigames
