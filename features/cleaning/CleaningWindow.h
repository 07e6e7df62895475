#pragma once

#include "engine/ui/Button.h"
#include "features/common/ScratchCardMask.h"
#include "match3/screen/guide/TutorialHand.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

/// Covers the room with dust. The player wipes it off with a sponge that follows the finger.
class CleaningWindow final : public BaseFrame {
public:
    struct Dust {
        std::shared_ptr<Engine::Sprite> picture;
        float progressToFinish = 1;
        float hintAfter = 5;      // seconds without wiping, until the tutorial hand appears
        bool isFirstTime = false; // shows the tutorial at once
    };
    /// Covers the room. Calls `cleaned` when the player has wiped enough, or has pressed the skip button.
    void Show(const Dust& dust, std::function<void()> cleaned);
    /// Shows an effect on the clean room, closes the window, and calls `done`.
    void Shine(std::function<void()> done);

    /// Does nothing: the player cannot leave before the room is clean.
    std::function<void()> OnCloseRequestedByBackButton() override {
        return [] {};
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void Update() override;

private:
    bool IsSpongeHeld() const;
    void SwaySponge(float delta);
    /// Shows the tutorial hand where most of the dust is left.
    void ShowTutorialHand();
    Engine::Routine ReportCleanRoom();
    Engine::Routine PlayShine(std::function<void()> done);

    Engine::Ref<ScratchCardMask> mask;
    Engine::Ref<Engine::SceneObject> sponge, hint, shine;
    Engine::Ref<Puzzle::Match3::TutorialHand> finger;
    Engine::Ref<Engine::Button> skipButton;
    std::function<void()> onCleaned;
    float spongeScaleFactor = 0.95f;   // width of the wiped trace, as a fraction of the sponge
    float hintAfter = 0, idleTime = 0; // seconds; `idleTime` counts since the last wiping
    bool isWiping = false;
    /// Whether the finger has moved over the dust in this frame, and in the last one.
    bool isRubbed = false, wasRubbed = false;
    float swayPhase = 0; // of the sponge
    Base::Connections events;
};

} // namespace Dodi
