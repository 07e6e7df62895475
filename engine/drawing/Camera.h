#pragma once

#include "base/EnumNames.h"
#include "engine/drawing/View.h"
#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"

#include <memory>

namespace Engine {

class Texture;

/// What a camera clears before it draws. Color includes the depth.
enum class Clear : std::uint8_t { Color, Depth, Nothing };
ENUM_NAMES(Clear, Color, Depth, Nothing);

/// Draws what it sees from its object in the direction of the z axis, between the distances `near` and `far`. Live
/// cameras draw in each frame, those with a lower `depth` first.
class Camera : public Component {
public:
    bool orthographic = true;
    /// orthographicSize: half the visible height in units. fieldOfView: if not orthographic, the visible angle from
    /// bottom to top in degrees.
    float orthographicSize = 5, fieldOfView = 60;
    float near = -1000, far = 1000;
    float depth = 0;
    /// Draws over the canvases that have no camera, which are in front of all other cameras.
    bool isOverCanvases = false;
    LayerSet layers = LayerSet::All;
    Clear clear = Clear::Color;
    Base::Color background = Base::Color::Black;
    /// Part of the screen or of the target that the camera fills, from 0 to 1.
    Base::Rect part{0, 0, 1, 1};
    /// Texture to draw into; null = the screen.
    std::shared_ptr<Texture> target;

    /// Width of what is visible, divided by its height. Follows from `part` unless it was set.
    float Aspect() const;
    void SetAspect(float value) { aspect = value; }
    /// Size of the target or of the screen, in pixels.
    Base::Vector2 TargetSize() const;
    Base::Rect PixelRect() const;

    bool Sees(int layer) const { return layers.Has(layer); }
    View GetView() const;

    Base::Vector3 WorldToScreen(Base::Vector3 point) const { return GetView().WorldToScreen(point); }
    Base::Vector3 ScreenToWorld(Base::Vector3 point) const { return GetView().ScreenToWorld(point); }
    Base::Vector3 WorldToViewport(Base::Vector3 point) const { return GetView().WorldToViewport(point); }
    Base::Vector3 ViewportToWorld(Base::Vector3 point) const { return GetView().ViewportToWorld(point); }
    Ray ScreenRay(Base::Vector2 point) const { return GetView().ScreenRay(point); }

    void Describe(Base::Fields& f) override;

private:
    float aspect = 0;
};

/// Returns the view of a camera or, for null, that of canvases that are drawn over everything.
View ViewOf(const Camera* camera);

} // namespace Engine
