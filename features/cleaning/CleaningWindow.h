#pragma once

#include "engine/ui/Button.h"
#include "features/common/ScratchCardMask.h"
#include "match3/screen/guide/TutorialHand.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

/// Dust lies over the whole room, and a sponge follows the finger that wipes it off.
class CleaningWindow final : public BaseFrame {
public:
    struct Dust {
        std::shared_ptr<Engine::Sprite> picture;
        float progressToFinish = 1;
        float hintAfter = 5; // seconds without a finger
        bool isFirstTime = false;
    };
    /// Calls back when the room is clean, by hand or by the button that skips it.
    void Show(const Dust& dust, std::function<void()> cleaned);
    /// The player looks at the clean room for a moment, and the window goes.
    void Shine(std::function<void()> done);

    /// Nobody leaves a dusty room.
    std::function<void()> OnCloseRequestedByBackButton() override {
        return [] {};
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void Update() override;

private:
    bool IsSpongeHeld() const;
    void MoveSponge(float delta);
    /// The hand shows where there is dust.
    void ShowFinger();
    Engine::Routine LastDustGoes();
    Engine::Routine PlayShine(std::function<void()> done);

    Engine::Ref<ScratchCardMask> mask;
    Engine::Ref<Engine::SceneObject> sponge, hint, shine;
    Engine::Ref<Puzzle::Match3::TutorialHand> finger;
    Engine::Ref<Engine::Button> skipButton;
    std::function<void()> onCleaned;
    float hintAfter = 0, idle = 0; // seconds
    bool isWiping = false;
    bool isRubbed = false, wasRubbed = false; // only a hand that moves wipes: in this frame, and the last one
    float way = 0;                            // of its own movement
    Base::Connections events;
};

} // namespace Dodi
