#pragma once

#include "match3/view/binding/PlaceViewBinding.h"
#include "puzzle/values/FixedVector2.h"

#include <unordered_map>

namespace Puzzle::Match3 {

/// View of the board. Owns one view for each object in the cells, for each border that has objects, and for each
/// component of the board. Creates, moves and destroys these views together with what they show.
class BoardViewBinding : public ViewOf<Board> {
public:
    GameViewBinding& Game() const { return *game; }
    void SetParent(GameViewBinding& newGame) { game = &newGame; }
    bool Updatable() const override { return true; }

    /// Returns the view of an object, or null if the object has none. An object that has left the board is found until
    /// the views are updated next.
    CellObjectViewBinding* FindCellObject(const ICellObject& object) const;
    /// Returns the view of an object if the view is a T. Returns null for a null object, too.
    template <class T>
    T* FindView(const ICellObject* object) const {
        return object ? dynamic_cast<T*>(FindCellObject(*object)) : nullptr;
    }
    /// Like FindCellObject(), but also finds views that still play their end after their object has left the board.
    CellObjectViewBinding* FindAnyCellObject(const ICellObject& object) const;
    BoardComponentViewBinding* FindBoardComponent(const IBoardComponent& component) const;
    /// Returns the first view of a board component that is a T, or null.
    template <class T>
    T* GetBoardComponent() const {
        for (BoardComponentViewBinding* view : components)
            if (T* found = dynamic_cast<T*>(view)) return found;
        return nullptr;
    }

    /// Both return null for a border that has never had an object.
    BorderViewBinding* FindBorder(BorderPosition position) const;
    BorderViewBinding* FindBorder(CellPosition cell, BorderDirection side) const {
        return Observer().GetCell(cell) ? FindBorder(BorderPosition::Of(cell, side)) : nullptr;
    }
    BorderObjectViewBinding* FindBorderObject(const IBorderObject& object) const;

    virtual Base::Vector3 CellPositionToViewPosition(CellPosition position) const = 0;
    virtual CellPosition ViewPositionToCellPosition(FixedVector2 position) const = 0;
    virtual Base::Vector3 BorderPositionToViewPosition(BorderPosition position) const = 0;

    /// Plays a copy of an effect as a child of the board. The copy returns to the pool when the effect is over.
    Engine::SceneObject& PlayVFX(const Engine::SceneObject& effect) const;

    /// Called when an object has left the board. Destroys its view, or lets the view play its end first (see
    /// SmartDestroy()).
    void Destroy(const ICellObject& object);
    using ViewBinding::Destroy;
    /// Called by a view that has played its end. Destroys the view at once, even if its object is still on the board.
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
    std::vector<CellObjectViewBinding*> objectList; // in order of creation; null if just removed
    std::vector<CellObjectViewBinding*> updatableObjects;
    std::vector<ObjectId> removed; // still in `objects` until the next step
    /// Views that play their end after their object has left the board.
    std::vector<CellObjectViewBinding*> finishing;
    std::vector<BorderViewBinding*> borders;
    std::vector<BoardComponentViewBinding*> components, updatableComponents;
};

} // namespace Puzzle::Match3
