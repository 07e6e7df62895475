#pragma once

#include "match3/view/binding/ViewBinding.h"
#include "puzzle/data/EntityTypeId.h"

namespace Puzzle::Match3 {

/// Creates the views of objects and components by their type.
class IViewFactory {
public:
    virtual ~IViewFactory() = default;

    /// Returns null if this type has no view.
    virtual ViewBinding* Construct(const EntityTypeId& typeId) = 0;
    /// Releases what the factory has loaded for the level.
    virtual void Clean() = 0;

    /// Returns null if the view is no T.
    template <class T>
    T* Construct(const EntityTypeId& typeId) {
        ViewBinding* view = Construct(typeId);
        T* fitting = dynamic_cast<T*>(view);
        if (view && !fitting) view->Destroy();
        return fitting;
    }
};

} // namespace Puzzle::Match3
