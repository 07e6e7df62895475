/*
 * Builds the dialog for a system message, and the toast, on canvases above the game. The panel is
 * laid out from top to bottom: a running height starts at the margin, each text or row of buttons
 * is placed at it and adds to it, and the sum becomes the panel's size at the end. Presses and the
 * back key are passed on to the SystemPopupService, which then replaces or removes the dialog.
 */
#include "sdk/device/SystemPopupView.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/input/EventDispatcher.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/device/TopScreen.h"

namespace Modules::General {

using Base::Vector2;
using Engine::SceneObject;

namespace {

constexpr Base::Color TextColor{0.48f, 0.29f, 0.13f}, DimmingColor{0, 0, 0, 0.6f};
constexpr float Width = 960, Margin = 90, ButtonHeight = 150, Gap = 30;

Engine::Text& AddPlainText(SceneObject& parent, const std::string& content, float size, bool isBold) {
    Engine::Text& text = Engine::AddText(parent, content, size);
    Engine::TextStyle style = text.Style();
    style.bold = isBold;
    style.tags = false;
    text.SetStyle(std::move(style));
    return text;
}

void SetSlicedSprite(Engine::Image& image, const char* sprite) {
    image.SetSprite(Engine::App().content.Load<Engine::Sprite>(sprite));
    image.SetKind(Engine::Image::Kind::Sliced);
}

/// Adds a text below the previous ones. `height` is the height of the panel so far, and grows by that of the text.
void AddLines(SceneObject& panel, const std::string& content, float size, bool isBold, float& height) {
    if (content.empty()) return;
    Engine::Text& text = AddPlainText(panel, content, size, isBold);
    text.SetColor(TextColor);
    // The height is asked for at the inner width, 960 - 2 * 90 = 780, which is also the width the
    // text then gets.
    const Vector2 textSize(Width - 2 * Margin, text.PreferredSize(Width - 2 * Margin).y);
    text.Rectangle().SetPivot({0.5f, 1});
    text.Rectangle().Place({0.5f, 1}, {0, -height}, textSize);
    height += textSize.y + Margin / 2;
}

} // namespace

// The handlers keep a reference to the service but none to the message, so the service has to
// outlive the screen.
SceneObject& DrawSystemPopup(SystemPopupService& service, const SystemPopup& popup) {
    SceneObject& screen = AddTopScreen("SystemPopup");
    screen.Add<TakesInput>().GoBack = [&service] { service.GoBack(); };
    if (!Engine::App().scenes.Find<Engine::EventDispatcher>()) screen.Add<Engine::EventDispatcher>();

    auto& shade = Engine::AddChild<Engine::Image>(screen, "Shade", {});
    shade.Rectangle().Stretch();
    shade.SetColor(DimmingColor);
    if (popup.isCancelable)
        shade.Object().Add<Engine::Button>().Clicked.Subscribe([&service] { service.Close(); }).Release();

    auto& background = Engine::AddChild<Engine::Image>(screen, "Panel", {});
    SetSlicedSprite(background, "ui/Panel");
    SceneObject& panel = background.Object();
    float height = Margin;
    AddLines(panel, popup.title, 54, true, height);
    AddLines(panel, popup.message, 42, false, height);

    const std::size_t count = popup.buttons.size();
    const auto columns = static_cast<float>(popup.isVerticalLayout ? 1 : count);
    // Two buttons side by side get (780 + 30) / 2 - 30 = 375 each; the second starts at 405 and
    // ends at 780, the inner width. With no buttons the value is not used, as the loop does not
    // run.
    const float width = (Width - 2 * Margin + Gap) / columns - Gap;
    for (std::size_t i = 0; i < count; ++i) {
        const std::string& title = popup.buttons[i].title;
        // A single button is green even without isLastBold, but its caption is bold only with it.
        const bool isMain = popup.isLastBold && i + 1 == count, isGreen = isMain || count == 1;
        // The index is looked up in the service's front message, so that has to be the one drawn
        // here.
        SceneObject& button = Engine::AddButton(panel, title, {}, [&service, i] { service.Press(i); }).Object();
        SetSlicedSprite(*button.Get<Engine::Image>(), isGreen ? "ui/ButtonGreen" : "ui/ButtonBlue");
        const float x = popup.isVerticalLayout ? 0 : (width + Gap) * static_cast<float>(i);
        button.Rectangle()->SetPivot({0, 1});
        button.Rectangle()->Place({0, 1}, {Margin + x, -height}, {width, ButtonHeight});
        Engine::Text& caption = AddPlainText(button, title, 46, isMain);
        caption.Rectangle().Stretch(30);
        caption.SetMaterial(Engine::App().content.Load<Engine::Material>(isGreen ? "TextOnGreen" : "TextOnBlue"));
        // Buttons in a row share one height, added after the last of them; stacked buttons add
        // theirs one by one.
        if (popup.isVerticalLayout || i + 1 == count) height += ButtonHeight + Gap;
    }
    // Replaces the gap after the last button by the bottom margin: one button without texts gives
    // 90 + 150 + 30 + 90 - 30 = 330.
    panel.Rectangle()->SetSize({Width, height + Margin - Gap});
    return screen;
}

void DrawToast(const std::string& text) {
    constexpr float seconds = 2;
    SceneObject& screen = AddTopScreen("Toast");
    screen.DestroyAfter(seconds);
    auto& panel = Engine::AddChild<Engine::Image>(screen, "Panel", {});
    panel.Rectangle().Place({0.5f, 0}, {0, 300}, {Width, ButtonHeight});
    panel.SetColor(DimmingColor);
    // The toast only informs, so touches on it are left to what lies below.
    panel.takesTouches = false;
    AddPlainText(panel.Object(), text, 42, false);
}

} // namespace Modules::General
