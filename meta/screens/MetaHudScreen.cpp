#include "meta/screens/MetaHudScreen.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/motion/Moves.h"
#include "engine/time/Clock.h"
#include "engine/window/Screen.h"
#include "match3/screen/windows/DifficultySkin.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/ScrollFocus.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

void MetaHudScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, buttons, activePreferredWidth, inActivePreferredWidth, activeFlexibleWidth, inActiveFlexibleWidth, plate,
           fakeButtons, tutorial, bar);
}

void MetaHudScreen::OnInitialize() {
    constexpr std::size_t all = 5;
    if (buttons.size() < all) return Engine::Log::Error("This Ui is configured for 5 buttons");
    for (const Tab& tab : buttons)
        connections += tab.button->Clicked.Subscribe([this, &tab] {
            if (!Ui().UiInput->IsLockSwipes()) OnButtonPressed.Raise(tab.frame);
        });
    connections += Ui().Tabs->OnChangedTab.Subscribe([this](int) {
        Select();
        for (const Tab& tab : buttons)
            if (IsChosen(tab)) PlayAppear(*tab.activeIcon);
    });
}

void MetaHudScreen::SetLevelDifficulty(Puzzle::Match3::DifficultyType difficulty) const {
    Puzzle::Match3::DifficultySkin::Apply(Object(), difficulty);
}

/// Stretches the icon of the selected tab, first upwards.
void MetaHudScreen::PlayAppear(Engine::SceneObject& icon) {
    constexpr float seconds = 0.095f, size = 1.2f;
    App().tweens.KillAll(icon);
    icon.SetLocalScale(Base::Vector3::One);
    Engine::Sequence way = Engine::NewSequence();
    way.Append(Engine::ScaleAxisTo(icon, 1, size, seconds).SetEase(Engine::Ease::InSine));
    way.Insert(0, Engine::ScaleAxisTo(icon, 0, size, 2 * seconds).SetEase(Engine::Ease::InSine));
    way.Append(Engine::ScaleTo(icon, Base::Vector3::One, seconds).SetEase(Engine::Ease::OutCirc));
    way.SetTag(icon).TieTo(icon);
}

bool MetaHudScreen::IsChosen(const Tab& tab) const {
    const BaseFrame* served = Ui().Tabs->Served();
    return served && served->Type() == tab.frame;
}

void MetaHudScreen::Select() {
    for (const Tab& tab : buttons) {
        const bool isChosen = IsChosen(tab);
        tab.button->Object().SetActive(Ui().Tabs->Find(tab.frame));
        tab.button->SetInteractable(!isChosen);
        if (tab.activeObject) tab.activeObject->SetActive(isChosen);
        if (tab.inactiveObject) tab.inactiveObject->SetActive(!isChosen);
    }
}

/// Moves the plate along with the tabs, also while the player drags them.
void MetaHudScreen::MovePlate() const {
    std::vector<Base::Rect> places;
    for (const Tab& tab : buttons)
        if (tab.button->Object().IsActive())
            places.push_back(TransformBoundsTo(tab.place->Rectangle(), *plate->ParentRectangle()));
    if (places.empty()) return;
    const float way = Ui().Tabs->ScrollValue() * static_cast<float>(places.size() - 1);
    const auto from = std::min(static_cast<std::size_t>(way), places.size() - 1);
    const Base::Rect &left = places[from], &right = places[std::min(from + 1, places.size() - 1)];
    const float share = way - static_cast<float>(from);
    plate->SetWidth(Base::Mix(left.width, right.width, share));
    plate->Object().SetLocalPosition({Base::Mix(left.Center().x, right.Center().x, share), left.Center().y, 0});
}

/// Makes the selected button wider, and the others narrower.
void MetaHudScreen::Update() {
    const bool isWide = App().screen.GetOrientation() == Engine::Orientation::Landscape;
    for (const auto& fake : fakeButtons) fake->SetActive(isWide);
    bar->SetHeight(isWide ? 160 : 250);
    const float share = std::min(App().clock.Delta() * 10, 1.0f);
    for (const Tab& tab : buttons) {
        const bool isChosen = IsChosen(tab);
        auto& width = tab.place->width;
        const float preferred = isChosen ? activePreferredWidth : inActivePreferredWidth;
        const float flexible = isChosen ? activeFlexibleWidth : inActiveFlexibleWidth;
        if (std::abs(preferred - width.preferred) < 0.5f && std::abs(flexible - width.flexible) < 0.1f) continue;
        width.preferred += (preferred - width.preferred) * share;
        width.flexible += (flexible - width.flexible) * share;
        tab.place->MarkForLayout();
    }
    MovePlate();
}

} // namespace Dodi
