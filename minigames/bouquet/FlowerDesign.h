#pragma once

#include "engine/content/Config.h"
#include "minigames/bouquet/Sway.h"

#include <optional>

namespace Engine {
struct Clip;
class Mesh;
} // namespace Engine

namespace QuonMinigames::Florist {

/// Petals that grow around the middle of a flower. Lengths are in units, angles in degrees from its axis.
struct PetalRing {
    int count = 5;
    float length = 0.12f, width = 0.09f;
    /// Where they begin: beside the axis, and up along it.
    float radius = 0.01f, height = 0;
    float closed = 8, open = 60;
    /// How much further they bend out on the way to their tips when they are open.
    float curl = 20;
    /// How hollow they are across, how pointed, and how much their edge waves.
    float cup = 0.5f, point = 0.3f, ruffle = 0;
    float turn = 0;
    Base::Color base, tip;

    void Describe(Base::Fields& f);
};

/// Many small balls along the axis: the middle of a daisy, lavender, berries. They fill a disc when both radii differ.
struct BeadSpiral {
    int count = 20;
    float size = 0.015f;
    float radiusFrom = 0, radiusTo = 0.04f, heightFrom = 0.02f, heightTo = 0.01f;
    /// Each has a stalk from the axis, as berries have.
    bool hasStalks = false;
    Base::Color color;

    void Describe(Base::Fields& f);
};

/// A leaf on the stem, by its share of the way up.
struct StemLeaf {
    float at = 0.5f, turn = 0;
    float length = 0.2f, width = 0.07f, angle = 35, curl = 40;
    Base::Color base, tip;

    void Describe(Base::Fields& f);
};

/// What a flower looks like, from the bud to full bloom.
class FlowerDesign final : public Engine::Config {
public:
    std::vector<PetalRing> petals;
    std::vector<BeadSpiral> beads;
    std::vector<StemLeaf> leaves;
    float stemThickness = 0.009f;
    /// How much longer than others its stem is.
    float stemLength = 1;
    Base::Color stemColor;
    /// Where its stem is cut, by the height at which the bouquet is bound.
    float DiscardingHeightDefault = -0.27f, DiscardingHeightInVase = -0.1f;
    /// Until it is wide open in the finale.
    float openingSeconds = 0.7f;
    /// How it opens then, by the `openness` of its `FlowerAsset` and whatever else is to move; none: evenly.
    std::shared_ptr<const Engine::Clip> finalAnimationFlower;
    /// How strongly it pushes others aside.
    float pushForceMultiplier = 1;
    /// How much larger than its head the room is that it takes among others, as a bud and in full bloom.
    Base::Vector3 minScaleBudCollider = Base::Vector3::One, maxScaleBudCollider = Base::Vector3::One;
    /// Templates of particles: what falls off when it is shaken, one at a time; the drop of dew that it keeps after its
    /// first bump; what sparkles while it opens; and what is left when it is taken out. Empty: as of all flowers.
    std::string particlePetals, particleDewDrop, particleFinalizeAnimationSparks, particleDestroyFlower;
    /// None: it sways as all do.
    std::optional<SwayConfig> sway;

    /// The head, with its axis upright; `openness` goes from 0 to 1. The mesh keeps its triangles. It has fewer of them
    /// with each step of `detail` from 0, the richest, to 2.
    void BuildHead(Engine::Mesh& mesh, float openness, int detail = 0) const;
    /// A straight stem from `from` up to `to`, with its leaves.
    void BuildStem(Engine::Mesh& mesh, float from, float to) const;

    void Describe(Base::Fields& f) override;
};

} // namespace QuonMinigames::Florist
