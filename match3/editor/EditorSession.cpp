#include "match3/editor/EditorSession.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/MainCamera.h"
#include "puzzle/editor/EditorValues.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Engine::App;
using Engine::Key;

namespace {

// The parts of the screen's height that belong to the board, and the panels above and below it.
constexpr float BoardFrom = 0.31f, BoardTo = 0.79f;
constexpr Base::Vector2 LevelPanelAt(0, 970), LevelPanelSize(1125, 490), ToolPanelAt(0, -848), ToolPanelSize(1125, 740);

constexpr Base::Color Fits(0.2f, 1, 0.3f, 0.35f), DoesNotFit(1, 0.2f, 0.2f, 0.35f), Connects(0.3f, 0.6f, 1, 0.35f);

/// All views of the game but those that are panels of the player's screen.
class EditorViewFactory final : public IViewFactory {
public:
    explicit EditorViewFactory(IViewFactory& ofGame) : ofGame(ofGame) {}

    ViewBinding* Construct(const EntityTypeId& typeId) override {
        const bool isPanel =
            typeId == EntityTypeId{EntityType::BoardComponent, std::string(LevelObjectivesBoardComponentData::Name)};
        return isPanel ? nullptr : ofGame.Construct(typeId);
    }
    void Clean() override { ofGame.Clean(); }

private:
    IViewFactory& ofGame;
};

bool Has(const HeldKeys& keys, std::initializer_list<Key> any) {
    return std::ranges::any_of(any, [&](Key key) { return std::ranges::find(keys, key) != keys.end(); });
}
bool IsHeld(std::initializer_list<Key> any) {
    return std::ranges::any_of(any, [](Key key) { return App().input.IsHeld(key); });
}

std::shared_ptr<ICellObjectData> SampleOf(const FeatureControl& tool) {
    const auto* actions = dynamic_cast<const ICellObjectActions*>(tool.CellActions.get());
    return actions ? actions->GetDefaultCellObjectData() : nullptr;
}

} // namespace

void OpenEditor(LevelEditor& editor, Match3Service& service, IMatch3SessionsController& controller) {
    const EditorPlace place{editor, service};
    controller.LaunchSession<Match3EditorSession>(place, nullptr);
}

void Match3EditorSession::Init(const EditorPlace& place) {
    editor = &place.editor;
    service = &place.service;
}

void Match3EditorSession::StartSession(IMatch3SessionsController& sessionsController,
                                       std::shared_ptr<IMatch3SessionData>) {
    controller = &sessionsController;
    service->userInput.Object().SetActive(false); // it belongs to players
    views = std::make_unique<EditorViewFactory>(service->viewFactory);
    Engine::SceneObject& game = service->gameView.Object();
    marks.emplace(game, service->camera.Camera(), [this](CoordGridDirection direction, int line) {
        OpenPage([=, this] { FillLine(direction, line); });
    });
    input = &game.AddChild("Editor").Add<EditorInput>();
    levelPanel.emplace("Level", LevelPanelAt, LevelPanelSize);
    toolPanel.emplace("Tools", ToolPanelAt, ToolPanelSize);
    form.emplace(service->iconFactory);
    emission.emplace(editor->Edited, service->iconFactory);
    guide.emplace(editor->Edited);
    page.emplace("Page", Base::Vector2(0, 100), Base::Vector2(1000, 1500));
    levelPanel->Show(true);
    toolPanel->Show(true);

    events += editor->Edited.Reloaded.Subscribe([this] { ShowBoard(); });
    events += editor->Edited.Changed.Subscribe([this] { isOld = true; });
    events += input->Clicked.Subscribe([this](auto& click) { UseOn(click); });
    events += input->Drawn.Subscribe([this](auto& cells, auto& keys) { Draw(cells, keys); });
    events += input->DrawingBegan.Subscribe([this](CellPosition cell) {
        connected = cell;
        ShowMarks();
    });
    events += input->Hovered.Subscribe([this](auto& place) {
        hovered = place;
        ShowMarks();
    });
    ShowBoard();
}

void Match3EditorSession::StopSession() {
    events.Clear();
    work = nullptr;
    service->ClearView();
    if (input) input->Object().Destroy();
    marks.reset();
    for (auto* panel : {&levelPanel, &toolPanel, &page}) panel->reset();
    form.reset();
    emission.reset();
    guide.reset();
    service->userInput.Object().SetActive(true);
    Object().Destroy();
}

void Match3EditorSession::Update() {
    if (std::exchange(isOld, false)) Refresh();
    if (work && !work()) work = nullptr;
    if (App().input.AnythingWentDown() && !App().input.IsTyping()) UseKeys();
}

void Match3EditorSession::UseKeys() {
    const auto& keys = App().input;
    const bool isStep = IsHeld({Key::LeftControl, Key::RightControl}) && IsHeld({Key::LeftShift, Key::RightShift});
    const auto move = [this](int step) { Leave([this, step] { editor->Move(step); }); };
    if (keys.WentDown(Key::Left))
        move(-1);
    else if (keys.WentDown(Key::Right))
        move(1);
    else if (isStep && keys.WentDown(Key('z')))
        editor->Edited.TryUndo();
    else if (isStep && keys.WentDown(Key('y')))
        editor->Edited.TryRedo();
}

// --- the board

void Match3EditorSession::ShowBoard() {
    GameView& view = service->gameView;
    const Game& game = editor->Edited.Game();
    if (view.IsEnabled()) view.Destroy();
    service->PrepareView(*this, game.OriginData(), views.get());
    view.Init(game, service->viewContext);
    view.FinishInit();
    input->Init(service->camera.Camera(), game.Board());
    PlaceBoard();
}

/// With its numbers it fills the room between the panels.
void Match3EditorSession::PlaceBoard() const {
    constexpr float Rulers = 1.4f;
    Engine::Camera& camera = service->camera.Camera();
    const Board& board = editor->Edited.Board();
    const auto width = static_cast<float>(board.Width()), height = static_cast<float>(board.Height());
    const float cellsSeen = std::max((height + Rulers) / (BoardTo - BoardFrom), (width + Rulers) / camera.Aspect());
    camera.orthographicSize = cellsSeen / 2;
    const Base::Vector2 middle((width - 1.6f) / 2, (height - 0.4f) / 2), seen = camera.Object().Position().XY();
    const float up = ((BoardFrom + BoardTo) / 2 - 0.5f) * cellsSeen;
    service->gameView.Object().SetPosition(Base::Vector3(seen - middle + Base::Vector2(0, up)));
}

void Match3EditorSession::Refresh() {
    marks->Show(editor->Edited.Board());
    ShowMarks();
    DrawLevel();
    DrawTools();
}

/// Where the tool would put its element, and whether that fits there; or with which cells it could connect the first.
void Match3EditorSession::ShowMarks() {
    if (guide->IsChoosing()) return marks->ShowMarks(guide->Marks());
    std::vector<BoardMarks::Mark> shown;
    const Board& board = editor->Edited.Board();
    const FeatureControl* tool = ActiveTool();
    const Cell* from = connected ? board.GetCell(*connected) : nullptr;
    if (tool && tool->CellActions && from)
        for (const Cell& cell : board.AllCells())
            if (tool->CellActions->IsAvailableConnect(*from, cell)) shown.push_back({cell.Position(), Connects});
    if (tool && tool->BorderActions && hovered) shown.push_back({hovered->Cell, Fits, "", hovered->Border});
    const ICellObject* sample = tool && hovered ? editor->Edited.GetSample(*tool) : nullptr;
    const Cell* cell = sample ? board.GetCell(hovered->Cell) : nullptr;
    if (cell) {
        const Base::Color color = cell->CanAttach(*sample) ? Fits : DoesNotFit;
        shown.push_back({hovered->Cell, color});
        for (const CellOffset offset : sample->SlavesOffsets())
            if (board.GetCell(hovered->Cell + offset)) shown.push_back({hovered->Cell + offset, color});
    }
    marks->ShowMarks(shown);
}

// --- the tools

const FeatureControl* Match3EditorSession::ActiveTool() const {
    return editor->Edited.TryGetFeatureControl(activeTool);
}

ToolWindow::Button Match3EditorSession::ButtonFor(const FeatureControl& tool) {
    const auto sample = SampleOf(tool);
    return {tool.UserHint.empty() ? tool.Id.FeatureId.Name : tool.UserHint, [this, id = tool.Id] { Choose(id); },
            sample ? service->iconFactory.ConstructIcon(*sample) : nullptr, tool.Id == activeTool};
}

/// The one that is chosen already is put away.
void Match3EditorSession::Choose(const FeatureControlId& tool) {
    activeTool = tool == activeTool ? FeatureControlId() : tool;
    DrawTools();
}

/// A button for each element. The tools of the chosen one stand above.
void Match3EditorSession::DrawTools() {
    toolPanel->Clear();
    const auto toggle = [this](const char* name, bool& flag) {
        return ToolWindow::Button{name, [this, &flag] { flag = !flag, DrawTools(); }, nullptr, flag};
    };
    const FeatureControl* active = ActiveTool();
    toolPanel->AddRow({toggle("Настроить элемент", isConfiguring),
                       {active ? ButtonFor(*active).text : "", {}},
                       toggle("Удалить элемент", isRemoving)},
                      70);
    std::vector<ToolWindow::Button> ofElement, elements;
    const FeatureControl* previous = nullptr;
    for (const FeatureControl& tool : editor->Edited.Controls()) {
        if (!tool.CellActions && !tool.BorderActions) continue;
        const bool isActive = active && active->Id.FeatureId == tool.Id.FeatureId;
        if (isActive) ofElement.push_back(ButtonFor(tool));
        if (!previous || previous->Id.FeatureId != tool.Id.FeatureId) {
            elements.push_back(ButtonFor(tool));
            elements.back().isMarked = isActive;
        }
        previous = &tool;
    }
    if (ofElement.size() > 1) toolPanel->AddGrid(ofElement, 8, 100);
    toolPanel->AddGrid(elements, 8, 100);
}

void Match3EditorSession::UseOn(const EditorInput::Click& click) {
    EditedLevel& level = editor->Edited;
    connected.reset();
    if (guide->IsChoosing()) {
        guide->Click(click.Point);
        return ShowMarks();
    }
    using enum CellFeatureControlCommandType;
    const bool isMain = Has(click.Keys, {Key::Mouse0});
    if (!isMain && Has(click.Keys, {Key::LeftShift, Key::RightShift}))
        return void(level.Action(UseCellFeatureControlCommand{activeTool, DecrementCellForced, click.Cell}));
    const FeatureControl* tool = ActiveTool();
    if (!tool) return;
    const bool isLess = !isMain || isRemoving || click.IsLong;
    const bool configures = isMain && (isConfiguring || Has(click.Keys, {Key::LeftControl, Key::RightControl}));
    const auto configure = [&](const std::shared_ptr<AbstractData::IValue>& value, auto command) {
        const auto record = std::dynamic_pointer_cast<AbstractData::StructValue>(value);
        if (!record) return;
        form->Show(record, [&level, command](const DataForm::Record& changed) mutable {
            command.Configuration = changed;
            level.Action(command);
        });
    };
    if (tool->BorderActions) {
        using Type = BorderFeatureControlCommandType;
        if (configures)
            return configure(tool->BorderActions->GetConfiguration(click.Border),
                             UseBorderFeatureControlCommand{tool->Id, Type::SetConfiguration, click.Border});
        level.Action(UseBorderFeatureControlCommand{tool->Id, isLess ? Type::DecrementBorder : Type::IncrementBorder,
                                                    click.Border});
    } else if (configures) {
        configure(tool->CellActions->GetConfiguration(click.Cell),
                  UseCellFeatureControlCommand{tool->Id, SetConfiguration, click.Cell});
    } else if (isMain && Has(click.Keys, {Key::LeftAlt, Key::RightAlt})) {
        level.Action(ModifyCellFeatureControlCommand{tool->Id, click.Cell});
    } else {
        level.Action(UseCellFeatureControlCommand{tool->Id, isLess ? DecrementCell : IncrementCell, click.Cell});
    }
}

/// Some tools connect the first cell with the last. With all others it is as if each cell had been clicked.
void Match3EditorSession::Draw(const std::vector<CellPosition>& cells, const HeldKeys& keys) {
    connected.reset();
    ShowMarks();
    const FeatureControl* tool = ActiveTool();
    if (!tool || !tool->CellActions || guide->IsChoosing()) return;
    const FeatureControlId id = tool->Id;
    const bool isLess = isRemoving || !Has(keys, {Key::Mouse0});
    if (!isLess && editor->Edited.Action(ConnectCellsFeatureControlCommand{id, cells.front(), cells.back()})) return;
    using enum CellFeatureControlCommandType;
    for (const CellPosition cell : cells)
        editor->Edited.Action(UseCellFeatureControlCommand{id, isLess ? DecrementCell : IncrementCell, cell});
}

} // namespace Puzzle::Match3
