#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/bouquet/FlowerDesign.h"
#include "minigames/framework/Touching.h"

#include <array>

namespace QuonMinigames::Florist {

/// Distance of the middle and the end of a stem from those of a straight one.
struct StemBend {
    Base::Vector3 bottom, top;
};

/// Flower with its stem, or twig. Its head swings when the flower moves.
class FlowerAsset final : public Engine::Component {
public:
    void Init(std::shared_ptr<const FlowerDesign> design, const SwayConfig& sway, int detail = 0);
    const FlowerDesign& Design() const { return *design; }

    /// Index of its group, and index of the flower in the group.
    int GroupIndex = 0, FlowerInGroupIndex = 0;
    FlowerState CurrentState = FlowerState::None;
    /// True after the first collision with another flower, when it loses a petal and gets a drop of dew.
    bool WasBumped = false;

    /// Sets where the flower is, and cuts its stem accordingly.
    void SetState(FlowerState state);
    /// Level of detail of the head; 0 = richest.
    int Detail() const { return detail; }
    void SetDetail(int value);
    /// 0 = bud, 1 = full bloom.
    void SetOpenness(float value);
    void PlayFinalAnimation();
    /// Closes the flower as far as it was before PlayFinalAnimation().
    void StopFinalAnimation();

    /// Effects that only this kind of flower has. OwnPetals() is null if it uses those of the bouquet.
    Engine::ParticleEffect* OwnPetals() const { return petals.Get(); }
    void ShowDewDrop();

    /// Returns the middle of the head, in the world.
    Base::Vector3 BudPosition() const;
    /// Returns the ball with which the head collides with others.
    Ball Bud() const;
    void Push(Base::Vector3 speed) { top.Push(speed); }
    void ClearForces();
    const StemBend& Bend() const { return bend; }
    void SetBend(const StemBend& value);

    /// Clips can animate the openness.
    void Describe(Base::Fields& f) override { FIELDS(f, openness); }
    void FieldsChanged() override { SetOpenness(openness); }

protected:
    void FixedUpdate() override;
    void LateUpdate() override;

private:
    /// Builds the stem anew if it was cut at another height.
    void CutStem(float newCutHeight);
    Engine::ParticleEffect* AddEffect(const std::string& effect) const;
    float Length() const;
    /// Returns how far a part of the stem gives way in this step, in the space of the flower.
    Base::Vector3 Sway(StemEnd& part, float height, const StemPhysics& physics) const;
    /// Returns the rotation of a head that is in line with the stem.
    Base::Quaternion StraightHead() const;
    void BendStem();
    /// Returns the control points of the stem's curve: both ends, the middle, and a point between each two of them.
    std::array<Base::Vector3, 5> Anchors() const;

    std::shared_ptr<const FlowerDesign> design;
    SwayConfig::PhysicsConfig physics;
    const SwayConfig* sway = nullptr;
    std::optional<PhysicsSet> currentSet; // none before the first step
    Engine::Ref<Engine::MeshRenderer> head, stem;
    std::vector<Engine::Mesh::Vertex> straightCorners; // vertices of the stem without a bend
    Engine::Ref<Engine::ParticleEffect> petals, dewDrop, sparks;
    int detail = 0;
    /// Height at which the stem is cut. Impossible at first, so that the first call of CutStem() builds the stem.
    float cutHeight = 1, openness = 0.5f, openingSpeed = 0;
    float lengthMix = 1; // between a short stem (0) and a long one (1)
    std::optional<float> opennessBeforeFinale;
    StemEnd bottom, top;
    bool isShapeDirty = true;
    StemBend bend;
    Base::Quaternion headRotation; // follows the stem with a delay
};

} // namespace QuonMinigames::Florist
