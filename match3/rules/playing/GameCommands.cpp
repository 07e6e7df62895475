/*
 * Carries out commands that start or end the level, shuffle, hit or recolour pieces, and change
 * the move counter. Each command looks up the board component it needs and leaves the work to it.
 * A missing game state or missing objectives throw, a bad cell is logged as an error, and a
 * missing reshuffle component is ignored.
 */
#include "match3/rules/playing/GameCommands.h"

#include "base/Find.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/matching/ReshuffleContract.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/ColorCounter.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/GameState.h"
#include "puzzle/diagnostics/Debug.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::Match3 {

// The order of fields depends on the version and must stay, or stored commands would be misread.
// Version 0 has only Value, version 1 puts UpdateType before it, and version 2 adds UpdateReason
// at the end. Fields that are not read keep their values.
void UpdateLoseObjectiveCommand::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    if (s.Version() > 2)
        throw std::invalid_argument("Unexpected serializer version: " + std::to_string(int(s.Version())));
    if (s.Version() >= 1) s.AddAny(UpdateType);
    s.Add(Value);
    if (s.Version() >= 2) s.AddAny(UpdateReason);
}

void StartGameplayCommand::Execute(Game& game) const { game.Board().StartGameplay(); }

void ChangeGameStateCommand::Execute(Game& game) const {
    auto* state = game.Board().GetComponent<IGameStateBoardComponent>();
    if (!state) throw std::logic_error("The rules have no game state");
    if (IsWin)
        state->ForceWin();
    else
        state->ForceLose();
}

void ReshuffleCommand::Execute(Game& game) const {
    if (auto* reshuffle = game.Board().GetComponent<IReshuffleBoardComponent>()) reshuffle->Force();
}

void HitCellCommand::Execute(Game& game) const {
    auto* cell = game.Board().GetCell(Cell);
    // Only cells with a health component can be hit this way.
    if (!cell || !cell->GetComponent<IHealthCellComponent>())
        return Debug::Error([&] { return "Invalid cell " + Cell.ToString(); });
    if (auto* stability = game.Board().GetComponent<IStabilityBoardComponent>()) stability->Disturb();
    Hit(cell, Damage(game, DamageType::Explosion, 1));
}

void ChangeColorCommand::Execute(Game& game) const {
    using enum ChangeColorCommand::ChangeColorCommandType;
    auto* cell = game.Board().GetCell(Cell);
    if (!cell) return Debug::Error([&] { return "Invalid cell " + Cell.ToString(); });
    auto* component = cell->FindObjectComponent<IColorCellObjectComponent>();
    if (!component) return;
    const std::vector<Color> colors = AllowedColors(game);
    const auto found = std::ranges::find(colors, component->Color());
    // A colour outside the list gives current = colors.size(). With four colours, last is 3 and
    // current is 4, so Inc picks index 0 and Dec picks index 3. For listed colours both directions
    // wrap around at the ends.
    const std::size_t last = colors.size() - 1, current = static_cast<std::size_t>(found - colors.begin());
    switch (ActionType) {
    case Inc: return Recolor(*component, colors[current >= last ? 0 : current + 1]);
    case Dec: return Recolor(*component, colors[current == 0 ? last : current - 1]);
    case Replace:
        // A replacement that is not among the allowed colours leaves the piece as it is.
        if (const Color newColor(ColorToReplaceWith); Base::Contains(colors, newColor)) Recolor(*component, newColor);
        return;
    }
    // Reached only by a number outside the enum, which a cast or stored data can produce.
    throw std::out_of_range("Invalid action type: " + std::to_string(static_cast<int>(ActionType)));
}

void UpdateLoseObjectiveCommand::Execute(Game& game) const {
    auto* objectives = game.Board().GetComponent<ILevelObjectivesBoardComponent>();
    if (!objectives) throw std::logic_error("The rules have no objectives");
    ILevelObjective* moves = objectives->UserActionObjective();
    if (!moves) return;
    // With a progress of 12 and a Value of 5, Add gives 17, Remove gives 7 and Set gives 5.
    const auto progress = [&] {
        switch (UpdateType) {
        case UpdateTypes::Add: return moves->Progress() + Value;
        case UpdateTypes::Remove: return moves->Progress() - Value;
        case UpdateTypes::Set: return Value;
        }
        throw std::out_of_range("Invalid update type: " + std::to_string(static_cast<int>(UpdateType)));
    };
    // The flag is true for Buy and false for Reward.
    moves->SetProgressExternal(progress(), UpdateReason == UpdateLoseObjectiveCommand::Reason::Buy);
}

} // namespace Puzzle::Match3
