/*
 * Builds a panel on the UI canvas with an icon and a number for each objective to win, and a
 * number for the moves left. The counts are read from the board's objectives component on each
 * update, and an icon moves only when its number differs from the one shown last. Entry i of the
 * goals belongs to entry i of ObjectivesToWin, and flying pieces find their target through the
 * same index.
 */
#include "game/GoalsBar.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/text/Text.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "game/Ui.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/view/binding/ViewContext.h"

#include <algorithm>

using namespace Engine;
using namespace Puzzle::Match3;

namespace {

const ILevelObjectivesBoardComponent& RuleOf(const GoalsBar& bar) {
    return static_cast<const ILevelObjectivesBoardComponent&>(bar.Observer());
}

// Only the first kind of object counts. A goal without objects, with something other than a chip
// or with a colourless chip gets the star.
std::string IconOf(const ILevelObjective& goal) {
    const auto& kinds = goal.EntityData().CellObjectDatas();
    const auto* chip = kinds.empty() ? nullptr : dynamic_cast<const ChipCellObjectData*>(kinds.front().get());
    if (!chip || !chip->ColorComponent || chip->ColorComponent->Color.IsColorless()) return "ui/Star";
    return "match3/Chip" + std::string(Base::NameOf(static_cast<ColorEnum>(chip->ColorComponent->Color.ColorId())));
}

} // namespace

void GoalsBar::OnInit() {
    RectTransform& bar = AddPicture(Context().UiRootCanvas->Object(), "ui/Panel", {}, {1000, 330}).Rectangle();
    bar.SetAnchors({0.5f, 1}, {0.5f, 1});
    bar.SetAnchoredPosition({0, -250});
    panel = &bar.Object();
    Context().GoalsPanel = &bar;

    const auto wanted = RuleOf(*this).ObjectivesToWin();
    // Centres the row on x = -150 with a step of 190: two goals stand at -245 and -55, three at
    // -340, -150 and 40.
    const float first = -150 - 95 * static_cast<float>(wanted.size() - 1);
    for (std::size_t i = 0; i < wanted.size(); ++i) {
        const float x = first + 190 * static_cast<float>(i);
        Image& icon = AddPicture(*panel, IconOf(*wanted[i]), {x, 30}, {150, 150});
        goals.push_back({&icon.Object(), &AddLabel(*panel, "", 72, {x, -85})});
    }
    AddLabel(*panel, TextOf("Moves"), 52, {320, 80});
    Text& left = AddLabel(*panel, "", 130, {320, -30});
    moves = {&left.Object(), &left};
}

void GoalsBar::Show(Goal& goal, int count) {
    // A new Goal has -1 here, so a first count of 0 is written too.
    if (std::exchange(goal.shown, count) == count) return;
    goal.count->SetText(std::to_string(std::max(count, 0)));
    // Ends a running punch first, so that the next one starts from the icon's normal size.
    App().tweens.CompleteAll(*goal.icon);
    PunchScale(*goal.icon, {0.2f, 0.2f}, 0.3f, 4).SetTag(*goal.icon);
}

void GoalsBar::OnUpdate(Puzzle::DeltaTime) {
    const auto wanted = RuleOf(*this).ObjectivesToWin();
    for (std::size_t i = 0; i < goals.size() && i < wanted.size(); ++i) Show(goals[i], wanted[i]->Progress());
    if (const ILevelObjective* left = RuleOf(*this).UserActionObjective()) Show(moves, left->Progress());
}

void GoalsBar::OnBeforeDestroy() {
    // The panel hangs on the canvas, not on this object, so it has to be removed here.
    if (panel) panel->Destroy();
    goals.clear();
    BoardComponentViewBinding::OnBeforeDestroy();
}

SceneObject* GoalsBar::FindTargetTransform(const Puzzle::IEntityData& data) {
    const auto wanted = RuleOf(*this).ObjectivesToWin();
    for (std::size_t i = 0; i < goals.size() && i < wanted.size(); ++i)
        if (wanted[i]->EntityData().Contains(data)) return goals[i].icon.Get();
    return nullptr;
}
