#pragma once

#include "engine/time/Routine.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Button;
}

namespace Dodi {

/// The gate to the place of the endless rounds. It opens for those who want to play them, and they go through.
class EndContentStartWindow final : public BaseFrame {
public:
    /// The player wants to go in; he does when that is called.
    Base::Signal<std::function<void()> /*open*/> PlayPressed;
    /// He is there.
    Base::Signal<> GateOpened;

    /// Who stands before the gate goes through it.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;
    void OnHide() override;

private:
    Engine::Routine Open();
    void ForHome(const std::function<void(Engine::SceneObject&)>& change) const;

    Engine::Ref<Engine::Button> playButton;
    Engine::Ref<Engine::SceneObject> gate, leftWing, rightWing, content; // the last one goes before the gate opens
    Engine::Ref<Engine::SceneObject> pig, glow;
    float animationTime = 0.7f, delayToScale = 0.1f, glowStartTimeEffect = 0.5f; // seconds, and a share of the first
    float gateScale = 2.5f, gateEndScale = 4, pigScale = 0.5f;
    float zoomTime = 1.5f, endTime = 0.3f, contentTime = 0.5f;
    float contentFall = -1000;
    float homeScale = 5, homeTime = 0.35f; // of what waits behind the gate, and until it has its place
    bool isOpening = false;
    Base::Connections clicks;
};

} // namespace Dodi
