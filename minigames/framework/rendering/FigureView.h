/*
 * Gives the mesh renderer of the same object a shaded copy of the figure and a new glossy
 * material. The surface starts being calculated when the template is loaded, and Created() uses
 * the result later.
 */
#pragma once

#include "engine/drawing/Material.h"
#include "engine/drawing/Mesh.h"
#include "engine/scene/SceneObject.h"
#include "minigames/framework/rendering/Figure.h"

namespace QuonMinigames {

/// Shows a figure in its own colours.
class FigureView final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    void Show(const Figure& shown, float glossiness) {
        auto& body = *Object().Get<Engine::MeshRenderer>();
        body.mesh = shown.ShadedCopy();
        body.SetMaterial(std::make_shared<Engine::Material>("Solid"));
        body.SharedMaterial()->SetFloat("_Glossiness", glossiness);
    }
    /// Returns the figure from the template, or null.
    const Figure* TheFigure() const { return figure.get(); }
    void Describe(Base::Fields& f) override { FIELDS(f, figure, glossiness); }
    // Begun this early because the shaded copy in Created() needs the finished surface and would
    // otherwise wait for the whole calculation.
    void Loaded() override {
        if (figure) figure->BeginSurface();
    }

protected:
    void Created() override {
        if (figure) Show(*figure, glossiness);
    }

private:
    std::shared_ptr<Figure> figure;
    float glossiness = 0.2f;
};

} // namespace QuonMinigames
