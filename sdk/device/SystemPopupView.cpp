#include "sdk/device/SystemPopupView.h"

#include "engine/app/Application.h"
#include "engine/input/EventDispatcher.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "sdk/device/SystemPopupService.h"

#include <limits>

namespace Modules::General {

using Base::Vector2;
using Engine::SceneObject;

namespace {

constexpr Base::Color Ink{0.13f, 0.14f, 0.18f}, Blue{0.1f, 0.4f, 0.9f}, Shade{0, 0, 0, 0.6f};
constexpr float Width = 900, Margin = 60, ButtonHeight = 130;

SceneObject& AddScreen(std::string name) {
    Engine::Canvas& canvas = Engine::AddCanvas(std::move(name), nullptr, {1125, 2436});
    canvas.SetOrder(std::numeric_limits<std::int16_t>::max());
    Engine::App().scenes.MakeSurvive(canvas.Object());
    return canvas.Object();
}

Engine::Text& AddPlainText(SceneObject& parent, const std::string& content, float size, bool isBold) {
    Engine::Text& text = Engine::AddText(parent, content, size);
    Engine::TextStyle style = text.Style();
    style.bold = isBold;
    style.tags = false;
    text.SetStyle(std::move(style));
    return text;
}

/// Below what stands there already.
void AddLines(SceneObject& panel, const std::string& content, float size, bool isBold, float& height) {
    if (content.empty()) return;
    Engine::Text& text = AddPlainText(panel, content, size, isBold);
    text.SetColor(Ink);
    const Vector2 room(Width - 2 * Margin, text.PreferredSize(Width - 2 * Margin).y);
    text.Rectangle().SetPivot({0.5f, 1});
    text.Rectangle().Place({0.5f, 1}, {0, -height}, room);
    height += room.y + Margin / 2;
}

} // namespace

SceneObject& DrawSystemPopup(SystemPopupService& service, const SystemPopup& popup) {
    SceneObject& screen = AddScreen("SystemPopup");
    if (!Engine::App().scenes.Find<Engine::EventDispatcher>()) screen.Add<Engine::EventDispatcher>();

    auto& shade = Engine::AddChild<Engine::Image>(screen, "Shade", {});
    shade.Rectangle().Stretch();
    shade.SetColor(Shade);
    if (popup.isCancelable)
        shade.Object().Add<Engine::Button>().Clicked.Subscribe([&service] { service.Close(); }).Release();

    SceneObject& panel = Engine::AddChild<Engine::Image>(screen, "Panel", {}).Object();
    float height = Margin;
    AddLines(panel, popup.title, 54, true, height);
    AddLines(panel, popup.message, 42, false, height);

    const std::size_t count = popup.buttons.size();
    const float width = popup.isVerticalLayout ? Width : Width / static_cast<float>(count);
    for (std::size_t i = 0; i < count; ++i) {
        const std::string& title = popup.buttons[i].title;
        SceneObject& button = Engine::AddButton(panel, title, {}, [&service, i] { service.Press(i); }).Object();
        const float left = popup.isVerticalLayout ? 0 : width * static_cast<float>(i);
        button.Rectangle()->SetPivot({0, 1});
        button.Rectangle()->Place({0, 1}, {left, -height}, {width, ButtonHeight});
        AddPlainText(button, title, 42, popup.isLastBold && i + 1 == count).SetColor(Blue);
        if (popup.isVerticalLayout || i + 1 == count) height += ButtonHeight;
    }
    panel.Rectangle()->SetSize({Width, height + Margin / 2});
    return screen;
}

void DrawToast(const std::string& text) {
    constexpr float seconds = 2;
    SceneObject& screen = AddScreen("Toast");
    screen.DestroyAfter(seconds);
    auto& panel = Engine::AddChild<Engine::Image>(screen, "Panel", {});
    panel.Rectangle().Place({0.5f, 0}, {0, 300}, {Width, ButtonHeight});
    panel.SetColor(Shade);
    panel.takesTouches = false;
    AddPlainText(panel.Object(), text, 42, false);
}

} // namespace Modules::General
