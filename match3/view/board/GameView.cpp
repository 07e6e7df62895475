/*
 * Connects a game to what the player sees of its board: places cells and borders in the view,
 * keeps the floor tiles in step with active cells, and passes taps and swipes to the views of the
 * objects concerned. OnFirstInit prepares the surfaces and the mask once; each OnInit fills them
 * for a board and subscribes to it. The subscriptions gather in events, which OnBeforeDestroy
 * clears so that no callback arrives after the board is gone.
 */
#include "match3/view/board/GameView.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/board/CellType.h"
#include "match3/rules/events/BoardMask.h"
#include "match3/rules/movement/Direction.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/playing/Commands.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/BoardMask.h"
#include "match3/view/board/Inaction.h"
#include "match3/view/board/TilemapController.h"
#include "puzzle/game/Game.h"

namespace Puzzle::Match3 {

/// Returns true if a cell belongs to a bank. Such cells have no tiles below them.
static bool IsBank(const Cell& cell) {
    const auto* type = cell.GetComponent<ICellTypeCellComponent>();
    return type && type->Type() == CellType::Bank;
}

// --- the game

void GameView::Describe(Base::Fields& f) { FIELDS(f, board); }

BoardViewBinding& GameView::ConstructBoardView() {
    // A board from the template or from an earlier call is kept, so at most one child is added.
    // The parent is set on each call.
    if (!board) board = &Object().AddChild("Board").Add<BoardView>();
    board->SetParent(*this);
    return *board;
}

void GameView::OnInit() {
    SetEnabled(true);
    GameViewBinding::OnInit();
}

void GameView::OnBeforeDestroy() {
    SetEnabled(false);
    GameViewBinding::OnBeforeDestroy();
}

// --- the board

void BoardView::Describe(Base::Fields& f) { FIELDS(f, background, bankBackground); }

Base::Vector3 BoardView::CellPositionToViewPosition(CellPosition position) const {
    const auto x = static_cast<float>(position.X), y = static_cast<float>(position.Y);
    // Depth grows by one step per cell along a row, then row by row, so no two cells share a step.
    // On a board 9 wide, cell (2, 3) gets 2 + 9 * 3 = 29 steps.
    return {x, y, Context().CellOffset * (x + static_cast<float>(Observer().Width()) * y)};
}

CellPosition BoardView::ViewPositionToCellPosition(FixedVector2 position) const {
    return {FixedMath::Floor(position.X).ToInt(), FixedMath::Floor(position.Y).ToInt()};
}

Base::Vector3 BoardView::BorderPositionToViewPosition(BorderPosition position) const {
    // Y counts half rows. A vertical border at (2, 3) gives x = 1.5 and y = 1, between cells (1,
    // 1) and (2, 1). A horizontal one at (2, 4) gives x = 2 and y = 1.5, between cells (2, 1) and
    // (2, 2).
    const bool isVertical = position.Align() == BorderAlign::Vertical;
    const float x = static_cast<float>(position.X) - (isVertical ? 0.5f : 0);
    const float y = static_cast<float>(position.Y) * 0.5f - 0.5f;
    return {x, y, Context().CellOffset * (x + static_cast<float>(Observer().Width()) * y)};
}

TilemapController& BoardView::AddSurface(const char* surfaceName) {
    return Object().AddChild(surfaceName).Add<TilemapController>();
}

void BoardView::OnFirstInit() {
    if (!background) background = &AddSurface("Background");
    if (!bankBackground) bankBackground = &AddSurface("BankBackground");
    for (TilemapController* surface : {background.Get(), bankBackground.Get()})
        surface->Object().SetLocalPosition({0, 0, Context().BackgroundOffset * Context().CellObjectScale});
    spawnMask = &Object().AddChild("SpawnMask").Add<BoardSpriteMask>();
}

void BoardView::OnInit() {
    const Puzzle::Board& board = Observer();
    background->Object().SetActive(true);
    if (board.GetComponent<ILevelSettingsBoardComponent>()) bankBackground->Object().SetActive(IsBankLevel(board));
    for (TilemapController* surface : {background.Get(), bankBackground.Get()}) {
        surface->UpdateConfiguration(board.Width(), board.Height());
        surface->SetEditorMode(Context().IsEditor());
    }
    Context().SetBackgroundTilemapController(*background, *bankBackground);
    const auto* mask = board.GetComponent<IMaskBoardComponent>();
    // The present places are covered here because the subscription below brings just later ones. A
    // board without the component gets an empty list.
    spawnMask->Cover(mask ? mask->HiddenPlaces() : std::vector<CellPosition>());
    if (mask) events += mask->Make.Subscribe([this](const auto& places) { spawnMask->Cover(places); });
    // Begin forgets the views it knows, so it must come before the base method and whatever else
    // may register idle views for this board.
    Context().Inaction().Begin(board);
    BoardViewBinding::OnInit();

    const auto showCell = [this](const Cell& cell) {
        background->OnTryChange(cell.Position(), cell.IsActive() && !IsBank(cell));
        bankBackground->OnTryChange(cell.Position(), false); // the background picture shows the floor of the bank
    };
    for (const Cell& cell : board.AllCells()) {
        events += cell.StateChanged.Subscribe(showCell);
        // The subscription reports changes only, so the present state of each cell is shown by
        // hand.
        showCell(cell);
    }

    const EventBus& bus = board.Game().EventBus();
    events += bus.Subscribe<TapEvent>([this](const TapEvent& tap) {
        // Cell objects are tried first. If none has a view, the id is looked up among the objects
        // on borders; a tap that finds neither does nothing.
        if (auto* view = FindView(tap.ObjectId)) return view->Tap();
        const auto* fixture = Observer().Game().FindObject<const IBorderObject>(tap.ObjectId);
        if (auto* view = fixture ? FindBorderObject(*fixture) : nullptr) view->Tap();
    });
    events += bus.Subscribe<SwipeEvent>([this](const SwipeEvent& swipe) { Swap(swipe); });

    for (TilemapController* surface : {background.Get(), bankBackground.Get()}) {
        surface->ClearMap();
        surface->Rebuild();
    }
}

CellObjectViewBinding* BoardView::FindView(ObjectId id) const {
    const auto* object = Observer().Game().FindObject<const ICellObject>(id);
    return object ? FindCellObject(*object) : nullptr;
}

void BoardView::Swap(const SwipeEvent& swipe) const {
    CellObjectViewBinding *a = FindView(swipe.ObjectA), *b = FindView(swipe.ObjectB);
    const auto crossDirection = [](CellOffset step) {
        const Direction direction = ToDirection(step);
        return IsDiagonal(direction) ? Direction::None : direction;
    };
    // The two views move in opposite directions: for a swipe from (2, 3) to (3, 3), a gets the
    // step (1, 0) and b gets (-1, 0). Diagonal steps become None.
    const Direction forward = crossDirection(swipe.To - swipe.From), backward = crossDirection(swipe.From - swipe.To);
    // A swap needs both objects. With one missing, or with an invalid move, whichever view exists
    // plays the failed swap.
    const bool isSwap = swipe.IsValid && swipe.ObjectA != ObjectId::Invalid && swipe.ObjectB != ObjectId::Invalid;
    if (a) {
        if (isSwap)
            a->Swap(forward, true, swipe.IsReverse);
        else
            a->FailSwap(forward);
    }
    if (b) {
        if (isSwap)
            b->Swap(backward, false, swipe.IsReverse);
        else
            b->FailSwap(backward);
    }
}

void BoardView::OnBeforeDestroy() {
    background->Object().SetActive(false);
    bankBackground->Object().SetActive(false);
    events.Clear();
    BoardViewBinding::OnBeforeDestroy();
}

} // namespace Puzzle::Match3
