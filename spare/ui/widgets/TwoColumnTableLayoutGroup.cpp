/*
 * Places children in pairs, those with an even index left of the middle and the others right of
 * it. Each axis has its own call, and both rely on the same order of children.
 */
#include "spare/ui/widgets/TwoColumnTableLayoutGroup.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Engine::Axis;
using Engine::RectTransform;

void TwoColumnTableLayoutGroup::PlaceHorizontally() {
    const std::vector<RectTransform*> children = Children();
    const float middle = Rectangle().Width() / 2;
    for (std::size_t i = 0; i < children.size(); ++i) {
        const float width = children[i]->Width();
        const bool isLeft = i % 2 == 0, isSingle = isLeft && i + 1 == children.size();
        float left = isLeft ? middle - horizontalSpacing / 2 - width : middle + horizontalSpacing / 2;
        if (isSingle && isLastSingleElementCentered) left = middle - width / 2;
        Place(*children[i], Axis::Horizontal, left);
    }
}

void TwoColumnTableLayoutGroup::PlaceVertically() {
    const std::vector<RectTransform*> children = Children();
    const float rows = std::ceil(static_cast<float>(children.size()) / static_cast<float>(std::max(columnsCount, 1)));
    // Centres the rows in the height. Five children in two columns make 3 rows; with a height of
    // 100, cells of 20 and a spacing of 10, their middles are at 20, 50 and 80.
    float middle = (Rectangle().Height() - (cellHeight + verticalSpacing) * (rows - 1)) / 2; // of the first row
    for (std::size_t i = 0; i < children.size(); ++i) {
        Place(*children[i], Axis::Vertical, middle - children[i]->Height() / 2);
        if (i % 2 == 1) middle += cellHeight + verticalSpacing;
    }
}

} // namespace Dodi
