/*
 * Checks the area for changes at each update, and enlarges the rectangle as much as it shrinks the
 * object.
 */
#include "widgets/LeastHeight.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"

#include <algorithm>
#include <utility>

namespace Dodi {

void LeastHeight::Update() {
    Engine::RectTransform& rect = *Object().Rectangle();
    // Without the extra size, SetSize() below does not affect the next measurement.
    const Base::Vector2 area = rect.Size() - rect.ExtraSize();
    if (std::exchange(lastArea, area) == area || area.y <= 0) return;
    const float scale = std::min(area.y / height, 1.0f);
    // With area.y 300 and height 400, scale is 0.75: 400 units, drawn at 0.75, fill 300 again.
    rect.SetSize(area / scale);
    Object().SetLocalScale(Base::Vector3::One * scale);
}

} // namespace Dodi
