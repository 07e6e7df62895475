/*
 * Builds the SoundManager from the settings described here, registers it as a singleton service
 * and lets it finish the start-up, unless one is registered already.
 */
#include "sdk/sound/SoundDecorator.h"

#include "sdk/services/ServiceContainer.h"
#include "sdk/sound/SoundManager.h"

namespace Modules::Sound {

void SoundDecorator::Describe(Base::Fields& f) {
    FIELDS(f, sourceWrapperPrefab, maxSoundsCount, silenceNoSoundExceptions);
}

void SoundDecorator::InitializeService(General::ServiceContainer& services, General::ServiceStart done) {
    using enum General::InitializationStatus;
    if (services.GetService<SoundManager>()) return done(Success); // was needed and made earlier
    auto manager = std::make_unique<SoundManager>(sourceWrapperPrefab, maxSoundsCount, silenceNoSoundExceptions);
    // Taken before the move, which leaves `manager` null.
    SoundManager& soundManager = *manager;
    services.AddSingletonService<SoundManager>(std::move(manager));
    soundManager.InitializeService(services, std::move(done));
}

} // namespace Modules::Sound
