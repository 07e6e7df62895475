/*
 * Links portals in pairs, so that pieces fall from the cell of an entrance to that of an exit. A
 * portal registers with the board component when it gets a cell and is removed when it loses it;
 * partners are found by id. Pairs known at OnInit() become edges of the topology, whereas a pair
 * completed later only raises its signal here. SetSibling() announces the pieces that come
 * through.
 */
#include "match3/rules/movement/Portal.h"

#include "base/Find.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/PortalControl.h"
#include "match3/rules/movement/Topology.h"
#include "match3/rules/spawning/SpawnerContract.h"
#include "puzzle/diagnostics/Debug.h"

#include <algorithm>

namespace Puzzle::Match3 {

void IPortalCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    CellObject::OnChangeOwner(oldOwner, newOwner);
    auto& portals = *game.Board().GetComponent<IPortalBoardComponent>();
    if (newOwner) {
        flowDirection = GetFlowDirection(*newOwner);
        portals.RegisterPortal(*this);
    } else {
        // Looked up before the removal, because FindPartner() returns null for a portal that isn't
        // registered. When the partner leaves its cell in turn, it no longer finds this one, so
        // the releases don't go round in a circle.
        IPortalCellObject* partner = portals.FindPartner(*this);
        portals.RemovePortal(*this);
        if (partner) partner->Release();
    }
}

void IPortalCellObject::SetSibling(ICellObject& newSibling, Cell* previousOwner) {
    CellObject::SetSibling(newSibling, previousOwner);
    // Only the exit reports, so a piece is announced once. A piece without a previous cell has not
    // come through a portal.
    if (PortalType() != PortalType::Exit || !previousOwner) return;
    const IPortalCellObject* entrance = game.Board().GetComponent<IPortalBoardComponent>()->FindPartner(*this);
    // A piece can also reach this cell from an ordinary neighbour, which is no teleport.
    if (!entrance || entrance->Owner() != previousOwner) return;
    newSibling.Portal();
    ObjectTeleported.Raise(newSibling);
    entrance->ObjectTeleported.Raise(newSibling);
}

bool IPortalCellObject::CanBeAttachedTo(const Cell& cell) const {
    // An entrance may share its cell with a spawner, an exit may not.
    return (PortalType() == PortalType::Entrance || !cell.GetFirstObject<ISpawnerCellObject>()) &&
           CellObject::CanBeAttachedTo(cell);
}

bool IPortalCellObject::CanAttachSibling(const ICellObject& sibling) const {
    // Lets one cell hold several portals, for example the exit of one pair and the entrance of
    // another.
    return sibling.TypeId() == TypeId() || CellObject::CanAttachSibling(sibling);
}

namespace {

IPortalBoardComponent::Pair MakePair(IPortalCellObject& a, IPortalCellObject& b) {
    // The order of the arguments doesn't matter: if `a` is the exit, the result is {b, a}.
    return {a.PortalType() == PortalType::Entrance ? a : b, a.PortalType() == PortalType::Exit ? a : b};
}

} // namespace

void IPortalBoardComponent::OnInit() {
    BoardComponent::OnInit();
    if (game.IsEditorMode()) return;
    auto& topology = *Owner()->GetComponent<ITopologyBoardComponent>();
    for (const auto& [entrance, exit] : GetPairs())
        topology.GetNode(entrance.Owner()->Position())
            ->ConnectTo(*topology.GetNode(exit.Owner()->Position()), GetFlowDirection(*entrance.Owner()),
                        GetFlowDirection(*exit.Owner()));
}

void IPortalBoardComponent::RegisterPortal(IPortalCellObject& portal) {
    const auto registered = std::ranges::find(portals, portal.PortalId(), &IPortalCellObject::PortalId);
    if (registered != portals.end()) {
        // The same portal comes here again when it moves from cell to cell, which is fine. Another
        // portal with a used id is reported and stays unregistered.
        if (*registered != &portal)
            Debug::Error([&] { return "Portal with id " + std::to_string(portal.PortalId()) + " already registered"; });
        return;
    }
    portals.push_back(&portal);
    if (IPortalCellObject* partner = FindPartner(portal)) {
        const auto [entrance, exit] = MakePair(portal, *partner);
        PortalPairRegistered.Raise(entrance, exit);
    }
}

void IPortalBoardComponent::RemovePortal(IPortalCellObject& portal) {
    IPortalCellObject* partner = FindPartner(portal);
    // Erased before the signal, so listeners that call GetPairs() no longer see the pair.
    std::erase(portals, &portal);
    if (partner) {
        const auto [entrance, exit] = MakePair(portal, *partner);
        PortalPairRemoved.Raise(entrance, exit);
    }
}

IPortalCellObject* IPortalBoardComponent::FindPartner(const IPortalCellObject& portal) const {
    if (!Base::Contains(portals, &portal)) return nullptr;
    const auto found = std::ranges::find(portals, portal.OtherPortalId(), &IPortalCellObject::PortalId);
    return found == portals.end() ? nullptr : *found;
}

auto IPortalBoardComponent::GetPairs() const -> std::vector<Pair> {
    std::vector<Pair> pairs;
    // Both portals of a pair are in the list; taking only entrances yields the pair once.
    for (IPortalCellObject* portal : portals)
        if (IPortalCellObject* partner = FindPartner(*portal); partner && portal->PortalType() == PortalType::Entrance)
            pairs.push_back({*portal, *partner});
    return pairs;
}

std::vector<FeatureControl> PortalBoardComponentFeature::GetEditorControls(Game& game) const {
    const FeatureId ofPortals{FeatureType::CellObject, std::string(PortalCellObjectData::Name)};
    return {{{ofPortals, 0}, std::make_shared<PortalCellObjectFeatureControl>(game, "Портал")}};
}

} // namespace Puzzle::Match3
