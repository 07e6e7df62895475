#pragma once

#include "engine/ui/RectTransform.h"

namespace Engine {

class Painter;

/// Holds for everything on and below its object, together with the groups above.
class CanvasGroup final : public Component {
public:
    float Alpha() const { return alpha; }
    /// From 0 to 1.
    void SetAlpha(float value);

    /// Off, buttons and the like cannot be used; they still take touches.
    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool value);

    /// Off, touches go through.
    bool takesTouches = true;

    /// What all groups on and above an object say.
    static bool IsInteractable(const SceneObject& object);

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override { Refresh(); }
    void Disabled() override { Refresh(); }

private:
    void Refresh();

    float alpha = 1;
    bool isInteractable = true;
};

/// What is below its object shows only inside of the object's graphic, or of its rectangle where there is no graphic.
class Mask final : public Component {
public:
    using Needs = Components<RectTransform>;

    /// Shows what is below only outside.
    bool isInverted = false;
    bool showsGraphic = true;

    void DrawShape(Painter& painter) const;
    /// Whether what is below can be touched there.
    bool LetsThrough(Base::Vector2 screenPoint) const;

    void Describe(Base::Fields& f) override;
};

} // namespace Engine
