/*
 * Hands out tickets to objects on the board and signals when an object with a ticket is destroyed.
 * Each init command replaces the settings and the old subscriptions. If the command is active, the
 * board component first subscribes to added and destroyed objects, then gives tickets to a share
 * of the objects already present. Objects added later get a random draw of their own.
 */
#include "match3/rules/events/Vantorre.h"

#include "puzzle/game/StateDigest.h"

#include <algorithm>

namespace Puzzle::Match3 {

void IVantorreTicketCellObjectComponent::Activate() {
    isActive = true;
    Activated.Raise();
}

void IVantorreTicketCellObjectComponent::AddState(StateDigest& digest) const { digest.Add(isActive); }

void VantorreInitCommand::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.Add(IsActive);
    // Data below version 1 holds only the flag, so the other fields keep the values they had.
    if (s.Version() < 1) return;
    s.AddAny(PercentForSpawnTicket, MinTicketInStart, IgnoreCellObjects);
    // IsIgnored dereferences each entry, so null entries must not stay in the list.
    if (!s.IsWriter()) std::erase(IgnoreCellObjects, nullptr);
}

void IVantorreBoardComponent::Process(const ICommand& command) {
    const auto* init = dynamic_cast<const VantorreInitCommand*>(&command);
    if (!init) return;
    settings = *init;
    // Without this, a second command would subscribe again and each object would be handled twice.
    connections.Clear();
    if (!settings.IsActive) return;
    connections += Owner()->CellObjectAdded.Subscribe([this](ICellObject& object) { OnAdded(object); });
    connections += Owner()->CellObjectDestroyed.Subscribe([this](ICellObject& object) { OnDestroyed(object); });
    GiveStartTickets();
}

bool IVantorreBoardComponent::IsIgnored(const ICellObject& object) const {
    return std::ranges::any_of(settings.IgnoreCellObjects,
                               [&](const auto& ignored) { return ignored->Equals(&object.GetData()); });
}

void IVantorreBoardComponent::GiveStartTickets() {
    std::vector<IVantorreTicketCellObjectComponent*> candidates;
    int chips = 0;
    for (Cell& cell : Owner()->AllCells())
        for (ICellObject* object : cell.Objects())
            if (auto* ticket = object->GetComponent<IVantorreTicketCellObjectComponent>()) {
                ++chips;
                if (!IsIgnored(*object)) candidates.push_back(ticket);
            }
    game.RandomShuffle(candidates);
    // Ignored chips count towards the percentage but cannot get a ticket: 15 percent of 50 chips
    // is 7, yet with 5 candidates only 5 are activated.
    const std::int64_t ticketCount = std::int64_t{settings.PercentForSpawnTicket} * chips / 100;
    const auto candidateCount = static_cast<std::int64_t>(candidates.size());
    candidates.resize(static_cast<std::size_t>(
        std::clamp<std::int64_t>(std::max<std::int64_t>(settings.MinTicketInStart, ticketCount), 0, candidateCount)));
    for (auto* ticket : candidates) ticket->Activate();
}

void IVantorreBoardComponent::OnAdded(ICellObject& object) {
    // Drawn before the checks, so each added object uses up one random number, whatever it is.
    const bool isLucky = game.GetRandom(0, 100) < settings.PercentForSpawnTicket;
    auto* ticket = object.GetComponent<IVantorreTicketCellObjectComponent>();
    if (isLucky && ticket && !IsIgnored(object)) ticket->Activate();
}

void IVantorreBoardComponent::OnDestroyed(ICellObject& object) {
    const auto* ticket = object.GetComponent<IVantorreTicketCellObjectComponent>();
    if (!ticket || !ticket->IsActive()) return;
    game.InternalInvoke([this, cell = object.Owner()] {
        if (cell) PlaceNotification(*cell, VantorreNotificationCellObjectData());
        TicketDestroyed.Raise();
    });
}

void IVantorreBoardComponent::AddState(StateDigest& digest) const { digest.Add(settings.IsActive); }

} // namespace Puzzle::Match3
