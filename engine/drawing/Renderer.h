#pragma once

#include "base/EnumNames.h"
#include "engine/drawing/HasMaterial.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <memory>
#include <string_view>

namespace Engine {

class Camera;
class Painter;
class ShaderValues;

/// Layers from back to front.
enum class SortingLayer : std::uint8_t { Default, m3Mid, m3Upper, UI };
ENUM_NAMES(SortingLayer, Default, m3Mid, m3Upper, UI);

/// Returns Default for an unknown name.
SortingLayer SortingLayerOf(std::string_view name);

/// Base of everything that has a place in the drawing order: by sorting layer, then order, then Material::queue, then
/// distance from the camera, far ones first, then the order in the scene.
class Sorted : public Component {
public:
    SortingLayer Layer() const { return layer; }
    void SetLayer(SortingLayer value) { layer = value; }
    void SetLayer(std::string_view name) { layer = SortingLayerOf(name); }

    int Order() const { return order; }
    /// Clamped to 16 bits.
    void SetOrder(int value);

    void Describe(Base::Fields& f) override;

private:
    SortingLayer layer{};
    std::int16_t order = 0;
};

/// Makes everything on and below its object one item of the drawing order. Inside the group, the same rules hold.
class SortingGroup final : public Sorted {};

/// Base of everything that is drawn in the world.
class Renderer : public Sorted, public HasMaterial {
public:
    Renderer();
    ~Renderer() override;

    /// Called for each camera that sees the object, from back to front.
    virtual void Draw(Painter& painter) = 0;
    /// Decides by the object's layer. `camera` is null when things are drawn over everything, in pixels.
    virtual bool IsSeenBy(const Camera* camera) const;
    /// Point whose distance from the camera counts for the drawing order.
    virtual Base::Vector3 SortingPoint() const;

    /// Shader values that only this renderer uses. It needs no copy of the material for them.
    ShaderValues& OwnValues();

    void Describe(Base::Fields& f) override;

protected:
    void CopiedFrom(const Component& original) override;
    const ShaderValues* OwnValuesOrNone() const { return ownValues.get(); }

private:
    std::unique_ptr<ShaderValues> ownValues;
};

} // namespace Engine
