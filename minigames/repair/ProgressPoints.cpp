/*
 * Fills a row with copies of a template picture, one for each piece of work, and shows the
 * finished look on the leftmost ones.
 */
#include "minigames/repair/ProgressPoints.h"

#include "engine/scene/Copy.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Minigames::Screws {

void ProgressPoints::CreateInsertObjects(int count, const std::shared_ptr<Engine::Sprite>& icon) {
    for (int i = 0; i < count; ++i) {
        ProgressPoint& point = Copy(*pointTemplate, row.Get());
        if (icon) {
            point.usualImage->SetSprite(icon);
            point.finishedImage->SetSprite(icon);
        }
        if (point.uiBorder) point.uiBorder->SetActive(i > 0);
        points.emplace_back(&point);
    }
}

void ProgressPoints::SetFinished(int count) {
    // The larger count wins, so a late call with a smaller one changes nothing.
    finished = std::max(finished, count);
    for (std::size_t i = 0; i < points.size(); ++i) points[i]->finished->SetShown(static_cast<int>(i) < finished);
}

} // namespace Minigames::Screws
