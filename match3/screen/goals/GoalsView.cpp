/*
 * Keeps the numbers on the panel in step with what the player sees rather than with the rules,
 * which are ahead while pieces fly. Events of the rules add the pieces to the `flying` list of
 * their goal, or to flyingCoins, and OnUpdate() takes them out once they have arrived and corrects
 * the number. The animations of arrivals run separately, from the durations passed to
 * SetAnimationDuration(). OnInit() has to come first: it finds the panel and fills `goals`.
 * Without a GoalsPanel, `goals` stays empty and targets come from fallbackTarget.
 */
#include "match3/screen/goals/GoalsView.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/ui/RectTransform.h"
#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/generators/Coins.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/screen/goals/CharacterPresenter.h"
#include "match3/screen/windows/GameUiContract.h"
#include "match3/screen/windows/UIConfig.h"
#include "match3/screen/windows/WindowFactories.h"
#include "match3/session/Session.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/IconFactory.h"
#include "match3/view/binding/ViewContext.h"
#include "puzzle/locks/LockStack.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

void GoalsView::OnInit() {
    movesLeft.reset();
    goals.clear();
    auto* ui = Context().GetCustomObject<IMatch3GameUI>();
    auto* windows = Context().GetCustomObject<IUIWindowFactory>();
    auto* icons = Context().GetCustomObject<IObjectIconFactory>();
    IGoalsPanel* goalsPanel = ui ? ui->GetGoalsPanel() : windows ? windows->Construct<IGoalsPanel>() : nullptr;
    panel = icons ? dynamic_cast<GoalsPanel*>(goalsPanel) : nullptr;
    // Also used if there is no icon factory, since the items can't be set up without one.
    fallbackTarget = goalsPanel && !panel ? &goalsPanel->GetTargetLayout() : nullptr;
    if (!panel) return;
    const auto objectives = Rule().ObjectivesToWin();
    const auto* session = Context().GetCustomObject<IMatch3SessionData>();
    const auto items = panel->Setup(*icons, session ? session->LevelUid() : "", objectives);
    for (std::size_t i = 0; i < items.size(); ++i) {
        Goal& goal = goals.emplace_back();
        goal.objective = objectives[i];
        goal.item = items[i];
        goal.shownProgress = objectives[i]->Progress();
        goal.item->Show(goal.shownProgress, false);
    }
    // Subscribes in a loop of its own because the handlers keep references to elements of `goals`.
    // Adding another goal later could move the elements and leave these references dangling.
    for (Goal& goal : goals)
        modelEvents += goal.objective->Updated.Subscribe([this, &goal](auto&, auto* data) { UpdateGoal(goal, data); });
    // Only changes that should be animated are handled here, so that they count up. OnUpdate()
    // passes on the current number in any case.
    if (const ILevelObjective* moves = Rule().UserActionObjective())
        modelEvents += moves->Updated.Subscribe([this](const ILevelObjective& objective, const auto* data) {
            if (data && data->ShouldAnimate) panel->SetMoves(objective.Progress(), true);
        });
    coinItem = nullptr;
    flyingCoins.clear();
    coinArrivals = {};
    coins = 0;
    modelEvents += Owner().Observer().CellObjectObserverDestroyed.Subscribe(
        [this](const ICellObject& object) { TrackCoin(object); });
    if (const auto* finish = Owner().Observer().GetComponent<ILevelFinishSequenceBoardComponent>()) {
        modelEvents += finish->CoinCollectionSwitch.Subscribe([this] { SwitchToCoins(); });
        modelEvents += finish->ShowCompletePanel.Subscribe([this, finish] {
            // The coins of a bank are part of the reward, but some of them may still be flying.
            coins = finish->CalculatedRewardData().TotalMoney();
            for (const Coin& coin : flyingCoins) coins -= coin.cost;
        });
    }
    const auto config = Engine::App().content.Load<UIConfig>("match3/UIConfig");
    const UISkin& skin = config->GetSkin(static_cast<int>(DifficultyOf(GetBoard())));
    const bool isBank = IsBankLevel(GetBoard()); // the panel of bank levels keeps its own pictures
    panel->SetSkin(skin, isBank);
    modelEvents += panel->Clicked.Subscribe([this] {
        Context().GameController().Action(std::make_shared<UIClickCommand>(std::string(IGoalsPanel::Name)));
    });
    panel->Character().Follow(GetBoard(), isBank ? nullptr : skin.CharacterFrame);
    panel->Show();
    Context().GoalsPanel = panel->Object().Rectangle();
    if (ui)
        ui->AddWindowLock(std::make_shared<PredicateLock>(
            [self = Engine::Ref<GoalsView>(this)] { return self && self->InProgress(); }));
}

void GoalsView::OnBeforeDestroy() {
    if (panel) panel->Destroy();
    BoardComponentView::OnBeforeDestroy();
}

bool GoalsView::Goal::CountsUp() const { return objective->CountsUp(); }

/// A goal that counts up keeps its number when it is reached, since the player can collect more: only an effect is
/// played.
void GoalsView::Goal::Show() {
    // The rules may complete a goal while its last pieces are still flying, so the mark waits for
    // them. CountArrived() removes pieces before it calls this, which lets the last one trigger
    // the mark.
    const bool isReached = flying.empty() && objective->State() == ObjectiveState::Completed;
    item->Show(shownProgress, isReached && !CountsUp());
    // The exchange is evaluated only for a reached goal, so the effect plays once, however many
    // more pieces are collected.
    if (isReached && CountsUp() && !std::exchange(isCelebrated, true)) item->Celebrate();
}

void GoalsView::UpdateGoal(Goal& goal, const LevelObjectiveUpdateData* data) const {
    const int progress = goal.objective->Progress();
    // In these cases no new pieces are waited for. For example, a goal that counts down and rises
    // from 3 to 5 shows 5 at once, plus any pieces that were already flying.
    const bool isShownAtOnce = !data || goal.shownProgress == 0 || (!goal.CountsUp() && progress > goal.shownProgress);
    if (!isShownAtOnce)
        for (const ICellObject* piece : data->ReasonToIncrement)
            if (auto* view = Owner().FindAnyCellObject(*piece)) goal.flying.push_back({Engine::Ref(view), piece});
    const int flyingCount = static_cast<int>(goal.flying.size());
    // Undoes the part of the progress that has not arrived yet. If the rules go from 10 down to 7
    // and two of the three pieces have a view, 7 + 2 = 9 is shown: the piece without a view counts
    // at once.
    goal.shownProgress = goal.CountsUp() ? progress - flyingCount : progress + flyingCount;
    goal.Show();
}

void GoalsView::CountArrived(Goal& goal) {
    const auto arrived = static_cast<int>(std::erase_if(goal.flying, [](auto& piece) { return piece.HasArrived(); }));
    if (!arrived) return;
    // The number on display is changed, not read from the rules again. It stops at 0 if more
    // pieces arrive than are left to show.
    goal.shownProgress = goal.CountsUp() ? goal.shownProgress + arrived : std::max(goal.shownProgress - arrived, 0);
    goal.Show();
}

DeltaTime GoalsView::GetDelay(const IEntityData& data) {
    // With 100 ms between pieces, three calls in a row return 0, 100 and 200. OnUpdate() lowers
    // the stored delay as time passes, so a call 50 ms later returns 250.
    for (Goal& goal : goals)
        if (goal.item->IsObjective(data)) return std::exchange(goal.delay, goal.delay + panel->GetDelayCollect());
    return DeltaTime::Zero;
}

void GoalsView::SetAnimationDuration(const IEntityData& data, DeltaTime duration) {
    // Coins are recorded even before their counter exists. These times only drive animations; the
    // numbers depend on Flying::HasArrived().
    if (dynamic_cast<const CoinCellObjectData*>(&data)) return coinArrivals.remainingTimes.push_back(duration);
    for (Goal& goal : goals)
        if (goal.item->IsObjective(data)) return goal.arrivals.remainingTimes.push_back(duration);
}

void GoalsView::Arrivals::Play(GoalItemView* item, DeltaTime gap, DeltaTime dTime) {
    sinceLast += dTime;
    for (DeltaTime& time : remainingTimes) time = std::max(time - dTime, DeltaTime::Zero);
    // Several pieces may be due in the same update, so each is handled in turn, the earliest
    // first. With a gap of 100 ms and pieces due after 200, 260 and 500 ms, the first is First, as
    // the next is only 60 away. The second is Last, as 240 remain until the third, which is a
    // burst of its own and Last too. Without an item, the times still run out but nothing is
    // played.
    while (!remainingTimes.empty()) {
        const auto earliest = std::ranges::min_element(remainingTimes);
        if (*earliest > DeltaTime::Zero) return;
        remainingTimes.erase(earliest);
        using enum GoalItemView::Arrival;
        const bool isLast = std::ranges::none_of(remainingTimes, [gap](DeltaTime next) { return next < gap; });
        if (item) item->PlayArrival(isLast ? Last : sinceLast > gap ? First : Next);
        sinceLast = DeltaTime::Zero;
    }
}

void GoalsView::ShowMovesLeft(int count) {
    // Takes precedence over the rules until the next OnInit(). The number itself is passed to the
    // panel by OnUpdate().
    movesLeft = count;
    if (panel) panel->AnimateMovesCounter();
}

void GoalsView::RevealReward() {
    // If the coins were already shown by an early arrival, the delayed call changes nothing.
    ActionScheduler.AddAction("goalscoinreveal", DeltaTime(coinRevealDelayMs), [this] { SwitchToCoins(); });
}

void GoalsView::SwitchToCoins() {
    if (coinItem || !panel) return;
    coinItem = &panel->SwitchToCoinCollection(*Context().GetCustomObject<IObjectIconFactory>());
    // Coins that arrived before there was a counter are included, since `coins` grows without one.
    coinItem->Show(coins, false);
}

GoalItemView* GoalsView::GetOrShowCoinItem() {
    const auto* finish = Owner().Observer().GetComponent<ILevelFinishSequenceBoardComponent>();
    if (finish && finish->IsActive()) SwitchToCoins(); // the first coins may arrive before RevealReward()
    return coinItem.Get();
}

void GoalsView::TrackCoin(const ICellObject& object) {
    const auto* coin = dynamic_cast<const ICoinCellObject*>(&object);
    auto* view = coin ? Owner().FindAnyCellObject(object) : nullptr;
    // The cost is copied now because the piece is being destroyed. Its stored pointer is later
    // only compared, not followed.
    if (view) flyingCoins.push_back({{Engine::Ref(view), &object}, coin->Cost()});
}

void GoalsView::CountArrivedCoins() {
    const int previousCoins = coins;
    // The condition also adds up the costs, which works because erase_if() calls it exactly once
    // per coin.
    std::erase_if(flyingCoins, [this](const Coin& coin) {
        const bool hasArrived = coin.flying.HasArrived();
        if (hasArrived) coins += coin.cost;
        return hasArrived;
    });
    if (coins == previousCoins) return;
    if (GoalItemView* item = GetOrShowCoinItem()) item->Show(coins, false);
}

bool GoalsView::InProgress() const {
    constexpr DeltaTime Celebration(450); // after the last coins
    // sinceLast starts at zero, so without the check for coins the first 450 ms of a level would
    // count as progress too.
    const bool areCoinsCounted = coins > 0 && coinArrivals.sinceLast < Celebration;
    return areCoinsCounted || !flyingCoins.empty() ||
           std::ranges::any_of(goals, [](const Goal& goal) { return !goal.flying.empty(); });
}

void GoalsView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    if (!panel) return;
    const DeltaTime gap = panel->GetMaxDelayBetweenCollect();
    for (Goal& goal : goals) {
        CountArrived(goal);
        goal.delay = std::max(goal.delay - dTime, DeltaTime::Zero);
        goal.arrivals.Play(goal.item.Get(), gap, dTime);
    }
    CountArrivedCoins();
    coinArrivals.Play(coinItem.Get(), gap, dTime);
    if (const ILevelObjective* moves = Rule().UserActionObjective()) {
        // Has to precede DoUpdate(), which brings the number to the screen. A level without an
        // objective for moves leaves the counter alone.
        panel->SetMoves(movesLeft.value_or(moves->Progress()));
        panel->DoUpdate(dTime);
    }
}

Engine::SceneObject* GoalsView::FindTargetTransform(const IEntityData& data) {
    if (!panel) return fallbackTarget.Get();
    if (dynamic_cast<const CoinCellObjectData*>(&data)) {
        GoalItemView* item = GetOrShowCoinItem();
        return item ? &panel->TargetOf(*item) : &panel->GetTargetLayout(); // the coin counter will appear in its middle
    }
    for (const Goal& goal : goals)
        if (goal.item->IsObjective(data)) return &panel->TargetOf(*goal.item);
    // No goal counts this piece, so it has nowhere to fly.
    return nullptr;
}

} // namespace Puzzle::Match3
