/*
 * Creates items when generators are tapped, and manages the charges and recharges that limit them.
 * OnClick() is common to all generators: PrepareForTap() may refuse the tap, ChooseItem() picks
 * each item, and CountCreated() lets each kind decide when its charge is over. Timed kinds store
 * the end of a recharge as a date, with Latest marking a frozen generator, while `isCoolingDown`
 * tells that CooldownEnded() is still due. Tick() calls it during play, and Restored() makes up
 * for a recharge that ended while the game was closed. The accelerator moves those dates closer.
 */
#include "merge/rules/Generators.h"

#include "app/time/CheckedTime.h"
#include "base/Numbers.h"
#include "engine/app/Log.h"

#include <algorithm>
#include <cmath>

namespace MergeGame {

namespace {

/// With this much energy or less, a tutorial may explain how to get more.
constexpr int LowEnergy = 3;

} // namespace

// --- creating items

const ObjectWeights* GeneratorAddon::ChooseItem() const {
    // Weights set by a tutorial win over the scripted order, which wins over the usual weights.
    if (!overridingWeights.empty()) return Board().Chance.Pick(overridingWeights);
    if (!generatorConfig.scriptedOrder.empty())
        return &Board().Chance.Next(generatorConfig.scriptedOrder, generatorConfig.scriptedIndexerId);
    return Board().Chance.Pick(generatorConfig.objectWeightsList);
}

void GeneratorAddon::OnClick() {
    if (isDisabled || !PrepareForTap() || ParentObject.IsBubbled()) return;
    BoardLogic& board = Board();
    // Energy is checked here but spent only after items were created, so a tap that creates
    // nothing is free. The cost is paid once per tap, not per item.
    if (!board.Energy.CanSpend(generatorConfig.spawnEnergyCost)) {
        if (WaitsForEnergy() && board.Energy.ReservedAmount()) return; // the energy arrives in a moment
        if (board.IsEnergyTutorialCompleted)
            board.Refused.Raise(Refusal::OutOfEnergy, &ParentObject);
        else
            board.ReportIfOutOfEnergy(); // the tutorial may have been interrupted
        return;
    }
    const CellLogic& homeCell = *ParentObject.Cell;
    const std::string name = ParentObject.Skin().itemNameKey; // the item may change below
    const std::vector<CellLogic*> free = board.GetFreeCells(homeCell);
    if (free.empty() && !board.HasActiveTutorial) board.Refused.Raise(Refusal::NoSpace, &ParentObject);

    int createdCount = 0;
    for (CellLogic* cell : free) {
        // The limit is checked first so that no item is chosen, and no step of a scripted order
        // taken, without being created.
        const ObjectWeights* const chosen = createdCount < generatorConfig.spawnCountPerUse ? ChooseItem() : nullptr;
        if (!chosen) break;
        if (!createdCount++) board.Changed.Raise(ParentObject, ItemChange::Spawning);
        const ObjectLogic& item =
            board.SpawnAt({chosen->objectStage, chosen->objectType, {}}, *cell, {Arrival::Kind::Flown, &homeCell});
        board.Happened.Raise(EventType::SpawnerTapped, &item);
        // The end of the charge also ends the tap. If a tap may create 3 items but the charge has
        // 2 left, it creates 2.
        const bool wasLast = CountCreated();
        if (wasLast) break;
    }
    if (createdCount && !name.empty()) board.Energy.TrySpend(generatorConfig.spawnEnergyCost, "item_gen_" + name);
    if (board.Energy.Amount() <= LowEnergy) board.Happened.Raise(EventType::OutOfEnergy_start, nullptr);
    board.ReportIfOutOfEnergy();
}

// --- recharging

GeneratorAddon::State TimedGeneratorAddon::GetState() const {
    // Must come first: Latest also counts as an active cooldown, so a frozen generator would
    // otherwise look like a recharging one.
    if (IsFrozen()) return State::ForceDisabled;
    const State state = GeneratorAddon::GetState();
    return state == State::Active && CooldownActive() ? State::Inactive : state;
}

// With 45 of 60 seconds left this gives 0.25. A recharge that has just begun gives 0, raised to
// 0.1, and one that is overdue is limited to 1. A length of 0 is treated as 1 second to avoid
// dividing by zero.
float TimedGeneratorAddon::Progress() const {
    const double remaining = (CooldownFinishTime() - Board().Now()).TotalSeconds();
    return std::clamp(1 - static_cast<float>(remaining / std::max(1, CooldownSeconds())), 0.1f, 1.0f);
}

// Started minutes count in full, and the price per minute is rounded down. For a price of 50 and a
// recharge of 30 minutes, a minute costs 1 coin, so 9.5 minutes left cost 10. Recharges shorter
// than a minute count as one minute.
int TimedGeneratorAddon::GetCurrentRechargeCost() const {
    if (!CooldownActive()) return 0;
    const double minutes = std::ceil((CooldownFinishTime() - Board().Now()).TotalMinutes());
    const int perMinute = Price() / std::max(1, CooldownSeconds() / 60);
    return Base::Truncate(perMinute * minutes);
}

bool TimedGeneratorAddon::Recharge() {
    // The cooldown is checked first so that no coins are taken when there is nothing to end.
    if (!CooldownActive() || !Board().Coins.TrySpend(GetCurrentRechargeCost(), "recharge")) return false;
    // An end equal to the present time is no longer active, so the next Tick() or tap calls
    // CooldownEnded().
    SetCooldownFinishTime(Board().Now());
    Board().MarkChanged();
    Board().Changed.Raise(ParentObject, ItemChange::Recharged);
    return true;
}

bool TimedGeneratorAddon::AccelerateCharge(int seconds) {
    if (seconds < 0 || !CooldownActive()) return false;
    // With 30 seconds left, 60 seconds of acceleration end the recharge now, not 30 seconds ago.
    // An earlier end would count as time for growing in the kinds whose charge grows from that
    // date.
    SetCooldownFinishTime(std::max(Board().Now(), CooldownFinishTime() - Base::TimeSpan::FromSeconds(seconds)));
    Board().Changed.Raise(ParentObject, ItemChange::Boosted);
    return true;
}

void TimedGeneratorAddon::CorrectTimes() {
    // A charge that isn't used up has no recharge under way, so its end may not lie ahead at all.
    const int maxSeconds = IsChargeUsedUp() ? MaxCooldownSeconds() : 0;
    Base::DateTime time = CooldownFinishTime();
    if (Dodi::CorrectSavedTime(time, Board().Now(), Base::TimeSpan::FromSeconds(maxSeconds)))
        SetCooldownFinishTime(time);
}

void TimedGeneratorAddon::Tick() {
    // Corrected before the check below, which depends on the date. A frozen generator is left out
    // because it would lose its Latest mark.
    if (!IsFrozen()) CorrectTimes();
    if (!isCoolingDown || CooldownActive()) return;
    // Cleared first, so each recharge is ended once.
    isCoolingDown = false;
    Engine::Log::Message("Cooldown expired");
    CooldownEnded();
}

bool TimedGeneratorAddon::PrepareForTap() {
    if (!CooldownActive()) {
        // Without this, a tap that comes before the regular Tick() would be counted in the old
        // charge.
        Tick(); // the recharge may have ended in this frame
        return true;
    }
    Board().Refused.Raise(Refusal::Charging, &ParentObject);
    return false;
}

// For a generator that has just appeared: nothing on the board changes its state, so Changed isn't
// raised.
void TimedGeneratorAddon::BeginCooldownSilently() {
    SetCooldownFinishTime(NowPlus(CooldownSeconds()));
    isCoolingDown = true;
}

void TimedGeneratorAddon::BeginCooldown() {
    BeginCooldownSilently();
    Engine::Log::Message("start cooldown");
    Board().Changed.Raise(ParentObject, ItemChange::CooldownStarted);
}

// Callers must raise their counters first, as IsChargeUsedUp() reads them. The last item wins over
// a used up charge: the generator is removed and no recharge begins.
bool TimedGeneratorAddon::EndChargeIfUsedUp(bool isLastItem) {
    if (isLastItem)
        UseUp();
    else if (IsChargeUsedUp())
        BeginCooldown();
    else
        return false;
    return true;
}

// --- the kinds of generators

bool SpawnerAddon::CountCreated() {
    // With a maxSpawnCount of 5, the first four items return false and the fifth removes the
    // generator.
    if (++data.SpawnedCount < config.maxSpawnCount) return false;
    UseUp();
    return true;
}

// SpawnIteration grows when a charge is used up, so the increased count applies to the first
// charge only.
int RechargeableSpawnerAddon::MaxSpawnCount() const {
    if (config.increaseFirstSpawnCount && data.SpawnIteration == 0) return config.increasedFirstSpawnCount;
    return config.GetStagesChargeData(data.CurrentStageDataIndex).maxSpawnCount;
}

/// The iterations may have started again since the save, so the longest one counts.
int RechargeableSpawnerAddon::MaxCooldownSeconds() const {
    int maxSeconds = CooldownSeconds();
    if (config.shouldResetIterations)
        for (const auto& iteration : config.iterationsData) maxSeconds = std::max(maxSeconds, iteration.cooldown);
    return maxSeconds;
}

void RechargeableSpawnerAddon::CorrectTimes() {
    TimedWith::CorrectTimes();
    Dodi::CorrectSavedTime(data.ResetStagesDataIndexDate, Board().Now(),
                           Base::TimeSpan::FromSeconds(config.resetIterationsSeconds));
}

void RechargeableSpawnerAddon::Started() {
    TimedWith::Started();
    // The time after which the iterations start again runs from the moment the generator appears.
    if (config.shouldResetIterations) data.ResetStagesDataIndexDate = NowPlus(config.resetIterationsSeconds);
}

void RechargeableSpawnerAddon::Restored() {
    TimedWith::Restored();
    if (config.shouldResetIterations && Board().Now() > data.ResetStagesDataIndexDate) data.CurrentStageDataIndex = 0;
    // The recharge may have ended while the game was closed.
    if (isCoolingDown || data.SpawnIteration == 0) return;
    // Each used up charge moves on by one stage, so both numbers are equal once the recharge is
    // over.
    if (!config.shouldResetIterations)
        data.CurrentStageDataIndex = data.SpawnIteration;
    else if (CooldownFinishTime() != Base::DateTime::Never)
        CooldownEnded();
}

void RechargeableSpawnerAddon::CooldownEnded() {
    SetCooldownFinishTime(Base::DateTime::Never); // marks the end as handled
    // The next stage applies unless the reset date has passed; then the first one does, and a new
    // period begins.
    ++data.CurrentStageDataIndex;
    if (!config.shouldResetIterations || Board().Now() <= data.ResetStagesDataIndexDate) return;
    data.CurrentStageDataIndex = 0;
    data.ResetStagesDataIndexDate = NowPlus(config.resetIterationsSeconds);
}

bool RechargeableSpawnerAddon::CountCreated() {
    ++data.SpawnedInCurrentIterationCount;
    if (++data.SpawnedCount >= config.spawnToDestroy) {
        UseUp();
        return true;
    }
    // Compared before SpawnIteration changes, because the first charge may have its own size.
    if (data.SpawnedInCurrentIterationCount < MaxSpawnCount()) return false;
    // A count of 0 with an iteration above 0 is how IsChargeUsedUp() recognizes a recharge, so
    // both are set before it begins.
    data.SpawnedInCurrentIterationCount = 0;
    ++data.SpawnIteration;
    BeginCooldown();
    return true;
}

void RechargeableSpawnerLimitedAddon::Restored() {
    TimedWith::Restored();
    // The counter is still full although no recharge is active, so the recharge ended while the
    // game was closed.
    if (!isCoolingDown && IsChargeUsedUp()) CooldownEnded();
}

bool RechargeableSpawnerLimitedAddon::CountCreated() {
    ++data.SpawnedCountCurIteration;
    return EndChargeIfUsedUp(++data.SpawnedCountTotal >= config.totalSpawnLimit);
}

const RechargeableSpawnerLimitedAccumulativeAddon::StageInfo&
RechargeableSpawnerLimitedAccumulativeAddon::Stage() const {
    return AtOrLast(config.stagesInfo, data.CurrentStage);
}

void RechargeableSpawnerLimitedAccumulativeAddon::CorrectTimes() {
    TimedWith::CorrectTimes();
    Dodi::CorrectSavedTime(data.AccumulationFinishTime, Board().Now(),
                           Base::TimeSpan::FromSeconds(Stage().SecondsToAccumulate));
}

void RechargeableSpawnerLimitedAccumulativeAddon::Started() {
    TimedWith::Started();
    data.AccumulationFinishTime = NowPlus(Stage().SecondsToAccumulate);
}

void RechargeableSpawnerLimitedAccumulativeAddon::Restored() {
    TimedWith::Restored();
    if (!isCoolingDown && IsChargeUsedUp()) CooldownEnded();
}

void RechargeableSpawnerLimitedAccumulativeAddon::CooldownEnded() {
    data.IsAccumulated = false;
    // Reset before the next line, where Stage() reads CurrentStage.
    data.CurrentStage = data.SpawnedCountCurIteration = 0;
    // Counted from the end of the recharge, not from now, so time with the game closed counts too.
    // If the recharge ended 15 minutes ago and growing takes 10, the charge has grown by the next
    // Tick().
    data.AccumulationFinishTime = data.CooldownFinishTime + Base::TimeSpan::FromSeconds(Stage().SecondsToAccumulate);
}

void RechargeableSpawnerLimitedAccumulativeAddon::Tick() {
    // A frozen generator doesn't grow, as Latest is never in the past. A recharge that ends in the
    // call below can lead to growth from the next Tick() on.
    if (CouldBeAccumulated() && data.AccumulationFinishTime < Board().Now()) {
        data.IsAccumulated = true;
        Engine::Log::Message("accumulated");
    }
    TimedWith::Tick();
}

void RechargeableSpawnerLimitedAccumulativeAddon::Freeze() {
    data.CooldownFinishTime = data.AccumulationFinishTime = Base::DateTime::Latest;
}

void RechargeableSpawnerLimitedAccumulativeAddon::Unfreeze() {
    // An end at the present time makes the charge usable at once, while the growing starts over
    // with its full length.
    data.CooldownFinishTime = Board().Now();
    data.AccumulationFinishTime = NowPlus(Stage().SecondsToAccumulate);
}

bool RechargeableSpawnerLimitedAccumulativeAddon::CountCreated() {
    ++data.SpawnedCountCurIteration;
    return EndChargeIfUsedUp(++data.SpawnedCountTotal >= config.totalSpawnLimit);
}

int RechargeableSpawnerAccumulativeAddon::MaxSpawnCount() const {
    return AtOrLast(config.stagesInfo, data.CurrentStage).SpawnCount;
}

void RechargeableSpawnerAccumulativeAddon::Restored() {
    TimedWith::Restored();
    // Comes before Grow(), which needs the SpawnedCount of 0 that this sets.
    if (!isCoolingDown && IsChargeUsedUp()) CooldownEnded();
    Grow();
}

// CooldownFinishTime also serves as the start of the present stage, so several stages can be made
// up for in one call. With stages of 60, 120 and 300 seconds and a recharge that ended 200 seconds
// ago, the first step moves the date to 140 seconds ago and the second to 20 seconds ago, which
// reaches the last stage. Taking an item stops the growth.
void RechargeableSpawnerAccumulativeAddon::Grow() {
    if (IsDisabled()) return;
    const int lastStage = static_cast<int>(config.stagesInfo.size()) - 1;
    while (data.SpawnedCount == 0 && !CooldownActive() && data.CurrentStage < lastStage) {
        const int seconds = AtOrLast(config.stagesInfo, data.CurrentStage).SecondsToAccumulate;
        const Base::DateTime growTime = data.CooldownFinishTime + Base::TimeSpan::FromSeconds(seconds);
        if (Board().Now() <= growTime) return;
        data.CooldownFinishTime = growTime;
        ++data.CurrentStage;
    }
}

void RechargeableSpawnerAccumulativeAddon::Tick() {
    // The dates stay as they are while a tutorial disables the generator, so the time that passed
    // is counted once it is allowed again.
    if (IsDisabled()) return;
    TimedWith::Tick();
    Grow();
}

bool RechargeableSpawnerAccumulativeAddon::CountCreated() {
    return EndChargeIfUsedUp(++data.SpawnedCount >= config.spawnToDestroy);
}

// --- the accelerator

void RechargeAcceleratorAddon::OnClick() {
    BoardLogic& board = Board();
    board.Happened.Raise(EventType::AcceleratorUsed, &ParentObject);
    if (ParentObject.IsBubbled()) return;
    bool isUsed = false;
    for (auto& item : board.ObjectsList())
        if (auto* generator = item->Cell->ChildBlocker ? nullptr : item->FindRecharging())
            isUsed |= generator->AccelerateCharge(config.seconds);
    // Removed after the loop, as the deletion changes the list, and only if at least one recharge
    // got shorter.
    if (isUsed)
        board.DeleteObject(ParentObject, {Departure::Kind::UsedUp});
    else
        board.Refused.Raise(Refusal::NothingToAccelerate, &ParentObject);
}

} // namespace MergeGame
