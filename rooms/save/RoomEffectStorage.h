#pragma once

#include "app/storage/StorageItem.h"

#include <vector>

namespace Dodi {

/// One cloud on its way.
struct EmitSettings {
    Base::Vector3 position, velocity;
    float startSize = 1, rotation = 0, angularVelocity = 0;
    float startLifetime = 0; // what is left of its life
    Base::Color startColor;
    void Describe(Base::Fields& f);
};

/// The sky over the rooms, so that it goes on where the player left it.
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
