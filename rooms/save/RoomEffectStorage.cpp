#include "rooms/save/RoomEffectStorage.h"

namespace Dodi {

void EmitSettings::Describe(Base::Fields& f) {
    FIELDS(f, angularVelocity, position, rotation, startColor, startLifetime, startSize, velocity);
}

void RoomEffectStorage::Describe(Base::Fields& f) {
    f("CurrentWeatherIndex", CurrentWeatherIndex)("CurrentWeatherRemainTime", CurrentWeatherRemainTime);
    f("CloudEmitterSettings", CloudEmitterSettings)("CloudSpawnRemainTime", CloudSpawnRemainTime);
}

} // namespace Dodi
