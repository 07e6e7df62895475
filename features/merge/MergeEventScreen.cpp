/*
 * Draws an event's reward stages as a scrolling list with a progress bar running through the rows,
 * and presents what the player claims. Show() starts from the points seen last time, and FillBar()
 * then animates towards the current ones, redrawing the rows in view through ShowStages(). A touch
 * on a row comes back as a signal and either leaves through OnClaim or opens an explanation;
 * PlayClaim() later shows the result of a claim. The drawing works from shownPoints, not from the
 * player's real points, and needs the event that Show() sets and OnHide() clears. The routines
 * wait for each other through scrollBlocker, canClaimCard and isStagePressed.
 */
#include "features/merge/MergeEventScreen.h"

#include "base/Interpolation.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiMoves.h"
#include "features/common/EventWidget.h"
#include "features/common/InstructionWindow.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/tutorials/Tips.h"
#include "ui/widgets/Buttons.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"
#include "widgets/Vibrations.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace Dodi {

using Base::Vector3;
using Engine::App;

// --- a stage

void MergeEventScreenRewardItem::Describe(Base::Fields& f) {
    FIELDS(f, prize, claimButton, way, card, glow, check, lock, pointsNumber, progressBarSerif, row, content,
           rewardAnimator, flight, rewardItemsContainer, furtherRewards, lockedCardFX, unlockedCardFX, cardBackground,
           collectedItemAlpha, claimAudio, lockedAudio, treasureAnnouncerVibrationSequence);
}

void MergeEventScreenRewardItem::Created() {
    connections += claimButton->Clicked.Subscribe([this] { Claimed.Raise(); });
    connections += row->Clicked.Subscribe([this] { OnRowClicked(); });
}

// While the claim button is visible, the whole row acts as that button. Otherwise one touch can
// both shake the lock and explain the stage.
void MergeEventScreenRewardItem::OnRowClicked() {
    if (claimButton->Object().IsActive()) return Claimed.Raise();
    const bool isLocked = lock->Object().IsActive(), isClaimed = check->IsActive();
    if (isLocked) ShakeLock(lock->Object(), lockedAudio.c_str());
    // Card stages skip Explain(), so touching a locked one raises Explained. The tutorial relies
    // on this: it waits for isStagePressed, which the handler of that signal sets.
    if (isLocked && !isClaimed && !card->IsActive() && prize->Explain()) return; // a chest lists its content
    const char* term = isClaimed          ? "merge.tooltip.reward_already_claimed"
                       : card->IsActive() ? "merge.eventscreen.collectpoints.card"
                                          : "merge.eventscreen.collectpoints";
    Explained.Raise(Engine::Translate(term));
}

// Runs again for the same row on every step of the filling bar, so the costly parts are built only
// when the stage number changes. Whether the stage counts as reached depends on `points`, the
// value on display, while the claimed state comes from the event's record.
void MergeEventScreenRewardItem::Show(const EventInstance& event, int stage, float points, float barEnd,
                                      RewardListTooltip* tooltip) {
    const EventRewardsStage& config = event.Stage(stage);
    const auto requiredPoints = static_cast<float>(event.PointsFor(stage));
    const bool isReached = points >= requiredPoints, isClaimed = event.IsClaimed(stage);
    // A row starts with shownStage = -1, so its first call always enters this block. Later calls
    // leave the prizes, the color and the number alone, and change the lock only through Enable().
    if (std::exchange(shownStage, stage) != stage) {
        ShowPrizes(config, tooltip);
        row->Object().Get<Engine::Image>()->SetColor(config.IsGivingCard ? cardBackground : Base::Color::White);
        pointsNumber->SetText(Base::ToText(Base::Round(requiredPoints)));
        lock->Object().SetActive(!isReached);
    }
    lock->Enable(!isReached);
    content->SetAlpha(isClaimed ? collectedItemAlpha : 1);
    // Each row draws its own share of the bar. With barEnd = 2.25, row 1 is full, row 2 is filled
    // to a quarter and row 3 is empty.
    way->SetFillAmount(Base::Clamp01(barEnd - static_cast<float>(stage)));
    // A reached stage is in one of two states: claimable, with button and glow, or claimed, with
    // the check mark and dimmed content.
    claimButton->Object().SetActive(isReached && !isClaimed);
    glow->SetActive(isReached && !isClaimed);
    check->SetActive(isClaimed);
    row->Object().Get<ButtonPlaySound>()->SoundType = isClaimed ? ButtonSoundTypes::Custom : ButtonSoundTypes::Default;
    progressBarSerif->SetActive(!isReached);
    lockedCardFX->SetActive(!isReached);
    unlockedCardFX->SetActive(isReached && !isClaimed);
}

/// Shows all rewards in a row, which is scaled down if there are many. If the stage gives a card, only the card is
/// shown.
void MergeEventScreenRewardItem::ShowPrizes(const EventRewardsStage& stage, RewardListTooltip* tooltip) const {
    constexpr float FullSizeCount = 3;
    // Fewer than two rewards count as a single prize. This also covers an empty list, for which
    // subspan(1) would be out of range.
    const bool hasSinglePrize = stage.IsGivingCard || !stage.PackRewardViewId.empty() || stage.Rewards.size() < 2;
    const auto further = hasSinglePrize ? std::span<const RewardInfo>() : std::span(stage.Rewards).subspan(1);
    prize->Show({stage.PackRewardViewId, stage.Rewards}, tooltip);
    // The row's own button lies behind the prize and has to receive the touch, so that
    // OnRowClicked() can decide what happens.
    prize->LetTouchesThrough();
    prize->Object().SetActive(!stage.IsGivingCard);
    ShowRewards(*furtherRewards, "ui/Reward", further);
    furtherRewards->SetActive(!further.empty());
    card->SetActive(stage.IsGivingCard);
    // The count includes the main prize. Five rewards give 4 further ones and a count of 5, so the
    // scale is 3 / 5 = 0.6; up to three rewards keep their full size.
    const float count = static_cast<float>(further.size()) + 1;
    rewardItemsContainer->SetLocalScale(Vector3::One * std::min(1.0f, FullSizeCount / count));
}

void MergeEventScreenRewardItem::PlayUnlock() {
    rewardAnimator->Play("Base Layer.MergeItemRewardUnlock");
    PlayEffect("ui/Sparks", lock->Object());
    for (const char* sound : {"ui_meta_treasure_announcer", "chain_unlock"}) PlaySound(sound);
    StartVibrationSequence(treasureAnnouncerVibrationSequence);
}

void MergeEventScreenRewardItem::PlayClaimed(std::span<const RewardInfo> rewards) const {
    constexpr float FadeSeconds = 0.4f;
    rewardAnimator->Play("Base Layer.MergeRewardItemCollected");
    // PlayClaim() has already redrawn the row as claimed, which dimmed the content. It is set back
    // to full alpha so that the fade has somewhere to start.
    content->SetAlpha(1);
    Engine::FadeTo(*content, collectedItemAlpha, FadeSeconds);
    PlaySound(claimAudio);
    if (!rewards.empty()) flight->Play(rewards);
}

void MergeEventScreenRewardItem::SetPressAnimation(bool isOn) const {
    // PressButtonAnimation is optional on both buttons, so a missing one is skipped.
    for (const Engine::Button* button : {row.Get(), claimButton.Get()})
        if (auto* animation = button->Object().Get<PressButtonAnimation>()) animation->SetEnabled(isOn);
}

Engine::SceneObject& MergeEventScreenRewardItem::ClaimButton() const { return claimButton->Object(); }
Engine::SceneObject& MergeEventScreenRewardItem::Row() const { return row->Object(); }

// --- the screen

static constexpr const char* Locker = "MergeEventScreenTutorial";

void MergeEventScreen::Describe(Base::Fields& f) {
    // The album panel is described into the same set of fields as the screen itself.
    BaseFrame::Describe(f);
    album.Describe(f);
    FIELDS(f, title, pointsText, pointsIcon, shade, list, stagesRoot, stageSample, tooltip, explanation, scrollBlocker,
           collectionHints, tutorial, animationDelay, progressDurationForPoints, progressDurationForMaxPoints,
           maxPointsThresholdForDuration, scrollVelocityThreshold, firstCardTutorial, rewardsHighlightTutorial,
           quitHighlightTutorial);
}

void MergeEventScreen::OnInitialize() {
    clicks += closeButton->Clicked.Subscribe([this] { Ui().HideActiveFrame(*this); });
    album.Initialize(Ui(), *scrollBlocker);
}

// Also resets what an earlier visit may have left behind: OnHide() stops routines wherever they
// are, so a card presentation or a tutorial step may never have reached the lines that release
// canClaimCard, hide the tip or allow dragging again.
void MergeEventScreen::Show(EventInstance& newEvent) {
    event = &newEvent;
    canClaimCard = true;
    const std::string name = Engine::Translate(event->Config.NameKey);
    title->SetText(name);
    shade->SetColor(event->Config.AlbumShade);
    shade->Object().SetActive(event->Config.AlbumShade.a > 0);
    for (auto* rules : Object().GetAllBelow<InstructionButton>()) rules->Values["EVENT_NAME"] = name;
    tooltip->Hide(true);
    explanation->Hide(true);
    tutorial->Hide();
    list->dragEnabled = true;
    // Old rows can't be reused. One with the same stage number would skip its first-time setup and
    // keep the rewards of the event shown before.
    for (auto& [stage, view] : std::exchange(stages, {}))
        if (view) view->Object().DestroyNow();
    // Has to be read before FillBar(), which overwrites LastShownQuestPoints. As shownPoints is
    // already equal to the value passed to ShowStages(), no stage plays its unlocking here.
    shownPoints = static_cast<float>(event->Save.LastShownQuestPoints); // stages below are unlocked already
    ShowStages(shownPoints);
    album.Show(*event);
    FillBar();
    // The flag is set when the tutorial starts, not when it ends, so a tutorial cut short by
    // closing the screen is not repeated for this event. FillBar() comes first because the
    // tutorial waits for the blocker that it switches on.
    if (std::exchange(event->Save.EventScreenFirstOpenTutorialShown, true)) return;
    StartRoutine(ShowTutorial());
}

void MergeEventScreen::OnHide() {
    filling.Stop();
    StopRoutines();
    event = nullptr;
}

// --- the stages

MergeEventScreenRewardItem* MergeEventScreen::FindStage(int stage) const {
    const auto found = stages.find(stage);
    return found == stages.end() ? nullptr : found->second.Get();
}

// The handlers keep the stage number by value, so a row belongs to one stage for its whole life.
// Their connections are released rather than stored, because the signals are members of the row
// and go away with it.
MergeEventScreenRewardItem& MergeEventScreen::MakeStage(int stage) {
    auto& item = Engine::Copy(*stageSample, stagesRoot.Get());
    item.Claimed
        .Subscribe([this, stage] { // only one card at a time
            isStagePressed = true;
            // While a card is being presented, other card stages ignore the touch, but stages with
            // ordinary rewards can still be claimed.
            if (canClaimCard || !event->Stage(stage).IsGivingCard) OnClaim(stage);
        })
        .Release();
    item.Explained
        .Subscribe([this, &item](const std::string& text) {
            isStagePressed = true;
            const Vector3 position = item.Object().Position();
            explanation->SetContent(text);
            explanation->ShowTooltip(position, explanation->DetectVerticalAlign(position, list->Viewport()));
        })
        .Release();
    return item;
}

// Rows are counted from the bottom, and one spare row is kept at each end. With rows of 100, a
// view of 450 and 20 stages, the content is 2000 high; at scroll position 0.5 the view starts at
// 775, so rows 6 to 13 exist. The height is set anew on each call because endless stages can raise
// the count.
void MergeEventScreen::MakeStagesInSight() {
    const float rowHeight = stageSample->Object().Rectangle()->Height(), viewHeight = list->Viewport().Height();
    const int count = event->StagesCount();
    Engine::RectTransform& content = *list->Content();
    content.SetHeight(rowHeight * static_cast<float>(count));
    const float bottom = list->Position(Engine::Axis::Vertical) * std::max(0.0f, content.Height() - viewHeight);
    const int first = std::max(0, static_cast<int>(bottom / rowHeight) - 1),
              last = std::min(count - 1, static_cast<int>((bottom + viewHeight) / rowHeight) + 1);
    std::erase_if(stages, [&](auto& entry) {
        const bool isOutside = entry.first < first || entry.first > last;
        if (isOutside) entry.second->Object().Destroy();
        return isOutside;
    });
    for (int i = first; i <= last; ++i) {
        if (stages.contains(i)) continue;
        auto& item = MakeStage(i);
        Engine::RectTransform& rect = *item.Object().Rectangle();
        rect.SetAnchors({0.5f, 0});
        rect.SetAnchoredPosition({0, rowHeight * (static_cast<float>(i) + 0.5f)});
        // A new row is drawn at once with the current points, so one that is scrolled into view
        // looks right without waiting for the next ShowStages().
        item.Show(*event, i, shownPoints, BarEndAt(shownPoints), tooltip.Get());
        stages[i] = &item;
    }
}

// Runs the row creation every frame, so that rows follow the player's scrolling as well as the
// scrolling done by code.
void MergeEventScreen::Update() {
    if (!event) return;
    MakeStagesInSight();
    const bool isSlow = std::abs(list->Velocity().y) <= scrollVelocityThreshold;
    for (auto& [stage, item] : stages) item->SetPressAnimation(isSlow);
}

// Passing the current shownPoints redraws the rows without unlocking anything, which is how a
// claim is made visible. An unlocking plays only if the points cross a stage's threshold in this
// very call: going from 95 to 105 unlocks a stage at 100, a second call with 105 does not.
void MergeEventScreen::ShowStages(float points) {
    const float previousPoints = std::exchange(shownPoints, points);
    pointsText->SetText(Base::ToText(Base::Round(points)));
    // shownPoints is already updated here, because new rows are drawn from it.
    MakeStagesInSight();
    const float barEnd = BarEndAt(points);
    for (auto& [stage, item] : stages) {
        const auto requiredPoints = static_cast<float>(event->PointsFor(stage));
        item->Show(*event, stage, points, barEnd, tooltip.Get());
        if (previousPoints < requiredPoints && points >= requiredPoints) item->PlayUnlock();
    }
}

/// Only the view changes: no stage can be claimed.
void MergeEventScreen::AddProgress_ByCheats() {
    constexpr float MaxPoints = 330;
    // A running FillUpTo() would overwrite the points again on the next frame. Once it is stopped
    // it can't release the list, so the blocker is switched off here.
    filling.Stop();
    scrollBlocker->SetActive(false);
    // Each call adds 33 points: 0, 33, 66 and so on up to 330, after which the next call returns
    // to 0.
    ShowStages(shownPoints < MaxPoints ? std::min(shownPoints + MaxPoints / 10, MaxPoints) : 0);
    FollowBar(0);
}

/// Fills the bar from the points that the player saw last to the current ones. Meanwhile the list can't be scrolled.
void MergeEventScreen::FillBar() {
    // The new value is recorded before the animation runs, so closing the screen halfway does not
    // replay it on the next visit.
    const int points = event->Save.questPoints,
              previousPoints = std::exchange(event->Save.LastShownQuestPoints, points);
    // shownPoints still holds the old value, so the list first jumps to where the bar ended last
    // time.
    FollowBar(0.03f);
    MakeStagesInSight(); // scrolling has changed what is in sight
    // Sets the blocker either way, which also clears one left on by a filling that was stopped
    // when the screen closed.
    scrollBlocker->SetActive(previousPoints != points);
    if (previousPoints == points) return;
    PlaySound("goal_done_hearts_fly_ver4");
    Fly(Object(), {.trajectory = "flights/MergePoints",
                   .sprite = pointsIcon->GetSprite(),
                   .from = album.Root().Position(),
                   .to = &pointsIcon->Object(),
                   .amount = std::min(points - previousPoints, 8)});
    // With the default settings, 1999 new points use 4 seconds and 2000 use 8.
    const float seconds = static_cast<float>(points - previousPoints) < maxPointsThresholdForDuration
                              ? progressDurationForPoints
                              : progressDurationForMaxPoints;
    filling.Start(this, [this, points, seconds] { return FillUpTo(static_cast<float>(points), seconds); });
}

/// Each frame adds a growing part of what is missing, so the bar is full long before `seconds` have passed.
Engine::Routine MergeEventScreen::FillUpTo(float points, float seconds) {
    constexpr float Tolerance = 0.01f, StepsPerSecond = 60, SnapsWithin = 0.01f;
    co_await Engine::Seconds(animationDelay);
    PlaySound("ui_meta_progressbar_fill");
    // Multiplying the gap by a factor never brings it exactly to zero, so the loop ends within a
    // tolerance and the exact value is shown afterwards.
    for (float time = 0; points - shownPoints > Tolerance;) {
        co_await Engine::NextFrame();
        const float elapsed = App().clock.Delta();
        time += elapsed;
        const float missing = 1 - Base::SmoothStep(Base::Clamp01(time / seconds));
        // The exponent makes the speed independent of the frame rate. If `missing` is 0.5, a frame
        // of 1/60 second leaves half of the gap, and one of 1/30 second leaves 0.5 squared, a
        // quarter, just as two short frames would.
        ShowStages(points - (points - shownPoints) * std::pow(missing, elapsed * StepsPerSecond));
        FollowBar(SnapsWithin);
    }
    ShowStages(points);
    FollowBar(SnapsWithin);
    // Gives the list back to the player, and lets ShowTutorial() go on, which polls this blocker.
    scrollBlocker->SetActive(false);
}

// Finds the first stage not yet reached and adds the fraction of the way to it. With stages that
// need 10, 20 and 30 points (totals 10, 30 and 60), 5 points give 0.25, 10 give 0.5, 20 give 1 and
// 30 give 1.5. The last stretch is one and a half rows long, so that the bar ends at the top of
// the list: 45 points give 2.25 and 60 give 3.
float MergeEventScreen::BarEndAt(float points) const {
    int stage = 0;
    while (stage < event->StagesCount() && static_cast<float>(event->PointsFor(stage)) <= points) ++stage;
    if (stage == event->StagesCount()) return static_cast<float>(stage);
    const auto requiredPoints = static_cast<float>(event->PointsFor(stage));
    // At least 1, to avoid a division by zero for a stage that requires no points.
    const auto length = static_cast<float>(std::max(1, event->Stage(stage).PointsRequired));
    const float fraction = Base::Clamp01(1 - (requiredPoints - points) / length);
    if (stage == 0) return fraction / 2;
    const bool isLast = stage + 1 >= event->StagesCount();
    return static_cast<float>(stage) - 0.5f + fraction * (isLast ? 1.5f : 1.0f);
}

void MergeEventScreen::FollowBar(float snapsWithin) {
    if (!event || event->StagesCount() == 0) return;
    list->SetPosition(Engine::Axis::Vertical, ListPositionAt(BarEndAt(shownPoints), snapsWithin));
}

// With 10 rows, a content height of 1000 and a view of 400, 600 are hidden. Stage 5 gives (500 -
// 200) / 600 = 0.5, and stage 2.1 gives about 0.017, which snaps to 0 if snapsWithin is 0.03 but
// not if it is 0.01. With the default of 0 nothing snaps.
float MergeEventScreen::ListPositionAt(float stage, float snapsWithin) const {
    const float rows = static_cast<float>(event->StagesCount());
    const Engine::RectTransform &content = *list->Content(), &viewport = list->Viewport();
    const float hidden = content.Height() - viewport.Height();
    // If everything fits into the view there is nothing to scroll, and the division below would
    // fail, so the current position is kept.
    if (hidden <= 0) return list->Position(Engine::Axis::Vertical);
    const float position = Base::Clamp01((stage / rows * content.Height() - viewport.Height() / 2) / hidden);
    const bool snaps = std::min(position, 1 - position) < snapsWithin;
    return snaps ? std::round(position) : position;
}

// --- what is taken

void MergeEventScreen::PlayClaim(int stage, std::span<const RewardInfo> rewards, bool hasNewCard,
                                 std::function<void()> done) {
    // The screen may have been closed since the claim. `done` is still called, so the caller can
    // continue.
    if (!event) return done();
    ShowStages(shownPoints);
    const MergeEventScreenRewardItem* const item = FindStage(stage);
    if (item) item->PlayClaimed(rewards);
    App().haptics.Play(Engine::Haptic::Selection);
    // Expects the new card to be the last one in the record already, so the claim has to be booked
    // before this call.
    MergeCollectionCard* const card = hasNewCard ? album.Find(event->Save.CollectedCards.back()) : nullptr;
    if (!card) return done();
    StartRoutine(PresentCard(*card, stage, std::move(done)));
}

/// Shows a new card. After the first card of a collection, a hint follows if another collection was completed before.
Engine::Routine MergeEventScreen::PresentCard(MergeCollectionCard& card, int stage, std::function<void()> done) {
    canClaimCard = false;
    // The row can be scrolled away and destroyed while the routine waits, so the reference is
    // tested at each poll and the start position is taken beforehand. Without a row the card
    // starts from the zero position.
    const Engine::Ref<MergeEventScreenRewardItem> item = FindStage(stage);
    const Vector3 from = item ? item->CardPosition() : Vector3();
    { // first shows the other rewards of the stage
        const InputLock lock(Ui(), Locker, InputManager::LockLevel::LockAllInput);
        co_await Engine::Until([item] { return !item || !item->IsRising(); });
    }
    co_await album.Present(card, from);
    const CardsGroupConfig& group = *card.Group();
    // The flag outlives this call. Completing one collection sets it, and the first card of the
    // next collection uses it up, so the hint appears once for each such change.
    showsCollectionHint |= event->IsComplete(group);
    const bool isBeginning = card.Card() == &group.Cards.front();
    if (isBeginning && std::exchange(showsCollectionHint, false)) {
        Tip hint = rewardsHighlightTutorial.TipFor(album.Root());
        const auto collectionHint = collectionHints.find(group.Id);
        hint.text =
            collectionHint == collectionHints.end() ? "merge.eventscreen.tutorial.collection" : collectionHint->second;
        co_await tutorial->Tell(std::move(hint));
    }
    // Released only after the hint, so no other card can be claimed while its bubble is open.
    // ShowTutorial() waits for this flag, too.
    canClaimCard = true;
    done();
}

// --- the tutorial

void MergeEventScreen::TutorialsData::Describe(Base::Fields& f) {
    FIELDS(f, dialogueKey, dialogueSound, bubbleHolder, animateDialogueMovement, fadeDuration);
}

Tip MergeEventScreen::TutorialsData::TipFor(const Engine::SceneObject& part) const {
    return {.text = dialogueKey,
            .spots = {SpotOf(part)},
            .look = {.fadeDuration = fadeDuration,
                     .TextPlace = bubbleHolder,
                     .needMoveAnimation = animateDialogueMovement,
                     .sound = dialogueSound}};
}

int MergeEventScreen::CardToPointAt() const {
    const auto isUnclaimedCard = [this](int stage) {
        return event->Stage(stage).IsGivingCard && !event->IsClaimed(stage);
    };
    // An unclaimed card among the reached stages wins over any locked one. With 5 reached stages
    // and cards at stages 2 and 7, the result is 2, or 7 once card 2 is claimed and row 7 exists.
    for (int i = event->ReachedStages() - 1; i >= 0; --i) // the bar ends at the last reached stage
        if (isUnclaimedCard(i)) return i;
    for (auto& [stage, item] : std::views::reverse(stages))
        if (isUnclaimedCard(stage)) return stage;
    return -1;
}

/// Tutorial for new players: the bar fills, then a card is pointed out. After they have claimed it, the album and the
/// close button are explained.
Engine::Routine MergeEventScreen::ShowTutorial() {
    {
        const InputLock lock(Ui(), Locker, InputManager::LockLevel::LockAllInput);
        co_await Engine::Seconds(0.5); // lets the screen appear
        // The list has to be free and the bar at rest, because both the scrolling below and the
        // choice of the card depend on where the bar ended.
        co_await Engine::Until([this] { return !scrollBlocker->IsActive(); });
    }
    if (const int stage = CardToPointAt(); stage >= 0) {
        {
            const InputLock lock(Ui(), Locker, InputManager::LockLevel::LockAllInput);
            // Half a row is added to aim at the middle of the stage's row.
            const float position = ListPositionAt(static_cast<float>(stage) + 0.5f);
            co_await Engine::ScrollTo(*list, Engine::Axis::Vertical, position, 0.4f).TieTo(Object());
            // Update() needs a frame to create the rows at the new position; without it,
            // FindStage() could return null and the step would be skipped.
            co_await Engine::NextFrame();
        }
        if (const MergeEventScreenRewardItem* const item = FindStage(stage)) {
            // Taken before the tip appears, so that a card claimed by touching the highlighted
            // button already counts as the awaited one.
            const std::size_t cardCount = event->Save.CollectedCards.size();
            const bool isClaimable = stage < event->ReachedStages();
            isStagePressed = false;
            list->dragEnabled = false; // if the stage were scrolled away, no touch would work
            // A claimable stage highlights its button and a locked one its whole row, since the
            // button of a locked row is hidden.
            Tip tip = firstCardTutorial.TipFor(isClaimable ? item->ClaimButton() : item->Row());
            if (!isClaimable) tip.text = "merge.eventscreen.tutorial.lockedcard";
            tip.look.Arrow = TutorialArrowDirection::Down;
            tutorial->Show(std::move(tip));
            co_await Engine::Until([this] { return isStagePressed; }); // a locked stage explains what it takes
            tutorial->Hide();
            list->dragEnabled = true;
            // The tutorial goes on after the player's next card, even if the stage is still locked.
            co_await Engine::Until(
                [this, cardCount] { return event->Save.CollectedCards.size() > cardCount && canClaimCard; });
        }
    }
    if (!album.IsEmpty())
        co_await ShowTip(rewardsHighlightTutorial.TipFor(album.Root()), [this] { album.SetExpanded(true); });
    co_await ShowTip(quitHighlightTutorial.TipFor(closeButton->Object()), [this] { Ui().HideActiveFrame(*this); });
}

// The touch is only noted while the tip is open, and acted on after Tell() has finished. A touch
// beside the spot therefore ends in no action. The handler can refer to the local flag because
// both live as long as this routine.
Engine::Routine MergeEventScreen::ShowTip(Tip tip, std::function<void()> onSpotTouched) {
    bool isOnSpot = false;
    const Base::Connection touch = tutorial->Touched.Subscribe([&](bool isBeside) { isOnSpot = !isBeside; });
    co_await tutorial->Tell(std::move(tip));
    if (isOnSpot) onSpotTouched();
}

} // namespace Dodi
