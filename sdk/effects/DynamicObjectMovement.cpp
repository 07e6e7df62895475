#include "sdk/effects/DynamicObjectMovement.h"

namespace Modules::General {

void DynamicObjectMovement::LateUpdate() {
    if (!needUpdate || !moveBeginPoint || !moveEndPoint) return;
    const Base::Vector2 begin = moveBeginPoint->Position().XY(), offset = moveEndPoint->Position().XY() - begin;
    const Base::Vector2 perpendicular =
        invertY ? Base::Vector2(offset.y, -offset.x) : Base::Vector2(-offset.y, offset.x);
    Object().SetPosition(begin + offset * normalizedPosition.x + perpendicular * normalizedPosition.y);
    // back into the plane of the parent, which may lie at another depth
    const Base::Vector3 local = Object().LocalPosition();
    Object().SetLocalPosition(local.XY());
}

} // namespace Modules::General
