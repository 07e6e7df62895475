#include "widgets/LingeringDark.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"

#include <algorithm>
#include <utility>

namespace Dodi {

using Engine::App;
using Engine::SceneObject;

namespace {

/// Returns the ancestor (or `object` itself) that is sorted among others on the screen: a layer of windows, or a window
/// of a level.
const SceneObject& SortedAncestor(const SceneObject& object) {
    const auto* canvas = object.Get<Engine::Canvas>();
    const auto* outer = object.Parent() ? object.Parent()->Get<Engine::Canvas>() : nullptr;
    const bool isSorted = (canvas && canvas->HasOwnOrder()) || (outer && !outer->Outer());
    return isSorted || !object.Parent() ? object : SortedAncestor(*object.Parent());
}

/// Dimming that remains after its window has closed. There is at most one. In all functions, `part` is the
/// SortedAncestor() of the window's own dimming.
class RemainingDimming final : public Engine::Image {
public:
    using Needs = Engine::Components<Engine::Canvas>;
    struct Current {
        Engine::Ref<RemainingDimming> dimming;
    };

    /// Adds the dimming of a closed window to what remains of earlier ones. `part` is null if the whole screen was
    /// destroyed, as at the end of a level: the next screen then begins equally dark.
    static void Add(const SceneObject* part, Base::Color color) {
        if (App().scenes.IsEnding()) return;
        auto& dimming = App().The<Current>().dimming;
        if (!dimming) {
            SceneObject& object = part ? part->Parent()->AddChild("Dark") : Engine::AddCanvas("Dark").Object();
            dimming = &object.Add<RemainingDimming>();
            dimming->takesTouches = false;
            dimming->SetAlpha(0);
        }
        dimming->SetColor(color.WithAlpha(1 - (1 - dimming->Alpha()) * (1 - color.a)));
        if (part)
            dimming->StayBelow(*part);
        else
            dimming->StayOnTop();
    }

    /// Shows the last frame again, and lets it fade out. Without it, the closed window would vanish from one frame to
    /// the next.
    static void ShowLastFrame() {
        constexpr float FadeTime = 0.14f; // seconds
        const auto& dimming = App().The<Current>().dimming;
        auto frame = App().drawing.CopyFrame();
        if (!dimming || !frame) return;
        if (dimming->lastFrame) dimming->lastFrame->Object().Destroy(); // the new picture shows it, too
        auto& picture = Engine::AddChild<Engine::TextureImage>(dimming->Object(), "LastFrame", {});
        picture.Object().Rectangle()->Stretch();
        picture.takesTouches = false;
        picture.SetTexture(std::move(frame));
        picture.SetAlpha(0.9f); // the touch is answered at once
        dimming->lastFrame = &picture;
        Engine::FadeTo(picture, 0, FadeTime).OnComplete([&picture] { picture.Object().Destroy(); });
    }

    /// Compensates for the dimming of the next window, which now lets through `lightFraction` times the light of the
    /// last frame.
    static void CompensateFor(const SceneObject& part, float lightFraction) {
        const auto& dimming = App().The<Current>().dimming;
        if (!dimming) return;
        if (dimming->lastFrame) dimming->lastFrame->Object().SetActive(false); // it would be dimmed twice
        dimming->SetAlpha(std::max(1 - (1 - dimming->Alpha()) / lightFraction, 0.0f));
        dimming->StayBelow(part);
    }

    static void Lift() {
        const auto& dimming = App().The<Current>().dimming;
        if (!dimming) return;
        dimming->isHeld = false;
        dimming->time = HoldTime;
    }

    static void End() {
        const auto& dimming = App().The<Current>().dimming;
        if (!dimming) return;
        dimming->SetAlpha(0);
        dimming->Object().Destroy();
    }

protected:
    void Disabled() override {
        // Its screen was destroyed, so another dimming has to cover the beginning of the next one.
        if (Object().IsDestroyed() && Alpha() > 0) Add(nullptr, color);
    }
    void LateUpdate() override {
        constexpr float FadeTime = LingeringDark::UntilLight - HoldTime, ShortFrame = 1 / 60.0f;
        if (std::exchange(isHeld, false)) return;
        // The next window may take some frames to load. Until then, long frames count as short ones.
        time += time < HoldTime ? std::min(App().clock.Delta(), ShortFrame) : App().clock.Delta();
        SetAlpha(startAlpha * (1 - Base::SmoothStep((time - HoldTime) / FadeTime)));
        if (Alpha() <= 0) Object().Destroy();
    }

private:
    void Hold() {
        isHeld = true;
        startAlpha = Alpha();
        time = 0;
    }

    void StayOnTop() {
        Hold();
        if (Object().Parent()) return; // it is on another screen, which still exists
        constexpr int AboveScreens = 1000;
        Object().Get<Engine::Canvas>()->SetOrder(AboveScreens);
        App().scenes.MakeSurvive(Object());
    }

    void StayBelow(const SceneObject& part) {
        Hold();
        if (Object().Parent() != part.Parent()) Object().SetParent(part.Parent(), Engine::Keep::Local);
        const std::size_t index = Object().SiblingIndex(), partIndex = part.SiblingIndex();
        if (index + 1 != partIndex) Object().SetSiblingIndex(index < partIndex ? partIndex - 1 : partIndex);
        Object().Rectangle()->Stretch();
        const auto* partCanvas = part.Get<Engine::Canvas>();
        auto& canvas = *Object().Get<Engine::Canvas>();
        if (!partCanvas || !partCanvas->HasOwnOrder()) return canvas.ResetOwnOrder();
        canvas.SetLayer(partCanvas->Layer());
        canvas.SetOwnOrder(partCanvas->Order() - 1);
    }

    static constexpr float HoldTime = 0.1f;      // seconds until the dimming begins to fade
    Engine::Ref<Engine::TextureImage> lastFrame; // see ShowLastFrame()
    bool isHeld = false;
    float startAlpha = 0, time = 0; // alpha at the start of the fade, seconds since then
};

} // namespace

void LingeringDark::Describe(Base::Fields& f) { FIELDS(f, lingers); }

Base::Color LingeringDark::Shade() const {
    const auto* graphic = Object().Get<Engine::Graphic>();
    if (!graphic) return Base::Color::Clear;
    float alpha = graphic->Alpha() * graphic->stateColor.a;
    const SceneObject* const screen = SortedAncestor(Object()).Parent();
    for (const SceneObject* object = &Object(); object != screen; object = object->Parent())
        if (const auto* group = object->Get<Engine::CanvasGroup>()) alpha *= group->Alpha();
    return graphic->GetColor().WithAlpha(alpha);
}

void LingeringDark::Enabled() {
    isFadingIn = true;
    enabledAt = App().clock.Now();
    RemainingDimming::CompensateFor(SortedAncestor(Object()), 1);
}

void LingeringDark::LateUpdate() {
    const Base::Color shade = Shade();
    if (isFadingIn) {
        constexpr float minLight = 0.001f; // fraction of light that passes; avoids a division by 0
        constexpr double maxWait = 1;      // seconds
        RemainingDimming::CompensateFor(SortedAncestor(Object()),
                                        std::max(1 - shade.a, minLight) / std::max(1 - lastShade.a, minLight));
        isFadingIn = shade.a > lastShade.a || (shade.a <= 0 && App().clock.Now() < enabledAt + maxWait);
    }
    lastShade = shade;
}

void LingeringDark::Disabled() {
    const Base::Color shade = std::exchange(lastShade, Base::Color::Clear);
    if (!lingers || shade.a <= 0) return;
    const SceneObject& part = SortedAncestor(Object());
    const SceneObject* const screen = part.Parent();
    const bool isScreenDestroyed = !screen || screen->IsDestroyed();
    if (!isScreenDestroyed && !screen->IsLive()) return;
    RemainingDimming::Add(isScreenDestroyed ? nullptr : &part, shade);
    if (!isScreenDestroyed) RemainingDimming::ShowLastFrame();
}

void LingeringDark::End() { RemainingDimming::End(); }
void LingeringDark::Lift() { RemainingDimming::Lift(); }

} // namespace Dodi
