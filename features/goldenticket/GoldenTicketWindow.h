#pragma once

#include "engine/sound/Haptics.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "features/common/ScratchCardMask.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class ClipPlayer;
}

namespace Dodi {

class LiveText;

/// Returns "+50%" for the multiplier 1.5.
std::string PercentText(float multiplier);

/// Window in which the player scratches the ticket and sees its value.
class GoldenTicketWindow final : public BaseFrame {
public:
    Base::Signal<> OnScratchStarted, OnScratched, OnUseClicked;

    void Show(float multiplier, bool isScratched, bool isTutorialWanted, std::function<Base::TimeSpan()> timeLeft);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void Update() override;

private:
    void Revealed();
    void PlayWin() const; // lets the percentage bounce

    Engine::Ref<Engine::Button> useButton;
    /// percentLabelGlareMask is the shining part of the same text.
    Engine::Ref<Engine::Text> percent, percentLabelGlareMask;
    Engine::Ref<Engine::ClipPlayer> glare;
    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::SceneObject> scratchHere, finger, confetti;
    Engine::Ref<ScratchCardMask> mask;
    float delayBeforeTutorial = 1.2f, confettiEffectShowDelay = 0.2f, buttonAppearDelay = 0.7f;
    Engine::Haptic showHapticType = Engine::Haptic::Light, confettiHapticType = Engine::Haptic::Success;
    std::function<Base::TimeSpan()> remainingTime;
    bool isStarted = false;
    Base::Connections clicks;
};

} // namespace Dodi
