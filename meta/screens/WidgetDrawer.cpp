#include "meta/screens/WidgetDrawer.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/motion/Moves.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

bool WidgetDrawer::Keeps(const std::string& widget) const {
    return std::ranges::any_of(widgets, [&](auto& own) { return widget.starts_with(own); });
}

void WidgetDrawer::Created() {
    panel->SetActive(false);
    connections += button->Clicked.Subscribe([this] {
        const bool opens = !panel->IsActive();
        panel->SetActive(opens);
        if (!opens) return;
        openedIn = App().clock.FrameNumber();
        Engine::PopIn(*panel).TieTo(*panel);
    });
}

void WidgetDrawer::Refresh() const {
    Object().SetActive(std::ranges::any_of(place->Children(), [](auto& widget) { return widget->IsActive(); }));
}

/// Whatever was touched in it has heard that by now.
void WidgetDrawer::Update() {
    if (App().input.WentUp() && App().clock.FrameNumber() != openedIn) panel->SetActive(false);
    badge->SetActive(std::ranges::any_of(place->Children(), [](auto& widget) {
        const auto* own = widget->IsActive() ? widget->FindChild("Badge") : nullptr;
        return own && own->IsActive();
    }));
    Refresh();
}

} // namespace Dodi
