#pragma once

#include "sdk/sound/SoundManager.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

/// Sound that plays while its frame is shown.
class AmbientSound final : public Engine::Component, public IActiveChangeHandler {
public:
    void ActiveChangeHandle(bool isShown) override;
    void Describe(Base::Fields& f) override { FIELDS(f, sound); }

protected:
    void Destroyed() override { ActiveChangeHandle(false); }

private:
    std::string sound;
    Modules::Sound::SoundHandle playing;
};

} // namespace Dodi
