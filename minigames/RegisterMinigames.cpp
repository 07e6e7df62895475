#include "minigames/RegisterMinigames.h"

#include "engine/content/Content.h"
#include "minigames/bouquet/MinigameController.h"
#include "minigames/framework/ui/UITutorialWidget.h"
#include "minigames/pottery/MinigameController.h"
#include "minigames/pottery/tournament/LikesTournamentMainScreen.h"
#include "minigames/sculpting/MinigameController.h"

namespace QuonMinigames {

void RegisterMinigames(Engine::Content& content) {
    content.components
        .Add<Minigame, MainPanel, HidingPart, ButtonGroup, ContentButton, UIBackgroundListener, UITutorialWidget>();
    content.components.Add<Potter::Pot, PotterPvP::LikesTournamentMainScreen, PotterPvP::SculptingScreen>();
    content.components.Add("PotteryController", Engine::ClassOf<Potter::MinigameController>());
    content.configs.Add<Potter::MinigameConfig>("PotteryMinigame");
    content.configs.Add<Potter::MinigameEnvironment>("PotteryEnvironment");

    content.components
        .Add<DigIt::FigureView, DigIt::StoneController, DigIt::MainSculptureObject, DigIt::PolishingMachine>();
    content.components.Add("SculptingController", Engine::ClassOf<DigIt::MinigameController>());
    content.configs.Add<DigIt::Figure>("Figure");
    content.configs.Add<DigIt::MinigameConfig>("SculptingMinigame");
    content.configs.Add<DigIt::MinigameEnvironment>("SculptingEnvironment");

    content.components.Add<Florist::FlowerAsset, Florist::BouquetAsset>();
    content.components.Add("BouquetController", Engine::ClassOf<Florist::MinigameController>());
    content.configs.Add<Florist::FlowerDesign>("FlowerDesign");
    content.configs.Add<Florist::MinigameConfig>("BouquetMinigame");
    content.configs.Add<Florist::MinigameEnvironment>("BouquetEnvironment");
}

} // namespace QuonMinigames
