/*
 * Fills the editor's tool panel with buttons for the level's controls and turns presses into
 * actions on that level. The level holds which tool is active; a press goes through Choose(),
 * which acts on the level and then has Draw() build all buttons anew. Draw() ends in ShowGroup(),
 * which makes a second window for the tools of the active element, and PlaceGroup() puts it beside
 * that element's button at the end of the frame. Between drawings the palette itself keeps only
 * the last tool of each element and whether a stroke was refused.
 */
#include "match3/editor/ToolPalette.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "match3/editor/FeatureControlIconFactory.h"
#include "match3/editor/ShapeTools.h"
#include "match3/view/binding/IconFactory.h"

#include <algorithm>

namespace Puzzle::Match3 {

// Gives null for tools without cell actions, too, as the cast of a null pointer is null.
static std::shared_ptr<ICellObjectData> SampleOf(const FeatureControl& tool) {
    const auto* actions = dynamic_cast<const ICellObjectActions*>(tool.CellActions.get());
    return actions ? actions->GetDefaultCellObjectData() : nullptr;
}

ToolPalette::ToolPalette(EditedLevel& level, IObjectIconFactory& pieces, ToolWindow& panel, bool isWide)
    : level(level), pieces(pieces), panel(panel), isWide(isWide),
      styles(Engine::App().content.Load<FeatureControlIconFactory>("match3/FeatureControlIconFactory")),
      toolChange(level.ActiveFeatureControlChanged.Subscribe([this](auto&) { isRefused = false; })) {}

void ToolPalette::Show(bool isShown) {
    panel.Show(isShown);
    if (group) group->Show(isShown);
}

// The flag must be set before Draw(), which reads it to decide whether to add the line with the
// reason.
void ToolPalette::SetRefused(bool newIsRefused) {
    isRefused = newIsRefused;
    Draw();
}

const FeatureControl* ToolPalette::Active() const { return level.TryGetFeatureControl(level.ActiveFeatureControl()); }

// Leaves `onPressed` unset, so that each caller decides what a press does.
ToolWindow::Button ToolPalette::MakeStyledButton(const FeatureControl& tool) {
    ToolWindow::Button button{styles->GetHint(tool), nullptr, styles->GetSprite(tool.Id)};
    button.tint = styles->GetColor(tool.Id);
    button.isNamed = styles->UsesLabel(tool.Id);
    button.isConfigurable = tool.GlobalActions && tool.GlobalActions->IsConfigurable();
    button.isSwitch = tool.GlobalActions && tool.GlobalActions->IsHighlightable();
    // Keeps a copy of the id, since the button may outlive the reference to the tool. The active
    // tool is deselected before the configuration is edited.
    button.configure = [this, id = tool.Id] {
        level.Action(SetActivateFeatureControlCommand(FeatureControlId::Empty()));
        level.Action(EditGlobalConfigFeatureControlCommand(id));
        Draw();
    };
    return button;
}

ToolWindow::Button ToolPalette::ButtonFor(const FeatureControl& tool) {
    ToolWindow::Button button = MakeStyledButton(tool);
    button.onPressed = [this, id = tool.Id] { Choose(id); };
    button.isMarked = tool.Id == level.ActiveFeatureControl();
    // The piece's own picture is only a fallback for tools without a sprite in the styles.
    if (const auto sample = SampleOf(tool); sample && !button.icon) button.icon = pieces.ConstructIcon(*sample);
    return button;
}

/// Selects a tool, or deselects it if it is selected already. Some tools change the whole level at once.
void ToolPalette::Choose(const FeatureControlId& tool) {
    const FeatureControl* chosen = level.TryGetFeatureControl(tool);
    // A global tool without a configuration works as a switch: the command carries the opposite of
    // its present state.
    if (chosen && chosen->GlobalActions && !chosen->GlobalActions->IsConfigurable())
        level.Action(UseGlobalFeatureControlCommand{tool, !chosen->GlobalActions->IsActive(level.Game())});
    const FeatureControlId& active = level.ActiveFeatureControl();
    level.Action(SetActivateFeatureControlCommand(tool == active ? FeatureControlId::Empty() : tool));
    // Deselecting a tool records it as well, so the element's button keeps that look. Global tools
    // are not recorded.
    if (!chosen || !chosen->GlobalActions) lastTools[tool.FeatureId] = tool;
    // Must stay last: drawing clears the panel, and `tool` refers to the id held by the handler of
    // the pressed button.
    Draw();
}

/// Adds a button for each element, with the look of the element's last selected tool, and shows all tools of the
/// selected element.
void ToolPalette::Draw() {
    panel.Clear();
    // The level must have a control for the given id, since its hint is read without a check.
    const auto mode = [this](const FeatureControlId& id) {
        const std::string& name = level.TryGetFeatureControl(id)->UserHint;
        return ToolWindow::Button{
            .text = name, .onPressed = [this, id] { Choose(id); }, .isMarked = level.IsOn(id), .isSwitch = true};
    };
    const FeatureControl* active = Active();
    // The middle entry has no handler; it only shows the hint of the active tool.
    const std::vector<ToolWindow::Button> modes{
        mode(ConfigurateElement()), {active ? styles->GetHint(*active) : "", {}}, mode(RemoveElement())};
    if (isWide) {
        panel.SetHead(modes, 70);
        panel.AddLine("", 100); // room for the tools that float above the first row
    } else {
        panel.SetFoot(modes, 70);
    }
    if (const std::string refusal = active && isRefused ? styles->GetRefusal(active->Id) : ""; !refusal.empty())
        panel.AddLine(refusal, isWide ? 110 : 60);
    std::vector<ToolWindow::Button> elementTools, elements;
    std::string chosenElement;
    const FeatureControl* previous = nullptr;
    // Tools of one element must be adjacent in the list, as each is compared only with the one
    // before. The order A, A, B gives two buttons, but A, B, A would give three.
    for (const FeatureControl& tool : level.Controls()) {
        if ((!tool.CellActions && !tool.BorderActions) || !level.HasButton(tool)) continue;
        const bool isActive = active && active->Id.FeatureId == tool.Id.FeatureId;
        if (isActive) elementTools.push_back(ButtonFor(tool));
        if (!previous || previous->Id.FeatureId != tool.Id.FeatureId) {
            const auto lastTool = lastTools.find(tool.Id.FeatureId);
            // Falls back to the element's first listed tool if none was selected yet, or if the
            // level no longer knows the recorded one.
            const FeatureControl* shownTool =
                lastTool == lastTools.end() ? nullptr : level.TryGetFeatureControl(lastTool->second);
            elements.push_back(ButtonFor(shownTool ? *shownTool : tool));
            // ButtonFor() marks the button only if the shown tool itself is active; here any
            // active tool of the element counts. The text becomes the group's hint, by which
            // PlaceGroup() finds the button later.
            elements.back().isMarked = isActive;
            elements.back().text = styles->GetGroupHint(tool);
            if (isActive) chosenElement = elements.back().text;
        } else { // the button stands for several tools, which a right click shows, too
            // Replaces the handler that would open the configuration by the one that selects the
            // shown tool, which brings up the group.
            elements.back().configure = elements.back().onPressed;
            elements.back().isConfigurable = false;
        }
        previous = &tool;
    }
    panel.AddGrid(elements, isWide ? 8 : 10, isWide ? 120 : 90);
    ShowGroup(std::move(elementTools), chosenElement);
}

void ToolPalette::ShowGroup(std::vector<ToolWindow::Button> tools, const std::string& element) {
    constexpr std::size_t MaxColumns = 10;
    constexpr Base::Vector2 ButtonSize(110, 100), Edge(8, 8); // as in the palette
    // The old window goes first, so none remains when the element has a single tool or nothing is
    // selected.
    group.reset();
    if (tools.size() < 2) return;
    // One column more than the tools need leaves room for the closing button. Three tools give 4
    // columns and 1 row; twelve give 11 columns, and their 13 buttons take 2 rows.
    const std::size_t columns = std::min(tools.size(), MaxColumns) + 1;
    tools.push_back({"×", [this] {
                         level.Action(SetActivateFeatureControlCommand(FeatureControlId::Empty()));
                         Draw();
                     }});
    const std::size_t rows = (tools.size() + columns - 1) / columns;
    group.emplace("Group", Base::Vector2(),
                  Base::Vector2(static_cast<float>(columns) * ButtonSize.x, static_cast<float>(rows) * ButtonSize.y) +
                      Edge);
    group->AddGrid(tools, columns, ButtonSize.y - Edge.y);
    placement.Start([this, element] { return PlaceGroup(element); });
}

/// Buttons get their final positions at the end of the frame.
Engine::Routine ToolPalette::PlaceGroup(std::string element) {
    // `element` is a copy because the routine goes on after its caller has returned. The group and
    // the panel are checked only after the wait, as either may have changed meanwhile.
    co_await Engine::EndOfFrame();
    const Engine::SceneObject* button = panel.Find(element);
    if (!group || !button || !panel.IsShown()) co_return;
    group->Show(true);
    group->PlaceBeside(button->Rectangle()->WorldCorners()[1].XY(), {1, 1});
}

} // namespace Puzzle::Match3
