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
#include "engine/ui/Image.h"
#include "features/common/PrizeView.h"
#include "features/leaderboards/LeaderboardList.h"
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
           restWaves, finishLine, medal, claimOutOfScreenPosition, medalButton, idle, scoreText, prize, claimButton,
           claimChest, claimMedals, moverButton, tapSound, finishSound, winSound, movedSound, finishEffect, rise,
           finish, fall, lean, preMoveTime, preMoveOffset, stopTime, stopOffset, crossFinishOffset, scoreTime,
           hideMedalTime, claimAppear, claimPunch, tapPunch, takePunch, takeMove, takeWay, countsSteps);
}

void RaceLine::Created() {
    clicks += claimButton->Clicked.Subscribe([this] { ClaimPressed.Raise(); });
    clicks += moverButton->Clicked.Subscribe([this] {
        if (moveTrail && moveTrail->IsActive()) return; // it is under way
        PlaySound(tapSound);
        App().tweens.CompleteAll(*body);
        tapPunch.Turn(*body).SetTag(*body).TieTo(Object());
    });
    clicks += medalButton->Clicked.Subscribe([this] {
        const bool isMoving = moveTrail && moveTrail->IsActive();
        const int place = prizes.size() == 1 ? 1 : racer.position; // one for all, or one for each
        if (list && !isMoving && place > 0 && place <= std::ssize(prizes))
            prize->List(prizes[static_cast<std::size_t>(place - 1)], *list, *medal, PrizeText(place));
    });
}

std::string RaceLine::PrizeText(int place) { return Base::Format(Engine::Translate("race.prize"), place); }

void RaceLine::Show(const LeaderboardPlayerResultInfo& newRacer, const RacePage& page, RewardListTooltip* tooltip) {
    racer = newRacer;
    saidScore.reset();
    goal = page.goal;
    if (racer.score < 0 || racer.score > goal)
        Engine::Log::Error(Base::Format("Invalid score {0}", racer.score)); // he is shown where the way ends
    prizes = page.prizes;
    list = tooltip;
    canClaim = page.canClaim && racer.userId == LocalLeaderboard::PlayerId();
    auto place = static_cast<std::size_t>(std::max(racer.position, 1) - 1);
    if (canClaim && !prizes.empty()) place = std::min(place, prizes.size() - 1); // he takes the last one at least
    hasPrize = racer.score >= goal && place < prizes.size();
    playerInfo->Fill(racer);
    if (hasPrize) prize->Show(prizes[place], tooltip, PrizeText(racer.position));
    const std::string chest = hasPrize ? prizes[place].PackRewardViewId : "";
    if (!chest.empty()) claimChest->SetSprite(App().content.Load<Engine::Sprite>(chest));
    for (std::size_t i = 0; i < claimMedals.size(); ++i) claimMedals[i]->SetActive(i == place);
    prize->Hide();
    claimButton->Object().SetActive(false);
    medal->SetLocalScale(Vector3::One);
    body->SetLocalEuler({});
    const auto before = std::ranges::find(page.before, racer.userId, &LeaderboardPlayerResultInfo::userId);
    ShowScore(static_cast<float>(before == page.before.end() ? racer.score : before->score));
    Rest();
}

int RaceLine::Way() const { return racer.score - static_cast<int>(std::lround(shownScore)); }

/// The last step leads over the line.
void RaceLine::ShowScore(float score) {
    shownScore = score;
    const Vector3 start = zeroPoint->LocalPosition(), line = penultimatePoint->LocalPosition();
    const float beforeLine = static_cast<float>(std::max(goal - 1, 1));
    const float overLine = std::clamp(score - static_cast<float>(goal - 1), 0.0f, 1.0f);
    const Vector3 place = start + (line - start) * std::clamp(score / beforeLine, 0.0f, 1.0f);
    mover->SetLocalPosition(place + (outOfScreenPoint->LocalPosition() - line) * overLine);
    const int steps = saidScore.value_or(static_cast<int>(std::lround(score)));
    scoreText->SetText(std::to_string(steps));
    const bool isOnWay = steps > 0 && steps < goal;
    if (isOnWay && !scoreTooltip->IsActive()) Engine::PopIn(*scoreTooltip, scoreTime).TieTo(*scoreTooltip);
    scoreTooltip->SetActive(isOnWay);
}

void RaceLine::SetMoving(bool isMoving) const {
    if (moveTrail) moveTrail->SetActive(isMoving);
    if (restWaves) restWaves->SetActive(!isMoving);
}

/// No two of them rock in step.
void RaceLine::Rest() {
    SetMoving(false);
    if (idle) idle->ResetValues(App().random.Real(0, 1));
}

/// It gathers itself, goes, and comes to rest.
Engine::Sequence RaceLine::Go() {
    Engine::Sequence way = Engine::NewSequence();
    way.TieTo(Object());
    const int steps = Way();
    if (steps == 0) {
        ShowResult();
        return way;
    }
    const bool isThere = steps > 0 && racer.score >= goal;
    const WayConfig& kind = steps < 0 ? fall : isThere ? finish : rise;
    const float begin = preMoveTime * preMoveOffset, seconds = kind.For(static_cast<float>(std::abs(steps)));
    const float end = begin + seconds, forwards = steps > 0 ? lean : -lean;
    const auto turn = [this](float degrees, float time) {
        return Engine::TurnLocalTo(*body, Base::Quaternion::Euler({0, 0, degrees}), time).SetEase(Ease::InOutSine);
    };
    way.Insert(0, [this] { PlaySound(movedSound); });
    way.Insert(0, turn(forwards, preMoveTime));
    if (!countsSteps) saidScore = racer.score == 0 || steps > 0 ? racer.score : racer.score - steps;
    for (int step = 0; countsSteps && step < steps; ++step) // the first one at once
        way.Insert(seconds * static_cast<float>(step) / static_cast<float>(steps),
                   [this, said = racer.score - steps + step + 1] {
                       saidScore = said;
                       ShowScore(shownScore);
                   });
    way.Insert(begin, [this] { SetMoving(true); });
    way.Insert(begin, Engine::Animate([this] { return shownScore; }, [this](float now) { ShowScore(now); },
                                      static_cast<float>(racer.score), seconds)
                          .SetEase(kind.ease));
    way.Insert(preMoveTime, turn(-forwards, std::min(0.3f, seconds / 2)));
    if (isThere) way.Insert(std::max(end - crossFinishOffset, begin), [this] { Cross(); });
    way.Insert(std::max(end - stopOffset, preMoveTime + seconds / 2), turn(0, stopTime).SetEase(Ease::OutElastic));
    way.Insert(end, [this] {
        saidScore.reset();
        ShowScore(static_cast<float>(racer.score));
        Rest();
        ShowResult();
    });
    return way;
}

/// Over the line: his medal makes room for what he has won. Otherwise it comes back.
void RaceLine::Cross() {
    PlaySound(finishSound);
    if (finishLine) PlayEffect(finishEffect, *finishLine);
    Engine::Sequence change = Engine::NewSequence();
    change.Append(Engine::ScaleTo(*medal, Vector3::Zero, hideMedalTime));
    if (!canClaim || !hasPrize) change.Append(Engine::ScaleTo(*medal, Vector3::One, hideMedalTime));
    change.TieTo(*medal, Engine::WhenGone::CompleteWhenNotLive);
    if (!hasPrize) return;
    PlaySound(winSound);
    ShowClaim(true);
}

void RaceLine::ShowResult() {
    if (!hasPrize || claimButton->Object().IsActive() || prize->Object().IsActive()) return;
    if (canClaim) medal->SetLocalScale(Vector3::Zero);
    ShowClaim(false);
}

/// The chest of others only tells what is in it.
void RaceLine::ShowClaim(bool flies) {
    Engine::SceneObject& chest = canClaim ? claimButton->Object() : prize->Object();
    chest.SetActive(true);
    if (!flies || !claimOutOfScreenPosition) {
        Engine::PopIn(chest).TieTo(chest);
        return;
    }
    const Vector3 place = chest.LocalPosition();
    chest.SetLocalPosition(claimOutOfScreenPosition->LocalPosition());
    Engine::NewSequence()
        .Append(claimAppear.MoveLocal(chest, place))
        .Append(claimPunch.Move(chest))
        .TieTo(chest)
        .OnEnd([chest = Engine::Ref(&chest), place] {
            if (chest) chest->SetLocalPosition(place);
        });
}

Engine::Sequence RaceLine::TakeChest() const {
    Engine::SceneObject& chest = claimButton->Object();
    const Vector3 place = chest.LocalPosition(), away = claimOutOfScreenPosition->LocalPosition();
    Engine::Sequence way = Engine::NewSequence();
    way.Append(takePunch.Move(chest)).Append(takeMove.MoveLocal(chest, place + (away - place) * takeWay));
    way.TieTo(Object()).OnEnd([chest = Engine::Ref(&chest), place] {
        if (chest) chest->SetLocalPosition(place);
    });
    return way;
}

void RaceLine::HideChest() const { claimButton->Object().SetActive(false); }

Vector3 RaceLine::ChestPosition() const { return claimChest->Object().Position(); }

} // namespace Dodi
