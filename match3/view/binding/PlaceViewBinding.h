#pragma once

#include "engine/scene/SceneObject.h"
#include "match3/view/binding/CellObjectViewBinding.h"
#include "puzzle/board/Border.h"

namespace Puzzle::Match3 {

/// Base of the views of a cell and of a border. Owns the views of the objects and of the components there.
template <class Types, class TObjectView, class TSelf>
class PlaceViewBinding : public ViewOf<typename Types::Place> {
public:
    using TObject = typename Types::Object;
    using ComponentView = ComponentViewBinding<typename Types::PlaceComponent, TSelf>;

    BoardViewBinding& Board() const { return *board; }
    void SetParent(BoardViewBinding& newBoard) { board = &newBoard; }
    bool Updatable() const override { return true; }

    /// Returns the view of an object, or null. Also finds views that still play their end after their object has gone.
    TObjectView* GetObject(const TObject& object) const;
    void AddObject(const TObject& object);
    /// Both hand a view over when its object moves to another border or cell. Attach() ignores null; DeAttach() returns
    /// null if the object has no view here.
    void Attach(TObjectView* view, Engine::Keep keep);
    TObjectView* DeAttach(const TObject& object);
    /// Called when an object has left the board: destroys its view, or lets the view play its end first. Called again
    /// by a view that has played its end.
    void Destroy(const TObject& object);
    using ViewBinding::Destroy;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    /// Destroys all views here, but keeps the scene object.
    void OnBeforeDestroy() override;

private:
    BoardViewBinding* board = nullptr;
    std::vector<TObjectView*> objects, finishing;
    std::vector<ComponentView*> components;
};

/// View of a single cell. Boards don't use it: BoardViewBinding owns the views of all objects in its cells.
class CellViewBinding final : public PlaceViewBinding<InCells, CellObjectViewBinding, CellViewBinding> {};

class BorderObjectViewBinding;

class BorderViewBinding final : public PlaceViewBinding<OnBorders, BorderObjectViewBinding, BorderViewBinding> {
protected:
    void OnBeforeDestroy() override;
};

/// View of an object on a border between two cells, such as a wall.
class BorderObjectViewBinding : public ViewOf<IBorderObject> {
public:
    /// Null while the object moves from one border to another.
    BorderViewBinding* Border() const { return border; }
    void SetParent(BorderViewBinding* newBorder);

    virtual void Tap() {}
    /// Like CellObjectViewBinding::SmartDestroy(): returns false if the view plays its end first and then calls
    /// Finish().
    virtual bool SmartDestroy() {
        Destroy();
        return true;
    }

protected:
    void Finish() { border->Destroy(Observer()); }
    void OnBeforeDestroy() override;
    virtual void OnChangedCell() {}

private:
    BorderViewBinding* border = nullptr;
};

} // namespace Puzzle::Match3
