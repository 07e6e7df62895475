#pragma once

#include "puzzle/data/BoardData.h"
#include "puzzle/features/Command.h"
#include "puzzle/game/Game.h"
#include "puzzle/game/GameRules.h"

#include <memory>

namespace Puzzle {

class EditorGame;

/// Request of a tool of the level editor. It is executed at once, not in the next tick.
class IEditorCommand : public ICommand {};

/// Base class of concrete editor commands.
template <class Self>
using EditorCommand = Command<Self, IEditorCommand>;

class IEditorCommandFeature : public Feature {
public:
    virtual void Process(EditorGame& game, const IEditorCommand& command) const = 0;

protected:
    explicit IEditorCommandFeature(std::string_view name) : Feature(FeatureType::Command, name) {}
};

/// Executes the editor commands of one class.
template <class Self, class TCommand>
class EditorCommandFeature : public OrderedSerializer::DataClass<Self, IEditorCommandFeature> {
public:
    EditorCommandFeature() : OrderedSerializer::DataClass<Self, IEditorCommandFeature>(TCommand::FeatureName) {}

    void Process(EditorGame& game, const IEditorCommand& command) const final {
        Execute(game, dynamic_cast<const TCommand&>(command));
    }

protected:
    void CheckGameState(const Game&, ProblemList&) const override {}
    virtual void Execute(EditorGame& game, const TCommand& command) const = 0;
};

/// Rules of a game, together with the tools that change levels. Only the former are stored.
class EditorRules : public OrderedSerializer::DataClass<EditorRules, GameRules> {
public:
    static constexpr std::string_view Guid = "2B0F6C1D-8E47-4D39-A5C2-61F3D9E07B84";
    FeatureSet<IEditorCommandFeature> EditorCommandFeatures;
};

/// Level that is being edited. It holds a running game, which is replaced whenever another level is set or the board
/// changes its size. NeedReloadView is raised then: views must drop the old game.
class EditorGame {
public:
    /// Destroyed is raised when the present game is stopped, but not when it is replaced.
    mutable Base::Signal<> Destroyed, NeedReloadView;

    EditorGame(std::shared_ptr<const EditorRules> rules, std::shared_ptr<const LevelData> level,
               GameOptions options = {.IsEditorMode = true});

    Puzzle::Game& Game() { return *game; }
    const Puzzle::Game& Game() const { return *game; }
    Puzzle::Board& Board() { return game->Board(); }
    /// Always 0, whatever seed the game inside has.
    static constexpr int RandomSeed() { return 0; }

    /// Executes editor commands at once, and queues others in the game.
    void Action(std::shared_ptr<const ICommand> command);

    /// Replaces the game by one of another level.
    void ResetGame(std::shared_ptr<const LevelData> level);

    /// Callback that updates positions of cells within the board's records after rows or columns have moved.
    using PositionsUpdater = std::function<void(BoardData&)>;

    /// Insert or remove a row or column. New cells are empty; removed ones are lost with their objects.
    void AddBoardRow(int lineNumber, const PositionsUpdater& updatePositions = {});
    void AddBoardColl(int lineNumber, const PositionsUpdater& updatePositions = {});
    void RemoveBoardRow(int lineNumber, const PositionsUpdater& updatePositions = {});
    void RemoveBoardColl(int lineNumber, const PositionsUpdater& updatePositions = {});

private:
    void Start(std::shared_ptr<const LevelData> level);
    void Resize(void (BoardData::*change)(int), int lineNumber, const PositionsUpdater& updatePositions);

    const std::shared_ptr<const EditorRules> rules;
    const GameOptions options;
    std::unique_ptr<Puzzle::Game> game;
    Base::Connection gameDestroyed;
};

} // namespace Puzzle
