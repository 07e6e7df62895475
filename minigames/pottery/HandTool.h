#pragma once

#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/ComponentClass.h"

namespace QuonMinigames::Potter {

/// A brush, a chisel, a torch: it lies ready beside the wheel, glides to where the player works, and back. Its object's
/// origin is its tip, from where the handle goes up to the right.
class HandTool final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::SpriteRenderer>;

    /// At its place.
    void LayReady();
    void PutAway();
    /// Its tip goes there. It is turned by so many degrees.
    void Use(Base::Vector3 place, float angle = 0);
    void Release() { Head(restPlace, restAngle, false); }

    void SetColor(Base::Color color);

    void Describe(Base::Fields& f) override {
        f("restPlace", restPlace)("restAngle", restAngle)("workEffect", workEffect);
    }

protected:
    void Update() override;

private:
    void Head(Base::Vector3 place, float angle, bool isUsed);

    Base::Vector3 restPlace;
    float restAngle = 0;
    /// Comes from its tip while it is used; there may be none.
    Engine::Ref<Engine::ParticleEffect> workEffect;

    Base::Vector3 wantedPlace;
    float wantedAngle = 0;
    bool isInUse = false;
};

} // namespace QuonMinigames::Potter
