#pragma once

#include "engine/time/Routine.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Button;
}

namespace Dodi {

/// The gate to the place of the endless rounds. It opens for those who want to play them.
class EndContentStartWindow final : public BaseFrame {
public:
    /// The player goes in, and he is there.
    Base::Signal<> PlayPressed, GateOpened;

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;

private:
    Engine::Routine Open();

    Engine::Ref<Engine::Button> playButton;
    Engine::Ref<Engine::SceneObject> leftWing, rightWing, content; // that goes before the gate opens
    bool isOpening = false;
    Base::Connections clicks;
};

} // namespace Dodi
