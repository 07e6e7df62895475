/*
 * Runs a level for the editor inside a replaceable game. Action executes editor commands through
 * their feature and passes others to the game. Changes of the board's size go through Resize,
 * which saves the game, edits the saved board and lets Start build a new game from it.
 */
#include "puzzle/tools/EditorGame.h"

#include "puzzle/board/Board.h"
#include "puzzle/data/LevelData.h"

#include <stdexcept>
#include <utility>

namespace Puzzle {

namespace {

// Relies on Release() taking the object out of the cell, as the loop asks for the first one until
// none is left. Null is accepted.
void Clear(Cell* cell) {
    if (!cell) return;
    while (ICellObject* object = cell->Objects().GetFirst()) object->Release();
}

} // namespace

EditorGame::EditorGame(std::shared_ptr<const EditorRules> editorRules, std::shared_ptr<const LevelData> level,
                       GameOptions options)
    : rules(std::move(editorRules)), options(options) {
    Start(std::move(level));
}

void EditorGame::Start(std::shared_ptr<const LevelData> level) {
    GameOptions gameOptions = options;
    if (game) gameOptions.RandomSeed = -1; // the seed of the options is only for the first game
    // The old game lives in `previous` until this function ends, so it still exists while
    // NeedReloadView is raised. If the constructor throws, `game` keeps the old one.
    const auto previous = std::exchange(game, std::make_unique<Puzzle::Game>(rules, std::move(level), gameOptions));
    gameDestroyed = game->Destroyed.Subscribe([this] { Destroyed.Raise(); });
    if (previous) NeedReloadView.Raise();
}

void EditorGame::Action(std::shared_ptr<const ICommand> command) {
    const auto* editorCommand = dynamic_cast<const IEditorCommand*>(command.get());
    if (!editorCommand) return game->Action(std::move(command));
    const auto* feature = rules->EditorCommandFeatures.Find(command->Name());
    if (!feature) throw std::logic_error("No feature handles the editor command " + std::string(command->Name()));
    feature->Process(*this, *editorCommand);
}

void EditorGame::ResetGame(std::shared_ptr<const LevelData> level) { Start(std::move(level)); }

void EditorGame::AddBoardRow(int lineNumber, const PositionsUpdater& updatePositions) {
    Resize(&BoardData::AddCellsRow, lineNumber, updatePositions);
}

void EditorGame::AddBoardColl(int lineNumber, const PositionsUpdater& updatePositions) {
    Resize(&BoardData::AddCellsColl, lineNumber, updatePositions);
}

void EditorGame::RemoveBoardRow(int lineNumber, const PositionsUpdater& updatePositions) {
    // Must precede Resize, which saves the running game and then works on that save alone.
    for (int x = 0; x < Board().Width(); ++x) Clear(Board().GetCell(CellPosition{x, lineNumber}));
    Resize(&BoardData::RemoveCellsRow, lineNumber, updatePositions);
}

void EditorGame::RemoveBoardColl(int lineNumber, const PositionsUpdater& updatePositions) {
    for (int y = 0; y < Board().Height(); ++y) Clear(Board().GetCell(CellPosition{lineNumber, y}));
    Resize(&BoardData::RemoveCellsColl, lineNumber, updatePositions);
}

void EditorGame::Resize(void (BoardData::*change)(int), int lineNumber, const PositionsUpdater& updatePositions) {
    const auto save = game->SaveData(true, true);
    (*save->GameData->BoardData.*change)(lineNumber);
    // Called after the change, so the callback finds the board data with its new size.
    if (updatePositions) updatePositions(*save->GameData->BoardData);
    ResetGame(save);
}

} // namespace Puzzle
