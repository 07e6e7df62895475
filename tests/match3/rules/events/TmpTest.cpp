/*
 * Plays every game level with the seeds 1 to 40 for 150 ticks of 20, which is 3'000 in all, and
 * sends no player's move. Matches that happen anyway are printed for each level, with the number
 * of seeds concerned and details of the first.
 */
#include "match3/rules/matching/Match.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/finish/GameCommands.h"
#include "tests/match3/rules/composition/SeededPlayer.h"
#include "puzzle/game/Game.h"
#include <gtest/gtest.h>
using namespace Puzzle; using namespace Puzzle::Match3;
TEST(Tmp, Start) {
    for (auto& [name, level] : GameLevels()) {
        int bad = 0; std::string first;
        for (int seed = 1; seed <= 40; ++seed) {
            Game game(GameLevelRules(), level, {.RandomSeed = seed});
            game.Start();
            auto* match = game.Board().GetComponent<MatchBoardComponent>();
            // Read before the first tick, to tell matches present at the start from those that
            // arise later.
            const bool atOnce = match->HasMatchOnBoard();
            int n = 0; std::string where;
            if (seed == 1) { std::string e; for (const Cell& c : game.Board().AllCells()) if (c.IsActive() && !c.GetFirstObject<IChipCellObject>()) { e += c.Position().ToString(); for (auto* o : c.Objects()) e += std::string(o->TypeId().Id) + ","; } std::cout << "EMPTY " << name << " " << e.substr(0, 300) << "\n"; }
            // Cells are noted only while the text is still empty, but the time is added for each
            // match.
            auto c = match->Matched.Subscribe([&](auto& cells) { ++n; if (where.empty()) for (auto p : cells) where += p.ToString() + " "; where += "@" + std::to_string(game.CurrentTime().Milliseconds); });
            int moved = 0;
            // Objects without a previous cell are new and don't count as moved.
            auto m = game.Board().CellObjectOwnerChange.Subscribe([&](ICellObject& o, Cell* prev) { if (prev && moved++ < 6) where += " move " + prev->Position().ToString() + std::string(o.TypeId().Id) + "->" + (o.Owner() ? o.Owner()->Position().ToString() : "") + "@" + std::to_string(game.CurrentTime().Milliseconds); });
            for (int i = 0; i < 150; ++i) game.Tick(DeltaTime(20));
            if (n) { ++bad; if (first.empty()) first = std::to_string(seed) + (atOnce ? " match at once " : " ") + where.substr(0, 600); }
        }
        if (bad) std::cout << "XX " << name << " " << bad << " " << first << "\n";
    }
}
