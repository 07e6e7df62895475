/*
 * Runs a game from its level to Stop(). The constructor picks the seed and builds the board.
 * Action() then checks and queues commands, and Tick() advances the clock, executes the queue, and
 * drives the board and the events. Objects are kept in a list indexed by their id, which the
 * factory fills.
 */
#include "puzzle/game/Game.h"

#include "puzzle/board/Board.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/diagnostics/Guard.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/game/GameRules.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Puzzle {

namespace {

const GameData& GameDataOf(const LevelData* level) {
    if (!level || !level->GameData || !level->GameData->BoardData)
        throw std::invalid_argument("A level without a board");
    return *level->GameData;
}

// A custom seed of 0 or more wins; a negative one means none. With the seeds {5, 8, 13}, SeedIndex
// 1 gives 8, while 3 or -1 is out of range and gives a random entry. GenerateSeed or an empty list
// bypasses the list.
int ChooseSeed(const GameData& data, int customSeed) {
    if (customSeed >= 0) return customSeed;
    const auto& seeds = data.SeedsList;
    const int count = static_cast<int>(seeds.size());
    EntropySource randomSource;
    if (data.GenerateSeed || seeds.empty()) return randomSource.GetRandom(0, GameData::SeedMaxValue);
    const bool isChosen = data.SeedIndex >= 0 && data.SeedIndex < count;
    return seeds[static_cast<std::size_t>(isChosen ? data.SeedIndex : randomSource.GetRandom(0, count))];
}

/// Logs the problem and throws it.
template <class Exception>
[[noreturn]] void Fail(const std::string& problem) {
    Debug::Error(problem);
    throw Exception(problem);
}

} // namespace

Game::Game(std::shared_ptr<const GameRules> gameRules, std::shared_ptr<const LevelData> levelData, GameOptions options)
    : Seeds(GameDataOf(levelData.get()).SeedsList), SeedIndex(levelData->GameData->SeedIndex),
      IsSeedRandom(levelData->GameData->GenerateSeed), rules(std::move(gameRules)), level(std::move(levelData)),
      options(options), profiler(options.Profiler), randomSeed(ChooseSeed(*level->GameData, options.RandomSeed)),
      entropy(randomSeed), factory(*this, *rules),
      board(std::make_unique<Puzzle::Board>(*this, *level->GameData->BoardData)) {
    // The order matters. If the factory initialized objects any earlier, some would get Init()
    // before others had PreInit(). From the switch on, objects that are created during an Init()
    // are ready when Build() returns.
    board->PreInit();
    factory.InitializeFromNowOn();
    board->Init();
}

Game::~Game() = default;

void Game::Stop() {
    if (std::exchange(state, GameState::Finished) != GameState::Finished) Destroyed.Raise();
}

void Game::Action(std::shared_ptr<const ICommand> command) {
    if (!command) Fail<std::invalid_argument>("command");
    const std::string_view name = command->Name();
    if (name.empty()) Fail<std::invalid_argument>("command.Name");

    // Resolved now rather than in Tick(), so that an unknown command throws to the caller. Command
    // features take precedence over board components of the same name.
    const ICommandProcessor* processor = rules->CommandFeatures.Find(name);
    if (!processor)
        if (const auto* feature = rules->BoardComponentFeatures.Find(name)) processor = feature->GetCommandProcessor();
    if (!processor) Fail<std::logic_error>("No feature handles the command " + std::string(name));
    externalActions.push_back({processor, std::move(command)});
}

void Game::Tick(DeltaTime dTime) {
    if (state != GameState::Stated) return;
    currentTime += dTime;
    if (!externalActions.empty()) {
        const ProfilerSample sample(profiler, "Commands");
        RunCommands();
    }
    RunInternalActions();
    {
        const ProfilerSample sample(profiler, "Board");
        board->Tick(dTime);
    }
    RunInternalActions();
    const ProfilerSample sample(profiler, "Events");
    eventBus.Tick();
}

// The loop walks over a list taken out of the member, so a running command can call Action()
// without invalidating the iteration.
void Game::RunCommands() {
    // A command that fails is logged and not repeated. Commands that are queued meanwhile wait for the next tick.
    for (const auto& [processor, command] : std::exchange(externalActions, {}))
        Guard([&] { processor->Process(*this, *command); });
}

ObjectId Game::ReserveObjectId() {
    objects.push_back(nullptr);
    return ObjectId{static_cast<std::int32_t>(objects.size() - 1)};
}

const TypeLookupCache& Game::ParameterCacheOf(const Feature& feature) { return parameterCaches[&feature]; }

// Gives null for the ids 0 and -1, and for released objects.
IObject* Game::Find(ObjectId id) const {
    return id.Id > 0 && static_cast<std::size_t>(id.Id) < objects.size() ? objects[static_cast<std::size_t>(id.Id)]
                                                                         : nullptr;
}

std::shared_ptr<LevelData> Game::SaveData(bool keepOriginalSeed, bool keepCurrentState) const {
    auto save = std::make_shared<LevelData>();
    save->GameData = std::make_shared<GameData>();
    GameData& data = *save->GameData;
    data.BoardData = keepCurrentState ? board->SaveData() : OrderedSerializer::CopyClass(*level->GameData->BoardData);
    data.GenerateSeed = keepOriginalSeed && IsSeedRandom;
    // Without the original seeds, the save repeats this game's seed: 42 is stored as the list {42}
    // with index 0 and GenerateSeed off, from which ChooseSeed() returns 42 unless a custom seed
    // is given.
    data.SeedsList = keepOriginalSeed ? Seeds : std::vector{randomSeed};
    data.SeedIndex = keepOriginalSeed ? SeedIndex : 0;
    return save;
}

void Game::Validate(ProblemList& reporter) const {
    for (const Feature* feature : rules->AllFeatures()) feature->Validate(*this, feature, reporter);
}

std::uint64_t Game::StateHash() const {
    StateDigest digest;
    digest.Add(currentTime.Milliseconds);
    // Draws from a copy, so that hashing does not advance the game's own random sequence.
    digest.Add(Puzzle::EntropySource(entropy).GetRandom());
    board->AddState(digest);
    return digest.Value();
}

} // namespace Puzzle
