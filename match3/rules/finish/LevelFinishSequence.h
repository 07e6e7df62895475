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
    Concluded,                          // the moves are used up, but the board is not at rest yet
    WinWaitBeforeCompletePanel,         // waits until the board is at rest
    WinCompletePanel,                   // waits for ContinueSequence()
    WinBonusCompletePanel,              // the same in a bonus level
    WinExplodeBoosters,                 // not used any more
    WinSpawnBoosterForMoves,            // remaining moves become special pieces
    WinSpawnBoosterForUnconvertedMoves, // the same again, if there were too few chips
    WinExplodeBoosterForMoves,          // the special pieces are set off
    WinWaitBeforeFinish,                // not used any more
    LoseWaitBeforeOutOfMovesPanel,
    LoseOutOfMovesPanel,
    LoseWithoutContinue,
    Finished,
};
ENUM_NAMES(FinishSequenceStep, Playing, Concluded, WinWaitBeforeCompletePanel, WinCompletePanel, WinBonusCompletePanel,
           WinExplodeBoosters, WinSpawnBoosterForMoves, WinSpawnBoosterForUnconvertedMoves, WinExplodeBoosterForMoves,
           WinWaitBeforeFinish, LoseWaitBeforeOutOfMovesPanel, LoseOutOfMovesPanel, LoseWithoutContinue, Finished);

class LevelFinishSequenceBoardComponentFeature;

/// Runs everything that happens on the board after a level is won or lost. After a victory, the remaining moves become
/// special pieces, which are set off and earn coins.
class ILevelFinishSequenceBoardComponent : public BoardComponent<LevelFinishSequenceBoardComponentData> {
public:
    // Raised when the screen has to show a panel, or when all is over. The screen answers with the commands below.
    mutable Base::Signal<> ShowCompletePanel, ShowOutOfMovesPanel, ShowLoseWithoutContinuePanel, SequenceFinished;
    mutable Base::Signal<const RewardData&> RewardPredicted; // estimated reward
    mutable Base::Signal<> CoinCollectionSwitch;             // the goals' panel now shows coins
    mutable Base::Signal<int /*moves*/> PlayContinues;

    /// Raised when a move begins to fly to a chip. After the given time, a special piece replaces the chip.
    mutable Base::Signal<const Cell&, int /*moves that are left then*/, DeltaTime> ReplaceObjectStarted;
    /// Part of the time given by ReplaceObjectStarted in which the move still stays at the counter.
    static constexpr int MoveStartMs = 50;
    mutable Base::Signal<const ICellObject&> ReplaceObjectFinished;
    /// Raised when a move becomes a booster that will start at this cell.
    mutable Base::Signal<CellPosition, int /*moves that are left then*/> InGameBoosterSpawned;

    ILevelFinishSequenceBoardComponent(const Origin& origin, const LevelFinishSequenceBoardComponentFeature& feature);

    ~ILevelFinishSequenceBoardComponent() override;

    /// Whether the remaining moves become special pieces after a victory.
    bool Enabled = false;

    FinishSequenceStep Step() const { return step; }
    bool IsActive() const { return step != FinishSequenceStep::Playing; }
    const RewardData& CalculatedRewardData() const { return reward; }

    /// Called by the commands below, which explain them.
    void ContinueSequence();
    void SkipSequence();
    void ContinuePlaying();
    /// Makes boosters of `spawner` known to the screen, and gives the player coins for each one that has crossed the
    /// board.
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
    RewardData RewardSoFar() const;
    void PredictReward();
    int RewardFor(std::string_view piece) const;
    int CalculateBonusMoney();

    void ConvertMoves(FinishSequenceStep newStep);
    void SendNextMove();
    DeltaTime FlightTimeTo(const Cell& cell) const;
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
    CellObjectCache* pieces = nullptr; // special pieces that can be set off
    std::shared_ptr<EmitChancePreset> newPieces, newChips;

    FinishSequenceStep step = FinishSequenceStep::Playing;
    RewardData reward;
    int movesToConvert = 0, movesInFlight = 0, lastRow = -1;
    bool isWithoutChips = false;     // at the last call of ConvertMoves()
    std::vector<ICellObject*> chips; // to which moves can still fly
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

/// Base of the commands with which the screen answers.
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

/// Goes on after the panel that says that the level is won.
class LevelFinishSequenceContinueSequenceCommand
    : public OrderedSerializer::DataClass<LevelFinishSequenceContinueSequenceCommand, ILevelFinishSequenceCommand> {
public:
    static constexpr std::string_view Guid = "24C8EABD-B305-4E09-BE4B-FD9D6ABF19AA";
    void Apply(ILevelFinishSequenceBoardComponent& sequence) const override { sequence.ContinueSequence(); }
};

/// Skips the rest of the sequence, at the player's wish.
class LevelFinishSequenceSkipCommand
    : public OrderedSerializer::DataClass<LevelFinishSequenceSkipCommand, ILevelFinishSequenceCommand> {
public:
    static constexpr std::string_view Guid = "4C6A600D-EA5E-4558-992C-ACC4EACA6F72";
    void Apply(ILevelFinishSequenceBoardComponent& sequence) const override { sequence.SkipSequence(); }
};

/// Continues the level, after the player has got more moves.
class LevelFinishSequenceContinueLevelCommand
    : public OrderedSerializer::DataClass<LevelFinishSequenceContinueLevelCommand, ILevelFinishSequenceCommand> {
public:
    static constexpr std::string_view Guid = "02AA0BB5-897B-4D7D-AF59-B87C9BD002F4";
    void Apply(ILevelFinishSequenceBoardComponent& sequence) const override { sequence.ContinuePlaying(); }
};

} // namespace Puzzle::Match3
