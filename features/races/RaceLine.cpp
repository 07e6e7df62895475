/*
 * Moves one racer along a lane and shows the chest won at its end. Show() places the racer at the
 * score that the player has last seen and settles whether there is a prize. PlaySteps() then
 * builds the sequence to the present score, with Cross() inserted when the racer reaches the goal.
 * The gap between shownScore and racer.score is what remains to be played; Rest() closes it and
 * sets the final look. Show() has to come first, as it supplies the racer, the goal and the
 * network check that the others use.
 */
#include "features/races/RaceLine.h"

#include "app/configs/FeatureRecords.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "features/leaderboards/LeaderboardList.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/Appearing.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Effects.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

void RaceLine::Describe(Base::Fields& f) {
    FIELDS(f, mover, zeroPoint, penultimatePoint, outOfScreenPoint, scoreTooltip, playerInfo, body, moveTrail,
           restWaves, trail, finishLine, medal, claimOutOfScreenPosition, medalButton, idle, scoreText, listedReward,
           claimButton, claimChest, claimCalls, claimMedals, moverButton, tapSound, finishSound, winSound, movedSound,
           finishEffect, claimEffect, rise, finish, fall, lean, preMoveOffset, startMoveK, stopTime, stopOffset,
           crossFinishOffset, hideMedalTime, claimAppear, claimPunch, countsSteps, needsInternet);
}

void RaceLine::Created() {
    // The place and scale from the layout are kept here because the animations change them:
    // Cross() flies the chest to this place, ShowChest() puts it back there, and Rest() lets it
    // pop in to this scale.
    claimPosition = claimButton->Object().LocalPosition();
    claimSize = claimButton->Object().LocalScale().x;
    clicks += claimButton->Clicked.Subscribe([this] {
        const bool isRefused = needsInternet && !isOnline();
        if (canClaim || isRefused)
            ClaimPressed.Raise();
        else
            ShowPrizeTooltip(claimChest->Object());
    });
    if (moverButton)
        clicks += moverButton->Clicked.Subscribe([this] {
            if (isMoving) return;
            PlaySound(tapSound);
            // An earlier punch is brought to its end first, so that the next one starts from an
            // upright body and quick taps don't add up to a lasting tilt. The tag on the body is
            // how the running punch is found.
            App().tweens.CompleteAll(*body);
            Engine::PunchRotation(*body, {0, 0, 8}, 0.5f, 4).SetTag(*body).TieTo(Object());
        });
    clicks += medalButton->Clicked.Subscribe([this] {
        if (!isMoving) ShowPrizeTooltip(*medal);
    });
}

void RaceLine::ShowPrizeTooltip(const Engine::SceneObject& anchor) const {
    // With several prizes, a place of 0 or one behind the last prize opens no tooltip: with three
    // prizes, place 4 shows nothing.
    const int rank = prizes.size() == 1 ? 1 : racer.position; // the first prize may be the only one
    if (prizeTooltip && rank > 0 && rank <= std::ssize(prizes))
        ListRewards(*prizeTooltip, *listedReward, prizes[static_cast<std::size_t>(rank - 1)].RewardInfos, anchor,
                    PrizeText(rank));
}

std::string RaceLine::PrizeText(int place) { return Base::Format(Engine::Translate("race.prize"), place); }

void RaceLine::Show(const LeaderboardPlayerResultInfo& newRacer, const RacePage& page, RewardListTooltip* tooltip) {
    racer = newRacer;
    goal = page.goal;
    if (racer.score < 0 || racer.score > goal)
        // The racer is shown at the nearest end of the way.
        Engine::Log::Error(Base::Format("Invalid score {0}", racer.score));
    // This is only a view of the prizes. Their owner must keep them alive as long as the lane can
    // be touched, since ShowPrizeTooltip() reads them later.
    prizes = page.prizes;
    isOnline = page.isOnline;
    prizeTooltip = tooltip;
    canClaim = page.canClaim && racer.userId == LocalLeaderboard::PlayerId();
    // Places count from 1, and 0 is treated as 1. With three prizes, a player in place 5 gets
    // index 4, which is lowered to 2 if they can claim; another racer keeps 4 and so has no prize.
    auto prizeIndex = static_cast<std::size_t>(std::max(racer.position, 1) - 1);
    // A winner gets at least the last prize.
    if (canClaim && !prizes.empty()) prizeIndex = std::min(prizeIndex, prizes.size() - 1);
    hasPrize = racer.score >= goal && prizeIndex < prizes.size();
    playerInfo->Fill(racer);
    const std::string chestSprite = hasPrize ? prizes[prizeIndex].PackRewardViewId : "";
    if (!chestSprite.empty()) claimChest->SetSprite(App().content.Load<Engine::Sprite>(chestSprite));
    // An index behind the last medal turns all of them off. PlayChestLeaving() also hides them, so
    // they have to be set again for each page.
    for (std::size_t i = 0; i < claimMedals.size(); ++i) claimMedals[i]->SetActive(i == prizeIndex);
    for (const auto& highlight : claimCalls) highlight->SetActive(canClaim);
    // From here on, traces of the previous page are removed: a chest that was shown, a medal
    // scaled to zero and a leaning body.
    claimButton->Object().SetActive(false);
    claimChest->Object().SetActive(true);
    medal->SetLocalScale(Vector3::One);
    body->SetLocalEuler({});
    // A racer who is missing in the earlier standings starts at the present score, so there are no
    // steps to play.
    const auto before = std::ranges::find(page.before, racer.userId, &LeaderboardPlayerResultInfo::userId);
    ShowScore(before == page.before.end() ? racer.score : before->score);
    SetMoving(false);
    if (trail) trail->SetActive(true);
}

int RaceLine::StepsToPlay() const { return racer.score - shownScore; }

/// Returns the position of a racer with this score. The last step leads across the finish line.
Vector3 RaceLine::PositionOf(int score) const {
    // With a goal of 5, score 0 is at the start, 2 is halfway and 4 is at penultimatePoint; 5
    // leaves the screen. The lower limit of 1 avoids a division by zero when the goal is 1.
    if (score >= goal) return outOfScreenPoint->LocalPosition();
    const Vector3 start = zeroPoint->LocalPosition(), beforeFinish = penultimatePoint->LocalPosition();
    return start + (beforeFinish - start) *
                       (static_cast<float>(std::max(score, 0)) / static_cast<float>(std::max(goal - 1, 1)));
}

void RaceLine::ShowScore(int score) {
    shownScore = score;
    mover->SetLocalPosition(PositionOf(score));
    ShowStepCount(score);
}

void RaceLine::ShowStepCount(int steps) const {
    scoreText->SetText(std::to_string(steps));
    const bool isRacing = steps > 0 && steps < goal;
    // Must be read before the tooltip is switched on below. Only a tooltip that was hidden fades
    // in; otherwise it would flicker at each counted step.
    const bool isAppearing = isRacing && !scoreTooltip->Object().IsActive();
    scoreTooltip->Object().SetActive(isRacing);
    if (!isAppearing) return;
    scoreTooltip->SetAlpha(0);
    Engine::FadeTo(*scoreTooltip, 1, 0.2f).TieTo(scoreTooltip->Object());
}

/// Switches between the effects of a moving and of a resting racer. Idle animations start at random moments, so that
/// racers don't rock in step.
void RaceLine::SetMoving(bool isNowMoving) {
    isMoving = isNowMoving;
    if (moveTrail) moveTrail->SetActive(isMoving);
    if (restWaves) restWaves->SetActive(!isMoving);
    if (idle && !isMoving) idle->ResetValues(App().random.Float(0, 1));
}

void RaceLine::Rest() {
    ShowScore(racer.score);
    if (isMoving) SetMoving(false);
    if (trail) trail->SetActive(!hasPrize);
    medal->SetLocalScale(hasPrize ? Vector3::Zero : Vector3::One);
    // After Cross() the chest is already visible and has made its entrance. It pops in only when
    // the racer had finished before and nothing was left to play.
    if (hasPrize && !claimButton->Object().IsActive()) {
        ShowChest();
        Engine::PopIn(claimButton->Object(), 0.3f, claimSize).TieTo(claimButton->Object());
    }
}

/// Moves the racer to their present score: the body leans back, moves, and comes to rest.
Engine::Sequence RaceLine::PlaySteps() {
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.TieTo(Object());
    const int steps = StepsToPlay();
    // Without steps the final state is set at once, outside the sequence. This also keeps the
    // division by count below from being one by zero.
    if (steps == 0) {
        Rest();
        return sequence;
    }
    const bool isFinishing = steps > 0 && racer.score >= goal;
    const MovementConfig& movement = steps < 0 ? fall : isFinishing ? finish : rise;
    const auto count = static_cast<float>(std::abs(steps));
    // With the default values, two steps upwards would take 0.4 seconds, which is raised to 0.7,
    // or 0.35 per step. Four steps back would take 2.4 seconds and are cut to 1.8.
    const float seconds = movement.Duration(count), stepTime = seconds / count;
    constexpr float preMoveTime = 0.3f;
    // By default the racer starts after 0.24 seconds, shortly before the first lean of 0.3 seconds
    // is complete.
    const float moveStart = preMoveTime * preMoveOffset + startMoveK * seconds, moveEnd = moveStart + seconds;
    const float forwards = steps > 0 ? lean : -lean;
    const auto rotateBody = [this](float degrees, float time) {
        return Engine::TurnLocalTo(*body, Base::Quaternion::Euler({0, 0, degrees}), time).SetEase(Ease::InOutSine);
    };
    sequence.Insert(0, [this] { PlaySound(movedSound); });
    sequence.Insert(0, rotateBody(forwards, preMoveTime));
    // A racer who falls back, but not to the start, shows the new score only at the end.
    if (!countsSteps && (steps > 0 || racer.score == 0)) sequence.Insert(0, [this] { ShowStepCount(racer.score); });
    // The scores are fixed while the sequence is built, as shownScore changes only in Rest(). From
    // 3 to 5 in 0.7 seconds, 4 appears at 0 and 5 at 0.35. Steps back don't enter the loop; their
    // score appears at the end.
    for (int i = 0; countsSteps && i < steps; ++i) // the first step counts at once
        sequence.Insert(stepTime * static_cast<float>(i),
                        [this, shownSteps = shownScore + i + 1] { ShowStepCount(shownSteps); });
    sequence.Insert(moveStart, [this] { SetMoving(true); });
    sequence.Insert(moveStart, Engine::MoveLocalTo(*mover, PositionOf(racer.score), seconds).SetEase(movement.ease));
    sequence.Insert(preMoveTime, rotateBody(-forwards, std::min(0.3f, seconds / 2)));
    // The later of the two moments counts, so that a short movement finishes its second lean
    // before the body straightens up. By default, 0.7 seconds of movement give 0.65 instead of
    // 0.14; 2 seconds give 1.44.
    sequence.Insert(std::max(moveEnd - stopOffset, preMoveTime + seconds / 2),
                    rotateBody(0, stopTime).SetEase(Ease::OutElastic));
    if (isFinishing) {
        // The trail goes when the last step but one begins, or at the start if there are no more
        // than two steps.
        if (trail) sequence.Insert(std::max(stepTime * (count - 2), 0.0f), [this] { trail->SetActive(false); });
        sequence.Insert(moveEnd, [this] { SetMoving(false); });
        sequence.Insert(countsSteps ? stepTime * (count + crossFinishOffset) : seconds - crossFinishOffset, Cross());
    }
    sequence.Append([this] { Rest(); });
    return sequence;
}

/// Animates the crossing of the finish line: the medal disappears, and the chest that the racer has won flies in.
/// Without a chest the medal comes back.
Engine::Sequence RaceLine::Cross() {
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Append([this] {
        PlaySound(finishSound);
        if (!finishEffect.empty()) PlayEffect(finishEffect, *finishLine);
    });
    sequence.Append(Engine::ScaleTo(*medal, Vector3::Zero, hideMedalTime));
    if (!hasPrize) return sequence.Append(Engine::ScaleTo(*medal, Vector3::One, hideMedalTime));
    Engine::SceneObject& chest = claimButton->Object();
    // ShowChest() sets the resting place, so the start of the flight must be assigned after it.
    sequence.Append([this, &chest] {
        PlaySound(winSound);
        ShowChest();
        chest.SetLocalPosition(claimOutOfScreenPosition->LocalPosition());
    });
    constexpr float effectMoment = 0.3f; // as a fraction of the chest's flight
    // Has to be read before the flight is appended, while the duration still ends where the flight
    // begins. If the medal hides in 0.2 seconds and the flight takes 2, the effect plays at 0.8.
    const auto flightStart = static_cast<float>(sequence.Duration());
    sequence.Append(claimAppear.MoveLocal(chest, claimPosition));
    if (!claimEffect.empty())
        sequence.Insert(flightStart + claimAppear.duration * effectMoment,
                        [this] { PlayEffect(claimEffect, *finishLine); });
    return sequence.Append(claimPunch.Move(chest));
}

void RaceLine::ShowChest() const {
    Engine::SceneObject& chest = claimButton->Object();
    // PlayChestLeaving() leaves the chest halfway out, hence the reset.
    chest.SetLocalPosition(claimPosition);
    chest.SetActive(true);
}

Engine::Sequence RaceLine::PlayChestLeaving() const {
    Engine::SceneObject& chest = claimButton->Object();
    const Vector3 halfWayBack = (claimPosition + claimOutOfScreenPosition->LocalPosition()) / 2;
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Append(Engine::PunchPosition(chest, {0, -30, 0}, 0.1f, 1));
    sequence.Append(Engine::MoveLocalTo(chest, halfWayBack, 0.25f).SetEase(Ease::Linear));
    sequence.Append([this] {
        for (const auto* parts : {&claimCalls, &claimMedals})
            for (const auto& part : *parts) part->SetActive(false);
    });
    sequence.TieTo(Object());
    return sequence;
}

Engine::SceneObject& RaceLine::Chest() const { return claimChest->Object(); }

} // namespace Dodi
