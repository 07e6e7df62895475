/*
 * Judges the frame rate from a moving average and acts when it stays too low. QualityFPSHelper can
 * change its verdict in both directions, but QualityFPSHelperObject stops feeding it after the
 * first failure, so that its delayed actions run to the end.
 */
#include "minigames/framework/QualityFPSHelper.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames {

void QualityFPSHelper::UpdateSelf(float deltaTime) {
    const bool isMeasured = framesPassed >= settings.FirstMeasuredFrame;
    // A weight of 1 makes the average equal to the newest frame, so slow frames at the start don't
    // affect the later measurement.
    meter.smaCoeff = isMeasured ? settings.SmaCoeff : 1;
    meter.UpdateSelf(deltaTime);
    if (!isMeasured) {
        ++framesPassed;
        return;
    }
    const float fps = meter.AverageFPS;
    const bool isDifferent = QualityLevelPassed ? fps < settings.MinFPS : fps > settings.MinFPS;
    otherQualityFrames = isDifferent ? otherQualityFrames + 1 : 0;
    // With a threshold of 3, the verdict changes at the fourth differing frame in a row. One frame
    // that doesn't differ starts the count again.
    if (otherQualityFrames <= settings.FramesThreshold) return;
    QualityLevelPassed = !QualityLevelPassed;
    otherQualityFrames = 0;
}

void QualityFPSHelperObject::Describe(Base::Fields& f) { FIELDS(f, minFPSLevelSettings, onLevelPassedActions); }

void QualityFPSHelperObject::Act(OnLevelPassedActionType action) {
    if (action == OnLevelPassedActionType::DeactivateObjects) Object().SetActive(false);
    if (action != OnLevelPassedActionType::StopEmission) return;
    for (auto* effect : Object().GetAllBelow<Engine::ParticleEffect>()) effect->Stop();
}

void QualityFPSHelperObject::Update() {
    const float seconds = Engine::App().clock.UnscaledDelta();
    // Created here and not in the constructor, because the settings are read by Describe() after
    // construction.
    if (!helper) helper.emplace(minFPSLevelSettings);
    if (helper->QualityLevelPassed) helper->UpdateSelf(seconds);
    if (helper->QualityLevelPassed) return;
    // The actions are carried out even if the device gets faster again.
    const auto dueRange = std::ranges::partition(onLevelPassedActions, [this](const OnLevelPassedAction& action) {
        // Actions that must still wait go to the front. The elapsed time is 0 in the first pass,
        // so even an action without a pause runs one frame later.
        return action.pauseBeforeAction >= levelPassedElapsedTime;
    });
    // Copied and removed from the list before they run, so that none is carried out twice.
    const std::vector<OnLevelPassedAction> dueActions(dueRange.begin(), dueRange.end());
    onLevelPassedActions.erase(dueRange.begin(), dueRange.end());
    levelPassedElapsedTime += seconds;
    for (const OnLevelPassedAction& action : dueActions) Act(action.action);
}

} // namespace QuonMinigames
