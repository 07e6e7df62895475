#pragma once

#include "base/EnumNames.h"
#include "engine/particles/ParticleEffect.h"
#include "minigames/framework/FPSMeter.h"

namespace QuonMinigames {

/// Watches whether the device keeps up. A moment alone does not count.
class QualityFPSHelper {
public:
    struct Settings {
        /// The first frames only say where to begin.
        int FirstMeasuredFrame = 3;
        /// So many in a row may be too slow.
        int FramesThreshold = 3;
        float SmaCoeff = 0.5f, MinFPS = 30;
        void Describe(Base::Fields& f) { FIELDS(f, FirstMeasuredFrame, FramesThreshold, SmaCoeff, MinFPS); }
    };
    explicit QualityFPSHelper(const Settings& settings) : settings(settings) {}

    bool QualityLevelPassed = true;
    /// Once a frame.
    void UpdateSelf(float deltaTime);

private:
    const Settings settings;
    int framesPassed = 0, otherQualityFrames = 0;
    FPSMeter meter;
};

/// An extra that a slow device does without, from its first slow moment on: it goes, or gives off no more particles.
class QualityFPSHelperObject final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    enum class OnLevelPassedActionType : std::uint8_t { None, StopEmission, DeactivateObjects };
    friend ENUM_NAMES(OnLevelPassedActionType, None, StopEmission, DeactivateObjects);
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
