/*
 * Turns presses on the tab buttons into OnButtonPressed and draws which tab is current. The bar
 * does not switch tabs itself: it raises the signal, and reads the current tab back from
 * Ui().Tabs. What is active or pressable is set in Select, on each tab change and on show, while
 * widths and the plate follow in Update on each frame.
 */
#include "meta/screens/MetaHudScreen.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/motion/Moves.h"
#include "engine/time/Clock.h"
#include "engine/ui/Ui.h"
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
    constexpr std::size_t tabCount = 5;
    // With too few tabs nothing is subscribed, so presses raise no signal and tab changes are not
    // noticed.
    if (buttons.size() < tabCount) return Engine::Log::Error("This Ui is configured for 5 buttons");
    // The handlers keep references to elements of `buttons`, so the vector must not grow or shrink
    // after this.
    for (const Tab& tab : buttons)
        connections += tab.button->Clicked.Subscribe([this, &tab] {
            if (!Ui().UiInput->IsLockSwipes()) OnButtonPressed.Raise(tab.frame);
        });
    connections += Ui().Tabs->OnChangedTab.Subscribe([this](int) {
        Select();
        for (const Tab& tab : buttons)
            if (IsSelected(tab)) PlayAppear(*tab.activeIcon);
    });
}

void MetaHudScreen::SetLevelDifficulty(Puzzle::Match3::DifficultyType difficulty) const {
    Puzzle::Match3::DifficultySkin::Apply(Object(), difficulty);
}

/// Stretches the icon of the selected tab, first upwards.
void MetaHudScreen::PlayAppear(Engine::SceneObject& icon) {
    constexpr float seconds = 0.095f, size = 1.2f;
    // Tab changes can come faster than the animation ends. Without the kill and the reset, the new
    // stretch would start from a half-stretched icon. KillAll finds the old sequence by the tag
    // set below.
    App().tweens.KillAll(icon);
    icon.SetLocalScale(Base::Vector3::One);
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Append(Engine::ScaleAxisTo(icon, 1, size, seconds).SetEase(Engine::Ease::InSine));
    // Starts together with the first step but takes twice as long, so the icon is at full height
    // after 0.095 s and at full width after 0.19 s.
    sequence.Insert(0, Engine::ScaleAxisTo(icon, 0, size, 2 * seconds).SetEase(Engine::Ease::InSine));
    sequence.Append(Engine::ScaleTo(icon, Base::Vector3::One, seconds).SetEase(Engine::Ease::OutCirc));
    sequence.SetTag(icon).TieTo(icon);
}

bool MetaHudScreen::IsSelected(const Tab& tab) const {
    // While no tab is served, no button counts as selected.
    const BaseFrame* served = Ui().Tabs->Served();
    return served && served->Type() == tab.frame;
}

void MetaHudScreen::Select() {
    for (const Tab& tab : buttons) {
        const bool isSelected = IsSelected(tab);
        // A tab whose frame is not found loses its button, and MovePlate then leaves it out too.
        tab.button->Object().SetActive(Ui().Tabs->Find(tab.frame));
        tab.button->SetInteractable(!isSelected);
        if (tab.activeObject) tab.activeObject->SetActive(isSelected);
        if (tab.inactiveObject) tab.inactiveObject->SetActive(!isSelected);
    }
}

/// Moves the plate along with the tabs, also while the player drags them.
void MetaHudScreen::MovePlate() const {
    std::vector<Base::Rect> rects;
    for (const Tab& tab : buttons)
        if (tab.button->Object().IsActive())
            rects.push_back(TransformBoundsTo(tab.place->Rectangle(), *plate->ParentRectangle()));
    // Also protects the subtraction below, as size() - 1 would wrap around for an empty list.
    if (rects.empty()) return;
    // With 5 visible tabs and a scroll value of 0.6 the position is 2.4: index 2 and progress 0.4,
    // so the plate is 40% of the way from the third button to the fourth. At 1 both neighbours are
    // the last button.
    const float scrollPosition = Ui().Tabs->ScrollValue() * static_cast<float>(rects.size() - 1);
    const auto index = std::min(static_cast<std::size_t>(scrollPosition), rects.size() - 1);
    const Base::Rect &left = rects[index], &right = rects[std::min(index + 1, rects.size() - 1)];
    const float progress = scrollPosition - static_cast<float>(index);
    plate->SetWidth(Base::Mix(left.width, right.width, progress));
    plate->Object().SetLocalPosition({Base::Mix(left.Center().x, right.Center().x, progress), left.Center().y, 0});
}

void MetaHudScreen::OnShow() {
    Select();
    // The order matters: the fraction 1 sets the final widths at once, the layout applies them,
    // and only then can MovePlate measure the buttons.
    StretchButtons(1); // another tab may have been selected when the bar was hidden
    Engine::Ui::LayOut(Object());
    MovePlate();
}

void MetaHudScreen::Update() {
    // At 60 frames per second each frame covers a sixth of the remaining difference. The limit of
    // 1 keeps a frame longer than 0.1 s from overshooting the target.
    StretchButtons(std::min(App().clock.Delta() * 10, 1.0f));
    MovePlate();
}

/// Makes the selected button wider, and the others narrower. `fraction`: of the remaining difference.
void MetaHudScreen::StretchButtons(float fraction) const {
    const bool isWide = App().screen.GetOrientation() == Engine::Orientation::Landscape;
    for (const auto& fake : fakeButtons) fake->SetActive(isWide);
    bar->SetHeight(isWide ? 160 : 250);
    for (const Tab& tab : buttons) {
        const bool isSelected = IsSelected(tab);
        auto& width = tab.place->width;
        const float preferred = isSelected ? activePreferredWidth : inActivePreferredWidth;
        const float flexible = isSelected ? activeFlexibleWidth : inActiveFlexibleWidth;
        // The steps shrink but never quite reach the target, so a small rest is accepted.
        // Otherwise the bar would be laid out again on each frame.
        if (std::abs(preferred - width.preferred) < 0.5f && std::abs(flexible - width.flexible) < 0.1f) continue;
        width.preferred += (preferred - width.preferred) * fraction;
        width.flexible += (flexible - width.flexible) * fraction;
        tab.place->MarkForLayout();
    }
}

} // namespace Dodi
