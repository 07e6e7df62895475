/*
 * Runs the level editor as a session of the game: the level is drawn with the game's own views,
 * while mouse and keys become commands for the edited level. StartSession() builds the windows and
 * tools, then subscribes to the level and the input. Clicks and strokes end in UseOnCell(),
 * UseOnBorder() or Connect(), which send commands to editor->Edited. Its Changed event sets
 * needsRefresh, and the next Update() redraws marks and pages, while a reload also rebuilds the
 * board's views in ShowBoard(). Forms keep the command they will send, so they must close when its
 * cell moves or another level opens.
 */
#include "match3/editor/EditorSession.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Sprite.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/window/Screen.h"
#include "match3/editor/FeatureControlIconFactory.h"
#include "match3/editor/ShapeTools.h"
#include "match3/rules/board/CellType.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/board/TilemapController.h"
#include "puzzle/editor/EditorValues.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Engine::App;
using Engine::Key;

namespace {

// Shares of the screen's height: the board is between these two, and the panels are above and below it.
constexpr float BoardFrom = 0.31f, BoardTo = 0.79f;
// The first four pairs serve narrow screens, where the panels stand above and below the board. The
// wide sizes serve the layout of MakePanels() with a panel at each side, where the goals are as
// wide as a side panel.
constexpr Base::Vector2 LevelPanelAt(0, 970), LevelPanelSize(1125, 490), ToolPanelAt(0, -848), ToolPanelSize(1125, 740),
    WidePanelSize(1250, 2436), GoalsAt(0, 1170), GoalsSize(1125, 92), WideGoalsSize(WidePanelSize.x, 112);

// The alpha values stay well below 1, so that the elements under a mark remain visible.
constexpr Base::Color FitColor(0.2f, 1, 0.3f, 0.35f), MisfitColor(1, 0.2f, 0.2f, 0.35f),
    ConnectionColor(0.3f, 0.6f, 1, 0.35f), ConnectionStartColor(1, 0.85f, 0.2f, 0.5f);

/// Creates the views of the game, except for panels that belong to the player's screen.
class EditorViewFactory final : public IViewFactory {
public:
    // Keeps a reference to the game's factory, which must outlive this object.
    explicit EditorViewFactory(IViewFactory& gameFactory) : gameFactory(gameFactory) {}

    ViewBinding* Construct(const EntityTypeId& typeId) override {
        // The type is compared by kind and name, so other board components still get their views
        // from the game's factory.
        const bool isPanel =
            typeId == EntityTypeId{EntityType::BoardComponent, std::string(LevelObjectivesBoardComponentData::Name)};
        return isPanel ? nullptr : gameFactory.Construct(typeId);
    }
    void Clean() override { gameFactory.Clean(); }

private:
    IViewFactory& gameFactory;
};

// True if at least one of the wanted keys is among the given ones. A shortcut that needs two keys
// together therefore takes two calls joined by &&, as in IsForcedRemoval().
bool Has(const HeldKeys& keys, std::initializer_list<Key> wanted) {
    return std::ranges::any_of(wanted, [&](Key key) { return std::ranges::find(keys, key) != keys.end(); });
}
/// True if the topmost element must be removed, whatever the tool is.
bool IsForcedRemoval(const HeldKeys& keys) {
    return Has(keys, {Key::Mouse1}) && Has(keys, {Key::LeftShift, Key::RightShift});
}
// Asks for the state of the keyboard now, whereas Has() looks at the keys that came with a click
// or stroke.
bool IsHeld(std::initializer_list<Key> wanted) {
    return std::ranges::any_of(wanted, [](Key key) { return App().input.IsHeld(key); });
}

} // namespace

// The session data is null because the editor gets its input from args; StartSession() ignores
// that parameter.
void OpenEditor(const EditorSessionArgs& args, IMatch3SessionsController& controller) {
    controller.LaunchSession<Match3EditorSession>(args, nullptr);
}

// Must run before StartSession(), which uses both pointers at once. They point to the objects that
// the arguments refer to, not to copies, so the level editor and the service must outlive the
// session.
void Match3EditorSession::Init(const EditorSessionArgs& newArgs) {
    args.emplace(newArgs);
    editor = &args->editor;
    service = &args->service;
}

void Match3EditorSession::StartSession(IMatch3SessionsController& sessionsController,
                                       std::shared_ptr<IMatch3SessionData>) {
    // Kept for FitScreen(), which launches the next session through it, and for the pages.
    controller = &sessionsController;
    editor->IsTried = false;
    service->userInput.Object().SetActive(false); // input of players
    App().content.configs.Add<FeatureControlIconFactory>();
    // Wraps the game's factory and is handed to PrepareView() in ShowBoard(), so it must exist
    // before the board is shown.
    views = std::make_unique<EditorViewFactory>(service->viewFactory);
    Engine::SceneObject& game = service->gameView.Object();
    marks.emplace(game, service->camera.Camera(),
                  [this](CoordGridDirection direction, int line, Base::Vector2 screenPoint) {
                      // The pages are created further down. That is fine because this runs when a
                      // line is used, not while the marks are being built.
                      pages->ShowLineMenu(direction, line, screenPoint);
                  });
    input = &game.AddChild("Editor").Add<EditorInput>();
    isWide = IsScreenWide();
    // Needs isWide, and must come before the tools and pages, which keep using the panels made
    // here.
    MakePanels();
    tools.emplace(editor->Edited, service->iconFactory, *toolPanel, isWide);
    emission.emplace(editor->Edited, service->iconFactory);
    guide.emplace(editor->Edited, *marks);
    pages.emplace(EditorPages::Screen{*editor, *service, *controller, *levelPanel, *goalsPanel, isWide,
                                      [this](const FeatureControl& tool) { return tools->MakeStyledButton(tool); }});
    ShowPanels(true);

    SubscribeToLevel();
    SubscribeToInput();
    ShowBoard();
    events += App().screen.Changed.Subscribe([this] { FitScreen(); });
    pages->ResetSeedField();
    tools->Draw();
    // Opening goes through LeaveLevel(), so that the level still in the editor is dealt with
    // first. It comes last because the reload it causes uses the tools, pages and windows created
    // above.
    if (args->nextLevel) pages->LeaveLevel([this] { editor->OpenExternal(args->nextUid, args->nextLevel); });
}

void Match3EditorSession::SubscribeToLevel() {
    events += editor->SaveInput.Subscribe([this] { SaveInput(); });
    events += editor->OtherLevelOpened.Subscribe([this] {
        for (auto* forms : {&levelForms, &cellForms}) // they would change the new level
            for (auto& [kind, form] : *forms) form.Hide();
    });
    events += editor->Edited.Reloaded.Subscribe([this] {
        // Everything here that shows the old state is closed or drawn anew. The board needs new
        // views as well, because the old ones belong to the game that was replaced.
        emission->Hide(); // its data belongs to the old state of the level
        guide->Hide();
        pages->ResetSeedField();
        tools->Draw();
        ShowBoard();
    });
    events += editor->Edited.LinesMoved.Subscribe(
        [this](CoordGridDirection direction, int line) { HideFormsFrom(direction, line); });
    // Sets a flag instead of drawing, so that several changes within one frame lead to a single
    // Refresh() in Update().
    events += editor->Edited.Changed.Subscribe([this] { needsRefresh = true; });
    events += editor->Edited.ActiveFeatureControlChanged.Subscribe([](const FeatureControlId& active) {
        Engine::Log::Message(Base::Format("id={0}, featureId={1}, featureType={2}", active.ControlId,
                                          active.FeatureId.Name, active.FeatureId.Type.ToString()));
    });
    events += editor->Edited.EditFeatureControlConfig.Subscribe([this](const FeatureControlId& id) { Configure(id); });
}

void Match3EditorSession::SubscribeToInput() {
    // Each press counts, also if a whole shortcut is pressed and released while the last one is still carried out.
    events += App().input.KeyPressed.Subscribe([this](Key key) { UseKey(key); });
    events += input->Clicked.Subscribe([this](const EditorInput::Click& click) { Click(click); });
    events += input->Drag.Subscribe([this](CellPosition cell, auto& keys) { UseOnCell(cell, keys); });
    events += input->BorderDrag.Subscribe([this](BorderPosition border, auto& keys) { UseOnBorder(border, keys); });
    events += input->DragStart.Subscribe([this](CellPosition cell) { ShowConnections(cell); });
    events += input->DragEnd.Subscribe(
        [this](CellPosition from, CellPosition to, const HeldKeys& keys) { Connect(from, to, keys); });
    events += input->Hovered.Subscribe([this](auto& target) {
        hovered = target;
        if (!guide->IsChoosing()) ShowMarks(); // else the designer could not drag the text
    });
}

void Match3EditorSession::MakePanels() {
    if (!isWide) {
        levelPanel.emplace("Level", LevelPanelAt, LevelPanelSize);
        goalsPanel.emplace("Goals", GoalsAt, GoalsSize);
        toolPanel.emplace("Tools", ToolPanelAt, ToolPanelSize);
        return;
    }
    levelPanel.emplace("Level", Base::Vector2(), WidePanelSize);
    toolPanel.emplace("Tools", Base::Vector2(), WidePanelSize);
    // The anchor is the middle of the screen's left edge. An offset of half the width, 1250 / 2 =
    // 625, puts the panel's edge exactly on the screen's edge. The tools mirror this at the right
    // with -625.
    levelPanel->Area().Place({0, 0.5f}, {WidePanelSize.x / 2, 0}, WidePanelSize);
    goalsPanel.emplace("Goals", Base::Vector2(), WideGoalsSize);
    // Anchored to the top left corner: the centre is 625 to the right and 112 / 2 = 56 down, so
    // the goals touch both edges.
    goalsPanel->Area().Place({0, 1}, {WideGoalsSize.x / 2, -WideGoalsSize.y / 2}, WideGoalsSize);
    toolPanel->Area().Place({1, 0.5f}, {-WidePanelSize.x / 2, 0}, WidePanelSize);
}

void Match3EditorSession::StopSession() {
    // The subscriptions go first, since their handlers use the windows and tools destroyed below.
    events.Clear();
    boardEvents.Clear();
    service->ClearView();
    if (input) input->Object().Destroy();
    marks.reset();
    pages.reset();
    tools.reset();
    for (auto* panel : {&levelPanel, &goalsPanel, &toolPanel}) panel->reset();
    levelForms.clear();
    cellForms.clear();
    emission.reset();
    guide.reset();
    // Gives the input back to players, which StartSession() had switched off.
    service->userInput.Object().SetActive(true);
    // Must stay last: it destroys the object that this component belongs to.
    Object().Destroy();
}

void Match3EditorSession::Update() {
    // The flag is cleared before Refresh() runs, so a change made during the refresh is not lost
    // but leads to another one in the next frame.
    if (std::exchange(needsRefresh, false)) Refresh();
    // The panels follow the windows of presets and tutorial by comparison in each frame. However
    // such a window was closed, by its own button, by a reload or by a save, the panels come back
    // without being told.
    if (const bool arePanelsFree = !emission->IsShown() && !guide->IsShown(); arePanelsFree != toolPanel->IsShown())
        ShowPanels(arePanelsFree);
    pages->Update();
}

void Match3EditorSession::ShowPanels(bool areShown) {
    levelPanel->Show(areShown);
    goalsPanel->Show(!areShown);
    tools->Show(areShown);
    marks->ShowRulers(areShown);
    // The marks and pages depend on which panels are visible, so they are drawn again in the next
    // Update().
    needsRefresh = true;
    if (!areShown) pages->Close(); // they would cover the editor that is opening
}

bool Match3EditorSession::IsWindowOpen() const { return pages->IsOpen() || emission->IsShown() || guide->IsShown(); }

void Match3EditorSession::UseKey(Key key) {
    // The event also comes for a key that is kept down; WentDown() tells a new press from such
    // repeats.
    const bool isRepeated = !App().input.WentDown(key);
    if (isRepeated || App().input.IsTyping() || IsWindowOpen()) return;
    // Undo and redo need Ctrl and Shift together with the letter; Ctrl with Z alone does nothing
    // here.
    const bool isHistoryModifierHeld =
        IsHeld({Key::LeftControl, Key::RightControl}) && IsHeld({Key::LeftShift, Key::RightShift});
    if (key == Key::Left)
        pages->Move(-1);
    else if (key == Key::Right)
        pages->Move(1);
    else if (isHistoryModifierHeld && key == Key('z'))
        editor->Edited.TryUndo();
    else if (isHistoryModifierHeld && key == Key('y'))
        editor->Edited.TryRedo();
}

// --- the board

void Match3EditorSession::ShowBoard() {
    // Builds the views anew for the current game. Called at the start and after each reload, when
    // the previous views and cells no longer belong to the level.
    GameView& view = service->gameView;
    const Game& game = editor->Edited.Game();
    if (view.IsEnabled()) view.Destroy();
    // This session is passed as the game's controller, and its Tick() and Action() are empty, so
    // the views show the level without running it. The view context is used right after this call,
    // so the order matters.
    service->PrepareView(*this, nullptr, views.get());
    view.Init(game, service->viewContext);
    view.FinishInit();
    // The input turns screen points into cells and borders of this board, so it must get the new
    // one after every reload.
    input->Init(service->camera.Camera(), game.Board());
    PlaceBoard();

    // The old subscriptions belong to cells of the previous board. The new handlers hold
    // references to cells, so they must not outlive the board shown now.
    boardEvents.Clear();
    for (const Cell& cell : game.Board().AllCells())
        if (const auto* kind = cell.GetComponent<ICellTypeCellComponent>())
            boardEvents += kind->TypeChanged.Subscribe([this, &cell](CellType type) {
                // The common tiles are for active cells of any type except Bank. A cell that
                // becomes inactive or turns into Bank loses its common tile.
                const bool isCommon = cell.IsActive() && type != CellType::Bank;
                service->viewContext.CommonTilemapController().OnTryChange(cell.Position(), isCommon);
                service->viewContext.BankTilemapController().OnTryChange(cell.Position(), false);
            });
}

bool Match3EditorSession::IsScreenWide() const {
    constexpr float MinAspect = 1.6f; // on less wide screens, the board would not fit between the panels
    // For example, 1920 x 1080 has the aspect 1.78 and is wide, while 1024 x 768 has 1.33 and is
    // not.
    return service->camera.Camera().Aspect() >= MinAspect;
}

void Match3EditorSession::FitScreen() {
    // As long as the layout stays the same, a new size needs only a new scale and position of the
    // board.
    if (IsScreenWide() == isWide) return PlaceBoard();
    // Must come before the new session, since stopping this one destroys the forms with whatever
    // was typed there.
    SaveInput();
    // No next level is given, so the new session continues with the level in the editor. Nothing
    // may follow this call, because it replaces this session.
    OpenEditor({*editor, *service}, *controller); // a new session, with its panels in other places
}

/// Makes the board, with its numbers, fill the space between the panels. On a wide screen, the size of the cells
/// depends only on whether it is a bank level.
void Match3EditorSession::PlaceBoard() const {
    constexpr float Rulers = 1.4f, Presets = 0.4f /*of generators, above them*/, WideSize = 7.5f, WideSizeOfBank = 9.5f;
    Engine::Camera& camera = service->camera.Camera();
    const Board& board = editor->Edited.Board();
    const auto width = static_cast<float>(board.Width()), height = static_cast<float>(board.Height());
    const Base::Vector2 cameraPosition = camera.Object().Position().XY();
    Base::Vector2 middle;
    if (isWide) {
        const bool isBank = IsBankLevel(board);
        // The orthographic size is half of the visible height, so 7.5 shows 15 cells from top to
        // bottom, and 9.5 shows 19 for a bank level.
        camera.orthographicSize = isBank ? WideSizeOfBank : WideSize;
        // The point of the board that must lie at the centre of the screen. For 9 x 9 cells it is
        // (4, 3.5), or (4, 3) for a bank level; a lower point here moves the board up.
        middle = {(width - 1) / 2, (height - 2) / 2 - (isBank ? 0.5f : 0)};
    } else {
        // How many cells the full height of the screen must show, so that the board fits both
        // ways. For 9 x 9 cells and the aspect 0.5, the height needs 10.8 / 0.48 = 22.5 and the
        // width 10.4 / 0.5 = 20.8. The larger one, 22.5, wins.
        const float cellsSeen =
            std::max((height + Rulers + Presets) / (BoardTo - BoardFrom), (width + Rulers) / camera.Aspect());
        camera.orthographicSize = cellsSeen / 2;
        // The strip for the board has its middle at 0.55 of the screen, a little above the centre.
        // With 22.5 cells seen, the board goes up by 0.05 * 22.5 = 1.125 cells.
        const float shift = ((BoardFrom + BoardTo) / 2 - 0.5f) * cellsSeen;
        middle = {(width - 1.6f) / 2, (height - 0.4f + Presets) / 2 - shift};
    }
    // The board is moved and the camera stays, so that the chosen point comes under the camera.
    service->gameView.Object().SetPosition(Base::Vector3(cameraPosition - middle));
}

void Match3EditorSession::Refresh() {
    marks->Show(editor->Edited.Board());
    ShowMarks();
    pages->Draw();
}

/// Marks where the selected tool would place its element, and whether the element fits there. While a connection is
/// drawn, marks the cells that fit.
void Match3EditorSession::ShowMarks() {
    // While the tutorial's editor lets the designer choose on the board, it draws the marks
    // itself.
    if (guide->IsChoosing()) return guide->ShowOnBoard();
    // Starts with the cells of a connection being drawn, so that moving the mouse does not wipe
    // them out.
    std::vector<BoardMarks::Mark> newMarks = connections;
    const Board& board = editor->Edited.Board();
    const FeatureControl* tool = tools->Active();
    // False also for a position outside the board, where GetBorder() gives null; the preview then
    // gets no position.
    const bool hasBorder = tool && tool->BorderActions && hovered && board.GetBorder(hovered->Border);
    marks->BorderPreview().Show(tool && tool->BorderActions);
    marks->BorderPreview().SetPreviewPosition(hasBorder ? std::optional(hovered->Border) : std::nullopt);
    const bool isForElements = tool && tool->Id.FeatureId.Type == FeatureType::CellObject;
    // A sample is needed to ask a cell whether the element fits. Without one, or with the mouse
    // off the board, no preview is added.
    const ICellObject* sample = isForElements && hovered ? editor->Edited.GetSample(*tool) : nullptr;
    const Cell* cell = sample ? board.GetCell(hovered->Cell) : nullptr;
    if (cell) {
        const Base::Color color = cell->CanAttach(*sample) ? FitColor : MisfitColor;
        newMarks.push_back({hovered->Cell, color});
        // An element can cover more cells than the one under the mouse. With the mouse at (2, 3)
        // and an offset of (1, 0), cell (3, 3) is marked too. The answer for the main cell colours
        // them all, and cells outside the board are left out.
        for (const CellOffset offset : sample->SlavesOffsets())
            if (board.GetCell(hovered->Cell + offset)) newMarks.push_back({hovered->Cell + offset, color});
    }
    marks->ShowMarks(newMarks);
}

// --- tools

void Match3EditorSession::Configure(const FeatureControlId& id) {
    // These two ids open windows of their own, so they are checked before any tool is looked up.
    if (id.FeatureId == PresetWindow()) return emission->Show();
    if (id.FeatureId == GuideWindow()) return guide->Show();
    EditedLevel& level = editor->Edited;
    const FeatureControl* tool = level.TryGetFeatureControl(id);
    const auto record =
        tool && tool->GlobalActions ? tool->GlobalActions->GetConfiguration(level.Game()) : DataForm::Record();
    // An unknown tool, one without global actions and one without a config all end here, and no
    // form opens.
    if (!record) return;
    // The id is copied, not the pointer to the tool, because the form may be saved much later. The
    // level is held by reference and belongs to the editor, which outlives the form.
    OpenForm(levelForms, record, [&level, id](const DataForm::Record& changed) {
        level.Action(UseGlobalFeatureControlCommand{id, changed});
    });
}

/// Uses the selected tool on a border or a cell. A long press makes the tool's element one step weaker, or removes it.
void Match3EditorSession::Click(const EditorInput::Click& click) {
    const FeatureControl* tool = tools->Active();
    if (click.IsLong) {
        if (tool && tool->CellActions && Has(click.Keys, {Key::Mouse0}))
            editor->Edited.Action(
                UseCellFeatureControlCommand{tool->Id, CellFeatureControlCommandType::DecrementCell, click.Cell});
        return;
    }
    // A forced removal goes to the cell even if a tool for borders is selected. So does a click in
    // the mode Edit, where UseOnCell() passes the cell on to the tutorial.
    if (tool && tool->BorderActions && !IsForcedRemoval(click.Keys) && editor->Edited.Mode != ChangeEditorMode::Edit)
        return UseOnBorder(click.Border, click.Keys);
    UseOnCell(click.Cell, click.Keys);
}

/// Marks the cell where a stroke begins, and those that can be connected with it.
void Match3EditorSession::ShowConnections(CellPosition cell) {
    const FeatureControl* tool = tools->Active();
    const Cell* from = editor->Edited.Board().GetCell(cell);
    // Only the tool named Portal gets these marks. Connect() has no such limit and sends its
    // command for any tool with cell actions.
    if (!tool || tool->Id.FeatureId.Name != "Portal" || !from) return;
    connections = {{cell, ConnectionStartColor}};
    for (const Cell& other : editor->Edited.Board().AllCells())
        if (tool->CellActions->IsAvailableConnect(*from, other))
            connections.push_back({other.Position(), ConnectionColor});
    ShowMarks();
}

void Match3EditorSession::Connect(CellPosition from, CellPosition to, const HeldKeys& keys) {
    // The marks go away first, whether or not the stroke leads to a command.
    connections.clear();
    ShowMarks();
    const FeatureControl* tool = tools->Active();
    if (!tool || !tool->CellActions || editor->Edited.Mode == ChangeEditorMode::Edit ||
        editor->Edited.IsOn(RemoveElement()) || !Has(keys, {Key::Mouse0}))
        return;
    // Action() tells whether the level took the command. A refused connection is shown by the
    // tools, and the next successful one clears that sign.
    tools->SetRefused(!editor->Edited.Action(ConnectCellsFeatureControlCommand{tool->Id, from, to}));
}

/// The left mouse button adds, or removes while the mode RemoveElement() is on. The right one removes. Others do
/// nothing.
template <class Type>
Type Match3EditorSession::CommandTypeFor(const HeldKeys& keys, Type more, Type less) const {
    // The left button is checked first, so it decides if both are held. For cells, it gives
    // IncrementCell normally and DecrementCell in the removal mode.
    if (Has(keys, {Key::Mouse0})) return editor->Edited.IsOn(RemoveElement()) ? less : more;
    return Has(keys, {Key::Mouse1}) ? less : Type::Invalid;
}

// Ctrl with the left button works like the mode ConfigurateElement() for a single click. The right
// button never opens a form.
bool Match3EditorSession::OpensForm(const HeldKeys& keys) const {
    return Has(keys, {Key::Mouse0}) &&
           (editor->Edited.IsOn(ConfigurateElement()) || Has(keys, {Key::LeftControl, Key::RightControl}));
}

void Match3EditorSession::UseOnCell(CellPosition cell, const HeldKeys& keys) {
    EditedLevel& level = editor->Edited;
    const bool isLeftButton = Has(keys, {Key::Mouse0});
    // In this mode a cell is chosen for the tutorial and the level's elements stay untouched, so
    // this comes before all tools.
    if (level.Mode == ChangeEditorMode::Edit) {
        if (isLeftButton) level.Action(CellSelectionGuideControlCommand(cell));
        return;
    }
    using enum CellFeatureControlCommandType;
    // Comes before the check of the tool, because it needs no cell actions: a tool for borders, or
    // none, does not prevent it.
    if (IsForcedRemoval(keys))
        return void(
            level.Action(UseCellFeatureControlCommand{level.ActiveFeatureControl(), DecrementCellForced, cell}));
    const FeatureControl* tool = tools->Active();
    if (!tool || !tool->CellActions) return;
    // Ctrl is checked before Alt, so with both held the form opens and
    // ModifyCellFeatureControlCommand is not sent.
    if (OpensForm(keys))
        ShowForm(tool->CellActions->GetConfiguration(cell),
                 UseCellFeatureControlCommand{tool->Id, SetConfiguration, cell});
    else if (isLeftButton && Has(keys, {Key::LeftAlt, Key::RightAlt}))
        level.Action(ModifyCellFeatureControlCommand{tool->Id, cell});
    else
        level.Action(UseCellFeatureControlCommand{tool->Id, CommandTypeFor(keys, IncrementCell, DecrementCell), cell});
}

void Match3EditorSession::UseOnBorder(BorderPosition border, const HeldKeys& keys) {
    const FeatureControl* tool = tools->Active();
    // Strokes along borders arrive here directly, without the checks in Click(), so the mode and
    // the tool are tested again.
    if (!tool || !tool->BorderActions || editor->Edited.Mode == ChangeEditorMode::Edit) return;
    using enum BorderFeatureControlCommandType;
    if (OpensForm(keys))
        return ShowForm(tool->BorderActions->GetConfiguration(border),
                        UseBorderFeatureControlCommand{tool->Id, SetConfiguration, border});
    editor->Edited.Action(
        UseBorderFeatureControlCommand{tool->Id, CommandTypeFor(keys, IncrementBorder, DecrementBorder), border});
}

// Lets ShowForm() treat both kinds of command alike. For borders, Y is halved without a remainder:
// borders (3, 6) and (3, 7) both give cell (3, 3).
static CellPosition CellAt(CellPosition cell) { return cell; }
/// Returns the cell above or to the right of the border, which moves together with it.
static CellPosition CellAt(BorderPosition border) { return {border.X, border.Y / 2}; }

/// Executes the command with the record that the designer has edited.
template <class Command>
void Match3EditorSession::ShowForm(const std::shared_ptr<AbstractData::IValue>& value, Command command) {
    // The tool has nothing to configure at this place.
    if (!value) return;
    // Read before the command is moved into the lambda below, after which it must not be used.
    const CellPosition cell = CellAt(command.Position);
    // The lambda owns the command and is mutable, because each save puts the new record into it
    // and sends it again.
    const auto save = [this, command = std::move(command)](const DataForm::Record& changed) mutable {
        command.Configuration = changed;
        editor->Edited.Action(command);
    };
    OpenForm(cellForms, value, save, cell);
}

void Match3EditorSession::HideFormsFrom(CoordGridDirection direction, int line) {
    const auto coordinate = direction == CoordGridDirection::Horizontal ? &CellPosition::X : &CellPosition::Y;
    for (auto& [kind, form] : cellForms)
        if (form.cell.*coordinate >= line) form.Hide();
}

void Match3EditorSession::SaveInput() {
    // Typing must end first, so that the text in a field becomes a value before the forms compare
    // and save.
    App().input.EndTyping();
    for (auto* forms : {&levelForms, &cellForms})
        for (auto& [kind, form] : *forms) form.SaveChanges();
    emission->SaveChanges();
    if (guide->IsShown()) guide->Save();
}

/// The form does not cover the board: it is below the buttons of the level, or over the tools.
void Match3EditorSession::OpenForm(Forms& forms, const std::shared_ptr<AbstractData::IValue>& value,
                                   std::function<void(const DataForm::Record&)> save, CellPosition cell) {
    constexpr Base::Vector2 WideSize(WidePanelSize.x, 1270);
    const auto record = std::dynamic_pointer_cast<AbstractData::StructValue>(value);
    // Forms are told apart by the type name of their record. Values that are not records share the
    // empty name, and so one form.
    const std::string kind =
        record ? std::static_pointer_cast<AbstractData::StructType>(record->Type())->TypeName() : "";
    if (const auto open = forms.find(kind); open != forms.end()) {
        // A visible form of this kind stays as it is, with its input, and the new request is
        // dropped.
        if (open->second.IsShown()) return;
        forms.erase(open); // a new form lies in front of the others
    }
    DataForm& form =
        forms.try_emplace(kind, service->iconFactory, ToolPanelAt, isWide ? WideSize : ToolPanelSize).first->second;
    // Puts the form at the bottom of the left side: its centre is (1270 - 2436) / 2 = -583 from
    // the middle, and its lower edge at -583 - 635 = -1218 is that of the panel.
    if (isWide) form.Area().Place({0, 0.5f}, {WideSize.x / 2, (WideSize.y - WidePanelSize.y) / 2}, WideSize);
    // Remembered for HideFormsFrom(). Forms of the whole level keep CellPosition::Invalid and are
    // never compared there.
    form.cell = cell;
    form.Show(value, std::move(save));
}

} // namespace Puzzle::Match3
