#pragma once

#include "minigames/bouquet/BouquetAsset.h"

namespace QuonMinigames::Florist {

/// Lets flowers fly into a bouquet, on curves that swing in from the side.
class FlowerFlyManager {
public:
    /// How each flower flies: seconds, and the progress on its way and of its rotation.
    struct Motion {
        float duration;
        const Base::Curve &movingCurve, &rotationCurve;
    };
    FlowerFlyManager(BouquetAsset& bouquet, const MinigameGameplaySettings& settings, const Motion& motion,
                     Engine::SceneObject& start)
        : bouquet(&bouquet), settings(settings), motion(motion), start(&start) {}

    /// Lets a flower fly into this slot; -1 = the one of BouquetAsset::GetFreeFlowerSlot().
    void StartFly(FlowerAsset& flower, std::function<void()> onFinish, int slot = -1);
    void Update(float seconds);
    void CompleteAllFlyFlowerProcess();
    /// Ends the flight of a flower where it is, without `onFinish`. Returns false if it wasn't flying.
    bool StopFlyFlowerProcess(const FlowerAsset& flower);
    std::size_t CurrentAmountFlyFlowers() const { return flights.size(); }

private:
    struct Flight {
        Engine::Ref<FlowerAsset> flower;
        /// Slot where the flight ends. If the flower has to make room for others meanwhile, it moves on from there.
        Engine::Ref<Engine::SceneObject> slotObject;
        /// At the start of the flight, so that the curve can turn with the bouquet.
        Base::Quaternion bouquetRotation;
        Base::Vector3 bezierPoint;
        float time = 0;
        std::function<void()> onFinish;
    };
    Base::Vector3 CalculateBezierPoint(Base::Vector3 finish) const;
    void Show(const Flight& flight) const;

    Engine::Ref<BouquetAsset> bouquet;
    const MinigameGameplaySettings& settings;
    const Motion motion;
    Engine::Ref<Engine::SceneObject> start;
    std::vector<Flight> flights;
};

} // namespace QuonMinigames::Florist
