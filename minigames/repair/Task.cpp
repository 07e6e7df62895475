#include "minigames/repair/Task.h"

#include <algorithm>

namespace Minigames::Screws {

void OperationSettings::Describe(Base::Fields& f) {
    f("zoomingAdditionalFov", zoomingAdditionalFov)("instrumentOriginal", instrumentOriginal);
    f("insertObjectOriginal", insertObjectOriginal)("instrumentSound", instrumentSound);
    f("operationFinalizationDelay", operationFinalizationDelay);
    f("crackSettings", crackSettings)("holeSettings", holeSettings);
    f("finalizePosition", finalizePosition)("ignoreFinalizedPosition", ignoreFinalizedPosition);
}

void BumpSettings::Describe(Base::Fields& f) {
    OperationSettings::Describe(f);
    f("bumpNailTime", bumpNailTime)("bumpReturnTime", bumpReturnTime);
    f("bumpInstrumentForwardTime", bumpInstrumentForwardTime);
    f("bumpInstrumentBackwardsTime", bumpInstrumentBackwardsTime);
    f("bumpInstrumentStayingTime", bumpInstrumentStayingTime);
    f("bumpCount", bumpCount)("freeBumpCracksCount", freeBumpCracksCount)("bumpCracksCount", bumpCracksCount);
    f("bumpInstrumentMovementShift", bumpInstrumentMovementShift);
    f("bumpInstrumentRotationShift", bumpInstrumentRotationShift);
    f("bumpForwardOperationCurve", bumpForwardOperationCurve);
    f("bumpBackwardsOperationCurve", bumpBackwardsOperationCurve);
    f("insertOperationCurve", insertOperationCurve);
    f("bumpCommon", bumpCommon)("bumpSuccess", bumpSuccess)("bumpFailure", bumpFailure);
}

void DrillSettings::Describe(Base::Fields& f) {
    OperationSettings::Describe(f);
    f("drillForwardTime", drillForwardTime)("drillInsertTime", drillInsertTime);
    f("drillVibrationTime", drillVibrationTime)("drillCurve", drillCurve)("rotationCurve", rotationCurve);
    f("bulkInsertCurve", bulkInsertCurve);
}

void GlueSettings::Describe(Base::Fields& f) {
    OperationSettings::Describe(f);
    f("glueProgressToFinish", glueProgressToFinish);
    f("glueMovementCoefficientCurve", glueMovementCoefficientCurve);
    f("glueMovementCoefficientTime", glueMovementCoefficientTime)("glueVibrationTime", glueVibrationTime);
    f("glueInstrumentForwardTime", glueInstrumentForwardTime);
    f("glueInstrumentBackwardsTime", glueInstrumentBackwardsTime);
    f("glueInstrumentMovementShift", glueInstrumentMovementShift);
    f("glueInstrumentOutRotationShift", glueInstrumentOutRotationShift);
    f("glueInstrumentInRotationShift", glueInstrumentInRotationShift)("spawnPointOffset", spawnPointOffset);
    f("glueForwardOperationCurve", glueForwardOperationCurve);
    f("glueBackwardsOperationCurve", glueBackwardsOperationCurve);
    f("isRandomGlueTailAvailable", isRandomGlueTailAvailable);
    f("glueTailSpawnMinLength", glueTailSpawnMinLength)("glueTailSpawnMaxLength", glueTailSpawnMaxLength);
    f("glueTailMinLength", glueTailMinLength)("glueTailMaxLength", glueTailMaxLength);
}

void StitchSettings::Describe(Base::Fields& f) {
    OperationSettings::Describe(f);
    f("stitchesSteps", stitchesSteps)("stitchesFinalDelay", stitchesFinalDelay);
}

void Task::Describe(Base::Fields& f) {
    MinigameEnvironment::Describe(f);
    f("repairObjectOriginal", repairObjectOriginal)("taskOperations", taskOperations);
    f("bumpSettings", bumpSettings)("drillSettings", drillSettings)("glueSettings", glueSettings);
    f("stitchSettings", stitchSettings)("flyTime", flyTime)("nailFlyTime", nailFlyTime)("finalizeTime", finalizeTime);
    f("flyCurve", flyCurve)("flyAdditionalCurve", flyAdditionalCurve)("nailFinalizeOperationCurve",
                                                                      nailFinalizeOperationCurve);
    f("finilizedDatas", finilizedDatas)("overrideUiType", overrideUiType)("uiInsertObject", uiInsertObject);
    f("tutorialWaitTime", tutorialWaitTime)("customTutorialPosition", customTutorialPosition);
    f("lightIntensity", lightIntensity)("insertObjectSuccessFx", insertObjectSuccessFx);
    f("locationId", locationId)("fliedBulkDatas", fliedBulkDatas)("fliedBulkFx", fliedBulkFx);
}

std::vector<OperationID> Task::Work() const {
    using enum OperationID;
    std::vector<OperationID> work;
    for (const TaskOperation& group : taskOperations)
        std::ranges::copy_if(group.operationIds, std::back_inserter(work),
                             [](OperationID id) { return id == Bump || id == Glue || id == Drill || id == Stitch; });
    return work;
}

UiType Task::Progress() const {
    const auto work = Work();
    const bool hasScrews = std::ranges::find(work, OperationID::Drill) != work.end();
    return overrideUiType.value_or(hasScrews ? UiType::ProgressPoints : UiType::ProgressBar);
}

} // namespace Minigames::Screws
