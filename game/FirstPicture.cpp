#include "game/FirstPicture.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

using namespace Engine;

namespace {

struct Row {
    const char* sprite;
    Base::Vector2 position, size; // a size makes it sliced
    float scale;
    Base::Color color;
};

// In units of 100 pixels around the middle of the screen.
constexpr Row Rows[] = {
    {"Glow", {3.1f, 7.9f}, {}, 3.6f, {1, 0.95f, 0.7f, 0.6f}},
    {"Panel", {0, 5.2f}, {8.6f, 4.6f}, 1, Base::Color::White},
    {"Glow", {0, 5.4f}, {}, 2.3f, {1, 0.8f, 0.25f, 0.75f}},
    {"Star", {-2.1f, 5.2f}, {}, 0.85f, Base::Color::White},
    {"Star", {2.1f, 5.2f}, {}, 0.85f, Base::Color::White},
    {"Star", {0, 5.6f}, {}, 1.2f, Base::Color::White},
    {"ButtonGreen", {0, -9}, {5.4f, 1.68f}, 1, Base::Color::White},
    {"Coin", {-1.6f, -8.93f}, {}, 0.6f, Base::Color::White},
};

} // namespace

void ShowFirstPicture() {
    Scenes& scenes = App().scenes;
    Content& content = App().content;
    scenes.Create("Garden");
    scenes.Add("Camera").Add<Camera>().orthographicSize = 12.18f;
    auto& garden = scenes.Add("Garden").Add<SpriteRenderer>();
    garden.sprite = content.Load<Sprite>("backgrounds/Garden");
    int order = 0;
    for (const Row& row : Rows) {
        SceneObject& object = scenes.Add(row.sprite);
        object.SetLocalPosition(row.position);
        object.SetLocalScale(Base::Vector3::One * row.scale);
        auto& renderer = object.Add<SpriteRenderer>();
        renderer.sprite = content.Load<Sprite>(std::string("ui/") + row.sprite);
        renderer.color = row.color;
        renderer.SetOrder(++order);
        if (row.size.x > 0) {
            renderer.sliced = true;
            renderer.size = row.size;
        }
    }
}
