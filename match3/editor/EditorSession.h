#pragma once

#include "engine/scene/Component.h"
#include "match3/editor/BoardMarks.h"
#include "match3/editor/DataForm.h"
#include "match3/editor/EditorInput.h"
#include "match3/editor/EditorPages.h"
#include "match3/editor/EmitEditor.h"
#include "match3/editor/GuideEditor.h"
#include "match3/editor/LevelEditor.h"
#include "match3/editor/ToolPalette.h"
#include "match3/session/Session.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/binding/ViewFactoryContract.h"

#include <map>
#include <optional>

namespace Puzzle::Match3 {

class Match3Service;

/// Arguments of the editor's session.
struct EditorSessionArgs {
    LevelEditor& editor;
    Match3Service& service;
    // Level to open, once the one in the editor is saved. Null: continue with the one in the editor.
    std::string nextUid = {};
    std::shared_ptr<const LevelData> nextLevel = nullptr;
};

/// Replaces the current session by the editor.
void OpenEditor(const EditorSessionArgs& args, IMatch3SessionsController& controller);

/// Screen of the level editor: the board as players see it, with marks for designers, the panel of the level above it,
/// and the tools below.
class Match3EditorSession final : public Engine::Component, public IMatch3Session, public IGameController {
public:
    void Init(const EditorSessionArgs& args);
    void StartSession(IMatch3SessionsController& sessionsController, std::shared_ptr<IMatch3SessionData> data) override;
    void StopSession() override;

    /// No time passes in the editor, and views can't change the level.
    void Tick(DeltaTime) override {}
    void Action(std::shared_ptr<const ICommand>) override {}

protected:
    void Update() override;

private:
    void SubscribeToLevel();
    void SubscribeToInput();
    void MakePanels();
    void ShowBoard();
    void PlaceBoard() const;
    bool IsScreenWide() const;
    /// Called when the size of the screen has changed.
    void FitScreen();
    void Refresh();
    void ShowMarks();

    /// Hides the panels while the presets or the tutorial are edited, since other actions would discard unsaved input
    /// there. Only the goals stay.
    void ShowPanels(bool areShown);
    /// True while a window is open that takes all touches and keys.
    bool IsWindowOpen() const;

    // --- tools
    /// Opens the config that the tool has for the whole level, or the tool's own window.
    void Configure(const FeatureControlId& tool);
    template <class Type>
    Type CommandTypeFor(const HeldKeys& keys, Type more, Type less) const;
    void Click(const EditorInput::Click& click);
    void ShowConnections(CellPosition cell);
    void Connect(CellPosition from, CellPosition to, const HeldKeys& keys);
    /// Whether a click with these keys opens the form of an element.
    bool OpensForm(const HeldKeys& keys) const;
    void UseOnCell(CellPosition cell, const HeldKeys& keys);
    void UseOnBorder(BorderPosition border, const HeldKeys& keys);
    using Forms = std::map<std::string, DataForm>; // one for each kind of record
    /// Closes the forms of the elements in this line and in those after it.
    void HideFormsFrom(CoordGridDirection direction, int line);
    template <class Command>
    void ShowForm(const std::shared_ptr<AbstractData::IValue>& value, Command command);
    /// Saves what was entered in forms and in the editors of presets and of the tutorial.
    void SaveInput();
    void OpenForm(Forms& forms, const std::shared_ptr<AbstractData::IValue>& value,
                  std::function<void(const DataForm::Record&)> save, CellPosition cell = CellPosition::Invalid);
    void UseKey(Engine::Key key);

    std::optional<EditorSessionArgs> args;
    LevelEditor* editor = nullptr;
    Match3Service* service = nullptr;
    IMatch3SessionsController* controller = nullptr;
    std::unique_ptr<IViewFactory> views;
    std::optional<BoardMarks> marks;
    Engine::Ref<EditorInput> input;
    std::optional<ToolWindow> levelPanel, goalsPanel, toolPanel;
    std::optional<ToolPalette> tools;
    std::optional<EditorPages> pages;
    Forms levelForms, cellForms; // cellForms: for elements in cells and on borders
    std::optional<EmitEditor> emission;
    std::optional<GuideEditor> guide;
    Base::Connections events, boardEvents;

    bool isWide = false;      // the panels stand beside the board instead of above and below it
    bool needsRefresh = true; // what is shown of the level must be updated
    std::optional<EditorInput::Target> hovered;
    std::vector<BoardMarks::Mark> connections; // first cell of a connection that is being drawn, and cells that fit
};

} // namespace Puzzle::Match3
