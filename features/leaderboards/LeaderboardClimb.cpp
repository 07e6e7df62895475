#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "features/leaderboards/LeaderboardList.h"
#include "features/leaderboards/WonPoints.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Effects.h"

#include <algorithm>
#include <cmath>

// How the player's line moves in a table, before his eyes.
namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

void LeaderboardList::ScrollConfig::Describe(Base::Fields& f) {
    FIELDS(f, autoScrollTime, autoScrollEase, shuffleOffset, firstPlaceShuffleOffset, rewardingOffset,
           firstPlaceRewardingOffset);
}

void LeaderboardList::ClimbConfig::Describe(Base::Fields& f) {
    FIELDS(f, appearDelay, widgetShowDelay, widgetShowDuration, widgetsShowCurve, startDelay, riseTime, riseScale,
           punchLineOnScoreValue, punchLineOnScoreTime, punchVfxOffset, updateScorePunchOffset, normal, fast,
           maxDeltaForFastScroll, downTime, putDownLineOffsetTop2, shuffleTime, shuffleWay, shuffleDelay, shuffleTurn,
           rewardPunchValue, rewardPunchTime, rewardDisappearTime);
}

std::vector<Engine::SceneObject*> LeaderboardList::RowsInside() const {
    std::vector<Engine::SceneObject*> seen;
    for (std::size_t i = 0; i < filled; ++i)
        if (IsSeen(*rows[i])) seen.push_back(&rows[i]->Object());
    std::ranges::sort(seen, std::greater(), [](auto* row) { return row->Rectangle()->AnchoredPosition().y; });
    return seen;
}

void LeaderboardList::SlideIn(Engine::Sequence& way) const {
    const float width = scroll->Viewport().OwnRect().width;
    const auto bring = [&](Engine::SceneObject& row, float start) {
        const Vector3 place = row.LocalPosition();
        row.SetLocalPosition(place + Vector3{width, 0, 0});
        way.Insert(start,
                   Engine::MoveLocalAxisTo(row, 0, place.x, climb.widgetShowDuration).SetEase(climb.widgetsShowCurve));
    };
    float start = climb.appearDelay;
    for (auto* row : RowsInside()) {
        bring(*row, start);
        start += climb.widgetShowDelay;
    }
    if (IsPlayerBelow()) bring(ownRow->Object(), start - climb.widgetShowDelay); // with the last one of them
    way.TieTo(scroll->Object());
}

void LeaderboardList::ReceivePoints(Engine::Sequence& way, int newPoints) const {
    Engine::SceneObject* icon = player->PointsIcon();
    if (newPoints <= 0 || !icon || !wonPoints) return;
    const auto shown = std::make_shared<int>(playerScore - newPoints);
    player->ShowScore(*shown);
    const auto last = std::make_shared<Engine::Sequence>();
    way.Append(wonPoints->Play(icon->Get<Engine::Image>()->GetSprite(), newPoints, player->ShownPlace(), *icon,
                               [this, row = player, shown, last](int more) {
                                   if (!row) return;
                                   Engine::SceneObject& line = row->Object();
                                   last->CompleteAll(); // the next point may come before the last one is counted
                                   *last = Engine::NewSequence();
                                   last->Insert(0, Engine::PunchScale(line, Vector3::One * climb.punchLineOnScoreValue,
                                                                      climb.punchLineOnScoreTime, 1))
                                       .Insert(climb.punchVfxOffset,
                                               [row] {
                                                   PlayEffect("ui/Sparks", *row->PointsIcon());
                                                   App().haptics.Play(Engine::Haptic::Light);
                                               })
                                       .Insert(climb.updateScorePunchOffset,
                                               [row, now = *shown += more] { row->ShowScore(now); })
                                       .TieTo(line);
                               }));
}

void LeaderboardList::PutPlayerAt(float at, int fromPlace) {
    const bool isRising = playerPlace <= fromPlace;
    player->Object().Rectangle()->SetAnchoredPosition(RowAt(at));
    const int nearest = static_cast<int>(std::lround(at)); // curves may lead him further for a moment
    if (const int place = isRising ? std::max(nearest, playerPlace) : std::min(nearest, playerPlace);
        place != player->ShownPlace()) {
        player->ShowPlace(place);
        App().haptics.Play(Engine::Haptic::Selection);
    }
    const auto [first, last] = isRising ? std::pair(playerPlace + 1, fromPlace) : std::pair(fromPlace, playerPlace - 1);
    for (int place = first; place <= last; ++place) {
        auto& other = *rows[static_cast<std::size_t>(place - firstPlace)];
        const float end = static_cast<float>(place), passed = std::clamp(isRising ? end - at : at - end, 0.0f, 1.0f);
        const int before = isRising ? place - 1 : place + 1;
        other.Object().Rectangle()->SetAnchoredPosition(RowAt(std::lerp(static_cast<float>(before), end, passed)));
        const int shown = passed < 0.5f ? before : place;
        if (shown == other.ShownPlace()) continue;
        if (other.ShownPlace() == 1) // he turns out of the first line
            Engine::PunchScale(other.Object(), {0, -0.6f, 0}, 0.35f, 1).TieTo(other.Object());
        other.ShowPlace(shown);
        ShowPrizeOf(shown, other);
    }
}

void LeaderboardList::Travel(Engine::Sequence& way, int fromPlace, const ScrollConfig& scrolling) {
    way.Append([] { PlaySound("[CC-Audio] autoscroll"); });
    way.Append(Engine::Animate([fromPlace] { return static_cast<float>(fromPlace); },
                               [this, fromPlace](float at) {
                                   PutPlayerAt(at, fromPlace);
                                   ScrollToPlayer();
                               },
                               static_cast<float>(playerPlace), scrolling.autoScrollTime)
                   .SetEase(scrolling.autoScrollEase));
}

/// Of many places it is the same. Else the old one goes first.
void LeaderboardList::ChangePrize(int fromPlace) const {
    const auto *old = PrizeOf(fromPlace), *now = PrizeOf(playerPlace);
    if (!now || (old && playerPlace > 1 && old->PackRewardViewId == now->PackRewardViewId))
        return ShowPrizeOf(playerPlace, *player);
    if (!player->Prize()) return BringPrize();
    Engine::SceneObject& prize = *player->Prize();
    Engine::ScaleTo(prize, Vector3::Zero, climb.rewardDisappearTime)
        .SetEase(Ease::InBack)
        .TieTo(prize, Engine::WhenGone::CompleteWhenNotLive)
        .OnEnd([this, prize = Engine::Ref(&prize), scale = prize.LocalScale()] {
            if (!prize) return;
            prize->SetLocalScale(scale);
            if (player) BringPrize();
        });
}

void LeaderboardList::BringPrize() const {
    ShowPrizeOf(playerPlace, *player);
    if (!player->Prize()) return;
    PlaySound("[CC-Audio] prize_put");
    Engine::PunchScale(*player->Prize(), Vector3::One * climb.rewardPunchValue, climb.rewardPunchTime, 2)
        .TieTo(*player->Prize());
    PlayEffect("ui/Sparks", *player->Prize());
}

/// They make way for a moment, and tilt.
void LeaderboardList::ShuffleLinesAround() const {
    for (const int away : {-2, -1, 1, 2}) {
        const int index = playerPlace - firstPlace + away;
        if (index < 0 || index >= static_cast<int>(filled)) continue;
        Engine::SceneObject& row = rows[static_cast<std::size_t>(index)]->Object();
        const float push = (away > 0 ? -climb.shuffleWay : climb.shuffleWay) / static_cast<float>(std::abs(away));
        const float delay = climb.shuffleDelay * static_cast<float>(std::abs(away) - 1);
        Engine::PunchPosition(row, {0, push, 0}, climb.shuffleTime, 2).SetDelay(delay).TieTo(row);
        Engine::PunchRotation(row, {0, 0, push * climb.shuffleTurn}, climb.shuffleTime, 3).SetDelay(delay).TieTo(row);
    }
}

void LeaderboardList::Land(Engine::Sequence& way, int fromPlace, const ScrollConfig& scrolling) const {
    const bool isClimbing = fromPlace > playerPlace, isFirst = isClimbing && playerPlace == 1;
    const float start = static_cast<float>(way.Duration()) - (isFirst ? climb.putDownLineOffsetTop2 : 0);
    const float landed = start + climb.downTime;
    way.Insert(start, Engine::ScaleTo(player->Object(), Vector3::One, climb.downTime).SetEase(Ease::InQuad));
    way.Insert(landed, [this] {
        player->Lift(false);
        PlaySound("[CC-Audio] bar_put");
        App().haptics.Play(Engine::Haptic::Medium);
    });
    way.Insert(landed + (isFirst ? scrolling.firstPlaceShuffleOffset : scrolling.shuffleOffset),
               [this] { ShuffleLinesAround(); });
    if (isClimbing)
        way.Insert(landed + (isFirst ? scrolling.firstPlaceRewardingOffset : scrolling.rewardingOffset),
                   [this, fromPlace] { ChangePrize(fromPlace); });
    way.AppendPause(climb.shuffleTime);
}

Engine::Sequence LeaderboardList::SwitchPosition(int fromPlace) {
    constexpr float Pause = 0.5f, Lifted = 1.1f;
    Engine::Sequence way = Engine::NewSequence();
    const int last = firstPlace + static_cast<int>(filled) - 1;
    if (!player || fromPlace == playerPlace || fromPlace < firstPlace || fromPlace > last) return way;
    player->Object().SetAsLastSibling();
    PutPlayerAt(static_cast<float>(fromPlace), fromPlace);
    ScrollToPlayer();
    way.AppendPause(Pause);
    way.Append(Engine::ScaleTo(player->Object(), Vector3::One * Lifted, positionSwitchScaleDuration));
    way.Append(Engine::Animate([fromPlace] { return static_cast<float>(fromPlace); },
                               [this, fromPlace](float at) {
                                   PutPlayerAt(at, fromPlace);
                                   ScrollToPlayer();
                               },
                               static_cast<float>(playerPlace), positionSwitchMoveDuration)
                   .SetEase(Ease::InOutSine));
    way.Append(Engine::ScaleTo(player->Object(), Vector3::One, positionSwitchScaleDuration));
    way.TieTo(scroll->Object(), Engine::WhenGone::CompleteWhenNotLive);
    return way;
}

Engine::Sequence LeaderboardList::Climb(int fromPlace, int newPoints) {
    Engine::Sequence way = Engine::NewSequence();
    const int last = std::min(fromPlace, firstPlace + static_cast<int>(filled) - 1);
    const bool isClimbing = player && last > playerPlace;
    if (!player || (!isClimbing && newPoints <= 0)) {
        if (KeepsPlayerInSight) SlideIn(way);
        return way;
    }
    player->Object().SetAsLastSibling();
    if (isClimbing) {
        PutPlayerAt(static_cast<float>(last), last);
        ShowPrizeOf(last, *player);
    }
    ScrollToPlayer();
    SlideIn(way);
    way.AppendPause(climb.startDelay);
    way.Append([this] {
        player->Lift(true);
        PlaySound("[CC-Audio] bar_lift");
    });
    way.Append(
        Engine::ScaleTo(player->Object(), Vector3::One * climb.riseScale, climb.riseTime).SetEase(Ease::OutBack));
    ReceivePoints(way, newPoints);
    const ScrollConfig& scrolling = last - playerPlace <= climb.maxDeltaForFastScroll ? climb.fast : climb.normal;
    if (isClimbing) Travel(way, last, scrolling);
    Land(way, last, scrolling);
    return way;
}

} // namespace Dodi
