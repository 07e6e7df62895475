/*
 * Answers questions about one tutorial step by comparing its id with the known kinds and looking
 * at the board and the panels. Nothing is cached: each call searches again, so the answers follow
 * pieces and buttons as they change. The step and the board are kept as pointers and must outlive
 * this object. Cells are in board coordinates, while panels are returned as transforms for the
 * caller to convert.
 */
#include "match3/screen/guide/GuideSubject.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "match3/rules/movement/Portal.h"
#include "match3/rules/spawning/Spawner.h"
#include "match3/screen/boosters/BoostersPanelControl.h"
#include "match3/screen/goals/GoalsPanelControl.h"
#include "match3/screen/windows/GameUiContract.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/elements/GeneratorViews.h"
#include "match3/view/elements/PortalView.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Base::Vector2;
namespace Ids = GuideStepDataIds;

bool GuideSubject::Is(std::string_view kind) const { return step->GuideId() == kind; }

bool GuideSubject::HasArrow() const {
    return Is(Ids::Goal) || Is(Ids::BoosterShuffleApply) || AsksToSelectBooster(step->GuideId());
}

FadePresenter::Touches GuideSubject::Touches() const {
    // Raised pieces, the goals and the bank are shown without blocking touches, even in a hard
    // tutorial.
    const bool hasHoles = !step->Cells().RaiseCellObjectsEnabled && !Is(Ids::Goal) && !Is(Ids::BankRobbery);
    if (!hasHoles || !step->Cells().IsHardTutorial) return FadePresenter::Touches::Pass;
    // A booster button can be pressed while the dimming still fades in; other holes wait for the
    // end of the fade.
    return AsksToSelectBooster(step->GuideId()) ? FadePresenter::Touches::InHolesAtOnce
                                                : FadePresenter::Touches::OnlyInHoles;
}

// The step must name either a swap or a tap, not both. A swap from (2, 3) to (3, 3) is returned as
// it is, a tap on (4, 4) as (4, 4) twice. Two swap positions that are not direct neighbours give
// none.
std::optional<std::pair<FixedVector2, FixedVector2>> GuideSubject::FindMove() const {
    const auto &swap = step->Cells().SwapPositions, &tap = step->Cells().TapPositions;
    if (swap.size() == 2 && tap.empty() && (ToCell(swap[0]) - ToCell(swap[1])).OrtoLength() == 1)
        return {{swap[0], swap[1]}};
    if (tap.size() == 1 && swap.empty()) return {{tap[0], tap[0]}};
    return std::nullopt;
}

/// For a generator, returns the square beside the cell in which it stands. For a portal, the area includes the ring
/// that sticks out over an edge of the cell.
Base::Rect GuideSubject::AreaOf(CellPosition position) const {
    const Cell* cell = board->Observer().GetCell(position);
    const auto toLocal = [this](Vector2 world) { return board->Object().WorldToLocal(Base::Vector3(world)).XY(); };
    // Whole coordinates are the centres of cells: cell (3, 5) reaches from (2.5, 4.5) to (3.5,
    // 5.5). This square is also the result if the cell, its object or the view is not found.
    Vector2 low(static_cast<float>(position.X) - 0.5f, static_cast<float>(position.Y) - 0.5f);
    Vector2 high = low + Vector2(1, 1);
    if (Is(Ids::Generator))
        if (const auto* spawner = cell ? cell->GetFirstObject<ISpawnerCellObject>() : nullptr)
            if (const auto* view = board->FindView<SpawnerView>(spawner)) {
                low = toLocal(view->ViewPosition()) - Vector2(0.5f, 0.5f);
                high = low + Vector2(1, 1);
            }
    if (Is(Ids::Portal))
        if (const auto* portal = cell ? cell->GetFirstObject<IPortalCellObject>() : nullptr)
            if (const auto* view = board->FindView<PortalView>(portal)) {
                constexpr float HalfRing = 0.25f;
                const Vector2 ring = toLocal(view->ViewPosition());
                // Extends the square just as far as the ring needs. For cell 3 with a ring at x =
                // 3.5, the right edge moves from 3.5 to 3.75 and the left one stays at 2.5.
                low = {std::min(low.x, ring.x - HalfRing), std::min(low.y, ring.y - HalfRing)};
                high = {std::max(high.x, ring.x + HalfRing), std::max(high.y, ring.y + HalfRing)};
            }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// Begins with the positions that the step names, leaving out those without a cell, then adds
// matches for the kind of the step. A cell that is found both ways is in the list twice; for holes
// this does not matter, since FadePresenter merges equal edges and corners.
std::vector<CellPosition> GuideSubject::FindCells() const {
    std::vector<CellPosition> cells;
    for (const FixedVector2 position : step->Cells().SelectionPositions)
        if (board->Observer().GetCell(ToCell(position))) cells.push_back(ToCell(position));
    const auto addAll = [&](auto&& matches) {
        for (const Cell& cell : board->Observer().AllCells())
            if (matches(cell)) cells.push_back(cell.Position());
    };
    if (Is(Ids::Generator))
        addAll([](const Cell& cell) { // not the ordinary ones above each column
            const auto* spawner = cell.GetFirstObject<ISpawnerCellObject>();
            // Null for other kinds of spawner data, whose cells are then left out.
            const auto* data = spawner ? dynamic_cast<const SpawnerCellObjectData*>(&spawner->GetData()) : nullptr;
            return data && data->Mode != SpawnerMode::PointOfBirth;
        });
    if (Is(Ids::Portal)) addAll([](const Cell& cell) { return cell.GetFirstObject<IPortalCellObject>(); });
    if (Is(Ids::Borders))
        addAll([this](const Cell& cell) {
            using enum BorderDirection;
            // One side with something on its border is enough. A border without objects does not
            // count.
            return std::ranges::any_of(std::initializer_list{Up, Right, Down, Left}, [&](BorderDirection side) {
                const Border* border = board->Observer().GetBorder(BorderPosition::Of(cell.Position(), side));
                return border && !border->Objects().IsEmpty();
            });
        });
    return cells;
}

// Null means that there is nothing to point at: no such part for this kind of step, or its panel
// or button does not exist now. GuideBoardComponentView::StartStep() relies on this to give up a
// booster step.
const Engine::RectTransform* GuideSubject::FindPanel() const {
    if (!ui) return nullptr;
    if (Is(Ids::Goal)) {
        const auto* panel = ui->GetGoalsPanel();
        return panel ? panel->GetTargetLayout().Rectangle() : nullptr;
    }
    if (Is(Ids::Moves)) {
        const auto* panel = ui->GetGoalsPanel();
        return panel ? panel->GetMovesCounterTransform().Rectangle() : nullptr;
    }
    if (Is(Ids::BoosterShuffleApply)) { // the button is in the booster's caption
        const auto* button = ui->UseBoosterButton();
        return button ? button->Rectangle() : nullptr;
    }
    if (!AsksToSelectBooster(step->GuideId())) return nullptr;
    auto* panel = ui->GetBoostersPanel();
    const auto* button = panel ? panel->GetBoosterItemView(step->BoosterType()) : nullptr;
    // A button that is not live counts as missing, since the player could not press it.
    return button && button->Root().IsLive() ? button->Root().Rectangle() : nullptr;
}

} // namespace Puzzle::Match3
