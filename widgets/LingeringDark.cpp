#include "widgets/LingeringDark.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"

#include <algorithm>
#include <utility>

namespace Dodi {

using Engine::App;
using Engine::SceneObject;

namespace {

/// What lies beside others on the screen, and is sorted with them: a layer of windows, or a window of a level.
const SceneObject& PartOfScreen(const SceneObject& object) {
    const auto* canvas = object.Get<Engine::Canvas>();
    const auto* outer = object.Parent() ? object.Parent()->Get<Engine::Canvas>() : nullptr;
    const bool isSorted = (canvas && canvas->HasOwnOrder()) || (outer && !outer->Outer());
    return isSorted || !object.Parent() ? object : PartOfScreen(*object.Parent());
}

/// What is dark though nothing darkens it any more. There is one for the whole screen.
class DarkLeft final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Canvas, Engine::Image>;
    struct Place {
        Engine::Ref<DarkLeft> left;
    };

    /// What a window has darkened; others may have left something before.
    static void Leave(const SceneObject& part, Base::Color color) {
        auto& left = App().The<Place>().left;
        if (!left) {
            left = &part.Parent()->AddChild("Dark").Add<DarkLeft>();
            left->Shade().takesTouches = false;
            left->Shade().SetAlpha(0);
        }
        left->Shade().SetColor(color.WithAlpha(1 - (1 - left->Shade().Alpha()) * (1 - color.a)));
        left->StayBelow(part);
    }

    /// The next window lets so much less light through than a moment ago.
    static void MakeWay(const SceneObject& part, float share) {
        const auto& left = App().The<Place>().left;
        if (!left) return;
        left->Shade().SetAlpha(std::max(1 - (1 - left->Shade().Alpha()) / share, 0.0f));
        left->StayBelow(part);
    }

    static void End() {
        if (const auto& left = App().The<Place>().left) left->Object().Destroy();
    }

protected:
    void LateUpdate() override {
        constexpr float Patience = 0.1f, Seconds = 0.2f, ShortFrame = 1 / 60.0f;
        if (std::exchange(isHeld, false)) return;
        // The next one may take some frames to load, however long these are.
        time += time < Patience ? std::min(App().clock.Delta(), ShortFrame) : App().clock.Delta();
        Shade().SetAlpha(whole * (1 - Base::SmoothStep((time - Patience) / Seconds)));
        if (Shade().Alpha() <= 0) Object().Destroy();
    }

private:
    Engine::Image& Shade() const { return *Object().Get<Engine::Image>(); }

    void StayBelow(const SceneObject& part) {
        isHeld = true;
        whole = Shade().Alpha();
        time = 0;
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
    float whole = 0, time = 0; // from which it began to go, and since when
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
    isComing = true;
    since = App().clock.Now();
    DarkLeft::MakeWay(PartOfScreen(Object()), 1);
}

void LingeringDark::LateUpdate() {
    const Base::Color shade = Shade();
    if (isComing) {
        constexpr float least = 0.001f; // of light
        constexpr double patience = 1;  // seconds
        DarkLeft::MakeWay(PartOfScreen(Object()), std::max(1 - shade.a, least) / std::max(1 - seen.a, least));
        isComing = shade.a > seen.a || (shade.a <= 0 && App().clock.Now() < since + patience);
    }
    seen = shade;
}

void LingeringDark::Disabled() {
    const Base::Color left = std::exchange(seen, Base::Color::Clear);
    const SceneObject& part = PartOfScreen(Object());
    const bool isScreenThere = part.Parent() && !part.Parent()->IsDestroyed() && part.Parent()->IsLive();
    if (left.a > 0 && isScreenThere) DarkLeft::Leave(part, left);
}

void LingeringDark::End() { DarkLeft::End(); }

} // namespace Dodi
