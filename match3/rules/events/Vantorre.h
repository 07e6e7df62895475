#pragma once

#include "match3/rules/events/EventNotification.h"

// Tickets tournament: some chips carry a ticket, which the player gets when the chip is destroyed.
namespace Puzzle::Match3 {

class VantorreTicketCellObjectComponentData : public CellObjectComponentData<VantorreTicketCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "VantorreTicket", Guid = "1B2A9290-EF0F-49DE-9B53-138407F46295";
};

/// Says whether a chip carries a ticket. A ticket is never taken off again.
class IVantorreTicketCellObjectComponent : public CellObjectComponent<VantorreTicketCellObjectComponentData> {
public:
    mutable Base::Signal<> Activated;

    using CellObjectComponent::CellObjectComponent;

    bool IsActive() const { return isActive; }
    void Activate();
    void AddState(StateDigest& digest) const override;

private:
    bool isActive = false;
};

class VantorreTicketCellObjectComponentFeature
    : public CellObjectComponentFeature<VantorreTicketCellObjectComponentFeature, IVantorreTicketCellObjectComponent> {
public:
    static constexpr std::string_view Guid = "10A50AFB-E596-4B31-A33E-0E82A86584A7";
};

class VantorreNotificationCellObjectData : public CellObjectData<VantorreNotificationCellObjectData> {
public:
    static constexpr std::string_view Name = "VantorreNotification", Guid = "7258E0E8-182B-45D2-AE4A-56400C8F14A3";
};

class VantorreNotificationCellObjectFeature
    : public CellObjectFeature<VantorreNotificationCellObjectFeature,
                               Notification<VantorreNotificationCellObjectData>> {
public:
    static constexpr std::string_view Guid = "12E19477-D3F7-4E38-9689-FA6FE8346DF9";
};

class VantorreBoardComponentData : public BoardComponentData<VantorreBoardComponentData> {
public:
    static constexpr std::string_view Name = "Vantorre", Guid = "DD52D4F2-4687-4BD4-9A10-5DC7598515CA";
};

/// Says whether the tournament is running, and how many chips carry a ticket.
class VantorreInitCommand : public Command<VantorreInitCommand> {
public:
    static constexpr std::string_view FeatureName = VantorreBoardComponentData::Name,
                                      Guid = "8F174EB4-B267-4ED0-BB63-09A420C8BFF0";
    using Records = std::vector<std::shared_ptr<ICellObjectData>>;

    bool IsActive = false;
    std::int32_t PercentForSpawnTicket = 0; // percentage of chips with a ticket
    std::int32_t MinTicketInStart = 0;
    Records IgnoreCellObjects; // chips that never get a ticket

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Gives tickets to chips, and reports when they are destroyed. Without a tournament, it draws no random numbers, so
/// the level plays as before.
class IVantorreBoardComponent : public BoardComponent<VantorreBoardComponentData> {
public:
    mutable Base::Signal<> TicketDestroyed; // the player has got a ticket

    using BoardComponent::BoardComponent;

    void Process(const ICommand& command);
    void AddState(StateDigest& digest) const override;

private:
    bool IsIgnored(const ICellObject& object) const;
    void GiveStartTickets();
    void OnAdded(ICellObject& object);
    void OnDestroyed(ICellObject& object);

    VantorreInitCommand settings;
};

class VantorreBoardComponentFeature
    : public CommandedBoardComponentFeature<VantorreBoardComponentFeature, IVantorreBoardComponent> {
public:
    static constexpr std::string_view Guid = "8C9E6660-5472-4504-B2ED-A35E9A06DBED";
};

} // namespace Puzzle::Match3
