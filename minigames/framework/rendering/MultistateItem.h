#pragma once

#include "engine/drawing/Material.h"
#include "engine/drawing/Renderer.h"
#include "engine/scene/SceneObject.h"

namespace QuonMinigames {

/// A part of a crafted thing that is otherwise in the finale and in its pictures than while it is made.
class MultistateItemBase : public Engine::Component {
public:
    virtual void SwitchToSecondary(bool immediately) = 0;
};

/// It looks otherwise.
class MultistateItemMaterial final : public MultistateItemBase {
public:
    void SwitchToSecondary(bool) override {
        if (auto* body = Object().Get<Engine::Renderer>(); body && secondary) body->SetMaterial(secondary);
    }
    void Describe(Base::Fields& f) override { FIELDS(f, secondary); }

private:
    std::shared_ptr<Engine::Material> secondary;
};

/// It is somewhere else, and gets there when the finale has begun.
class MultistateItemTransform final : public MultistateItemBase {
public:
    void SwitchToSecondary(bool immediately) override;
    void Describe(Base::Fields& f) override { FIELDS(f, position, rotation, scale, delay, duration); }

private:
    Base::Vector3 position, rotation, scale = Base::Vector3::One;
    float delay = 0.7f, duration = 0.2f;
};

} // namespace QuonMinigames
