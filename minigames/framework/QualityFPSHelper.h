#pragma once

#include "base/EnumNames.h"
#include "engine/particles/ParticleEffect.h"
#include "minigames/framework/FPSMeter.h"

namespace QuonMinigames {

/// Watches whether the device reaches a frame rate. Short drops don't count.
class QualityFPSHelper {
public:
    struct Settings {
        /// Number of frames at the beginning that are not judged.
        int FirstMeasuredFrame = 3;
        /// Number of frames in a row that may be too slow.
        int FramesThreshold = 3;
        /// `SmaCoeff` is the weight of the newest frame in the average, from 0 to 1.
        float SmaCoeff = 0.5f, MinFPS = 30;
        void Describe(Base::Fields& f) { FIELDS(f, FirstMeasuredFrame, FramesThreshold, SmaCoeff, MinFPS); }
    };
    explicit QualityFPSHelper(const Settings& settings) : settings(settings) {}

    bool QualityLevelPassed = true; // false while the device is too slow
    /// Must be called once a frame.
    void UpdateSelf(float deltaTime);

private:
    const Settings settings;
    int framesPassed = 0, otherQualityFrames = 0;
    FPSMeter meter;
};

/// Removes an effect on slow devices: deactivates its object, or stops its particles, as soon as the frame rate is too
/// low.
class QualityFPSHelperObject final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    enum class OnLevelPassedActionType : std::uint8_t { None, StopEmission, DeactivateObjects };
    friend ENUM_NAMES(OnLevelPassedActionType, None, StopEmission, DeactivateObjects);
    /// What happens once the device is too slow. (The name is that in the configs; it doesn't mean a passed test.)
    struct OnLevelPassedAction {
        OnLevelPassedActionType action = OnLevelPassedActionType::DeactivateObjects;
        float pauseBeforeAction = 0; // seconds
        void Describe(Base::Fields& f) { FIELDS(f, action, pauseBeforeAction); }
    };
    void Act(OnLevelPassedActionType action);

    QualityFPSHelper::Settings minFPSLevelSettings;
    std::vector<OnLevelPassedAction> onLevelPassedActions{{}};
    std::optional<QualityFPSHelper> helper;
    float levelPassedElapsedTime = 0;
};

} // namespace QuonMinigames
