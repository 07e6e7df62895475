#include "widgets/LeastHeight.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"

#include <algorithm>
#include <utility>

namespace Dodi {

void LeastHeight::Update() {
    Engine::RectTransform& own = *Object().Rectangle();
    const Base::Vector2 area = own.Size() - own.ExtraSize();
    if (std::exchange(filled, area) == area || area.y <= 0) return;
    const float scale = std::min(area.y / height, 1.0f);
    own.SetSize(area / scale);
    Object().SetLocalScale(Base::Vector3::One * scale);
}

} // namespace Dodi
