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
        if (!ui) return;
        bool isFollowed = false;
        float light = 1; // that the others let through
        for (const auto* layer : {ui->Screens.get(), ui->Windows.get(), ui->Popups.get()}) {
            const auto* next = layer->Served() ? layer->Served()->Object().GetBelow<LingeringDark>() : nullptr;
            if (!next || next->ShownIn() < begun) continue;
            isFollowed = true;
            light *= 1 - next->Alpha();
        }
        if (!isFollowed || std::exchange(lastLight, light) == light) // the next one is as dark as it will be
            alpha = std::max(0.f, alpha - first * static_cast<float>(App().clock.Delta()) / Seconds);
        Object().Get<Engine::Image>()->SetAlpha(light > 0 ? std::max(0.f, 1 - (1 - alpha) / light) : 0);
    }

private:
    const std::int64_t begun = App().clock.FrameNumber();
    float first = 0, alpha = 0, lastLight = 1;
};

} // namespace

void LeaveDark(Engine::SceneObject& layer, Base::Color color) {
    auto& left = layer.AddChild("Dark");
    left.SetAsFirstSibling();
    left.Add<DarkLeft>().Begin(color);
    left.Rectangle()->Stretch();
    left.DestroyAfter(2 * DarkLeft::Seconds);
}

float LingeringDark::Alpha() const {
    const auto* image = Object().Get<Engine::Image>();
    const auto* group = Object().Get<Engine::CanvasGroup>();
    return image ? image->GetColor().a * (group ? group->Alpha() : 1) : 0;
}

void LingeringDark::ActiveChangeHandle(bool isActive) {
    if (isActive) shownIn = App().clock.FrameNumber();
    const auto* frame = Object().GetAbove<BaseFrame>();
    if (!std::exchange(isShown, isActive) || isActive || !frame || Alpha() <= 0) return;
    Base::Color color = Object().Get<Engine::Image>()->GetColor();
    color.a = Alpha();
    LeaveDark(*frame->Object().Parent(), color);
}

} // namespace Dodi
