#pragma once

#include "base/Curve.h"
#include "engine/scene/Component.h"

namespace MergeGame {

/// Moves its object from one position to another when Move() is called. If the object is deactivated on its way, it is
/// put to the end.
class BoardMover final : public Engine::Component {
public:
    /// Puts the object to the start position.
    void Rewind();
    void Move();
    bool IsMoving() const { return isMoving; }

    void Describe(Base::Fields& f) override {
        FIELDS(f, duration, moveCurve, useLocalSpace, startPosition, endPosition);
    }

protected:
    void Update() override;
    void Disabled() override;

private:
    void GoTo(float fraction);

    float duration = 1;
    Base::Curve moveCurve = Base::Curve::Linear();
    bool useLocalSpace = true;
    Base::Vector3 startPosition, endPosition;
    bool isMoving = false;
    float progress = 0; // from 0 to 1
};

} // namespace MergeGame
