/*
 * Keeps the saved records of merge events and applies the rules of a running one: energy that
 * refills with time, quest points that reach reward stages, and cards that fill an album.
 * EventInstance works on a MergeEventSave, whose numbers its constructor first brings into range
 * because later methods rely on it. Stages count from 0, the ordinary ones first, then the endless
 * ones in repeating rounds. Reached stages are computed from the quest points each time, while
 * claimed stages and collected cards are stored as lists.
 */
#include "features/merge/MergeEvent.h"

#include "app/economy/Amounts.h"
#include "app/storage/StorageManager.h"
#include "app/time/CheckedTime.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "features/common/AlikeRewards.h"
#include "features/merge/MergeReports.h"

#include <algorithm>
#include <numeric>
#include <set>
#include <utility>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

// --- records

void MergeEventSave::Describe(Base::Fields& f) {
    // The strings name the stored fields and need not match the members: "BoardSaveData" holds
    // Game.State, for instance. When a member is renamed, its string has to stay, odd spelling
    // included, or existing records no longer match.
    f("energy", energy)("questPoints", questPoints)("IsActive", IsActive)("IsCompleted", IsCompleted);
    f("IsFinishRewardClaimed", IsFinishRewardClaimed)("ConfigId", ConfigId)("StartDate", StartDate);
    f("EndDate", EndDate)("LastPlayDate", LastPlayDate);
    f("EventStartWindowDisplayDateTime", EventStartWindowDisplayDateTime)("BoardSaveData", Game.State);
    f("QuestsData", Game.Quests)("BankData", Game.Bank)("StackData", Game.Stack)("EnergyData", Game.Energy);
    f("EnergyOutOfferData", Game.EnergyOffer)("CollectedCards", CollectedCards)("ClaimedRewards", ClaimedRewards);
    f("LastEnergyCheckTime", LastEnergyCheckTime)("EnergyCheckTimeBuffer", EnergyCheckTimeBuffer);
    f("LastShownQuestPoints", LastShownQuestPoints)("AddedInfitiveRewards", AddedInfitiveRewards);
    f("EventScreenFirstOpenTutorialShown", EventScreenFirstOpenTutorialShown);
    f("StartMetaTutorialShown", StartMetaTutorialShown);
    f("MetaFullEnergyTooltipFirstTimeShown", MetaFullEnergyTooltipFirstTimeShown);
    f("HasUnclaimedCollection", HasUnclaimedCollection)("EnergyBeforeExit", EnergyBeforeExit);
    f("MergeOffer", MergeOffer)("wasOfferProposed", wasOfferProposed);
    f("BattlePassSave", BattlePass);
    f("PendingData", PendingData)("PurchaseRestored", PurchaseRestored)("IsStartEventSent", IsStartEventSent);
    f("LastReceivedLevelUpReward", LastReceivedLevelUpReward);
    f("NonClaimedApologyRewards", NonClaimedApologyRewards);
    f("NonClaimedBackToGameRewards", NonClaimedBackToGameRewards);
}

// The pass copies the member EndDate, not the config's, so EndDate must be declared before
// BattlePass in the class. Members are initialized in the order of their declaration.
MergeEventSave::MergeEventSave(const EventConfig& config, MergeGame::MergeSaveData board, DateTime now)
    : energy(config.StartEnergy), ConfigId(config.Id), StartDate(now), EndDate(config.EndDate),
      LastEnergyCheckTime(now), BattlePass{
                                    .ConfigId = config.BattlePass.Id(now), .StartDate = now, .EndDate = EndDate} {
    Game.State = std::move(board);
}

void MergeEventSave::TakeOver(MergeEventSave& previous) {
    // Pending data moves only into an empty slot. If this record already has some, the previous
    // one keeps its own, and RemoveCompletedSaves() then spares that record as undelivered. Gifts
    // are appended in any case, and emptying the source keeps them from being handed over twice.
    if (!PendingData) PendingData = std::exchange(previous.PendingData, {});
    const auto gifts = std::exchange(previous.NonClaimedApologyRewards, {});
    NonClaimedApologyRewards.insert(NonClaimedApologyRewards.end(), gifts.begin(), gifts.end());
}

// Lets a closed event run again with its board, points and claimed rewards untouched. The dates
// change only if the event had ended before its start, and the pass gets the same dates as the
// event.
void MergeEventSave::Reopen(const EventConfig& config, DateTime now) {
    if (HasEndedBeforeStart()) {
        StartDate = BattlePass.StartDate = now;
        EndDate = BattlePass.EndDate = config.EndDate;
    }
    IsActive = true;
    IsCompleted = BattlePass.Closed = BattlePass.Disposed = false;
}

void MergeFeatureSave::MoveUndeliveredTo(MergeEventSave& record) {
    for (MergeEventSave& event : Events)
        if (&event != &record) record.TakeOver(event);
}

void MergeFeatureSave::RemoveCompletedSaves(DateTime now, int keepDays) {
    if (Events.empty()) return;
    // The newest record is never removed, whatever its age. The check for an empty list above
    // makes this iterator valid.
    const auto newest = Events.end() - 1;
    DateTime lastPass = DateTime::Never; // start of the last event before the newest one with a bought pass
    for (auto event = Events.begin(); event != newest; ++event)
        if (event->BattlePass.IsPremiumActive) lastPass = event->StartDate;
    // An old record goes only if nothing in it waits for delivery, it cannot be reopened with new
    // dates, and it is not the last one with a bought pass. With keepDays = 30, an event that
    // ended exactly 30 days ago still stays.
    const auto isOld = [&](const MergeEventSave& event) {
        const bool isDelivered = !event.PendingData && event.NonClaimedApologyRewards.empty();
        const bool mayGoOn =
            event.HasEndedBeforeStart() || (event.BattlePass.IsPremiumActive && event.StartDate == lastPass);
        return isDelivered && !mayGoOn && (now - event.EndDate).TotalDays() > keepDays;
    };
    Events.erase(std::remove_if(Events.begin(), newest, isOld), newest);
}

// --- energy and quest points

/// Number of stages that are always shown after the last one that was reached.
constexpr int StagesToCome = 3;

EventInstance::EventInstance(const EventConfig& config, MergeEventSave& save, Consumables& consumables)
    : Config(config), Save(save), consumables(consumables) {
    // If the config has no pass levels, Pass stays empty, and ClaimAll() pays the stages instead.
    if (!config.BattlePass.Levels.empty()) Pass.emplace(config.BattlePass, save.BattlePass);
    // A damaged save may contain any number. The limits keep it from paying endless stages and levels.
    constexpr int MaxQuestPoints = 100'000, MaxEnergy = 1'000'000;
    // Energy may be negative, unlike quest points, since SpendEnergy() sets no lower limit.
    save.energy = std::clamp(save.energy, -MaxEnergy, MaxEnergy);
    save.EnergyCheckTimeBuffer = std::max(save.EnergyCheckTimeBuffer, 0);
    // This has to precede the lines on claimed and added stages, because ReachedStages() counts
    // from the quest points.
    save.questPoints = std::clamp(save.questPoints, 0, MaxQuestPoints);
    save.LastReceivedLevelUpReward = std::max(save.LastReceivedLevelUpReward, 1);
    auto& claimed = save.ClaimedRewards;
    // UnclaimedStages() subtracts the length of this list from the number of reached stages, so
    // duplicates and stages not reached would hide rewards. Sorting comes first because `unique`
    // only finds equal neighbours.
    std::ranges::sort(claimed);
    claimed.erase(std::ranges::unique(claimed).begin(), claimed.end());
    std::erase_if(claimed, [this](int stage) { return stage < 0 || stage >= ReachedStages(); });
    save.AddedInfitiveRewards = std::clamp(save.AddedInfitiveRewards, 0, ReachedStages() + StagesToCome);
    CheckInfiniteRewardsCount();
}

void EventInstance::ResetStatistics() {
    using enum ConsumableType;
    // The counters restart from what the event's record holds, so that they agree with it.
    auto& counters = Storage::GetOrCreate<ConsumableContainersStorage>();
    counters.Of(MergeEnergy) = {MergeEnergy, Save.energy, 0};
    counters.Of(MergeQuestPoints) = {MergeQuestPoints, Save.questPoints, 0};
    Storage::MarkForSaving<ConsumableContainersStorage>();
}

void EventInstance::AddEnergy(int amount, ExpenseType type, const std::string& reason) {
    Save.energy = AddLimited(Save.energy, amount);
    consumables.Add(ConsumableType::MergeEnergy, amount, type, MergePurpose(reason));
}

void EventInstance::SpendEnergy(int amount, const std::string& reason) {
    // `heldCount` is the amount before spending: with 50 held and 8 spent, 50 is reported and 42
    // stays in the record. Callers must check that there is enough.
    const int heldCount = std::exchange(Save.energy, Save.energy - amount);
    consumables.Spend(ConsumableType::MergeEnergy, amount, heldCount, MergePurpose(reason));
}

void EventInstance::AddQuestPoints(int amount, const std::string& reason) {
    Save.questPoints = AddLimited(Save.questPoints, amount);
    // New points may reach further stages, so the supply of endless ones is topped up right away.
    CheckInfiniteRewardsCount();
    if (Pass && !Save.BattlePass.Closed) {
        // Listeners are called before the pass counts the points, so they still see its old score.
        // A closed pass gets neither.
        PassScored.Raise(amount);
        Pass->AddScore(amount);
    }
    if (reason.empty())
        Consumables::AddWithoutReport(ConsumableType::MergeQuestPoints, amount, ExpenseType::Free);
    else
        consumables.Add(ConsumableType::MergeQuestPoints, amount, ExpenseType::Free, reason);
}

// Takes points from the event only. The score of the pass and the list of claimed stages stay as
// they are, so fewer stages may be reached than are claimed.
void EventInstance::SpendQuestPoints(int amount) {
    Save.questPoints -= amount;
    Consumables::AddWithoutReport(ConsumableType::MergeQuestPoints, -amount, ExpenseType::Free);
}

int EventInstance::GetMaxEnergy() const {
    return Config.MaxEnergy + (Pass && Save.BattlePass.IsPremiumActive ? Config.BattlePassAdditionalMaxEnergy : 0);
}

void EventInstance::CheckEnergyTimer(DateTime now) {
    // At least 1, as the time is divided by it below.
    const int secondsPerUnit = std::max(1, Config.EnergyRestoreDurationSec);
    const int missing = std::max(0, GetMaxEnergy() - Save.energy); // 0 if rewards have exceeded the limit
    CorrectSavedTime(Save.LastEnergyCheckTime, now);
    const auto elapsed = static_cast<std::int64_t>((now - Save.LastEnergyCheckTime).TotalSeconds());
    // The check time is left alone here, so short intervals add up until they make a whole unit.
    if (elapsed < secondsPerUnit) return;
    Save.LastEnergyCheckTime = now;
    // With 120 seconds per unit, 50 in the buffer and 200 elapsed, the total is 250: two units are
    // due and 10 seconds go back to the buffer. If only one unit is missing, the other one is
    // lost.
    const std::int64_t total = Save.EnergyCheckTimeBuffer + elapsed; // time also counts while the energy is full
    Save.EnergyCheckTimeBuffer = static_cast<std::int32_t>(total % secondsPerUnit);
    const int restored = static_cast<int>(std::min<std::int64_t>(total / secondsPerUnit, missing));
    Save.EnergyBeforeExit = Save.energy + restored;
    if (restored > 0) AddEnergy(restored, ExpenseType::Free, "energy_free");
}

int EventInstance::SecondsToNextEnergy(DateTime now) const {
    // -1 means that the energy is full, as opposed to 0, which is the lowest value of a running
    // countdown.
    if (Save.energy >= GetMaxEnergy()) return -1;
    const TimeSpan remaining = Save.LastEnergyCheckTime + TimeSpan::FromSeconds(Config.EnergyRestoreDurationSec) - now;
    return std::max(0, Base::Truncate(remaining.TotalSeconds()));
}

int EventInstance::EnergyForMatch3(int difficulty) const {
    // If the list names a difficulty twice, its first entry counts. One that is not listed gets
    // the default.
    const auto& list = Config.EnergyForMatch3List;
    const auto setting = std::ranges::find(list, difficulty, &EventConfig::DifficultySetting::Difficulty);
    return setting == list.end() ? Config.DefaultEnergyForMatch3 : setting->Value;
}

// --- rewards for quest points

const EventRewardsStage& EventInstance::Stage(int index) const {
    // Returned by reference for indices past the ordinary stages when there are no endless ones,
    // hence static. Negative indices are not allowed.
    static const EventRewardsStage none;
    const int ordinary = OrdinaryStages(), endless = EndlessStages();
    if (index < ordinary) return Config.EventRewardsStages[std::size_t(index)];
    // With 2 ordinary and 2 endless stages, index 5 gives (5 - 2) % 2 = 1, the second endless
    // stage.
    return endless == 0 ? none : Config.EndlessRewardsStages[std::size_t((index - ordinary) % endless)];
}

// Adds the lengths from `first` up to but not including `end`; an empty range gives 0.
int EventInstance::PointsBetween(int first, int end) const {
    int points = 0;
    for (int i = first; i < end; ++i) points += LengthOf(i);
    return points;
}

// Total points needed to complete `stage`, counted from the start. With ordinary lengths 10 and 20
// and endless lengths 30 and 40, stage 5 has one full repetition and rest 1: 10 + 20 + 30 + 40,
// plus 1 * 70, makes 170. Without endless stages, the sum ends at the last ordinary one.
int EventInstance::PointsFor(int stage) const {
    const int ordinary = OrdinaryStages(), endless = EndlessStages();
    if (stage < ordinary || endless == 0) return PointsBetween(0, std::min(stage + 1, ordinary));
    const int repetitions = (stage - ordinary) / endless, rest = (stage - ordinary) % endless;
    return AddLimited(PointsBetween(0, ordinary + rest + 1),
                      std::int64_t{repetitions} * PointsBetween(ordinary, ordinary + endless));
}

// The inverse of PointsFor(). With the lengths 10, 20 and endless 30, 40, 180 points leave 150
// after the ordinary stages. That is two rounds of 70, so 2 + 2 * 2 = 6 stages are reached, and
// the last 10 points are too few for another.
int EventInstance::ReachedStages() const {
    const int ordinary = OrdinaryStages(), endless = EndlessStages();
    int remaining = Save.questPoints, reached = 0;
    const auto reachUpTo = [&](int end) {
        while (reached < end && remaining >= LengthOf(reached)) remaining -= LengthOf(reached++);
    };
    reachUpTo(ordinary);
    if (reached < ordinary || endless == 0) return reached;
    const int pointsPerRound = PointsBetween(ordinary, ordinary + endless); // the endless stages repeat
    // Whole rounds are divided out rather than walked through, so the loop below runs for less
    // than one round. The division comes first: only complete rounds may count.
    reached += remaining / pointsPerRound * endless;
    remaining %= pointsPerRound;
    reachUpTo(reached + endless);
    return reached;
}

void EventInstance::CheckInfiniteRewardsCount() {
    // Even before the first stage is reached, one counts as reached, so at least 1 + 3 stages
    // exist. With 5 reached and 6 existing, 2 are added.
    const int missing = std::max(ReachedStages(), 1) + StagesToCome - StagesCount();
    if (missing <= 0 || Config.EndlessRewardsStages.empty()) return;
    Save.AddedInfitiveRewards += missing;
    Engine::Log::Message(Base::Format("[Merge]: Added infinitive rewards: {0}", missing));
}

bool EventInstance::IsClaimed(int stage) const {
    return std::ranges::find(Save.ClaimedRewards, stage) != Save.ClaimedRewards.end();
}

// Marks the stage as claimed and returns its rewards, which the caller must hand out. Returns
// nothing if the stage does not exist, is not reached or was claimed before, so no stage pays
// twice.
std::optional<std::vector<RewardInfo>> EventInstance::ClaimRewardsStage(int stage) {
    if (stage < 0 || stage >= StagesCount() || !IsReached(stage)) return {};
    if (IsClaimed(stage)) {
        Engine::Log::Error(Base::Format("[Merge]: Trying claim already taken reward #{0}", stage));
        return {};
    }
    Save.ClaimedRewards.push_back(stage);
    // If the album has no card left to give, the stage still pays its other rewards. A card found
    // here implies a current group, so that pointer needs no check.
    if (const CardConfig* const card = Stage(stage).IsGivingCard ? NextGivingCard() : nullptr) {
        Save.CollectedCards.push_back(CurrentCardsGroup()->FullId(*card));
        Engine::Log::Message("[Merge]: Collected card: " + Save.CollectedCards.back());
    }
    return Stage(stage).Rewards;
}

int EventInstance::UnclaimedStages() const {
    // Spent quest points can leave more stages claimed than reached; the result is then 0.
    return std::max(0, ReachedStages() - static_cast<int>(Save.ClaimedRewards.size()));
}

std::vector<RewardInfo> EventInstance::ClaimAll() {
    // With a pass, the rewards come from the pass alone, and the list of claimed stages is not
    // touched.
    if (Pass) return Pass->ClaimAllRewardsAndBank();
    std::vector<RewardInfo> rewards;
    // Becomes 0, 1, 2 and so on up to the last reached stage. With 4 reached and 0 and 2 claimed,
    // stages 1 and 3 are paid, and the full list then replaces the old one.
    std::vector<std::int32_t> reached(static_cast<std::size_t>(ReachedStages()));
    std::iota(reached.begin(), reached.end(), 0);
    const std::set claimed(Save.ClaimedRewards.begin(), Save.ClaimedRewards.end());
    for (const int stage : reached)
        if (!claimed.contains(stage)) AddAlike(rewards, Stage(stage).Rewards);
    Save.ClaimedRewards = std::move(reached);
    return rewards;
}

// --- the album

bool EventInstance::IsCardCollected(const CardsGroupConfig& group, const CardConfig& card) const {
    return std::ranges::find(Save.CollectedCards, group.FullId(card)) != Save.CollectedCards.end();
}

bool EventInstance::IsComplete(const CardsGroupConfig& group) const {
    // A group without cards counts as complete, so CurrentCardsGroup() passes over it.
    return std::ranges::all_of(group.Cards, [&](auto& card) { return IsCardCollected(group, card); });
}

const CardsGroupConfig* EventInstance::CurrentCardsGroup() const {
    for (auto& group : Config.CardsGroups)
        if (!IsComplete(group)) return &group;
    // When every group is complete, the last one stays current. Null therefore means that there
    // are no groups, and callers must check separately whether a card is missing.
    return Config.CardsGroups.empty() ? nullptr : &Config.CardsGroups.back();
}

const CardConfig* EventInstance::NextGivingCard() const {
    const CardsGroupConfig* const group = CurrentCardsGroup();
    if (!group) return nullptr;
    std::vector<const CardConfig*> missing;
    for (auto& card : group->Cards)
        if (!IsCardCollected(*group, card)) missing.push_back(&card);
    if (missing.empty()) return nullptr;
    // The number of collected cards is the position in CardClaimOrder: after 2 cards, entry 2
    // tells the rarity of the third. If no missing card has that rarity, or the order is too
    // short, the first missing card is given.
    const std::size_t collected = group->Cards.size() - missing.size();
    if (collected < group->CardClaimOrder.size())
        for (const CardConfig* card : missing)
            if (card->Rarity == group->CardClaimOrder[collected]) return card;
    return missing.front();
}

// --- for developers

void EventInstance::ClaimCard_ByCheats() {
    const CardsGroupConfig* const group = CurrentCardsGroup();
    // The check for a complete group also guarantees that the search below finds a card. This way
    // ignores the order of rarities.
    if (!group || IsComplete(*group)) return;
    const auto isMissing = [&](const CardConfig& card) { return !IsCardCollected(*group, card); };
    Save.CollectedCards.push_back(group->FullId(*std::ranges::find_if(group->Cards, isMissing)));
}

void EventInstance::UnlockLevel_ByCheats(int newLastCompletedLevel) {
    // A closed pass stays unchanged, as in AddQuestPoints().
    if (Pass && !Save.BattlePass.Closed) Pass->UnlockLevel_ByCheats(newLastCompletedLevel);
}

} // namespace Dodi
