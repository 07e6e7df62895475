#pragma once

#include "base/Signal.h"
#include "puzzle/board/Border.h"
#include "puzzle/board/Cell.h"
#include "puzzle/game/AwakeSet.h"
#include "puzzle/game/TypeLookupCache.h"

#include <memory>
#include <span>
#include <vector>

namespace Puzzle {

class BoardData;

/// Board of a game: a rectangle of cells, the borders between and around them, and the board components of the rules.
/// Raises signals when objects are added, moved or removed: first those for the rules, then those for views, which have
/// "Observer" in their names.
class Board {
public:
    Base::Signal<ICellObject&> CellObjectAdded, CellObjectDestroyed;
    Base::Signal<IBorderObject&> BorderObjectAdded, BorderObjectDestroyed;
    mutable Base::Signal<const ICellObject&> CellObjectObserverAdded, CellObjectObserverDestroyed;
    mutable Base::Signal<const IBorderObject&> BorderObjectObserverAdded, BorderObjectObserverDestroyed;

    /// `previousOwner` is null for a new object.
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
    /// Returns the rectangle around the cells that were active when the game began.
    const BoardBounds& Bounds() const { return bounds; }

    /// Returns the cells column by column from the left, each column from the bottom.
    std::span<Cell> AllCells() { return {cells.data(), cells.size()}; }
    std::span<const Cell> AllCells() const { return {cells.data(), cells.size()}; }
    std::span<Border> AllBorders() { return {borders.data(), borders.size()}; }
    std::span<const Border> AllBorders() const { return {borders.data(), borders.size()}; }

    /// Returns the cell at `position`, active or not, or null if that is off the board.
    Cell* GetCell(CellPosition position) {
        return IsCorrectCellPosition(position) ? &cells[IndexOf(position)] : nullptr;
    }
    const Cell* GetCell(CellPosition position) const { return const_cast<Board*>(this)->GetCell(position); }

    /// Returns the border at `position`, or null if there is none.
    Border* GetBorder(BorderPosition position);
    const Border* GetBorder(BorderPosition position) const { return const_cast<Board*>(this)->GetBorder(position); }

    /// Returns the cell on that side of a border, or null if that is off the board.
    Cell* GetCell(BorderPosition border, BorderDirection side) { return GetCell(GetCellPosition(border, side)); }
    const Cell* GetCell(BorderPosition border, BorderDirection side) const {
        return GetCell(GetCellPosition(border, side));
    }
    static CellPosition GetCellPosition(BorderPosition border, BorderDirection side);

    /// Returns the border on that side of a cell of the board. For cells off the board, it may throw or return null.
    Border* GetBorder(CellPosition cell, BorderDirection side);
    const Border* GetBorder(CellPosition cell, BorderDirection side) const {
        return const_cast<Board*>(this)->GetBorder(cell, side);
    }

    bool IsCorrectCellPosition(CellPosition position) const {
        return static_cast<unsigned>(position.X) < static_cast<unsigned>(width) &&
               static_cast<unsigned>(position.Y) < static_cast<unsigned>(height);
    }

    /// False for many existing borders, too: compares the position with the number of cells. Use `GetBorder` to find
    /// out whether there is a border.
    bool IsCorrectBorderPosition(BorderPosition position) const {
        return IsCorrectCellPosition({position.X, position.Y});
    }

    /// Returns the board components, in the order in which the rules list their features.
    std::span<IBoardComponent* const> Components() { return {components.data(), components.size()}; }
    std::span<const IBoardComponent* const> Components() const { return {components.data(), components.size()}; }

    /// Returns the first board component that is a T, or null.
    template <class T>
    T* GetComponent() {
        return componentCache.Get<T>([this]() -> T* {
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

    /// Returns the board as a level would store it now.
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
    void SetAwake(int componentIndex, bool isAwake);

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
    TypeLookupCache componentCache;
    std::vector<IObject*> rejectedObjects; // objects of the level that their cells or borders didn't accept
    bool isGameplayStarted = false;
};

} // namespace Puzzle
