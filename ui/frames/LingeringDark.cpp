/*
 * Keeps the screen dark from one frame to the next. When a shown LingeringDark is put away,
 * LeaveDark adds a shade beside its layer that is as dark as it was. In each frame this DarkLeft
 * compares itself with the dark of the served frames and shows only what theirs still lacks, until
 * it destroys itself.
 */
#include "ui/frames/LingeringDark.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "ui/frames/UiManager.h"

#include <algorithm>
#include <utility>

namespace Dodi {

using Engine::App;

namespace {

/// What a frame has left dark.
class DarkLeft final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Image>;
    static constexpr float Seconds = 0.25f;

    void Begin(Base::Color color) {
        first = alpha = color.a;
        auto* shade = Object().Get<Engine::Image>();
        shade->takesTouches = false;
        shade->SetColor(color);
    }

protected:
    /// Together with the dark of what has come since, it is as dark as before.
    void LateUpdate() override {
        const auto* ui = UiManager::Instance();
        if (!ui) return Object().Destroy();
        bool isFollowed = false;
        float light = 1; // that the others let through
        for (const auto* layer : {ui->Screens.get(), ui->Windows.get(), ui->Popups.get()}) {
            const auto* next = layer->Served() ? layer->Served()->Object().GetBelow<LingeringDark>() : nullptr;
            // The same game frame counts as well, so the next one may be shown just before the old
            // one goes.
            if (!next || !next->IsEnabled() || next->ShownIn() < begun) continue;
            isFollowed = true;
            light *= 1 - next->Alpha();
        }
        const float patience = light < 1 ? 0.1f : 0.6f; // until the next one begins to get dark
        const float step = static_cast<float>(App().clock.Delta());
        // Seconds for which the light of the others has not changed.
        steady = std::exchange(lastLight, light) == light ? steady + step : 0;
        // Scaled by the first alpha, so that any shade takes the same time to go.
        if (!isFollowed || steady > patience) alpha -= first * step / Seconds;
        // Light multiplies: with alpha 0.6 here and 0.5 in front, 0.4 / 0.5 = 0.8 must pass, so
        // 0.2 is missing.
        const float missing = light > 0 ? 1 - (1 - alpha) / light : 0;
        Object().Get<Engine::Image>()->SetAlpha(std::max(0.f, missing));
        if (alpha <= 0 || (isFollowed && missing < 0.01f)) Object().Destroy(); // nobody sees so little
    }

private:
    const std::int64_t begun = App().clock.FrameNumber();
    float first = 0, alpha = 0, lastLight = 1, steady = 0;
};

} // namespace

void LeaveDark(Engine::SceneObject& layer, Base::Color color) {
    auto& left = layer.Parent()->AddChild("Dark"); // the layer may fade
    left.SetSiblingIndex(layer.SiblingIndex());
    left.Add<DarkLeft>().Begin(color);
    left.Rectangle()->Stretch();
}

float LingeringDark::Alpha() const {
    const auto* image = Object().Get<Engine::Image>();
    float alpha = image ? image->GetColor().a : 0;
    // An image of 0.8 in a group of 0.5 counts as 0.4.
    for (const auto* object = &Object(); object; object = object->Parent())
        if (const auto* group = object->Get<Engine::CanvasGroup>()) alpha *= group->Alpha();
    return alpha;
}

void LingeringDark::ActiveChangeHandle(bool isActive) {
    if (isActive) shownIn = App().clock.FrameNumber();
    const auto* frame = Object().GetAbove<BaseFrame>();
    // The exchange stands first, so isShown is updated however the test ends. An alpha above 0
    // also proves that there is an image.
    if (!std::exchange(isShown, isActive) || isActive || !frame || Alpha() <= 0) return;
    Base::Color color = Object().Get<Engine::Image>()->GetColor();
    // The shade is outside the frame's own groups, so its colour must contain their fading.
    color.a = Alpha();
    LeaveDark(*frame->Object().Parent(), color);
}

} // namespace Dodi
