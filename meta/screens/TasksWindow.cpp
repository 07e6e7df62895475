/*
 * Runs the window that lists the quests of a room, the animations of its rows, and a small window
 * for players who need more stars. Show stores the new contents, first rebuilds the rows the
 * player saw last, and then starts a routine that marks and removes finished quests before the new
 * ones appear. Presses leave through signals, and the owner answers with calls such as
 * ShowTransaction or CompleteFilmAndClose, which run as routines on the same rows. While these
 * play, canvasGroup blocks input. OnHide takes down rows, routines and subscriptions, and Show
 * runs it first to start from an empty list.
 */
#include "meta/screens/TasksWindow.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Ui.h"
#include "engine/ui/UiMoves.h"
#include "match3/screen/guide/TutorialHand.h"
#include "meta/quests/RoomQuests.h"
#include "meta/screens/MetaScreen.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/AdsChestPopup.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Counter.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

// A quest

static constexpr float Step = 0.07f; // seconds for one step of the button's animations

void QuestTaskView::Describe(Base::Fields& f) {
    FIELDS(f, taskText, buttonText, beginText, taskIcon, buttonPriceIcon, button, filmIcon, completeSign,
           punchStartScale, punchEndScale, punchCurve, appearMarkTime, appearMarkVfxKey);
}

// Can be called again on an existing row, as AddTasks does to update prices. A price of 3 shows
// the number and the star icon; a price of 0 hides both and shows beginText instead. Without an
// IconRef the sprite that is already there stays.
void QuestTaskView::Show(const QuestTaskData& task, int price) {
    taskText->SetText(App().languages.GetLocalizedText(task.TextId));
    buttonText->SetText(std::to_string(price));
    for (auto* part : {&buttonText->Object(), buttonPriceIcon.Get()}) part->SetActive(price > 0);
    beginText->SetActive(price <= 0);
    if (task.IconRef) taskIcon->SetSprite(App().content.Load<Engine::Sprite>(task.IconRef.Address()));
    taskIcon->SetEnabled(taskIcon->GetSprite() != nullptr); // an image without a sprite would be a white square
}

// Show with price 0 switches beginText on, so it has to be switched off afterwards. Listen must
// come last: it chooses the kind of subscription by whether filmIcon is active, and the one made
// by Enabled may date from before that.
void QuestTaskView::ShowFilm(const QuestTaskData& task) {
    Show(task, 0);
    beginText->SetActive(false);
    filmIcon->SetActive(true);
    Listen();
}

/// A quest can be started only once until the row is shown again. Video ads can be watched repeatedly.
void QuestTaskView::Listen() {
    const auto press = [this] { PressButtonAction.Raise(); };
    pressed = filmIcon->IsActive() ? button->Clicked.Subscribe(press) : button->Clicked.SubscribeOnce(press);
}

void QuestTaskView::InEffect(bool isEnd) {
    PlayEffectAt("ui/Sparks", Object(), *buttonPriceIcon); // not at the button, which disappears with the last star
    App().haptics.Play(Engine::Haptic::Medium);
    App().tweens.CompleteAll(button->Object()); // the previous star may still be shaking the button
    if (isEnd) {
        PlayButtonHide();
        return;
    }
    // Shrinks the button to 0.9 and lets it return to 1, one Step each, so 0.14 seconds per star.
    // The sequence is tagged with the same object that CompleteAll gets above, which lets the next
    // star end it early.
    const auto scale = [this](float size) {
        return Engine::ScaleTo(button->Object(), Vector3::One * size, Step).SetEase(Ease::InSine);
    };
    Engine::Sequence landing = Engine::NewSequence();
    landing.Append(scale(0.9f)).Append(scale(1)).SetTag(button->Object()).TieTo(button->Object());
}

// Takes 0.75 of a Step, about 0.05 seconds. The button is scaled to zero but stays active.
// InEffect lets this run on its own, while CompleteFilmAndClose waits for it before the mark
// appears.
Engine::Tween QuestTaskView::PlayButtonHide() {
    return Engine::ScaleTo(button->Object(), Vector3::Zero, 0.75f * Step).SetEase(Ease::InSine);
}

// The mark shrinks onto the row. With the default values it starts at scale 2.3 and reaches 1
// after half of the 2 seconds, where the curve reaches 1. The sparks fly at 2 * 0.5 = 1 second,
// just when it lands. The rest of the time the mark stands still, and callers that await the tween
// wait for that too.
Engine::Tween QuestTaskView::PlayChecked() {
    UiManager::Instance()->SoundManager().Play("QuestControlChecked");
    const auto grow = [this](float progress) {
        completeSign->SetLocalScale(Vector3::One * Base::Mix(punchStartScale, punchEndScale, punchCurve.At(progress)));
    };
    // Sets the starting scale before the mark becomes visible, or it could be seen at its old size
    // first.
    grow(0);
    completeSign->SetActive(true);
    Engine::CallAfter(appearMarkTime * appearMarkVfxKey, *this, [this] { PlayEffect("ui/Sparks", *completeSign); });
    return Engine::Over(appearMarkTime, grow).TieTo(Object());
}

Engine::Routine QuestTaskView::PlayCompleted() {
    button->Object().SetActive(false);
    co_await Engine::Seconds(0.1);
    co_await PlayChecked();
    co_await Engine::Seconds(0.1);
    Engine::FadeTo(Object().GetOrAdd<Engine::CanvasGroup>(), 0, 0.25f);
    co_await Grow(0, 0.25f).SetEase(Ease::InSine);
}

/// Scales the row. The rows below it move along.
Engine::Tween QuestTaskView::Grow(float size, float seconds) {
    return Engine::ScaleTo(Object(), Vector3::One * size, seconds).OnStep([this] {
        // A new scale alone doesn't ask for a layout, so the rectangle is marked at each step.
        Object().Rectangle()->MarkForLayout();
    });
}

// Fades in while growing slightly too large, to 1.1, and then settles at 1, half a second in
// total. ShowNewRow has made the row transparent already, before waiting for the panel.
Engine::Routine QuestTaskView::PlayShow() {
    auto& group = Object().GetOrAdd<Engine::CanvasGroup>();
    group.SetAlpha(0);
    Engine::FadeTo(group, 1, 0.3f);
    co_await Grow(1.1f, 0.3f).SetEase(Ease::InSine);
    co_await Grow(1, 0.2f);
}

// The window

void TasksWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, title, progressText, progress, taskContainer, questTaskSample, canvasGroup, chestButton, adsChestPanel,
           tooltip, tasksLeft, rewardSample, stars, taskStartMarker, panel, mostHeight, finger, allDone,
           tutorialStarOffset, tutorialStarOffsetBorder);
}

/// Returns the height with which the panel shows all rows.
float TasksWindow::HeightForRows() const {
    // What the panel needs besides the visible part of the list. With a panel of 800 and a list
    // area of 600 this is 200, so rows of 700 ask for a panel of 900, and rows of 100 for 220 +
    // 200 = 420.
    const float heightAroundRows = panel->Height() - taskContainer->Parent()->Rectangle()->Height();
    constexpr float leastHeight = 220; // also while new rows have yet to appear
    return std::max(taskContainer->Rectangle()->Height(), leastHeight) + heightAroundRows;
}

/// Adapts the height of the panel to its rows: gradually, but at once while the window opens.
void TasksWindow::LateUpdate() {
    // The place is computed anew in each frame, since the row moves with layout and scrolling.
    // This comes before the check of the panel, so the hand also works in a window without one.
    if (tutorialRow)
        finger->Tap(Object().WorldToLocal(tutorialRow->Button().Object().LocalToWorld({10, -20, 0})).XY());
    else
        finger->Hide();
    if (!panel) return;
    constexpr float opening = 0.1f, speed = 2400; // seconds, and units in one
    const auto& clock = App().clock;
    const bool isOpening = clock.UnscaledNow() - shownAt < opening;
    if (isOpening) Engine::Ui::LayOut(*taskContainer); // the rows were created just now
    // While the window opens, a step of mostHeight is enough to reach the target in one frame.
    // Later the step is 2400 units a second, for example 40 in a frame of 1/60 second.
    const float step = isOpening ? mostHeight : speed * clock.UnscaledDelta();
    // Beyond mostHeight the panel stops growing, and the mask then cuts off the rows that don't
    // fit.
    const float targetHeight = std::min(HeightForRows(), mostHeight);
    panel->SetHeight(std::clamp(targetHeight, panel->Height() - step, panel->Height() + step));
    // The mark of a completed quest starts outside its row, so the mask is switched off while all rows fit.
    if (auto* const mask = taskContainer->Parent()->Get<Engine::Mask>())
        mask->SetEnabled(HeightForRows() > panel->Height());
}

void TasksWindow::OnInitialize() {
    clicks += chestButton->Clicked.Subscribe([this] { ShowChest(); });
    clicks += adsChestPanel->OnClaimPressed.Subscribe([this] { OnAdsChestClaimedPressed.Raise(); });
}

// Also used by Show as a reset. The routines are stopped first, because they work on the rows that
// are destroyed below. shownProgress is kept on purpose: the next PlayProgressAnimation needs to
// know whether a bar was shown before.
void TasksWindow::OnHide() {
    StopRoutines();
    sounds.StopAllPlayingSounds();
    rowClicks.Clear();
    tutorialRow = nullptr;
    contents.onRoomFinished = {}; // its owner no longer waits for the full bar
    taskStartMarker->SetActive(false);
    for (auto& row : taskContainer->Children()) row->Destroy();
    rows.clear();
}

std::function<void()> TasksWindow::OnCloseRequestedByBackButton() {
    return [this] {
        // Checked when the button is pressed, not when this function is handed out. Show removes
        // the close button in the tutorial and after the last quest of a room.
        if (closeButton->CanBeUsed()) Ui().HideActiveFrame(*this);
    };
}

void TasksWindow::Show(Contents newContents) {
    // Must come before contents is replaced, since OnHide clears contents.onRoomFinished and would
    // otherwise erase the new callback.
    OnHide(); // the window may be open already
    // Starts the short period in which LateUpdate sets the height at once.
    shownAt = App().clock.UnscaledNow();
    contents = std::move(newContents);
    title->SetText(contents.title);
    closeButton->Object().SetActive(!contents.isTutorial && !contents.onRoomFinished);
    chestButton->Object().SetActive(!contents.chest.empty());
    ShowStars();
    // After the last quest the bar keeps its old value here, and FillUp animates it from there.
    if (!contents.onRoomFinished) SetProgress(contents.completed, contents.count);
    // With A and B in `before` and B and C in `tasks`, the window opens with A and B. UpdateRows
    // then marks and removes A and adds C.
    for (const Quest* quest : contents.before) {
        const auto row = std::ranges::find(contents.tasks, quest, &Row::quest);
        // A quest that is still open shows its current price. One that is missing from `tasks` is
        // completed and shows its own Price until it leaves.
        AddRow(quest, *quest->data).Show(*quest->data, row == contents.tasks.end() ? quest->Price : row->price);
    }
    if (contents.film) AddRow(nullptr, *contents.film).ShowFilm(*contents.film);
    // The row of a video ad counts as well: with one, the text stays hidden even if no quest is
    // left.
    allDone->SetActive(rows.empty() && contents.tasks.empty());
    if (auto* const list = taskContainer->GetAbove<Engine::ScrollView>()) list->SetPosition(Engine::Axis::Vertical, 1);
    StartRoutine(contents.onRoomFinished ? FillUp() : UpdateRows());
}

QuestTaskView& TasksWindow::AddRow(const Quest* quest, const QuestTaskData& task) {
    QuestTaskView& view = Engine::Copy(*questTaskSample, taskContainer.Get());
    view.Object().SetName(task.ID);
    rows.push_back({quest, &view});
    // Only the video ad checks TryToLockChannel(): a quest must react even right after the touch that has opened the
    // window.
    rowClicks += view.PressButtonAction.Subscribe([this, quest] {
        // A null quest stands for the video ad. Its signal is raised only if the channel could be
        // locked; otherwise the press is ignored.
        if (!quest) return Ui().TryToLockChannel() ? FilmClicked.Raise() : void();
        // Without a row, LateUpdate hides the hand.
        tutorialRow = nullptr;
        QuestButtonClicked.Raise(*quest);
    });
    return view;
}

// Compares addresses, so a quest must be the same object as in the contents. ViewOf(nullptr) finds
// the row of the video ad, and the result is null if there is no such row.
QuestTaskView* TasksWindow::ViewOf(const Quest* quest) const {
    const auto found = std::ranges::find(rows, quest, &Shown::quest);
    return found == rows.end() ? nullptr : found->view.Get();
}

/// Rows that exist already only get their new prices.
std::vector<Engine::RoutineHandle> TasksWindow::AddTasks(bool areNew) {
    // With `areNew`, missing rows are animated and their routines returned, so that UpdateRows can
    // wait for them. Otherwise they are simply there, and the list stays empty.
    std::vector<Engine::RoutineHandle> appearing;
    for (const auto& [quest, price] : contents.tasks) {
        QuestTaskView* view = ViewOf(quest);
        const bool isNew = !view;
        if (isNew) view = &AddRow(quest, *quest->data);
        view->Show(*quest->data, price);
        if (!isNew || !areNew) continue;
        appearing.push_back(StartRoutine(ShowNewRow(view)));
    }
    QuestTaskView* film = areNew ? nullptr : ViewOf(nullptr); // new rows are added below all others
    if (film) film->Object().SetAsLastSibling();
    return appearing;
}

/// Lets a new row appear as soon as the panel has grown enough for all rows.
Engine::Routine TasksWindow::ShowNewRow(Engine::Ref<QuestTaskView> row) {
    // The row is transparent but already takes up space in the layout. That raises HeightForRows,
    // and LateUpdate lets the panel grow towards it.
    row->Object().GetOrAdd<Engine::CanvasGroup>().SetAlpha(0);
    Engine::Ui::LayOut(*taskContainer);
    // Waits until less than 1 unit is missing, for a target of 900 until the height exceeds 899.
    // The limit of mostHeight matters: a panel with a longer list never reaches the height for all
    // rows, and the wait would not end.
    co_await Engine::Until([this] { return !panel || panel->Height() > std::min(HeightForRows(), mostHeight) - 1; });
    // The row may have been destroyed during the wait.
    if (!row) co_return;
    sounds.Play("QuestControlShow");
    co_await row->StartRoutine(row->PlayShow());
}

/// Marks and removes completed quests, and then shows the new ones. No button works until all rows are there.
Engine::Routine TasksWindow::UpdateRows() {
    // The row of the video ad has no quest and thus is never taken for a completed one.
    const auto isDone = [this](const Shown& row) {
        return row.quest && std::ranges::find(contents.tasks, row.quest, &Row::quest) == contents.tasks.end();
    };
    std::vector<Engine::RoutineHandle> leaving;
    // Starts the animations of all completed rows before waiting for the first, so that they leave
    // together.
    for (const Shown& row : rows)
        if (isDone(row)) leaving.push_back(row.view->StartRoutine(row.view->PlayCompleted()));
    canvasGroup->SetInteractable(leaving.empty());
    for (const auto& row : leaving) co_await row;
    for (const Shown& row : rows)
        if (isDone(row)) row.view->Object().Destroy();
    // The objects are destroyed before this, because erasing the entries drops the references to
    // them.
    std::erase_if(rows, isDone);
    for (const auto& row : AddTasks(!leaving.empty())) co_await row;
    canvasGroup->SetInteractable(true);
    // Set only after the animations, so the hand doesn't point at a row that is still moving.
    if (contents.isTutorial && !contents.tasks.empty()) tutorialRow = ViewOf(contents.tasks.front().quest);
}

Engine::Routine TasksWindow::FillUp() {
    // Not awaited: the last row gets its mark while the bar fills up.
    StartRoutine(UpdateRows());
    constexpr float seconds = 1.2f; // by then, the mark of the last task has landed
    co_await PlayProgressAnimation(contents.completed, contents.count, seconds);
    co_await Engine::NextFrame();                        // if the bar is full at once, the window needs time to open
    const auto onRoomFinished = contents.onRoomFinished; // may close this window
    onRoomFinished();
}

void TasksWindow::SetProgress(int completed, int count, bool useTutorialOffset) {
    contents.completed = completed;
    contents.count = count;
    shownProgress = completed;
    // ProgressAt would return at least its minimum, so a room without completed quests gets its
    // empty bar here. The count has to be stored before, since ProgressAt divides by it.
    progress->SetValue(completed > 0 ? ProgressAt(completed, useTutorialOffset) : 0);
    ShowCount(completed);
}

// With 4 of 10 completed and a bar shown before, the bar is first set to 3 of 10, and then grows
// from 0.3 to 0.4. The text changes from 3/10 to 4/10 after half of the time. If no bar was shown,
// it is set to 4 of 10 at once and the returned tween is empty.
Engine::Tween TasksWindow::PlayProgressAnimation(int completed, int count, float duration, bool useTutorialOffset) {
    const bool wasShown = shownProgress > 0;
    SetProgress(wasShown ? completed - 1 : completed, count, wasShown && useTutorialOffset);
    if (!wasShown) return {};
    // SetProgress has just stored one quest less, but ShowChest computes the remaining quests from
    // this.
    contents.completed = completed;
    // A full bar is remembered as 0, so the bar of the next room doesn't grow from it.
    shownProgress = completed == count ? 0 : completed;
    PlayEffect("ui/Sparks", progress->Object());
    const float from = ProgressAt(completed - 1, useTutorialOffset), to = ProgressAt(completed, useTutorialOffset);
    const auto grow = [this, from, to, completed](float fraction) {
        progress->SetValue(Base::Mix(from, to, fraction));
        if (fraction > 0.5f) ShowCount(completed);
    };
    return Engine::Over(duration, grow).TieTo(Object());
}

// 1 of 20 would be 0.05 and is raised to 0.09. With the default tutorial offset, 2 of 10 becomes
// 0.2 - 0.15 = 0.05, and 1 of 10 becomes 0. Above the border nothing is taken off: going from 4 to
// 5 of 10, the bar grows from 0.25 to 0.5 instead of from 0.4. A count of 0 is treated as 1 to
// avoid dividing by zero.
float TasksWindow::ProgressAt(int completed, bool useTutorialOffset) const {
    constexpr float minProgress = 0.09f; // a shorter bar wouldn't look like one
    const float total = static_cast<float>(std::max(contents.count, 1));
    const float value = std::clamp(static_cast<float>(completed) / total, minProgress, 1.0f);
    const bool isReduced = useTutorialOffset && value <= tutorialStarOffsetBorder;
    return isReduced ? std::max(value - tutorialStarOffset, 0.0f) : value;
}

void TasksWindow::ShowCount(int completed) const {
    progressText->SetText(Base::Format("{0}/{1}", completed, contents.count));
}

// --- chests

void TasksWindow::ShowChest() {
    // With 7 of 10 completed, the text speaks of 3 quests. It is hidden when none remains.
    const int remaining = contents.count - contents.completed;
    tasksLeft->SetText(Base::Format(Engine::Translate("taskswindow.chest"), remaining));
    tasksLeft->Object().SetActive(remaining > 0);
    ListRewards(*tooltip, *rewardSample, contents.chest, chestButton->Object());
}

void TasksWindow::SetAdsPanel(bool isShown) const { adsChestPanel->Object().SetActive(isShown); }

void TasksWindow::SetAdsChestPanelData(int current, int overall, bool isAnimate) const {
    // The first number is where the display starts. Animating 3 watched ads passes 2 and 3; with
    // none watched, both are 0.
    adsChestPanel->SetData(isAnimate ? std::max(current - 1, 0) : current, current, overall);
}

Vector3 TasksWindow::GetAdsChestPosition() const { return adsChestPanel->ChestPlace(); }

// --- stars

/// Copies the counter of the home screen, from which the player seems to pay. Without that screen the counter is
/// hidden.
void TasksWindow::ShowStars() {
    const auto* screen = Ui().FindActiveFrame<MetaScreen>("MetaScreen");
    stars->Object().SetActive(screen);
    if (screen) stars->SetCount(screen->StarsCounter().Count());
}

void TasksWindow::SetStarsCounterValue(int count) { stars->SetCount(count); }

void TasksWindow::ShowTransaction(const Quest& quest, int count, std::function<void()> done) {
    QuestTaskView* view = ViewOf(&quest);
    // Nothing has to fly for a free quest or one without a row, so it can begin immediately.
    if (!view || count < 1) return done();
    StartRoutine(PayStars(view, count, std::move(done)));
}

Engine::Routine TasksWindow::PayStars(Engine::Ref<QuestTaskView> view, int count, std::function<void()> done) {
    // Input stays off when this routine ends. UpdateRows switches it on when the window is shown
    // anew.
    canvasGroup->SetInteractable(false);
    // Stars may land in portions, so what is left is counted across the calls. For 5 stars in
    // portions of 2, 2 and 1 it falls to 3, 1 and 0, and only the last call makes the button
    // disappear.
    const auto remaining = std::make_shared<int>(count);
    co_await stars->Pay(Object(), "flights/PaidStars", view->PriceIcon(), count, [view, remaining](int portion) {
        if (view) view->InEffect((*remaining -= portion) == 0);
    });
    co_await Engine::Seconds(0.15); // the player sees that the price is paid
    done();
}

void TasksWindow::AnimateQuestRewardToStarMetaContainer(int finalAmount, float startDelay,
                                                        std::function<void()> onComplete) {
    canvasGroup->SetInteractable(false);
    // Starts from the number on the home screen; the final amount appears when the star lands.
    ShowStars();
    sounds.Play("HudStarEarn");
    App().haptics.Play(Engine::Haptic::Light);
    taskStartMarker->SetActive(true);
    StartRoutine([this, finalAmount, startDelay, onComplete = std::move(onComplete)]() -> Engine::Routine {
        co_await Engine::Seconds(startDelay);
        // The marker shows the star during the delay. It is hidden as the flying star starts from
        // the same position.
        taskStartMarker->SetActive(false);
        co_await Fly(Object(), {.trajectory = "flights/TaskStar",
                                .sprite = stars->Picture(),
                                .from = taskStartMarker->Position(),
                                .to = &stars->Icon(),
                                .onLanded = [self = Engine::Ref(this), finalAmount](int) {
                                    // The flight may land after the window is gone.
                                    if (!self) return;
                                    self->stars->ShowCount(finalAmount);
                                    if (auto* screen = self->Ui().FindActiveFrame<MetaScreen>("MetaScreen"))
                                        screen->SetGemsData(finalAmount);
                                }});
        canvasGroup->SetInteractable(!contents.onRoomFinished); // after the last quest the chest is about to open
        if (onComplete) onComplete();
    });
}

void TasksWindow::CompleteFilmAndClose(std::function<void(std::optional<Vector3> from)> done) {
    canvasGroup->SetInteractable(false);
    StartRoutine([this, done = std::move(done)]() -> Engine::Routine {
        std::optional<Vector3> from;
        if (QuestTaskView* film = ViewOf(nullptr)) {
            // Read now, because hiding the window destroys its rows. Without a row for the video
            // ad `from` stays empty, and the window closes without animation.
            from = film->Object().Position();
            co_await film->PlayButtonHide();
            co_await film->PlayChecked();
        }
        Ui().HideActiveFrame(*this);
        done(from);
    });
}

// Too few stars

void EarnStarsWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, playButton, title, hint);
}

void EarnStarsWindow::OnInitialize() {
    clicks += playButton->Clicked.Subscribe([this] {
        // A press is ignored while the channel can't be locked.
        if (Ui().TryToLockChannel()) OnPlayPressed.Raise();
    });
}

// `hintTerm` is a key for the translation, not the text itself.
void EarnStarsWindow::SetData(bool isShowEarnStarsTitle, const std::string& hintTerm) const {
    title->SetText(Engine::Translate(isShowEarnStarsTitle ? "match3.earnstars.title" : "match3.earnstars.title_nes"));
    hint->SetText(Engine::Translate(hintTerm));
}

} // namespace Dodi
