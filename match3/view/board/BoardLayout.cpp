/*
 * Turns the sizes of the canvas and its panels into a position for the root of the game and a
 * height for the camera. The base class compares the sizes on each update and calls Arrange() of
 * the layout only when they differ from those it placed for last. Each layout works out how many
 * cells have to be visible and ends up in Place(). The board itself is not scaled: it looks
 * smaller because the camera shows more cells. OnInit() of a layout has to call the one of the
 * base, which forgets the last sizes.
 */
#include "match3/view/board/BoardLayout.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/FitWhole.h"
#include "engine/window/Screen.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/MainCamera.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

/// Half the width of a board with nine columns and its frame, in cells.
constexpr float HalfBoard = 4.7f;

// A missing panel takes no room, so the layouts need no special case for it.
float HeightOf(const Engine::Ref<Engine::RectTransform>& panel) { return panel ? panel->Height() : 0; }

} // namespace

float BoardLayoutView::DownscaleWithPanels(float free, float boardSize, float panelsSize, float panelsPadding) {
    // The result equals (boardSize + 2 * free + kept) / (boardSize + kept). With a board of 1000,
    // panels of 220, a padding of 10 and free = -120, kept is 720 and the scale is 1480 / 1720,
    // about 0.86. At free = 0 it would be 1.
    const float kept = (panelsSize - 4 * panelsPadding) * 4;
    return (1 - (-2 * free - kept) / boardSize) / (kept / boardSize + 1);
}

// Sizes of zero differ from those of a real canvas, so the next update arranges the board even if
// the screen is unchanged.
void BoardLayoutView::OnInit() { placedFor = {}; }

void BoardLayoutView::SetReferenceResolution(Base::Vector2 resolution) const {
    if (Context().UiRootCanvas) Engine::FitWhole(*Context().UiRootCanvas, resolution);
}

void BoardLayoutView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    const ViewContext& context = Context();
    if (!context.UiRootCanvas) return;
    const ScreenSizes sizes{context.UiRootCanvas->Object().Rectangle()->Size(), HeightOf(context.GoalsPanel),
                            HeightOf(context.BoostersPanel)};
    if (sizes == placedFor) return;
    placedFor = sizes;
    Arrange(sizes);
    // Raised last, so that listeners find the board, the panels and the camera in their new
    // places.
    context.BoardPlaced.Raise();
}

void BoardLayoutView::Place(Base::Vector2 position, float visibleHeight) {
    Owner().Game().Object().SetPosition(position);
    // orthographicSize is half of the visible height. Without a main camera only the board moves.
    if (auto* main = MainCamera::Instance()) main->Camera().orthographicSize = visibleHeight / 2;
}

Base::Vector2 BoardLayoutView::DoubledCenter() const {
    const auto& bounds = GetBoard().Bounds();
    // Columns 0 to 8 give 8. The sum stays a whole number, and callers halve it once, at the end
    // of their own formula.
    return {static_cast<float>(bounds.MinX + bounds.MaxX), static_cast<float>(bounds.MinY + bounds.MaxY)};
}

// --- between two panels

void LayoutBoardComponentView::Arrange(const ScreenSizes& sizes) {
    const auto& screen = Engine::App().screen;
    const Base::Rect safe = screen.SafeArea();
    // The wider of the two side margins outside the safe area, converted from pixels to units of
    // the canvas. Both sides use it, which keeps the layout symmetrical.
    const float inset = sizes.canvas.x * std::max(safe.x, screen.Size().x - safe.Max().x) / screen.Size().x;
    const float panelWidth = panelsSize + 2 * panelsPadding;
    const float boardHeight = sizes.canvas.y - 2 * boardPadding, boardWidth = boardHeight * boardCells.x / boardCells.y;
    // Room at one side of the board, beyond the panel and the inset. A canvas of 1200 x 1000 with
    // default values has (1200 - 1000) / 2 - 220 = -120, so everything shrinks to about 0.86.
    const float free = (sizes.canvas.x - boardWidth) / 2 - (inset + panelWidth);
    const float scale = free < 0 ? DownscaleWithPanels(free, boardWidth, panelWidth, panelsPadding) : 1;
    const auto placePanel = [&](const Engine::Ref<Engine::RectTransform>& panel, float x) {
        if (!panel) return;
        // The height stays as it is, because OnUpdate() compares it to detect changes.
        panel->SetSize({panelWidth, panel->Height()});
        panel->SetAnchoredPosition({x, panel->AnchoredPosition().y});
        if (scale < 1) panel->Object().SetLocalScale({scale, scale, 1});
    };
    placePanel(Context().GoalsPanel, inset);
    placePanel(Context().BoostersPanel, -inset);
    const Base::Vector2 doubledCenter = DoubledCenter();
    // At full size and without padding the camera shows 9.4 cells. A scale of 0.86 raises that to
    // about 10.9, which shrinks the board in step with the panels.
    Place({(boardCells.y - doubledCenter.x - 1) / 2, (boardCells.y - doubledCenter.y) / 2},
          2 * sizes.canvas.y * HalfBoard / boardHeight / scale);
}

// --- by the smaller side

void LayoutBoardComponentView2::OnInit() {
    BoardLayoutView::OnInit();
    SetReferenceResolution(referenceResolution);
}

void LayoutBoardComponentView2::Arrange(const ScreenSizes& sizes) {
    const auto [width, height] = sizes.canvas;
    // The shorter side, less its padding, shows 2 * HalfBoard = 9.4 cells. A canvas of 1125 x 2436
    // without padding gives 2436 * 4.7 / 1125, about 10.18. The padding must stay below half of
    // the shorter side, or the divisor is no longer positive.
    const float halfHeight = height * HalfBoard / (std::min(width, height) - 2 * static_cast<float>(boardPadding));
    const float twoCells = static_cast<float>(Base::Round(height / halfHeight)); // in units of the canvas
    const auto cells = static_cast<float>(boardCells);
    const Base::Vector2 doubledCenter = DoubledCenter();
    // Moves boards of other sizes to the same middle: columns 1 to 5 have the doubled centre 6, so
    // the board moves by (9 - 6 - 1) / 2 = 1, and its centre goes from 3 to 4.
    Place({(cells - doubledCenter.x - 1) / 2,
           (sizes.boosters - sizes.goals) / (2 * twoCells) + (cells - doubledCenter.y) / 2},
          2 * halfHeight);
}

// --- by the width

void LayoutBoardComponentView3::Describe(Base::Fields& f) {
    FIELDS(f, defaultBoardCells, boardPadding, panelsPadding, referenceResolution);
}

void LayoutBoardComponentView3::OnInit() {
    isBank = IsBankLevel(GetBoard());
    // Set anew on each start, so that the size of an earlier bank level doesn't remain.
    boardCells = defaultBoardCells;
    if (isBank) boardCells = {static_cast<float>(GetBoard().Width()), static_cast<float>(GetBoard().Height())};
    BoardLayoutView::OnInit();
    SetReferenceResolution(referenceResolution);
}

void LayoutBoardComponentView3::Arrange(const ScreenSizes& sizes) {
    // Parts of the computed height that the camera shows. Below 1 the board is larger on the screen.
    constexpr float VisiblePart = 0.99f, VisiblePartOfBank = 0.977f;
    const float boardWidth = sizes.canvas.x - 2 * boardPadding, boardHeight = boardWidth * boardCells.y / boardCells.x;
    const float free = sizes.canvas.y - boardHeight - (sizes.boosters + sizes.goals + 2 * panelsPadding);
    float halfHeight = sizes.canvas.y * HalfBoard / boardWidth;
    // Dividing by a scale below 1 shows more cells. With 1125 x 2436 and two panels of 600, the
    // board is about 1346 high and free is about -142. The scale is then 0.895, and halfHeight
    // grows from 10.4 to 11.6. The panels and their padding must leave some height, or the scale
    // reaches 0.
    if (free < 0) halfHeight /= DownscaleOnlyBoard(free, boardHeight);
    const Base::Vector2 doubledCenter = DoubledCenter();
    // Half the difference between the panels, converted to cells. It needs the final halfHeight,
    // since a smaller board has fewer units of the canvas per cell.
    const float shift = (sizes.boosters - sizes.goals) * halfHeight / sizes.canvas.y;
    Place({(boardCells.x - doubledCenter.x - 1) / 2, shift + (boardCells.y - doubledCenter.y - 2) / 2},
          2 * halfHeight * (isBank ? VisiblePartOfBank : VisiblePart));
    if (auto* main = MainCamera::Instance()) {
        const auto* guide = GetBoard().GetComponent<IGuideBoardComponent>();
        const float lowered = isBank && guide && guide->HasTutorial() ? 0.5f : 0; // for the tutorial's text
        Engine::SceneObject& camera = main->Camera().Object();
        // Without the shift, the centre of the board lands exactly here: for 9 x 11 cells that is
        // (4, 4.5). Lowering the camera makes the board appear higher. The depth is kept.
        camera.SetPosition({(boardCells.x - 1) / 2, (boardCells.y - 2) / 2 - lowered, camera.Position().z});
    }
}

} // namespace Puzzle::Match3
