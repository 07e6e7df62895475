#include "game/FirstPicture.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/input/EventDispatcher.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

using namespace Engine;
using Base::Vector2;

namespace {

Image& AddImage(SceneObject& parent, const char* address, Vector2 position, Vector2 size) {
    Image& image = AddChild<Image>(parent, address, size);
    image.Rectangle().SetAnchoredPosition(position);
    image.SetSprite(App().content.Load<Sprite>(address));
    image.SetKind(Image::Kind::Sliced);
    return image;
}

void AddText(SceneObject& parent, const std::string& text, float size, Vector2 position, Base::Color outline) {
    Text& label = AddChild<Text>(parent, "Text", {900, 200});
    label.Rectangle().SetAnchoredPosition(position);
    label.SetText(text);
    label.SetFontSize(size);
    label.takesTouches = false;
    label.OwnMaterial().SetColor("_OutlineColor", outline);
    label.OwnMaterial().SetFloat("_OutlineWidth", 0.25f);
}

} // namespace

void ShowFirstPicture() {
    Scenes& scenes = App().scenes;
    scenes.Create("Garden");
    scenes.Add("EventSystem").Add<EventDispatcher>();
    Camera& camera = scenes.Add("Camera").Add<Camera>();
    SceneObject& garden = AddCanvas("Garden", &camera, {1125, 2436}, 1).Object();
    AddImage(garden, "backgrounds/Garden", {}, {1125, 2436});

    SceneObject& panel = AddImage(garden, "ui/Panel", {0, 520}, {860, 460}).Object();
    AddImage(panel, "ui/Glow", {0, 20}, {700, 700}).SetColor({1, 0.8f, 0.25f, 0.75f});
    std::vector<Ref<SceneObject>> stars;
    for (const int place : {-1, 1, 0}) {
        const float size = place == 0 ? 270 : 190;
        stars.push_back(
            &AddImage(panel, "ui/Star", {210.0f * float(place), place == 0 ? 40.0f : 0}, {size, size}).Object());
    }

    const std::string* play = App().languages.Find("Play");
    Button& button = AddButton(garden, "Play", {540, 190}, [stars] {
        for (const auto& star : stars) {
            App().tweens.CompleteAll(*star);
            PunchScale(*star, Base::Vector3(0.25f, 0.25f), 0.6f, 5).SetTag(*star);
        }
    });
    auto& background = *button.Object().Get<Image>();
    background.SetSprite(App().content.Load<Sprite>("ui/ButtonGreen"));
    background.SetKind(Image::Kind::Sliced);
    background.Rectangle().SetAnchoredPosition({0, -900});
    AddText(button.Object(), play ? *play : "Play", 84, {0, 10}, {0.12f, 0.36f, 0.07f, 1});
}
