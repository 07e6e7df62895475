#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/bouquet/FlowerDesign.h"
#include "minigames/framework/Touching.h"

#include <array>

namespace QuonMinigames::Florist {

/// Where the middle and the end of a stem stand beside those of a straight one.
struct StemBend {
    Base::Vector3 bottom, top;
};

/// A flower with its stem, or a twig that decorates a bouquet. Its head swings when its place moves.
class FlowerAsset final : public Engine::Component {
public:
    void Init(std::shared_ptr<const FlowerDesign> design, const SwayConfig& sway, int detail = 0);
    const FlowerDesign& Design() const { return *design; }

    /// Which one it is among those that the player can pick.
    int GroupIndex = 0, FlowerInGroupIndex = 0;
    FlowerState CurrentState = FlowerState::None;
    /// It sheds a petal and gets its drop of dew only the first time.
    bool WasBumped = false;

    /// It stands there, or is on its way. Its stem is cut as it suits that.
    void SetState(FlowerState state);
    /// How much simpler than the richest one its head is.
    int Detail() const { return detail; }
    void SetDetail(int value);
    /// From a bud to full bloom.
    void SetOpenness(float value);
    void PlayFinalAnimation();
    /// It closes as far as it was.
    void StopFinalAnimation();

    /// What only its kind has of effects: they are parts of it.
    Engine::ParticleEffect* OwnPetals() const { return petals.Get(); }
    void ShowDewDrop();

    /// The middle of its head, in the world.
    Base::Vector3 BudPosition() const;
    /// As far as the heads of others bump into it.
    Ball Bud() const;
    void Push(Base::Vector3 speed) { top.Push(speed); }
    void ClearForces();
    const StemBend& Bend() const { return bend; }
    void SetBend(const StemBend& value);

    /// For clips.
    void Describe(Base::Fields& f) override { FIELDS(f, openness); }
    void FieldsChanged() override { SetOpenness(openness); }

protected:
    void FixedUpdate() override;
    void LateUpdate() override;

private:
    void Cut(bool isInVase);
    Engine::ParticleEffect* AddEffect(const std::string& effect) const;
    float Length() const;
    /// How far a part of the stem gives way now, in its own space.
    Base::Vector3 Sway(StemEnd& part, float height, const StemPhysics& physics) const;
    /// Where its head looks when it has followed the stem.
    Base::Quaternion StraightHead() const;
    void BendStem();
    /// What pulls the stem into its line: both ends, its middle, and a point between each two of them.
    std::array<Base::Vector3, 5> Anchors() const;

    std::shared_ptr<const FlowerDesign> design;
    SwayConfig::PhysicsConfig physics;
    const SwayConfig* sway = nullptr;
    std::optional<PhysicsSet> currentSet; // none before its first step
    Engine::Ref<Engine::MeshRenderer> head, stem;
    std::vector<Engine::Mesh::Corner> straight; // the stem, when nothing bends it
    Engine::Ref<Engine::ParticleEffect> petals, dewDrop, sparks;
    int detail = 0;
    float foot = 1, openness = 0.5f, openingSpeed = 0;
    float length = 1;            // where it is between a short one and a long one
    std::optional<float> closed; // how far it was open before the finale
    StemEnd bottom, top;
    bool isMoved = true;
    StemBend bend;
    Base::Quaternion headTurn; // it follows the stem a little later
};

} // namespace QuonMinigames::Florist
