#include "rooms/save/RoomEffectStorage.h"

namespace Dodi {

void EmitSettings::Describe(Base::Fields& f) {
    f("angularVelocity", angularVelocity)("position", position)("rotation", rotation)("startColor", startColor);
    f("startLifetime", startLifetime)("startSize", startSize)("velocity", velocity);
}

void RoomEffectStorage::Describe(Base::Fields& f) {
    f("CurrentWeatherIndex", CurrentWeatherIndex)("CurrentWeatherRemainTime", CurrentWeatherRemainTime);
    f("CloudEmitterSettings", CloudEmitterSettings)("CloudSpawnRemainTime", CloudSpawnRemainTime);
}

} // namespace Dodi
