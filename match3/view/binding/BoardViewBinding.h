#pragma once

#include "match3/view/binding/PlaceViewBinding.h"
#include "puzzle/values/FixedVector2.h"

#include <unordered_map>

namespace Puzzle::Match3 {

/// The view of the board. It keeps a view for all that stands in the cells, for each border on which something stands
/// and for each of the board's rules: they come, move and go with what they show.
class BoardViewBinding : public ViewOf<Board> {
public:
    GameViewBinding& Game() const { return *game; }
    void SetParent(GameViewBinding& newGame) { game = &newGame; }
    bool Updatable() const override { return true; }

    /// The living view of it, or null.
    CellObjectViewBinding* FindCellObject(const ICellObject& object) const;
    /// The same as a T. There may be no object.
    template <class T>
    T* FindView(const ICellObject* object) const {
        return object ? dynamic_cast<T*>(FindCellObject(*object)) : nullptr;
    }
    /// Also a view that has something to finish, though what it showed is gone.
    CellObjectViewBinding* FindAnyCellObject(const ICellObject& object) const;
    BoardComponentViewBinding* FindBoardComponent(const IBoardComponent& component) const;
    /// The first one that is a T, or null.
    template <class T>
    T* GetBoardComponent() const {
        for (BoardComponentViewBinding* view : components)
            if (T* found = dynamic_cast<T*>(view)) return found;
        return nullptr;
    }

    /// Null for a border on which nothing has stood yet.
    BorderViewBinding* FindBorder(BorderPosition position) const;
    BorderViewBinding* FindBorder(CellPosition cell, BorderDirection side) const {
        return Observer().GetCell(cell) ? FindBorder(BorderPosition::Of(cell, side)) : nullptr;
    }
    BorderObjectViewBinding* FindBorderObject(const IBorderObject& object) const;

    virtual Base::Vector3 CellPositionToViewPosition(CellPosition position) const = 0;
    virtual CellPosition ViewPositionToCellPosition(FixedVector2 position) const = 0;
    virtual Base::Vector3 BorderPositionToViewPosition(BorderPosition position) const = 0;

    /// Plays a copy of an effect on the board, which goes back to the pool when it is over.
    Engine::SceneObject& PlayVFX(const Engine::SceneObject& effect) const;

    /// For what has left the board. Its view may have something to finish.
    void Destroy(const ICellObject& object);
    using ViewBinding::Destroy;
    /// By a view that is done, whether or not the rules are.
    void Finish(CellObjectViewBinding& view);

protected:
    void OnInit() override;
    void OnAfterInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    void AddCellObject(const ICellObject& object);
    void OnOwnerChange(const ICellObject& object, const Cell* previous);
    void AddBorder(const Border& border);
    void OnOwnerChange(const IBorderObject& object, const Border* previous);
    CellObjectViewBinding* Remove(const ICellObject& object);
    void RemoveDestroyed();

    GameViewBinding* game = nullptr;
    Base::Connections modelEvents;
    std::unordered_map<ObjectId, CellObjectViewBinding*> objects;
    std::vector<CellObjectViewBinding*> objectList; // in the order in which they came; null where one has just gone
    std::vector<CellObjectViewBinding*> updatableObjects;
    std::vector<ObjectId> removed; // can be found until the next step
    /// What they show is gone, but they have something to finish.
    std::vector<CellObjectViewBinding*> finishing;
    std::vector<BorderViewBinding*> borders;
    std::vector<BoardComponentViewBinding*> components, updatableComponents;
};

} // namespace Puzzle::Match3
