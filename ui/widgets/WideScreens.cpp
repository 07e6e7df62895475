#include "ui/widgets/WideScreens.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/window/Screen.h"

#include <utility>

namespace Dodi {

static bool IsScreenWide() {
    const Base::Vector2 screen = Engine::App().screen.Size();
    return screen.x >= screen.y * 0.7f; // as those of tablets
}

void WideScreenZoom::Created() {
    connections += Engine::App().screen.Changed.Subscribe([this] { Refresh(); });
    Refresh();
}

void WideScreenZoom::Refresh() {
    Engine::RectTransform& rectangle = *Object().Rectangle();
    if (!designed) designed = {rectangle.AnchorMin(), rectangle.AnchorMax(), rectangle.ExtraSize()};
    const float now = IsScreenWide() ? zoom : 1;
    const auto& [low, high, extra] = *designed;
    const Base::Vector2 middle = low + (high - low) * rectangle.Pivot(); // the object grows about this point
    rectangle.SetAnchors(middle + (low - middle) / now, middle + (high - middle) / now);
    rectangle.SetExtraSize(extra / now);
    Object().SetLocalScale(Base::Vector3::One * now);
}

void WideScreenPlace::Created() {
    connections += Engine::App().screen.Changed.Subscribe([this] { Refresh(); });
    Refresh();
}

/// Exchanges the values of the rectangle and the stored ones, in both directions.
void WideScreenPlace::Refresh() {
    if (std::exchange(isWide, IsScreenWide()) == isWide) return;
    Engine::RectTransform& own = *Object().Rectangle();
    const auto change = [](auto& other, auto now) { return other ? std::exchange(*other, now) : now; };
    const Base::Vector2 low = change(anchorMin, own.AnchorMin()), high = change(anchorMax, own.AnchorMax());
    own.SetAnchors(low, high);
    own.SetExtraSize(change(size, own.ExtraSize()));
    own.SetAnchoredPosition(change(position, own.AnchoredPosition()));
    Object().SetLocalScale(Base::Vector3::One * change(scale, Object().LocalScale().x));
}

} // namespace Dodi
