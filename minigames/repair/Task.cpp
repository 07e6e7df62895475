/*
 * Lists the fields of a repair's config and derives two answers from it. Work() filters the
 * operations down to those the player carries out, and Progress() chooses the display from that
 * result unless the config overrides it.
 */
#include "minigames/repair/Task.h"

#include <algorithm>

namespace Minigames::Screws {

void OperationSettings::Describe(Base::Fields& f) {
    FIELDS(f, zoomingAdditionalFov, instrumentOriginal, insertObjectOriginal, additionalObjectOriginal, instrumentSound,
           instrumentSounds, operationFinalizationDelay, crackSettings, holeSettings, finalizePosition,
           ignoreFinalizedPosition);
}

void BumpSettings::Describe(Base::Fields& f) {
    // The base call adds the settings that all kinds of work share. Without it, they would be
    // missing from the description of this kind.
    OperationSettings::Describe(f);
    FIELDS(f, bumpNailTime, bumpReturnTime, bumpInstrumentForwardTime, bumpInstrumentBackwardsTime,
           bumpInstrumentStayingTime, bumpCount, freeBumpCracksCount, bumpCracksCount, bumpInstrumentMovementShift,
           bumpInstrumentRotationShift, bumpForwardOperationCurve, bumpBackwardsOperationCurve, insertOperationCurve,
           bumpCommon, bumpSuccess, bumpFailure);
}

void DrillSettings::Describe(Base::Fields& f) {
    OperationSettings::Describe(f);
    FIELDS(f, drillForwardTime, drillInsertTime, drillVibrationTime, drillCurve, rotationCurve, bulkInsertCurve);
}

void GlueSettings::Describe(Base::Fields& f) {
    OperationSettings::Describe(f);
    FIELDS(f, glueProgressToFinish, glueMovementCoefficientCurve, glueMovementCoefficientTime, glueVibrationTime,
           glueInstrumentFlyTime, glueInstrumentForwardTime, glueInstrumentBackwardsTime, glueInstrumentMovementShift,
           glueInstrumentOutRotationShift, glueInstrumentInRotationShift, spawnPointOffset, glueForwardOperationCurve,
           glueBackwardsOperationCurve, isRandomGlueTailAvailable, glueTailSpawnMinLength, glueTailSpawnMaxLength,
           glueTailMinLength, glueTailMaxLength, glueGunFx, glueGunTrailFx, discFlyFx, lampFinalFx);
}

void StitchSettings::Describe(Base::Fields& f) {
    OperationSettings::Describe(f);
    FIELDS(f, stitchesSteps, stitchesFinalDelay);
}

void Task::Describe(Base::Fields& f) {
    // Adds the fields of the base class, which the list below does not repeat.
    MinigameEnvironment::Describe(f);
    FIELDS(f, sessionDisplayName, repairObjectOriginal, taskOperations, bumpSettings, drillSettings, glueSettings,
           stitchSettings, flyTime, nailFlyTime, finalizeTime, flyCurve, flyAdditionalCurve, nailFinalizeOperationCurve,
           finilizedDatas, overrideUiType, uiInsertObject, tutorialWaitTime, customTutorialPosition, lightIntensity,
           insertObjectSuccessFx, locationId, fliedBulkDatas, fliedBulkFx, customSounds);
}

// Operations in which the player acts have to be named in this filter, or callers, including
// Progress(), won't see them.
std::vector<OperationID> Task::Work() const {
    using enum OperationID;
    // Keeps order and duplicates: points with {CreateInstrument, Bump} and
    // {AnimationWithInsertObject, Bump} give {Bump, Bump}. Without such operations it stays empty.
    std::vector<OperationID> work;
    for (const TaskOperation& group : taskOperations)
        std::ranges::copy_if(group.operationIds, std::back_inserter(work),
                             [](OperationID id) { return id == Bump || id == Glue || id == Drill || id == Stitch; });
    return work;
}

UiType Task::Progress() const {
    const auto work = Work();
    // One screw is enough: {Glue, Drill} leads to points, while {Glue, Bump} or no work at all
    // leads to a bar.
    const bool hasScrews = std::ranges::find(work, OperationID::Drill) != work.end();
    return overrideUiType.value_or(hasScrews ? UiType::ProgressPoints : UiType::ProgressBar);
}

} // namespace Minigames::Screws
