#include "sdk/effects/DynamicObjectMovement.h"

namespace Modules::General {

void DynamicObjectMovement::LateUpdate() {
    if (!needUpdate || !moveBeginPoint || !moveEndPoint) return;
    const Base::Vector2 begin = moveBeginPoint->Position().XY(), way = moveEndPoint->Position().XY() - begin;
    const Base::Vector2 across = invertY ? Base::Vector2(way.y, -way.x) : Base::Vector2(-way.y, way.x);
    Object().SetPosition(begin + way * normalizedPosition.x + across * normalizedPosition.y);
    const Base::Vector3 local = Object().LocalPosition();
    Object().SetLocalPosition(local.XY());
}

} // namespace Modules::General
