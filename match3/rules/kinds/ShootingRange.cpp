/*
 * Keeps the targets of the shooting range in groups with priorities and decides which one is hit
 * next. When a level starts, the board component drops stored positions without a target, groups
 * the stray targets and pins the cells of each group. A dart then asks for a position and later
 * kills the target there, whose death removes it from its group; the last one releases the pin. In
 * the editor nothing is pinned: a tool draws, merges and prioritises groups, and destroyed targets
 * can split them. Both modes work on the same dictionary from group id to tiles.
 */
#include "match3/rules/kinds/ShootingRange.h"

#include "base/Find.h"
#include "match3/rules/elements/AreaTool.h"
#include "match3/rules/kinds/Dart.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/SpawnerContract.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/editor/EditorValues.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>

namespace Puzzle::Match3 {

// --- IShootingRangeCellObject

IShootingRangeCellObject::IShootingRangeCellObject(const Origin& origin) : Element(origin) {
    Add<IMassCellObjectComponent>();
    // A dart calls Die() directly, so its hit doesn't depend on this health or on the damage rule.
    Add<IHealthCellObjectComponent>(Data().Health, DefaultDamageApplicator(DamageType::Custom, {false, false}));
    CloseCellsAfterDeath();
}

void IShootingRangeCellObject::OnDie() {
    // Comes before the base call because it needs the cell that the target stands in. The board
    // must have the component.
    game.Board().GetComponent<IShootingRangeBoardComponent>()->DeleteShootingRange(Owner()->Position());
    Element::OnDie();
}

// --- IShootingRangeBoardComponent

static bool HasTarget(const Cell* cell) { return cell && cell->GetFirstObject<IShootingRangeCellObject>(); }

// Stores the number of groups, then an id and a group for each. Reading and writing must keep this
// same order.
void ShootingRangeBoardComponentData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    auto count = static_cast<std::int32_t>(Dictionary.size());
    s.Add(count);
    if (s.IsWriter()) {
        for (auto& [id, group] : Dictionary) {
            // The serializer gets copies, since it takes variables that it could also write to,
            // and the keys of the dictionary are constant.
            std::int32_t written = id;
            auto copy = std::make_shared<TileGroup>(group);
            s.AddAny(written, copy);
        }
        return;
    }
    for (int i = 0; i < count; ++i) {
        std::int32_t id = 0;
        std::shared_ptr<TileGroup> group;
        s.Add(id);
        // Required, because the group is dereferenced right below.
        s.AddRequired(group);
        Dictionary[id] = std::move(*group);
    }
}

void IShootingRangeBoardComponent::OnInit() {
    BoardComponent::OnInit();
    for (auto& [id, group] : Data().Dictionary) {
        // New ids must lie above all stored ones: with groups 2 and 7, the next is at least 8.
        // JoinStrayTargets() below already uses this.
        nextGroup = std::max(nextGroup, id + 1);
        // Goes through a copy of the positions, since Remove() changes the list of the group.
        for (const CellPosition position : TileGroup::Positions(group.CellPositions()))
            if (!HasTarget(game.Board().GetCell(position))) group.Remove(position); // no dart would ever free this cell
    }
    JoinStrayTargets();
    if (game.IsEditorMode()) {
        // A target that is erased in the editor leaves its group here, which may split the group.
        // During play, OnDie() of the target reports to DeleteShootingRange() instead, which never
        // splits.
        connections += game.Board().CellObjectDestroyed.Subscribe([this](ICellObject& object) {
            if (dynamic_cast<IShootingRangeCellObject*>(&object)) DeleteGroup(object.Owner()->Position());
        });
        return;
    }
    for (auto& group : Groups()) Pin(group);
}

/// Makes groups of neighbouring targets that are in no group yet. Only the editor stores groups; other levels have
/// none.
void IShootingRangeBoardComponent::JoinStrayTargets() {
    Positions strays;
    for (const Cell& cell : game.Board().AllCells())
        if (HasTarget(&cell) && !FindGroup(cell.Position())) strays.push_back(cell.Position());
    // Each connected part becomes a group of priority 1. Only strays are joined with each other:
    // one that lies beside a stored group still gets a group of its own.
    for (auto& part : ConnectedGroups(strays)) Data().Dictionary[nextGroup++] = TileGroup(1, part);
}

void IShootingRangeBoardComponent::Pin(const Group& group) {
    // All cells of the group share one lock, so a single Release() in DeleteShootingRange() frees
    // them together, after the last target has gone.
    auto& pin = pins[group.first] = std::make_shared<ReleasableLock>();
    // The cells exist: OnInit() has already removed positions without a cell or a target.
    for (const CellPosition position : group.second.CellPositions())
        game.Board().GetCell(position)->GetComponent<IGravityFlowCellComponent>()->Pin(pin);
}

// Searches group by group, so the result points into the dictionary and must not be used after
// that group is erased.
auto IShootingRangeBoardComponent::Find(CellPosition position) -> Group* {
    for (auto& group : Data().Dictionary)
        if (group.second.Contains(position)) return &group;
    return nullptr;
}

const TileGroup* IShootingRangeBoardComponent::FindGroup(CellPosition position) const {
    // The cast only lets both searches share one loop: Find() changes nothing, and the result is
    // constant again.
    const Group* group = const_cast<IShootingRangeBoardComponent*>(this)->Find(position);
    return group ? &group->second : nullptr;
}

bool IShootingRangeBoardComponent::HasPositions() const {
    return std::ranges::any_of(Groups(), [](auto& group) { return group.second.HasAvailablePositions(); });
}

int IShootingRangeBoardComponent::ShootingRangeCount() const {
    // Zero if no group has an available position, even if the groups still contain cells.
    // Otherwise all cells count, available or not: groups of 4 and 3 cells give 7.
    if (!HasPositions()) return 0;
    std::size_t count = 0;
    for (auto& [id, group] : Groups()) count += group.CellPositions().size();
    return static_cast<int>(count);
}

// The lowest number wins. If the groups have minimum priorities 3, 1 and 1, the second is chosen,
// since a later one must be strictly lower. Groups without a minimum are skipped. If none is left,
// the result is a default position, so callers check HasPositions() first.
CellPosition IShootingRangeBoardComponent::GetPrioritizedPosition() {
    TileGroup* bestGroup = nullptr;
    std::int32_t minPriority = 0;
    for (auto& [id, group] : Data().Dictionary)
        if (const auto priority = group.GetMinPriority(); priority && (!bestGroup || *priority < minPriority)) {
            bestGroup = &group;
            minPriority = *priority;
        }
    return bestGroup ? bestGroup->GetFirstPositionByPriority(minPriority) : CellPosition();
}

// Takes one target out of its group. A position in no group is ignored. The other cells stay
// together under the same id, even if they are no longer connected, so that their common pin holds
// until the group is empty.
void IShootingRangeBoardComponent::DeleteShootingRange(CellPosition position) {
    Group* group = Find(position);
    if (!group) return;
    auto& [id, tiles] = *group;
    tiles.MarkAsDestroyed(position);
    tiles.Remove(position);
    if (!tiles.IsEmpty()) return;
    // Raised before the group is erased, because the blocked positions are read from it.
    GroupDeleted.Raise(id, tiles.BlockedCellPositions());
    // There is no pin in the editor, where OnInit() returns before pinning.
    if (const auto pin = pins.find(id); pin != pins.end()) pin->second->Release();
    Data().Dictionary.erase(id);
}

// --- in the editor

void IShootingRangeBoardComponent::RaiseGroupCreated(int group, const Positions& positions, int priority) const {
    // Listeners learn the priority of the cells before they learn of the group.
    CellPositionsPriorityUpdated.Raise(positions, priority);
    GroupCreated.Raise(group, positions);
}

void IShootingRangeBoardComponent::SetPriorityToGroup(int id, int priority) {
    const auto group = Data().Dictionary.find(id);
    // The settings form may still name a group that has been deleted or merged since it was
    // opened.
    if (group == Data().Dictionary.end()) return;
    group->second.SetPriorityToAllCells(priority);
    CellPositionsPriorityUpdated.Raise(group->second.CellPositions(), priority);
}

void IShootingRangeBoardComponent::SetPriorityByCellPosition(CellPosition position, int priority) {
    Group* group = Find(position);
    if (!group) return;
    group->second.ChangePriority(priority, position);
    CellPositionsPriorityUpdated.Raise({position}, priority);
}

bool IShootingRangeBoardComponent::PreventsGroup(const Cell& cell) {
    bool isOccupied = false;
    for (const ICellObject* object : cell.Objects()) {
        // One target or tile is enough to allow the cell, whatever else lies in it. An empty cell
        // is allowed too; a cell with only other objects is not.
        if (object->TypeId().Id == ShootingRangeCellObjectData::Name || object->TypeId().Id == "Tile") return false;
        isOccupied = true;
    }
    return isOccupied;
}

// Draws targets over the area between two cells. Depending on what lies there, this makes a new
// group, extends the one it touches, or merges all groups it touches into the first one found.
void IShootingRangeBoardComponent::TryMakeGroup(const Cell& from, const Cell& to) {
    const std::vector<Cell*> cells = Area(from, to).Cells(game.Board());
    // One unsuitable cell cancels the whole stroke, before anything has been changed.
    if (std::ranges::any_of(cells, [](const Cell* cell) { return PreventsGroup(*cell); })) return;

    const auto target = std::make_shared<ShootingRangeCellObjectData>();
    std::vector<int> touched;
    Positions added;
    for (Cell* cell : cells) {
        if (const Group* group = Find(cell->Position())) {
            if (!Base::Contains(touched, group->first)) touched.push_back(group->first);
        } else if (HasTarget(cell) || PutNewObject(*cell, target)) {
            added.push_back(cell->Position());
        }
    }
    auto& groups = Data().Dictionary;
    // Nothing to do: no new cell, and fewer than two groups to merge.
    if (added.empty() && touched.size() < 2)
        return Debug::Warning([] { return "Try to merge/connect existing cell position pair"; });
    if (touched.empty()) {
        groups[nextGroup] = TileGroup(currentPriority, added);
        return RaiseGroupCreated(nextGroup++, added, currentPriority);
    }

    TileGroup& survivor = groups.at(touched[0]);
    // A merged group takes the priority of the cell where the stroke began, if that cell was in an
    // absorbed group, else the default one of the survivor. With a survivor of 3 and a start in an
    // absorbed cell of 5, all cells get 5.
    int priority = survivor.DefaultPriority();
    for (std::size_t i = 1; i < touched.size(); ++i) {
        // A copy, since the original is erased before the signals below report its cells.
        const TileGroup absorbed = groups.at(touched[i]);
        priority = absorbed.GetPriority(from.Position()).value_or(priority);
        survivor.Merge(absorbed);
        groups.erase(touched[i]);
        // The cells are announced under the surviving id first, and only then is their old group
        // reported as deleted.
        RaiseGroupCreated(touched[0], absorbed.CellPositions(), survivor.DefaultPriority());
        GroupDeleted.Raise(touched[i], absorbed.CellPositions());
    }
    survivor.Add(survivor.DefaultPriority(), added);
    RaiseGroupCreated(touched[0], added, survivor.DefaultPriority());
    // Only after a merge: a group that was merely extended keeps the different priorities of its
    // cells.
    if (touched.size() > 1) SetPriorityToGroup(touched[0], priority);
    ++nextGroup;
}

namespace {

/// Like ConnectedGroups(), but the cells of a group are in depth-first order: targets of equal priority are hit in this
/// order.
std::vector<TileGroup::Positions> ConnectedGroupsDepthFirst(const TileGroup::Positions& positions) {
    std::vector<TileGroup::Positions> groups;
    TileGroup::Positions visited;
    // The start doesn't list the neighbour it steps to; both are listed once the search comes back
    // to them. For a row of cells 0, 1, 2 started at 0, it steps to 1, lists 2, then 1, then 0.
    const auto visitNeighbours = [&](const auto& self, CellPosition from, bool isStart) -> void {
        for (const CellOffset step : {CellOffset{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
            const CellPosition next = from + step;
            if (!Base::Contains(positions, next) || Base::Contains(visited, next)) continue;
            if (!isStart) {
                visited.push_back(next);
                groups.back().push_back(next);
            }
            self(self, next, false);
        }
    };
    for (const CellPosition first : positions) {
        if (Base::Contains(visited, first)) continue;
        groups.emplace_back();
        visitNeighbours(visitNeighbours, first, true); // also adds `first` itself, if it has a neighbour
        // A cell without neighbours is never stepped to, so it has to be added here.
        if (groups.back().empty()) groups.back().push_back(first);
    }
    return groups;
}

} // namespace

// Removes one position, not the whole group, and splits the rest if it is no longer connected. The
// first part keeps the id and the others get new ones: if a row of three loses its middle cell,
// one end stays and the other becomes group `nextGroup`.
void IShootingRangeBoardComponent::DeleteGroup(CellPosition position) {
    Group* group = Find(position);
    if (!group) return;
    const int id = group->first;
    group->second.Remove(position);
    ElementDeleted.Raise(id, position);
    if (group->second.IsEmpty()) return void(Data().Dictionary.erase(id));
    const auto parts = ConnectedGroupsDepthFirst(group->second.CellPositions());
    for (std::size_t i = 1; i < parts.size(); ++i) {
        Data().Dictionary[nextGroup] = group->second.Separate(parts[i]);
        RaiseGroupCreated(nextGroup++, parts[i], group->second.DefaultPriority());
        // Here this means only that these cells have left the group; the id lives on with the
        // first part.
        GroupDeleted.Raise(id, parts[i]);
    }
}

namespace {

using namespace AbstractData;

/// Editor tool: draws groups of targets, and sets the priorities in which they are hit.
class ShootingRangeBoardFeatureControl final : public IGlobalActions, public OnOffCellObjectFeatureControl {
public:
    // The board must have the component, which GetEditorControls() checks before it creates the
    // tool.
    explicit ShootingRangeBoardFeatureControl(Game& game)
        : OnOffCellObjectFeatureControl(ShootingRangeCellObjectData().EntityTypeId(),
                                        std::make_shared<ShootingRangeCellObjectData>(), "Группа подложки ТИР"),
          range(*game.Board().GetComponent<IShootingRangeBoardComponent>()) {}

    bool IsConfigurable() const override { return true; }

    std::shared_ptr<StructValue> GetConfiguration(Game&) override {
        auto form = std::make_shared<StructType>("ShootingRange", "Настройка приоритета при следующем спавне");
        form->AddField("CurrentPriority", "Приоритет", std::make_shared<IntType>(1, 50, 1));
        // One field for each group, named after its id, so that SetConfiguration() can find the
        // group again.
        for (auto& [id, group] : range.Groups())
            form->AddField(NameOf(id), "Группа №" + std::to_string(id), std::make_shared<IntType>(1, 32, 0));
        auto values = As<StructValue>(form->New());
        Field<IntValue>(*values, "CurrentPriority").SetData(range.CurrentPriority());
        for (auto& [id, group] : range.Groups()) Field<IntValue>(*values, NameOf(id)).SetData(group.DefaultPriority());
        return values;
    }

    bool SetConfiguration(Game&, const std::shared_ptr<StructValue>& values) override {
        if (!values) return false;
        range.SetCurrentPriority(Field<IntValue>(*values, "CurrentPriority").Data());
        // The form has the groups that existed when it was opened; others may have been drawn since. A priority is set
        // even if it is unchanged, since single cells of the group may have another one.
        for (auto& [name, value] : values->Fields())
            if (name.starts_with(GroupField))
                range.SetPriorityToGroup(std::stoi(name.substr(GroupField.size())), As<IntValue>(value)->Data());
        return true;
    }

    bool Increment(Cell&) override { return false; } // targets are drawn with Connect()
    bool Connect(Cell& from, Cell& to) override {
        range.TryMakeGroup(from, to);
        return false;
    }

    std::shared_ptr<IValue> GetConfiguration(CellPosition position) override {
        const TileGroup* group = range.FindGroup(position);
        if (!group) return nullptr;
        auto form = std::make_shared<StructType>("ShootingRange", "Приоритет");
        form->AddField("GroupId", "ID группы", std::make_shared<IntType>(1, 32, 0));
        form->AddField("Priority", "Приоритет", std::make_shared<IntType>(1, 50, 0));
        auto values = As<StructValue>(form->New());
        // FindGroup() doesn't tell the id, so the group is recognised by its address.
        for (auto& [id, listedGroup] : range.Groups())
            if (&listedGroup == group) Field<IntValue>(*values, "GroupId").SetData(id);
        // Has a value, since the group was found by this very position.
        Field<IntValue>(*values, "Priority").SetData(*group->GetPriority(position));
        return values;
    }
    bool SetConfiguration(Cell& cell, const std::shared_ptr<IValue>& value) override {
        const auto values = As<StructValue>(value);
        if (!values || !range.FindGroup(cell.Position())) return false;
        // Only the priority is taken over; a changed group id in the form has no effect.
        range.SetPriorityByCellPosition(cell.Position(), Field<IntValue>(*values, "Priority").Data());
        return true;
    }

private:
    // SetConfiguration() cuts this prefix off: "Group12" gives 12. "CurrentPriority" doesn't begin
    // with it and so isn't taken for a group.
    static constexpr std::string_view GroupField = "Group"; // followed by the group id
    static std::string NameOf(int group) { return std::string(GroupField) + std::to_string(group); }

    IShootingRangeBoardComponent& range;
};

} // namespace

std::vector<FeatureControl> ShootingRangeBoardComponentFeature::GetEditorControls(Game& game) const {
    if (!game.Board().GetComponent<IShootingRangeBoardComponent>()) return {};
    const auto control = std::make_shared<ShootingRangeBoardFeatureControl>(game);
    // The same object serves as both the global actions and the feature control.
    return {{FeatureControlId{Id(), 0}, control->EditorHint(), control, control}};
}

// Each dart knocks down at most one target, so a level without a supply of new darts needs at
// least as many on the board as there are targets: 5 darts for 6 targets are an error.
void ShootingRangeBoardComponentFeature::CheckComponentState(const IShootingRangeBoardComponent& component,
                                                             ProblemList& reporter) const {
    if (!component.HasPositions()) return;
    const Board& board = *component.Owner();
    int darts = 0, spawners = 0;
    for (const Cell& cell : board.AllCells()) {
        darts += cell.GetFirstObject<IDartCellObject>() != nullptr;
        spawners += cell.GetFirstObject<ISpawnerCellObject>() != nullptr;
    }
    const auto* emission = board.GetComponent<IGlobalEmitConfigureBoardComponent>();
    // Needs a spawner on the board as well as a dart among the default chances. How many darts
    // will come isn't estimated.
    const bool canSpawnDarts =
        spawners && emission && std::ranges::any_of(emission->DefaultPreset().Chances, [](auto& chance) {
            return chance->ObjectPattern->TypeId() == DartCellObjectData::Name;
        });
    if (!canSpawnDarts && darts < component.ShootingRangeCount())
        reporter.Error("Not enough dart cell object on field");
}

} // namespace Puzzle::Match3
