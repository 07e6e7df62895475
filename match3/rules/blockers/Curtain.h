#pragma once

#include "match3/rules/elements/Element.h"

namespace Puzzle::Match3 {

/// Hangs over its cell, and pieces fall through behind it.
class ICurtain : public IElement {
public:
    /// It moves, because a piece does.
    mutable Base::Signal<> ObjectFallThrough;

protected:
    explicit ICurtain(const Origin& origin) : IElement(origin, 20) {}
};

} // namespace Puzzle::Match3
