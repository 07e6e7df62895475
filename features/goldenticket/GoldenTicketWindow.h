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

/// "+50%" for one and a half times as much.
std::string PercentText(float multiplier);

/// The ticket: the player scratches it and sees what it is worth.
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
    void PlayWin() const; // the percents leap

    Engine::Ref<Engine::Button> useButton;
    Engine::Ref<Engine::Text> percent, percentLabelGlareMask; // the second one is what gleams of the first
    Engine::Ref<Engine::ClipPlayer> glare;
    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::SceneObject> scratchHere, finger, confetti;
    Engine::Ref<ScratchCardMask> mask;
    float delayBeforeTutorial = 1.2f, confettiEffectShowDelay = 0.2f, buttonAppearDelay = 0.7f;
    Engine::Haptic showHapticType = Engine::Haptic::Light, confettiHapticType = Engine::Haptic::Success;
    std::function<Base::TimeSpan()> left;
    bool isStarted = false;
    Base::Connections clicks;
};

} // namespace Dodi
