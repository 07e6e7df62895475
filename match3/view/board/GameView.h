#pragma once

#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"

namespace Puzzle::Match3 {

class BoardSpriteMask;
class SwipeEvent;
class TilemapController;

/// View of the board, with the backgrounds below the cells. A cell is one unit large.
class BoardView final : public BoardViewBinding {
public:
    Base::Vector3 CellPositionToViewPosition(CellPosition position) const override;
    CellPosition ViewPositionToCellPosition(FixedVector2 position) const override;
    Base::Vector3 BorderPositionToViewPosition(BorderPosition position) const override;

    void Describe(Base::Fields& f) override;

protected:
    void OnFirstInit() override;
    void OnInit() override;
    void OnBeforeDestroy() override;

private:
    CellObjectViewBinding* FindView(ObjectId id) const;
    void Swap(const SwipeEvent& swipe) const;
    TilemapController& AddSurface(const char* surfaceName);

    Engine::Ref<TilemapController> background, bankBackground;
    Engine::Ref<BoardSpriteMask> spawnMask;
    Base::Connections events;
};

/// View of a level's game. Creates a board if the template has none. Enabled only while it shows a game.
class GameView final : public GameViewBinding {
public:
    void Describe(Base::Fields& f) override;

protected:
    BoardViewBinding& ConstructBoardView() override;
    void OnInit() override;
    void OnBeforeDestroy() override;

private:
    Engine::Ref<BoardView> board;
};

} // namespace Puzzle::Match3
