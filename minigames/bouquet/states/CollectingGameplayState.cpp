/*
 * Lets the player fill the bouquet by handfuls. A press reaches OnUIEvent(), AddFlowers() reserves
 * the handful and a routine starts one flight after the other; OnFlowerLanded() then updates
 * progress and buttons. Apply and Skip only leave a mark, and UpdateSelf() goes on to the next
 * step once no flower is pending or flying. `pendingFlowers` counts reserved flowers that haven't
 * started, `flowersFlyed` those that have landed.
 */
#include "minigames/bouquet/states/CollectingGameplayState.h"

#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "minigames/framework/ui/RepeatAction.h"

#include <algorithm>
#include <numeric>

namespace QuonMinigames::Florist {

using Type = MainPanelEvent::TypeOfEvent;

namespace {
constexpr int ClicksToFill = 4;
constexpr float FlowersInterval = 0.1f;
constexpr int MinTutorialFlowers = 10;
} // namespace

// SetContent() must come before EnableButtonRepeat(), which goes through the buttons of the group.
void CollectingGameplayState::OnEntered() {
    flowersFlyed = Controller().Bouquet->GetCurrentAmountAllFlowers(); // the player may have come back
    ShowProgress();
    Panel().Group(1).SetContent(Controller().Environment().flowerGroups, ButtonGroup::TypeOfGroup::Regular);
    EnableButtonRepeat();
    // Sources: "Flower1" and "Flower1+Flower3" are numbers of flowers; "Flower1=Flower3" is 1 if both groups have the
    // same number.
    TheMinigame().Targets().ActivateTargets(
        TargetID::First,
        [bouquet = Controller().Bouquet, &environment = Controller().Environment()](const std::string& source) {
            // Each digit from 1 to 9 stands for one flower number, and all other characters are
            // passed over. With 4 and 5 flowers, "Flower1+Flower3" gives 9.
            std::vector<int> counts;
            for (const char c : source)
                if (c >= '1' && c <= '9')
                    counts.push_back(bouquet->GetCurrentAmountFlowersByIndex(environment.ButtonOf(c - '1')));
            // Looks for two neighbours that differ. Counts of 4 and 4 have none and give 1, while
            // 4 and 5 give 0.
            if (source.find('=') != std::string::npos)
                return float(std::ranges::adjacent_find(counts, std::not_equal_to()) == counts.end());
            return float(std::accumulate(counts.begin(), counts.end(), 0));
        });
}

void CollectingGameplayState::ShowButtons() {
    // After a skip the panel is hidden, but landing flowers still call this and would bring the
    // buttons back.
    if (isSkipped) return;
    const BouquetAsset& bouquet = *Controller().Bouquet;
    const auto count = static_cast<int>(bouquet.FlowerAssets().size());
    // In the tutorial, a bouquet with room for fewer than 10 flowers needs only to be full.
    const int minCount = TheMinigame().Params().TutorialEnabled
                             ? std::min(MinTutorialFlowers, bouquet.MaxAmountFlowers())
                             : Controller().Settings().minFlowersAmountForNextStage;
    Panel().buttonClose->Show();
    Panel().ShowSkip(true);
    Panel().progressBar->Show();
    Panel().ShowGroup(1, true);
    Panel().ShowBack(count > Controller().Settings().unremovableFlowersCount);
    Panel().ShowApply(count >= minCount, TheMinigame().Targets().Result().IsAllTasksCompleted());
}

// The last press takes the rest as well, so that no small remainder is left. With room for 30
// flowers a handful is 30 / 4 = 7, and the presses add 7, 7, 7 and 9.
int CollectingGameplayState::FlowersPerPress() const {
    const BouquetAsset& bouquet = *Controller().Bouquet;
    const int remaining = bouquet.MaxAmountFlowers() - static_cast<int>(bouquet.FlowerAssets().size()) - pendingFlowers;
    return remaining < 2 * Handful() ? remaining : Handful();
}

int CollectingGameplayState::Handful() const {
    // At least 1, or a bouquet for fewer than 4 flowers could never be filled.
    return std::max(Controller().Bouquet->MaxAmountFlowers() / ClicksToFill, 1);
}

// Counts the entries that AddFlowers() has made in `flowersIndexes`. A group without an entry
// comes first: with three groups and {0, 0, 1} the result is 2, with two groups it is 1. At least
// one group must exist, as the list may be empty otherwise.
int CollectingGameplayState::GetMostRareFlowerInBouquet() const {
    const auto count = [this](int group) { return std::ranges::count(flowersIndexes, group); };
    for (int group = 0; group < std::ssize(Controller().Environment().flowerGroups); ++group)
        if (count(group) == 0) return group;
    return *std::ranges::min_element(flowersIndexes, {}, count);
}

void CollectingGameplayState::Collect(int group) {
    Controller().CompleteHint();
    // A further press takes back an Apply that is still waiting for flying flowers.
    isApplyPressed = false;
    AddFlowers(group);
}

void CollectingGameplayState::AddFlowers(int group) {
    const int count = FlowersPerPress();
    // Reserved at once, so that a second press during the routine doesn't claim the same places.
    pendingFlowers += count;
    flowersIndexes.insert(flowersIndexes.end(), std::size_t(count), group);
    StartRoutine([this, group, count]() -> Engine::Routine {
        for (int i = 0; i < count; ++i) {
            // Must happen before AddFlower(), or the flower would count both as pending and as
            // part of the bouquet.
            --pendingFlowers;
            AddFlower(group);
            co_await Engine::Seconds(FlowersInterval);
        }
        // After a skip, each handful starts the next one with the group that is rarest by then,
        // until no place remains.
        if (isSkipped && FlowersPerPress() > 0) AddFlowers(GetMostRareFlowerInBouquet());
    });
}

void CollectingGameplayState::AddFlower(int group) {
    BouquetAsset& bouquet = *Controller().Bouquet;
    if (CurrentStage() != Stage::Working) return;
    if (bouquet.GetFreeFlowerSlot() < 0) return Panel().UnpressAllButtons();
    // UpdateSelf() needs this to tell a bouquet filled now from one that was already full when the
    // player came back.
    hasAdded = true;
    const auto& designs = Controller().Environment().flowerGroups.at(std::size_t(group)).flowerAssets;
    const int design = Engine::App().random.Integer(0, static_cast<int>(designs.size()));
    FlowerAsset& flower = bouquet.NewFlower(group, design);
    // The flower may land after this step has been destroyed, so the callback holds a reference
    // that it can test.
    Controller().Flights->StartFly(flower, [self = Engine::Ref(this)] {
        if (self) self->OnFlowerLanded();
    });
    Controller().PlayFlower(group);
    TheMinigame().Analytics().SendEvent("florist_flower_added");
    Controller().Spin(Controller().Settings().addRemoveFlowerRotorConfig);
}

bool CollectingGameplayState::IsFull() const {
    const BouquetAsset& bouquet = *Controller().Bouquet;
    return bouquet.GetCurrentAmountAllFlowers() >= bouquet.MaxAmountFlowers();
}

void CollectingGameplayState::ShowProgress() {
    const int maxCount = Controller().Bouquet->MaxAmountFlowers();
    // The bar is already full when one flower is missing: of 30, 28 landed flowers show 0.93, and
    // 29 show 1.
    Panel().SetProgress(IsFull() || maxCount - flowersFlyed == 1 ? 1 : float(flowersFlyed) / float(maxCount));
}

void CollectingGameplayState::OnFlowerLanded() {
    ++flowersFlyed;
    ShowProgress();
    if (IsFull()) Panel().UnpressAllButtons();
    ShowButtons();
}

// Fills the free places without waiting. Flights are completed first so that their flowers are
// counted, and again at the end so that the new ones are in place.
void CollectingGameplayState::Fill() {
    const BouquetAsset& bouquet = *Controller().Bouquet;
    Controller().Flights->CompleteAllFlyFlowerProcess();
    const auto freeSlots = float(bouquet.MaxAmountFlowers() - bouquet.GetCurrentAmountAllFlowers());
    const auto groupCount = static_cast<int>(Controller().Environment().flowerGroups.size());
    constexpr float fractions[] = {0.5f, 0.3f, 0.2f};
    // The shares are rounded down, so they never exceed the free places: 25 places get 12, 7 and 5
    // flowers, and one stays free. With only two groups, the third share goes to the first group.
    for (int group = 0; group < 3; ++group)
        for (int i = 0; i < Base::Truncate(freeSlots * fractions[group]); ++i) AddFlower(group % groupCount);
    Controller().Flights->CompleteAllFlyFlowerProcess();
}

void CollectingGameplayState::RemoveFlowers() {
    isApplyPressed = false;
    StartRoutine([this]() -> Engine::Routine {
        // Ends early as soon as no flower may be removed.
        for (int i = 0; i < Handful() && RemoveLastFlower(); ++i) co_await Engine::Seconds(FlowersInterval);
    });
}

bool CollectingGameplayState::RemoveLastFlower() {
    BouquetAsset& bouquet = *Controller().Bouquet;
    const auto& flowers = bouquet.FlowerAssets();
    const bool isFlying = Controller().Flights->CurrentAmountFlyFlowers() > 0; // a flying flower can always be removed
    const int minCount = isFlying ? 0 : Controller().Settings().unremovableFlowersCount;
    if (isSkipped || CurrentStage() != Stage::Working) return false;
    if (int(flowers.size()) <= minCount) {
        Panel().UnpressAllButtons();
        return false;
    }
    // Must come before the removal, while the flower still exists. Only a flower that had landed
    // was counted in `flowersFlyed`, so only then is the number reduced.
    const bool hadLanded = !Controller().Flights->StopFlyFlowerProcess(*flowers.back());
    if (hadLanded && flowersFlyed > 0) --flowersFlyed;
    bouquet.RemoveLastFlower();
    ShowProgress();
    Controller().Spin(Controller().Settings().addRemoveFlowerRotorConfig);
    ShowButtons();
    return true;
}

// The callbacks hold the panel and not this step, as the buttons can outlive the step.
void CollectingGameplayState::EnableButtonRepeat() {
    const MinigameGameplaySettings& settings = Controller().Settings();
    MainPanel& panel = Panel(); // outlives its buttons
    for (std::size_t i = 0; i < panel.Group(1).Count(); ++i)
        panel.Group(1).Button(i).Object().Add<RepeatActionButton>().Init(
            [&panel, i](int) { panel.OnPressGroupButtons1Action(static_cast<int>(i)); }, settings.addFlowersTimingCurve,
            settings.addFlowerOnPressDown);
    // The button may still be hidden, so inactive objects are searched too. It is kept between
    // visits to this step, and GetOrAdd() avoids a second action on it.
    panel.buttonBack->Object()
        .GetBelow<Engine::Button>(Engine::Inactive::Too)
        ->Object()
        .GetOrAdd<RepeatActionButton>()
        .Init([&panel](int) { panel.OnPressBackButtonAction(); }, settings.removeFlowersTimingCurve,
              settings.removeFlowerOnPressDown);
}

void CollectingGameplayState::OnUIEvent(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::ButtonGroup_Click: Collect(event.ButtonIndex); break;
    case Type::ButtonRevert_Click: RemoveFlowers(); break;
    case Type::ButtonApply_Click: isApplyPressed = true; break;
    case Type::ButtonSkip_Click:
        // Must be set before AddFlowers(), whose routine checks it to carry on after the first
        // handful.
        isSkipped = true;
        Controller().SkipHint();
        Panel().ApplyPreset(MainPanel::Preset::HideAll);
        AddFlowers(GetMostRareFlowerInBouquet());
        break;
    default: break;
    }
}

void CollectingGameplayState::UpdateSelf() {
    // Refreshed before the result is read, so that the button pulsates by the present numbers.
    TheMinigame().Targets().Refresh();
    Panel().buttonApply->SetPulsating(TheMinigame().Targets().Result().IsAllTasksCompleted());
    if (CurrentStage() != Stage::Working || pendingFlowers > 0 || Controller().Flights->CurrentAmountFlyFlowers())
        return;
    const auto& settings = Controller().Settings();
    // A full bouquet leads on by itself after a skip, or if the settings want it and the player
    // has added a flower during this visit.
    const bool isDone = IsFull() && (isSkipped || (hasAdded && settings.willGoToNextStateIfBouquetIsFull));
    const int count = Controller().Bouquet->GetCurrentAmountAllFlowers();
    if (isDone || (isApplyPressed && count >= settings.minFlowersAmountForNextStage)) GoToNextStep();
}

void CollectingGameplayState::GoToNextStep() {
    // The targets read their numbers through the function from OnEntered(), so they are switched
    // off before the step ends.
    TheMinigame().Targets().DeactivateTargets();
    Controller().NextState();
}

void CollectingGameplayState::OnClose() {
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Panel().UnpressAllButtons();
}

} // namespace QuonMinigames::Florist
