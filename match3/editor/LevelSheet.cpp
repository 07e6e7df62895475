/*
 * Sends a summary of a chain's levels to an online table, and brings edited moves and difficulties
 * back into the level files. The client turns ranges into web requests, asks for a key before
 * sending, and holds a single request, so the steps of an exchange follow each other in nested
 * callbacks. The count of levels is written and read before the rows, because a download derives
 * the range of rows from it. One `EditedLevel` serves both directions: levels are opened in it in
 * turn, and a download writes those that its commands have changed.
 */
#include "match3/editor/LevelSheet.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Json.h"
#include "engine/files/Preferences.h"
#include "engine/net/Web.h"
#include "match3/editor/LevelEditor.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/movement/Wall.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/objectives/Tokens.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/session/levels/Match3LevelManager.h"
#include "puzzle/data/LevelData.h"

#include <algorithm>
#include <cctype>

namespace Puzzle::Match3 {

using Engine::Json;

// --- SheetsClient

namespace {

Engine::WebRequest RequestFor(const std::string& range) {
    const auto& preferences = Engine::App().preferences;
    Engine::WebRequest request;
    request.address = preferences.GetText(SheetsClient::AddressKey) + "/" +
                      Base::EscapeForAddress(preferences.GetText(SheetsClient::TableKey)) + "/values/" +
                      Base::EscapeForAddress(range);
    request.maxBytes = 16 << 20; // for a whole table
    return request;
}

/// Numbers in the table arrive as JSON numbers.
std::string TextOf(const Json& cell) { return cell.IsText() ? cell.Text() : cell.IsNone() ? "" : cell.ToText(); }

} // namespace

// The request is captured by value, because the key may arrive much later, after the designer has
// granted access in the browser. Without a key the request still goes out, just without the
// header, and its outcome reaches the handler as usual.
void SheetsClient::Send(Engine::WebRequest newRequest, Engine::Web::Handler handler) {
    request.Abort();
    key.Ask([this, newRequest, handler](const std::string& token) {
        Engine::WebRequest authorized = newRequest;
        if (!token.empty()) authorized.headers.emplace_back("Authorization", "Bearer " + token);
        request = Engine::App().web.Send(std::move(authorized), handler);
    });
}

void SheetsClient::TryGet(const std::string& range, std::function<void(std::optional<Rows>)> done) {
    Send(RequestFor(range), [done = std::move(done)](const Engine::WebAnswer& answer) {
        // A failed answer gives an empty `Json` rather than a missing one, so the next line has to
        // test `answer` as well as `body`.
        const auto body = answer ? Json::Parse(answer.body) : Json();
        if (!answer || !body || (*body)["values"].Size() == 0) return done(std::nullopt);
        Rows rows;
        // Rows keep the length that the service sends, which can be shorter than the range if the
        // last cells are empty. Readers must compare a column with the size of the row first.
        for (const Json& row : (*body)["values"].Entries()) {
            rows.emplace_back();
            for (const Json& cell : row.Entries()) rows.back().push_back(TextOf(cell));
        }
        done(std::move(rows));
    });
}

void SheetsClient::TryUpdate(const std::string& range, const Rows& values, std::function<void(bool)> done) {
    std::vector<Json> rows;
    for (auto& row : values) rows.push_back(Json::List({row.begin(), row.end()}));
    Engine::WebRequest update = RequestFor(range);
    // The service then treats the texts as if a person had typed them, so "12" is stored as a
    // number.
    update.address += "?valueInputOption=USER_ENTERED";
    update.method = Engine::WebMethod::Put;
    update.headers.emplace_back("Content-Type", "application/json");
    update.body = Json::Object({{"range", range}, {"values", Json::List(std::move(rows))}}).ToText();
    Send(std::move(update), [done = std::move(done)](const Engine::WebAnswer& answer) {
        const auto body = answer ? Json::Parse(answer.body) : Json();
        // An answer that reports no changed cell counts as a failure, even if the request itself
        // went through.
        done(answer && body && (*body)["updatedCells"].Integer() > 0);
    });
}

// --- LevelSheet

namespace {

// The rows above the first level are left alone, except for the count in C1. Levels with more than
// two goals show their first two.
constexpr std::size_t FirstRow = 3, GoalCount = 2;

const std::string CountRange = std::string(LevelSheet::SheetName) + "!C1";
// For 5 levels and the last column W, this gives "LevelsData!A3:W7", since 5 + 3 - 1 = 7.
std::string RowsRange(char lastColumn, std::size_t count) {
    return Base::Format("{0}!A{1}:{2}{3}", LevelSheet::SheetName, FirstRow, std::string(1, lastColumn),
                        count + FirstRow - 1);
}

/// Returns a yes or no as the table has it.
std::string FlagFor(bool isPresent) { return isPresent ? "1" : ""; }

/// Returns the health of the toughest element of a kind, or an empty text if there is none.
std::string HighestHealth(const Board& board, std::string_view kind) {
    // Zero doubles as "not found", so objects of this kind without a health component, or with no
    // health left, also leave the cell empty.
    int highest = 0;
    for (const Cell& cell : board.AllCells())
        for (const ICellObject* object : cell.Objects())
            if (const auto* health = object->GetComponent<IHealthCellObjectComponent>();
                health && object->TypeId().Id == kind)
                highest = std::max(highest, health->Health());
    return highest > 0 ? std::to_string(highest) : "";
}

/// Returns the flag for whether any object on the board passes the test.
template <class Test>
std::string FlagForObject(const Board& board, const Test& test) {
    return FlagFor(std::ranges::any_of(board.AllCells(), [&](const Cell& cell) {
        for (const ICellObject* object : cell.Objects())
            if (test(*object)) return true;
        return false;
    }));
}

// A goal to collect 20 objects gives "20", one to collect all of them gives "all", and other types
// give an empty text.
std::string CountOf(const ILevelObjective& goal) {
    if (goal.ObjectiveType() == LevelObjectiveType::CollectNObjects) return std::to_string(goal.InitialValue());
    return goal.ObjectiveType() == LevelObjectiveType::CollectAllObjects ? "all" : "";
}

// The limit of moves is the losing objective that counts user actions. A level without one has 0
// moves, which differs from the moves of any valid row.
int MovesOf(const Board& board) {
    for (const ILevelObjective* limit : board.GetComponent<ILevelObjectivesBoardComponent>()->ObjectivesToLose())
        if (limit->EntityData().Contains(*UserActionTokenCellObjectData::Instance())) return limit->InitialValue();
    return 0;
}

void Fail(const LevelSheet::Done& done, const std::string& problem) {
    Engine::Log::Error(problem);
    done(problem);
}

// A missing column and a text that is no number both give 0. For moves this makes the row invalid,
// for difficulty it is a normal value.
int NumberIn(const LevelSheet::Row& row, std::size_t column) {
    return column < row.size() ? Base::ParseNumber<int>(row[column]).value_or(0) : 0;
}

} // namespace

// The provider is kept by reference and must outlive this object.
LevelSheet::LevelSheet(ISheetsProvider& sheets, std::shared_ptr<const GameRules> rules)
    : sheets(sheets), level(std::move(rules), LevelReader(), ContentVersion()) {}

LevelSheet::Row LevelSheet::PrepareLevelData(const Game& game, const std::string& name, int number) {
    const Board& board = game.Board();
    Row row{name, std::to_string(number),
            std::to_string(board.GetComponent<IGlobalEmitConfigureBoardComponent>()->GetPresetsColors().size())};
    const auto goals = board.GetComponent<ILevelObjectivesBoardComponent>()->ObjectivesToWin();
    // Absent goals still add empty cells, so that the moves stay in column H.
    for (std::size_t i = 0; i < GoalCount; ++i)
        row.emplace_back(i < goals.size() ? TypeIdOf(goals[i]->EntityData()) : "");
    for (std::size_t i = 0; i < GoalCount; ++i) row.push_back(i < goals.size() ? CountOf(*goals[i]) : "");
    row.push_back(std::to_string(MovesOf(board)));
    const int difficulty = static_cast<int>(DifficultyOf(board));
    // A difficulty of 0 is sent as an empty cell, which a download reads as 0 again.
    row.push_back(difficulty < 1 ? "" : std::to_string(difficulty));

    const auto isKind = [](std::string_view kind) {
        return [kind](const ICellObject& object) { return object.TypeId().Id == kind; };
    };
    for (const char* kind : {"Grass", "Tile", "Egg"}) row.push_back(HighestHealth(board, kind));
    row.push_back(FlagForObject(board, isKind("CandyMachine")));
    for (const char* kind : {"Box", "Chain", "Ice"}) row.push_back(HighestHealth(board, kind));
    row.push_back(FlagFor(std::ranges::any_of(board.AllBorders(), [](const Border& border) {
        for (const IBorderObject* object : border.Objects())
            if (object->TypeId().Id == WallBorderObjectData::Name) return true;
        return false;
    })));
    row.push_back(FlagForObject(board, [](const ICellObject& object) {
        // The type alone is not enough here: the flag is for spawners in preset mode, so their
        // data is needed.
        const auto* spawner = dynamic_cast<const SpawnerCellObject*>(&object);
        return spawner && spawner->Data().Mode == SpawnerMode::Preset;
    }));
    for (const char* kind : {"Portal", "Firework", "DamageCollector"})
        row.push_back(FlagForObject(board, isKind(kind)));
    row.emplace_back(); // column V stays empty
    row.push_back(HighestHealth(board, "Sculpture"));
    return row;
}

void LevelSheet::Upload(LevelChain& chain, Done done) {
    ISheetsProvider::Rows rows;
    // The whole chain is read before anything is sent. One unreadable level therefore stops the
    // upload while the table is still unchanged.
    for (const Level& stored : chain.Levels()) {
        const auto data = TryRead(stored);
        if (!data) return Fail(done, "level " + stored.DbgName() + " cannot be read");
        level.Open(data);
        // The number is the position in the chain, counted from 1: the list is still empty when
        // the first level is numbered.
        rows.push_back(PrepareLevelData(level.Game(), stored.DbgName(), static_cast<int>(rows.size()) + 1));
    }
    const std::string range = RowsRange('W', rows.size());
    // The rows must wait for the answer about the count, since the client would cancel the first
    // request if a second one started at once. They are copied into the callback because this
    // method has returned by then.
    sheets.TryUpdate(CountRange, {{std::to_string(rows.size())}}, [=, this](bool isWritten) {
        if (!isWritten) return Fail(done, "the table cannot be written");
        sheets.TryUpdate(range, rows, [done, count = rows.size()](bool areWritten) {
            done(areWritten ? Base::Format("{0} levels were sent", count) : "the table cannot be written");
        });
    });
}

void LevelSheet::Download(LevelChain& chain, Done done) {
    // The chain and this object are captured by reference and must exist until `done` has been
    // called.
    sheets.TryGet(CountRange, [=, this, &chain](const std::optional<ISheetsProvider::Rows>& counts) {
        if (!counts || counts->front().empty()) return Fail(done, "can't read level count value");
        const int count = NumberIn(counts->front(), 0);
        if (count < 1) return done("the table is empty");
        sheets.TryGet(RowsRange('I', static_cast<std::size_t>(count)),
                      [=, this, &chain](const std::optional<ISheetsProvider::Rows>& rows) {
                          if (!rows) return Fail(done, "can't read levels data");
                          int changed = 0;
                          for (const Row& row : *rows) {
                              if (!ChangeLevel(chain, row)) continue;
                              // `ChangeLevel` leaves the changed level open in `level`, so it has
                              // to be saved before the next row opens another. A failure ends the
                              // download, but levels written before it stay changed.
                              if (!Level(*chain.TryGetLevelByName(row.front())).UpdateData(*level.SaveLevel()))
                                  return Fail(done, "level " + row.front() + " cannot be written");
                              ++changed;
                          }
                          done(Base::Format("{0} of {1} levels were changed", changed, count));
                      });
    });
}

bool LevelSheet::ChangeLevel(LevelChain& chain, const Row& row) {
    // Positions count from 0, so these are the columns H and I. A row that ends with its moves is
    // accepted, and its difficulty is then 0.
    constexpr std::size_t Moves = 7, Difficulty = 8;
    if (row.size() <= Moves) return false;
    const Level* found = chain.TryGetLevelByName(row.front());
    const auto data = found ? TryRead(*found) : nullptr;
    if (!data) {
        Engine::Log::Error("can't find level " + row.front() + " in repository");
        return false;
    }
    level.Open(data);
    // The range is enforced before the cast to the enumeration below: 7 becomes 3, and -1 becomes
    // 0.
    const int moves = NumberIn(row, Moves), difficulty = std::clamp(NumberIn(row, Difficulty), 0, 3);
    if (moves < 1) {
        Engine::Log::Error("the row of level " + row.front() + " has no moves");
        return false;
    }
    // Commands run just for real differences. Otherwise a level that matches its row would count
    // as changed, and its file would be written again.
    if (MovesOf(level.Board()) != moves) level.Action(ChangeLoseObjectivesCommand{moves});
    LevelSettingsBoardComponentData settings = level.Board().GetComponent<ILevelSettingsBoardComponent>()->Data();
    // The table has no columns for the two values of simplification. A download resets them to 0,
    // so a level that has them is changed even if its difficulty matches.
    if (static_cast<int>(settings.Difficulty) != difficulty || settings.NumberLoseForSimplify != 0 ||
        settings.SimplifyFactor != 0) {
        settings.Difficulty = static_cast<DifficultyType>(difficulty);
        settings.NumberLoseForSimplify = settings.SimplifyFactor = 0;
        level.Action(ChangeLevelDifficultyCommand{settings});
    }
    if (level.IsSaved()) return false;
    Engine::Log::Message(Base::Format("updating {0}, moves = {1}, difficulty={2}", row.front(), moves, difficulty));
    return true;
}

} // namespace Puzzle::Match3
