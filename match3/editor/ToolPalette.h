#pragma once

#include "engine/time/OwnRoutine.h"
#include "match3/editor/EditedLevel.h"
#include "match3/tools/ToolWindow.h"

#include <optional>
#include <unordered_map>

namespace Puzzle::Match3 {

class FeatureControlIconFactory;
class IObjectIconFactory;

/// Tools of the level editor. There is one button for each element, with the look of the element's last selected tool.
/// All tools of the selected element float above its button.
class ToolPalette final {
public:
    ToolPalette(EditedLevel& level, IObjectIconFactory& pieces, ToolWindow& panel, bool isWide);

    void Draw();
    void Show(bool isShown);
    /// The chosen tool, which clicks on the board use, or null.
    const FeatureControl* Active() const;
    /// The tool's picture, colour and label, as designers set them.
    ToolWindow::Button MakeStyledButton(const FeatureControl& tool);
    /// Sets whether the level has refused the last stroke of the chosen tool. The palette then says why.
    void SetRefused(bool newIsRefused);

private:
    ToolWindow::Button ButtonFor(const FeatureControl& tool);
    void Choose(const FeatureControlId& tool);
    void ShowGroup(std::vector<ToolWindow::Button> tools, const std::string& element);
    Engine::Routine PlaceGroup(std::string element);

    EditedLevel& level;
    IObjectIconFactory& pieces;
    ToolWindow& panel;
    const bool isWide;
    const std::shared_ptr<const FeatureControlIconFactory> styles;
    std::optional<ToolWindow> group;                           // the tools of the chosen element
    std::unordered_map<FeatureId, FeatureControlId> lastTools; // last selected tool of each element
    bool isRefused = false;
    Engine::OwnRoutine placement;
    Base::Connection toolChange;
};

} // namespace Puzzle::Match3
