#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "engine/particles/ParticleEffect.h"

#include <map>

namespace Dodi {

enum class WeatherType : std::int32_t { None, Clear, Cloudy, VeryCloudy };
ENUM_NAMES(WeatherType, None, Clear, Cloudy, VeryCloudy);

/// How many clouds come, and how long it stays so.
struct WeatherSetting {
    WeatherType weatherType = WeatherType::None;
    std::int32_t minSpawnTime = 1, maxSpawnTime = 3, minCount = 1, maxCount = 3; // the largest ones never come
    float minLifeTime = 30, maxLifeTime = 30;
    void Describe(Base::Fields& f);
};

/// Says when its object is seen, and when it is no more.
class EnablingListener final : public Engine::Component {
public:
    Base::Signal<bool> ObjectEnabled;

protected:
    void Enabled() override { ObjectEnabled.Raise(true); }
    void Disabled() override { ObjectEnabled.Raise(false); }
};

/// Lets clouds come at random. They are kept in the save while its listener is not seen, which stands before them.
class CloudController final : public Engine::Component {
public:
    Base::Signal<int> ParticlesCountChanged;

    /// It stays where it is. Wrong ranges in it are mended.
    void Initialize(WeatherSetting& setting);
    /// The first cloud of the new weather is on its way already.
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
    float RandomTime() const; // seconds until the next ones
    void SaveParticlesInfo();
    void LoadParticlesInfo();

    Engine::Ref<Engine::ParticleEffect> clouds;
    Engine::Ref<EnablingListener> enablingListener;
    WeatherSetting* weather = nullptr; // of the controller above
    float timer = 0;
    bool isLoaded = false;
    Base::Connections focus;
};

/// Rays and glows that are weaker when clouds are in their way.
class LightController final : public Engine::Component {
public:
    /// 1 is as the designer made them.
    void SetIntensity(float value);
    void ChangeEmissionTimeScale(float scale);

    void Describe(Base::Fields& f) override;

private:
    struct Light {
        float rate, alpha;
    };

    std::vector<Engine::Ref<Engine::ParticleEffect>> emissionDependentSystems, alphaGradientDependentSystems,
        alphaColorDependentSystems;
    std::map<const Engine::ParticleEffect*, Light> own; // as they were made
};

/// The sky over a room: one weather follows another, and goes on where the player left it.
class WeatherController final : public Engine::Component {
public:
    /// `None` is any. With `prewarm` it is there at once.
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
    void Show(std::size_t setting);
    void SetLight(int cloudCount);

    std::vector<WeatherSetting> weatherSettings;
    Base::Curve lightCloudDependency; // from 0 to 1, as the sky fills
    std::int32_t lowAlphaCloudsCount = 5, maxAlphaCloudsCount = 23;
    std::size_t current = 0;
    float timer = 0;
    Base::Connections clouds;
};

} // namespace Dodi
