#pragma once

#include "match3/rules/board/Layout.h"
#include "match3/view/board/BoardComponentView.h"

namespace Puzzle::Match3 {

/// Places the board in the middle between the panels of the screen, as large as there is room, and does so again when
/// one of them changes. Designers choose one of the kinds in the template `match3/BoardComponentLayout`.
class BoardLayoutView : public BoardComponentView<ILayoutBoardComponent> {
public:
    // What all is to be scaled by when so much room is left on one side of the board; below 0 there is too little.

    static float DownscaleOnlyBoard(float free, float boardSize) { return free / boardSize + 1; }
    /// The panels shrink with it.
    static float DownscaleWithPanels(float free, float boardSize, float panelsSize, float panelsPadding);

protected:
    struct Room {
        Base::Vector2 canvas;          // in its units
        float goals = 0, boosters = 0; // heights of the panels

        friend bool operator==(const Room&, const Room&) = default;
    };

    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    /// Screens of any shape show at least so much of the panels' canvas.
    void SetReferenceResolution(Base::Vector2 resolution) const;
    virtual void Arrange(const Room& room) = 0;

    /// The root of the game goes to `position`, and the camera sees so many cells of height.
    void Place(Base::Vector2 position, float cellsSeen);
    /// Twice the middle of the cells that are there.
    Base::Vector2 Middle() const;

private:
    Room placedIn;
};

/// For wide screens: the goals stand to the left of the board and the boosters to the right. Both become smaller where
/// the board leaves them too little room.
class LayoutBoardComponentView final : public BoardLayoutView {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, boardCells, boardPadding, panelsSize, panelsPadding); }

protected:
    void Arrange(const Room& room) override;

private:
    Base::Vector2 boardCells{9, 9};
    float boardPadding = 0, panelsSize = 200, panelsPadding = 10;
};

/// Fits to the smaller side of the screen, whatever the panels.
class LayoutBoardComponentView2 final : public BoardLayoutView {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, boardCells, boardPadding, referenceResolution); }

protected:
    void OnInit() override;
    void Arrange(const Room& room) override;

private:
    int boardCells = 9, boardPadding = 0;
    Base::Vector2 referenceResolution{1125, 2436};
};

/// Fits to the width, and becomes smaller where the panels would overlap the board.
class LayoutBoardComponentView3 final : public BoardLayoutView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void Arrange(const Room& room) override;

private:
    /// The cells that there is always room for, across and up.
    Base::Vector2 defaultBoardCells{9, 11}, boardCells;
    float boardPadding = 12, panelsPadding = 16;
    Base::Vector2 referenceResolution{1125, 2436};
    bool isBank = false;
};

} // namespace Puzzle::Match3
