#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/bouquet/FlowerDesign.h"
#include "minigames/framework/Stem.h"

namespace QuonMinigames::Florist {

/// A flower with its stem, or a twig that decorates a bouquet. Its head swings when its place moves.
class FlowerAsset final : public Engine::Component {
public:
    enum class FlowerState : std::uint8_t { None, Fly, InBouquet, InVase };

    void Init(std::shared_ptr<const FlowerDesign> design, const StemPhysics& physics);
    const FlowerDesign& Design() const { return *design; }

    /// Which one it is among those that the player can pick.
    int GroupIndex = 0, FlowerInGroupIndex = 0;
    FlowerState CurrentState = FlowerState::None;
    /// It sheds a petal only the first time.
    bool WasBumped = false;

    /// How far the stem reaches below the place where the bouquet is bound.
    void SetFoot(float length);
    /// From a bud to full bloom.
    void SetOpenness(float value);
    void PlayFinalAnimation(float seconds) { openingSpeed = (1 - openness) / seconds; }

    /// The middle of its head, in the world.
    Base::Vector3 BudPosition() const;
    void Push(Base::Vector3 speed) { end.Push(speed); }
    void ClearForces() { end.Rest(); }
    /// Where the head stands beside the end of a straight stem.
    Base::Vector3 Bend() const { return bend; }
    void SetBend(Base::Vector3 value);

protected:
    void FixedUpdate() override;
    void LateUpdate() override;

private:
    float Length() const;
    void BendStem();

    std::shared_ptr<const FlowerDesign> design;
    StemPhysics physics;
    Engine::Ref<Engine::MeshRenderer> head, stem;
    std::vector<Engine::Mesh::Corner> straight; // the stem, when nothing bends it
    float foot = 0.27f, openness = 0.5f, openingSpeed = 0;
    StemEnd end;
    bool isMoved = true;
    Base::Vector3 bend;
};

} // namespace QuonMinigames::Florist
