#pragma once

#include "engine/ui/RectTransform.h"

namespace Engine {

class Painter;

/// Sets transparency and reaction to touches for everything on and below its object, in combination with the groups
/// above.
class CanvasGroup final : public Component {
public:
    float Alpha() const { return alpha; }
    /// 0 to 1; multiplied with the alpha of the groups above.
    void SetAlpha(float value);

    /// If false, controls such as buttons are disabled. They still take touches, so that these do not reach what is
    /// behind.
    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool value);

    /// If false, touches go through to what is behind.
    bool takesTouches = true;

    /// Returns false if a group on or above the object disables controls.
    static bool IsInteractable(const SceneObject& object);

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override { RefreshControls(); }
    void Disabled() override { RefreshControls(); }

private:
    void RefreshControls();

    float alpha = 1;
    bool isInteractable = true;
};

/// Shows what is below its object only inside the object's graphic, or inside its rectangle if there is no graphic.
class Mask final : public Component {
public:
    using Needs = Components<RectTransform>;

    /// If true, what is below the object shows only outside the graphic or rectangle.
    bool isInverted = false;
    /// Whether the graphic itself is drawn, too.
    bool showsGraphic = true;

    void DrawShape(Painter& painter) const;
    /// True if objects below the mask can be touched at this point. Only the rectangle counts, not the shape of the
    /// graphic.
    bool LetsThrough(Base::Vector2 screenPoint) const;

    void Describe(Base::Fields& f) override;
};

} // namespace Engine
