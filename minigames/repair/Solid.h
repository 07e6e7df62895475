#pragma once

#include "engine/drawing/MeshBuilder.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/ComponentClass.h"

#include <optional>

namespace Minigames::Screws {

/// Builds a mesh from a short description, without a model file. Wood, tools and toys consist of several such bodies.
class Solid final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    void Describe(Base::Fields& f) override { form.Describe(f); }

protected:
    void CopiedFrom(const Component& original) override { built = static_cast<const Solid&>(original).built; }
    void Loaded() override;
    void Created() override; // not in Loaded(): the textures may be missing there

private:
    struct Form {
        // One of these:
        Base::Vector3 box, ball; // full size
        Base::Vector2 plate;     // lies flat and faces up
        /// Outline of a body that is turned on a lathe: radius and height, from below to above.
        std::vector<Base::Vector2> turned;
        /// Beginning and end of a turned body around its axis, in turns; {0, 1} = closed.
        Base::Vector2 arc{0, 1};
        Base::Vector3 cushion;
        /// End of a screw that points down: radius, length, and distance from one turn of the thread to the next.
        Base::Vector3 thread;

        float edgeRadius = 0.01f;
        Base::Color color, colorBelow = Base::Color::Clear; // colorBelow is for the bottom; clear = `color`
        std::shared_ptr<Engine::Sprite> pattern;
        /// Size in units after which the pattern is repeated. On a turned body, 0 means: not repeated.
        float patternSize = 0.5f;
        /// Whether the pattern is laid on from above, as on the top of a table.
        bool patternFromAbove = false;

        bool operator==(const Form&) const = default;
        void Describe(Base::Fields& f);

        void Build(Engine::Mesh& mesh) const;
        /// Returns how often the pattern is repeated, around the body and upwards.
        Base::Vector2 AddRevolved(Engine::MeshBuilder& builder) const;
        void AddThread(Engine::MeshBuilder& builder) const;
        void AddCushion(Engine::MeshBuilder& builder) const;
    };
    Form form;
    std::optional<Form> built; // form of the mesh, which copies share
};

} // namespace Minigames::Screws
