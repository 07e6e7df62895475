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

std::vector<Engine::SceneObject*> LeaderboardList::RowsInside() const {
    std::vector<Engine::SceneObject*> seen;
    for (std::size_t i = 0; i < filled; ++i)
        if (IsSeen(*rows[i])) seen.push_back(&rows[i]->Object());
    std::ranges::sort(seen, std::greater(), [](auto* row) { return row->Rectangle()->AnchoredPosition().y; });
    return seen;
}

void LeaderboardList::SlideIn(Engine::Sequence& way, float start) const {
    const float width = scroll->Viewport().OwnRect().width;
    const auto bring = [&](Engine::SceneObject& row, float start) {
        const Vector3 place = row.LocalPosition();
        row.SetLocalPosition(place + Vector3{width, 0, 0});
        way.Insert(start,
                   Engine::MoveLocalAxisTo(row, 0, place.x, climb.widgetShowDuration).SetEase(climb.widgetsShowCurve));
    };
    auto lines = RowsInside();
    if (climb.widgetsToAnimate) lines.resize(std::min(lines.size(), static_cast<std::size_t>(*climb.widgetsToAnimate)));
    for (auto* row : lines) {
        bring(*row, start);
        start += climb.widgetShowDelay;
    }
    if (IsPlayerBelow() && !climb.widgetsToAnimate)
        bring(ownRow->Object(), start - climb.widgetShowDelay); // together with the last row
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
                                   last->CompleteAll(); // the next point may arrive before this one is counted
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

/// Distance and time for which neighbours make way, and degrees of their tilt for each unit of the distance.
static constexpr float ShuffleWay = 26, ShuffleTime = 0.4f, ShuffleTurn = 0.1f;

void LeaderboardList::GoBackTo(int place) {
    oldPlace = place;
    wayShare = swing = 0;
    player->Object().SetAsLastSibling();
    player->ShowPlace(place);
    ShowPrizeOf(place, *player);
    RenumberOthers(false);
    Arrange();
}

void LeaderboardList::Arrange() {
    if (!player) return;
    const int step = playerPlace < oldPlace ? 1 : -1;
    const auto [upper, lower] = std::minmax(playerPlace, oldPlace);
    const int last = std::min(std::max(lower, playerPlace + 2), firstPlace + static_cast<int>(filled) - 1);
    for (int place = std::max(std::min(upper, playerPlace - 2), firstPlace); place <= last; ++place) {
        Engine::SceneObject& row = rows[static_cast<std::size_t>(place - firstPlace)]->Object();
        const int away = place - playerPlace;
        const int before = away == 0 ? oldPlace : place >= upper && place <= lower ? place - step : place;
        const float share = away == 0 ? wayShare : std::clamp(wayShare, 0.0f, 1.0f); // the ease may go beyond 1
        float push = 0;
        if (away != 0 && std::abs(away) <= 2) push = -swing * ShuffleWay / static_cast<float>(away);
        const Base::Vector2 from = RowAt(static_cast<float>(before)), to = RowAt(static_cast<float>(place));
        row.Rectangle()->SetAnchoredPosition(from + (to - from) * share + Base::Vector2{0, push});
        row.SetLocalEuler({0, 0, push * ShuffleTurn});
    }
}

void LeaderboardList::RenumberOthers(bool isNew) const {
    const int step = playerPlace < oldPlace ? 1 : -1;
    for (int place = oldPlace; place != playerPlace; place -= step) {
        auto& other = *rows[static_cast<std::size_t>(place - firstPlace)];
        const int shown = isNew ? place : place - step;
        if (shown == other.ShownPlace()) continue;
        other.ShowPlace(shown);
        ShowPrizeOf(shown, other);
    }
}

/// The number in the player's row counts along.
void LeaderboardList::Travel(Engine::Sequence& way, const ScrollConfig& scrolling) {
    const float start = static_cast<float>(way.Duration());
    const auto sound = std::make_shared<Modules::Sound::SoundHandle>();
    const auto hush = [sound] {
        if (auto* sounds = Modules::Sound::SoundManager::Current(); sounds && *sound) sounds->Stop(*sound);
    };
    way.Append([sound] { *sound = PlaySound("[CC-Audio] autoscroll"); });
    const auto go = [this, ease = scrolling.autoScrollEase](float share) {
        wayShare = share < 1 ? ease.At(share) : 1;
        Arrange();
        ScrollToPlayer();
        const int at =
            static_cast<int>(std::lerp(static_cast<float>(oldPlace), static_cast<float>(playerPlace), share));
        if (at == player->ShownPlace()) return;
        player->ShowNumber(at);
        App().haptics.Play(Engine::Haptic::Light);
    };
    way.Append(Engine::Over(scrolling.autoScrollTime, go).SetEase(Ease::Linear));
    way.Insert(start + climb.riseTime + climb.normal.autoScrollTime / 2, [this, hush] {
        RenumberOthers(true);
        hush();
    });
    way.Also(Engine::TweenEvent::End, hush);
}

/// If the prize looks the same, it is replaced at once. Else the old one disappears first.
void LeaderboardList::ChangePrize() const {
    const auto *old = PrizeOf(oldPlace), *now = PrizeOf(playerPlace);
    if (!now || (old && playerPlace > 1 && old->PackRewardViewId == now->PackRewardViewId))
        return ShowPrizeOf(playerPlace, *player);
    if (!player->Prize()) return BringPrize();
    Engine::SceneObject& prize = *player->Prize();
    Engine::ScaleTo(prize, Vector3::Zero, 0.2f)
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
    Engine::PunchScale(*player->Prize(), Vector3::One * 0.4f, 0.4f, 2).TieTo(*player->Prize());
    PlayEffect("ui/Sparks", *player->Prize());
}

/// Neighbours make way for a moment, and tilt.
void LeaderboardList::ShuffleLinesAround() {
    const auto shuffle = [this](float share) {
        swing = share < 1 ? Engine::PunchAt(share, ShuffleTime, 2, 1) : 0;
        Arrange();
    };
    Engine::Over(ShuffleTime, shuffle).SetEase(Ease::Linear).TieTo(Object());
}

void LeaderboardList::Land(Engine::Sequence& way, float start, const ScrollConfig& scrolling) {
    const bool isClimbing = playerPlace < oldPlace, isFirst = isClimbing && playerPlace == 1;
    const float time = isFirst ? 1.2f : 0.8f; // the row lands after a tenth of it, then comes to rest
    const float stop = start + (isClimbing ? scrolling.autoScrollTime : climb.playDownOffset_NoChanges);
    const float down = isFirst ? stop - climb.putDownLineOffsetTop2 : stop, landed = down + time / 10;
    const auto answer = [&](float offset, float earliest, std::function<void()> call) {
        way.Insert(std::max(start + time + offset, earliest), std::move(call));
    };
    way.Insert(down, Engine::ScaleTo(player->Object(), Vector3::One, time).SetEase(climb.downEase));
    way.Insert(landed, [this, isFirst] {
        player->ShowPlace(playerPlace);
        player->Lift(false);
        if (isFirst) player->ShowPrize(nullptr, nullptr); // the first prize always differs from the old one
        PlaySound("[CC-Audio] bar_put");
    });
    if (!isClimbing) return void(way.Insert(down + climb.shuffleLines_NoChanges, [this] { ShuffleLinesAround(); }));
    if (isFirst)
        way.Insert(down, [this] { // the previous leader moves to the second row
            Engine::PunchScale(rows[1]->Object(), {0, -0.6f, 0}, 0.35f, 1).TieTo(rows[1]->Object());
            rows[1]->ShowPlace(2);
            ShowPrizeOf(2, *rows[1]);
        });
    answer(isFirst ? scrolling.firstPlaceShuffleOffset : -0.4f, start, [this] { ShuffleLinesAround(); });
    answer(isFirst ? scrolling.firstPlaceRewardingOffset : 0.3f, landed, [this] { ChangePrize(); });
    way.Append([] { App().haptics.Play(Engine::Haptic::Medium); });
}

void LeaderboardList::SwitchPosition(int fromPlace) {
    constexpr float Pause = 0.5f, Lifted = 1.1f;
    const int last = firstPlace + static_cast<int>(filled) - 1;
    if (!player || fromPlace == playerPlace || fromPlace < firstPlace || fromPlace > last) return;
    GoBackTo(fromPlace);
    ScrollToPlayer();
    switching = Engine::NewSequence();
    switching.AppendPause(Pause);
    switching.Append(Engine::ScaleTo(player->Object(), Vector3::One * Lifted, positionSwitchScaleDuration));
    switching.Append(Engine::Over(positionSwitchMoveDuration, [this](float share) {
                         wayShare = share;
                         Arrange();
                         ScrollToPlayer();
                     }).SetEase(Ease::InOutSine));
    switching.Append(Engine::ScaleTo(player->Object(), Vector3::One, positionSwitchScaleDuration));
    switching.Insert(positionSwitchScaleDuration + positionSwitchMoveDuration / 2, [this] {
        RenumberOthers(true);
        player->ShowPlace(playerPlace);
        ShowPrizeOf(playerPlace, *player);
    });
    switching.TieTo(scroll->Object(), Engine::WhenGone::CompleteWhenNotLive);
}

Engine::Sequence LeaderboardList::Climb(int fromPlace, int newPoints) {
    Engine::Sequence way = Engine::NewSequence();
    const int last = std::min(fromPlace, firstPlace + static_cast<int>(filled) - 1);
    const bool isClimbing = player && last > playerPlace;
    if (!player || (!isClimbing && newPoints <= 0)) {
        if (KeepsPlayerInSight) SlideIn(way, 0);
        return way;
    }
    GoBackTo(isClimbing ? last : playerPlace);
    ScrollToPlayer();
    SlideIn(way, climb.appearDelay);
    way.AppendPause(climb.startDelay);
    way.Append([this] {
        player->Lift(true);
        PlaySound("[CC-Audio] bar_lift");
    });
    way.Append(Engine::ScaleTo(player->Object(), Vector3::One * 1.06f, climb.riseTime).SetEase(Ease::OutBack));
    ReceivePoints(way, newPoints);
    const ScrollConfig& scrolling = last - playerPlace <= climb.maxDeltaForFastScroll ? climb.fast : climb.normal;
    const float start = static_cast<float>(way.Duration());
    if (isClimbing) Travel(way, scrolling);
    Land(way, start, scrolling);
    return way;
}

} // namespace Dodi
