#pragma once

#include "engine/scene/SceneObject.h"

namespace Modules::General {

/// Places its object between two others that may move. Animation clips change `normalizedPosition` to move it. For
/// flights that code starts, see `widgets/Flights.h`.
class DynamicObjectMovement final : public Engine::Component {
public:
    Engine::Ref<Engine::SceneObject> moveBeginPoint, moveEndPoint;
    /// x: position between the begin point (0) and the end point (1). y: distance to the left of the line between them,
    /// as a fraction of its length.
    Base::Vector2 normalizedPosition;
    /// invertY: y leads to the right. needUpdate: the object is only moved while this is true.
    bool invertY = false, needUpdate = false;

    void Describe(Base::Fields& f) override {
        FIELDS(f, moveBeginPoint, moveEndPoint, normalizedPosition, invertY, needUpdate);
    }

protected:
    void LateUpdate() override;
};

} // namespace Modules::General
