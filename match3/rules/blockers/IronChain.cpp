/*
 * Tells neighbouring iron chains about each other and passes a swing down a column of them. A
 * chain raises `NeighbourChanged` on the chains around it when it arrives, leaves or dies. When an
 * object with a mass is detached from its cell, it hands its position to the board component,
 * which climbs to the top of the connected column and swings it chain by chain through delayed
 * actions.
 */
#include "match3/rules/blockers/IronChain.h"

#include "match3/rules/movement/Mass.h"
#include "puzzle/tools/ObjectControls.h"

namespace Puzzle::Match3 {

namespace {

constexpr CellOffset above{0, 1}, below{0, -1};

// Returns null if there is no such cell, no chain in it, or the chain found is dead, so a broken
// chain that is still on the board does not count as a neighbour.
const IIronChainCellObject* FindChain(const Board& board, CellPosition position) {
    const Cell* cell = board.GetCell(position);
    const auto* chain = cell ? cell->GetFirstObject<IIronChainCellObject>() : nullptr;
    return chain && !chain->IsDead() ? chain : nullptr;
}

std::vector<const IIronChainCellObject*> ChainsAround(const Cell& cell) {
    std::vector<const IIronChainCellObject*> chains;
    for (int x = -1; x <= 1; ++x)
        for (int y = -1; y <= 1; ++y)
            if (const auto* chain = x || y ? FindChain(cell.Owner(), cell.Position() + CellOffset{x, y}) : nullptr)
                chains.push_back(chain);
    return chains;
}

void NotifyChainsAround(const Cell& cell) {
    for (const auto* chain : ChainsAround(cell)) chain->NeighbourChanged.Raise();
}

} // namespace

IIronChainCellObject::IIronChainCellObject(const Origin& origin, const IronChainCellObjectFeature& feature)
    : Element(origin, /*priority, above all pieces*/ 20) {
    Add<IHealthCellObjectComponent>(Data().Health, DefaultDamageApplicator(DamageType::Explosion));
    Add<IHideContentCellObjectComponent>(/*hideFromSeeker*/ true);
    Add<IShakableCellObjectComponent>();
    AddSeekerTargetByHealth();
    StayAfterDeath(feature.DelayDie);
    KeepBoardUnstableUntilGone();
}

bool IIronChainCellObject::IsHaveNeighbour(CellOffset offset) const {
    return Owner() && FindChain(Owner()->Owner(), Owner()->Position() + offset);
}

bool IIronChainCellObject::HasNeighbours() const { return Owner() && !ChainsAround(*Owner()).empty(); }

void IIronChainCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    Element::OnChangeOwner(oldOwner, newOwner);
    // The old subscription belongs to the previous cell, so it has to go whether the chain gets a
    // new cell or none.
    departures.Disconnect();
    if (oldOwner) NotifyChainsAround(*oldOwner);
    if (!newOwner) return;
    departures = newOwner->ObjectDetached.Subscribe([this](const ICellObject& piece) {
        auto* board = game.Board().GetComponent<IIronChainBoardComponent>();
        if (board && piece.GetComponent<IMassCellObjectComponent>()) board->ObjectFall(Owner()->Position());
    });
    NotifyChainsAround(*newOwner);
}

void IIronChainCellObject::OnDie() {
    // The broken chain stays for `DelayDie`, but pieces leaving its cell must not start a swing
    // any more.
    departures.Disconnect();
    NotifyChainsAround(*Owner());
    Element::OnDie();
}

void IronChainCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(DelayDie);
}

std::vector<std::shared_ptr<ICellObjectActions>> IronChainCellObjectFeature::GetEditorActions(Game&) const {
    return {std::make_shared<OnOffCellObjectFeatureControl>(EntityType(), std::make_shared<IronChainCellObjectData>(1),
                                                            "Железные цепи")};
}

// With chains at heights 2, 3 and 4 and a piece leaving height 2, the loop climbs to 4, and
// FallCell() then swings 4, 3 and 2 in turn. A gap ends the climb.
void IIronChainBoardComponent::ObjectFall(CellPosition position) {
    while (FindChain(game.Board(), position + above)) position = position + above;
    FallCell(position);
}

void IIronChainBoardComponent::FallCell(CellPosition position) {
    const auto* chain = FindChain(game.Board(), position);
    // Each step looks the chain up again, because it may have broken during the delay. The swing
    // then ends here.
    if (!chain) return;
    chain->ObjectFallThrough.Raise();
    if (!chain->IsHaveNeighbour(below)) return;
    // Numbers run from 1 to 100, then start again at 1.
    lastActionNumber = lastActionNumber % 100 + 1; // AddAction() would replace a waiting action of the same name
    actions.AddAction("delay_fall_" + std::to_string(lastActionNumber), feature.DelayDrag.Value(),
                      [=, this] { FallCell(position + below); });
    Wake();
}

void IIronChainBoardComponent::Tick(DeltaTime dt) {
    actions.Update(dt);
    if (actions.IsEmpty()) Rest();
}

} // namespace Puzzle::Match3
