/*
 * Runs the weather: WeatherController picks a setting and passes it to the cloud controllers below
 * its object, which emit clouds by it. They report their cloud count through a signal, and
 * WeatherController turns the count into the brightness of the light controllers. Both kinds of
 * timers live on in the shared RoomEffectStorage, where each class writes only its own fields.
 */
#include "rooms/weather/Weather.h"

#include "app/storage/StorageManager.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "rooms/save/RoomEffectStorage.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

void WeatherSetting::Describe(Base::Fields& f) {
    FIELDS(f, weatherType, minSpawnTime, maxSpawnTime, minCount, maxCount, minLifeTime, maxLifeTime);
}

// --- clouds

void CloudController::Initialize(WeatherSetting& setting) {
    // Existing clouds and the running timer are left alone; the new ranges count from the next
    // emission on.
    weather = &setting;
    // Lowers the minimum to the maximum: 5 to 3 becomes 3 to 3. This changes the caller's setting
    // itself, so the same range is reported only once.
    const auto repair = [](std::int32_t& min, std::int32_t max, const char* message) {
        if (max >= min) return;
        min = max;
        Engine::Log::Error(message);
    };
    repair(weather->minCount, weather->maxCount, "maxCount is lower then minCount");
    repair(weather->minSpawnTime, weather->maxSpawnTime, "MaxSpawnTime is lower then MinSpawnTime");
}

// Subscribes to the listener for good, while the focus signals are followed only as long as this
// component is enabled.
void CloudController::Created() {
    if (enablingListener)
        connections += enablingListener->ObjectEnabled.Subscribe([this](bool isEnabled) {
            if (isEnabled)
                LoadParticlesInfo();
            else
                SaveParticlesInfo();
        });
}

void CloudController::Enabled() {
    focus += App().FocusLost.Subscribe([this] { SaveParticlesInfo(); });
    focus += App().FocusGained.Subscribe([this] { LoadParticlesInfo(); });
}

void CloudController::Disabled() { focus.Clear(); }

void CloudController::LoadParticlesInfo() {
    // isLoaded pairs loading with saving, since listener and focus can both ask for either.
    // Without it, a second load would replace clouds that have moved on, and a second save could
    // store an effect that is already cleared.
    if (std::exchange(isLoaded, true) || !clouds || !Storage::Instance()) return;
    const auto& saved = Storage::GetOrCreate<RoomEffectStorage>();
    timer = saved.CloudSpawnRemainTime;
    clouds->StopAndClear();
    clouds->Play();
    for (const EmitSettings& cloud : saved.CloudEmitterSettings) clouds->Particles().push_back(cloud.ToEmitParams());
    ParticlesCountChanged.Raise(CurrentParticleCount());
}

void CloudController::SaveParticlesInfo() {
    if (!std::exchange(isLoaded, false) || !clouds || !Storage::Instance()) return;
    auto& saved = Storage::GetOrCreate<RoomEffectStorage>();
    saved.CloudSpawnRemainTime = timer;
    saved.CloudEmitterSettings.clear();
    for (const Engine::Particle& cloud : clouds->Particles()) saved.CloudEmitterSettings.emplace_back(cloud);
    Storage::MarkForSaving<RoomEffectStorage>();
}

void CloudController::Update() {
    timer -= App().clock.Delta();
    // Must precede RandomTime, which reads `weather` without a check. Until a weather is set, the
    // timer just keeps falling, and the first clouds then come at once.
    if (timer > 0 || !clouds || !weather) return;
    timer = RandomTime();
    clouds->Emit(App().random.Integer(weather->minCount, weather->maxCount));
    ParticlesCountChanged.Raise(CurrentParticleCount());
}

// Whole seconds with an exclusive maximum: 1 to 3 gives 1 or 2.
float CloudController::RandomTime() const {
    return static_cast<float>(App().random.Integer(weather->minSpawnTime, weather->maxSpawnTime));
}

// Needs a weather from Initialize when there is an effect; SelectNewWeather therefore calls Show
// first.
void CloudController::Prewarm() {
    if (!clouds) return;
    clouds->StopAndClear();
    clouds->duration = RandomTime();
    clouds->Play();
    clouds->Emit(1);
    clouds->RunTo(clouds->duration);
    ParticlesCountChanged.Raise(CurrentParticleCount());
}

void CloudController::ChangeEmissionTimeScale(float scale) {
    if (clouds) clouds->playSpeed = scale;
}

// --- light

void LightController::Describe(Base::Fields& f) {
    FIELDS(f, emissionDependentSystems, alphaGradientDependentSystems, alphaColorDependentSystems);
}

void LightController::SetIntensity(float value) {
    const auto originalOf = [&](const Engine::ParticleEffect& light) {
        // try_emplace keeps the values of the first call, so scaling doesn't add up: a rate of 10
        // at intensity 0.5 is 5, however often it is set. Rate and alpha are noted together before
        // either is changed.
        return originals.try_emplace(&light, Light{light.rate, light.colorFrom.a}).first->second;
    };
    for (auto& light : emissionDependentSystems)
        if (light) light->rate = originalOf(*light).rate * value;
    for (const auto* systems : {&alphaGradientDependentSystems, &alphaColorDependentSystems})
        for (auto& light : *systems)
            if (light) light->colorFrom.a = light->colorTo.a = originalOf(*light).alpha * value;
}

void LightController::ChangeEmissionTimeScale(float scale) {
    for (const auto* systems : {&emissionDependentSystems, &alphaGradientDependentSystems, &alphaColorDependentSystems})
        for (auto& light : *systems)
            if (light) light->playSpeed = scale;
}

// --- weather

void WeatherController::Describe(Base::Fields& f) {
    FIELDS(f, weatherSettings, lightCloudDependency, lowAlphaCloudsCount, maxAlphaCloudsCount);
}

void WeatherController::Enabled() {
    // Subscribed anew at each enabling, and cleared in Disabled so that no count is handled twice.
    for (auto* controller : Object().GetAllBelow<CloudController>())
        cloudCountChanges += controller->ParticlesCountChanged.Subscribe([this](int count) { SetLight(count); });
    const auto* saved = Storage::Instance() ? Storage::Get<RoomEffectStorage>() : nullptr;
    // Without a saved record the timer is 0, so the first Update already picks a random weather.
    timer = saved ? saved->CurrentWeatherRemainTime : 0;
    Show(saved ? static_cast<std::size_t>(saved->CurrentWeatherIndex) : 0);
}

void WeatherController::Disabled() {
    cloudCountChanges.Clear();
    if (!Storage::Instance()) return;
    auto& saved = Storage::GetOrCreate<RoomEffectStorage>();
    const auto index = static_cast<std::int32_t>(current);
    // Avoids marking the record for saving when nothing has changed.
    if (saved.CurrentWeatherIndex == index && saved.CurrentWeatherRemainTime == timer) return;
    saved.CurrentWeatherIndex = index;
    saved.CurrentWeatherRemainTime = timer;
    Storage::MarkForSaving<RoomEffectStorage>();
}

void WeatherController::Update() {
    timer -= App().clock.Delta();
    if (timer > 0 || weatherSettings.empty()) return;
    SelectNewWeather(WeatherType::None, false);
    // Comes after the selection because the duration belongs to the new weather. A weather chosen
    // through SelectNewWeather alone leaves the timer as it is.
    timer = App().random.Float(CurrentWeatherSetting().minLifeTime, CurrentWeatherSetting().maxLifeTime);
}

void WeatherController::SelectNewWeather(WeatherType type, bool prewarm) {
    if (type == WeatherType::None) {
        // The upper bound is exclusive, and the current weather can be drawn again.
        Show(static_cast<std::size_t>(App().random.Integer(0, static_cast<int>(weatherSettings.size()))));
    } else {
        const auto found = std::ranges::find(weatherSettings, type, &WeatherSetting::weatherType);
        if (found == weatherSettings.end()) return; // the room doesn't have this weather
        Show(static_cast<std::size_t>(found - weatherSettings.begin()));
    }
    if (prewarm)
        for (auto* controller : Object().GetAllBelow<CloudController>()) controller->Prewarm();
}

void WeatherController::Show(std::size_t index) {
    if (weatherSettings.empty()) return;
    // A saved index may not fit this list; a negative one has become huge through the cast, and so
    // also ends at 0. The controllers keep pointers into weatherSettings, so the vector must not
    // be resized while they use them.
    current = index < weatherSettings.size() ? index : 0;
    for (auto* controller : Object().GetAllBelow<CloudController>()) controller->Initialize(weatherSettings[current]);
}

void WeatherController::SetLight(int cloudCount) {
    const auto range = static_cast<float>(maxAlphaCloudsCount - lowAlphaCloudsCount);
    // With the limits 5 and 23, 14 clouds give 9 / 18 = 0.5; up to 5 give 0, and 23 or more give
    // 1. Equal limits would divide by zero, so they count as no clouds.
    const float cloudiness = range == 0 ? 0 : std::clamp(float(cloudCount - lowAlphaCloudsCount) / range, 0.0f, 1.0f);
    for (auto* light : Object().GetAllBelow<LightController>())
        light->SetIntensity(lightCloudDependency.At(cloudiness));
}

void WeatherController::ChangeEmissionTimeScale(float scale) {
    for (auto* controller : Object().GetAllBelow<CloudController>()) controller->ChangeEmissionTimeScale(scale);
    for (auto* light : Object().GetAllBelow<LightController>()) light->ChangeEmissionTimeScale(scale);
}

} // namespace Dodi
