/*
 * Tucks widgets into a panel that its button opens and closes. Update runs the rest: it closes the
 * panel after a touch, counts the waiting widgets for the badge, and hides the drawer when no
 * widget is active.
 */
#include "meta/screens/WidgetDrawer.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/motion/Moves.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"

#include <algorithm>
#include <string>

namespace Dodi {

using Engine::App;

void WidgetDrawer::Describe(Base::Fields& f) { FIELDS(f, button, panel, place, badge, badgeText); }

void WidgetDrawer::Created() {
    connections += button->Clicked.Subscribe([this] { panel->IsActive() ? Close() : Open(); });
}

void WidgetDrawer::Open() {
    // Noted even if the panel is open already, so that a touch ending in this frame doesn't close
    // it.
    openedIn = App().clock.FrameNumber();
    if (panel->IsActive()) return;
    panel->SetActive(true);
    Engine::PopIn(*panel).TieTo(*panel);
}

void WidgetDrawer::Close() const { panel->SetActive(false); }

void WidgetDrawer::Refresh() const {
    Object().SetActive(std::ranges::any_of(place->Children(), [](auto& widget) { return widget->IsActive(); }));
}

/// Whatever was touched in it has heard that by now.
void WidgetDrawer::Update() {
    // The release that opened the panel is seen here in the same frame and must not count.
    if (App().input.WentUp() && App().clock.FrameNumber() != openedIn) Close();
    const auto waiting = std::ranges::count_if(place->Children(), [](auto& widget) {
        // Inactive widgets don't count, even if their badge is on.
        const auto* own = widget->IsActive() ? widget->FindChild("Badge") : nullptr;
        return own && own->IsActive();
    });
    badge->SetActive(waiting > 0);
    badgeText->SetText(std::to_string(waiting));
    Refresh();
}

} // namespace Dodi
