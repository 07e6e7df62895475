#pragma once

#include "base/Curve.h"
#include "engine/drawing/Sprite.h"
#include "minigames/framework/MinigameConfig.h"
#include "minigames/repair/CameraShaker.h"
#include "minigames/repair/ContentLibrary.h"

namespace Minigames::Screws {

/// The steps that repairs are made of. Their numbers never change.
enum class OperationID : std::uint8_t {
    None = 0,
    Bump = 1,
    Glue = 2,
    AnimationWithInsertObject = 3,
    Finalize = 4,
    Drill = 5,
    CreateInstrument = 6,
    DestroyInstrument = 7,
    InitializeGlueSettings = 8,
    InitializeDrillSettings = 9,
    InitializeBumpSettings = 10,
    AnimationWithAdditionalObject = 11,
    EnableRepairObject = 12,
    Stitch = 17,
    InitializeStitchSettings = 18,
    StitchStartAnimationOperation = 19,
};
ENUM_NAMES(OperationID, None, Bump, Glue, AnimationWithInsertObject, Finalize, Drill, CreateInstrument,
           DestroyInstrument, InitializeGlueSettings, InitializeDrillSettings, InitializeBumpSettings,
           AnimationWithAdditionalObject, EnableRepairObject, Stitch, InitializeStitchSettings,
           StitchStartAnimationOperation);

/// What is done at one point of the thing, in this order.
struct TaskOperation {
    std::string pointID;
    std::vector<OperationID> operationIds;
    void Describe(Base::Fields& f) { FIELDS(f, pointID, operationIds); }
};

/// How a crack or a hole opens and closes.
struct PlaneSettings {
    Base::Curve curve = Base::Curve::Linear(); // from its amount to what is seen
    float time = 0.2f;
    void Describe(Base::Fields& f) { FIELDS(f, curve, time); }
};

using SoundList = std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder>;

/// What all kinds of work have in common. Originals are templates.
struct OperationSettings {
    /// Degrees that the camera sees more of while something is being done.
    float zoomingAdditionalFov = 2;
    /// Of these the last one brings what the tool works with, such as glue.
    std::string instrumentOriginal, insertObjectOriginal, additionalObjectOriginal;
    std::string instrumentSound;
    SoundList instrumentSounds; // known from when this work begins
    float operationFinalizationDelay = 0.25f;
    PlaneSettings crackSettings, holeSettings;
    /// Where the finished thing glides to, unless that is ignored.
    Base::Vector3 finalizePosition;
    bool ignoreFinalizedPosition = false;
    void Describe(Base::Fields& f);
};

/// Nails and the hammer. Times in seconds.
struct BumpSettings : OperationSettings {
    float bumpNailTime = 1, bumpReturnTime = 1;
    float bumpInstrumentForwardTime = 1, bumpInstrumentBackwardsTime = 1, bumpInstrumentStayingTime = 0.1f;
    /// Blows that a nail needs, further ones that do no harm, and those after which it jumps out.
    int bumpCount = 3, freeBumpCracksCount = 1, bumpCracksCount = 3;
    Base::Vector3 bumpInstrumentMovementShift, bumpInstrumentRotationShift;
    Base::Curve bumpForwardOperationCurve = Base::Curve::Linear();
    Base::Curve bumpBackwardsOperationCurve = Base::Curve::EaseInOut();
    /// How a nail moves under a blow.
    Base::Curve insertOperationCurve = Base::Curve::EaseInOut();
    ShakeType bumpCommon = ShakeType::Small, bumpSuccess = ShakeType::Small, bumpFailure = ShakeType::Medium;
    void Describe(Base::Fields& f);
};

/// Screws and the drill.
struct DrillSettings : OperationSettings {
    /// The screw goes in, and then pulls tight what it holds.
    float drillForwardTime = 1, drillInsertTime = 1;
    float drillVibrationTime = 0.05f;
    Base::Curve drillCurve = Base::Curve::Linear(), rotationCurve = Base::Curve::Linear();
    /// How far the thing has come, by the progress of the screw.
    Base::Curve bulkInsertCurve = Base::Curve::Linear();
    void Describe(Base::Fields& f);
};

/// Seams of glue.
struct GlueSettings : OperationSettings {
    float glueProgressToFinish = 0.97f;
    Base::Curve glueMovementCoefficientCurve = Base::Curve::EaseInOut();
    float glueMovementCoefficientTime = 0.25f, glueVibrationTime = 0.25f;
    /// From one seam to another; then down to it, and up again.
    float glueInstrumentFlyTime = 1, glueInstrumentForwardTime = 1, glueInstrumentBackwardsTime = 1;
    Base::Curve glueForwardOperationCurve = Base::Curve::EaseInOut();
    Base::Curve glueBackwardsOperationCurve = Base::Curve::EaseInOut();
    /// How the gun waits beside the seam, and how it is turned towards it at work.
    Base::Vector3 glueInstrumentMovementShift, glueInstrumentOutRotationShift, glueInstrumentInRotationShift;
    /// Its nozzle is so far ahead of the glue, in shares of the seam.
    float spawnPointOffset = 0.02f;
    bool isRandomGlueTailAvailable = false;
    /// In shares of the seam.
    float glueTailSpawnMinLength = 0.1f, glueTailSpawnMaxLength = 0.1f, glueTailMinLength = 0.05f,
          glueTailMaxLength = 0.1f;
    /// Templates: what comes out of the gun, and what rises from it until it is lifted; where a bead is taken off
    /// again, and what the thing has in the end.
    std::string glueGunFx, glueGunTrailFx, discFlyFx, lampFinalFx;
    void Describe(Base::Fields& f);
};

struct StitchSettings : OperationSettings {
    int stitchesSteps = 6; // that close the tear
    float stitchesFinalDelay = 1;
    void Describe(Base::Fields& f);
};

/// Parts that land with an effect when the thing says so.
struct FliedBulkData {
    std::vector<std::string> pointIDs;
    std::string fliedBulkEventId;
    void Describe(Base::Fields& f) { FIELDS(f, pointIDs, fliedBulkEventId); }
};

/// Nails that go in by themselves when the thing says so.
struct FinalizeData {
    std::vector<std::string> pointIDs;
    std::string finishedEventId;
    void Describe(Base::Fields& f) { FIELDS(f, pointIDs, finishedEventId); }
};

enum class UiType : std::uint8_t { ProgressBar, ProgressPoints };
ENUM_NAMES(UiType, ProgressBar, ProgressPoints);

/// A thing to repair: what it is, and what is to be done where.
class Task final : public QuonMinigames::MinigameEnvironment {
public:
    /// For developers.
    std::string sessionDisplayName;
    std::string repairObjectOriginal;
    std::vector<TaskOperation> taskOperations;

    BumpSettings bumpSettings;
    DrillSettings drillSettings;
    GlueSettings glueSettings;
    StitchSettings stitchSettings;

    float flyTime = 1, nailFlyTime = 0.15f, finalizeTime = 0.1f;
    /// How tools come to their work, and how they turn to it.
    Base::Curve flyCurve = Base::Curve::EaseInOut(), flyAdditionalCurve = Base::Curve::EaseInOut();
    Base::Curve nailFinalizeOperationCurve = Base::Curve::Linear();
    std::vector<FinalizeData> finilizedDatas;
    std::vector<FliedBulkData> fliedBulkDatas;
    std::string fliedBulkFx = "minigames/repair/Dust"; // a template
    /// The room where it is done, as the library calls it.
    std::string locationId = "Workshop";
    /// How bright its lamp is.
    float lightIntensity = 1;
    /// For each fastener that sits, besides its own effects: a template.
    std::string insertObjectSuccessFx = "minigames/repair/Gleam";

    SoundList customSounds;

    /// Instead of what suits the kind of work.
    std::optional<UiType> overrideUiType;
    std::shared_ptr<Engine::Sprite> uiInsertObject;
    float tutorialWaitTime = 4;
    /// Where in the world hints point to; otherwise to the point in work.
    std::optional<Base::Vector3> customTutorialPosition;

    /// The steps in which the player does something, in order.
    std::vector<OperationID> Work() const;
    UiType Progress() const;

    void Describe(Base::Fields& f) override;
};

class MinigameConfig final : public QuonMinigames::MinigameConfig {
public:
    std::shared_ptr<ContentLibrary> contentLibrary;
    MinigameDynamicsSettings dynamicsSettings;

    /// What was repaired stands in the room anyway.
    Engine::SceneObject* RestoreResultObject(const QuonMinigames::MinigameEnvironment&,
                                             const QuonMinigames::IMinigameRestorableData&) const override {
        return nullptr;
    }
    void Describe(Base::Fields& f) override {
        QuonMinigames::MinigameConfig::Describe(f);
        FIELDS(f, contentLibrary, dynamicsSettings);
    }
};

} // namespace Minigames::Screws
