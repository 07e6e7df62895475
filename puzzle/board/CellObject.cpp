/*
 * Judges whether a cell object fits a cell and its siblings, ties a whole to its parts, and ticks
 * what is awake in it. MakeMaster() builds the parts and AttachSlaves() later puts them into their
 * cells; releasing any member of such a group releases all of it. OnMade() fixes which bits can
 * tick, SetAwake() switches bits within that mask, and Tick() visits those that are set. The
 * constructor of border objects is defined here too.
 */
#include "puzzle/board/CellObject.h"

#include "puzzle/board/Board.h"
#include "puzzle/board/BorderObject.h"
#include "puzzle/diagnostics/Guard.h"
#include "puzzle/game/AwakeSet.h"
#include "puzzle/game/Game.h"

#include <stdexcept>
#include <utility>

namespace Puzzle {

IBorderObject::IBorderObject(const Origin& origin, int priority)
    : PlacedObject(origin, priority, origin.Game.Shapes()) {}

ICellObject::ICellObject(const Origin& origin, int priority)
    : PlacedObject(origin, priority, origin.Game.Shapes()),
      parameterCache(origin.Game.ParameterCacheOf(origin.Feature)) {}

bool ICellObject::CanBeAttachedTo(const Cell& cell) const {
    bool isAllowed = PlacedObject::CanBeAttachedTo(cell);
    // Once the base class or a component has refused, `isAllowed` keeps the remaining components
    // from being asked.
    VisitBits(Components().Shape().JudgingCells(),
              [&](int i) { isAllowed = isAllowed && Components()[i]->CanBeAttachedTo(cell); });
    return isAllowed;
}

bool ICellObject::CanAttachSibling(const ICellObject& sibling) const {
    // A dead object no longer keeps others out.
    if (IsDead()) return true;
    // A part leaves the decision to its master; its own components are not asked.
    if (master) return master->CanAttachSibling(sibling);
    bool isAllowed = PlacedObject::CanAttachSibling(sibling);
    VisitBits(Components().Shape().JudgingSiblings(),
              [&](int i) { isAllowed = isAllowed && Components()[i]->CanAttachSibling(sibling); });
    return isAllowed;
}

void ICellObject::MakeMaster(std::vector<CellOffset> offsets, std::shared_ptr<ICellObjectData> slaveData) {
    const std::vector dataOfParts(offsets.size(), std::move(slaveData));
    MakeMaster(std::move(offsets), dataOfParts);
}

void ICellObject::MakeMaster(std::vector<CellOffset> offsets,
                             const std::vector<std::shared_ptr<ICellObjectData>>& slaveData) {
    CheckIsStillSingle();
    // Parts and offsets are paired by index in AttachSlaves(), so both lists must have the same
    // length.
    if (offsets.size() != slaveData.size()) throw std::logic_error("Each part of " + ToString() + " needs its data");
    for (auto& data : slaveData) {
        ICellObject* slave = game.Factory().Build(*data);
        if (!slave) throw std::logic_error("No feature of the rules creates " + std::string(data->TypeId()));
        slave->behaviour = CellObjectBehaviour::Slave;
        slave->master = this;
        slave->SetPriority(Priority());
        slaves.push_back(slave);
    }
    slavesOffsets = std::move(offsets);
    behaviour = CellObjectBehaviour::Master;
}

void ICellObject::MakeSlave() {
    CheckIsStillSingle();
    behaviour = CellObjectBehaviour::Slave;
}

void ICellObject::CheckIsStillSingle() const {
    // A second MakeMaster() or MakeSlave() fails here as well, since the first has changed
    // `behaviour`.
    if (IsPreInited() || behaviour != CellObjectBehaviour::Single)
        throw std::logic_error(ToString() + " can't get or become a part any more");
}

void ICellObject::Portal() { Teleported.Raise(); }

void ICellObject::DetachSlave(ICellObject& slave) {
    std::erase(slaves, &slave);
    // Both links must be undone before Die(): OnDie() throws for a part, and OnRelease() would
    // release the master along with it.
    slave.behaviour = CellObjectBehaviour::Single;
    slave.master = nullptr;
    slave.Die();
}

void ICellObject::AttachSlaves() {
    const auto parts = slaves; // a copy: attaching a part may destroy others
    // A master at (3, 2) with the offsets (1, 0) and (0, 1) puts its parts at (4, 2) and (3, 3).
    // The master must have its owner by now, as the positions start from there.
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (Cell* cell = game.Board().GetCell(Owner()->Position() + slavesOffsets[i])) cell->Attach(*parts[i]);
}

void ICellObject::OnDie() {
    if (behaviour == CellObjectBehaviour::Slave)
        throw std::logic_error("A part can only be destroyed with its whole: " + ToString());
    PlacedObject::OnDie();
}

void ICellObject::OnRelease() {
    awake = 0;
    PlacedObject::OnRelease();
    // Each link is cleared before it is followed. A released part releases its master, which
    // releases all parts, the first one again; that one has no master any more, so the calls end
    // there.
    if (ICellObject* formerMaster = std::exchange(master, nullptr)) formerMaster->Release();
    for (ICellObject* part : std::exchange(slaves, {})) part->Release();
    if (behaviour == CellObjectBehaviour::Slave) behaviour = CellObjectBehaviour::Single;
}

void ICellObject::OnMade() {
    // If components 0 and 2 override `Tick`, the mask is binary 101, plus `ObjectBit` if the
    // object itself ticks. Until this is set, the mask is 0 and Rest() has no effect; everything
    // that can tick starts awake.
    tickable = Components().Shape().Ticking();
    if (Overrides().Ticks) tickable |= std::uint64_t{1} << ObjectBit;
    awake |= tickable;
    PlacedObject::OnMade();
}

void ICellObject::SetAwake(int index, bool isAwake) {
    const std::uint64_t bit = (std::uint64_t{1} << index) & tickable; // 0 if there is nothing to tick
    awake = isAwake ? awake | bit : awake & ~bit;
    // Without an owner there is no cell to wake; Cell::OnAdded() does so when the awake object
    // arrives.
    if (isAwake && bit && Owner()) Owner()->Wake();
}

void ICellObject::Tick(DeltaTime dt) {
    // A component that fails does so in each tick. The others are still ticked, so that the level can be played to its
    // end.
    VisitBits(awake, [&](int i) {
        Guard([&] {
            if (i == ObjectBit)
                OnTick(dt);
            else
                Components()[i]->Tick(dt);
        });
    });
}

} // namespace Puzzle
