#pragma once

#include "engine/scene/SceneObject.h"
#include "match3/view/binding/CellObjectViewBinding.h"
#include "puzzle/board/Border.h"

namespace Puzzle::Match3 {

/// The view of a cell or of a border. It keeps the views of what stands there and of that place's own rules: they come
/// and go with what they show.
template <class Types, class TObjectView, class TSelf>
class PlaceViewBinding : public ViewOf<typename Types::Place> {
public:
    using TObject = typename Types::Object;
    using ComponentView = ComponentViewBinding<typename Types::PlaceComponent, TSelf>;

    BoardViewBinding& Board() const { return *board; }
    void SetParent(BoardViewBinding& newBoard) { board = &newBoard; }
    bool Updatable() const override { return true; }

    /// Its view may also have something to finish, though the thing is gone. Null when there is none.
    TObjectView* GetObject(const TObject& object) const;
    void AddObject(const TObject& object);
    /// A view changes hands when what it shows goes to another place. There may be none.
    void Attach(TObjectView* view, Engine::Keep keep);
    TObjectView* DeAttach(const TObject& object);
    /// For what has left the board, and by views that have finished.
    void Destroy(const TObject& object);
    using ViewBinding::Destroy;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    /// The object stays.
    void OnBeforeDestroy() override;

private:
    BoardViewBinding* board = nullptr;
    std::vector<TObjectView*> objects, finishing;
    std::vector<ComponentView*> components;
};

/// A cell that is shown by itself: what stands in the cells of a board is the board's matter.
class CellViewBinding final : public PlaceViewBinding<InCells, CellObjectViewBinding, CellViewBinding> {};

class BorderObjectViewBinding;

class BorderViewBinding final : public PlaceViewBinding<OnBorders, BorderObjectViewBinding, BorderViewBinding> {
protected:
    void OnBeforeDestroy() override;
};

/// The view of something that stands on a border.
class BorderObjectViewBinding : public ViewOf<IBorderObject> {
public:
    /// Null while it is between two of them.
    BorderViewBinding* Border() const { return border; }
    void SetParent(BorderViewBinding* newBorder);

    virtual void Tap() {}
    /// As that of what stands in a cell.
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
