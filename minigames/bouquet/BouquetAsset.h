#pragma once

#include "base/Random.h"
#include "engine/particles/ParticleEffect.h"
#include "minigames/bouquet/BouquetAssets.h"

namespace QuonMinigames::Florist {

/// Slot of a bouquet. The flower or twig in it follows the slot gradually.
struct BouquetSlot {
    bool isDecor = false;
    int orbit = 0;
    Engine::Ref<Engine::SceneObject> object;
    Base::Vector3 basePosition;
    Base::Quaternion baseRotation;
    Engine::Ref<FlowerAsset> item;
    /// Times of the clock, in seconds: from then on the slot moves after a change of the vase, and the item moves to
    /// its slot.
    double moveTime = 0, itemMoveTime = 0;

    /// Returns the point that lies one unit along the slot's axis, in the world.
    Base::Vector3 Tip() const;
};

/// How a bouquet gets the shape for another vase.
enum class VaseChange : std::uint8_t { Animated, Immediate };

/// Bouquet: flowers and twigs in slots, which form rings around an axis. New flowers get a slot on the player's side,
/// and the others make room.
class BouquetAsset final : public Engine::Component {
public:
    void Init(const MinigameEnvironment& environment, const MinigameGameplaySettings& settings,
              Base::Vector3 cameraPosition);

    std::vector<BouquetSlot>& Slots() { return slots; }
    /// Flowers in the order in which they were added, including those that still fly.
    const std::vector<Engine::Ref<FlowerAsset>>& FlowerAssets() const { return flowers; }
    int MaxAmountFlowers() const;
    /// Number of flowers that have arrived.
    int GetCurrentAmountAllFlowers() const;
    int GetCurrentAmountFlowersByIndex(int group) const;

    FlowerAsset& NewFlower(int group, int flower);
    /// Returns the slot for the next flower; -1 = the bouquet is full. There may be a flower in the slot: then
    /// AddFlower() moves it aside.
    int GetFreeFlowerSlot() const;
    /// Adds a flower in this slot; -1 = the one of GetFreeFlowerSlot(). The flower is there at once, unless its state
    /// is `Fly`.
    void AddFlower(FlowerAsset& flower, int slot = -1);
    /// Called when a flying flower has arrived. Pushes its neighbours aside.
    void SeatFlower(FlowerAsset& flower);
    void RemoveLastFlower();
    /// Takes all flowers out of their slots without destroying them. Returns them with the index of their slots.
    std::vector<std::pair<int, Engine::Ref<FlowerAsset>>> UnsetAllFlowers();

    /// Replaces the twigs; -1 = none. `twigs`: index of the twig for each slot, -1 = the slot stays empty. Without this
    /// list, the twigs of the variant alternate.
    void ShowDecor(int variant, const std::vector<int>& twigs = {});
    int CurrentIndexDecor() const { return decor; }
    void AnimateDecorGrowth();
    /// Shows a variant without changing the player's choice, for animation clips.
    void LookVariant(int variant);
    void ClearDecorSlots();
    /// Removes all fallen petals.
    void ClearPetals();

    /// Changes the bouquet's shape to the one for this vase; null = as it was bound. `standsInVase`: the bouquet stands
    /// in the vase, and doesn't only get the shape for it. The animation ends with a jolt that shakes petals off.
    void SetVase(const VaseAsset* vase, VaseChange change = VaseChange::Animated, bool standsInVase = true);
    /// OptimizeBouquet() moves flowers and twigs outwards into free slots; DeoptimizeBouquet() undoes this.
    void OptimizeBouquet();
    void DeoptimizeBouquet();

    /// Opens all flowers, from the middle outwards.
    void PlayFinalizationAnimation();
    void StopFinalizationAnimation();
    /// Called for each movement of the finger. Shakes petals off when a swipe stops or turns back.
    void ShowFallLeafFXOnRotate(Base::Vector2 delta);
    /// Lets a petal fall, unless too many have fallen recently. `speed`: 0 = as the effect says.
    void ShowPetal(FlowerAsset& flower, float speed = 0);

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void FixedUpdate() override;

private:
    /// Push that moves a flower for a while.
    struct ContinuesForces {
        Engine::Ref<FlowerAsset> flower;
        Base::Vector3 force;
        float time = 0;
    };

    void LookVariant1() { LookVariant(0); }
    void LookVariant2() { LookVariant(1); }
    void LookVariant3() { LookVariant(2); }

    const Transition& GetTransition(const std::string& from, const std::string& to) const;
    void UpdateShape();
    /// Sets the state of all flowers and twigs except those that fly.
    void SetStateToFlowers(FlowerState state);
    FlowerState StateAtRest() const { return currentVase ? FlowerState::InVase : FlowerState::InBouquet; }
    void UpdatePositions(float fraction);
    /// Makes the flowers simpler, one by one, if the device is too slow.
    void AdaptDetail();
    /// Moves flowers of the same ring aside, towards its nearest free slot. Does nothing if the ring is full.
    void FreeSlotWithMovingFlowers(int slot);
    void MoveItem(int from, int to);
    void PushAllFlowers(const FlowerAsset& pusher);
    void UpdatePushes();
    /// Called when the flower collides with another one. Shows effects the first time.
    void Bump(FlowerAsset& flower);
    void Optimize(bool isDecor);
    void AttachItem(FlowerAsset& item, int slot);
    void ColorPetals(const FlowerAsset& flower);
    void ShakePetals(float speed, float chanceMultiplier);
    void EmitSparks(const FlowerAsset& flower, int count);
    /// Lets fallen petals lie on the table, and turn with it by this angle.
    void UpdateFallenPetals(float degrees);
    /// Returns true if the vase hides a point from the player.
    bool IsBehindVase(Base::Vector3 point) const;

    Engine::Ref<Engine::ParticleEffect> petals, petalShadows, sparks;
    Engine::Ref<Engine::SceneObject> ribbon;

    const MinigameEnvironment* environment = nullptr;
    const MinigameGameplaySettings* settings = nullptr;
    Base::Vector3 cameraPosition;
    std::vector<BouquetSlot> slots;
    std::vector<Engine::Ref<FlowerAsset>> flowers;
    std::vector<ContinuesForces> activeExplosions;
    BouquetStateParametres shape, oldShape, newShape;
    std::string vaseId;
    const VaseAsset* currentVase = nullptr; // null = the bouquet stands alone
    const Transition* transition = nullptr; // null = no change is running
    float transitionTime = 0;
    std::optional<QualityFPSHelper> quality;
    int detail = 0; // level of detail of the flowers; 0 = richest
    int decor = -1;
    float lastAngle = 0;
    int rotationDirection = 1;
    Base::Vector2 lastTouchDelta;
    int openingNumber = 0;                  // changes when the opening is stopped
    std::vector<std::pair<int, int>> moves; // of OptimizeBouquet(), to be undone
    bool isOptimized = false;
    std::vector<double> petalTimes; // times from which petals may fall again
    Base::Random random{9};
};

} // namespace QuonMinigames::Florist
