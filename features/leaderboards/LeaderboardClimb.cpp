/*
 * Builds the animations that bring the player's row from an old place to the new one. The rows
 * already hold the new standings, so RestorePlace() first recreates the old picture. After that,
 * oldPlace, climbProgress and shuffleAmount describe the state, and Arrange() derives the
 * positions and tilts of the affected rows from them. Climb() chains slide-in, lift, flight of
 * points, movement and landing into one sequence, while SwitchPosition() is a shorter variant
 * without points and landing effects.
 */
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "features/leaderboards/LeaderboardList.h"
#include "features/leaderboards/WonPoints.h"
#include "sdk/sound/SoundManager.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Effects.h"

#include <algorithm>
#include <cmath>

// Animations of the player's row in a LeaderboardList.
namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

void LeaderboardList::ScrollConfig::Describe(Base::Fields& f) {
    FIELDS(f, autoScrollTime, autoScrollEase, firstPlaceShuffleOffset, firstPlaceRewardingOffset);
}

void LeaderboardList::ClimbConfig::Describe(Base::Fields& f) {
    FIELDS(f, widgetsToAnimate, appearDelay, widgetShowDelay, widgetShowDuration, widgetsShowCurve, startDelay,
           riseTime, punchLineOnScoreValue, punchLineOnScoreTime, punchVfxOffset, updateScorePunchOffset, normal, fast,
           maxDeltaForFastScroll, downEase, putDownLineOffsetTop2, playDownOffset_NoChanges, shuffleLines_NoChanges);
}

std::vector<Engine::SceneObject*> LeaderboardList::VisibleRows() const {
    std::vector<Engine::SceneObject*> visible;
    for (std::size_t i = 0; i < filled; ++i)
        if (IsVisible(*rows[i])) visible.push_back(&rows[i]->Object());
    // Sorted by actual height and not by index, because the player's row may have been moved to
    // its old place.
    std::ranges::sort(visible, std::greater(), [](auto* row) { return row->Rectangle()->AnchoredPosition().y; });
    return visible;
}

void LeaderboardList::AddSlideIn(Engine::Sequence& sequence, float start) const {
    const float width = scroll->Viewport().OwnRect().width;
    const auto slideIn = [&](Engine::SceneObject& row, float start) {
        // The target is read before the row is moved out by the width of the viewport. This
        // happens while the sequence is being built, so the row is out of its place before the
        // slide begins.
        const Vector3 position = row.LocalPosition();
        row.SetLocalPosition(position + Vector3{width, 0, 0});
        sequence.Insert(
            start,
            Engine::MoveLocalAxisTo(row, 0, position.x, climb.widgetShowDuration).SetEase(climb.widgetsShowCurve));
    };
    auto visibleRows = VisibleRows();
    // A limit leaves the rows after it in their places. The minimum keeps resize() from adding
    // null pointers when fewer rows are visible.
    if (climb.widgetsToAnimate)
        visibleRows.resize(std::min(visibleRows.size(), static_cast<std::size_t>(*climb.widgetsToAnimate)));
    for (auto* row : visibleRows) {
        // Rows start one after the other: with a start of 0.2 and a delay of 0.05, at 0.2, 0.25
        // and 0.3.
        slideIn(*row, start);
        start += climb.widgetShowDelay;
    }
    // The loop has already advanced start beyond the last row, so one delay is taken back: 0.35
    // becomes 0.3 in the example above.
    if (IsPlayerBelow() && !climb.widgetsToAnimate)
        slideIn(ownRow->Object(), start - climb.widgetShowDelay); // together with the last row
    sequence.TieTo(scroll->Object());
}

void LeaderboardList::AddPointsFlight(Engine::Sequence& sequence, int newPoints) const {
    Engine::SceneObject* icon = player->PointsIcon();
    // Without points, an icon to fly to or the flight animation, the sequence stays as it is and
    // the final score remains visible.
    if (newPoints <= 0 || !icon || !wonPoints) return;
    // playerScore already includes the new points: with 120 and 20 new ones, the display restarts
    // at 100. The number is shared because the callbacks run long after this method has returned.
    const auto shownScore = std::make_shared<int>(playerScore - newPoints);
    player->ShowScore(*shownScore);
    // Shared by the arrivals, so that each one can finish the reaction to the one before.
    const auto punch = std::make_shared<Engine::Sequence>();
    sequence.Append(wonPoints->Play(
        icon->Get<Engine::Image>()->GetSprite(), newPoints, player->ShownPlace(), *icon,
        [this, row = player, shownScore, punch](int points) {
            // The row may be gone by the time a point arrives.
            if (!row) return;
            Engine::SceneObject& rowObject = row->Object();
            punch->CompleteAll(); // the next point may arrive before this one is counted
            *punch = Engine::NewSequence();
            // The total grows when the reaction is built, but is shown only after
            // updateScorePunchOffset. Each reaction keeps its own copy: arrivals of 5 points after
            // 100 show 105, then 110.
            punch
                ->Insert(0, Engine::PunchScale(rowObject, Vector3::One * climb.punchLineOnScoreValue,
                                               climb.punchLineOnScoreTime, 1))
                .Insert(climb.punchVfxOffset,
                        [row] {
                            PlayEffect("ui/Sparks", *row->PointsIcon());
                            App().haptics.Play(Engine::Haptic::Light);
                        })
                .Insert(climb.updateScorePunchOffset, [row, score = *shownScore += points] { row->ShowScore(score); })
                .TieTo(rowObject);
        }));
}

/// Distance and time for which neighbours make way, and degrees of their tilt for each unit of the distance.
static constexpr float ShuffleDistance = 26, ShuffleTime = 0.4f, ShuffleTilt = 0.1f;

void LeaderboardList::RestorePlace(int place) {
    // The old place has to be set first, since RenumberOthers() and Arrange() calculate with it.
    oldPlace = place;
    climbProgress = shuffleAmount = 0;
    // As the last sibling, the row is drawn over those that it passes.
    player->Object().SetAsLastSibling();
    player->ShowPlace(place);
    ShowPrizeOf(place, *player);
    RenumberOthers(false);
    Arrange();
}

void LeaderboardList::Arrange() {
    if (!player) return;
    // Climbing means a smaller number, so the rows that are passed move down by one place (1).
    // When the player falls, they move up (-1).
    const int step = playerPlace < oldPlace ? 1 : -1;
    const auto [upper, lower] = std::minmax(playerPlace, oldPlace);
    // Covers the places between old and new and two neighbours on both sides of the new one, as
    // far as there are filled rows. From 8 to 5, these are the places 3 to 8.
    const int lastPlace = std::min(std::max(lower, playerPlace + 2), firstPlace + static_cast<int>(filled) - 1);
    for (int place = std::max(std::min(upper, playerPlace - 2), firstPlace); place <= lastPlace; ++place) {
        Engine::SceneObject& row = rows[static_cast<std::size_t>(place - firstPlace)]->Object();
        const int offset = place - playerPlace;
        // The place at progress 0. From 8 to 5, the player's row comes from 8, and the rows 6, 7
        // and 8 come from 5, 6 and 7. Rows outside this range stay where they are.
        const int placeBefore = offset == 0 ? oldPlace : place >= upper && place <= lower ? place - step : place;
        const float progress =
            offset == 0 ? climbProgress : std::clamp(climbProgress, 0.0f, 1.0f); // the ease may go beyond 1
        float shift = 0;
        // The push gets weaker with the distance and has opposite signs above and below. At an
        // amount of 1, the row above is shifted by 26 and the one below by -26, those two places
        // away by 13 and -13. The player's own row is left out, which also avoids a division by 0.
        if (offset != 0 && std::abs(offset) <= 2) shift = -shuffleAmount * ShuffleDistance / static_cast<float>(offset);
        const Base::Vector2 from = RowPosition(static_cast<float>(placeBefore)),
                            to = RowPosition(static_cast<float>(place));
        row.Rectangle()->SetAnchoredPosition(from + (to - from) * progress + Base::Vector2{0, shift});
        row.SetLocalEuler({0, 0, shift * ShuffleTilt});
    }
}

void LeaderboardList::RenumberOthers(bool isNew) const {
    const int step = playerPlace < oldPlace ? 1 : -1;
    // Visits the rows between both places without the player's own. From 8 to 5, the rows at 8, 7
    // and 6 show 7, 6 and 5 before the change, and their own places after it.
    for (int place = oldPlace; place != playerPlace; place -= step) {
        auto& row = *rows[static_cast<std::size_t>(place - firstPlace)];
        const int number = isNew ? place : place - step;
        // Rows that show the right number already are skipped, so their prizes are not set again.
        if (number == row.ShownPlace()) continue;
        row.ShowPlace(number);
        ShowPrizeOf(number, row);
    }
}

/// Moves the player's row to the new place, while its number counts along.
void LeaderboardList::AddMovement(Engine::Sequence& sequence, const ScrollConfig& scrolling) {
    // Insert() counts from the beginning of the whole sequence, so the start of the movement is
    // noted before anything is appended.
    const float start = static_cast<float>(sequence.Duration());
    // The handle is filled when the sound begins, long after this method has returned, and must be
    // shared with the calls that stop it.
    const auto sound = std::make_shared<Modules::Sound::SoundHandle>();
    const auto stopSound = [sound] {
        if (auto* sounds = Modules::Sound::SoundManager::Current(); sounds && *sound) sounds->Stop(*sound);
    };
    sequence.Append([sound] { *sound = PlaySound("[CC-Audio] autoscroll"); });
    const auto moveRow = [this, ease = scrolling.autoScrollEase](float progress) {
        // The ease is applied here and the animation itself runs linearly, so the row can
        // overshoot while the number below counts evenly. The end is set to exactly 1, whatever
        // the curve yields.
        climbProgress = progress < 1 ? ease.At(progress) : 1;
        Arrange();
        ScrollToPlayer();
        // The fraction is cut off: halfway from 8 to 5 gives 6.5, shown as 6.
        const int place =
            static_cast<int>(std::lerp(static_cast<float>(oldPlace), static_cast<float>(playerPlace), progress));
        // Stops most frames here, so the haptic tick comes once for each change of the number.
        if (place == player->ShownPlace()) return;
        player->ShowNumber(place);
        App().haptics.Play(Engine::Haptic::Light);
    };
    sequence.Append(Engine::Over(scrolling.autoScrollTime, moveRow).SetEase(Ease::Linear));
    sequence.Insert(start + climb.riseTime + climb.normal.autoScrollTime / 2, [this, stopSound] {
        RenumberOthers(true);
        stopSound();
    });
    // Stops the sound as well if the sequence ends before the call above has been made.
    sequence.OnEnd(stopSound);
}

/// If the prize looks the same, it is replaced at once. Else the old one disappears first.
void LeaderboardList::ChangePrize() const {
    const auto *oldPrize = PrizeOf(oldPlace), *newPrize = PrizeOf(playerPlace);
    // The first place is exempt from the shortcut, so its prize gets the effects even if it looks
    // like the old one.
    if (!newPrize || (oldPrize && playerPlace > 1 && oldPrize->PackRewardViewId == newPrize->PackRewardViewId))
        return ShowPrizeOf(playerPlace, *player);
    // The first place arrives here too, because AddLanding() has removed the old prize when the
    // row was put down.
    if (!player->Prize()) return ShowNewPrize();
    Engine::SceneObject& prize = *player->Prize();
    Engine::ScaleTo(prize, Vector3::Zero, 0.2f)
        .SetEase(Ease::InBack)
        .TieTo(prize, Engine::WhenGone::CompleteWhenNotLive)
        .OnEnd([this, prize = Engine::Ref(&prize), scale = prize.LocalScale()] {
            if (!prize) return;
            // The animation has shrunk the object to zero. Its scale is restored, since the new
            // prize would stay invisible if it were shown by the same object.
            prize->SetLocalScale(scale);
            if (player) ShowNewPrize();
        });
}

void LeaderboardList::ShowNewPrize() const {
    ShowPrizeOf(playerPlace, *player);
    // A place may have no prize, and then neither sound nor effect is played.
    if (!player->Prize()) return;
    PlaySound("[CC-Audio] prize_put");
    Engine::PunchScale(*player->Prize(), Vector3::One * 0.4f, 0.4f, 2).TieTo(*player->Prize());
    PlayEffect("ui/Sparks", *player->Prize());
}

/// Neighbours make way for a moment, and tilt.
void LeaderboardList::ShuffleLinesAround() {
    const auto shuffle = [this](float progress) {
        // Set to exactly 0 at the end, so that the neighbours return to their places without a
        // remaining tilt.
        shuffleAmount = progress < 1 ? Engine::PunchAt(progress, ShuffleTime, 2, 1) : 0;
        Arrange();
    };
    // Runs on its own, outside the sequence of the climb, and therefore has to be tied to the list
    // itself.
    Engine::Over(ShuffleTime, shuffle).SetEase(Ease::Linear).TieTo(Object());
}

/// Puts the player's row down on the new place, and changes its prize. `start`: when the row has begun to move.
void LeaderboardList::AddLanding(Engine::Sequence& sequence, float start, const ScrollConfig& scrolling) {
    // A player who was first before and has only won points gets the ordinary landing.
    const bool isClimbing = playerPlace < oldPlace, isFirst = isClimbing && playerPlace == 1;
    const float duration = isFirst ? 1.2f : 0.8f; // the row lands after a tenth of it, then comes to rest
    const float arrivalTime = start + (isClimbing ? scrolling.autoScrollTime : climb.playDownOffset_NoChanges);
    // For the first place, the row begins to sink before the movement is over. It touches down
    // 0.12 after that, or 0.08 for other places.
    const float loweringTime = isFirst ? arrivalTime - climb.putDownLineOffsetTop2 : arrivalTime,
                landingTime = loweringTime + duration / 10;
    // The offset is counted from the start plus the duration, but the call waits for the earliest
    // time. With a start of 2, a duration of 0.8 and an offset of 0.3, the prize would change at
    // 3.1; if the row lands at 3.58, it changes then.
    const auto insertReaction = [&](float offset, float earliest, std::function<void()> call) {
        sequence.Insert(std::max(start + duration + offset, earliest), std::move(call));
    };
    sequence.Insert(loweringTime, Engine::ScaleTo(player->Object(), Vector3::One, duration).SetEase(climb.downEase));
    sequence.Insert(landingTime, [this, isFirst] {
        player->ShowPlace(playerPlace);
        player->Lift(false);
        if (isFirst) player->ShowPrize(nullptr, nullptr); // the first prize always differs from the old one
        PlaySound("[CC-Audio] bar_put");
    });
    // The place is unchanged here, so number and prize of the neighbours stay, and a shuffle is
    // enough.
    if (!isClimbing)
        return void(sequence.Insert(loweringTime + climb.shuffleLines_NoChanges, [this] { ShuffleLinesAround(); }));
    if (isFirst)
        sequence.Insert(loweringTime, [this] { // the previous leader moves to the second row
            // The second row exists: a climb to place 1 starts at a filled row below it.
            Engine::PunchScale(rows[1]->Object(), {0, -0.6f, 0}, 0.35f, 1).TieTo(rows[1]->Object());
            rows[1]->ShowPlace(2);
            ShowPrizeOf(2, *rows[1]);
        });
    insertReaction(isFirst ? scrolling.firstPlaceShuffleOffset : -0.4f, start, [this] { ShuffleLinesAround(); });
    insertReaction(isFirst ? scrolling.firstPlaceRewardingOffset : 0.3f, landingTime, [this] { ChangePrize(); });
    sequence.Append([] { App().haptics.Play(Engine::Haptic::Medium); });
}

void LeaderboardList::SwitchPosition(int fromPlace) {
    constexpr float Pause = 0.5f, Lifted = 1.1f;
    const int lastPlace = firstPlace + static_cast<int>(filled) - 1;
    // Unlike Climb(), which starts at the last row if the old place is beyond the list, this does
    // nothing for a place without a row.
    if (!player || fromPlace == playerPlace || fromPlace < firstPlace || fromPlace > lastPlace) return;
    RestorePlace(fromPlace);
    ScrollToPlayer();
    switching = Engine::NewSequence();
    switching.AppendPause(Pause);
    switching.Append(Engine::ScaleTo(player->Object(), Vector3::One * Lifted, positionSwitchScaleDuration));
    switching.Append(Engine::Over(positionSwitchMoveDuration, [this](float progress) {
                         climbProgress = progress;
                         Arrange();
                         ScrollToPlayer();
                     }).SetEase(Ease::InOutSine));
    switching.Append(Engine::ScaleTo(player->Object(), Vector3::One, positionSwitchScaleDuration));
    // Counted from the beginning of the pause: by default, the numbers change when the row begins to rise.
    switching.Insert(positionSwitchScaleDuration + positionSwitchMoveDuration / 2, [this] {
        RenumberOthers(true);
        player->ShowPlace(playerPlace);
        ShowPrizeOf(playerPlace, *player);
    });
    // If the list is hidden meanwhile, the sequence is completed, so the row does not remain
    // raised or halfway between two places.
    switching.TieTo(scroll->Object(), Engine::WhenGone::CompleteWhenNotLive);
}

Engine::Sequence LeaderboardList::Climb(int fromPlace, int newPoints) {
    Engine::Sequence sequence = Engine::NewSequence();
    // An old place beyond the list is replaced by the last filled row: from 150 with rows 1 to 50,
    // the climb begins at 50.
    const int startPlace = std::min(fromPlace, firstPlace + static_cast<int>(filled) - 1);
    const bool isClimbing = player && startPlace > playerPlace;
    // A fall without new points is not animated; the rows simply slide in with the new standings,
    // without the delay for appearing.
    if (!player || (!isClimbing && newPoints <= 0)) {
        if (KeepsPlayerInSight) AddSlideIn(sequence, 0);
        return sequence;
    }
    // With new points but no climb, old and new place are equal, so Arrange() leaves the rows at
    // their final places.
    RestorePlace(isClimbing ? startPlace : playerPlace);
    ScrollToPlayer();
    // Has to follow RestorePlace() and the scrolling, because it picks the visible rows and takes
    // their current positions as targets.
    AddSlideIn(sequence, climb.appearDelay);
    sequence.AppendPause(climb.startDelay);
    sequence.Append([this] {
        // The counterpart is the call in AddLanding() that puts the row down.
        player->Lift(true);
        PlaySound("[CC-Audio] bar_lift");
    });
    sequence.Append(Engine::ScaleTo(player->Object(), Vector3::One * 1.06f, climb.riseTime).SetEase(Ease::OutBack));
    AddPointsFlight(sequence, newPoints);
    // Short climbs use the fast settings: with a limit of 3, from 8 to 5 is fast and from 9 to 5
    // is normal.
    const ScrollConfig& scrolling = startPlace - playerPlace <= climb.maxDeltaForFastScroll ? climb.fast : climb.normal;
    // Taken after the flight of points and before the movement, which lengthens the sequence.
    // AddLanding() places its steps relative to this time, so that they overlap the movement.
    const float start = static_cast<float>(sequence.Duration());
    if (isClimbing) AddMovement(sequence, scrolling);
    AddLanding(sequence, start, scrolling);
    return sequence;
}

} // namespace Dodi
