/*
 * A settings button that takes its pictures from a skin or from another button and passes clicks
 * to a callback. Created() subscribes once and looks up the callback at each click, so Init() can
 * replace it at a later time.
 */
#include "match3/screen/windows/SettingsItemView.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "match3/screen/windows/UIConfig.h"
#include "widgets/Flights.h"

namespace Puzzle::Match3 {

void SettingsItemView::Init(const UISkin& skin, std::function<void()> onClick) {
    background->SetSprite(skin.CircleButtonBackground);
    icon->SetSprite(skin.SettingsIcon);
    clicked = std::move(onClick);
}

// Copies pictures and place but not the callback. Whoever covers a button with this one must give
// it an action, for example by subscribing to its Button.
void SettingsItemView::Cover(const SettingsItemView& other) {
    background->SetSprite(other.background->GetSprite());
    icon->SetSprite(other.icon->GetSprite());
    Object().SetPosition(Dodi::PositionToCover(Object(), other.Object()));
}

bool SettingsItemView::IsInteractable() const { return button->IsInteractable(); }

void SettingsItemView::SetInteractable(bool value) { button->SetInteractable(value); }

void SettingsItemView::AcceptTouches(bool value) { button->SetEnabled(value); }

void SettingsItemView::Describe(Base::Fields& f) {
    f("background", background, {.child = "."});
    FIELDS(f, icon);
    f("button", button, {.child = "."});
}

void SettingsItemView::Created() {
    connections += button->Clicked.Subscribe([this] {
        if (clicked) clicked();
    });
}

} // namespace Puzzle::Match3
