#pragma once

#include "engine/drawing/HasMaterial.h"
#include "engine/drawing/Shape.h"
#include "engine/ui/LayoutPart.h"

#include <memory>
#include <optional>

namespace Engine {

class Texture;

/// Something that a canvas draws inside the rectangle of its object. Later ones in the tree lie on top.
class Graphic : public LayoutPart, public HasMaterial {
public:
    Base::Color GetColor() const { return color; }
    void SetColor(Base::Color value);
    float Alpha() const { return color.a; }
    void SetAlpha(float value) { SetColor(color.WithAlpha(value)); }

    /// Multiplies the colour; a control shows its state by it.
    Base::Color stateColor;

    /// Off, touches go through to what lies below.
    bool takesTouches = true;

    /// To be called when what it draws has changed.
    void Redraw() { isOld = true; }

    /// Whether it is there at a point of its own space, which lies inside its rectangle.
    virtual bool IsAt(Base::Vector2 /*point*/) const { return true; }

    /// For its canvas. Everything is multiplied by the tint. What lies wholly outside of `kept`, in the world, is not
    /// drawn at all.
    void Draw(Painter& painter, Base::Color tint, const std::optional<Base::Rect>& kept = {});

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override;

protected:
    /// Triangles that are drawn with one texture and one material.
    struct Part {
        Shape shape; // in the object's own space
        std::shared_ptr<Texture> texture;
        std::shared_ptr<Material> material = nullptr; // of its own
    };

    /// Makes what is drawn, in the order in which it is drawn. Asked again only after Redraw() or a change of size.
    virtual void Build(std::vector<Part>& parts) const = 0;

    void Loaded() override { FieldsChanged(); }
    void CopiedFrom(const Component& original) override;

    /// The colour that shapes are built with.
    Base::Color color;

private:
    /// What was built, and where and how it was last seen.
    struct Drawn {
        std::vector<Part> parts;
        std::vector<std::vector<Vertex>> placed;
        Base::Vector2 size;
        Base::Matrix at;
        Base::Color tint;
        Base::Rect reach; // around all of it
    };

    bool isOld = true;
    std::unique_ptr<Drawn> drawn; // none for most: templates and what nobody has seen yet
};

/// Draws nothing and takes touches.
class TouchArea final : public Graphic {
protected:
    void Build(std::vector<Part>&) const override {}
};

} // namespace Engine
