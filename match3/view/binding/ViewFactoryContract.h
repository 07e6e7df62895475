#pragma once

#include "match3/view/binding/ViewBinding.h"
#include "puzzle/data/EntityTypeId.h"

namespace Puzzle::Match3 {

/// Makes the view for a kind of thing.
class IViewFactory {
public:
    virtual ~IViewFactory() = default;

    /// Null for what is not shown.
    virtual ViewBinding* Construct(const EntityTypeId& typeId) = 0;
    /// Lets go of what it keeps for the level.
    virtual void Clean() = 0;

    /// A view of another class than T is none.
    template <class T>
    T* Construct(const EntityTypeId& typeId) {
        ViewBinding* view = Construct(typeId);
        T* fitting = dynamic_cast<T*>(view);
        if (view && !fitting) view->Destroy();
        return fitting;
    }
};

} // namespace Puzzle::Match3
