#pragma once

#include "engine/drawing/HasMaterial.h"
#include "engine/drawing/Shape.h"
#include "engine/ui/LayoutPart.h"

#include <memory>
#include <optional>

namespace Engine {

class Texture;

/// Base of everything that a canvas draws. A graphic fills the rectangle of its object; those later in the tree are on
/// top.
class Graphic : public LayoutPart, public HasMaterial {
public:
    Base::Color GetColor() const { return color; }
    void SetColor(Base::Color value);
    float Alpha() const { return color.a; }
    void SetAlpha(float value) { SetColor(color.WithAlpha(value)); }

    /// Multiplied with the colour. Set by the Control that shows its state by this graphic.
    Base::Color stateColor;
    /// Used in place of the graphic's material, unless null. Set by the Control whose caption this is.
    std::shared_ptr<Material> stateMaterial;

    /// If false, touches go through to what is behind.
    bool takesTouches = true;

    /// Must be called when Build() would return something else than before.
    void Redraw() { isOld = true; }

    /// Whether the graphic takes touches at a point inside its rectangle, given in the object's own space.
    virtual bool IsAt(Base::Vector2 /*point*/) const { return true; }

    /// All colours are multiplied by `tint`. `visibleArea` is that of the mask around the graphic, in the world: a
    /// graphic that is wholly outside is not drawn.
    void Draw(Painter& painter, Base::Color tint, const std::optional<Base::Rect>& visibleArea = {});

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override;

protected:
    /// Triangles with one texture and one material.
    struct Part {
        Shape shape; // in the object's own space
        std::shared_ptr<Texture> texture;
        std::shared_ptr<Material> material = nullptr; // null: that of the graphic
    };

    /// Fills `parts` in the order in which they are drawn. Called only after Redraw(), after a change of size or pivot,
    /// or while there are no parts.
    virtual void Build(std::vector<Part>& parts) const = 0;

    void Loaded() override { FieldsChanged(); }
    void CopiedFrom(const Component& original) override;

    /// Build() must give this colour to the vertices.
    Base::Color color;

private:
    /// Result of Build(), and where and with which tint it was drawn last.
    struct Drawn {
        std::vector<Part> parts;
        Base::Rect rectangle;                           // for which Build() was called
        std::vector<std::vector<Vertex>> worldVertices; // those of `parts`, placed by `world` and tinted
        Base::Matrix world;
        Base::Color tint;
        Base::Rect bounds; // of `worldVertices`
    };

    bool isOld = true;
    std::unique_ptr<Drawn> drawn; // null until the graphic is drawn
};

/// Invisible graphic that takes touches.
class TouchArea final : public Graphic {
protected:
    void Build(std::vector<Part>&) const override {}
};

} // namespace Engine
