#pragma once

#include "engine/motion/Tween.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

/// What a level has brought flies to its counters, over whatever is shown. Home does it by itself.
class LevelCompletePopup : public BaseFrame {
public:
    struct Gain {
        int amount = 0;
        Engine::Ref<Engine::SceneObject> target;
        std::function<void(int portion)> reached; // each part of it has landed
        std::function<void()> complete;           // all have
    };

    bool AllowSkip = false; // by any touch

    /// The popup goes when all is there, and then answers. Another one takes the place of one that is under way.
    void PlayTransaction(const Gain& coins, const Gain& stars, std::function<void()> onComplete, float delay = 0);
    void Skip() { transaction.CompleteAll(); }

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] { Skip(); };
    }
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void OnHide() override { Skip(); }

    /// Belongs to the transaction that has just begun.
    void Add(const Gain& gain, const std::string& look, const std::string& picture, float delay);

private:
    Engine::Ref<Engine::SceneObject> spawnPivot;
    Engine::Sequence transaction;
    float begin = 0; // of the transaction
};

} // namespace Dodi
