#pragma once

#include "engine/content/Config.h"
#include "minigames/bouquet/Sway.h"

#include <optional>

namespace Engine {
struct Clip;
class Mesh;
} // namespace Engine

namespace QuonMinigames::Florist {

/// Ring of petals around the middle of a flower. Lengths are in units of the scene, angles in degrees from the
/// axis.
struct PetalRing {
    int count = 5;
    float length = 0.12f, width = 0.09f;
    /// Start of the petals: distance from the axis, and height.
    float radius = 0.01f, height = 0;
    float closed = 8, open = 60;
    /// Additional angle at the tips of open petals.
    float curl = 20;
    /// How hollow petals are across, how pointed, and how wavy.
    float cup = 0.5f, point = 0.3f, ruffle = 0;
    /// Angle around the axis at which the first petal stands.
    float turn = 0;
    Base::Color base, tip;

    void Describe(Base::Fields& f);
};

/// Many small balls in a spiral around the axis, as for the middle of a daisy, lavender or berries. They fill a disc if
/// both radii differ.
struct BeadSpiral {
    int count = 20;
    float size = 0.015f;
    float radiusFrom = 0, radiusTo = 0.04f, heightFrom = 0.02f, heightTo = 0.01f;
    /// True: each ball has a stalk, as berries have.
    bool hasStalks = false;
    Base::Color color;

    void Describe(Base::Fields& f);
};

/// Leaf on the stem. `at` is the fraction of the way up, `turn` the angle around the stem.
struct StemLeaf {
    float at = 0.5f, turn = 0;
    float length = 0.2f, width = 0.07f, angle = 35, curl = 40;
    Base::Color base, tip;

    void Describe(Base::Fields& f);
};

/// Look of a flower, from the bud to full bloom.
class FlowerDesign final : public Engine::Config {
public:
    std::vector<PetalRing> petals;
    std::vector<BeadSpiral> beads;
    std::vector<StemLeaf> leaves;
    float stemThickness = 0.009f;
    /// Length of the stem; 1 = usual.
    float stemLength = 1;
    Base::Color stemColor;
    /// Height at which the stem is cut, relative to the place where the bouquet is bound.
    float DiscardingHeightDefault = -0.27f, DiscardingHeightInVase = -0.1f;
    /// Seconds until the flower is fully open in the finale.
    float openingSeconds = 0.7f;
    /// Clip that opens the flower in the finale, by animating `openness` of the FlowerAsset; none = it opens evenly.
    std::shared_ptr<const Engine::Clip> finalAnimationFlower;
    /// How strongly the flower pushes its neighbours when it arrives; 1 = usual.
    float pushForceMultiplier = 1;
    /// Size of the ball that collides with other flowers, relative to the head: as a bud, and in full bloom.
    Base::Vector3 minScaleBudCollider = Base::Vector3::One, maxScaleBudCollider = Base::Vector3::One;
    /// Templates of effects: a falling petal, the drop of dew after the first collision, sparks while the flower opens,
    /// and what is left when it is removed. Empty = the effects that all flowers share.
    std::string particlePetals, particleDewDrop, particleFinalizeAnimationSparks, particleDestroyFlower;
    /// None = `stems` of the gameplay settings.
    std::optional<SwayConfig> sway;

    /// Builds the head, with its axis upright. `openness`: 0 = bud, 1 = full bloom. `detail`: 0 = richest, 2 =
    /// simplest. If the mesh was built with the same detail before, only its vertices change.
    void BuildHead(Engine::Mesh& mesh, float openness, int detail = 0) const;
    /// Builds a straight stem with its leaves, between these heights.
    void BuildStem(Engine::Mesh& mesh, float from, float to) const;

    void Describe(Base::Fields& f) override;
};

} // namespace QuonMinigames::Florist
