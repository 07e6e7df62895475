/*
 * Shows the weekly leaderboard, with the first places on a podium and the others in a list below,
 * and animates what happens to it. Fill() must come first: it distributes the players and
 * remembers the player's place, which PlayPositionChange() needs. PlayPrize() lets rewards rise
 * from a podium place and may leave a tooltip open until PlayNewWeek() hides it, moves the old
 * standings out and brings the new ones in. Both block scrolling while they run. The code at the
 * end points at the event button for a tutorial and builds a short panel of standings.
 */
#include "features/weeklyrating/RatingScreen.h"

#include "app/configs/FeatureRecords.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiMoves.h"
#include "features/common/EventWidget.h"
#include "features/common/PrizeView.h"
#include "ui/frames/InputManager.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/tutorials/Tips.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/ScrollFocus.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/ViewUtils.h"

#include <algorithm>

namespace Dodi {

void RatingScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, titlePanel, podium, listArea, list, waiting, time, claimText, claimButton, logInButton, infoButton,
           tooltip, flyingSample, animConfig);
}

void RatingScreen::AnimationConfig::Describe(Base::Fields& f) {
    // PlayPrize() takes the number of a reward modulo the number of slots, so there must be at
    // least one.
    f("spawnSlots", spawnSlots, {.atLeast = 1});
    FIELDS(f, moveDelay, spawnDelay, fadeInDuration, fadeOutDuration, animDuration, moveUpDistance, rewardViewScale,
           scaleUpDuration, segmentsFlyDuration, segmentsFlyDelay, flyOutEaseCurve, flyInEaseCurve);
}

void RatingScreen::OnInitialize() {
    connections += claimButton->Clicked.Subscribe([this] {
        // The event is raised only if the lock is obtained, so a touch while the channel is locked
        // does nothing. This handler doesn't release the lock.
        if (Ui().TryToLockChannel()) ClaimPressed.Raise();
    });
    connections += logInButton->Clicked.Subscribe([this] { LogInPressed.Raise(); });
    connections += infoButton->Clicked.Subscribe([this] { InfoPressed.Raise(); });
}

void RatingScreen::Update() {
    const auto& input = *Ui().UiInput;
    const bool isDragged = input.IsHoldingDown() && input.DragType == DragType::Horizontal;
    // std::exchange stores the new state and returns the old one. The search through the objects
    // below is therefore made only in frames where a horizontal drag starts or ends.
    if (std::exchange(wasDragged, isDragged) == isDragged) return;
    for (auto* scrollView : Object().GetAllBelow<Engine::ScrollView>(Engine::Inactive::Too))
        scrollView->vertical = !isDragged;
}

void RatingScreen::Fill(const Page& page) {
    const auto& players = page.players;
    waiting->SetActive(players.empty());
    for (std::size_t i = 0; i < podium.size(); ++i) {
        const auto* prize = i < page.prizes.size() ? &page.prizes[i] : nullptr;
        // Podium places without a player still show their number and prize, with dots for a name.
        LeaderboardPlayerResultInfo freePlace{.userName = "..."};
        freePlace.position = static_cast<int>(i) + 1;
        podium[i]->Fill(i < players.size() ? players[i] : freePlace, prize, tooltip.Get());
    }
    // With fewer players than podium places, the list gets an empty range instead of one that
    // starts behind the end. Example: with three places, ten players leave seven for the list, and
    // two leave none.
    const auto podiumCount = std::min(podium.size(), players.size());
    list->Fill({players.begin() + static_cast<std::ptrdiff_t>(podiumCount), players.end()}, page.prizes, tooltip.Get());
    const auto player = std::ranges::find(players, LocalLeaderboard::PlayerId(), &LeaderboardPlayerResultInfo::userId);
    // 0 means that the player is not among the players on the page.
    playerPlace = player == players.end() ? 0 : player->position;
    claimButton->Object().SetActive(page.isOver);
    claimText->SetText(
        Engine::Translate(page.isOver && page.hasWon ? "weekly_rating.lb.claim" : "weekly_rating.lb.continue"));
    logInButton->Object().SetActive(!page.isOver && !page.isLoggedIn);
    constexpr float buttonSpace = 180; // height in units of the canvas
    // True exactly when one of the two buttons is visible. They are never shown together, since
    // logging in is offered only while the week runs, so the space for one button is enough.
    const bool hasButton = page.isOver || !page.isLoggedIn;
    listArea->SetOffsets({0, hasButton ? buttonSpace : 0}, {});
}

void RatingScreen::ShowTime(const std::string& text) const { time->SetText(text); }

void RatingScreen::EnableClaim(bool isEnabled) const { claimButton->SetInteractable(isEnabled); }

// The list animates the change only if both places are below the podium. With three podium places,
// a move from 8 to 5 runs in the list, while one from 5 to 3 makes the podium pulse. So does a
// place of 0.
void RatingScreen::PlayPositionChange(int previousPlace) {
    const int places = static_cast<int>(podium.size());
    if (playerPlace > places && previousPlace > places) return list->SwitchPosition(previousPlace);
    for (auto& banner : podium) Engine::Pulse(banner->Object());
}

// Builds one sequence in which each reward appears, rises and fades, starting spawnDelay after the
// one before. A place off the podium or an empty prize gives an empty sequence before scrolling is
// blocked, so the caller can use the result in the same way.
Engine::Tween RatingScreen::PlayPrize(int place, const FeatureRewardPackConfig& prize) {
    using Base::Vector3, Engine::Ease;
    const AnimationConfig& settings = animConfig;
    Engine::Sequence sequence = Engine::NewSequence();
    if (!IsOnPodium(place) || prize.RewardInfos.empty()) return sequence;
    AllowScrolling(false);
    Ui().SoundManager().Play("WeeklyRating_RewardGet");
    const LeaderboardPlayerInfoControl& winner = *podium[static_cast<std::size_t>(place - 1)];
    OpenChest(winner, prize);
    float delay = 0;
    std::size_t nextSlot = 0;
    for (const RewardInfo& reward : prize.RewardInfos) {
        if (!FindRewardSprite(reward)) {
            Engine::Log::Error(Base::Format("Not found reward view for {0} {1}", reward.Type, reward.Subtype));
            // Ends the loop, not the method: rewards already added still rise, and the sequence
            // still allows scrolling again at its end.
            break;
        }
        auto& view = Engine::Copy(*flyingSample, &winner.Object());
        view.Show(reward);
        Engine::SceneObject& object = view.Object();
        // Slots are used in turn: with three slots, the fourth reward starts in the first one
        // again.
        object.SetLocalPosition(settings.spawnSlots[nextSlot++ % settings.spawnSlots.size()]);
        object.SetLocalScale(Vector3::Zero);
        auto& group = *object.Get<Engine::CanvasGroup>();
        // All copies are made at once, but the later ones wait for their delay. Without zero scale
        // and zero alpha they would be visible from the start.
        group.SetAlpha(0);
        sequence.Insert(delay, [this] { Ui().SoundManager().Play("WeeklyRating_RewardFloatUp"); });
        sequence.Insert(delay, Engine::FadeTo(group, 1, settings.fadeInDuration));
        // Example: with a delay of 0.3, animDuration 1, fadeOutDuration 0.2 and moveDelay 0.1,
        // fading out lasts from 1.1 to 1.3 and the rise from 0.4 to 1.4. The reward is thus
        // invisible before it is destroyed at 1.4.
        sequence.Insert(delay + settings.animDuration - settings.fadeOutDuration,
                        Engine::FadeTo(group, 0, settings.fadeOutDuration));
        sequence.Insert(delay,
                        Engine::ScaleTo(object, Vector3::One * settings.rewardViewScale, settings.scaleUpDuration)
                            .SetEase(Ease::InOutQuad));
        sequence.Insert(
            delay + settings.moveDelay,
            Engine::MoveLocalBy(object, {0, settings.moveUpDistance, 0}, settings.animDuration).SetEase(Ease::InCubic));
        sequence.Insert(delay + settings.moveDelay + settings.animDuration, [&object] { object.Destroy(); });
        delay += settings.spawnDelay;
    }
    sequence.Append([this] { AllowScrolling(true); });
    return sequence.TieTo(Object());
}

/// Opens the chest, and lists its content in a tooltip until PlayNewWeek(). The rising rewards are visible only
/// briefly.
void RatingScreen::OpenChest(const LeaderboardPlayerInfoControl& winner, FeatureRewardPackConfig prize) const {
    if (prize.PackRewardViewId.empty()) return;
    // Changes only the local copy, as `prize` is passed by value: "Chest" would become
    // "ChestOpen", and the page keeps the closed one.
    prize.PackRewardViewId += "Open";
    // Must come before Explain(), which is called on the prize that the winner shows by then.
    winner.ShowPrize(&prize, tooltip.Get());
    winner.Prize()->Get<PrizeView>()->Explain();
}

/// Allows or forbids scrolling. Rows must not be scrolled while they are animated.
void RatingScreen::AllowScrolling(bool isAllowed) const {
    for (auto* scrollView : Object().GetAllBelow<Engine::ScrollView>(Engine::Inactive::Too)) {
        // Uses dragEnabled and not `vertical`, which Update() sets on its own, so neither
        // overwrites the other.
        scrollView->dragEnabled = isAllowed;
        // Forbidding drags doesn't end a movement that is already under way, so stop it too.
        if (!isAllowed) scrollView->Stop();
    }
}

// The order is the order of flight: the title panel leads, and the rows follow. PlayNewWeek() asks
// again for the second flight, because the rows may have changed by then.
std::vector<Engine::SceneObject*> RatingScreen::Segments() const {
    std::vector<Engine::SceneObject*> segments{titlePanel.Get()};
    for (auto* row : list->VisibleRows()) segments.push_back(row);
    return segments;
}

// Scrolls to the top, moves everything out to the left, calls `fill` for the new content, and
// brings that in from the right. With a width of 1000 the offset is 1750: the way out leads from x
// to x - 1750, and the way in from x + 1750 to x.
void RatingScreen::PlayNewWeek(std::function<void()> fill) {
    constexpr float ScrollTime = 0.5f;
    const float offset = Object().Rectangle()->Width() * 1.75f;
    const auto fly = [this, offset](float from, float to, const Base::Curve& ease) {
        Engine::Sequence sequence = Engine::NewSequence();
        float delay = 0;
        for (Engine::SceneObject* segment : Segments()) {
            // Read x before the shift in the next line, as the target is relative to the resting
            // position. The shift itself happens at once, so segments wait outside until their
            // delay is over.
            const float x = segment->LocalPosition().x;
            segment->SetLocalPosition(segment->LocalPosition() + Base::Vector3{from * offset, 0, 0});
            sequence.Insert(
                delay,
                Engine::MoveLocalAxisTo(*segment, 0, x + to * offset, animConfig.segmentsFlyDuration).SetEase(ease));
            delay += animConfig.segmentsFlyDelay;
        }
        return sequence;
    };
    // The first flight leaves the title panel outside. Without its old position, the second flight
    // would take that place as its target.
    const Base::Vector3 podiumPosition = titlePanel->LocalPosition();
    AllowScrolling(false);
    list->ScrollToTop(ScrollTime);
    Engine::CallAfter(ScrollTime, *this, [=, this, fill = std::move(fill)] {
        Ui().SoundManager().Play("WeeklyRating_WhooshOut");
        if (tooltip) tooltip->Hide();
        fly(0, -1, animConfig.flyOutEaseCurve).TieTo(Object()).OnEnd([=, this, self = Engine::Ref(this)] {
            if (self && titlePanel) titlePanel->SetLocalPosition(podiumPosition);
            if (self && tooltip) tooltip->Hide(); // the player may have touched a prize that flew away
            // Called even if the screen is gone by now, so `fill` must not depend on it. The check
            // below then skips the flight in.
            fill();
            if (!self || !self->IsLive()) return;
            Ui().SoundManager().Play("WeeklyRating_Splash");
            Ui().SoundManager().Play("WeeklyRating_WhooshIn");
            // This flight completes if the screen stops being live, and so scrolling is allowed
            // again in that case too.
            fly(1, 0, animConfig.flyInEaseCurve)
                .TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive)
                .OnComplete([this] { AllowScrolling(true); });
        });
    });
}

// --- tutorial and panel

void WeeklyRatingTutorial::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, tips);
}

void WeeklyRatingTutorial::OnInitialize() {
    // The argument of the signal is ignored, so each touch that `tips` reports counts as a click.
    connections += tips->Touched.Subscribe([this](bool) { Clicked.Raise(); });
}

void WeeklyRatingTutorial::PointAt(const Engine::SceneObject& button) {
    tips->Show({.text = "weekly_rating.tutorial",
                .spots = SpotsOfEventButton(button),
                .look = {.Hand = TutorialHandAnimationType::Tap}});
}

void WeeklyRatingVictoryPanelWidget::Describe(Base::Fields& f) {
    FIELDS(f, scroll, container, rowSample, timer, reverseOrder);
}

// Adds a row for each player and deletes none, so call it once for a widget.
void WeeklyRatingVictoryPanelWidget::Setup(const LeaderboardList::Players& players,
                                           std::function<std::string()> timeLeft) {
    timer->Show(std::move(timeLeft));
    const Engine::RectTransform* playerRow = nullptr;
    for (const auto& player : players) {
        auto& row = Engine::Copy(*rowSample, container.Get());
        row.Fill(player);
        // Putting each new row first turns the order round: players A, B, C appear as C, B, A.
        if (reverseOrder) row.Object().SetAsFirstSibling();
        if (player.userId == LocalLeaderboard::PlayerId()) playerRow = row.Object().Rectangle();
    }
    // The new rows need their final positions before the player's row can be centred. If the
    // player is not in the list, the panel isn't scrolled.
    LayoutUtils::ForceUpdateLayout(*container);
    if (playerRow) ScrollToCenter(*scroll, *playerRow);
}

} // namespace Dodi
