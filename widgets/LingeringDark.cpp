#include "widgets/LingeringDark.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"

#include <algorithm>
#include <utility>

namespace Dodi {

using Engine::App;
using Engine::SceneObject;

namespace {

/// Returns the ancestor (or `object` itself) that is sorted among others on the screen: a layer of windows, or a window
/// of a level.
const SceneObject& PartOfScreen(const SceneObject& object) {
    const auto* canvas = object.Get<Engine::Canvas>();
    const auto* outer = object.Parent() ? object.Parent()->Get<Engine::Canvas>() : nullptr;
    const bool isSorted = (canvas && canvas->HasOwnOrder()) || (outer && !outer->Outer());
    return isSorted || !object.Parent() ? object : PartOfScreen(*object.Parent());
}

/// Dimming that remains after its window has closed. There is at most one.
class DarkLeft final : public Engine::Image {
public:
    using Needs = Engine::Components<Engine::Canvas>;
    struct Place {
        Engine::Ref<DarkLeft> left;
    };

    /// Adds the dimming of a closed window to what remains of earlier ones. `part` is null if the whole screen was
    /// destroyed, as at the end of a level: the next screen then begins equally dark.
    static void Leave(const SceneObject* part, Base::Color color) {
        if (App().scenes.IsEnding()) return;
        auto& left = App().The<Place>().left;
        if (!left) {
            SceneObject& object = part ? part->Parent()->AddChild("Dark") : Engine::AddCanvas("Dark").Object();
            left = &object.Add<DarkLeft>();
            left->takesTouches = false;
            left->SetAlpha(0);
        }
        left->SetColor(color.WithAlpha(1 - (1 - left->Alpha()) * (1 - color.a)));
        part ? left->StayBelow(*part) : left->StayAlone();
    }

    /// Compensates for the dimming of the next window, which now lets through `share` times the light of the last
    /// frame.
    static void MakeWay(const SceneObject& part, float share) {
        const auto& left = App().The<Place>().left;
        if (!left) return;
        left->SetAlpha(std::max(1 - (1 - left->Alpha()) / share, 0.0f));
        left->StayBelow(part);
    }

    static void End() {
        const auto& left = App().The<Place>().left;
        if (!left) return;
        left->SetAlpha(0);
        left->Object().Destroy();
    }

protected:
    void Disabled() override {
        if (Object().IsDestroyed() && Alpha() > 0) Leave(nullptr, color);
    }
    void LateUpdate() override {
        constexpr float Patience = 0.1f, Seconds = LingeringDark::UntilLight - Patience, ShortFrame = 1 / 60.0f;
        if (std::exchange(isHeld, false)) return;
        // The next window may take some frames to load. Until then, long frames count as short ones.
        time += time < Patience ? std::min(App().clock.Delta(), ShortFrame) : App().clock.Delta();
        SetAlpha(whole * (1 - Base::SmoothStep((time - Patience) / Seconds)));
        if (Alpha() <= 0) Object().Destroy();
    }

private:
    void Hold() {
        isHeld = true;
        whole = Alpha();
        time = 0;
    }

    void StayAlone() {
        Hold();
        if (Object().Parent()) return; // it is on another screen, which still exists
        constexpr int AboveScreens = 1000;
        Object().Get<Engine::Canvas>()->SetOrder(AboveScreens);
        App().scenes.MakeSurvive(Object());
    }

    void StayBelow(const SceneObject& part) {
        Hold();
        if (Object().Parent() != part.Parent()) Object().SetParent(part.Parent(), Engine::Keep::Local);
        const std::size_t place = Object().SiblingIndex(), above = part.SiblingIndex();
        if (place + 1 != above) Object().SetSiblingIndex(place < above ? above - 1 : above);
        Object().Rectangle()->Stretch();
        const auto* sorted = part.Get<Engine::Canvas>();
        auto& own = *Object().Get<Engine::Canvas>();
        if (!sorted || !sorted->HasOwnOrder()) return own.ResetOwnOrder();
        own.SetLayer(sorted->Layer());
        own.SetOwnOrder(sorted->Order() - 1);
    }

    bool isHeld = false;
    float whole = 0, time = 0; // alpha at the start of the fade, seconds since then
};

} // namespace

Base::Color LingeringDark::Shade() const {
    const auto* graphic = Object().Get<Engine::Graphic>();
    if (!graphic) return Base::Color::Clear;
    float alpha = graphic->Alpha() * graphic->stateColor.a;
    const SceneObject* const screen = PartOfScreen(Object()).Parent();
    for (const SceneObject* object = &Object(); object != screen; object = object->Parent())
        if (const auto* group = object->Get<Engine::CanvasGroup>()) alpha *= group->Alpha();
    return graphic->GetColor().WithAlpha(alpha);
}

void LingeringDark::Enabled() {
    isFadingIn = true;
    enabledAt = App().clock.Now();
    DarkLeft::MakeWay(PartOfScreen(Object()), 1);
}

void LingeringDark::LateUpdate() {
    const Base::Color shade = Shade();
    if (isFadingIn) {
        constexpr float least = 0.001f; // share of light; avoids a division by 0
        constexpr double patience = 1;  // seconds
        DarkLeft::MakeWay(PartOfScreen(Object()), std::max(1 - shade.a, least) / std::max(1 - seen.a, least));
        isFadingIn = shade.a > seen.a || (shade.a <= 0 && App().clock.Now() < enabledAt + patience);
    }
    seen = shade;
}

void LingeringDark::Disabled() {
    const Base::Color left = std::exchange(seen, Base::Color::Clear);
    if (left.a <= 0) return;
    const SceneObject& part = PartOfScreen(Object());
    const SceneObject* const screen = part.Parent();
    const bool hasScreenGone = !screen || screen->IsDestroyed();
    if (hasScreenGone || screen->IsLive()) DarkLeft::Leave(hasScreenGone ? nullptr : &part, left);
}

void LingeringDark::End() { DarkLeft::End(); }

} // namespace Dodi
