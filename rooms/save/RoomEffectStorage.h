#pragma once

#include "app/storage/StorageItem.h"

#include <vector>

namespace Engine {
struct Particle;
}

namespace Dodi {

/// Saved state of one cloud. The 3D values are written, but not used: clouds are flat pictures.
struct EmitSettings {
    float angularVelocity = 0;
    Base::Vector3 angularVelocity3D;
    bool applyShapeToPosition = true;
    Base::Vector3 axisOfRotation, position;
    std::uint32_t randomSeed = 0;
    float rotation = 0;
    Base::Vector3 rotation3D;
    Base::Color startColor;
    float startLifetime = 0; // seconds until the cloud disappears
    float startSize = 1;
    Base::Vector3 startSize3D, velocity;

    EmitSettings() = default;
    explicit EmitSettings(const Engine::Particle& cloud);
    Engine::Particle ToEmitParams() const;
    void Describe(Base::Fields& f);
};

/// Save record of the weather, so that it goes on where the player left it. Times are in seconds.
class RoomEffectStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Room.Effects";
    static constexpr int StorageVersion = 1;

    std::int32_t CurrentWeatherIndex = 0;
    float CurrentWeatherRemainTime = 0;
    std::vector<EmitSettings> CloudEmitterSettings;
    float CloudSpawnRemainTime = 0;

    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
