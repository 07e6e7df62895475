#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "engine/particles/ParticleEffect.h"

#include <map>

namespace Dodi {

enum class WeatherType : std::int32_t { None, Clear, Cloudy, VeryCloudy };
ENUM_NAMES(WeatherType, None, Clear, Cloudy, VeryCloudy);

/// Settings of one kind of weather: how many clouds come, how often, and how long the weather lasts. Times are in
/// seconds.
struct WeatherSetting {
    WeatherType weatherType = WeatherType::None;
    std::int32_t minSpawnTime = 1, maxSpawnTime = 3, minCount = 1, maxCount = 3; // maxima are exclusive
    float minLifeTime = 30, maxLifeTime = 30;
    void Describe(Base::Fields& f);
};

/// Raises a signal when its object becomes active (true) or inactive (false).
class EnablingListener final : public Engine::Component {
public:
    Base::Signal<bool> ObjectEnabled;

protected:
    void Enabled() override { ObjectEnabled.Raise(true); }
    void Disabled() override { ObjectEnabled.Raise(false); }
};

/// Emits clouds at random times. They are saved when the listener's object becomes inactive or the game loses the
/// focus, and restored afterwards. On their object, the listener must come before the ParticleEffect, which removes all
/// clouds when it becomes inactive.
class CloudController final : public Engine::Component {
public:
    Base::Signal<int> ParticlesCountChanged;

    /// Sets the weather. Keeps a pointer to `setting`, and corrects ranges in it that end before they begin.
    void Initialize(WeatherSetting& setting);
    /// Replaces all clouds with one that has been on its way for a while.
    void Prewarm();
    void ChangeEmissionTimeScale(float scale);
    int CurrentParticleCount() const { return clouds ? static_cast<int>(clouds->Count()) : 0; }

    void Describe(Base::Fields& f) override { f("particleSystem", clouds)("enablingListener", enablingListener); }

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    float RandomTime() const; // seconds until the next clouds
    void SaveParticlesInfo();
    void LoadParticlesInfo();

    Engine::Ref<Engine::ParticleEffect> clouds;
    Engine::Ref<EnablingListener> enablingListener;
    WeatherSetting* weather = nullptr; // belongs to the WeatherController
    float timer = 0;                   // seconds until the next clouds
    bool isLoaded = false;
    Base::Connections focus;
};

/// Dims sunbeams and other particles of light when there are many clouds.
class LightController final : public Engine::Component {
public:
    /// 1 = as in the template.
    void SetIntensity(float value);
    void ChangeEmissionTimeScale(float scale);

    void Describe(Base::Fields& f) override;

private:
    struct Light {
        float rate, alpha;
    };

    std::vector<Engine::Ref<Engine::ParticleEffect>> emissionDependentSystems, alphaGradientDependentSystems,
        alphaColorDependentSystems;
    std::map<const Engine::ParticleEffect*, Light> originals; // original values
};

/// Weather outside of a room. Changes at random, is saved, and goes on when the player comes back.
class WeatherController final : public Engine::Component {
public:
    /// Changes the weather; `None` stands for a random one. With `prewarm` the first cloud is already on its way.
    void SelectNewWeather(WeatherType type, bool prewarm);
    void ShowClearWeather() { SelectNewWeather(WeatherType::Clear, true); }
    void ShowCloudyWeather() { SelectNewWeather(WeatherType::Cloudy, true); }
    void ShowVeryCloudyWeather() { SelectNewWeather(WeatherType::VeryCloudy, true); }
    const WeatherSetting& CurrentWeatherSetting() const { return weatherSettings.at(current); }
    void ChangeEmissionTimeScale(float scale);

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    void Show(std::size_t index);
    void SetLight(int cloudCount);

    std::vector<WeatherSetting> weatherSettings;
    Base::Curve lightCloudDependency; // intensity of the light, from few clouds (0) to many (1)
    std::int32_t lowAlphaCloudsCount = 5, maxAlphaCloudsCount = 23; // few and many clouds
    std::size_t current = 0;
    float timer = 0; // seconds until the weather changes
    Base::Connections cloudCountChanges;
};

} // namespace Dodi
