#pragma once

#include "engine/scene/SceneObject.h"

namespace Modules::General {

/// Puts its object on the way between two others that may move, too. It is for clips, which move it along and across
/// that way; what code sends somewhere is a flight (`widgets/Flights.h`).
class DynamicObjectMovement final : public Engine::Component {
public:
    Engine::Ref<Engine::SceneObject> moveBeginPoint, moveEndPoint;
    Base::Vector2 normalizedPosition; // both in lengths of the way; across it to the left
    bool invertY = false, needUpdate = false;

    void Describe(Base::Fields& f) override {
        FIELDS(f, moveBeginPoint, moveEndPoint, normalizedPosition, invertY, needUpdate);
    }

protected:
    void LateUpdate() override;
};

} // namespace Modules::General
