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

/// From back to front: "Default", "m3Mid", "m3Upper", "UI".
enum class SortingLayer : std::uint8_t { Default, m3Mid, m3Upper, UI };
ENUM_NAMES(SortingLayer, Default, m3Mid, m3Upper, UI);

/// An unknown name is "Default".
SortingLayer SortingLayerOf(std::string_view name);

/// Something with a place in the one order of what lies in front: by sorting layer, then order, then distance from the
/// camera, far ones first, then the order in the scene.
class Sorted : public Component {
public:
    SortingLayer Layer() const { return layer; }
    void SetLayer(SortingLayer value) { layer = value; }
    void SetLayer(std::string_view name) { layer = SortingLayerOf(name); }

    int Order() const { return order; }
    /// Is clamped to 16 bits.
    void SetOrder(int value);

    void Describe(Base::Fields& f) override;

private:
    SortingLayer layer{};
    std::int16_t order = 0;
};

/// Makes everything on and below its object one item of the order, sorted inside by the same rules.
class SortingGroup final : public Sorted {};

/// Something that is drawn in the world.
class Renderer : public Sorted, public HasMaterial {
public:
    Renderer();
    ~Renderer() override;

    /// Called for each camera that sees it, in the order of what lies in front.
    virtual void Draw(Painter& painter) = 0;
    /// Decides by the object's layer. Without a camera it is asked for what is drawn over everything, in pixels.
    virtual bool IsSeenBy(const Camera* camera) const;
    /// How far away it counts as being, for the order.
    virtual Base::Vector3 SortingPoint() const;

    /// Values that this renderer adds to its material without a copy of it.
    ShaderValues& OwnValues();

    void Describe(Base::Fields& f) override;

protected:
    void CopiedFrom(const Component& original) override;
    const ShaderValues* OwnValuesOrNone() const { return ownValues.get(); }

private:
    std::unique_ptr<ShaderValues> ownValues;
};

} // namespace Engine
