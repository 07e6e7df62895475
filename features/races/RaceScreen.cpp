/*
 * Presents one page of a race and leads from a touched chest to the rewards. Show() fills in texts
 * and prizes, and ShowLanes() gives the racers their lanes and joins the lanes' animations into
 * one sequence, after which Presented is raised. Claim() raises ClaimPressed after the chest has
 * left its lane, or on screens with a podium starts ShowPodium(), which raises it once the player
 * has opened the chest. The current sequence is kept in motion and killed before another replaces
 * it; isMoving holds back the back button meanwhile.
 */
#include "features/races/RaceScreen.h"

#include "app/configs/FeatureRecords.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "features/common/PrizeView.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Appearing.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Effects.h"

#include <algorithm>
#include <utility>

namespace Dodi {

using Base::Vector3;
using Engine::Ease;

void RaceScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, timer, title, description, lines, prizeViews, tooltip, laneTooltip, infoButton, inputLocker, finishButton,
           previewDelay, lineDelay, moveSound, fallSound, track, podium, openPosition, tapToOpenText, leaving,
           podiumButton, punchTime, punchValue, hideTrack, closeButtonOffset, fade, fadeTime, endFadeValue,
           textAppearMoment, textScaleTime, cycledTextScaleTime, cycledTextScaleValue, hideRaceTrackSound,
           hideRaceTrackCompletedSound, jumpSound);
}

void RaceScreen::OnInitialize() {
    clicks += infoButton->Clicked.Subscribe([this] { InfoPressed.Raise(); });
    // Unlike the back button, also works while racers move.
    clicks += closeButton->Clicked.Subscribe([this] { ClosePressed.Raise(); });
    // The touch is only noted here. ShowPodium() waits for the flag and goes on from there.
    if (podiumButton) clicks += podiumButton->Clicked.Subscribe([this] { isTouched = true; });
    // The handlers keep references to the elements of lines, so the list must not grow or shrink
    // afterwards.
    for (auto& line : lines)
        clicks += line->ClaimPressed.Subscribe([this, &line] {
            if (Ui().TryToLockChannel()) Claim(*line);
        });
}

void RaceScreen::OnShow() { FrameAnimationTweener::PlayAppearAnimation(*this, nullptr, 0.4f, 1.03f, 0.98f); }

void RaceScreen::OnHide() {
    // Both have to stop: the sequence would go on to raise Presented, and a waiting ShowPodium()
    // could still raise ClaimPressed on a hidden screen.
    motion.Kill();
    StopRoutines();
}

std::function<void()> RaceScreen::OnCloseRequestedByBackButton() {
    // This covers the podium as well: ShowPodium() keeps isMoving set from its start until the
    // opened chest stands alone.
    if (isMoving) return nullptr;
    return [this] { ClosePressed.Raise(); };
}

void RaceScreen::Show(const RacePage& page) {
    motion.Kill();
    isOnline = page.isOnline;
    timer->Show(page.timeLeft);
    // An empty title leaves the text that is already there.
    if (!page.title.empty()) title->SetText(page.title);
    description->SetText(page.text);
    infoButton->Object().SetActive(!page.isOver);
    for (std::size_t i = 0; i < prizeViews.size(); ++i) {
        if (i < page.prizes.size())
            prizeViews[i]->Show(page.prizes[i], tooltip.Get(), RaceLine::PrizeText(static_cast<int>(i) + 1));
        else
            prizeViews[i]->Hide();
    }
    // Screens without a podium never move these parts, so they have nothing to restore.
    if (track && podium) Reset();

    if (!podium && !prizeViews.empty()) { // a single chest above the lanes
        Engine::SceneObject& chest = prizeViews.front()->Object();
        Engine::PunchPosition(chest, {0, 45, 0}, 0.7f, 3).TieTo(chest);
    }
    ShowLanes(page);
}

void RaceScreen::ShowLanes(const RacePage& page) {
    // Sorted by id, each racer keeps their lane as long as the race lasts.
    auto racers = page.now;
    std::ranges::sort(racers, {}, &LeaderboardPlayerResultInfo::userId);
    const auto player = std::ranges::find(racers, LocalLeaderboard::PlayerId(), &LeaderboardPlayerResultInfo::userId);
    // A winner gets at least the last prize.
    const std::size_t lastPrize = std::min(page.prizes.size(), prizeViews.size());
    // A place counted from 1, or 0 for none. With three prizes, place 5 becomes 3. The limit by
    // prizeViews keeps the index in Claim() within the list.
    prizePlace = player == racers.end() ? 0 : std::min(static_cast<std::size_t>(player->position), lastPrize);
    if (finishButton) finishButton->SetActive(player != racers.end() && player->score < page.goal);
    // Puts the player in the middle lane: with five racers and five lanes, index 2. With more
    // racers than lanes the player still gets one. Afterwards the iterator points to the racer who
    // was swapped, so the player's data must be read before this.
    if (player != racers.end())
        std::iter_swap(player, racers.begin() + static_cast<long>(std::min(racers.size(), lines.size()) / 2));

    for (std::size_t i = lines.size(); i < racers.size(); ++i)
        Engine::Log::Error("Cannot find line for " + racers[i].userName);
    bool isRising = false, isFalling = false, isWinning = false;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        lines[i]->Object().SetActive(i < racers.size());
        if (i >= racers.size()) continue;
        // Show() must precede StepsToPlay(), as it sets the score from which the steps are
        // counted.
        lines[i]->Show(racers[i], page, (laneTooltip ? laneTooltip : tooltip).Get());
        isRising |= lines[i]->StepsToPlay() > 0;
        isFalling |= lines[i]->StepsToPlay() < 0;
        // Counts only racers who reach the goal on this page, not those who had finished before.
        isWinning |= lines[i]->StepsToPlay() > 0 && racers[i].score >= page.goal;
    }
    isMoving = isRising || isFalling;
    inputLocker->SetActive(isWinning && !podium);
    if (isRising) PlaySound(moveSound);
    if (isFalling) PlaySound(fallSound);
    motion = Engine::NewSequence();
    // All lanes start together. The additional delay leaves the old standings visible for a
    // moment, and is dropped if nobody moves.
    const float startDelay = lineDelay + (isMoving ? previewDelay : 0);
    for (std::size_t i = 0; i < std::min(lines.size(), racers.size()); ++i)
        motion.Insert(startDelay, lines[i]->PlaySteps());
    motion.OnEnd([this] {
        isMoving = false;
        inputLocker->SetActive(false);
        Presented.Raise();
    });
    motion.TieTo(Object());
}

/// Restores the layout from before ShowPodium().
void RaceScreen::Reset() {
    Engine::SceneObject& close = closeButton->Object();
    // The first call records the layout while nothing has been moved yet. Later calls must not
    // record again, or they would keep the places to which PlayPodiumArrival() has shifted the
    // parts.
    if (!trackPosition) {
        trackPosition = track->LocalPosition();
        podiumPosition = podium->LocalPosition();
        closeButtonPosition = close.LocalPosition();
    }
    track->SetLocalPosition(*trackPosition);
    podium->SetLocalPosition(*podiumPosition);
    podium->SetLocalScale(Vector3::One);
    close.SetLocalPosition(*closeButtonPosition);
    podiumButton->Object().SetActive(false);
    HideText();
    for (const auto& group : leaving) group->SetAlpha(1);
    fade->SetAlpha(0);
    // IsolateChest() leaves its copy here. Whatever else is put below this object is destroyed
    // too.
    for (auto& chest : fade->Object().Children()) chest->Destroy();
}

void RaceScreen::Claim(const RaceLine& line) {
    if (!isOnline()) return ClaimPressed.Raise(line.Chest()); // the receiver says that there is no network
    if (podium) {
        // Taking the place out and leaving 0 makes sure that another touch can't start a second
        // podium. ShowLanes() sets it again with the next page.
        if (const std::size_t place = std::exchange(prizePlace, 0)) StartRoutine(ShowPodium(*prizeViews[place - 1]));
        return;
    }
    line.PlayChestLeaving().OnComplete([this, &line] { ClaimPressed.Raise(line.Chest()); });
}

/// Replaces the track with the podium. The chest for the player's place jumps until the player opens it.
Engine::Routine RaceScreen::ShowPodium(PrizeView& chest) {
    motion.Kill(); // other racers may still be moving
    isMoving = true;
    inputLocker->SetActive(true);
    infoButton->Object().SetActive(false);
    PlaySound(hideRaceTrackSound);
    motion = PlayPodiumArrival();
    // Waits only until the track is gone, not for the whole arrival: the chest begins to jump
    // while the text is still growing.
    co_await Engine::Seconds(punchTime + hideTrack.duration);
    Engine::SceneObject& object = chest.Object();
    object.Parent()->SetAsLastSibling();
    constexpr double jumpInterval = 1.2;
    // No touch is lost by the reset, because the button becomes active only textScaleTime later.
    for (isTouched = false; !isTouched;) {
        PlaySound(jumpSound);
        Engine::PunchPosition(object, {0, 60, 0}, 0.5f, 2).SetTag(object).TieTo(object);
        Engine::PunchScale(object, {-0.12f, 0.15f, 0}, 0.5f, 3).SetTag(object).TieTo(object);
        const double next = Engine::App().clock.Now() + jumpInterval;
        // A touch ends the wait at once, without another jump. Otherwise each jump of 0.5 seconds
        // is followed by 0.7 seconds of rest.
        co_await Engine::Until([this, next] { return isTouched || Engine::App().clock.Now() >= next; });
    }
    podiumButton->Object().SetActive(false);
    Engine::SceneObject& chestCopy = IsolateChest(object);
    co_await Engine::Seconds(fadeTime);
    // Cleared before the signal, so that its receivers find the screen at rest and the back button
    // works again.
    isMoving = false;
    ClaimPressed.Raise(chestCopy.GetBelow<Engine::Image>()->Object());
}

/// Animates the change from the track to the podium. The podium can be touched at the end.
Engine::Sequence RaceScreen::PlayPodiumArrival() const {
    Engine::SceneObject &close = closeButton->Object(), &text = tapToOpenText->Object();
    // If the punch takes 0.3 seconds, hiding the track 1 and textAppearMoment is 0.5, the track is
    // gone at 1.3, the text appears at 0.65 and the podium rises from 0.3 to 1.0.
    const float trackGoneTime = punchTime + hideTrack.duration, textTime = trackGoneTime * textAppearMoment;
    const float riseTime = hideTrack.duration * 0.7f;
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Insert(0, Engine::MoveLocalBy(*track, {0, -punchValue, 0}, punchTime).SetEase(Ease::InOutSine));
    sequence.Insert(0.85f * punchTime, [this] { PlaySound(hideRaceTrackCompletedSound); });
    sequence.Insert(0.9f * punchTime, Engine::MoveLocalBy(close, {closeButtonOffset, 0, 0}, hideTrack.duration));
    // This movement adds to the punch before it. Both are relative, so the track must stand at its
    // original place when the sequence starts; Reset() sees to that.
    sequence.Insert(punchTime, hideTrack.Run(Engine::MoveLocalBy(*track, {0, -track->Rectangle()->Height(), 0},
                                                                 hideTrack.duration)));
    sequence.Insert(punchTime,
                    Engine::MoveLocalTo(*podium, openPosition->LocalPosition(), riseTime).SetEase(Ease::OutBack));
    sequence.Insert(punchTime, Engine::ScaleTo(*podium, openPosition->LocalScale(), riseTime));
    sequence.Insert(textTime, [&text] { text.SetActive(true); });
    sequence.Insert(textTime, Engine::FadeTo(*tapToOpenText, 1, textScaleTime / 2));
    sequence.Insert(textTime, Engine::ScaleTo(text, Vector3::One * cycledTextScaleValue, textScaleTime));
    // An endless tween has no end that the sequence could wait for, so a callback starts it. Its
    // tag lets HideText() stop it. Only now can the player touch the podium.
    sequence.Insert(trackGoneTime + textScaleTime, [this, &text] {
        Engine::ScaleTo(text, Vector3::One, cycledTextScaleTime)
            .SetLoops(Engine::Tween::Endless, Engine::Loop::BackAndForth)
            .SetTag(text)
            .TieTo(text);
        inputLocker->SetActive(false);
        podiumButton->Object().SetActive(true);
    });
    sequence.TieTo(Object());
    return sequence;
}

void RaceScreen::HideText() const {
    Engine::SceneObject& text = tapToOpenText->Object();
    // Must come first, or the endless pulsing would overwrite the scale of zero set below.
    Engine::App().tweens.KillAll(text);
    text.SetActive(false);
    text.SetLocalScale(Vector3::Zero);
    tapToOpenText->SetAlpha(0);
}

Engine::SceneObject& RaceScreen::IsolateChest(Engine::SceneObject& chest) const {
    // Finishes a jump in progress, so that the copy is made from a chest at rest and not from a
    // stretched one.
    Engine::App().tweens.CompleteAll(chest);
    Engine::SceneObject& copy = Engine::Copy(chest, chest.Parent());
    // Keeping the world position lets the copy stay where the chest was, although its new parent
    // lies elsewhere. The original is hidden so that the chest isn't seen twice.
    copy.SetParent(&fade->Object(), Engine::Keep::World);
    chest.SetActive(false);
    for (const auto& group : leaving) Engine::FadeTo(*group, 0, fadeTime).TieTo(Object());
    Engine::FadeTo(*fade, endFadeValue, fadeTime).TieTo(fade->Object());
    return copy;
}

} // namespace Dodi
