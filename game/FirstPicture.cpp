/*
 * Builds the start screen in code: camera, canvas, garden, a panel with stars, and the Play
 * button. All of it hangs below one View object, so destroying that clears the screen before the
 * levels start. Levels gets a callback that builds everything anew, so it has to outlive the
 * screen.
 */
#include "game/FirstPicture.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "game/Levels.h"

using namespace Engine;

namespace {

Image& AddPicture(SceneObject& parent, const std::string& sprite, Base::Vector2 position, Base::Vector2 size) {
    Image& image = AddChild<Image>(parent, sprite, size);
    image.Rectangle().SetAnchoredPosition(position);
    image.SetSprite(App().content.Load<Sprite>(sprite));
    image.SetKind(Image::Kind::Sliced);
    // Pictures are decoration and must not catch touches meant for the button.
    image.takesTouches = false;
    return image;
}

void AddGreenButton(SceneObject& parent, const std::string& text, Base::Vector2 position,
                    std::function<void()> clicked) {
    Button& button = AddButton(parent, text, {540, 190}, std::move(clicked));
    auto& background = *button.Object().Get<Image>();
    background.SetSprite(App().content.Load<Sprite>("ui/ButtonGreen"));
    background.SetKind(Image::Kind::Sliced);
    background.Rectangle().SetAnchoredPosition(position);
    // Wider than the button, 900 against 540, so the label leaves touches to the button itself.
    Text& label = AddChild<Text>(button.Object(), "Text", {900, 200});
    label.Rectangle().SetAnchoredPosition({0, 10});
    label.SetText(text);
    label.SetFontSize(84);
    label.takesTouches = false;
    label.OwnMaterial().SetColor("_OutlineColor", {0.12f, 0.36f, 0.07f, 1});
    label.OwnMaterial().SetFloat("_OutlineWidth", 0.25f);
}

} // namespace

void ShowFirstPicture(Levels& levels) {
    Scenes& scenes = App().scenes;
    SceneObject& view = scenes.Add("View");
    SceneObject& garden = AddCanvas("Garden", &view.Add<Camera>(), {1125, 2436}, 1).Object();
    // Without this parent, view.Destroy() would not take the canvas along.
    garden.SetParent(&view, Keep::World);
    AddPicture(garden, "backgrounds/Garden", {}, {1125, 2436});

    SceneObject& panel = AddPicture(garden, "ui/Panel", {0, 520}, {860, 460}).Object();
    AddPicture(panel, "ui/Glow", {0, 20}, {700, 700}).SetColor({1, 0.8f, 0.25f, 0.75f});
    // The middle star is added after its neighbours because it overlaps them: half the sizes make
    // 135 + 95 = 230, but the centres are only 210 apart across.
    for (const int place : {-1, 1, 0}) {
        const float size = place == 0 ? 270 : 190;
        AddPicture(panel, "ui/Star", {210.0f * float(place), place == 0 ? 40.0f : 0}, {size, size});
    }
    AddGreenButton(garden, Engine::Translate("Play"), {0, -900}, [&] {
        view.Destroy();
        levels.Play([&] { ShowFirstPicture(levels); });
    });
}
