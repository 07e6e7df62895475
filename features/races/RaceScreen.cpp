#include "features/races/RaceScreen.h"

#include "app/configs/FeatureRecords.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "features/common/EventWidget.h"
#include "features/leaderboards/LeaderboardList.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Appearing.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Dodi {

using Base::Vector3;
using Engine::Ease;

// --- a racer

void RaceLine::Describe(Base::Fields& f) {
    f("mover", mover)("zeroPoint", zeroPoint)("penultimatePoint", penultimatePoint);
    f("outOfScreenPoint", outOfScreenPoint)("scoreTooltip", scoreTooltip)("playerInfo", playerInfo);
    f("scoreText", scoreText)("prize", prize)("claimButton", claimButton)("claimChest", claimChest);
    f("moverButton", moverButton)("tapSound", tapSound)("finishSound", finishSound)("winSound", winSound);
}

void RaceLine::Created() {
    clicks += claimButton->Clicked.Subscribe([this] { ClaimPressed.Raise(); });
    clicks += moverButton->Clicked.Subscribe([this] {
        UiManager::Instance()->SoundManager().Play(tapSound);
        Engine::PunchRotation(moverButton->Object(), {0, 0, 8}, 0.5f, 4).TieTo(Object());
    });
}

void RaceLine::Show(const LeaderboardPlayerResultInfo& newRacer, const RacePage& page, RewardListTooltip* tooltip) {
    racer = newRacer;
    goal = page.goal;
    const auto place = static_cast<std::size_t>(std::max(racer.position, 1) - 1);
    hasPrize = racer.score >= goal && place < page.prizes.size();
    canClaim = page.canClaim && racer.userId == LocalLeaderboard::PlayerId();
    playerInfo->Fill(racer);
    if (hasPrize) prize->Show(page.prizes[place], tooltip);
    const std::string chest = hasPrize ? page.prizes[place].PackRewardViewId : "";
    if (!chest.empty()) claimChest->SetSprite(Engine::App().content.Load<Engine::Sprite>(chest));
    prize->Hide();
    claimButton->Object().SetActive(false);
    const auto before = std::ranges::find(page.before, racer.userId, &LeaderboardPlayerResultInfo::userId);
    ShowScore(static_cast<float>(before == page.before.end() ? racer.score : before->score));
}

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

Engine::Tween RaceLine::Go() {
    constexpr float shortestStep = 0.2f, wholeWay = 0.9f;
    const int score = racer.score;
    isCrossing = score >= goal && shownScore < static_cast<float>(goal);
    const float steps = std::abs(static_cast<float>(score) - shownScore);
    const float seconds = std::max(shortestStep * steps, wholeWay);
    return Engine::Animate([this] { return shownScore; }, [this](float now) { ShowScore(now); },
                           static_cast<float>(score), seconds)
        .SetEase(score >= goal ? Ease::Linear : Ease::InOutQuad)
        .OnComplete([this] { ShowResult(); });
}

void RaceLine::ShowResult() {
    if (std::exchange(isCrossing, false)) UiManager::Instance()->SoundManager().Play(finishSound);
    if (!hasPrize) return;
    if (canClaim && !winSound.empty()) UiManager::Instance()->SoundManager().Play(winSound);
    Engine::SceneObject& result = canClaim ? claimButton->Object() : prize->Object();
    result.SetActive(true);
    result.SetLocalScale(Vector3::Zero);
    Engine::ScaleTo(result, Vector3::One, 0.4f).SetEase(Ease::OutBack).TieTo(result);
}

// --- all of them

void RaceScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("timer", timer)("title", title)("description", description)("lines", lines)("prizeViews", prizeViews);
    f("looks", looks)("tooltip", tooltip)("infoButton", infoButton);
    f("moveSound", moveSound)("fallSound", fallSound);
}

void RaceScreen::OnInitialize() {
    clicks += infoButton->Clicked.Subscribe([this] { InfoPressed.Raise(); });
    for (auto& line : lines)
        clicks += line->ClaimPressed.Subscribe([this] {
            if (Ui().TryToLockChannel()) ClaimPressed.Raise();
        });
}

void RaceScreen::Show(const RacePage& page) {
    motion.Kill();
    timer->Show(page.timeLeft);
    if (!page.title.empty()) title->SetText(page.title);
    description->SetText(page.text);
    infoButton->Object().SetActive(!page.isOver);
    for (auto& look : looks) look->SelectVariant(page.look);
    for (std::size_t i = 0; i < prizeViews.size(); ++i)
        i < page.prizes.size() ? prizeViews[i]->Show(page.prizes[i], tooltip.Get()) : prizeViews[i]->Hide();

    // Everybody keeps his line as long as the race lasts.
    auto racers = page.now;
    std::ranges::sort(racers, {}, &LeaderboardPlayerResultInfo::userId);
    const auto player = std::ranges::find(racers, LocalLeaderboard::PlayerId(), &LeaderboardPlayerResultInfo::userId);
    if (player != racers.end()) std::iter_swap(player, racers.begin() + std::ssize(racers) / 2);

    constexpr float untilStart = 0.8f;
    bool isMoving = false, isFalling = false;
    motion = Engine::NewSequence();
    for (std::size_t i = 0; i < lines.size(); ++i) {
        lines[i]->Object().SetActive(i < racers.size());
        if (i >= racers.size()) continue;
        lines[i]->Show(racers[i], page, tooltip.Get());
        motion.Insert(untilStart, lines[i]->Go());
        const auto before = std::ranges::find(page.before, racers[i].userId, &LeaderboardPlayerResultInfo::userId);
        isMoving |= before != page.before.end() && before->score != racers[i].score;
        isFalling |= before != page.before.end() && before->score > racers[i].score;
    }
    motion.Insert(untilStart, [this, isMoving, isFalling] {
        if (isMoving) Ui().SoundManager().Play(isFalling && !fallSound.empty() ? fallSound : moveSound);
    });
    motion.TieTo(Object());
    if (!isMoving) motion.CompleteAll();
}

} // namespace Dodi
