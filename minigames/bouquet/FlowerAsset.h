#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/bouquet/FlowerDesign.h"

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
    /// It sheds a petal only the first time.
    bool WasBumped = false;

    /// Its stem is cut as it suits a vase, or a bouquet without one.
    void Cut(bool isInVase);
    /// How much simpler than the richest one its head is.
    int Detail() const { return detail; }
    void SetDetail(int value);
    /// From a bud to full bloom.
    void SetOpenness(float value);
    void PlayFinalAnimation();
    /// It closes as far as it was.
    void StopFinalAnimation();

    /// The middle of its head, in the world.
    Base::Vector3 BudPosition() const;
    void Push(Base::Vector3 speed) { top.Push(speed); }
    void ClearForces();
    const StemBend& Bend() const { return bend; }
    void SetBend(const StemBend& value);

protected:
    void FixedUpdate() override;
    void LateUpdate() override;

private:
    float Length() const;
    /// How far a part of the stem gives way now, in its own space.
    Base::Vector3 Sway(StemEnd& part, float height, const StemPhysics& physics) const;
    /// Where its head looks when it has followed the stem.
    Base::Quaternion StraightHead() const;
    void BendStem();

    std::shared_ptr<const FlowerDesign> design;
    SwayConfig::PhysicsConfig physics;
    const SwayConfig* sway = nullptr;
    PhysicsSet currentSet;
    Engine::Ref<Engine::MeshRenderer> head, stem;
    std::vector<Engine::Mesh::Corner> straight; // the stem, when nothing bends it
    int detail = 0;
    float foot = 0, openness = 0.5f, openingSpeed = 0;
    float length = 1;            // where it is between a short one and a long one
    std::optional<float> closed; // how far it was open before the finale
    StemEnd bottom, top;
    bool isMoved = true;
    StemBend bend;
    Base::Quaternion headTurn; // it follows the stem a little later
};

} // namespace QuonMinigames::Florist
