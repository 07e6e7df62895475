#pragma once

#include "match3/rules/board/Layout.h"
#include "match3/view/board/BoardComponentView.h"

namespace Puzzle::Match3 {

/// Places the board between the panels of the screen, as large as possible, and repeats that when the screen or a panel
/// changes its size. The template `match3/BoardComponentLayout` has one of the three layouts below.
class BoardLayoutView : public BoardComponentView<ILayoutBoardComponent> {
public:
    // Return the scale, below 1, at which a board that is too large fits. `free` is the space that is left at full
    // size; it must be negative.

    static float DownscaleOnlyBoard(float free, float boardSize) { return free / boardSize + 1; }
    /// Like DownscaleOnlyBoard(), if the panels shrink with the board.
    static float DownscaleWithPanels(float free, float boardSize, float panelsSize, float panelsPadding);

protected:
    struct ScreenSizes {
        Base::Vector2 canvas;          // size of the canvas, in its units
        float goals = 0, boosters = 0; // heights of the panels, in the same units

        friend bool operator==(const ScreenSizes&, const ScreenSizes&) = default;
    };

    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    /// Scales the canvas of the panels so that screens of any shape show at least this size of it.
    void SetReferenceResolution(Base::Vector2 resolution) const;
    virtual void Arrange(const ScreenSizes& sizes) = 0;

    /// Moves the root of the game to `position`, and sets the height that the camera shows, in cells.
    void Place(Base::Vector2 position, float visibleHeight);
    /// Returns the centre of the board's cells, multiplied by 2.
    Base::Vector2 DoubledCenter() const;

private:
    ScreenSizes placedFor;
};

/// Layout for wide screens, with the goals to the left of the board and the boosters to the right. Board and panels
/// shrink together if there is too little room.
class LayoutBoardComponentView final : public BoardLayoutView {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, boardCells, boardPadding, panelsSize, panelsPadding); }

protected:
    void Arrange(const ScreenSizes& sizes) override;

private:
    Base::Vector2 boardCells{9, 9};
    float boardPadding = 0, panelsSize = 200, panelsPadding = 10; // in units of the canvas; panelsSize: width
};

/// Layout that fits the board to the shorter side of the screen. Panels only shift the board up or down.
class LayoutBoardComponentView2 final : public BoardLayoutView {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, boardCells, boardPadding, referenceResolution); }

protected:
    void OnInit() override;
    void Arrange(const ScreenSizes& sizes) override;

private:
    int boardCells = 9;   // number of columns, and of rows
    int boardPadding = 0; // in units of the canvas
    Base::Vector2 referenceResolution{1125, 2436};
};

/// Layout that fits the board to the width of the screen, and shrinks it where it would overlap the panels.
class LayoutBoardComponentView3 final : public BoardLayoutView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void Arrange(const ScreenSizes& sizes) override;

private:
    /// Number of columns and rows for which there is always room. A bank level uses its own size.
    Base::Vector2 defaultBoardCells{9, 11}, boardCells;
    float boardPadding = 12, panelsPadding = 16; // in units of the canvas
    Base::Vector2 referenceResolution{1125, 2436};
    bool isBank = false;
};

} // namespace Puzzle::Match3
