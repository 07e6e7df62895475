#pragma once

#include "puzzle/data/BoardData.h"
#include "puzzle/features/Command.h"
#include "puzzle/game/Game.h"
#include "puzzle/game/GameRules.h"

#include <memory>

namespace Puzzle {

class EditorGame;

/// What a tool of the level editor asks for. It is done at once, whatever the game is doing.
class IEditorCommand : public ICommand {};

/// The base of concrete editor commands.
template <class Self>
using EditorCommand = Command<Self, IEditorCommand>;

class IEditorCommandFeature : public Feature {
public:
    virtual void Process(EditorGame& game, const IEditorCommand& command) const = 0;

protected:
    explicit IEditorCommandFeature(std::string_view name) : Feature(FeatureType::Command, name) {}
};

/// Carries out the editor commands of one class.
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

/// The rules of the game and the tools that change levels. Only the former are stored.
class EditorRules : public OrderedSerializer::DataClass<EditorRules, GameRules> {
public:
    static constexpr std::string_view Guid = "2B0F6C1D-8E47-4D39-A5C2-61F3D9E07B84";
    FeatureSet<IEditorCommandFeature> EditorCommandFeatures;
};

/// Edits a level by running it. The game inside is a new one after every change of the board's size: whoever follows it
/// lets go of the old one when `NeedReloadView` is raised.
class EditorGame {
public:
    mutable Base::Signal<> Destroyed, NeedReloadView;

    EditorGame(std::shared_ptr<const EditorRules> rules, std::shared_ptr<const LevelData> level,
               GameOptions options = {.IsEditorMode = true});

    Puzzle::Game& Game() { return *game; }
    const Puzzle::Game& Game() const { return *game; }
    Puzzle::Board& Board() { return game->Board(); }
    /// Whatever the game inside has: here nothing is left to chance.
    static constexpr int RandomSeed() { return 0; }

    /// Carries out editor commands at once, and hands others to the game.
    void Action(std::shared_ptr<const ICommand> command);

    /// Goes on with another level.
    void ResetGame(std::shared_ptr<const LevelData> level);

    /// Changes what the records of the board say of cells, when those have moved.
    using Follow = std::function<void(BoardData&)>;

    /// New lines are empty. What stands on a line goes with it.
    void AddBoardRow(int lineNumber, const Follow& follow = {});
    void AddBoardColl(int lineNumber, const Follow& follow = {});
    void RemoveBoardRow(int lineNumber, const Follow& follow = {});
    void RemoveBoardColl(int lineNumber, const Follow& follow = {});

private:
    void Start(std::shared_ptr<const LevelData> level);
    void Resize(void (BoardData::*change)(int), int lineNumber, const Follow& follow);

    const std::shared_ptr<const EditorRules> rules;
    const GameOptions options;
    std::unique_ptr<Puzzle::Game> game;
    Base::Connection destroyed;
};

} // namespace Puzzle
