#pragma once

#include "sdk/singletons/SingletonBehaviour.h"
#include "sdk/sound/AudioSourceWrapper.h"
#include "sdk/startup/IInitializableService.h"

namespace Modules::Sound {

/// Creates the SoundManager with the settings of designers. A service of the start-up queue.
class SoundDecorator : public General::SingletonBehaviour<SoundDecorator>, public General::IInitializableService {
public:
    using InQueue = General::InitQueueService<21>;

    void Describe(Base::Fields& f) override;
    void InitializeService(General::ServiceContainer& services, General::ServiceStart done) override;

private:
    Engine::Ref<AudioSourceWrapper> sourceWrapperPrefab;
    int maxSoundsCount = 10;
    bool silenceNoSoundExceptions = true;
};

} // namespace Modules::Sound
