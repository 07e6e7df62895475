#pragma once

#include "base/Signal.h"
#include "puzzle/board/Border.h"
#include "puzzle/board/Cell.h"
#include "puzzle/game/AnswerTable.h"
#include "puzzle/game/AwakeSet.h"

#include <memory>
#include <span>
#include <vector>

namespace Puzzle {

class BoardData;

/// The field of a game: a rectangle of cells, the borders between and around them, and what the rules do on all of it.
/// It tells everybody what comes, goes and moves: first the rules, then views, whose signals say "Observer".
class Board {
public:
    Base::Signal<ICellObject&> CellObjectAdded, CellObjectDestroyed;
    Base::Signal<IBorderObject&> BorderObjectAdded, BorderObjectDestroyed;
    mutable Base::Signal<const ICellObject&> CellObjectObserverAdded, CellObjectObserverDestroyed;
    mutable Base::Signal<const IBorderObject&> BorderObjectObserverAdded, BorderObjectObserverDestroyed;

    /// The previous owner is null for a new object.
    mutable Base::Signal<ICellObject&, Cell* /*previousOwner*/> CellObjectOwnerChange;
    mutable Base::Signal<IBorderObject&, Border* /*previousOwner*/> BorderObjectOwnerChange;
    mutable Base::Signal<> GameplayStarted;

    struct BoardBounds {
        int MinX, MaxX, MinY, MaxY;
        friend bool operator==(const BoardBounds&, const BoardBounds&) = default;
    };

    Board(Game& game, const BoardData& data);
    ~Board();
    Board(const Board&) = delete;

    Puzzle::Game& Game() { return game; }
    const Puzzle::Game& Game() const { return game; }

    int Width() const { return width; }
    int Height() const { return height; }
    /// Around the cells that were active when the game began.
    const BoardBounds& Bounds() const { return bounds; }

    /// Column by column, from the left and from below.
    std::span<Cell> AllCells() { return {cells.data(), cells.size()}; }
    std::span<const Cell> AllCells() const { return {cells.data(), cells.size()}; }
    std::span<Border> AllBorders() { return {borders.data(), borders.size()}; }
    std::span<const Border> AllBorders() const { return {borders.data(), borders.size()}; }

    /// The cell there, active or not, or null off the board.
    Cell* GetCell(CellPosition position) {
        return IsCorrectCellPosition(position) ? &cells[IndexOf(position)] : nullptr;
    }
    const Cell* GetCell(CellPosition position) const { return const_cast<Board*>(this)->GetCell(position); }

    /// The border there, or null where there is none.
    Border* GetBorder(BorderPosition position);
    const Border* GetBorder(BorderPosition position) const { return const_cast<Board*>(this)->GetBorder(position); }

    /// The cell on that side of a border, or null off the board.
    Cell* GetCell(BorderPosition border, BorderDirection side) { return GetCell(GetCellPosition(border, side)); }
    const Cell* GetCell(BorderPosition border, BorderDirection side) const {
        return GetCell(GetCellPosition(border, side));
    }
    static CellPosition GetCellPosition(BorderPosition border, BorderDirection side);

    /// The border on that side of a cell. A cell too far off the board is an error.
    Border* GetBorder(CellPosition cell, BorderDirection side);
    const Border* GetBorder(CellPosition cell, BorderDirection side) const {
        return const_cast<Board*>(this)->GetBorder(cell, side);
    }

    bool IsCorrectCellPosition(CellPosition position) const {
        return static_cast<unsigned>(position.X) < static_cast<unsigned>(width) &&
               static_cast<unsigned>(position.Y) < static_cast<unsigned>(height);
    }

    /// Measures with the cells, so it leaves out many borders. `GetBorder` knows them all.
    bool IsCorrectBorderPosition(BorderPosition position) const {
        return IsCorrectCellPosition({position.X, position.Y});
    }

    /// In the order of the rules.
    std::span<IBoardComponent* const> Components() { return {components.data(), components.size()}; }
    std::span<const IBoardComponent* const> Components() const { return {components.data(), components.size()}; }

    /// The first component that is a T, or null.
    template <class T>
    T* GetComponent() {
        return answers.Get<T>([this]() -> T* {
            for (IBoardComponent* component : components)
                if (T* found = dynamic_cast<T*>(component)) return found;
            return nullptr;
        });
    }
    template <class T>
    const T* GetComponent() const {
        return const_cast<Board*>(this)->GetComponent<T>();
    }

    void StartGameplay();
    bool IsGameplayStarted() const { return isGameplayStarted; }

    /// The board as a level would keep it now.
    std::shared_ptr<BoardData> SaveData() const;

    void AddState(StateDigest& digest) const;

private:
    friend Puzzle::Game;
    friend Cell;
    friend Component<Board>;
    template <class>
    friend class ObjectHolder;

    std::size_t IndexOf(CellPosition position) const {
        return static_cast<std::size_t>(position.X * height + position.Y);
    }

    void PreInit();
    void Init();
    void Tick(DeltaTime dt);
    void Wake(const Cell& cell) { awakeCells.Set(static_cast<int>(&cell - cells.data()), true); }
    void SetAwake(int index, bool isAwake);

    void OnObjectAdded(ICellObject& object);
    void OnObjectAdded(IBorderObject& object);
    void OnObjectDestroy(ICellObject& object);
    void OnObjectDestroy(IBorderObject& object);
    void OnOwnerChange(ICellObject& object, Cell* previous);
    void OnOwnerChange(IBorderObject& object, Border* previous);

    Puzzle::Game& game;
    const int width, height;
    BoardBounds bounds;
    std::vector<Cell> cells;
    AwakeSet awakeCells;
    std::vector<Border> borders;
    std::vector<IBoardComponent*> components;
    AwakeSet awakeComponents;
    AnswerTable answers;
    std::vector<IObject*> refused; // by their places while these were built; the game had no board then to leave
    bool isGameplayStarted = false;
};

} // namespace Puzzle
