#pragma once

#include "base/Curve.h"
#include "engine/drawing/Sprite.h"
#include "minigames/framework/MinigameConfig.h"
#include "minigames/repair/CameraShaker.h"
#include "minigames/repair/ContentLibrary.h"

namespace Minigames::Screws {

/// Operations of which repairs consist. Their numbers must never change.
enum class OperationID : std::uint8_t {
    None = 0,                      // waits until the player skips the rest
    Bump = 1,                      // the player drives a nail in
    Glue = 2,                      // the player lays glue along a seam
    AnimationWithInsertObject = 3, // the next part arrives, then a fastener and the tool
    Finalize = 4,                  // shows the finished object, and ends the repair
    Drill = 5,                     // the player drives a screw in
    CreateInstrument = 6,          // makes the tool, which is hidden until its first work
    DestroyInstrument = 7,
    InitializeGlueSettings = 8, // from now on, `glueSettings` apply
    InitializeDrillSettings = 9,
    InitializeBumpSettings = 10,
    AnimationWithAdditionalObject = 11, // the next part arrives, then the tool, for example with glue
    EnableRepairObject = 12,            // shows the object that is repaired
    Stitch = 17,                        // the player sews a tear up
    InitializeStitchSettings = 18,
    StitchStartAnimationOperation = 19, // only the next part arrives
};
ENUM_NAMES(OperationID, None, Bump, Glue, AnimationWithInsertObject, Finalize, Drill, CreateInstrument,
           DestroyInstrument, InitializeGlueSettings, InitializeDrillSettings, InitializeBumpSettings,
           AnimationWithAdditionalObject, EnableRepairObject, Stitch, InitializeStitchSettings,
           StitchStartAnimationOperation);

/// Operations at one point of the repaired object, in this order.
struct TaskOperation {
    std::string pointID;
    std::vector<OperationID> operationIds;
    void Describe(Base::Fields& f) { FIELDS(f, pointID, operationIds); }
};

/// How a crack or a hole opens and closes.
struct PlaneSettings {
    Base::Curve curve = Base::Curve::Linear(); // visible amount over the real one, 0 to 1
    float time = 0.2f;                         // seconds for a change
    void Describe(Base::Fields& f) { FIELDS(f, curve, time); }
};

using SoundList = std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder>;

/// Settings that all kinds of work have in common. Originals are templates.
struct OperationSettings {
    /// Added to the camera's field of view during the work, in degrees.
    float zoomingAdditionalFov = 2;
    /// Templates of the tool, of the fastener, and of what arrives with the tool, such as glue.
    std::string instrumentOriginal, insertObjectOriginal, additionalObjectOriginal;
    std::string instrumentSound;
    SoundList instrumentSounds;               // added when this work begins
    float operationFinalizationDelay = 0.25f; // seconds after each piece of work
    PlaneSettings crackSettings, holeSettings;
    /// Where the finished object moves to, unless `ignoreFinalizedPosition` is set.
    Base::Vector3 finalizePosition;
    bool ignoreFinalizedPosition = false;
    void Describe(Base::Fields& f);
};

/// Settings for nails and the hammer. Times are in seconds.
struct BumpSettings : OperationSettings {
    float bumpNailTime = 1, bumpReturnTime = 1;
    float bumpInstrumentForwardTime = 1, bumpInstrumentBackwardsTime = 1, bumpInstrumentStayingTime = 0.1f;
    /// A nail is in after `bumpCount` hits. It bears `bumpCracksCount` further ones, the first `freeBumpCracksCount` of
    /// them without damage. The next hit lets it jump out.
    int bumpCount = 3, freeBumpCracksCount = 1, bumpCracksCount = 3;
    Base::Vector3 bumpInstrumentMovementShift, bumpInstrumentRotationShift;
    Base::Curve bumpForwardOperationCurve = Base::Curve::Linear();
    Base::Curve bumpBackwardsOperationCurve = Base::Curve::EaseInOut();
    /// How a nail moves after a hit.
    Base::Curve insertOperationCurve = Base::Curve::EaseInOut();
    ShakeType bumpCommon = ShakeType::Small, bumpSuccess = ShakeType::Small, bumpFailure = ShakeType::Medium;
    void Describe(Base::Fields& f);
};

/// Settings for screws and the drill. Times are in seconds.
struct DrillSettings : OperationSettings {
    /// Time in which the screw goes in, and time in which it then pulls the parts together.
    float drillForwardTime = 1, drillInsertTime = 1;
    float drillVibrationTime = 0.05f;
    Base::Curve drillCurve = Base::Curve::Linear(), rotationCurve = Base::Curve::Linear();
    /// Progress of the repaired object's clip, by the progress of the screw.
    Base::Curve bulkInsertCurve = Base::Curve::Linear();
    void Describe(Base::Fields& f);
};

/// Settings for seams of glue. Times are in seconds.
struct GlueSettings : OperationSettings {
    /// Fraction of a seam that the player has to cover.
    float glueProgressToFinish = 0.97f;
    /// How the gun speeds up when it begins to move.
    Base::Curve glueMovementCoefficientCurve = Base::Curve::EaseInOut();
    float glueMovementCoefficientTime = 0.25f, glueVibrationTime = 0.25f;
    /// Time down to the seam, and up again. The game ignores `glueInstrumentFlyTime`: tools move to their work in
    /// Task::flyTime.
    float glueInstrumentFlyTime = 1, glueInstrumentForwardTime = 1, glueInstrumentBackwardsTime = 1;
    Base::Curve glueForwardOperationCurve = Base::Curve::EaseInOut();
    Base::Curve glueBackwardsOperationCurve = Base::Curve::EaseInOut();
    /// How the gun is moved and turned while it waits beside the seam, and how it is turned at work.
    Base::Vector3 glueInstrumentMovementShift, glueInstrumentOutRotationShift, glueInstrumentInRotationShift;
    /// How far the nozzle is ahead of the glue, as a fraction of the seam.
    float spawnPointOffset = 0.02f;
    bool isRandomGlueTailAvailable = false;
    /// Threads of glue, in fractions of the seam: distance to the next thread, and distance after which it comes loose.
    float glueTailSpawnMinLength = 0.1f, glueTailSpawnMaxLength = 0.1f, glueTailMinLength = 0.05f,
          glueTailMaxLength = 0.1f;
    /// Templates of effects: at the nozzle during the work, at the nozzle until it is lifted, where a bead is wiped
    /// off, and on the finished object.
    std::string glueGunFx, glueGunTrailFx, discFlyFx, lampFinalFx;
    void Describe(Base::Fields& f);
};

/// Settings for a tear that is sewn up.
struct StitchSettings : OperationSettings {
    int stitchesSteps = 6; // number of stitches
    float stitchesFinalDelay = 1;
    void Describe(Base::Fields& f);
};

/// Points at which parts land with an effect, when a clip calls RepairObject::BulkFlied() with this id.
struct FliedBulkData {
    std::vector<std::string> pointIDs;
    std::string fliedBulkEventId;
    void Describe(Base::Fields& f) { FIELDS(f, pointIDs, fliedBulkEventId); }
};

/// Points at which nails go in without the player, when a clip calls RepairObject::Finished() with this id.
struct FinalizeData {
    std::vector<std::string> pointIDs;
    std::string finishedEventId;
    void Describe(Base::Fields& f) { FIELDS(f, pointIDs, finishedEventId); }
};

enum class UiType : std::uint8_t { ProgressBar, ProgressPoints };
ENUM_NAMES(UiType, ProgressBar, ProgressPoints);

/// Config of a repair: the object, and what has to be done at its points.
class Task final : public QuonMinigames::MinigameEnvironment {
public:
    /// Name for developers.
    std::string sessionDisplayName;
    std::string repairObjectOriginal;
    std::vector<TaskOperation> taskOperations;

    BumpSettings bumpSettings;
    DrillSettings drillSettings;
    GlueSettings glueSettings;
    StitchSettings stitchSettings;

    /// Seconds in which a tool moves to its work, a fastener drops to its point, and a fastener goes in without the
    /// player.
    float flyTime = 1, nailFlyTime = 0.15f, finalizeTime = 0.1f;
    /// How tools move to their work, and how the object that brings them turns to it.
    Base::Curve flyCurve = Base::Curve::EaseInOut(), flyAdditionalCurve = Base::Curve::EaseInOut();
    Base::Curve nailFinalizeOperationCurve = Base::Curve::Linear();
    std::vector<FinalizeData> finilizedDatas;
    std::vector<FliedBulkData> fliedBulkDatas;
    std::string fliedBulkFx = "minigames/repair/Dust"; // a template
    /// Room of the repair, by its name in the content library.
    std::string locationId = "Workshop";
    /// Brightness of the room's lamp.
    float lightIntensity = 1;
    /// Template of an effect for each fastener that is completely in.
    std::string insertObjectSuccessFx = "minigames/repair/Gleam";

    SoundList customSounds;

    /// Replaces the display of progress that suits the kind of work.
    std::optional<UiType> overrideUiType;
    std::shared_ptr<Engine::Sprite> uiInsertObject;
    float tutorialWaitTime = 4;
    /// Where tutorial hints point to in the world; empty = usually to the current point.
    std::optional<Base::Vector3> customTutorialPosition;

    /// Returns the operations in which the player does something, in order.
    std::vector<OperationID> Work() const;
    UiType Progress() const;

    void Describe(Base::Fields& f) override;
};

class MinigameConfig final : public QuonMinigames::MinigameConfig {
public:
    std::shared_ptr<ContentLibrary> contentLibrary;
    MinigameDynamicsSettings dynamicsSettings;

    /// Returns null: no pictures are needed, as the room shows the repaired object itself.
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
