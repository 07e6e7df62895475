#pragma once

#include "base/EnumNames.h"
#include "engine/drawing/View.h"
#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"

#include <memory>

namespace Engine {

class Texture;

/// What a camera wipes off before it draws.
enum class Clear : std::uint8_t { Color, Depth, Nothing };
ENUM_NAMES(Clear, Color, Depth, Nothing);

/// Shows the part of the world in front of its object, which it looks out of along z. While it is live it draws every
/// frame, in order of the depth numbers, lowest first.
class Camera : public Component {
public:
    bool orthographic = true;
    /// Half the height that is seen, in units, and the angle from bottom to top in degrees.
    float orthographicSize = 5, fieldOfView = 60;
    float near = -1000, far = 1000;
    float depth = 0;
    LayerSet layers = LayerSet::All;
    Clear clear = Clear::Color;
    Base::Color background = Base::Color::Black;
    /// The part of the screen or of the target, in 0 to 1.
    Base::Rect part{0, 0, 1, 1};
    /// Draws into this instead of onto the screen.
    std::shared_ptr<Texture> target;

    /// Width through height of what is seen; that of its part of the screen unless it was set.
    float Aspect() const;
    void SetAspect(float value) { aspect = value; }
    /// Of what it draws to, in pixels.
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

/// The view of a camera, or, without one, that of overlay canvases.
View ViewOf(const Camera* camera);

} // namespace Engine
