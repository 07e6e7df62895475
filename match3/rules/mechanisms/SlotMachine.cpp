/*
 * Runs a machine whose progress is a grade, from 0 while it is closed up to MaxGrade, at which it
 * dies and leaves prizes. Hits reach OnHit, which raises the grade; those that come during the
 * opening are queued and replayed. OnMoveSpent and OnBoardStable share the flags of the turn and
 * decide whether the reels go back to grade 1 with a newly chosen prize. At death, OnDie hands
 * over to PrizeRelease, which issues the prize three times after a delay. The editor tool ties
 * machines to a preset of prizes and adds one if needed.
 */
#include "match3/rules/mechanisms/SlotMachine.h"

#include "base/Find.h"
#include "base/Guid.h"
#include "match3/rules/composition/BonusPieces.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/playing/Selection.h"
#include "match3/rules/playing/TimeFlow.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Issuance.h"
#include "match3/rules/spawning/PresetChoice.h"
#include "puzzle/game/StateDigest.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

// Null counts as no bonus, so taps and swaps can pass their objects unchecked.
bool IsBonus(const ICellObject* piece) { return piece && Base::Contains(BonusPieces(), piece->TypeId()); }

/// Puts the prizes onto the board a little after the death of the machine.
class PrizeRelease final : public ITimeFlowComponent {
public:
    // The position is taken now, while the machine still has an owner. For a machine at (3, 4) it
    // is (4, 4), the middle of its three columns. The machine itself is read again when the delay
    // ends, so it must exist until then.
    PrizeRelease(const ISlotMachineCellObject& machine, Board& board, DeltaTime delay)
        : machine(machine), board(board), from(machine.Owner()->Position() + CellOffset{1, 0}), delay(delay) {
        board.GetComponent<ITimeFlowBoardComponent>()->AddComponent(*this);
    }

    void DoUpdate(DeltaTime dt) override {
        delay -= dt;
        // A delay of exactly zero still waits for the next update. With 500 ms and steps of 100
        // ms, the prizes come in the sixth update.
        if (delay >= DeltaTime::Zero) return;
        // Leaves the time flow first, so the prizes are issued only once.
        board.GetComponent<ITimeFlowBoardComponent>()->RemoveComponent(*this);
        auto& issuance = *board.GetComponent<ICellObjectIssuanceBoardComponent>();
        for (int i = 0; i < 3; ++i)
            if (ICellObject* object = issuance.IssueImmediateFromPosition(*machine.SpawnData(), from))
                LockGravity(object->Owner(), DeltaTime(issuance.IssuanceDurationMilliseconds()));
    }

private:
    const ISlotMachineCellObject& machine;
    Board& board;
    const CellPosition from;
    DeltaTime delay;
};

} // namespace

ISlotMachineCellObject::ISlotMachineCellObject(const Origin& origin, const SlotMachineCellObjectFeature& feature)
    : Element(origin), feature(feature) {
    constexpr DamageType explosion = DamageType::Explosion;
    // Health serves here as a filter and source of hits. The progress itself is kept in grade.
    auto* health = Add<IHealthCellObjectComponent>(
        Data().Health, UnLockableDamageApplicator(explosion, explosion | DamageType::MatchSibling, /*godMode*/ true));
    Add<IMassCellObjectComponent>();
    seekerTarget = Add<IRichSeekerTargetCellObjectComponent>();
    // With its own cell, the machine takes up three columns and two rows.
    Cover({{1, 0}, {2, 0}, {0, -1}, {1, -1}, {2, -1}});
    PinCell();
    // At the highest grade a hammer couldn't advance the machine any more.
    RefuseUselessHammer([this](CellOffset) { return grade == this->feature.MaxGrade; });
    connections += health->DamageApplied.Subscribe([this](const auto&, const Damage& damage) {
        if (isOpening)
            delayedHits.push_back(damage);
        else
            OnHit(damage);
    });
}

ISlotMachineCellObject::~ISlotMachineCellObject() = default;

void ISlotMachineCellObject::OnInit() {
    Element::OnInit();
    // In the editor nothing below is set up, so targets and prizes stay null and no turn is
    // followed.
    if (game.IsEditorMode()) return;
    seekerTarget->BeginWithFirstLayer(RichSeekerLayerValidator::ForHealth(*GetComponent<IHealthCellObjectComponent>()));

    Board& board = game.Board();
    targets = board.GetComponent<ITargetsManagerBoardComponent>();
    if (const auto* configuration = board.GetComponent<IGlobalEmitConfigureBoardComponent>())
        if (const IEmitPreset* preset = configuration->GetEmitPreset(Data().PresetId)) {
            const auto* limits = configuration->LimitsApplicator();
            prizes = preset->GetEmitIterator(game, limits,
                                             configuration->DefaultPreset().GetEmitIterator(game, limits, nullptr));
        }
    ChoosePrize();

    connections +=
        board.GetComponent<ILevelObjectivesBoardComponent>()->MoveSpend.Subscribe([this](auto&&...) { OnMoveSpent(); });
    connections +=
        board.GetComponent<IStabilityBoardComponent>()->BoardStabilityChanged.Subscribe([this](bool isStable) {
            if (isStable) OnBoardStable();
        });
    auto* selection = board.GetComponent<ISelectionBoardComponent>();
    // The flag is only ever added to here, so a plain move after a bonus doesn't erase it.
    // OnBoardStable clears it.
    connections += selection->Tapped.Subscribe(
        [this, selection](CellPosition cell) { isBonusPlayed |= IsBonus(selection->GetTapObject(cell)); });
    connections += selection->Swap.Subscribe([this](const UserInteractionData& swap) {
        isBonusPlayed |= IsBonus(swap.SwapObject1()) || IsBonus(swap.SwapObject2());
    });
}

/// Chooses the next prize. A preset with chances is asked several times for another prize than before.
void ISlotMachineCellObject::ChoosePrize() {
    // Without the preset there is no iterator, and the prize stays null. Past this line the preset
    // is known to have been found in OnInit.
    if (!prizes) return;
    const auto* preset =
        game.Board().GetComponent<IGlobalEmitConfigureBoardComponent>()->GetEmitPreset(Data().PresetId);
    const ICellObjectData* nextPrize = prizes->GetNext();
    // Prizes are compared by address. After ten more draws the same prize is accepted, so a preset
    // with a single entry can't loop forever. Presets of other types are asked just once.
    for (int tries = 10; tries > 0 && nextPrize == prize && preset->Type() == EmitPresetType::Chance; --tries)
        nextPrize = prizes->GetNext();
    prize = nextPrize;
}

DeltaTime ISlotMachineCellObject::SpinTime() const { return feature.SpinTime.Value(); }

void ISlotMachineCellObject::OnHit(const Damage& damage) {
    // Raised before the steps are counted, so subscribers also hear of hits that no longer change
    // the grade.
    DamageApplied.Raise(*GetComponent<IHealthCellObjectComponent>(), damage);
    isHit = true;
    // With a MaxGrade of 4, a hit of 5 at grade 2 gives min(5, 2) = 2 steps and ends at 4. At
    // grade 4 it gives 0 steps and stops below. A hit with a value under 1 counts as one step,
    // even at grade 4.
    const int steps = damage.Value < 1 ? 1 : std::min(damage.Value, feature.MaxGrade - grade);
    if (steps == 0) return;
    for (int i = 0; i < steps; ++i) SetGrade(std::min(grade + 1, feature.MaxGrade)); // the last reel may spin again
    if (grade == 1) {
        // From now on the constructor's subscription queues hits instead of passing them here.
        isOpening = true;
        After(feature.OpenDelay.Value(), "open", [this] {
            isOpening = false;
            // The list is emptied before the replay, so hits that are added meanwhile can't
            // disturb the loop. Each replayed hit adds to grade 1, so it doesn't begin the opening
            // again.
            for (const Damage& hit : std::exchange(delayedHits, {})) OnHit(hit);
        });
    }
    if (grade == feature.MaxGrade) {
        // The reservation lasts until OnDie and also keeps OnBoardStable from resetting the reels.
        targets->ReserveCell(Owner()->Position());
        // With the default times the reel stops after 800 ms and the machine dies at 1300 ms.
        // PrizeRelease then waits another 500 ms.
        After(SpinTime(), "stop", [this] { After(feature.ReleaseTime.Value(), "die", [this] { Die(); }); });
    }
}

void ISlotMachineCellObject::SetGrade(int newGrade) {
    grade = newGrade;
    seekerTarget->SetLayer(grade);
    GradeUpdated.Raise();
}

/// Begins the next turn if the player moves before the board is stable. If they have used a special piece, hits of the
/// last turn still count, since that piece may not have finished.
void ISlotMachineCellObject::OnMoveSpent() {
    if (isOpening || game.Board().GetComponent<IStabilityBoardComponent>()->IsStable()) return;
    // The first move of a turn only sets isMoveSpent. If a second one follows before the board is
    // stable, hits so far belong to the previous turn and no longer prevent a reset.
    if (isMoveSpent && !isBonusPlayed) isHit = false;
    isMoveSpent = true;
}

void ISlotMachineCellObject::OnBoardStable() {
    isBonusPlayed = false;
    // Takes the flag and clears it, so a board that becomes stable again without a move resets
    // nothing.
    const bool isTurnOver = std::exchange(isMoveSpent, false);
    // Returns before isHit is cleared, so the hit that opened the machine still counts when the
    // board is next stable.
    if (isTurnOver && isOpening) return;
    // With a MaxGrade of 4, only grades 2 and 3 can be reset: at 1 no reel has spun, and at 4 the
    // machine is about to die.
    if (isTurnOver && !isHit && grade > 1 && grade < feature.MaxGrade && !targets->IsReserved(Owner()->Position()))
        ResetReels();
    isHit = false;
}

void ISlotMachineCellObject::ResetReels() {
    // Must be read before ChoosePrize overwrites it, since GradeReset reports the prize shown
    // until now.
    const ICellObjectData* oldPrize = prize;
    ChoosePrize();
    grade = 1; // subscribers of GradeReset must see the new grade
    GradeReset.Raise(oldPrize);
    // The grade is already 1, but this call also updates the layer for seekers and raises
    // GradeUpdated.
    SetGrade(1);
}

// Requests to die are ignored below the highest grade, whoever makes them.
void ISlotMachineCellObject::Die() {
    if (grade == feature.MaxGrade) Element::Die();
}

void ISlotMachineCellObject::OnDie() {
    // Both this and the release of the cell need the owner, so they come before the base class
    // handles the death.
    if (prize) game.Make<PrizeRelease>(*this, game.Board(), feature.ReleaseTime.Value());
    targets->ReleaseCell(Owner()->Position());
    Element::OnDie();
}

void ISlotMachineCellObject::AddState(StateDigest& digest) const {
    digest.Add(grade);
    digest.Add(isHit);
    digest.Add(isMoveSpent);
    digest.Add(isBonusPlayed);
    // The iterator decides which prizes come next, so its state belongs to the digest too.
    if (prizes) prizes->AddState(digest);
}

void SlotMachineCellObjectFeature::CheckGameState(const Game& game, ProblemList& reporter) const {
    CellObjectFeature::CheckGameState(game, reporter);
    const auto* configuration = game.Board().GetComponent<IGlobalEmitConfigureBoardComponent>();
    for (const Cell& cell : game.Board().AllCells()) {
        const auto* machine = cell.GetFirstObject<ISlotMachineCellObject>();
        if (!machine) continue;
        const auto& id = static_cast<const SlotMachineCellObjectData&>(machine->GetData()).PresetId;
        const IEmitPreset* preset = configuration && !id.empty() ? configuration->GetEmitPreset(id) : nullptr;
        if (preset && !preset->AllObjects().empty()) continue;
        reporter.Error("Incorrect preset id for SlotMachine in cell at " + cell.Position().ToString() +
                       " or preset has no objects");
        // Only the first faulty machine is reported.
        return;
    }
}

namespace {

using SlotMachineData = SlotMachineCellObjectData;

/// Returns the id of the first preset for prizes. If the level has none, adds an empty one, which the designer has to
/// fill.
std::string GetOrAddPrizePreset(Game& game) {
    auto& configuration = *game.Board().GetComponent<IGlobalEmitConfigureBoardComponent>();
    for (auto& preset : configuration.Presets())
        if (preset.get() != &configuration.DefaultPreset()) return preset->Id;
    // The current data is constant, so a copy gets the new preset and then replaces it through
    // ChangeData.
    auto data = OrderedSerializer::CopyClass(
        static_cast<const GlobalEmitConfigureBoardComponentData&>(configuration.GetData()));
    const auto preset = std::make_shared<EmitChancePreset>();
    preset->Id = Base::NewGuid();
    data->Presets.push_back(preset);
    configuration.ChangeData(data);
    return preset->Id;
}

class SlotMachineTool final : public GeneralMasterCellObjectFeatureControl<SlotMachineData> {
public:
    // The base class and the member share one data object. That is why the PresetId set in
    // Increment reaches the machine that the base class places.
    SlotMachineTool(Game& game, const EntityTypeId& kind, std::shared_ptr<SlotMachineData> newMachine)
        : GeneralMasterCellObjectFeatureControl(
              kind, slaveKind, newMachine, "Слот Машина",
              [&game](auto&) { return std::make_shared<SlotMachineData>(GetOrAddPrizePreset(game)); },
              [](auto&) { return nullptr; }),
          game(game), newMachine(std::move(newMachine)) {}

    /// Chooses the preset only now, so that none is added to levels without machines.
    bool Increment(Cell& cell) override {
        newMachine->PresetId = GetOrAddPrizePreset(game);
        return GeneralMasterCellObjectFeatureControl::Increment(cell);
    }

    std::shared_ptr<AbstractData::IValue> GetConfiguration(CellPosition position) override {
        const ICellObject* machine = Find(game.Board().GetCell(position));
        return machine ? PresetChoice(Configuration(), "SlotMachine",
                                      static_cast<const SlotMachineData&>(machine->GetData()).PresetId)
                       : nullptr;
    }

    bool SetConfiguration(Cell& cell, const std::shared_ptr<AbstractData::IValue>& value) override {
        ICellObject* machine = Find(&cell);
        const IEmitPreset* preset = machine ? ChosenPreset(Configuration(), value) : nullptr;
        // UpdateData gets a new object, so the template in newMachine and other machines keep
        // their preset.
        if (preset) machine->UpdateData(std::make_shared<SlotMachineData>(preset->Id));
        return preset;
    }

private:
    // Finds the machine from any cell that it covers, not just from its main one. A null cell
    // gives null.
    ICellObject* Find(Cell* cell) const { return cell ? FindCovering(*cell, kind) : nullptr; }
    const IGlobalEmitConfigureBoardComponent& Configuration() const {
        return *game.Board().GetComponent<IGlobalEmitConfigureBoardComponent>();
    }

    static inline const EntityTypeId slaveKind = SlaveCellObjectData().EntityTypeId();
    Game& game;
    const std::shared_ptr<SlotMachineData> newMachine;
};

} // namespace

std::vector<std::shared_ptr<ICellObjectActions>> SlotMachineCellObjectFeature::GetEditorActions(Game& game) const {
    // Increment fills in the preset id before a machine is placed.
    return {std::make_shared<SlotMachineTool>(game, EntityType(), std::make_shared<SlotMachineData>(""))};
}

} // namespace Puzzle::Match3
