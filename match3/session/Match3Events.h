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

/// What a level tells its host. The host may keep the events; they refer to nobody.
namespace Puzzle::Match3 {

// --- families, which a host can ask for as a whole

class IPlayFinishedEvent : public IMatch3Event {}; // a try at a level has begun or ended
class IUserActionEvent : public IMatch3Event {};
class ICheatEvent : public IMatch3Event {};

/// An event with values: the fields of `Values`, in their order.
template <class Family, class Values>
struct EventWith final : Family, Values {
    template <class... Args>
    explicit EventWith(Args&&... args) : Values{std::forward<Args>(args)...} {}
};

// --- the level

struct StartLevelValues {
    int RandomSeed, TurnsAtStart; // -1: without a limit
    LevelType Type = LevelType::Common;
    int Difficulty = 0; // of the level
};
using StartLevelEvent = EventWith<IPlayFinishedEvent, StartLevelValues>;

/// Once a level; a pause comes before the end.
struct FinishLevelValues {
    int RandomSeed, LevelResult, ReshuffleCount, TurnsLeft, TurnsPurchased;
    std::string ReasonExit;                                      // "menu", "pause" or "game"
    Base::OrderedMap<std::string, std::pair<int, int>> Targets;  // progress and initial value by name
    std::shared_ptr<const Replays::ReplayData> Replay = nullptr; // for hosts that collect them; levels send none
};
using FinishLevelEvent = EventWith<IPlayFinishedEvent, FinishLevelValues>;

class LevelWinEvent final : public IPlayFinishedEvent {};
class LevelLoseEvent final : public IPlayFinishedEvent {};
class LevelRestartEvent final : public IPlayFinishedEvent {};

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

// --- the player

struct MoveSpentValues {
    int MovesLeft;
};
using MoveSpentEvent = EventWith<IUserActionEvent, MoveSpentValues>;
class SwipeInputEvent final : public IUserActionEvent {};
class TapInputEvent final : public IUserActionEvent {};
class BoosterUsedEvent final : public IUserActionEvent {};
/// One that a guide has lent: nothing is paid for it.
struct InfinityBoosterApplyValues {
    InGameBoosterType BoosterType;
};
using InfinityBoosterApplyEvent = EventWith<IUserActionEvent, InfinityBoosterApplyValues>;

/// A switch of the settings was turned.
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

// --- pieces that running events count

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
class CellObjectVantorre final : public IMatch3Event {};

// --- the guide through the first levels

class StartGuideEvent final : public IMatch3Event {};
class ActivateGuideEvent final : public IMatch3Event {};
class ActivateGuideStepEvent final : public IMatch3Event {};
class FinishedGuideStepEvent final : public IMatch3Event {};
class FinishedGuideEvent final : public IMatch3Event {};

// --- for developers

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
