/*
 * Provides boards for tests, some drawn in code as rows of signs, the others read from JSON files.
 * A level holds a function instead of a finished board, so the files are listed at once, but a
 * file is read only when its board is asked for, and each call gives a new board.
 */
#include "developer/TestLevels.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/files/Files.h"

#include <algorithm>

using namespace MergeGame;

namespace {

CellData Cell(ObjectType type, int stage) { return {.Object = ObjectData{.Stage = stage, .Type = type}}; }

/// Builds a board from its rows, the lowest one first: "." is an empty cell, "M" a letter, "W" a letter in a box with a
/// web, "L" an empty box, and "S" a generator.
BoardData Build(std::initializer_list<std::string_view> rows) {
    BoardData board;
    for (const std::string_view row : rows) {
        auto& cells = board.Cells.Rows.emplace_back().Row;
        for (const char sign : row) {
            CellData cell;
            // A 'W' passes this line and the next. Their order matters: Cell() replaces the whole
            // cell and would wipe out a blocker that was set before.
            if (sign == 'M' || sign == 'W') cell = Cell(ObjectType::DefaultObject1Mail, 1);
            if (sign == 'W') cell.Blocker = {.Stage = 1, .Type = BlockerType::BoxesWithWeb};
            if (sign == 'L') cell.Blocker = {.Stage = 1, .Type = BlockerType::OnlyBoxes};
            if (sign == 'S') {
                cell = Cell(ObjectType::DefaultSpawner, 0);
                // Cell() sets only stage and type, so the generator's add-on is appended here,
                // with default values.
                cell.Object->ListOf<SpawnerAddonData>().emplace_back();
            }
            cells.emplace_back(std::move(cell));
        }
    }
    return board;
}

// Sets the generator by hand, because an 'S' would give it stage 0 instead of 1. Indices count
// from 0, so [2][2] is the middle of the 5 x 5 cells.
BoardData WithOneGenerator() {
    BoardData board = Build({".....", ".....", ".....", ".....", "....."});
    board.Cells.Rows[2].Row[2] = Cell(ObjectType::DefaultSpawner, 1);
    return board;
}

} // namespace

std::vector<TestLevel> TestLevels() {
    std::vector<TestLevel> levels{{"TestLevel1",
                                   [] {
                                       return Build({"WLMLL", "LMMML", "MMSMM", "LMMML", "LLMLL"});
                                   }},
                                  {"TestLevel2", WithOneGenerator},
                                  {"TestLevel3", [] { return BoardData(); }},
                                  {"TestEmptyLevel", [] {
                                       return Build({".......", ".......", ".......", ".......", ".......", ".......",
                                                     ".......", ".......", "......."});
                                   }}};
    const std::string folder = Engine::App().settings.dataFolder + "/boards/";
    for (const std::string& file : Engine::Files::List(folder, ".json")) {
        // Drops the extension and "board_data"; with the next line, "spring_2.json" becomes
        // "spring 2".
        std::string name = Base::Join(Base::Split(file.substr(0, file.rfind('.')), "board_data"), "");
        std::ranges::replace(name, '_', ' ');
        levels.push_back({name, [path = folder + file] {
                              const auto text = Engine::Files::Read(path);
                              // A file that is gone by now or cannot be parsed gives an empty
                              // board.
                              return text ? BoardSerializer::DeserializeBoardData(*text).value_or(BoardData())
                                          : BoardData();
                          }});
    }
    return levels;
}
