/*
 * Implements a vault that pays out coins, the elements that guard it, their editor tools and a
 * report of their health. A hit passes BankDamageApplicator, and the element then subtracts a cost
 * that depends on the source. A dying guard leaves a key; the vault counts collected keys and
 * gives up its health lock when it has enough. When its own health is gone, the vault hands its
 * coins to a CoinRelease, which drops them over time and then forces the victory. Locks hold back
 * input and rest until the coins are out.
 */
#include "match3/rules/generators/Bank.h"

#include "base/Find.h"
#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/elements/AreaTool.h"
#include "match3/rules/elements/GameCache.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/generators/Coins.h"
#include "match3/rules/generators/FireballContract.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/LockGroup.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/playing/TimeFlow.h"
#include "match3/rules/playing/UserInputLock.h"
#include "puzzle/editor/EditorValues.h"
#include "puzzle/game/StateDigest.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

namespace {

// Shared by the cost table and BankDamageApplicator, so that both recognize the same element.
constexpr std::string_view Drill = "Drill";

/// Health that a hit costs, by the element that deals it; hits of all others cost 1. The cargo of a seeker costs more
/// if it lands on the damaged element itself.
struct HitCost {
    std::string_view Source;
    int Cost, CostWhereItLands;
};
// Sources are compared with the type id of the entity that deals the hit. A name that matches no
// type raises no error; that element's hits just cost 1. Two equal numbers mean that the landing
// place makes no difference.
constexpr HitCost Costs[] = {
    {"DynamiteBox", 20, 20},
    {"ColorLightning", 20, 20},
    {"DoubleColorlessBomb", 10, 10},
    {"ColorlessHelicopterInstance", 5, 5},
    {"ColorlessSeekerCargoRocket", 10, 35},
    {"ColorlessSeekerCargoBomb", 20, 45},
    {"HammerBooster", 10, 10},
    {"HorizontalBooster", 10, 10},
    {"VerticalBooster", 10, 10},
    {Drill, 20, 20},
    {"FireworkProjectile", 5, 5},
};

/// Elements in lower rows are drawn in front of higher ones.
void SetPriorityByRow(ICellObject& object) {
    // Row 0 gets 20 and row 7 gets 13. The parts in other cells take the priority of the main cell
    // and not of their own row, so that the whole element lies in one layer.
    const int priority = 20 - object.Owner()->Position().Y;
    object.SetPriority(priority);
    for (ICellObject* part : object.Slaves()) part->SetPriority(priority);
}

/// Lets the coins of a vault fall out of the four cells in its lower left corner, each with its own timing. The level
/// is won when the first cell has released all of its coins. The input is locked until all cells have.
class CoinRelease final : public ITimeFlowComponent {
public:
    struct Spout {
        Cell* SpawnCell;
        std::vector<std::shared_ptr<CoinCellObjectData>> Coins;
    };

    // The list must not be empty, because the board is taken from its first cell. That happens
    // before the loop moves the spouts away.
    CoinRelease(const IBankCellObject& bank, const BankCellObjectFeature& feature, std::vector<Spout> newSpouts)
        : board(newSpouts.front().SpawnCell->Owner()), pauseBetweenCoins(feature.BetweenCoinSpawnTimeout.Value()) {
        for (Spout& spout : newSpouts) {
            ActiveSpout& added = spouts.emplace_back(std::move(spout));
            added.StartDelay = feature.BeforeCoinSpawnDelay.Value();
            added.EndDelay = feature.AfterSpawnDelay.Value();
            added.StabilityLock = board.GetComponent<IStabilityBoardComponent>()->CreateLock(&bank);
            added.StabilityLock->Lock();
            // The game state and the input get the same lock object, so one Release() in Finish()
            // frees both. Since each spout has its own, the input stays locked until the slowest
            // one is done.
            board.GetComponent<IGameStateBoardComponent>()->WinLock(added.InputLock);
            board.GetComponent<IUserInputLockBoardComponent>()->AddLock(added.InputLock);
        }
        board.GetComponent<ITimeFlowBoardComponent>()->AddComponent(*this);
    }

    void DoUpdate(DeltaTime dt) override {
        constexpr DeltaTime CoinPanelDelay(1700); // until the goals' panel switches to coins
        time += dt;
        // True in all later ticks too; StartCoinCollection() itself makes sure that the signal
        // goes out once.
        if (time >= CoinPanelDelay) StartCoinCollection();
        for (ActiveSpout& spout : spouts)
            if (!spout.IsDone) Update(spout, dt);
        if (std::ranges::all_of(spouts, &ActiveSpout::IsDone))
            board.GetComponent<ITimeFlowBoardComponent>()->RemoveComponent(*this);
    }

private:
    struct ActiveSpout : Spout {
        explicit ActiveSpout(Spout&& spout) : Spout(std::move(spout)) {}

        DeltaTime StartDelay, Pause, EndDelay;
        std::size_t Next = 0;
        bool IsDone = false;
        ILockToken* StabilityLock = nullptr;
        /// Locks the input and holds back a victory by goals until Finish().
        std::shared_ptr<ReleasableLock> InputLock = std::make_shared<ReleasableLock>();
    };

    void Update(ActiveSpout& spout, DeltaTime dt) {
        // A spout goes through start delay, coins with pauses, and end delay, and does one step
        // per tick. Because zero still counts as waiting here, a start delay of 100 ms with ticks
        // of 50 ms takes three ticks, at 100, 50 and 0.
        if (spout.StartDelay >= DeltaTime::Zero) {
            // Tested before the pause, so the last coin is followed by the end delay and not by
            // one more pause. A spout without coins comes here directly after its start delay.
            spout.StartDelay -= dt;
        } else if (spout.Next == spout.Coins.size()) {
            spout.EndDelay -= dt;
            if (spout.EndDelay <= DeltaTime::Zero) Finish(spout);
        } else if (spout.Pause >= DeltaTime::Zero) {
            spout.Pause -= dt;
        } else {
            PutNewObject(*spout.SpawnCell, spout.Coins[spout.Next++]);
            spout.Pause = pauseBetweenCoins;
        }
    }

    void StartCoinCollection() {
        auto* finish = board.GetComponent<ILevelFinishSequenceBoardComponent>();
        // The exchange stands first, so the flag is set even on a board without a finish sequence.
        if (!std::exchange(isCollectionStarted, true) && finish) finish->ForceCoinCollection();
    }

    void Finish(ActiveSpout& spout) {
        spout.IsDone = true;
        StartCoinCollection(); // with few coins, `CoinPanelDelay` is not over yet
        spout.InputLock->Release();
        spout.StabilityLock->Release();
        PutNewObject(*spout.SpawnCell, std::make_shared<BankObjectiveCellObjectData>());
        auto* state = board.GetComponent<IGameStateBoardComponent>();
        // The first spout to finish forces the victory, while others may still be dropping coins.
        // Those find the game ended and just release their locks and put their objective object.
        if (!state->HasEnded()) state->ForceWinWithLevelObjectives();
    }

    Board& board;
    const DeltaTime pauseBetweenCoins;
    std::vector<ActiveSpout> spouts;
    DeltaTime time;
    bool isCollectionStarted = false;
};

/// Tool of the level editor, with settings for each object.
template <class TData>
class BankTool : public OnOffMasterCellObjectFeatureControl {
public:
    struct Setting {
        const char *Key, *Title;
        int Min, Max, Default;
        // A pointer to a member lets the same code read and write whichever field a setting stands
        // for.
        std::int32_t TData::*Value;
    };

    // The base class is initialized before the members, so it still reads and copies the parameter
    // `data` before the member takes it over by move.
    BankTool(Game& game, TData data, std::string hint, const char* title, std::vector<Setting> settings)
        : OnOffMasterCellObjectFeatureControl(data.EntityTypeId(), SlaveCellObjectData().EntityTypeId(),
                                              std::make_shared<TData>(data), std::move(hint)),
          game(game), data(std::move(data)), title(title), settings(std::move(settings)) {}

    std::shared_ptr<AbstractData::IValue> GetConfiguration(CellPosition position) override {
        Cell* cell = game.Board().GetCell(position);
        const ICellObject* object = cell ? Find(*cell) : nullptr;
        // Any covered cell will do, since Find() also looks for an element whose main cell is
        // elsewhere.
        if (!object) return nullptr;
        const auto type = std::make_shared<AbstractData::StructType>(std::string(TData::Name), title);
        for (const Setting& s : settings)
            type->AddField(s.Key, s.Title, std::make_shared<AbstractData::IntType>(s.Min, s.Max, s.Default));
        auto value = type->New();
        const auto& currentData = static_cast<const TData&>(object->GetData());
        for (const Setting& s : settings)
            AbstractData::As<AbstractData::IntValue>(value->GetField(s.Key))->SetData(currentData.*s.Value);
        return value;
    }

    bool SetConfiguration(Cell& cell, const std::shared_ptr<AbstractData::IValue>& value) override {
        ICellObject* object = Find(cell);
        const auto record = AbstractData::As<AbstractData::StructValue>(value);
        // Refuses a cell without such an element and a value that is not a structure, before
        // anything on the board changes.
        if (!object || !record) return false;
        auto newData = std::make_shared<TData>(data); // what has no setting (a gate's width) comes from the tool
        for (const Setting& s : settings)
            (*newData).*s.Value = AbstractData::As<AbstractData::IntValue>(record->GetField(s.Key))->Data();
        return Rebuild(*object, std::move(newData));
    }

private:
    static ICellObject* Find(Cell& cell) { return FindCovering(cell, TData().EntityTypeId()); }

    /// Replaces the object, because other settings can need other cells. Without room for them, the old object is
    /// restored.
    static bool Rebuild(ICellObject& object, std::shared_ptr<TData> newData) {
        // The cell and a copy of the settings are taken while the object is still in place. After
        // Release(), they are what the restore below works with.
        Cell& cell = *object.Owner();
        const auto oldData = std::make_shared<TData>(static_cast<const TData&>(object.GetData()));
        object.Release();
        if (PutNewObject(cell, newData)) return true;
        PutNewObject(cell, oldData);
        return false;
    }

    Game& game;
    const TData data;
    const std::string title;
    const std::vector<Setting> settings;
};

// Fits any data type with a MaxHealth field. The minimum of 1 keeps the editor from making an
// element that starts without health.
template <class TData>
typename BankTool<TData>::Setting HealthSetting() {
    return {"Health", "Жизни", 1, 999, 100, &TData::MaxHealth};
}
template <class TData>
typename BankTool<TData>::Setting OffsetSetting() {
    return {"Offset", "Сдвиг по клеткам", 0, 20, 0, &TData::Offset};
}

using Tools = std::vector<std::shared_ptr<ICellObjectActions>>;

Tools ToolsOf(Game& game, const BankDefenseCellObjectFeature&) {
    using Data = BankDefenseCellObjectData;
    return {std::make_shared<BankTool<Data>>(game, Data(), "Защита банка", "Настройки защиты банка",
                                             std::vector{HealthSetting<Data>(), OffsetSetting<Data>()})};
}
Tools ToolsOf(Game& game, const BankFenceCellObjectFeature& feature) {
    using Data = BankFenceCellObjectData;
    // Health is no setting here; it comes from the feature. Because SetConfiguration() starts from
    // the tool's data, a change of the offset also writes this health into the fence.
    return {std::make_shared<BankTool<Data>>(game, Data(feature.MaxHealth), "Забор банка", "Настройки забора банка",
                                             std::vector{OffsetSetting<Data>()})};
}
Tools ToolsOf(Game& game, const BankGateCellObjectFeature&) {
    using Data = BankGateCellObjectData;
    Tools tools;
    // The width is not among the settings, so there is one tool for each width.
    for (const int width : {3, 5, 7, 9})
        tools.push_back(std::make_shared<BankTool<Data>>(game, Data(150, width), std::to_string(width) + "x1",
                                                         "Настройки ворот банка",
                                                         std::vector{HealthSetting<Data>(), OffsetSetting<Data>()}));
    return tools;
}

} // namespace

// Damage

DamageResult BankDamageApplicator::Apply(std::int32_t&, Damage& damage) {
    // The health passed in stays untouched. This method just decides whether a hit counts; the
    // subscription in SetUp() then subtracts the cost from the element's own health.
    const auto* cause = dynamic_cast<const DefaultCustomData*>(damage.CustomData);
    if (const IEntity* source = cause ? cause->Source : nullptr; source && source->TypeId().Id == Drill) {
        // A drill can reach several cells of one element, but it counts once for the whole
        // element. The stored pointers are just compared.
        if (Base::Contains(drills, source)) return DamageResult::DamageNotApplied;
        drills.push_back(source);
    }
    // The rule needs some health to work on. It gets this throwaway number, so that its own idea
    // of the loss has no effect on the element.
    std::int32_t unusedHealth = 1;
    if (!rule.Apply(unusedHealth, damage).DamageApplied) return DamageResult::DamageNotApplied;
    return damage.Value > 0 ? DamageResult::DamageNormalyApplied : DamageResult::DamageAppliedAndStopped;
}

void IBankElement::SetUp(std::int32_t newHealth, std::vector<CellOffset> otherCells) {
    health = newHealth;
    auto* component = Add<IHealthCellObjectComponent>(health, BankDamageApplicator());
    Add<IRichSeekerTargetCellObjectComponent>();
    Cover(std::move(otherCells));
    PinCell();
    connections += component->DamageApplied.Subscribe([this](const auto&, const Damage& damage) {
        // The cost can exceed what is left: with health 15, a hit by DynamiteBox costs 20 and
        // leaves 0, not -5. The test for death below relies on that.
        health = std::max(0, health - CostOf(damage));
        // Raised before Die(), so listeners see the new health while the element is still in its
        // place.
        DamageApplied.Raise(damage);
        if (!health) Die();
    });
}

int IBankElement::CostOf(const Damage& damage) const {
    const auto* cause = dynamic_cast<const DefaultCustomData*>(damage.CustomData);
    // Without a known source there is nothing to look up, so the hit gets the default cost.
    if (!cause || !cause->Source) return 1;
    const auto found = std::ranges::find(Costs, cause->Source->TypeId().Id, &HitCost::Source);
    if (found == std::end(Costs)) return 1;
    const auto isInTargetCell = [&](const ICellObject* part) { return part->Owner() == cause->TargetCell; };
    // A hit on any covered cell counts as a landing, not just one on the main cell.
    // ColorlessSeekerCargoBomb costs 45 if its target cell holds a part of this element, and 20 if
    // the element is merely caught by it. A hit without a target cell takes the lower number.
    const bool landsHere = cause->TargetCell && (isInTargetCell(this) || std::ranges::any_of(Slaves(), isInTargetCell));
    return landsHere ? found->CostWhereItLands : found->Cost;
}

void IBankElement::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    IElement::OnChangeOwner(oldOwner, newOwner);
    // There is no new cell when the element is taken off the board, and the priority is computed
    // from the cell's row.
    if (newOwner) SetPriorityByRow(*this);
}

void IBankElement::AddState(StateDigest& digest) const { digest.Add(health); }

// Guards

bool IBankGuard::IsNeedCollect() const {
    const auto* collector = game.Board().GetComponent<ICollectBoardComponent>();
    return collector && collector->TryCollect(BankKeyCellObjectData()); // only asks who would collect a key
}

void IBankGuard::OnDie() {
    // The key goes into the guard's own cell, so this comes before the base class deals with the
    // death.
    Owner()->Attach(*game.Factory().Build(BankKeyCellObjectData()));
    IBankElement::OnDie();
}

// Any shift from 1 upwards needs one more row, however large it is. A defense covers 2x2 cells
// with offset 0 and 2x3 with offset 1 or 20; a gate of width 5 grows from 5x1 to 5x2. That is why
// a changed offset can fail for lack of room in the editor.
std::vector<CellOffset> BankDefenseCellObjectData::OtherCells() const { return OtherCellsOf(2, Offset < 1 ? 2 : 3); }
std::vector<CellOffset> BankGateCellObjectData::OtherCells() const { return OtherCellsOf(SizeX, Offset < 1 ? 1 : 2); }

void BankDefenseCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(MaxHealth);
    // Data of version 0 have no offset. The order of the fields is part of the format, so new ones
    // belong at the end, behind a version check.
    if (s.Version() >= 1) s.AddAny(Offset);
}

IBankFenceCellObject::IBankFenceCellObject(const Origin& origin, const BankFenceCellObjectFeature& feature)
    : Element(origin) {
    // The fence does not go through SetUp(), so the cost table and the rule about drills do not
    // apply to it. Its health is left to the component, which takes explosions and fireballs.
    Add<IHealthCellObjectComponent>(
        Data().MaxHealth, WithoutSourceDuplicationDamageApplicator(DamageType::Explosion | DamageType::Fireball));
    Add<IRichSeekerTargetCellObjectComponent>();
    PinCell();
    CloseCellsAfterDeath(feature.ReleaseTime);
}

void IBankFenceCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    Element::OnChangeOwner(oldOwner, newOwner);
    if (newOwner) SetPriorityByRow(*this);
}

template <class Self, class TObject>
Tools BankGuardFeature<Self, TObject>::GetEditorActions(Game& game) const {
    // The type of the feature selects the overload of ToolsOf(), so a new kind of guard needs an
    // overload of its own.
    return ToolsOf(game, static_cast<const Self&>(*this));
}
// The template's method is defined in this source file, so each feature that uses it has to be
// instantiated here, or the program will not link.
template class BankGuardFeature<BankDefenseCellObjectFeature, BankGuard<BankDefenseCellObjectData>>;
template class BankGuardFeature<BankGateCellObjectFeature, BankGuard<BankGateCellObjectData>>;
template class BankGuardFeature<BankFenceCellObjectFeature, IBankFenceCellObject>;

// Vault

void BankCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(MaxHealth, KeyCount, CoinCount);
    if (s.Version() >= 1) s.AddAny(Offset);
}

IBankCellObject::IBankCellObject(const Origin& origin, const BankCellObjectFeature& feature)
    : EntityOf(origin), feature(feature) {
    // The vault covers 3x4 cells whatever its offset is, unlike the guards.
    SetUp(Data().MaxHealth, OtherCellsOf(3, 4));
    // This is also the time that the spouts wait before their first coin, so the cells stay closed
    // until the coins are due.
    CloseCellsAfterDeath(feature.BeforeCoinSpawnDelay);
    // A vault that needs no keys gets no lock and can be damaged from the start.
    if (KeyMax() < 1) return;
    healthLock = std::make_shared<ReleasableLock>();
    GetComponent<IHealthCellObjectComponent>()->LockStack.AddLock(healthLock);
}

void IBankCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    EntityOf::OnChangeOwner(oldOwner, newOwner);
    // A set collector means that the vault is registered already, so a later change of cell does
    // not register it twice. In the editor it does not collect at all.
    if (!newOwner || collector || game.IsEditorMode()) return;
    collector = game.Board().GetComponent<ICollectBoardComponent>();
    if (collector) collector->Register(*this);
    auto* boosters = game.Board().GetComponent<IInGameBoostersBoardComponent>();
    if (!boosters || !IsLock()) return;
    boosters->AddLockCellPosition(newOwner->Position(), healthLock);
    // All covered cells share the lock that protects the health, so the single Release() in Open()
    // frees them together.
    for (const CellOffset part : SlavesOffsets())
        boosters->AddLockCellPosition(newOwner->Position() + part, healthLock);
}

bool IBankCellObject::IsNeedCollect(const IEntityData& data) const {
    // The number of keys is not checked, so a key that arrives between the last needed one and
    // Open() is still accepted.
    return IsLock() && dynamic_cast<const BankKeyCellObjectData*>(&data);
}

bool IBankCellObject::TryCollectCellObject(ICellObject& object) {
    constexpr DeltaTime MaxKeyFlight(1200); // in case no screen sends OpenBankCommand
    if (!IsNeedCollect(object.GetData())) return false;
    // Tests for equality, so surplus keys do not start the timer again. With four keys needed, the
    // fourth one starts it, and the vault opens after 1200 ms unless the command comes first.
    if (++keyCount == KeyMax()) After(MaxKeyFlight, "Open", [this] { Open(); });
    return true;
}

void IBankCellObject::Open() {
    // Both the timer and the command end here, in either order. The later one finds the vault
    // unlocked and does nothing, and a command that comes before the last key is ignored.
    if (!IsLock() || keyCount < KeyMax()) return;
    std::exchange(healthLock, nullptr)->Release();
    Opened.Raise();
}

void OpenBankCommand::Execute(Game& game) const {
    // The vault may be gone by the time the command is executed; then nothing happens.
    if (auto* bank = game.FindObject<IBankCellObject>(Bank)) bank->Open();
}

void IBankCellObject::OnDie() {
    // Comes first because the coin cells are found from the vault's own position, which needs its
    // owner cell.
    ReleaseCoins();
    using Defense = BankGuard<BankDefenseCellObjectData>;
    // Defenses that are still alive fall together with the vault. Gates and fences are not touched
    // here.
    for (ICellObject* defense :
         game.Board().GetComponent<IGameCacheBoardComponent>()->GetCellObjectCache<Defense>("bank_defense").Objects())
        defense->Die();
    if (auto* fireballs = game.Board().GetComponent<IFireballSpawnerBoardComponent>()) fireballs->DisableFireball();
    StopCollecting();
    // Tells listeners how long it takes until the spouts begin.
    FlyCoinStarted.Raise(feature.BeforeCoinSpawnDelay.Value());
    EntityOf::OnDie();
}

void IBankCellObject::ReleaseCoins() {
    std::vector<CoinRelease::Spout> spouts;
    for (const CellOffset offset : {CellOffset{1, 1}, CellOffset{1, 0}, CellOffset{0, 1}, CellOffset{0, 0}}) {
        Cell* cell = game.Board().GetCell(Owner()->Position() + offset);
        // If there is no cell at an offset, its coins come out of the vault's main cell, so none
        // are lost.
        spouts.push_back({cell ? cell : Owner(), {}});
    }
    // At least one group is needed to carry the remainder, even if the setting is zero or
    // negative.
    const int groupCount = std::max(feature.CoinGroupCount, 1);
    // With 300 coins and 8 groups, seven groups get 300 / 7 = 42 coins, which makes 294, and the
    // last one gets the other 6. With a single group there is nothing to divide by, and the
    // remainder is the whole reward.
    const int coinsPerGroup = groupCount > 1 ? RewardCoin() / (groupCount - 1) : 0;
    const auto add = [&](std::size_t spout, int coins, int number) {
        spouts[spout].Coins.push_back(std::make_shared<CoinCellObjectData>(coins, true, true, number));
    };
    // The groups go round the four spouts. With 8 groups, the first spout gets numbers 0, 4 and 7,
    // and the fourth just number 3, so the fourth finishes first and triggers the victory.
    for (int i = 0; i < groupCount - 1; ++i) add(static_cast<std::size_t>(i) % spouts.size(), coinsPerGroup, i);
    add(0, RewardCoin() - coinsPerGroup * (groupCount - 1), groupCount - 1); // remainder
    game.Make<CoinRelease>(*this, feature, std::move(spouts));
}

void IBankCellObject::StopCollecting() {
    // Clearing the pointer makes a second call harmless; OnDie() and OnRelease() both come here.
    if (collector) std::exchange(collector, nullptr)->Unregister(*this);
}

void IBankCellObject::OnRelease() {
    // Needed for a vault that is removed without dying, so that the collector does not keep a
    // reference to it.
    StopCollecting();
    EntityOf::OnRelease();
}

void IBankCellObject::AddState(StateDigest& digest) const {
    EntityOf::AddState(digest);
    digest.Add(keyCount);
    digest.Add(IsLock());
}

Tools BankCellObjectFeature::GetEditorActions(Game& game) const {
    using Data = BankCellObjectData;
    // The vector's type is written out because the plain brace lists for gold and keys give the
    // compiler nothing to deduce it from. Zero keys are allowed and make a vault without a lock.
    return {std::make_shared<BankTool<Data>>(
        game, Data(), "Банк", "Настройки банка",
        std::vector<BankTool<Data>::Setting>{HealthSetting<Data>(),
                                             {"Gold", "Золото", 1, 999, 300, &Data::CoinCount},
                                             {"Keys", "Ключи", 0, 10, 4, &Data::KeyCount},
                                             OffsetSetting<Data>()})};
}

// Reports

void IBankGoalsBoardComponent::OnInit() {
    BoardComponent::OnInit();
    // The vault and the defenses are reported, gates are not. A kind without health on the board
    // at this moment gets no goal, so the elements must be in place before this runs.
    for (const std::string_view kind : {BankCellObjectData::Name, BankDefenseCellObjectData::Name})
        if (const int health = HealthOf(kind)) initialGoals.push_back({kind, health, health});
}

int IBankGoalsBoardComponent::HealthOf(std::string_view kind) const {
    int health = 0;
    for (const Cell& cell : std::as_const(game).Board().AllCells())
        for (const ICellObject* object : cell.Objects())
            if (const auto* element = dynamic_cast<const IBankElement*>(object);
                element && element->TypeId().Id == kind)
                health += element->Health();
    return health;
}

std::vector<IBankGoalsBoardComponent::Goal> IBankGoalsBoardComponent::GetBankGoals() const {
    // Starts from a copy of the first report, so a kind that has been destroyed stays in the list
    // with health 0, next to its initial number.
    auto currentGoals = initialGoals;
    for (Goal& goal : currentGoals) goal.Health = HealthOf(goal.Name);
    return currentGoals;
}

} // namespace Puzzle::Match3
