#pragma once

#include "base/Function.h"
#include "base/Signal.h"
#include "puzzle/collections/SharedDataRepository.h"
#include "puzzle/diagnostics/Profiler.h"
#include "puzzle/events/EventBus.h"
#include "puzzle/events/EventStream.h"
#include "puzzle/game/AnswerTable.h"
#include "puzzle/game/Arena.h"
#include "puzzle/game/ComponentList.h"
#include "puzzle/game/EntityFactory.h"
#include "puzzle/values/EntropySource.h"
#include "puzzle/values/Time.h"

#include <concepts>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

namespace Puzzle {

class Board;
class GameRules;
class LevelData;

/// How a game differs from an ordinary one.
struct GameOptions {
    bool IsEditorMode = false;
    bool IsCheatMode = false;
    IProfilerAdapter* Profiler = nullptr;

    /// Below 0 the level chooses.
    int RandomSeed = -1;
};

/// One running level. It moves only by `Tick`, and players change it only by commands: the same level, seed, commands
/// and steps give the same game. Whoever sees it as const may look and subscribe, no more.
class Game {
public:
    enum class GameState : std::int32_t { Constructed = 0, Stated = 1, Paused = 2, Finished = 3 };

    /// Raised when the game stops.
    mutable Base::Signal<> Destroyed;

    Game(std::shared_ptr<const GameRules> rules, std::shared_ptr<const LevelData> level, GameOptions options = {});
    ~Game();
    Game(const Game&) = delete;

    void Start() { state = GameState::Stated; }
    void Pause() { state = GameState::Paused; }
    void Stop();
    GameState State() const { return state; }

    /// Moves a started game on.
    void Tick(DeltaTime dTime);

    /// Queues a command for the next tick.
    void Action(std::shared_ptr<const ICommand> command);

    /// Queues work that is to be done a little later in this tick.
    void InternalInvoke(std::function<void()> action) { internalActions.Put(std::move(action)); }

    Time CurrentTime() const { return currentTime; }
    bool IsEditorMode() const { return options.IsEditorMode; }
    bool IsCheatMode() const { return options.IsCheatMode; }

    Puzzle::Board& Board() { return *board; }
    const Puzzle::Board& Board() const { return *board; }
    Puzzle::EventBus& EventBus() { return eventBus; }
    const Puzzle::EventBus& EventBus() const { return eventBus; }
    EntityFactory& Factory() { return factory; }
    const GameRules& Rules() const { return *rules; }
    Puzzle::SharedDataRepository& SharedDataRepository() { return sharedData; }
    const Puzzle::Profiler& Profiler() const { return profiler; }

    Puzzle::EntropySource& EntropySource() { return entropy; }
    int GetRandom() { return entropy.GetRandom(); }
    int GetRandom(int minValue, int maxValue) { return entropy.GetRandom(minValue, maxValue); }
    template <class List>
    void RandomShuffle(List& inOutList) {
        entropy.RandomShuffle(inOutList);
    }

    /// The living object of that number, if it is a T.
    template <class T>
    T* FindObject(ObjectId id) const {
        return dynamic_cast<T*>(Find(id));
    }

    /// The seed with which the random numbers began.
    int RandomSeed() const { return randomSeed; }

    /// What a save says of seeds when it keeps those of the level.
    std::vector<std::int32_t> Seeds;
    int SeedIndex;
    bool IsSeedRandom;

    const std::shared_ptr<const LevelData>& OriginData() const { return level; }

    /// The level as it began, or as it is now. Without the original seeds, a game from it has the same random numbers
    /// as this one had.
    std::shared_ptr<LevelData> SaveData(bool keepOriginalSeed, bool keepCurrentState) const;

    /// Lets every feature report what is wrong with the level.
    void Validate(ProblemList& reporter) const;

    /// A digest of all that the game would go on from. Two runs are the same as long as their digests are.
    std::uint64_t StateHash() const;

    /// Makes something that lives as long as the game.
    template <class T, class... Args>
    T* Make(Args&&... args) {
        T* object = arena.Make<T>(std::forward<Args>(args)...);
        if constexpr (std::derived_from<T, IEntity>)
            static_cast<IEntity*>(object)->Made(Base::TypeKey::Of<T>(), Hooks::Of<T, typename T::Contract>());
        return object;
    }

    /// For the entities of the game: their numbers, and look-ups that they share. A number is never given twice.
    ObjectId AddObject();
    void SetObject(ObjectId id, IObject* object) { objects[static_cast<std::size_t>(id.Id)] = object; }
    ComponentShape& Shapes() { return shapes; }
    const AnswerTable& ParametersOf(const Feature& feature);

private:
    struct ActionInfo {
        const ICommandProcessor* CommandProcessor;
        std::shared_ptr<const ICommand> Command;
    };

    friend Puzzle::Board;

    IObject* Find(ObjectId id) const;
    void RunCommands();
    void RunInternalActions() { internalActions.Process(); }

    const std::shared_ptr<const GameRules> rules;
    const std::shared_ptr<const LevelData> level;
    const GameOptions options;
    const Puzzle::Profiler profiler;

    GameState state = GameState::Constructed;
    Time currentTime;
    int randomSeed;
    Puzzle::EntropySource entropy;
    std::vector<ActionInfo> externalActions;
    ActionStream internalActions;
    Puzzle::EventBus eventBus;
    Puzzle::SharedDataRepository sharedData;

    std::vector<IObject*> objects{nullptr}; // by id; null: not made yet, or released
    ComponentShape shapes;
    std::unordered_map<const Feature*, AnswerTable> parameters;
    EntityFactory factory;
    Arena arena; // goes before all that its objects refer to
    std::unique_ptr<Puzzle::Board> board;
};

} // namespace Puzzle
