#pragma once

#include "puzzle/game/Features.h"

#include <memory>
#include <unordered_map>
#include <vector>

/// Events outside the level count pieces of the board. Where they gain something, views show it.
namespace Puzzle::Match3 {

class IColorLightningCellObject;

/// Marks for one tick where an event has gained something.
template <class TData>
class Notification : public CellObject<TData> {
public:
    explicit Notification(const Origin& origin) : CellObject<TData>(origin, /*priority, under all pieces*/ -2) {}
    void OnTick(DeltaTime) override { this->Die(); }
};

/// Puts one there. Null when the cell has no place for it.
ICellObject* PlaceNotification(Cell& cell, const ICellObjectData& notification);

class EventNotificationCellObjectData : public CellObjectData<EventNotificationCellObjectData> {
public:
    static constexpr std::string_view Name = "EventNotification", Guid = "42EE0874-5521-4BBA-8E42-B5BF4DD1F0B9";
    std::shared_ptr<const ICellObjectData> EventObjectData; // of one of the pieces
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

/// Counts the points of a lightning for as long as it strikes chips. Points that come all at once it only marks.
class IPvpEventNotificationCellObject : public Notification<PvpEventNotificationCellObjectData> {
public:
    mutable Base::Signal<> CountUpdated;

    using Notification::Notification;

    void AddPoints(int points);
    void OnTick(DeltaTime) override { Data().IsDoubleLighting ? Die() : Rest(); }
};

class PvpEventNotificationCellObjectFeature
    : public CellObjectFeature<PvpEventNotificationCellObjectFeature, IPvpEventNotificationCellObject> {
public:
    static constexpr std::string_view Guid = "03A373DB-947A-4B3A-B48F-EEBB2D693B62";
};

/// What counts for an event.
enum class EventNotificationType : std::int32_t {
    None = 0,
    Destroyed = 1, // pieces that are destroyed
    Created = 2,   // pieces that come to the board
    Pvp = 3,       // chips that such a lightning strikes
};

class EventNotificationBoardComponentData : public BoardComponentData<EventNotificationBoardComponentData> {
public:
    static constexpr std::string_view Name = "EventNotification", Guid = "3DC96DF1-E9D0-4988-83BE-B2EF01DF1D9E";
};

/// Counts for the events outside the level, and marks where something was gained: once for all pieces of a match.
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

    // The duel
    void Watch(const ICellObject& object);
    IPvpEventNotificationCellObject* ShowPoints(const Cell* cell, int points, bool isDoubleLighting);

    Patterns destroyed, created, lightnings;
    std::vector<std::vector<CellPosition>> matches; // since the last gain
    std::vector<Gain> gains;                        // of this tick
    std::unordered_map<const IColorLightningCellObject*, IPvpEventNotificationCellObject*> points; // they have earned
    int baseScore = 1;                                                                             // for each chip
};

class EventNotificationBoardComponentFeature
    : public BoardComponentFeature<EventNotificationBoardComponentFeature, IEventNotificationBoardComponent> {
public:
    static constexpr std::string_view Guid = "56880835-2864-4CE9-A46C-07049ECC8D6E";
};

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
