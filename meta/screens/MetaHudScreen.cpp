#include "meta/screens/MetaHudScreen.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "match3/screen/windows/PanelMotion.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

void MetaHudScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("buttons", buttons)("activePreferredWidth", activePreferredWidth);
    f("inActivePreferredWidth", inActivePreferredWidth);
}

void MetaHudScreen::OnInitialize() {
    for (const Tab& tab : buttons)
        connections += tab.button->Clicked.Subscribe([this, &tab] {
            if (!Ui().UiInput->IsLockSwipes()) Ui().Tabs->ShowTab(tab.frame);
        });
    connections += Ui().Tabs->OnChangedTab.Subscribe([this](int) { Select(); });
}

bool MetaHudScreen::IsChosen(const Tab& tab) const {
    const BaseFrame* served = Ui().Tabs->Served();
    return served && served->Type() == tab.frame;
}

void MetaHudScreen::Select() {
    for (const Tab& tab : buttons) {
        const bool isChosen = IsChosen(tab);
        tab.button->Object().SetActive(Ui().Tabs->Find(tab.frame));
        if (isChosen && !tab.activeObject->IsActive()) Puzzle::Match3::Pulse(*tab.activeIcon);
        tab.activeObject->SetActive(isChosen);
        tab.button->SetInteractable(!isChosen);
    }
}

/// The chosen button is wider; the others make room.
void MetaHudScreen::Update() {
    const float share = std::min(Engine::App().clock.Delta() * 10, 1.0f);
    for (const Tab& tab : buttons) {
        const float target = IsChosen(tab) ? activePreferredWidth : inActivePreferredWidth;
        float& width = tab.place->width.preferred;
        if (std::abs(target - width) < 0.5f) continue;
        width += (target - width) * share;
        tab.place->MarkForLayout();
    }
}

void CommonClosePopup::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("closeButton", closeButton);
}

} // namespace Dodi
