#pragma once

#include "match3/rules/board/Chip.h"
#include "match3/rules/composition/FeatureTable.h"
#include "match3/rules/composition/LevelText.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/movement/Wall.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/objectives/Tokens.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/playing/Selection.h"
#include "match3/rules/spawning/CellFilling.h"
#include "puzzle/data/LevelData.h"

#include <memory>
#include <string>
#include <vector>

// Plays levels by commands, for tests of the rules.
namespace Play {

using namespace Puzzle;
using namespace Puzzle::Match3;

class CrackerData : public CellObjectData<CrackerData> {
public:
    static constexpr std::string_view Name = "Cracker", Guid = "C3A3B6D0-53D5-4C5D-8F0C-6E5D0F2C7A02";
};

/// Piece that dies when it is tapped or swapped, like a special piece. Two of them fuse.
class Cracker : public Element<CrackerData> {
public:
    explicit Cracker(const Origin& origin) : Element(origin) {
        Add<IMassCellObjectComponent>();
        Add<IMoveCellObjectComponent>();
        Add<IHealthCellObjectComponent>(1, DefaultDamageApplicator(DamageType::DoubleTap | DamageType::Swipe));
        auto* fusion = Add<IFusionCellObjectComponent>();
        fusion->SetFuseCriteria([](const ICellObject& other) { return dynamic_cast<const Cracker*>(&other); });
        connections += fusion->Merged.Subscribe([this](ICellObject&, bool) { Die(); });
    }
};

class CrackerFeature : public CellObjectFeature<CrackerFeature, Cracker> {};

/// Returns the rules of the game, and crackers in addition.
std::shared_ptr<GameRules> MakeRules(std::vector<RareElement> rare = {});
/// Returns the same rules without the features of the given name.
std::shared_ptr<GameRules> RulesWithout(std::string_view name);

template <class... Data>
std::shared_ptr<CellObjectGroupData> Group(Data... data) {
    return std::make_shared<CellObjectGroupData>(Records{std::make_shared<Data>(data)...});
}

inline std::shared_ptr<ILevelObjectiveData> Moves(int count) {
    return std::make_shared<CollectNCellObjectsObjectiveData>(count, Group(UserActionTokenCellObjectData()));
}
inline std::shared_ptr<ILevelObjectiveData> Collect(int count, ColorEnum color) {
    return std::make_shared<CollectNCellObjectsObjectiveData>(count, Group(ChipCellObjectData(color)));
}

/// Returns a level. `rows` are its rows from the top: chips are r, o, y, g, b and v, crackers '!', empty cells '.'; all
/// else is as in level texts. New pieces come only from R and G.
inline std::shared_ptr<LevelData>
MakeLevel(const std::vector<std::string>& rows,
          LevelObjectivesBoardComponentData::Objectives toWin = {Collect(99, ColorEnum::Violet)},
          LevelObjectivesBoardComponentData::Objectives toLose = {Moves(5)}) {
    std::string text = "seeds 1\nr = chip Red\no = chip Orange\ny = chip Yellow\ng = chip Green\nb = chip Blue\n"
                       "v = chip Violet\n! = chip\nB = bank\n| = chip Red, wall right\nR = chip Red, spawner\n"
                       "G = chip Green, spawner\nboard\n";
    for (auto& row : rows) text += row + "\n";
    auto level = ReadLevelText(text);
    BoardData& board = *level->GameData->BoardData;
    for (int x = 0; x < board.Width(); ++x)
        for (int y = 0; y < board.Height(); ++y)
            if (rows[static_cast<std::size_t>(board.Height() - 1 - y)][static_cast<std::size_t>(x)] == '!')
                board.GetCellDataAt(x, y).Objects.push_back(std::make_shared<CrackerData>());
    board.BoardComponents.push_back(std::make_shared<FillCellsByDefaultBoardComponentData>(false));
    board.BoardComponents.push_back(
        std::make_shared<LevelObjectivesBoardComponentData>(std::move(toWin), std::move(toLose)));
    return level;
}

class Player {
public:
    explicit Player(const std::shared_ptr<LevelData>& level,
                    const std::shared_ptr<const GameRules>& rules = MakeRules())
        : game(rules, level) {
        game.Start();
        selection.SetSelectionActivity(true, true); // skips what comes before the first move
        Settle();
    }
    explicit Player(const std::vector<std::string>& rows) : Player(MakeLevel(rows)) {}

    void Swipe(CellPosition from, CellPosition to) { game.Action(std::make_shared<SwipeCommand>(from, to)); }
    void Tap(CellPosition position) { game.Action(std::make_shared<TapCommand>(position)); }
    void Drag(CellPosition position) { game.Action(std::make_shared<DragCommand>(position)); }

    /// Runs the game in ticks of 10 ms.
    void Run(int milliseconds) {
        for (int time = 0; time < milliseconds; time += 10) game.Tick(DeltaTime(10));
    }
    void Settle() {
        do Run(10);
        while (!stability.IsStable() && game.CurrentTime() < Time(100'000));
    }

    Cell& At(int x, int y) { return *board.GetCell(CellPosition{x, y}); }
    int MovesLeft() { return objectives.UserActionObjective()->Progress(); }

    /// Returns the rows from the top, divided by '/': chips and crackers as in MakeLevel(), all else as '.'.
    std::string Rows() {
        std::string rows;
        for (int y = board.Height() - 1; y >= 0; --y) {
            for (int x = 0; x < board.Width(); ++x) {
                const auto* chip = At(x, y).GetFirstObject<IChipCellObject>();
                rows += chip ? "roygbv"[chip->Color().ColorId()] : At(x, y).GetFirstObject<Cracker>() ? '!' : '.';
            }
            if (y > 0) rows += '/';
        }
        return rows;
    }

    Game game;
    Board& board = game.Board();
    IStabilityBoardComponent& stability = *board.GetComponent<IStabilityBoardComponent>();
    ISelectionBoardComponent& selection = *board.GetComponent<ISelectionBoardComponent>();
    ILevelObjectivesBoardComponent& objectives = *board.GetComponent<ILevelObjectivesBoardComponent>();
    IGameStateBoardComponent& state = *board.GetComponent<IGameStateBoardComponent>();
};

} // namespace Play
