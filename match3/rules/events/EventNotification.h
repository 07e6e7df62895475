#pragma once

#include "puzzle/game/Features.h"

#include <memory>
#include <unordered_map>
#include <vector>

// Counting of pieces for events outside of the level. Wherever an event gains something, a notification object makes a
// view show it.
namespace Puzzle::Match3 {

class IColorLightningCellObject;

/// Object that exists for one tick, in a cell where an event has gained something.
template <class TData>
class Notification : public CellObject<TData> {
public:
    explicit Notification(const Origin& origin) : CellObject<TData>(origin, /*priority, under all pieces*/ -2) {}
    void OnTick(DeltaTime) override { this->Die(); }
};

/// Puts a notification into a cell. Returns null if the cell doesn't accept it.
ICellObject* PlaceNotification(Cell& cell, const ICellObjectData& notification);

class EventNotificationCellObjectData : public CellObjectData<EventNotificationCellObjectData> {
public:
    static constexpr std::string_view Name = "EventNotification", Guid = "42EE0874-5521-4BBA-8E42-B5BF4DD1F0B9";
    std::shared_ptr<const ICellObjectData> EventObjectData; // record of one of the counted pieces
    std::int32_t Count;

    explicit EventNotificationCellObjectData(std::shared_ptr<const ICellObjectData> data = nullptr, int count = 0)
        : EventObjectData(std::move(data)), Count(count) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

using EventNotification = Notification<EventNotificationCellObjectData>;
class EventNotificationCellObjectFeature
    : public CellObjectFeature<EventNotificationCellObjectFeature, EventNotification> {
public:
    static constexpr std::string_view Guid = "18312E03-1AE1-40DD-8913-F1812E84A509";
};

class PvpEventNotificationCellObjectData : public CellObjectData<PvpEventNotificationCellObjectData> {
public:
    static constexpr std::string_view Name = "PvpEventNotification", Guid = "0C1E7545-D22B-45B3-90A0-440CFF5AEA04";
    std::int32_t Count; // points
    bool IsDoubleLighting;

    explicit PvpEventNotificationCellObjectData(int count = 0, bool isDoubleLighting = false)
        : Count(count), IsDoubleLighting(isDoubleLighting) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Count, IsDoubleLighting); }
};

/// Shows the points that a colour lightning earns in a duel. It exists while the lightning strikes chips, and gets
/// points for each of them. For points that are earned all at once (`IsDoubleLighting`), it exists for one tick only.
class IPvpEventNotificationCellObject : public Notification<PvpEventNotificationCellObjectData> {
public:
    mutable Base::Signal<> CountUpdated;

    using Notification::Notification;

    void AddPoints(int points);
    void OnTick(DeltaTime) override {
        if (Data().IsDoubleLighting)
            Die();
        else
            Rest();
    }
};

class PvpEventNotificationCellObjectFeature
    : public CellObjectFeature<PvpEventNotificationCellObjectFeature, IPvpEventNotificationCellObject> {
public:
    static constexpr std::string_view Guid = "03A373DB-947A-4B3A-B48F-EEBB2D693B62";
};

/// What is counted for an event.
enum class EventNotificationType : std::int32_t {
    None = 0,
    Destroyed = 1, // pieces that are destroyed
    Created = 2,   // pieces that appear on the board
    Pvp = 3,       // chips that are struck by colour lightnings
};

class EventNotificationBoardComponentData : public BoardComponentData<EventNotificationBoardComponentData> {
public:
    static constexpr std::string_view Name = "EventNotification", Guid = "3DC96DF1-E9D0-4988-83BE-B2EF01DF1D9E";
};

/// Counts pieces for events outside of the level, and places notifications: only one for all pieces of a match.
class IEventNotificationBoardComponent : public BoardComponent<EventNotificationBoardComponentData> {
public:
    mutable Base::Signal<const std::shared_ptr<const ICellObjectData>&> AffectedObject;
    mutable Base::Signal<int /*points*/> PvpAffectedObject;

    using BoardComponent::BoardComponent;

    void RegisterEventObject(EventNotificationType type, std::shared_ptr<const ICellObjectData> data);

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    using Patterns = std::vector<std::shared_ptr<const ICellObjectData>>;
    struct Gain {
        std::shared_ptr<const ICellObjectData> Data;
        Puzzle::Cell* Cell;
        int Count = 1;
    };

    void Count(const Patterns& patterns, ICellObject& object);

    // Duel
    void SubscribeToLightning(const ICellObject& object);
    IPvpEventNotificationCellObject* ShowPoints(const Cell* cell, int points, bool isDoubleLighting);

    /// Records of the pieces that count when they are destroyed, when they appear, and when they strike chips.
    Patterns destroyed, created, lightnings;
    std::vector<std::vector<CellPosition>> matches; // since the last notification
    std::vector<Gain> gains;                        // in this tick
    /// Notification of each lightning; null while it shows no points.
    std::unordered_map<const IColorLightningCellObject*, IPvpEventNotificationCellObject*> shownPoints;
    int baseScore = 1; // for each chip
};

class EventNotificationBoardComponentFeature
    : public BoardComponentFeature<EventNotificationBoardComponentFeature, IEventNotificationBoardComponent> {
public:
    static constexpr std::string_view Guid = "56880835-2864-4CE9-A46C-07049ECC8D6E";
};

/// Lets the IEventNotificationBoardComponent count pieces whose record equals `EventObjectData`.
class RegisterEventNotificationObjectCommand : public Command<RegisterEventNotificationObjectCommand> {
public:
    static constexpr std::string_view FeatureName = "EventNotification", Guid = "B8680914-0C97-4471-8803-A5E919698082",
                                      FeatureGuid = "ED11D268-0604-4932-8FF9-63330E6AA7BD";
    std::shared_ptr<ICellObjectData> EventObjectData;
    EventNotificationType Type;

    explicit RegisterEventNotificationObjectCommand(EventNotificationType type = EventNotificationType::None,
                                                    std::shared_ptr<ICellObjectData> data = nullptr)
        : EventObjectData(std::move(data)), Type(type) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(EventObjectData, Type); }
    void Execute(Game& game) const;
};

} // namespace Puzzle::Match3
