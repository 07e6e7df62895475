#include "features/races/RaceLine.h"

#include "app/configs/FeatureRecords.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "features/common/EventWidget.h"
#include "features/leaderboards/LeaderboardList.h"
#include "ui/widgets/Appearing.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Effects.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Base::Vector3;
using Engine::Ease;

float RaceLine::WayTime::For(float steps) const { return std::clamp(step * steps, atLeast, std::max(atLeast, atMost)); }

void RaceLine::Describe(Base::Fields& f) {
    f("mover", mover)("zeroPoint", zeroPoint)("penultimatePoint", penultimatePoint);
    f("outOfScreenPoint", outOfScreenPoint)("scoreTooltip", scoreTooltip)("playerInfo", playerInfo);
    f("body", body)("moveTrail", moveTrail)("restWaves", restWaves)("finishLine", finishLine)("medal", medal);
    f("claimOutOfScreenPosition", claimOutOfScreenPosition)("medalButton", medalButton)("idle", idle);
    f("scoreText", scoreText)("prize", prize)("claimButton", claimButton)("claimChest", claimChest);
    f("moverButton", moverButton)("tapSound", tapSound)("finishSound", finishSound)("winSound", winSound);
    f("finishEffect", finishEffect)("rise", rise)("finish", finish)("fall", fall);
    f("preMoveTime", preMoveTime)("stopTime", stopTime)("lean", lean)("hideMedalTime", hideMedalTime);
    f("claimAppearTime", claimAppearTime)("punchDuration", punchDuration)("punchValue", punchValue);
}

void RaceLine::Created() {
    clicks += claimButton->Clicked.Subscribe([this] { ClaimPressed.Raise(); });
    clicks += moverButton->Clicked.Subscribe([this] {
        if (moveTrail && moveTrail->IsActive()) return; // it is under way
        PlaySound(tapSound);
        Engine::PunchRotation(*body, {0, 0, 8}, 0.5f, 4).TieTo(Object());
    });
    clicks += medalButton->Clicked.Subscribe([this] {
        if (list && racer.position > 0 && racer.position <= std::ssize(prizes))
            prize->List(prizes[static_cast<std::size_t>(racer.position - 1)], *list, medal->Position(),
                        PrizeText(racer.position));
    });
}

std::string RaceLine::PrizeText(int place) { return Base::Format(Engine::Translate("race.prize"), place); }

void RaceLine::Show(const LeaderboardPlayerResultInfo& newRacer, const RacePage& page, RewardListTooltip* tooltip) {
    racer = newRacer;
    goal = page.goal;
    prizes = page.prizes;
    list = tooltip;
    const auto place = static_cast<std::size_t>(std::max(racer.position, 1) - 1);
    hasPrize = racer.score >= goal && place < prizes.size();
    canClaim = page.canClaim && racer.userId == LocalLeaderboard::PlayerId();
    playerInfo->Fill(racer);
    if (hasPrize) prize->Show(prizes[place], tooltip, PrizeText(racer.position));
    const std::string chest = hasPrize ? prizes[place].PackRewardViewId : "";
    if (!chest.empty()) claimChest->SetSprite(Engine::App().content.Load<Engine::Sprite>(chest));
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
    const int steps = static_cast<int>(std::lround(score));
    scoreText->SetText(std::to_string(steps));
    scoreTooltip->SetActive(steps > 0 && steps < goal);
}

void RaceLine::SetMoving(bool isMoving) const {
    if (moveTrail) moveTrail->SetActive(isMoving);
    if (restWaves) restWaves->SetActive(!isMoving);
}

/// No two of them rock in step.
void RaceLine::Rest() {
    SetMoving(false);
    if (idle) idle->ResetValues(Engine::App().random.Real(0, 1));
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
    const float seconds = (steps < 0 ? fall : isThere ? finish : rise).For(static_cast<float>(std::abs(steps)));
    const float forwards = steps > 0 ? lean : -lean;
    const auto turn = [this](float degrees, float time) {
        return Engine::TurnLocalTo(*body, Base::Quaternion::Euler({0, 0, degrees}), time).SetEase(Ease::InOutSine);
    };
    way.Append(turn(forwards, preMoveTime));
    way.Append([this] { SetMoving(true); });
    way.Append(Engine::Animate([this] { return shownScore; }, [this](float now) { ShowScore(now); },
                               static_cast<float>(racer.score), seconds)
                   .SetEase(isThere ? Ease::Linear : Ease::InOutQuad));
    way.Join(turn(-forwards, std::min(0.3f, seconds / 2)));
    if (isThere) way.Insert(preMoveTime + seconds * 0.8f, [this] { Cross(); });
    way.Append([this] {
        Rest();
        ShowResult();
    });
    way.Append(turn(0, stopTime).SetEase(Ease::OutElastic));
    return way;
}

/// Over the line: his medal makes room for what he has won.
void RaceLine::Cross() {
    PlaySound(finishSound);
    if (finishLine) PlayEffect(finishEffect, *finishLine);
    if (!hasPrize) return;
    if (canClaim) PlaySound(winSound);
    if (canClaim) Engine::ScaleTo(*medal, Vector3::Zero, hideMedalTime).TieTo(*medal);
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
        .Append(Engine::MoveLocalTo(chest, place, claimAppearTime).SetEase(Ease::InOutBack))
        .Append(Engine::PunchPosition(chest, punchValue, punchDuration, 1))
        .TieTo(chest)
        .OnEnd([chest = Engine::Ref(&chest), place] {
            if (chest) chest->SetLocalPosition(place);
        });
}

Engine::Tween RaceLine::TakeChest() const {
    return Engine::PunchScale(claimButton->Object(), Vector3::One * -0.2f, 0.25f, 2).TieTo(Object());
}

Vector3 RaceLine::ChestPosition() const { return claimChest->Object().Position(); }

} // namespace Dodi
