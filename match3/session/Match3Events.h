#pragma once

#include "base/OrderedMap.h"
#include "base/Text.h"
#include "match3/rules/boosters/BoosterTypes.h"
#include "match3/rules/objectives/LevelType.h"
#include "match3/session/MetaGame.h"
#include "puzzle/data/CellObjectGroupData.h"

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Replays {
class ReplayData;
}

// Events that a running level sends to IMetaGame::Notify(). They hold no references, so the host may keep them.
namespace Puzzle::Match3 {

// --- base classes of events that hosts handle alike

class IPlayFinishedEvent : public IMatch3Event {}; // a try at a level has begun or ended
class IUserActionEvent : public IMatch3Event {};
class ICheatEvent : public IMatch3Event {};

/// Event with data: `Values` declares its fields, which the constructor takes in the same order.
template <class Family, class Values>
struct EventWith final : Family, Values {
    template <class... Args>
    explicit EventWith(Args&&... args) : Values{std::forward<Args>(args)...} {}
};

// --- the level

struct StartLevelValues {
    int RandomSeed, TurnsAtStart; // TurnsAtStart: -1 = no limit
    LevelType Type = LevelType::Common;
    int Difficulty = 0; // DifficultyType
};
using StartLevelEvent = EventWith<IPlayFinishedEvent, StartLevelValues>;

/// Sent once when a level ends, and besides with ReasonExit "pause" whenever the application goes to the background.
struct FinishLevelValues {
    int RandomSeed;
    int LevelResult; // 1 = won, 0 = lost, -1 = not decided yet
    int ReshuffleCount;
    int TurnsLeft; // -1 = no limit
    int TurnsPurchased;
    std::string ReasonExit;                                      // "menu" (player left), "pause" or "game"
    Base::OrderedMap<std::string, std::pair<int, int>> Targets;  // goal name -> (progress, initial value)
    std::shared_ptr<const Replays::ReplayData> Replay = nullptr; // recording of the level; levels themselves send null
};
using FinishLevelEvent = EventWith<IPlayFinishedEvent, FinishLevelValues>;

class LevelWinEvent final : public IPlayFinishedEvent {};
class LevelLoseEvent final : public IPlayFinishedEvent {};
class LevelRestartEvent final : public IPlayFinishedEvent {};

/// Two events have this data. EventWith would give both the same type, so they are classes of their own.
struct MovesValue {
    int Moves;
};
class OutOfMovesShowEvent final : public IMatch3Event, public MovesValue {
public:
    explicit OutOfMovesShowEvent(int moves = 0) : MovesValue{moves} {}
};
class PlayContinuesEvent final : public IMatch3Event, public MovesValue {
public:
    explicit PlayContinuesEvent(int moves) : MovesValue{moves} {}
};

class EndPreGameActivity final : public IMatch3Event {};

// --- actions of the player

struct MoveSpentValues {
    int MovesLeft;
};
using MoveSpentEvent = EventWith<IUserActionEvent, MoveSpentValues>;
class SwipeInputEvent final : public IUserActionEvent {};
class TapInputEvent final : public IUserActionEvent {};
class BoosterUsedEvent final : public IUserActionEvent {};
/// The player has used a booster that the tutorial lends them for free.
struct InfinityBoosterApplyValues {
    InGameBoosterType BoosterType;
};
using InfinityBoosterApplyEvent = EventWith<IUserActionEvent, InfinityBoosterApplyValues>;

/// The player has changed a switch in the settings.
class SwitchEvent : public IMatch3Event {
public:
    explicit SwitchEvent(bool isMuted) : IsMuted(isMuted) {}
    const bool IsMuted;
};
class IAudioEvent : public SwitchEvent {
    using SwitchEvent::SwitchEvent;
};
class IHapticEvent : public SwitchEvent {
    using SwitchEvent::SwitchEvent;
};
class MuteMusicEvent final : public IAudioEvent {
    using IAudioEvent::IAudioEvent;
};
class MuteSFXEvent final : public IAudioEvent {
    using IAudioEvent::IAudioEvent;
};
class MuteHapticEvent final : public IHapticEvent {
    using IHapticEvent::IHapticEvent;
};

// --- goals

struct LevelObjectivesUpdatedValues {
    int ObjectivesIndex, InitialValue, CurrentValue;

    std::string ToString() const {
        return Base::Format("LevelObjectivesUpdatedEvent index={0}, value={1}/{2}", ObjectivesIndex, CurrentValue,
                            InitialValue);
    }
};
using LevelObjectivesUpdatedEvent = EventWith<IMatch3Event, LevelObjectivesUpdatedValues>;

enum class GoalProgressType { LevelStart, HalfTurns, LevelLose };
ENUM_NAMES(GoalProgressType, LevelStart, HalfTurns, LevelLose);
struct GoalProgressData {
    std::string Feature;
    int Value;
};
struct GoalProgressValues {
    GoalProgressType Type;
    std::vector<GoalProgressData> Goals;
    bool UseSimplifyFactor;
};
using GoalProgressEvent = EventWith<IMatch3Event, GoalProgressValues>;

// --- pieces that events of the game count

class CellObjectEvent : public IMatch3Event {
public:
    explicit CellObjectEvent(std::shared_ptr<const IEntityData> data) : Data(std::move(data)) {}
    const std::shared_ptr<const IEntityData> Data;

    bool IsEqualsData(const ICellObjectData& cellObjectData) const { return cellObjectData.Equals(Data.get()); }
    bool ContainInGroup(const CellObjectGroupData& groupData) const { return Data && groupData.Contains(*Data); }
    std::string ToString() const { return Data ? std::string(Data->TypeId()) : ""; }
};
class CellObjectCreatedEvent final : public CellObjectEvent {
    using CellObjectEvent::CellObjectEvent;
};
class CellObjectDestroyedEvent final : public CellObjectEvent {
    using CellObjectEvent::CellObjectEvent;
};
class CellObjectEventAffectedEvent final : public CellObjectEvent {
    using CellObjectEvent::CellObjectEvent;
};
struct ScoreValues {
    int CountScore;
};
using CellObjectPvpEvent = EventWith<IMatch3Event, ScoreValues>;
class CellObjectVantorre final : public IMatch3Event {}; // the player has collected a ticket for an event

// --- tutorial in a level

class StartGuideEvent final : public IMatch3Event {};
class ActivateGuideEvent final : public IMatch3Event {};
class ActivateGuideStepEvent final : public IMatch3Event {};
class FinishedGuideStepEvent final : public IMatch3Event {};
class FinishedGuideEvent final : public IMatch3Event {};

// --- cheats

struct BoosterCheatValues {
    ValueChangeType ChangeType;
    InGameBoosterType BoosterType;
    int Value;
};
using BoosterCheatEvent = EventWith<ICheatEvent, BoosterCheatValues>;
struct CheatMoneyValues {
    int Amount;
};
using CheatMoneyEvent = EventWith<ICheatEvent, CheatMoneyValues>;
class ChangeBackgroundCheat final : public ICheatEvent {};

} // namespace Puzzle::Match3
