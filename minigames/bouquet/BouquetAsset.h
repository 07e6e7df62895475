#pragma once

#include "base/Random.h"
#include "engine/particles/ParticleEffect.h"
#include "minigames/bouquet/BouquetAssets.h"

namespace QuonMinigames::Florist {

/// One place in a bouquet. What stands in it glides after it.
struct BouquetSlot {
    bool isDecor = false;
    int orbit = 0;
    Engine::Ref<Engine::SceneObject> object;
    Base::Vector3 basePosition;
    Base::Quaternion baseRotation;
    Engine::Ref<FlowerAsset> item;
    /// Before it moves with a new vase, and before the item glides to it; seconds of the clock.
    double movesFrom = 0, itemMovesFrom = 0;

    /// A unit along its axis, in the world.
    Base::Vector3 Tip() const;
};

/// A bouquet: flowers and twigs in rings around an axis. New ones come in where the player looks, and the others make
/// room.
class BouquetAsset final : public Engine::Component {
public:
    void Init(const MinigameEnvironment& environment, const MinigameGameplaySettings& settings,
              Base::Vector3 cameraPosition);

    std::vector<BouquetSlot>& Slots() { return slots; }
    /// In the order in which they came; those that still fly too.
    const std::vector<Engine::Ref<FlowerAsset>>& FlowerAssets() const { return flowers; }
    int MaxAmountFlowers() const;
    /// Those that have arrived.
    int GetCurrentAmountAllFlowers() const;
    int GetCurrentAmountFlowersByIndex(int group) const;

    FlowerAsset& NewFlower(int group, int flower);
    /// -1: there is none. It may be taken: AddFlower makes room there.
    int GetFreeFlowerSlot() const;
    /// Into this place, or into the best one. It is there at once unless it flies.
    void AddFlower(FlowerAsset& flower, int slot = -1);
    /// It has arrived.
    void SeatFlower(FlowerAsset& flower);
    void RemoveLastFlower();
    /// They stand nowhere any more, but exist.
    std::vector<std::pair<int, Engine::Ref<FlowerAsset>>> UnsetAllFlowers();

    /// -1: none. Its twigs stand in turn, or as they are listed here for each place; -1: it is free.
    void ShowDecor(int variant, const std::vector<int>& twigs = {});
    int CurrentIndexDecor() const { return decor; }
    void LetDecorGrow();
    /// A variant to be looked at only; what was chosen is gone from sight.
    void LookVariant(int variant);
    void ClearDecorSlots();
    /// Those that lie on the table.
    void ClearPetals();

    /// Takes the shape that suits a vase, and stands in it if that is there; none: as it was bound. It gets there with
    /// a jolt, which shakes petals off.
    void SetVase(const VaseAsset* vase, bool isThere = true, bool immediately = false);
    /// Spreads what it holds to its rim, and back.
    void OptimizeBouquet();
    void DeoptimizeBouquet();

    /// All flowers open, from the middle outwards.
    void PlayFinalizationAnimation();
    void StopFinalizationAnimation();
    /// A swipe that stops or turns back shakes petals off.
    void ShowFallLeafFXOnRotate(Base::Vector2 delta);
    /// Nothing falls while others of late still do. Without a speed it falls as usual.
    void ShowPetal(FlowerAsset& flower, float speed = 0);

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void FixedUpdate() override;

private:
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
    /// Of those that have arrived.
    void SetStateToFlowers(FlowerState state);
    FlowerState StateAtRest() const { return vaseAround ? FlowerState::InVase : FlowerState::InBouquet; }
    void UpdatePositions(float share);
    void KeepUp();
    void FreeSlotWithMovingFlowers(int slot);
    void MoveItem(int from, int to);
    void PushAllFlowers(const FlowerAsset& pusher);
    void GoOnPushing();
    void Bump(FlowerAsset& flower);
    void Optimize(bool isDecor);
    void Put(FlowerAsset& item, int slot);
    void ColorPetals(const FlowerAsset& flower);
    void ShakePetals(float fast, float chanceMultiplier);
    void Sparkle(const FlowerAsset& flower, int count);
    /// What lies on the table turns with it.
    void LetPetalsLie(float turned);
    /// Or below it.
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
    const VaseAsset* vaseAround = nullptr;  // none: it stands alone
    const Transition* transition = nullptr; // none is going on
    float transitionTime = 0;
    std::optional<QualityFPSHelper> quality;
    int detail = 0; // how much simpler flowers are
    int decor = -1;
    float lastAngle = 0;
    int rotationDirection = 1;
    Base::Vector2 lastTouchDelta;
    int finale = 0;                         // each time that all flowers open
    std::vector<std::pair<int, int>> moves; // of the optimization, to be undone
    bool isOptimized = false;
    std::vector<double> petalsFrom; // when each may fall
    Base::Random random{9};
};

} // namespace QuonMinigames::Florist
