#pragma once

#include "base/Curve.h"
#include "engine/scene/Component.h"

namespace MergeGame {

/// Brings its object from one place to another when somebody asks for it. One that is switched off on its way has
/// arrived.
class BoardMover final : public Engine::Component {
public:
    /// To where it comes from.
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
    void GoTo(float share);

    float duration = 1;
    Base::Curve moveCurve = Base::Curve::Linear();
    bool useLocalSpace = true;
    Base::Vector3 startPosition, endPosition;
    bool isMoving = false;
    float timer = 0; // from 0 to 1
};

} // namespace MergeGame
