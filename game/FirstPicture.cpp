#include "game/FirstPicture.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "game/Levels.h"
#include "game/Ui.h"

using namespace Engine;

void ShowFirstPicture(Levels& levels) {
    Scenes& scenes = App().scenes;
    SceneObject& view = scenes.Add("View");
    SceneObject& garden = AddCanvas("Garden", &view.Add<Camera>(), {1125, 2436}, 1).Object();
    garden.SetParent(&view, Keep::World);
    AddPicture(garden, "backgrounds/Garden", {}, {1125, 2436});

    SceneObject& panel = AddPicture(garden, "ui/Panel", {0, 520}, {860, 460}).Object();
    AddPicture(panel, "ui/Glow", {0, 20}, {700, 700}).SetColor({1, 0.8f, 0.25f, 0.75f});
    for (const int place : {-1, 1, 0}) {
        const float size = place == 0 ? 270 : 190;
        AddPicture(panel, "ui/Star", {210.0f * float(place), place == 0 ? 40.0f : 0}, {size, size});
    }
    AddGreenButton(garden, App().languages.GetLocalizedText("Play"), {0, -900}, [&] {
        view.Destroy();
        levels.Play([&] { ShowFirstPicture(levels); });
    });
}
