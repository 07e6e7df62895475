#pragma once

#include "minigames/bouquet/BouquetAsset.h"

namespace QuonMinigames::Florist {

/// Lets flowers fly into a bouquet, each on a curve that swings in from the side and follows its place.
class FlowerFlyManager {
public:
    FlowerFlyManager(BouquetAsset& bouquet, const MinigameGameplaySettings& settings, float movingDuration,
                     const Base::Curve& movingCurve, const Base::Curve& rotationCurve, Engine::SceneObject& start)
        : bouquet(&bouquet), settings(settings), movingDuration(movingDuration), movingCurve(movingCurve),
          rotationCurve(rotationCurve), start(&start) {}

    /// Into a place, or into the best one.
    void StartFly(FlowerAsset& flower, std::function<void()> onFinish, int slot = -1);
    void Update(float seconds);
    void CompleteAllFlyFlowerProcess();
    /// The flower goes no further; answers whether it was under way.
    bool StopFlyFlowerProcess(const FlowerAsset& flower);
    std::size_t CurrentAmountFlyFlowers() const { return flights.size(); }

private:
    struct Flight {
        Engine::Ref<FlowerAsset> flower;
        /// Where it lands, also when others have moved it on by then: from there it glides.
        Engine::Ref<Engine::SceneObject> place;
        /// As it was when the flight began: its way turns with the bouquet.
        Base::Quaternion bouquetRotation;
        Base::Vector3 bezierPoint;
        float time = 0;
        std::function<void()> onFinish;
    };
    Base::Vector3 CalculateBezierPoint(Base::Vector3 finish) const;
    void Show(const Flight& flight) const;

    Engine::Ref<BouquetAsset> bouquet;
    const MinigameGameplaySettings& settings;
    const float movingDuration;
    const Base::Curve &movingCurve, &rotationCurve;
    Engine::Ref<Engine::SceneObject> start;
    std::vector<Flight> flights;
};

} // namespace QuonMinigames::Florist
