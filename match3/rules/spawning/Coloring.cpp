/*
 * Colours the pieces that a level leaves colourless, with random picks from the coloured entries
 * of the default preset. Initialization collects these entries, then colours the whole board in
 * repeated passes until it can be played, with a fixed pattern as the last resort. After that, a
 * handler colours pieces as they are added, without a look at matches.
 */
#include "match3/rules/spawning/Coloring.h"

#include "base/Find.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"

namespace Puzzle::Match3 {

void IColoringBoardComponent::OnInit() {
    BoardComponent::OnInit();
    Board& board = *Owner();
    match = board.GetComponent<MatchBoardComponent>();
    if (const auto* configuration = board.GetComponent<IGlobalEmitConfigureBoardComponent>())
        for (auto& chance : configuration->DefaultPreset().Chances)
            if (!ColorOf(*chance->ObjectPattern).IsColorless()) chances.push_back(chance);
    if (chances.empty()) return;

    ColorBoard();
    connections += board.CellObjectAdded.Subscribe([this](ICellObject& object) {
        auto* color = object.GetComponent<IColorCellObjectComponent>();
        if (!color || !color->Color().IsColorless()) return;
        Recolor(*color, GetNextColor());
    });
    InitFinished.Raise();
}

void IColoringBoardComponent::ColorBoard() {
    // Collected once, before the first pass: afterwards these pieces have a colour and could not
    // be told from those that the level has coloured itself.
    Pieces pieces;
    for (Cell& cell : Owner()->AllCells())
        for (ICellObject* object : cell.Objects()) {
            auto* color = object->GetComponent<IColorCellObjectComponent>();
            if (color && color->Color().IsColorless()) pieces.emplace_back(&cell, color);
        }
    if (pieces.empty()) return;

    constexpr int maxPasses = 20;
    int pass = 0;
    do {
        for (auto& [cell, color] : pieces) color->SetColor(GetNextColorWithMatchCheck(*cell));
    } while (!IsReadyToPlay() && ++pass < maxPasses);
    // `pass` reaches 20 only if the 20th pass has failed too. A success in that pass leaves it at
    // 19.
    if (pass == maxPasses) ColorAsChessboard(pieces);

    // SetColor() does not update the caches with which goals and limits count pieces. Recolor() does.
    for (auto& [cell, color] : pieces) Recolor(*color, color->Color());
}

void IColoringBoardComponent::ColorAsChessboard(const Pieces& pieces) {
    std::vector<Color> colors;
    for (auto& chance : chances)
        if (const Color color = ColorOf(*chance->ObjectPattern); !Base::Contains(colors, color))
            colors.push_back(color);
    for (auto& [cell, color] : pieces) {
        const auto [x, y] = cell->Position();
        // With two or more colours, neighbours among these pieces differ: (2, 3) gives 5 % 2 = 1,
        // the second colour. With a single colour, the second remainder keeps the index at 0.
        color->SetColor(colors[static_cast<std::size_t>((x + y) % 2) % colors.size()]);
    }
}

bool IColoringBoardComponent::IsReadyToPlay() {
    return !match || (!match->HasMatchOnBoard() && !match->GetMoveHints(MatchHintHalt::Any).empty());
}

Color IColoringBoardComponent::GetNextColor() {
    if (chances.empty()) throw std::logic_error("There are no elements with color in spawner");
    return ColorOf(*chances[static_cast<std::size_t>(game.GetRandom()) % chances.size()]->ObjectPattern);
}

Color IColoringBoardComponent::GetNextColorWithMatchCheck(const Cell& cell) {
    EmitChancePreset::EmitChances candidates = chances;
    if (match) {
        const auto safe = match->GetSafeColors(cell.Position());
        std::erase_if(candidates, [&](auto& chance) { return !Base::Contains(safe, ColorOf(*chance->ObjectPattern)); });
    }
    // No colour has passed the check, so the piece gets one that may complete a match.
    // IsReadyToPlay() then makes ColorBoard() start another pass.
    if (candidates.empty()) return GetNextColor();
    const auto chosen = RandomWithWeight(candidates, game.GetRandom());
    return ColorOf(*(chosen ? chosen : candidates.front())->ObjectPattern);
}

} // namespace Puzzle::Match3
