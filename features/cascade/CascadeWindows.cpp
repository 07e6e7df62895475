/*
 * Fills the start window, the rows of the step list and the list window from an event's config and
 * saved progress. CascadeEventWindow prepares a row for each step, and the row then shows itself
 * as completed, active or locked. Touches on a row without an explanation go back to the list
 * window through LockTouched. The windows and rows are reused, so each way of showing them also
 * sets the parts that another way may have hidden.
 */
#include "features/cascade/CascadeWindows.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiMoves.h"
#include "features/cascade/CascadeEvent.h"
#include "features/common/PrizeView.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/ScrollFocus.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/ViewUtils.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

// --- CascadeEventStartWindow

void CascadeEventStartWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, title, description, icon, bar, barText, prize, timer, tooltip, lock, playButton,
           descriptionLocalizationKey);
}

void CascadeEventStartWindow::OnInitialize() {
    clicks += playButton->Clicked.Subscribe([this] {
        // The lock is tried first, so a click that can't get it doesn't reach OnPlay.
        if (Ui().TryToLockChannel() && OnPlay) OnPlay();
    });
}

void CascadeEventStartWindow::Show(const CascadeEventConfig& event, int step, int progress,
                                   std::function<std::string()> timeLeft) {
    // After the last step, step equals the number of steps, and the last one is shown: with 5
    // steps, step 5 gives index 4. The event must have at least one step, otherwise the clamp has
    // no valid range.
    const auto& current =
        event.steps[static_cast<std::size_t>(std::clamp<std::ptrdiff_t>(step, 0, std::ssize(event.steps) - 1))];
    title->SetText(Engine::Translate(event.EventName));
    icon->SetSprite(event.Icon());
    description->SetText(Base::Format(Engine::Translate(descriptionLocalizationKey), current.TargetCount,
                                      Engine::Translate(event.StartEventWindowItemCollectedLocalizationKey)));
    // Past the last step, progress no longer belongs to the step on display, so the bar is shown
    // full instead.
    const bool isFull = step >= std::ssize(event.steps);
    ShowProgress(*bar, *barText, isFull ? current.TargetCount : progress, current.TargetCount);
    bar->Object().SetActive(true);
    prize->Show(current.PackRewardInfo, tooltip.Get());
    timer->Show(std::move(timeLeft));
    lock->SetActive(false);
    tooltip->Hide(true);
}

// Has no progress or reward to show, so the bar and prize are hidden and the timer gets a fixed
// text instead of a function. Show brings these parts back.
void CascadeEventStartWindow::ShowLocked(const CascadeEventConfig& event, int level) {
    title->SetText(Engine::Translate(event.EventName));
    icon->SetSprite(event.Icon());
    description->SetText(Base::Format(Engine::Translate("eventsannouncer.info"), level));
    bar->Object().SetActive(false);
    prize->Hide();
    timer->Show("00:00");
    lock->SetActive(true);
    tooltip->Hide(true);
}

// --- CascadeEventView

void CascadeEventView::Describe(Base::Fields& f) {
    FIELDS(f, prize, number, slotIcon, slotCompleteIcon, bar, barText, check, lock, active, button, topLine, bottomLine,
           fillTime);
}

void CascadeEventView::Created() {
    click = button->Clicked.Subscribe([this] {
        if (lock->IsActive()) ShakeLock(*lock, "");
        // The prize explains itself if it can; otherwise the owner of the list is told and shows
        // its own tooltip at this row.
        if (!prize->Explain()) LockTouched.Raise();
        PlaySound("NotificationPopupShow");
    });
}

// A negative progress marks a step that is not reached yet: the row is locked. Zero already means
// an active step.
void CascadeEventView::Show(int stepNumber, int progress, int target) const {
    const bool isActive = progress >= 0;
    number->SetText(std::to_string(stepNumber));
    active->SetActive(isActive);
    bar->Object().SetActive(true);
    bar->SetValue(0); // the window shows the progress above the list
    barText->SetText(std::to_string(target));
    SetCompleted(false);
    lock->SetActive(!isActive);
    prize->LetTouchesThrough();
    // An active row without a tooltip has nothing to answer a touch with. A locked row stays
    // touchable, so that it can shake its lock.
    button->SetInteractable(!isActive || prize->HasTooltip());
}

// Hides the prize, which the list window has filled beforehand for completed rows too.
void CascadeEventView::ShowCompleted(int stepNumber, int target) const {
    number->SetText(std::to_string(stepNumber));
    active->SetActive(false);
    ShowProgress(*bar, *barText, target, target);
    SetCompleted(true);
    lock->SetActive(false);
    prize->Hide();
    button->SetInteractable(false);
}

void CascadeEventView::SetCompleted(bool isCompleted) const {
    for (const auto& part : {check, slotCompleteIcon}) part->SetActive(isCompleted);
    slotIcon->SetActive(!isCompleted);
}

// The list grows upwards, so the line to the next step is the top one.
void CascadeEventView::Connect(bool hasNext, bool hasPrevious) const {
    topLine->SetActive(hasNext);
    bottomLine->SetActive(hasPrevious);
}

// Empties the bar that ShowCompleted has filled, and fills it again after the delay. The returned
// end time serves as the delay of the next row, so rows fill one after another.
float CascadeEventView::PlayCompleted(float delay) const {
    bar->SetValue(0);
    Engine::Over(fillTime, [this](float fraction) { bar->SetValue(fraction); }).SetDelay(delay).TieTo(Object());
    return delay + fillTime;
}

// --- CascadeEventWindow

void CascadeEventWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, title, timer, list, rows, rowSample, tooltip, lockedTooltip, infoButton, icon, bar, barText, prize);
}

void CascadeEventWindow::OnInitialize() {
    clicks += infoButton->Clicked.Subscribe([this] {
        if (Ui().TryToLockChannel() && OnInfo) OnInfo();
    });
}

/// Hides the info button when the event is over.
void CascadeEventWindow::Update() {
    // isOver is empty until Show has been called.
    if (isOver) infoButton->Object().SetActive(!isOver());
}

void CascadeEventWindow::Show(const CascadeEventConfig& event, const CascadeEventStorage& save,
                              std::function<std::string()> timeLeft, std::function<bool()> isNowOver) {
    isOver = std::move(isNowOver);
    title->SetText(Engine::Translate(event.EventName));
    timer->Show(std::move(timeLeft));
    tooltip->Hide(true);
    lockedTooltip->Hide(true);
    // The rows are kept between calls, so old subscriptions must go first, or one touch would be
    // handled several times.
    rowClicks.Clear();
    float delay = 0;
    const int count = static_cast<int>(event.steps.size()), current = save.CascadeEventCurrentStep;
    while (std::ssize(rows->Children()) < count) Engine::Copy(*rowSample, rows.Get());
    // With 5 rows, step 0 is child 4 and step 4 is child 0.
    const auto rowOf = [&](int step) -> Engine::SceneObject& { // the first step is the lowest row
        return rows->Child(rows->ChildCount() - 1 - static_cast<std::size_t>(step));
    };
    // Rows left over from a longer event are hidden. With 7 rows and 5 steps, these are children 1
    // and 0, at the top.
    for (int i = 0; i < std::ssize(rows->Children()); ++i) rowOf(i).SetActive(i < count);
    for (int i = 0; i < count; ++i) {
        const auto& step = event.steps[static_cast<std::size_t>(i)];
        auto& row = *rowOf(i).Get<CascadeEventView>();
        row.prize->Show(step.PackRewardInfo, tooltip.Get());
        row.Connect(i + 1 < count, i > 0);
        rowClicks += row.LockTouched.Subscribe([this, &row] { lockedTooltip->ShowAt(row.prize->Object()); });
        // The current step gets its saved progress, and later ones get -1, which locks them.
        if (i >= current) {
            row.Show(i + 1, i == current ? save.CascadeEventCurrentStepProgress : -1, step.TargetCount);
            continue;
        }
        row.ShowCompleted(i + 1, step.TargetCount);
        // Completed steps that were not presented yet fill in turn. With LastPresentedStepNumber 1
        // and current 3, row 0 is simply full, row 1 starts at once, and row 2 starts after
        // fillTime. The save is only read here, so the caller has to advance that number.
        if (i >= save.LastPresentedStepNumber) delay = row.PlayCompleted(delay);
    }
    // When all steps are done, current equals count, and the last step is shown with a full bar.
    const auto& shownStep = event.steps[static_cast<std::size_t>(std::clamp(current, 0, count - 1))];
    icon->SetSprite(event.Icon());
    prize->Show(shownStep.PackRewardInfo, tooltip.Get());
    ShowProgress(*bar, *barText, current < count ? save.CascadeEventCurrentStepProgress : shownStep.TargetCount,
                 shownStep.TargetCount);
    // Rows may just have been added or hidden, so the layout must be up to date before the scroll
    // position is worked out from it.
    LayoutUtils::ForceUpdateLayout(list->Object());
    ScrollToCenter(*list, *rowOf(std::clamp(current, 0, count - 1)).Rectangle());
}

} // namespace Dodi
