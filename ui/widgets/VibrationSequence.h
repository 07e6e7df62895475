#pragma once

#include "ui/frames/BaseFrame.h"
#include "widgets/Vibrations.h"

namespace Dodi {

/// Vibration that plays while its frame is shown.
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
