#include "minigames/RegisterMinigames.h"

#include "engine/content/Content.h"
#include "minigames/framework/ui/UITutorialWidget.h"
#include "minigames/painting/PaintingController.h"
#include "minigames/pottery/MinigameController.h"
#include "minigames/pottery/tournament/LikesTournamentMainScreen.h"

namespace QuonMinigames {

void RegisterMinigames(Engine::Content& content) {
    content.components
        .Add<Minigame, MainPanel, HidingPart, ButtonGroup, ContentButton, UIBackgroundListener, UITutorialWidget>();
    content.components.Add<Potter::Pot, PotterPvP::LikesTournamentMainScreen, PotterPvP::SculptingScreen>();
    content.components.Add("PotteryController", Engine::ClassOf<Potter::MinigameController>());
    content.components.Add<PaintingMinigames::Canvas, PaintingMinigames::CanvasAsset,
                           PaintingMinigames::AutographAnimation, PaintingMinigames::CameraController>();
    content.components.Add("PaintingController", Engine::ClassOf<PaintingMinigames::MinigameController>());
    content.configs.Add<PaintingMinigames::PaintingConfig>("PaintingMinigame");
    content.configs.Add<PaintingMinigames::PaintingEnvironment>("PaintingEnvironment");
    content.configs.Add<Potter::MinigameConfig>("PotteryMinigame");
    content.configs.Add<Potter::MinigameEnvironment>("PotteryEnvironment");
}

} // namespace QuonMinigames
