/*
 * Turns live cloud particles into values for the save and back, and lists the saved fields of both
 * records. CloudController builds an EmitSettings from each particle when it saves, and feeds the
 * results of ToEmitParams to the particle effect when it restores.
 */
#include "rooms/save/RoomEffectStorage.h"

#include "engine/particles/ParticleEffect.h"

namespace Dodi {

using Base::Vector3;

// Stores the time that is left, not the whole life: a cloud with a life of 60 and an age of 45
// gets a startLifetime of 15, which ToEmitParams later returns as its life.
EmitSettings::EmitSettings(const Engine::Particle& cloud)
    : angularVelocity(cloud.turning), angularVelocity3D(0, 0, cloud.turning), applyShapeToPosition(false),
      axisOfRotation(0, 0, 1), position(cloud.position), rotation(cloud.rotation), rotation3D(0, 0, cloud.rotation),
      startColor(cloud.color), startLifetime(cloud.life - cloud.age), startSize(cloud.size),
      startSize3D(Vector3::One * cloud.size), velocity(cloud.velocity) {}

Engine::Particle EmitSettings::ToEmitParams() const {
    return {.position = position,
            .velocity = velocity,
            .size = startSize,
            .rotation = rotation,
            .turning = angularVelocity,
            .life = startLifetime,
            .color = startColor};
}

void EmitSettings::Describe(Base::Fields& f) {
    f("angularVelocity", angularVelocity)("angularVelocity3D", angularVelocity3D);
    f("applyShapeToPosition", applyShapeToPosition)("axisOfRotation", axisOfRotation)("position", position);
    f("randomSeed", randomSeed)("rotation", rotation)("rotation3D", rotation3D)("startColor", startColor);
    f("startLifetime", startLifetime)("startSize", startSize)("startSize3D", startSize3D)("velocity", velocity);
}

void RoomEffectStorage::Describe(Base::Fields& f) {
    f("CurrentWeatherIndex", CurrentWeatherIndex)("CurrentWeatherRemainTime", CurrentWeatherRemainTime);
    f("CloudEmitterSettings", CloudEmitterSettings)("CloudSpawnRemainTime", CloudSpawnRemainTime);
}

} // namespace Dodi
