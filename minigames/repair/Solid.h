#pragma once

#include "engine/drawing/MeshBuilder.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/ComponentClass.h"

#include <optional>

namespace Minigames::Screws {

/// A body that is described instead of modelled: wood, tools and toys are put together from a handful of such forms.
class Solid final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    void Describe(Base::Fields& f) override { form.Describe(f); }

protected:
    void CopiedFrom(const Component& original) override { built = static_cast<const Solid&>(original).built; }
    void Loaded() override;
    void Created() override; // pictures are there by then

private:
    struct Form {
        // One of these:
        Base::Vector3 box, ball; // the whole size
        Base::Vector2 plate;     // lies flat and faces up
        /// The radius and the height of its outline, from below to above.
        std::vector<Base::Vector2> turned;
        /// Only a part of the way around, in turns.
        Base::Vector2 arc{0, 1};
        Base::Vector3 cushion;
        /// The end of a screw: radius, length and distance from turn to turn. It points down.
        Base::Vector3 thread;

        /// Of the edges.
        float round = 0.01f;
        Base::Color color, colorBelow = Base::Color::Clear; // clear: the same
        std::shared_ptr<Engine::Sprite> pattern;
        /// How many units it takes until the pattern comes again; 0: it fills the body once.
        float patternSize = 0.5f;
        /// The pattern is laid on from above, as on the top of a table.
        bool patternFromAbove = false;

        bool operator==(const Form&) const = default;
        void Describe(Base::Fields& f);

        void Build(Engine::Mesh& mesh) const;
        /// Answers how often the pattern comes, around and upwards.
        Base::Vector2 AddTurned(Engine::MeshBuilder& builder) const;
        void AddThread(Engine::MeshBuilder& builder) const;
        void AddCushion(Engine::MeshBuilder& builder) const;
    };
    Form form;
    std::optional<Form> built; // that the mesh has: copies share it
};

} // namespace Minigames::Screws
