/*
 * Runs groups of cells that take damage part by part, and the editor tools that draw them. A kit
 * is one object with slaves on its other cells; once placed in a game, it lists itself and the
 * slaves as parts and listens to the hits on each. OnHit() lowers the health of a part and passes
 * it to OnPartHit(), where the two kinds differ: lamps go out one by one, while the first broken
 * stone starts a chain through its neighbours. Break() releases one piece of the goal for each
 * part. The parts must stay in place in memory, since callbacks keep references to them.
 */
#include "match3/rules/mechanisms/Kits.h"

#include "base/Find.h"
#include "match3/rules/elements/AreaTool.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/movement/GravityFlow.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <cstdlib>

namespace Puzzle::Match3 {

void IKit::SetUp(int newPartHealth, std::vector<CellOffset> offsets, bool hidesFromSeekers) {
    partHealth = newPartHealth;
    Add<IHideContentCellObjectComponent>(hidesFromSeekers);
    // The component only reports hits; its own health of 1 says nothing about the state of the
    // kit.
    Add<IHealthCellObjectComponent>(
        1, InfinityHealthDamageApplicator(DamageType::Explosion | DamageType::MatchSibling)); // counted by Part::Health
    Add<IShakableCellObjectComponent>();
    Add<IRichSeekerTargetCellObjectComponent>();
    PinCell();
    // Slaves need health and a seeker target of their own, because each part is looked up through
    // the components of its object.
    Cover(std::move(offsets), std::make_shared<SlaveCellObjectData>(1));
    RefuseUselessHammer([this](CellOffset offset) {
        const auto part = std::ranges::find(parts, offset, &Part::Offset);
        // A cell that matches no part is not refused. This includes the editor, where the list of
        // parts is empty.
        return part != parts.end() && part->Health < 1;
    });
}

int IKit::CurrentCount() const {
    // Gives 0 until the kit has been placed in a game.
    return static_cast<int>(std::ranges::count_if(parts, [](const Part& part) { return part.Health > 0; }));
}

bool IKit::CanBeAttachedTo(const Cell& cell) const {
    return !dynamic_cast<const IKit*>(WholeObjectIn(cell)) && AcceptsAllObjectsOf(cell) &&
           IElement::CanBeAttachedTo(cell);
}

void IKit::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    IElement::OnChangeOwner(oldOwner, newOwner);
    // Parts are made on the first placement only. A second pass would list them twice and
    // subscribe to each hit again.
    if (oldOwner || !newOwner || game.IsEditorMode()) return;
    // The kit itself comes first, at offset zero; the slaves follow in their own order.
    parts.push_back({this, {}, partHealth});
    for (std::size_t i = 0; i < Slaves().size(); ++i) parts.push_back({Slaves()[i], SlavesOffsets()[i], partHealth});
    // Starts only when the list is complete: the handlers capture references to its elements,
    // which a later push_back could invalidate.
    for (Part& part : parts)
        hitConnections += part.Object->GetComponent<IHealthCellObjectComponent>()->DamageApplied.Subscribe(
            [this, &part](const auto&, const Damage& damage) { OnHit(part, damage); });
    PrepareParts();
}

void IKit::OnHit(Part& part, const Damage& damage) {
    // Ignores parts that are already broken, and hits that arrive when the kit has no cell.
    if (part.Health < 1 || !Owner()) return;
    // From 3 health, a damage value of 1 leaves 1, and a value of 5 leaves 0 instead of -3.
    part.Health = std::max(part.Health - damage.Value - 1, 0); // the applicator has subtracted one point
    // Listeners see the lowered health before the part reacts to it.
    Damaged.Raise(part);
    OnPartHit(part);
}

IRichSeekerTargetCellObjectComponent& IKit::SeekerTargetOf(const Part& part) {
    return *part.Object->GetComponent<IRichSeekerTargetCellObjectComponent>();
}

void IKit::Break(Part& part) {
    part.Health = 0;
    Destroyed.Raise(part);
    // The goal piece goes into the cell of the kit, wherever the part lies, so the kit must still
    // be on the board.
    if (ICellObject* goal = game.Factory().Build(*MakeGoal())) Owner()->Attach(*goal);
}

void IKit::AddState(StateDigest& digest) const {
    for (const Part& part : parts) {
        digest.Add(part.Health);
        // Hits on their way belong to the state as well, since they decide where seekers may aim.
        digest.Add(part.HitsAhead);
    }
}

namespace {

const std::vector<CellOffset>& OffsetsOf(const IBombStoneKitCellObject& kit) {
    return static_cast<const BombStoneKitCellObjectData&>(kit.GetData()).CellOffsets;
}

class BombStoneTool : public OnOffMasterCellObjectFeatureControl {
public:
    using OnOffMasterCellObjectFeatureControl::OnOffMasterCellObjectFeatureControl;

    bool Increment(Cell&) override { return false; } // stones are drawn with Connect()

    /// Draws a group of stones. Groups that it overlaps become part of the new one.
    bool Connect(Cell& inCell, Cell& outCell) override {
        Board& board = inCell.Owner();
        const Area area(inCell, outCell);
        std::vector<CellOffset> offsets;
        const auto add = [&](CellPosition position) {
            const CellOffset offset = position - area.From;
            // Offsets count from the first corner of the drawn area: with the corner at (2, 3),
            // the cell (4, 3) gives (2, 0). Older groups may reach beyond the area, which makes
            // some offsets negative.
            if (!Base::Contains(offsets, offset)) offsets.push_back(offset);
        };
        std::vector<IBombStoneKitCellObject*> overlappedKits;
        for (Cell* cell : area.Cells(board)) {
            add(cell->Position());
            auto* kit = FindCovering<IBombStoneKitCellObject>(*cell);
            // A group usually covers several cells of the area, but it must be saved and released
            // only once.
            if (kit && !Base::Contains(overlappedKits, kit)) overlappedKits.push_back(kit);
        }
        std::vector<std::pair<Cell*, std::shared_ptr<BombStoneKitCellObjectData>>> oldKits;
        for (IBombStoneKitCellObject* kit : overlappedKits) {
            // Cell and offsets are saved before the release, both to merge them into the new group
            // and to put the old one back.
            oldKits.emplace_back(kit->Owner(), std::make_shared<BombStoneKitCellObjectData>(OffsetsOf(*kit)));
            for (const CellOffset offset : OffsetsOf(*kit)) add(kit->Owner()->Position() + offset);
            kit->Release();
        }
        if (PutNewObject(*board.GetCell(area.From), std::make_shared<BombStoneKitCellObjectData>(offsets))) return true;
        // The new group didn't fit, so the board gets its former groups back.
        for (auto& [cell, data] : oldKits) PutNewObject(*cell, data);
        return false;
    }
};

/// Editor tool: removes single stones, and splits groups that are no longer connected. Updates the goal, even if no
/// stone is left.
class BombStoneCutter final : public ICellObjectActions {
public:
    explicit BombStoneCutter(SourcedGoal goal) : goal(std::move(goal)) {}

    std::string EditorHint() const override { return "Удалить камень с бомбой"; }

    bool Increment(Cell& cell) override {
        IBombStoneKitCellObject* kit = FindCovering<IBombStoneKitCellObject>(cell);
        if (!kit) return false;
        // Read now, because the kit has no cell any more after its release.
        const CellPosition kitPosition = kit->Owner()->Position();
        std::vector<CellOffset> remainingOffsets = OffsetsOf(*kit);
        kit->Release();
        std::erase(remainingOffsets, cell.Position() - kitPosition);
        bool isAnyPlaced = false;
        for (std::vector<CellOffset>& group : ConnectedGroups(std::move(remainingOffsets))) {
            // The first stone of each group becomes its new origin. This also covers the case
            // where the removed stone was the old one.
            const CellPosition groupPosition = kitPosition + group[0];
            // For a kit at (2, 2), a group with the offsets (1, 0) and (2, 0) moves its origin to
            // (3, 2), and its offsets become (0, 0) and (1, 0).
            for (CellOffset& offset : group) offset = kitPosition + offset - groupPosition;
            isAnyPlaced |= PutNewObject(*cell.Owner().GetCell(groupPosition),
                                        std::make_shared<BombStoneKitCellObjectData>(std::move(group)));
        }
        goal.Update(cell.Owner());
        return isAnyPlaced;
    }

private:
    const SourcedGoal goal;
};

} // namespace

// Lamps

ILampKitCellObject::ILampKitCellObject(const Origin& origin, const LampKitCellObjectFeature& feature)
    : EntityOf(origin) {
    // One hit puts a lamp out. The kit covers its own cell itself, so only the other cells of the
    // rectangle get slaves.
    SetUp(1, OtherCellsOf(Data().SizeX, Data().SizeY), false);
    LockCellsAfterDeath(feature.ReleaseTime);
}

std::shared_ptr<ICellObjectData> ILampKitCellObject::MakeGoal() const {
    return std::make_shared<LampObjectiveCellObjectData>();
}

// Layers for seekers: 0 is the last lamp that is on, 1 any other lamp that is on, 2 a lamp that is out.

void ILampKitCellObject::PrepareParts() {
    for (const Part& part : Parts()) {
        SeekerTargetOf(part).Validator = std::make_shared<RichSeekerLayerValidator>(
            *part.Object, [&part](int hits) { return hits == 1 && part.Health > 0; }, [this] { return IsDead(); });
        SeekerTargetOf(part).SetLayer(1);
    }
}

void ILampKitCellObject::OnPartHit(Part& part) {
    // Comes first, since it sets the health to 0 and the count below must no longer include this
    // lamp.
    Break(part);
    SeekerTargetOf(part).SetLayer(2);
    const int remainingLamps = CurrentCount();
    if (remainingLamps == 1)
        SeekerTargetOf(*std::ranges::find_if(parts, [](const Part& p) { return p.Health > 0; })).SetLayer(0);
    // With four lamps, the hits leave 3, 2, 1 and 0; the third marks the last lamp, the fourth
    // ends the kit.
    if (remainingLamps == 0) Die();
}

void LampKitCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(ReleaseTime);
}

std::vector<std::shared_ptr<ICellObjectActions>> LampKitCellObjectFeature::GetEditorActions(Game&) const {
    return {std::make_shared<GoalKeepingTool<AreaTool>>(
        SourcedGoal{LampKitCellObjectData::Name, GoalCellObjectData, true}, EntityType(), "Лампочки",
        [](int width, int height) { return std::make_shared<LampKitCellObjectData>(width, height); })};
}

void LampKitCellObjectFeature::CheckGameState(const Game& game, ProblemList& reporter) const {
    CellObjectFeature::CheckGameState(game, reporter);
    // The first message is for a goal without lamps on the board, the second for numbers that
    // differ.
    SourcedGoal{LampKitCellObjectData::Name, GoalCellObjectData}.Check(
        game.Board(), "В целях есть лампочки, но на поле их нет!",
        "Количество лампочек в целях не равно количеству лампочек на поле!", reporter);
}

// Bombs in stone

IBombStoneKitCellObject::IBombStoneKitCellObject(const Origin& origin, const BombStoneKitCellObjectFeature& feature)
    : EntityOf(origin), feature(feature) {
    std::vector<CellOffset> offsets;
    // Offset zero is the kit itself, and a repeated offset would put two slaves into one cell.
    for (const CellOffset offset : Data().CellOffsets)
        if (offset != CellOffset() && !Base::Contains(offsets, offset)) offsets.push_back(offset);
    SetUp(feature.MaxHealthForBomb, std::move(offsets), true);
}

std::shared_ptr<ICellObjectData> IBombStoneKitCellObject::MakeGoal() const {
    return std::make_shared<BombStoneObjectiveCellObjectData>();
}

void IBombStoneKitCellObject::PrepareParts() {
    // Each stone is a separate target. But once the hits on their way will break one stone, no more seekers aim at the
    // group, since all its stones will break then.
    const auto noStoneWillBreak = [this] {
        // A stone with 3 health and 3 hits on their way closes the whole group. A broken stone
        // does so too, since 0 health is not above its count.
        return std::ranges::all_of(parts, [](const Part& stone) { return stone.Health > stone.HitsAhead; });
    };
    for (Part& part : parts)
        SeekerTargetOf(part).BeginWithLastLayer(std::make_shared<RichSeekerLayerValidator>(
            *part.Object,
            [&part, noStoneWillBreak](int hits) {
                // Stored before the check, and kept even if the answer is no, because the checks
                // of the other stones read it as well.
                part.HitsAhead = hits;
                return noStoneWillBreak();
            },
            [this, noStoneWillBreak] { return IsDead() || !noStoneWillBreak(); }));
}

void IBombStoneKitCellObject::OnPartHit(Part& part) {
    SeekerTargetOf(part).ShowNextLayer();
    if (part.Health > 0) return;
    // From here on the chain breaks the stones. A further hit could break a waiting stone and
    // start a second chain.
    StopTakingHits();
    BreakAll({&part});
}

// Breaks one wave of stones and schedules the next. In a row of three hit at the left end, the
// stones break one after another, with a delay between them.
void IBombStoneKitCellObject::BreakAll(const std::vector<Part*>& stones) {
    for (Part* stone : stones) {
        Break(*stone);
        // Fetched before the stone is detached, when it still has its cell.
        Cell* cell = stone->Object->Owner();
        LockGravity(cell, feature.ReleaseTime.Value());
        // Keeps the emptied cell closed for a while, in addition to the gravity lock.
        cell->LockByDelay(feature.ReleaseTime.Value());
        // The kit can't be detached like a slave: it owns the parts and the timer of the chain, so
        // it stays until Die().
        if (stone->Object == this)
            UnpinCell();
        else
            DetachSlave(*stone->Object);
    }
    // The list is copied into the callback, as the argument is gone by then. Its pointers lead
    // into the list of parts.
    After(feature.DelayDestroyBombTime.Value(), "Next", [this, stones] {
        std::vector<Part*> nextStones;
        for (const Part* broken : stones)
            for (Part& part : parts) {
                const CellOffset offset = part.Offset + broken->Offset * -1;
                // Only cells that share a side count: (2, 1) and (1, 1) differ by 1 in total,
                // while the diagonal (2, 2) and (1, 1) differ by 2.
                const bool isBeside = std::abs(offset.X) + std::abs(offset.Y) == 1;
                // A stone between two broken ones is found twice but may release its goal only
                // once.
                if (part.Health > 0 && isBeside && !Base::Contains(nextStones, &part)) nextStones.push_back(&part);
            }
        if (!nextStones.empty()) BreakAll(nextStones);
        // Checked after the next wave has set its health to 0, so the kit dies together with its
        // last stone. If no neighbour was found, the chain ends here.
        if (nextStones.empty() || CurrentCount() == 0) Die();
    });
}

void BombStoneKitCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(ReleaseTime);
    // Data of version 0 lacks this value, so the delay keeps what it was set to before.
    if (s.Version() >= 1) s.AddAny(DelayDestroyBombTime);
}

std::vector<std::shared_ptr<ICellObjectActions>> BombStoneKitCellObjectFeature::GetEditorActions(Game&) const {
    // Both tools share this goal, so drawing and removing stones update the same count.
    const SourcedGoal goal{BombStoneKitCellObjectData::Name, GoalCellObjectData, true};
    return {std::make_shared<GoalKeepingTool<BombStoneTool>>(goal, EntityType(), SlaveCellObjectData().EntityTypeId(),
                                                             std::make_shared<BombStoneKitCellObjectData>(),
                                                             "Бомба в камне"),
            std::make_shared<BombStoneCutter>(goal)};
}

void BombStoneKitCellObjectFeature::CheckGameState(const Game& game, ProblemList& reporter) const {
    CellObjectFeature::CheckGameState(game, reporter);
    // As with the lamps, a goal without stones and unequal numbers are reported with separate
    // messages.
    SourcedGoal{BombStoneKitCellObjectData::Name, GoalCellObjectData}.Check(
        game.Board(), "В целях есть бомбы в камне, но на поле их нет!",
        "Количество бомб в камне в целях не равно количеству бомб в камне на поле!", reporter);
}

} // namespace Puzzle::Match3
