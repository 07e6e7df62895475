#pragma once

#include "puzzle/board/PlacedObject.h"

namespace Puzzle {

/// Base class of everything that stands on a border, such as walls.
class IBorderObject : public PlacedObject<OnBorders> {
public:
    explicit IBorderObject(const Origin& origin, int priority = 0);

    /// Returns the first component that is a T, or null.
    template <class T>
    T* GetComponent() {
        return Components().Get<T>();
    }
    template <class T>
    const T* GetComponent() const {
        return Components().Get<T>();
    }
};

/// Base class of concrete border objects.
template <class TData>
class BorderObject : public EntityOf<IBorderObject, TData> {
public:
    using EntityOf<IBorderObject, TData>::EntityOf;
};

} // namespace Puzzle
