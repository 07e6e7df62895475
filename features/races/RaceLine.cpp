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
    claimPlace = claimButton->Object().LocalPosition();
    clicks += claimButton->Clicked.Subscribe([this] {
        const bool isRefused = needsInternet && !isOnline();
        canClaim || isRefused ? ClaimPressed.Raise() : ListPrize(claimChest->Object());
    });
    if (moverButton)
        clicks += moverButton->Clicked.Subscribe([this] {
            if (isMoving) return;
            PlaySound(tapSound);
            App().tweens.CompleteAll(*body);
            Engine::PunchRotation(*body, {0, 0, 8}, 0.5f, 4).SetTag(*body).TieTo(Object());
        });
    clicks += medalButton->Clicked.Subscribe([this] {
        if (!isMoving) ListPrize(*medal);
    });
}

void RaceLine::ListPrize(const Engine::SceneObject& place) const {
    const int number = prizes.size() == 1 ? 1 : racer.position; // the first prize may be the only one
    if (list && number > 0 && number <= std::ssize(prizes))
        ListRewards(*list, *listedReward, prizes[static_cast<std::size_t>(number - 1)].RewardInfos, place,
                    PrizeText(number));
}

std::string RaceLine::PrizeText(int place) { return Base::Format(Engine::Translate("race.prize"), place); }

void RaceLine::Show(const LeaderboardPlayerResultInfo& newRacer, const RacePage& page, RewardListTooltip* tooltip) {
    racer = newRacer;
    goal = page.goal;
    if (racer.score < 0 || racer.score > goal)
        // The racer is shown at the nearest end of the way.
        Engine::Log::Error(Base::Format("Invalid score {0}", racer.score));
    prizes = page.prizes;
    isOnline = page.isOnline;
    list = tooltip;
    canClaim = page.canClaim && racer.userId == LocalLeaderboard::PlayerId();
    auto place = static_cast<std::size_t>(std::max(racer.position, 1) - 1);
    // A winner gets at least the last prize.
    if (canClaim && !prizes.empty()) place = std::min(place, prizes.size() - 1);
    hasPrize = racer.score >= goal && place < prizes.size();
    playerInfo->Fill(racer);
    const std::string chest = hasPrize ? prizes[place].PackRewardViewId : "";
    if (!chest.empty()) claimChest->SetSprite(App().content.Load<Engine::Sprite>(chest));
    for (std::size_t i = 0; i < claimMedals.size(); ++i) claimMedals[i]->SetActive(i == place);
    for (const auto& call : claimCalls) call->SetActive(canClaim);
    claimButton->Object().SetActive(false);
    claimChest->Object().SetActive(true);
    medal->SetLocalScale(Vector3::One);
    body->SetLocalEuler({});
    const auto before = std::ranges::find(page.before, racer.userId, &LeaderboardPlayerResultInfo::userId);
    ShowScore(before == page.before.end() ? racer.score : before->score);
    SetMoving(false);
    if (trail) trail->SetActive(true);
}

int RaceLine::Way() const { return racer.score - shownScore; }

/// Returns the position of a racer with this score. The last step leads across the finish line.
Vector3 RaceLine::PlaceOf(int score) const {
    if (score >= goal) return outOfScreenPoint->LocalPosition();
    const Vector3 start = zeroPoint->LocalPosition(), line = penultimatePoint->LocalPosition();
    return start +
           (line - start) * (static_cast<float>(std::max(score, 0)) / static_cast<float>(std::max(goal - 1, 1)));
}

void RaceLine::ShowScore(int score) {
    shownScore = score;
    mover->SetLocalPosition(PlaceOf(score));
    SaySteps(score);
}

void RaceLine::SaySteps(int steps) const {
    scoreText->SetText(std::to_string(steps));
    const bool isOnWay = steps > 0 && steps < goal;
    const bool isNew = isOnWay && !scoreTooltip->Object().IsActive();
    scoreTooltip->Object().SetActive(isOnWay);
    if (!isNew) return;
    scoreTooltip->SetAlpha(0);
    Engine::FadeTo(*scoreTooltip, 1, 0.2f).TieTo(scoreTooltip->Object());
}

/// Switches between the effects of a moving and of a resting racer. Idle animations start at random moments, so that
/// racers don't rock in step.
void RaceLine::SetMoving(bool isNowMoving) {
    isMoving = isNowMoving;
    if (moveTrail) moveTrail->SetActive(isMoving);
    if (restWaves) restWaves->SetActive(!isMoving);
    if (idle && !isMoving) idle->ResetValues(App().random.Real(0, 1));
}

void RaceLine::Rest() {
    ShowScore(racer.score);
    if (isMoving) SetMoving(false);
    if (trail) trail->SetActive(!hasPrize);
    medal->SetLocalScale(hasPrize ? Vector3::Zero : Vector3::One);
    if (hasPrize && !claimButton->Object().IsActive()) {
        ShowClaim();
        Engine::PopIn(claimButton->Object()).TieTo(claimButton->Object());
    }
}

/// Moves the racer to their present score: the body leans back, moves, and comes to rest.
Engine::Sequence RaceLine::Go() {
    Engine::Sequence way = Engine::NewSequence();
    way.TieTo(Object());
    const int steps = Way();
    if (steps == 0) {
        Rest();
        return way;
    }
    const bool isThere = steps > 0 && racer.score >= goal;
    const WayConfig& kind = steps < 0 ? fall : isThere ? finish : rise;
    const auto count = static_cast<float>(std::abs(steps));
    const float seconds = kind.For(count), step = seconds / count;
    constexpr float preMoveTime = 0.3f;
    const float begin = preMoveTime * preMoveOffset + startMoveK * seconds, end = begin + seconds;
    const float forwards = steps > 0 ? lean : -lean;
    const auto turn = [this](float degrees, float time) {
        return Engine::TurnLocalTo(*body, Base::Quaternion::Euler({0, 0, degrees}), time).SetEase(Ease::InOutSine);
    };
    way.Insert(0, [this] { PlaySound(movedSound); });
    way.Insert(0, turn(forwards, preMoveTime));
    if (!countsSteps && (steps > 0 || racer.score == 0)) way.Insert(0, [this] { SaySteps(racer.score); });
    for (int i = 0; countsSteps && i < steps; ++i) // the first step counts at once
        way.Insert(step * static_cast<float>(i), [this, said = shownScore + i + 1] { SaySteps(said); });
    way.Insert(begin, [this] { SetMoving(true); });
    way.Insert(begin, Engine::MoveLocalTo(*mover, PlaceOf(racer.score), seconds).SetEase(kind.ease));
    way.Insert(preMoveTime, turn(-forwards, std::min(0.3f, seconds / 2)));
    way.Insert(std::max(end - stopOffset, preMoveTime + seconds / 2), turn(0, stopTime).SetEase(Ease::OutElastic));
    if (isThere) {
        if (trail) way.Insert(std::max(step * (count - 2), 0.0f), [this] { trail->SetActive(false); });
        way.Insert(end, [this] { SetMoving(false); });
        way.Insert(countsSteps ? step * (count + crossFinishOffset) : seconds - crossFinishOffset, Cross());
    }
    way.Append([this] { Rest(); });
    return way;
}

/// Animates the crossing of the finish line: the medal disappears, and the chest that the racer has won flies in.
/// Without a chest the medal comes back.
Engine::Sequence RaceLine::Cross() {
    Engine::Sequence cross = Engine::NewSequence();
    cross.Append([this] {
        PlaySound(finishSound);
        if (!finishEffect.empty()) PlayEffect(finishEffect, *finishLine);
    });
    cross.Append(Engine::ScaleTo(*medal, Vector3::Zero, hideMedalTime));
    if (!hasPrize) return cross.Append(Engine::ScaleTo(*medal, Vector3::One, hideMedalTime));
    Engine::SceneObject& claim = claimButton->Object();
    cross.Append([this, &claim] {
        PlaySound(winSound);
        ShowClaim();
        claim.SetLocalPosition(claimOutOfScreenPosition->LocalPosition());
    });
    constexpr float effectMoment = 0.3f; // as a share of the chest's flight
    const auto comes = static_cast<float>(cross.Duration());
    cross.Append(claimAppear.MoveLocal(claim, claimPlace));
    if (!claimEffect.empty())
        cross.Insert(comes + claimAppear.duration * effectMoment, [this] { PlayEffect(claimEffect, *finishLine); });
    return cross.Append(claimPunch.Move(claim));
}

void RaceLine::ShowClaim() const {
    Engine::SceneObject& claim = claimButton->Object();
    claim.SetLocalPosition(claimPlace);
    claim.SetActive(true);
}

Engine::Sequence RaceLine::TakeChest() const {
    Engine::SceneObject& chest = claimButton->Object();
    const Vector3 halfWayBack = (claimPlace + claimOutOfScreenPosition->LocalPosition()) / 2;
    Engine::Sequence way = Engine::NewSequence();
    way.Append(Engine::PunchPosition(chest, {0, -30, 0}, 0.1f, 1));
    way.Append(Engine::MoveLocalTo(chest, halfWayBack, 0.25f).SetEase(Ease::Linear));
    way.Append([this] {
        for (const auto* parts : {&claimCalls, &claimMedals})
            for (const auto& part : *parts) part->SetActive(false);
    });
    way.TieTo(Object());
    return way;
}

Engine::SceneObject& RaceLine::Chest() const { return claimChest->Object(); }

} // namespace Dodi
