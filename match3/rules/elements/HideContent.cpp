#include "match3/rules/elements/HideContent.h"

namespace Puzzle::Match3 {

bool IsHiddenObject(const ICellObject* object) {
    if (!object || !object->Owner()) return false;
    for (const ICellObject* other : object->Owner()->Objects())
        if (const auto* cover = other->GetComponent<IHideContentCellObjectComponent>();
            cover && cover->Owner()->Priority() > object->Priority())
            return true;
    return false;
}

} // namespace Puzzle::Match3
