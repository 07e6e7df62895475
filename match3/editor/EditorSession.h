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

/// Where the editor shows itself.
struct EditorPlace {
    LevelEditor& editor;
    Match3Service& service;
    // A level to go on with, once the one in work is saved. Null: that one.
    std::string wantedUid = {};
    std::shared_ptr<const LevelData> wanted = nullptr;
};

/// Shows the editor in place of the present session.
void OpenEditor(const EditorPlace& place, IMatch3SessionsController& controller);

/// The screen of the level editor: the board as players see it, with what only designers see; above it the level as a
/// whole, and below it the tools.
class Match3EditorSession final : public Engine::Component, public IMatch3Session, public IGameController {
public:
    void Init(const EditorPlace& place);
    void StartSession(IMatch3SessionsController& sessionsController, std::shared_ptr<IMatch3SessionData> data) override;
    void StopSession() override;

    /// Time stands still. What is done to the level is no matter of the views.
    void Tick(DeltaTime) override {}
    void Action(std::shared_ptr<const ICommand>) override {}

protected:
    void Update() override;

private:
    void FollowLevel();
    void FollowPointer();
    void MakePanels();
    void ShowBoard();
    void PlaceBoard() const;
    /// On a computer's screen the panels stand beside the board, else above and below it.
    bool IsWide() const;
    void Refresh();
    void ShowMarks();

    /// Not while the presets or the guide are edited: what is typed there would be lost. Only the goals stay.
    void ShowPanels(bool areShown);
    /// Which take all touches and keys.
    bool IsWindowOpen() const;

    // The tools.
    /// Opens what the tool has to set for the whole level, or its own window.
    void Configure(const FeatureControlId& tool);
    template <class Type>
    Type MeaningOf(const HeldKeys& keys, Type more, Type less) const;
    void Click(const EditorInput::Click& click);
    void ShowConnections(CellPosition cell);
    void Connect(CellPosition from, CellPosition to, const HeldKeys& keys);
    void UseOnCell(CellPosition cell, const HeldKeys& keys);
    void UseOnBorder(BorderPosition border, const HeldKeys& keys);
    template <class Command>
    void ShowForm(const std::shared_ptr<AbstractData::IValue>& value, Command command);
    /// One for each kind of record.
    void OpenForm(const std::shared_ptr<AbstractData::IValue>& value,
                  std::function<void(const DataForm::Record&)> save);
    void UseKeys();

    std::optional<EditorPlace> place;
    LevelEditor* editor = nullptr;
    Match3Service* service = nullptr;
    IMatch3SessionsController* controller = nullptr;
    std::unique_ptr<IViewFactory> views;
    std::optional<BoardMarks> marks;
    Engine::Ref<EditorInput> input;
    std::optional<ToolWindow> levelPanel, goalsPanel, toolPanel;
    std::optional<ToolPalette> tools;
    std::optional<EditorPages> pages;
    std::map<std::string, DataForm> forms;
    std::optional<EmitEditor> emission;
    std::optional<GuideEditor> guide;
    Base::Connections events, ofBoard;

    bool isOld = true; // what is shown of the level
    std::optional<EditorInput::Place> hovered;
    std::vector<BoardMarks::Mark> connections; // the first cell of what is being drawn, and those that suit it
};

} // namespace Puzzle::Match3
