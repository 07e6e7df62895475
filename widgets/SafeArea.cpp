#include "widgets/SafeArea.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/window/Screen.h"

namespace Dodi {

using Base::Vector2;

void SafeArea::Enabled() {
    changes = Engine::App().screen.Changed.Subscribe([this] { Refresh(); });
    Refresh();
}

void SafeArea::Refresh() { ApplySafeArea(Engine::App().screen.SafeArea()); }

void SafeArea::ApplySafeArea(Base::Rect area) {
    Engine::RectTransform& own = *Object().Rectangle();
    if (!designed) designed = Anchors{own.AnchorMin(), own.AnchorMax()};
    const Vector2 screen = Engine::App().screen.Size();
    if (!ConformX) area.x = 0, area.width = screen.x;
    if (!ConformY) area.y = 0, area.height = screen.y;
    const Vector2 low{area.x / screen.x, conformYBottom ? area.y / screen.y : 0};
    const Vector2 high{area.Max().x / screen.x, area.Max().y / screen.y};
    own.SetAnchors(low + designed->low * (high - low), low + designed->high * (high - low));
    SafeAreaApplied.Raise();
}

} // namespace Dodi
