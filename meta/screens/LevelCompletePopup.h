#pragma once

#include "engine/motion/Tween.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

/// Popup in which the reward of a level flies to counters, over whatever is shown. The home screen does this on its
/// own.
class LevelCompletePopup : public BaseFrame {
public:
    struct Gain {
        int amount = 0;
        Engine::Ref<Engine::SceneObject> target;
        std::function<void(int portion)> onPartLanded; // called for each part that has landed
        std::function<void()> onAllLanded;             // called when all parts have landed
    };

    bool AllowSkip = false; // any touch completes the animation

    /// Lets rewards fly to their targets. Afterwards the popup closes and calls `onComplete`. A second call replaces a
    /// running animation.
    void PlayTransaction(const Gain& coins, const Gain& stars, std::function<void()> onComplete, float delay = 0);
    void Skip() { transaction.CompleteAll(); }

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] { Skip(); };
    }
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void OnHide() override { Skip(); }

    /// Adds a flight to the current transaction.
    void Add(const Gain& gain, const std::string& trajectory, const std::string& spriteAddress, float delay);

private:
    Engine::Ref<Engine::SceneObject> spawnPivot;
    Engine::Sequence transaction;
    float startDelay = 0; // seconds before the first flight
};

} // namespace Dodi
