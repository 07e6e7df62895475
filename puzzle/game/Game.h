#pragma once

#include "base/Function.h"
#include "base/Signal.h"
#include "puzzle/collections/SharedDataRepository.h"
#include "puzzle/diagnostics/Profiler.h"
#include "puzzle/events/EventBus.h"
#include "puzzle/events/EventStream.h"
#include "puzzle/game/Arena.h"
#include "puzzle/game/ComponentList.h"
#include "puzzle/game/EntityFactory.h"
#include "puzzle/game/TypeLookupCache.h"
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

/// Options of a game.
struct GameOptions {
    bool IsEditorMode = false;
    bool IsCheatMode = false;
    IProfilerAdapter* Profiler = nullptr;

    /// Negative: the level decides.
    int RandomSeed = -1;
};

/// One running level. It advances only by `Tick`, and players change it only by commands: the same level, seed,
/// commands and lengths of ticks always give the same game. A const Game only allows reading and subscribing.
class Game {
public:
    enum class GameState : std::int32_t { Constructed = 0, Stated = 1, Paused = 2, Finished = 3 };

    /// Raised when the game is stopped.
    mutable Base::Signal<> Destroyed;

    Game(std::shared_ptr<const GameRules> rules, std::shared_ptr<const LevelData> level, GameOptions options = {});
    ~Game();
    Game(const Game&) = delete;

    void Start() { state = GameState::Stated; }
    void Pause() { state = GameState::Paused; }
    void Stop();
    GameState State() const { return state; }

    /// Advances the game. Does nothing before Start(), while the game is paused, and after Stop().
    void Tick(DeltaTime dTime);

    /// Queues a command for the next tick. Throws if nothing in the rules can execute it.
    void Action(std::shared_ptr<const ICommand> command);

    /// Queues a function. The queue runs four times in each tick: after the commands, twice between the cells and the
    /// board components, and after the board components. Functions that are queued meanwhile wait for the next run.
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

    /// Returns the object with this id, or null if it is released or no T.
    template <class T>
    T* FindObject(ObjectId id) const {
        return dynamic_cast<T*>(Find(id));
    }

    /// Seed of the game's random numbers.
    int RandomSeed() const { return randomSeed; }

    /// Seed settings of the level, which SaveData() writes if it keeps the original seed.
    std::vector<std::int32_t> Seeds;
    int SeedIndex;
    bool IsSeedRandom;

    const std::shared_ptr<const LevelData>& OriginData() const { return level; }

    /// Returns the level as it began or, with `keepCurrentState`, as it is now. Without `keepOriginalSeed`, the result
    /// has only the seed of this game, so a new game from it gets the same random numbers.
    std::shared_ptr<LevelData> SaveData(bool keepOriginalSeed, bool keepCurrentState) const;

    /// Lets every feature report problems of the level.
    void Validate(ProblemList& reporter) const;

    /// Returns a hash of the state that decides how the game goes on. Two runs are the same as long as their hashes are
    /// equal.
    std::uint64_t StateHash() const;

    /// Creates an object that lives as long as the game.
    template <class T, class... Args>
    T* Make(Args&&... args) {
        T* object = arena.Make<T>(std::forward<Args>(args)...);
        if constexpr (std::derived_from<T, IEntity>)
            static_cast<IEntity*>(object)->Made(Base::TypeKey::Of<T>(), Hooks::Of<T, typename T::Contract>());
        return object;
    }

    /// Only for entities. ReserveObjectId() returns a new id. SetObject() assigns an object to its id; null = the
    /// object was released. Shapes() and ParameterCacheOf() are caches that all entities of the game share.
    ObjectId ReserveObjectId();
    void SetObject(ObjectId id, IObject* object) { objects[static_cast<std::size_t>(id.Id)] = object; }
    ComponentShape& Shapes() { return shapes; }
    const TypeLookupCache& ParameterCacheOf(const Feature& feature);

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

    std::vector<IObject*> objects{nullptr}; // by id; null: not created yet, or released
    ComponentShape shapes;
    std::unordered_map<const Feature*, TypeLookupCache> parameterCaches;
    EntityFactory factory;
    Arena arena; // destroyed before the members above, which its objects refer to
    std::unique_ptr<Puzzle::Board> board;
};

} // namespace Puzzle
