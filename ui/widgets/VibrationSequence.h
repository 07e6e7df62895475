#pragma once

#include "ui/frames/BaseFrame.h"
#include "widgets/Vibrations.h"

namespace Dodi {

/// Lets the player feel that its frame is there. It ends with that at the latest.
class VibrationSequence final : public Engine::Component, public IActiveChangeHandler {
public:
    void ActiveChangeHandle(bool isShown) override;
    void Describe(Base::Fields& f) override { FIELDS(f, config); }

protected:
    void Destroyed() override { playing.Kill(); }

private:
    std::shared_ptr<VibrationSequenceConfig> config;
    Engine::Tween playing;
};

} // namespace Dodi
