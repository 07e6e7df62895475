/*
 * Leads a level from victory or defeat to its end. After a defeat, the screen can call
 * ContinuePlaying to resume the level. After a victory, the reward is predicted, and the screen
 * either continues or skips. Continuing turns the remaining moves into special pieces on random
 * chips, and the exploder sets them off for coins, if need be in several rounds. Skipping pays an
 * estimate at once. The field step ties this together: callbacks of flights and explosions may
 * arrive late and check it, so that nothing is earned twice.
 */
#include "match3/rules/finish/LevelFinishSequence.h"

#include "base/Find.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "match3/rules/composition/BonusPieces.h"
#include "match3/rules/composition/Registration.h"
#include "match3/rules/finish/ExplodeBoostersHelper.h"
#include "match3/rules/finish/SpawnInGameBoostersHelper.h"
#include "match3/rules/generators/Coins.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/ColorCounter.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/Rocket.h"
#include "match3/rules/pieces/Seeker.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/playing/UserInputLock.h"
#include "match3/rules/spawning/EmitPreset.h"
#include "match3/rules/spawning/Spawner.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/StateDigest.h"
#include "serializer/DataClasses.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Puzzle::Match3 {

using enum FinishSequenceStep;

ILevelFinishSequenceBoardComponent::ILevelFinishSequenceBoardComponent(
    const Origin& origin, const LevelFinishSequenceBoardComponentFeature& feature)
    : BoardComponent(origin), settings(feature.Settings) {}

// Defined where ExplodeBoostersHelper is a complete type, which deleting it through a unique
// pointer requires.
ILevelFinishSequenceBoardComponent::~ILevelFinishSequenceBoardComponent() = default;

void ILevelFinishSequenceBoardComponent::OnInit() {
    Board& board = *Owner();
    state = board.GetComponent<IGameStateBoardComponent>();
    stability = board.GetComponent<IStabilityBoardComponent>();
    objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    connections += state->Win.Subscribe([this](auto) {
        game.InternalInvoke([this] { OnWin(); }); // after all other subscribers of Win: what they pay counts, too
    });
    connections += state->Lose.Subscribe([this](GameStateChangeSource source) { OnLose(source); });
    connections += state->Concluded.Subscribe([this](auto) { Enter(Concluded); });
    connections += stability->BoardStabilityChanged.Subscribe([this](bool isStable) {
        if (isStable) OnRest();
    });
    // The helper shares this scheduler, so Tick drives its pauses together with the flying moves.
    exploder = std::make_unique<ExplodeBoostersHelper>(game, actions);
    connections += exploder->Finished.Subscribe([this] { OnExploded(); });
    // The exploder is started by position, so the defaults for group type, waiting and interval
    // have no effect. The returned cache also serves to estimate the reward.
    pieces = &exploder->AddBoostersGroup(
        [](const ICellObject& object) { return Base::Contains(BonusPieces(), object.TypeId()); });
    connections += pieces->Removed.Subscribe([this](ICellObject& piece) { OnPieceGone(piece); });

    using enum ColorlessRocketCellObjectDirection;
    // The two directions share the weight of the rocket, so a weight of 40 becomes 20 for
    // horizontal and 20 for vertical rockets.
    newPieces = std::make_shared<EmitChancePreset>(EmitChancePreset::EmitChances{
        std::make_shared<EmitChanceData>(settings.RocketGenerationWeight / 2,
                                         std::make_shared<ColorlessRocketCellObjectData>(Horizontal)),
        std::make_shared<EmitChanceData>(settings.RocketGenerationWeight / 2,
                                         std::make_shared<ColorlessRocketCellObjectData>(Vertical)),
        std::make_shared<EmitChanceData>(settings.BombGenerationWeight,
                                         std::make_shared<ColorlessBombCellObjectData>())});
}

// --- victory or defeat

void ILevelFinishSequenceBoardComponent::Enter(FinishSequenceStep newStep) {
    Debug::Log([&] { return "SetCurrentStep = " + Base::NameOf(newStep); });
    step = newStep;
    auto& input = *Owner()->GetComponent<IUserInputLockBoardComponent>();
    // All steps but Playing keep the input locked, and they share one lock, however many steps
    // follow each other.
    if (step == Playing)
        input.RemoveLock(*inputLock);
    else
        input.TryAddLock(inputLock);
    // Tick goes to rest while the level is being played, so a new step has to wake it.
    Wake();
}

void ILevelFinishSequenceBoardComponent::OnWin() {
    // If the board is already at rest, no change of stability may follow, so waiting for the
    // signal could take forever.
    if (stability->IsStable())
        EnterWin();
    else
        Enter(WinWaitBeforeCompletePanel);
}

void ILevelFinishSequenceBoardComponent::OnLose(GameStateChangeSource source) {
    // A defeat by reshuffle does not wait for the board. OnRest ignores this step, so the panel
    // for more moves does not follow.
    if (source == GameStateChangeSource::Reshuffle) {
        Enter(LoseWithoutContinue);
        return ShowLoseWithoutContinuePanel.Raise();
    }
    Enter(LoseWaitBeforeOutOfMovesPanel);
    // The step must be set first, because OnRest decides by it what to show.
    if (stability->IsStable()) OnRest();
}

void ILevelFinishSequenceBoardComponent::OnRest() {
    // The board also comes to rest many times in other steps, for instance between explosions.
    // Those are ignored here, so that no panel is shown twice.
    if (step == WinWaitBeforeCompletePanel) {
        EnterWin();
    } else if (step == LoseWaitBeforeOutOfMovesPanel) {
        Enter(LoseOutOfMovesPanel);
        ShowOutOfMovesPanel.Raise();
    }
}

void ILevelFinishSequenceBoardComponent::EnterWin() {
    const bool isBonusLevel = objectives->BonusLevelObjective();
    Enter(isBonusLevel ? WinBonusCompletePanel : WinCompletePanel);
    Owner()->GetComponent<ITargetsManagerBoardComponent>()->UseSpecialTargetPriority = !isBonusLevel;
    const ILevelObjective* moves = objectives->UserActionObjective();
    const bool hasPieces = std::ranges::any_of(newPieces->Chances, [](auto& chance) { return chance->Weight > 0; });
    // Stays zero on a bonus level, without a goal that counts moves, or if no piece has a weight
    // above zero. A negative progress counts as zero, too.
    movesToConvert = moves && hasPieces && !isBonusLevel ? std::max(moves->Progress(), 0) : 0;
    if (!isBonusLevel) Debug::Log([this] { return "movesToConvert=" + std::to_string(movesToConvert); });

    // From now on, spawners create nothing but chips.
    newChips = std::make_shared<EmitChancePreset>();
    const auto addChip = [&](Color color) {
        newChips->Chances.push_back(std::make_shared<EmitChanceData>(100, std::make_shared<ChipCellObjectData>(color)));
    };
    for (const ColorEnum color : settings.Colors) addChip(color);
    // Without colours in the settings, the allowed colours of the game are used. All entries weigh
    // 100, so with four different colours each has a chance of 100 in 400.
    if (settings.Colors.empty())
        for (const Color color : AllowedColors(game)) addChip(color);
    for (Cell& cell : Owner()->AllCells())
        if (auto* spawner = cell.GetFirstObject<SpawnerCellObject>()) spawner->SetEmitPreset(*newChips);

    // PredictReward builds on this reward and on movesToConvert, so both must be set before it
    // runs.
    reward = RewardSoFar();
    PredictReward();
    ShowCompletePanel.Raise();
}

// --- reward

/// Returns the reward without the remaining moves and the special pieces on the board.
RewardData ILevelFinishSequenceBoardComponent::RewardSoFar() const {
    // A bonus level pays its progress as bonus money, and neither the money nor the energy of the
    // completion reward.
    if (const ILevelObjective* bonusGoal = objectives->BonusLevelObjective())
        return {.BonusMoney = bonusGoal->Progress()};
    const auto& completion = Owner()->GetComponent<IMetaGameBoardComponent>()->CurrentLevelCompletionReward;
    return {.LevelMoney = completion.Money, .LevelEnergy = completion.Energy};
}

void ILevelFinishSequenceBoardComponent::PredictReward() {
    // A copy, because the estimate is only shown. The real bonus is booked piece by piece later,
    // or by SkipSequence with a fresh estimate.
    RewardData expected = reward;
    if (Enabled || !objectives->BonusLevelObjective()) expected.BonusMoney += CalculateBonusMoney();
    RewardPredicted.Raise(expected);
}

int ILevelFinishSequenceBoardComponent::RewardFor(std::string_view piece) const {
    // Any other type earns one coin.
    return piece == "ColorlessSeeker"   ? settings.SeekerReward
           : piece == "ColorlessRocket" ? settings.RocketReward
           : piece == "ColorlessBomb"   ? settings.BombReward
           : piece == "ColorLightning"  ? settings.LightningReward
                                        : 1;
}

/// Estimates the coins for all special pieces on the board, and for those that the remaining moves will become. A
/// random bonus of up to 20 % is added.
int ILevelFinishSequenceBoardComponent::CalculateBonusMoney() {
    // Example: rockets weigh 40 in total and earn 2, bombs weigh 60 and earn 3. The average is 260
    // / 100 = 2.6, so 5 moves are worth 13. With 7 for the board that makes 20. If the two draws
    // give 0.5 and 0.7, the factor is 1.12, and 22.4 is rounded to 22.
    int boardReward = 0, weights = 0, weightedReward = 0;
    for (const ICellObject* piece : pieces->Objects()) boardReward += RewardFor(piece->TypeId().Id);
    for (auto& chance : newPieces->Chances) {
        weights += chance->Weight;
        weightedReward += chance->Weight * RewardFor(chance->ObjectPattern->TypeId());
    }
    // Both numbers are drawn even if there is nothing to pay, so each call moves the random
    // sequence of the game on.
    double luck = game.GetRandom() % 1000 / 1000.0;
    luck += game.GetRandom() % 1000 / 1000.0;
    // Moves in flight count as well, since the player may skip before they land. Without weights,
    // the division is left out.
    const double movesReward =
        weights ? static_cast<double>(weightedReward) / weights * (movesToConvert + movesInFlight) : 0;
    return static_cast<int>(std::lrint((luck * 0.1 + 1) * (movesReward + boardReward)));
}

// --- answers of the screen

void ILevelFinishSequenceBoardComponent::ContinueSequence() {
    // Without a sequence to play, the reward stays as EnterWin left it, without the predicted
    // extra.
    if (!Enabled || objectives->BonusLevelObjective()) {
        Enter(Finished);
        return SequenceFinished.Raise();
    }
    for (ICellObject* piece : pieces->Objects())
        if (auto* seeker = dynamic_cast<IColorlessSeekerCellObject*>(piece)) seeker->SetLightingDieMode();
    ConvertMoves(WinSpawnBoosterForMoves);
}

void ILevelFinishSequenceBoardComponent::SkipSequence() {
    // A second skip would add another estimate to the reward.
    if (step == Finished) return;
    reward.BonusMoney += CalculateBonusMoney();
    Enter(Finished); // flying moves and explosions go on, but earn nothing more
    SequenceFinished.Raise();
}

void ILevelFinishSequenceBoardComponent::ContinuePlaying() {
    state->ContinuePlay();
    const ILevelObjective* moves = objectives->UserActionObjective();
    PlayContinues.Raise(moves ? moves->Progress() : 0);
    // Comes last, as it unlocks the input: the screen has heard of the new number of moves by
    // then.
    Enter(Playing);
}

// --- moves become special pieces

void ILevelFinishSequenceBoardComponent::ConvertMoves(FinishSequenceStep newStep) {
    Enter(newStep);
    chips.clear();
    for (Cell& cell : Owner()->AllCells())
        if (auto* chip = dynamic_cast<IChipCellObject*>(cell.FindTopObject())) chips.push_back(chip);
    // Without chips, the explosions may bring new ones. If there are none the second time either, the moves are paid.
    const bool wasWithoutChips = std::exchange(isWithoutChips, chips.empty());
    // The first time, SendNextMove goes straight to the explosions, and OnExploded comes back here
    // with the moves still unused. Paying them now keeps the two from calling each other without
    // end.
    if (wasWithoutChips && isWithoutChips) return SkipSequence();
    game.RandomShuffle(chips);
    SendNextMove();
}

/// Returns how long a move flies from the counter above the board to a cell. All moves have the same speed.
DeltaTime ILevelFinishSequenceBoardComponent::FlightTimeTo(const Cell& cell) const {
    constexpr int RowsAbove = 4;
    // Y grows upwards, so the top row is the nearest. On a board of height 9, row 8 is 4 rows away
    // and row 0 is 12. The cap below can give several far rows the same time.
    const int rows = RowsAbove + Owner()->Height() - 1 - cell.Position().Y;
    return DeltaTime(std::min(MoveStartMs + settings.FlightMsPerRow * rows, settings.DelayBeforeReplaceBooster));
}

void ILevelFinishSequenceBoardComponent::SendNextMove() {
    // The sends are spread over time, so listed chips may have died or left their cell. The code
    // below relies on each having an owner.
    std::erase_if(chips, [](const ICellObject* chip) { return chip->IsDead() || !chip->Owner(); });
    // While moves are in flight, the last landing starts the explosions. Starting them here as
    // well would run them twice.
    if (!movesToConvert || chips.empty()) return movesInFlight ? void() : ExplodePieces();
    const auto rowOf = [](const ICellObject* chip) { return chip->Owner()->Position().Y; };
    // Avoids the row of the previous move where possible: after row 3, chips in the rows 3, 3 and
    // 5 give row 5. If all of them lie in row 3, the first is taken.
    auto next = std::ranges::find_if(chips, [&](const ICellObject* chip) { return rowOf(chip) != lastRow; });
    if (next == chips.end()) next = chips.begin();
    // The reference to the chip is taken before the erase, which makes the iterator invalid.
    ICellObject& chip = **next;
    chips.erase(next);
    lastRow = rowOf(&chip);
    --movesToConvert;
    ++movesInFlight;
    const DeltaTime flight = FlightTimeTo(*chip.Owner());
    ReplaceObjectStarted.Raise(*chip.Owner(), movesToConvert, flight);
    actions.AddAction("Replace" + chip.Id().ToString(), flight, [this, &chip] { ReplaceChip(chip); });
    if (movesToConvert && !chips.empty())
        actions.AddAction("Next move", DeltaTime(settings.DeltaBeetweenBoosterSpawn), [this] { SendNextMove(); });
}

void ILevelFinishSequenceBoardComponent::ReplaceChip(ICellObject& chip) {
    // Counted down even if the chip has lost its cell. That move then brings no piece, but the
    // sequence must not wait for it.
    --movesInFlight;
    if (Cell* cell = chip.Owner()) {
        // Releasing the chip first makes room for the piece, so the cell had to be read
        // beforehand.
        chip.Release();
        ICellObject* piece =
            game.Factory().Build(*RandomWithWeight(newPieces->Chances, game.GetRandom())->ObjectPattern);
        if (cell->CanAttach(*piece)) {
            cell->Attach(*piece);
            ReplaceObjectFinished.Raise(*piece);
        } else {
            piece->Release();
        }
    }
    // Moves can be left over when the chips have run out. OnExploded starts another round for
    // them.
    if (!movesInFlight && (!movesToConvert || chips.empty())) ExplodePieces();
}

/// Alternative use of the remaining moves, as boosters. Each one earns the same, whatever it hits.
void ILevelFinishSequenceBoardComponent::Follow(SpawnInGameBoostersHelper& spawner) {
    // Fixed in advance, so later draws do not change it. The remainder is lost: 47 coins for 5
    // moves give 9 each.
    const int coinsPerBooster = movesToConvert ? CalculateBonusMoney() / movesToConvert : 0;
    connections += spawner.BoosterSpawned.Subscribe(
        [this](CellPosition position, int movesLeft) { InGameBoosterSpawned.Raise(position, movesLeft); });
    connections += spawner.BoosterDestroyed.Subscribe([this, coinsPerBooster](CellPosition position) {
        // Booked before the coin is built, so the player is paid even if the cell has no room for
        // it.
        reward.BonusMoney += coinsPerBooster;
        Cell* cell = Owner()->GetCell(position);
        ICellObject* coin = game.Factory().Build(CoinCellObjectData(coinsPerBooster));
        if (!coin) return;
        if (cell && cell->CanAttach(*coin))
            cell->Attach(*coin);
        else
            coin->Release();
    });
}

// --- special pieces are set off

void ILevelFinishSequenceBoardComponent::ExplodePieces() {
    if (step == Finished) return; // the player has skipped the rest
    Enter(WinExplodeBoosterForMoves);
    Owner()->GetComponent<MatchBoardComponent>()->SetBonusLockedOnCreate(false);
    exploder->Start(/*usePositionPriority*/ true);
}

void ILevelFinishSequenceBoardComponent::OnExploded() {
    // Undoes the change made in ExplodePieces. It comes before the check, because explosions also
    // end after a skip.
    Owner()->GetComponent<MatchBoardComponent>()->SetBonusLockedOnCreate(true);
    if (step == Finished) return;
    if (movesToConvert) return ConvertMoves(WinSpawnBoosterForUnconvertedMoves);
    Enter(Finished);
    SequenceFinished.Raise();
}

void ILevelFinishSequenceBoardComponent::OnPieceGone(ICellObject& piece) {
    // Pieces that vanish in another step earn nothing. After a skip, they are already part of the
    // estimate.
    if (step != WinExplodeBoosterForMoves) return;
    const int earned = RewardFor(piece.TypeId().Id);
    reward.BonusMoney += earned;
    // The reward is complete at this point. The order only brings visible coins to the board, and
    // without a cell there are none.
    if (Cell* cell = piece.Owner()) coins.push_back({cell, earned});
}

/// Puts the earned coins into the cells of the pieces that were set off: one coin in each tick, as soon as the cell has
/// room.
void ILevelFinishSequenceBoardComponent::PlaceCoins() {
    for (CoinOrder& order : coins) {
        // A new coin is built for each attempt and released if the cell is full, so the order is
        // tried again in the next tick. An order for 3 coins takes at least 3 ticks.
        ICellObject* coin = order.Count > 0 ? game.Factory().Build(CoinCellObjectData(1)) : nullptr;
        if (!coin) {
            order.Count = 0;
        } else if (order.Cell->CanAttach(*coin)) {
            order.Cell->Attach(*coin);
            --order.Count;
        } else {
            coin->Release();
        }
    }
    std::erase_if(coins, [](const CoinOrder& order) { return order.Count < 1; });
}

void ILevelFinishSequenceBoardComponent::Tick(DeltaTime dt) {
    if (step == Playing) return Rest();
    // Runs before the coins are placed, so a piece set off in this tick can leave its first coin
    // at once.
    actions.Update(dt);
    PlaceCoins();
}

void ILevelFinishSequenceBoardComponent::AddState(StateDigest& digest) const {
    digest.Add(static_cast<int>(step));
    digest.Add(reward.BonusMoney);
    digest.Add(movesToConvert);
    digest.Add(coins.size());
}

void LevelFinishSequenceBoardComponentFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    BoardComponentFeature::Serialize(s);
    auto& f = Settings;
    // Read and then dropped, but it must keep its place in the order, or all fields after it would
    // be read wrongly.
    std::int32_t levelBaseReward = 0; // only in old files
    s.AddAny(f.RocketReward, f.BombReward, f.SeekerReward, f.LightningReward, levelBaseReward);
    s.AddAny(f.RocketGenerationWeight, f.BombGenerationWeight, f.SeekerGenerationWeight, f.LightningGenerationWeight);
    s.AddAny(f.RandomN, f.BaseScaler, f.DelayBeforeReplaceBooster, f.DeltaBeetweenBoosterSpawn, f.Colors);
    s.AddAny(f.BoosterActivateDelay, f.SpawnInterval);
}

void ILevelFinishSequenceCommand::Execute(Game& game) const {
    // On a board without this component, the command does nothing.
    if (auto* sequence = game.Board().GetComponent<ILevelFinishSequenceBoardComponent>()) Apply(*sequence);
}

void AddFinishClasses(OrderedSerializer::DataClasses& classes) {
    AddFeatures<LevelFinishSequenceBoardComponentFeature>(classes);
    classes.Add<LevelFinishSequenceEnableCommand, LevelFinishSequenceContinueSequenceCommand,
                LevelFinishSequenceSkipCommand, LevelFinishSequenceContinueLevelCommand,
                CommandFeature<ILevelFinishSequenceCommand>>();
}

} // namespace Puzzle::Match3
