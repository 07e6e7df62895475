#pragma once

#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/elements/GameCache.h"
#include "match3/rules/finish/RewardData.h"
#include "puzzle/events/ActionScheduler.h"
#include "puzzle/game/Features.h"
#include "puzzle/locks/LockStack.h"

namespace Puzzle::Match3 {

class EmitChancePreset;
class ExplodeBoostersHelper;
class IGameStateBoardComponent;
class ILevelObjectivesBoardComponent;
class IStabilityBoardComponent;
class SpawnInGameBoostersHelper;
enum class GameStateChangeSource : std::int32_t;

class LevelFinishSequenceBoardComponentData : public BoardComponentData<LevelFinishSequenceBoardComponentData> {
public:
    static constexpr std::string_view Name = "LevelFinishSequence", Guid = "549270B4-67A6-43DB-9DDC-E673789DAA8F";
};

enum class FinishSequenceStep : std::int32_t {
    Playing,
    Concluded,                          // the moves are used up, but the board still moves
    WinWaitBeforeCompletePanel,         // for the board to come to rest
    WinCompletePanel,                   // until the screen lets it go on
    WinBonusCompletePanel,              // the same in a level that counts what the player gets
    WinExplodeBoosters,                 // of old games
    WinSpawnBoosterForMoves,            // moves that are left become special pieces
    WinSpawnBoosterForUnconvertedMoves, // the same once more: there were too few chips
    WinExplodeBoosterForMoves,          // and those go off
    WinWaitBeforeFinish,                // of old games
    LoseWaitBeforeOutOfMovesPanel,
    LoseOutOfMovesPanel,
    LoseWithoutContinue,
    Finished,
};
ENUM_NAMES(FinishSequenceStep, Playing, Concluded, WinWaitBeforeCompletePanel, WinCompletePanel, WinBonusCompletePanel,
           WinExplodeBoosters, WinSpawnBoosterForMoves, WinSpawnBoosterForUnconvertedMoves, WinExplodeBoosterForMoves,
           WinWaitBeforeFinish, LoseWaitBeforeOutOfMovesPanel, LoseOutOfMovesPanel, LoseWithoutContinue, Finished);

class LevelFinishSequenceBoardComponentFeature;

/// All that happens on the board from the moment when a level is decided. After a victory, the moves that are left
/// become special pieces, which go off and earn coins.
class ILevelFinishSequenceBoardComponent : public BoardComponent<LevelFinishSequenceBoardComponentData> {
public:
    // What the screen shows then. It answers with the commands below.
    mutable Base::Signal<> ShowCompletePanel, ShowOutOfMovesPanel, ShowLoseWithoutContinuePanel, SequenceFinished;
    mutable Base::Signal<const RewardData&> RewardPredicted; // what the player can expect
    mutable Base::Signal<> CoinCollectionSwitch;             // from now on coins are counted instead of goals
    mutable Base::Signal<int /*moves*/> PlayContinues;

    /// A move flies to a chip, and a special piece will be there when it arrives.
    mutable Base::Signal<const Cell&, int /*moves that are left then*/, DeltaTime> ReplaceObjectStarted;
    mutable Base::Signal<const ICellObject&> ReplaceObjectFinished;
    /// A move becomes a booster there.
    mutable Base::Signal<CellPosition, int /*moves that are left then*/> InGameBoosterSpawned;

    ILevelFinishSequenceBoardComponent(const Origin& origin, const LevelFinishSequenceBoardComponentFeature& feature);

    ~ILevelFinishSequenceBoardComponent() override;

    /// Whether moves that are left become special pieces.
    bool Enabled = false;

    FinishSequenceStep Step() const { return step; }
    bool IsActive() const { return step != FinishSequenceStep::Playing; }
    const RewardData& CalculatedRewardData() const { return reward; }

    void ContinueSequence();
    void SkipSequence();
    void ContinuePlaying();
    /// Tells the screen of its boosters, and pays the player's share for each one that has crossed the board.
    void Follow(SpawnInGameBoostersHelper& spawner);
    void ForceCoinCollection() const { CoinCollectionSwitch.Raise(); }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    struct CoinOrder {
        Puzzle::Cell* Cell;
        int Count;
    };

    void Enter(FinishSequenceStep newStep);
    void OnWin();
    void OnLose(GameStateChangeSource source);
    void OnRest();
    void EnterWin();
    void PredictReward();
    int RewardFor(std::string_view piece) const;
    int CalculateBonusMoney();

    void ConvertMoves(FinishSequenceStep newStep);
    void SendNextMove();
    DeltaTime FlightTo(const Cell& cell) const;
    void ReplaceChip(ICellObject& chip);
    void ExplodePieces();
    void OnExploded();
    void OnPieceGone(ICellObject& piece);
    void PlaceCoins();

    const LevelFinishSequenceSettings& settings;
    IGameStateBoardComponent* state = nullptr;
    const IStabilityBoardComponent* stability = nullptr;
    const ILevelObjectivesBoardComponent* objectives = nullptr;
    std::unique_ptr<ExplodeBoostersHelper> exploder;
    CellObjectCache* pieces = nullptr; // that can go off
    std::shared_ptr<EmitChancePreset> newPieces, newChips;

    FinishSequenceStep step = FinishSequenceStep::Playing;
    RewardData reward;
    int movesToConvert = 0, movesInFlight = 0, lastRow = -1;
    bool isWithoutChips = false;     // when moves were last to be converted
    std::vector<ICellObject*> chips; // that moves may fly to
    std::vector<CoinOrder> coins;
    ActionScheduler actions;
    const std::shared_ptr<ReleasableLock> inputLock = std::make_shared<ReleasableLock>();
};

class LevelFinishSequenceBoardComponentFeature
    : public BoardComponentFeature<LevelFinishSequenceBoardComponentFeature, ILevelFinishSequenceBoardComponent> {
public:
    static constexpr std::string_view Guid = "3AE59343-E19F-4F60-841A-CB8E358FBEA3";
    LevelFinishSequenceSettings Settings;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// What the screen around the board answers.
class ILevelFinishSequenceCommand : public ICommand {
public:
    static constexpr std::string_view FeatureName = "LevelFinishSequence",
                                      FeatureGuid = "B3F7FEFB-793B-49B8-8D5C-71898B74F4A3";
    std::string_view Name() const override { return FeatureName; }
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
    virtual void Apply(ILevelFinishSequenceBoardComponent& sequence) const = 0;
    void Execute(Game& game) const;
};

class LevelFinishSequenceEnableCommand
    : public OrderedSerializer::DataClass<LevelFinishSequenceEnableCommand, ILevelFinishSequenceCommand> {
public:
    static constexpr std::string_view Guid = "DBE73868-001F-4A92-B9CD-08477CCD8BAC";
    bool Enabled;

    explicit LevelFinishSequenceEnableCommand(bool enabled = false) : Enabled(enabled) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.Add(Enabled); }
    void Apply(ILevelFinishSequenceBoardComponent& sequence) const override { sequence.Enabled = Enabled; }
};

/// The player has seen that the level is won.
class LevelFinishSequenceContinueSequenceCommand
    : public OrderedSerializer::DataClass<LevelFinishSequenceContinueSequenceCommand, ILevelFinishSequenceCommand> {
public:
    static constexpr std::string_view Guid = "24C8EABD-B305-4E09-BE4B-FD9D6ABF19AA";
    void Apply(ILevelFinishSequenceBoardComponent& sequence) const override { sequence.ContinueSequence(); }
};

/// The player does not want to see the rest.
class LevelFinishSequenceSkipCommand
    : public OrderedSerializer::DataClass<LevelFinishSequenceSkipCommand, ILevelFinishSequenceCommand> {
public:
    static constexpr std::string_view Guid = "4C6A600D-EA5E-4558-992C-ACC4EACA6F72";
    void Apply(ILevelFinishSequenceBoardComponent& sequence) const override { sequence.SkipSequence(); }
};

/// The player has bought more moves.
class LevelFinishSequenceContinueLevelCommand
    : public OrderedSerializer::DataClass<LevelFinishSequenceContinueLevelCommand, ILevelFinishSequenceCommand> {
public:
    static constexpr std::string_view Guid = "02AA0BB5-897B-4D7D-AF59-B87C9BD002F4";
    void Apply(ILevelFinishSequenceBoardComponent& sequence) const override { sequence.ContinuePlaying(); }
};

} // namespace Puzzle::Match3
