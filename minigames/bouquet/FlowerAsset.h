#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/bouquet/FlowerDesign.h"
#include "minigames/framework/Stem.h"

#include <optional>

namespace QuonMinigames::Florist {

/// Alone on its way into the bouquet, or with all the others into a vase, out of it, or into another one.
enum class FlowerState : std::uint8_t { None, Fly, InBouquet, FlyToVase, InVase, FlyFromVase, FlyWhileChangingVase };
ENUM_NAMES(FlowerState, None, Fly, InBouquet, FlyToVase, InVase, FlyFromVase, FlyWhileChangingVase);

/// How much of its sway a flower shows where it is now. The set for `None` is for all places that have none.
struct PhysicsSet {
    FlowerState state = FlowerState::None;
    /// How far it gives way, and at most, as shares of the usual.
    float forceScale = 1, amplitudeLimit = 1;
    /// A heavy one follows more slowly; with more drag it is still sooner.
    float mass = 1, drag = 1;

    void MoveTo(const PhysicsSet& next, float share);
    void Describe(Base::Fields& f) { FIELDS(f, state, forceScale, amplitudeLimit, mass, drag); }
};

/// How flowers sway: the middle and the end of their stems give way by themselves, so that they can bend in an S. Each
/// flower is somewhere between a short and a long one.
struct SwayConfig {
    struct PhysicsConfig {
        StemPhysics bottom, top;
        void Describe(Base::Fields& f) { FIELDS(f, bottom, top); }
    };
    PhysicsConfig shortFlowerValues{{.followingForce = 0.05f, .physicsInertia = 0.7f, .amplitudeLimit = 0.1f},
                                    {.followingForce = 0.06f, .physicsInertia = 0.8f, .amplitudeLimit = 0.3f}};
    PhysicsConfig longFlowerValues{{.followingForce = 0.04f, .physicsInertia = 0.76f, .amplitudeLimit = 0.12f},
                                   {.followingForce = 0.045f, .physicsInertia = 0.86f, .amplitudeLimit = 0.36f}};
    /// Where a flower may be between them; beyond both ends is allowed.
    float lengthA = -0.2f, lengthB = 1.2f;
    /// Where it is not as it is in general. A flower gets used to another place little by little.
    std::vector<PhysicsSet> sets{{.state = FlowerState::Fly, .forceScale = 0.3f},
                                 {.state = FlowerState::InVase, .amplitudeLimit = 0.7f, .mass = 1.3f, .drag = 1.6f}};

    PhysicsSet Get(FlowerState state) const;
    PhysicsConfig GetValues(float interpolationStep) const;
    void Describe(Base::Fields& f);
};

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

    /// How far the stem reaches below the place where the bouquet is bound.
    void SetFoot(float length);
    /// How much simpler than the richest one its head is.
    int Detail() const { return detail; }
    void SetDetail(int value);
    /// From a bud to full bloom.
    void SetOpenness(float value);
    void PlayFinalAnimation(float seconds);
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
    float foot = 0.27f, openness = 0.5f, openingSpeed = 0;
    std::optional<float> closed; // how far it was open before the finale
    StemEnd bottom, top;
    bool isMoved = true;
    StemBend bend;
    Base::Quaternion headTurn; // it follows the stem a little later
};

} // namespace QuonMinigames::Florist
