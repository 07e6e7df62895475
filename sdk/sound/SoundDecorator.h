#pragma once

#include "sdk/singletons/SingletonBehaviour.h"
#include "sdk/sound/AudioSourceWrapper.h"
#include "sdk/startup/IInitializableService.h"

namespace Modules::Sound {

/// Lets designers say how the SoundManager is built. In the start-up queue it makes that service.
class SoundDecorator : public General::SingletonBehaviour<SoundDecorator>, public General::IInitializableService {
public:
    using InQueue = General::InitQueueService<21>;

    void Describe(Base::Fields& f) override;
    void InitializeService(General::ServiceContainer& services, General::ServiceStart start) override;

private:
    Engine::Ref<AudioSourceWrapper> sourceWrapperPrefab;
    int maxSoundsCount = 10;
    bool silenceNoSoundExceptions = true;
};

} // namespace Modules::Sound
