/*
 * Leaves objects behind when an element dies. The death signal of the owner starts Spawn(), which
 * walks the pattern and makes one DelayedSpawn for each active target cell. Each of these holds
 * one lock, shared by the gravity of its cell and the win check, and counts down on the board's
 * time flow before it builds the object. The delay worked out from the pattern doesn't lengthen
 * this countdown: it is passed on to the appear component of the new object.
 */
#include "match3/rules/spawning/SpawnAfterDie.h"

#include "match3/rules/elements/Appear.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/playing/TimeFlow.h"

namespace Puzzle::Match3 {

namespace {

/// Puts an object into a cell after a short delay. Until then, nothing falls into the cell, and the level can't be won.
class DelayedSpawn final : public ITimeFlowComponent {
public:
    DelayedSpawn(Cell& cell, std::shared_ptr<ICellObjectData> object, DeltaTime appearDelay)
        : cell(cell), object(std::move(object)), appearDelay(appearDelay),
          timeFlow(*cell.Owner().GetComponent<ITimeFlowBoardComponent>()) {
        if (auto* flow = cell.GetComponent<IGravityFlowCellComponent>()) flow->Lock(lock);
        if (auto* state = cell.Owner().GetComponent<IGameStateBoardComponent>()) state->WinLock(lock);
        timeFlow.AddComponent(*this);
    }

    void DoUpdate(DeltaTime dt) override {
        timeLeft -= dt;
        // Zero counts as elapsed: with steps of 16, the 13th update brings 200 to -8 and spawns.
        if (timeLeft > DeltaTime::Zero) return;
        lock->Release();
        timeFlow.RemoveComponent(*this);
        Spawn();
    }

private:
    void Spawn() {
        ICellObject* newObject = cell.Game().Factory().Build(*object);
        if (!newObject) return;
        // Must come before Attach(), or the new object would be found in the cell as an existing
        // one.
        const bool exists = RefreshExisting(*newObject);
        if (auto* appear = newObject->GetComponent<IAppearCellObjectComponent>()) appear->SetAppear(appearDelay);
        // An object that isn't attached has no cell to hold it, so it is released here, also when
        // it has only passed on its health.
        if (!exists && cell.CanAttach(*newObject))
            cell.Attach(*newObject);
        else
            newObject->Release();
    }

    /// Returns true if the cell holds such objects already. Those with less health than `newObject` get its health.
    bool RefreshExisting(const ICellObject& newObject) {
        const auto* newHealth = newObject.GetComponent<IHealthCellObjectComponent>();
        bool exists = false;
        for (ICellObject* existing : cell.Objects()) {
            if (existing->TypeId() != newObject.TypeId()) continue;
            exists = true;
            auto* health = existing->GetComponent<IHealthCellObjectComponent>();
            // Health is only raised: 1 becomes 3 if the new object has 3, but 3 stays if the new
            // one has 1.
            if (newHealth && health && health->Health() < newHealth->Health()) health->SetHealth(newHealth->Health());
        }
        return exists;
    }

    Cell& cell;
    const std::shared_ptr<ICellObjectData> object;
    const DeltaTime appearDelay;
    ITimeFlowBoardComponent& timeFlow;
    const std::shared_ptr<ReleasableLock> lock = std::make_shared<ReleasableLock>();
    DeltaTime timeLeft{200};
};

} // namespace

void SpawnAfterDieCellObjectComponentData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(CellObjectPattern);
    // Data of version 0 has a list of offsets after the pattern. It is read to get past it, and
    // dropped.
    if (s.Version() > 0) return;
    std::vector<CellOffset> obsolete;
    s.AddAny(obsolete);
}

bool SpawnAfterDieCellObjectComponentData::EqualsByContent(const IEntityData& other) const {
    const auto& pattern = static_cast<const SpawnAfterDieCellObjectComponentData&>(other).CellObjectPattern;
    // Two missing patterns are equal; a missing one never equals a present one.
    return CellObjectPattern ? CellObjectPattern->Equals(pattern.get()) : !pattern;
}

void ISpawnAfterDieCellObjectComponent::OnInit() {
    CellObjectComponent::OnInit();
    connections += Owner()->Died.Subscribe([this] { Spawn(); });
}

void ISpawnAfterDieCellObjectComponent::Spawn() const {
    // An owner that is in no cell has no center to count the offsets from.
    if (!Pattern || !Data().CellObjectPattern || !Owner()->Owner()) return;
    const CellPosition center = Owner()->Owner()->Position();
    DeltaTime begin, step = Pattern->CenterDelay.Value();
    for (auto& chunk : Pattern->OffsetPattern) {
        DeltaTime delay = begin;
        for (const CellOffset offset : chunk) {
            Cell* cell = game.Board().GetCell(center + offset);
            if (cell && cell->IsActive()) game.Make<DelayedSpawn>(*cell, Data().CellObjectPattern, delay);
            // Also grows for cells that are missing or inactive, so gaps in the pattern keep their
            // time.
            delay += step;
        }
        // Only the first list moves the start of the others. With three cells, a CenterDelay of 50
        // and a SpawnDelay of 100, the third cell gets begin + 100, and begin grows by 150. Each
        // other list then starts at this new value and adds 100 per cell.
        if (&chunk == &Pattern->OffsetPattern.front()) begin = delay;
        step = Pattern->SpawnDelay.Value();
    }
}

} // namespace Puzzle::Match3
