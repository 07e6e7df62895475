#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "base/Find.h"
#include "match3/rules/elements/Color.h"
#include "match3/rules/elements/Fusion.h"
#include "puzzle/values/Fixed.h"
#include "puzzle/values/Time.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Base {
class Fields;
}

// Settings of the rules. Designers set them in a file; the defaults here make playable levels without it. Running
// games follow changes of most times and speeds. Most counts, the patterns, GrowingDuration, the delay and speed of
// firework projectiles, and the settings of win streaks and of the level's end are only read when rules are created.
// Unless a comment says otherwise, times are in milliseconds, lengths in cells, speeds in cells per second, angles in
// degrees.
namespace Puzzle::Match3 {

/// Converts a setting; decimals after the third are cut off.
Fixed ToFixed(float setting);

struct BombSettings {
    int DestroyTimeoutMs = 500, DamageDelayMs = 150, ShakeDelayMs = 150, DamageTimePerCellMs = 20,
        ShakeTimePerCellMs = 20;
    int ReleaseDelayMs = 100; // after the last wave

    void Describe(Base::Fields& f);

    /// Raises DestroyTimeoutMs, if necessary, so that the bomb exists until its waves have covered these distances.
    void Validate(const std::string& prefix, int maxDamageOffset, int maxShakeOffset);
};

struct RocketSettings {
    int ReleaseTimeout = 100, LifetimeTimeout = 2000;
    int DamageDelay = 200, OffsetDelay = 200, ShakeDelay = 200;
    float DamageSpeed = 15, OffsetSpeed = 15, ShakeSpeed = 15;
    bool CanBeRotated = false;
    float StartPositionOffset = -5; // of boosters and drills
    Base::Curve SpeedCurve;         // of the vertical booster, drills and fireballs

    void Describe(Base::Fields& f);
};

/// Flight path of a helicopter. `flyAcceleration` and `flyFinishMinLength` are arguments of TwoSpeedLerpPath. The
/// settings that follow `maxStartAngle` are not used.
struct HelicopterPath2Settings {
    float flyTrajectoryLoopScale = 1.8f, disableChangeTargetDistance = 1;
    float flySpeedMin = 4, flySpeedMax = 10, flyAcceleration = 0.25f, flyFinishMinLength = 10;
    int minStartAngle = 30, maxStartAngle = 30, startShapeAngle = 15, finishShapeAngle = 15;
    int startVectorLengthMulti = 500;                                    // in thousandths
    int startCurveMulti = 10, finishCurveMulti = 10, midCurveMulti = 10; // in hundredths
    float minStartVectorMagnitude = 1, maxStartVectorMagnitude = 1, directionChangeVectorMagnitude = 1;

    Fixed FlySpeedFirst() const { return ToFixed(flySpeedMin); }
    Fixed FlySpeedSecond() const { return ToFixed(flySpeedMax); }
    Fixed FlyAcceleration() const { return ToFixed(flyAcceleration); }
    Fixed FlyFinishMinLength() const { return static_cast<int>(flyFinishMinLength); }
    Fixed MinStartAngle() const { return minStartAngle; }
    Fixed MaxStartAngle() const { return maxStartAngle; }
    Fixed StartVectorLengthMulti() const { return {startVectorLengthMulti, 1000}; }
    Fixed StartShapeAngle() const { return startShapeAngle; }
    Fixed FinishShapeAngle() const { return finishShapeAngle; }
    Fixed StartCurveMulti() const { return {startCurveMulti, 100}; }
    Fixed MidCurveMulti() const { return {midCurveMulti, 100}; }
    Fixed FinishCurveMulti() const { return {finishCurveMulti, 100}; }
    Fixed MaxStartVectorMagnitude() const { return ToFixed(maxStartVectorMagnitude); }
    Fixed MinStartVectorMagnitude() const { return ToFixed(minStartVectorMagnitude); }
    Fixed DirectionChangeVectorMagnitude() const { return ToFixed(directionChangeVectorMagnitude); }
    Fixed FlyTrajectoryLoopScale() const { return ToFixed(flyTrajectoryLoopScale); }
    Fixed DisableChangeTargetDistance() const { return ToFixed(disableChangeTargetDistance); }

    void Describe(Base::Fields& f);
};

/// "Cargo" settings are for two fused seekers, "Extra" settings for a seeker that carries another piece.
/// HelicopterSettings explains the settings of the flight.
struct SeekerSettings {
    int SpawnDelay = 150, SpawnCargoDelay = 350, SpawnExtraDelay = 150;
    int ShakeDelay = 0, ShakeCargoDelay = 0, ShakeExtraDelay = 0;
    int ExplodeDelay = 20, ExplodeCargoDelay = 150, ExplodeExtraDelay = 150;
    int ReleaseDelay = 600, ReleaseCargoDelay = 600, ReleaseExtraDelay = 600;
    float FlyStartSpeed = 1, FlyOffset = 3;
    int FlyAngleStart = 45, FlyAngleEnd = -40, FlyAngular = 90;
    float FlyLinear = 3;
    Base::Curve FlyDistanceRatioCurve;
    int FlyAnimationOverhead = 600, FlyAnimationOverheadMerged = 600;
    std::shared_ptr<HelicopterPath2Settings> helicopterPath2Settings = std::make_shared<HelicopterPath2Settings>();

    void Describe(Base::Fields& f);
};

struct CandyMachineSettings {
    int CandyMachineDeathDuration = 333;
    int CandySpawnOffsetX = 0, CandySpawnOffsetY = 0; // in hundredths
    // Only FlyLinear is used: the duration of the flight, in seconds.
    float FlyOffset = 3;
    int FlyAngleStart = 45, FlyAngleEnd = -40, FlyAngular = 90;
    float FlyLinear = 3;

    void Describe(Base::Fields& f);
};

/// Times of a colour lightning: until the first chip is struck, between two chips, from the last one until all are hit,
/// and from the strike until a chip is replaced by a special piece.
struct LightningSettings {
    int Before = 0, Interval = 0, After = 0, ReplaceBefore = 400;

    void Describe(Base::Fields& f);
};

/// Explosion of a fire hydrant. `DoubleExplode…` and `DoubleAfter` are its times, as in ExplosionSettings; there is
/// nothing double about them. The times of the shake are not used.
class FireHydrantCellObjectModel : public OrderedSerializer::DataClass<FireHydrantCellObjectModel> {
public:
    static constexpr std::string_view Guid = "6bd4c7f2-1978-4790-8013-ce4ac9c3a35f";
    int DoubleExplodeDelayMs = 0, DoubleExplodeIntervalMs = 0, DoubleShakeDelayMs = 0, DoubleShakeIntervalMs = 0,
        DoubleAfterMs = 0, ExplosionRadius = 0;

    DeltaTime DoubleExplodeDelay() const { return DeltaTime(DoubleExplodeDelayMs); }
    DeltaTime DoubleExplodeInterval() const { return DeltaTime(DoubleExplodeIntervalMs); }
    DeltaTime DoubleShakeDelay() const { return DeltaTime(DoubleShakeDelayMs); }
    DeltaTime DoubleShakeInterval() const { return DeltaTime(DoubleShakeIntervalMs); }
    DeltaTime DoubleAfter() const { return DeltaTime(DoubleAfterMs); }

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    void Describe(Base::Fields& f);
};

/// Flight of the bees of a hive. The first one hovers for `Delay` before it flies to its target, each further one
/// longer by `DelayBetweenBeeSpawn`.
class BeeProjectileCellObjectModel : public OrderedSerializer::DataClass<BeeProjectileCellObjectModel> {
public:
    static constexpr std::string_view Guid = "9962be80-0087-4709-9f9a-9ae3607c29ba";
    float LinearSpeed = 3;
    int StartAngle = 45, Delay = 600, DelayBetweenBeeSpawn = 600;
    int MinYOffset = 1, MaxYOffset = 10; // height of the flight above its start

    Fixed Speed() const { return ToFixed(LinearSpeed); }

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    void Describe(Base::Fields& f);
};

class BeeHiveCellObjectModel : public OrderedSerializer::DataClass<BeeHiveCellObjectModel> {
public:
    static constexpr std::string_view Guid = "0dbe56d0-80fc-4490-9441-c3e076d1b5bb";
    float DeathSeconds = 1, SpawnBeeSeconds = 1;

    DeltaTime DeathDuration() const { return DeltaTime::FromSeconds(DeathSeconds); }
    DeltaTime SpawnBeeDelay() const { return DeltaTime::FromSeconds(SpawnBeeSeconds); }

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    void Describe(Base::Fields& f);
};

/// After a victory, the remaining moves become rockets and bombs, by their GenerationWeights; the other two weights are
/// not used. Each special piece that is set off earns the coins of its Reward.
struct LevelFinishSequenceSettings {
    int RocketReward = 0, BombReward = 0, SeekerReward = 0, LightningReward = 0;
    int RocketGenerationWeight = 100, BombGenerationWeight = 100, SeekerGenerationWeight = 100,
        LightningGenerationWeight = 100;
    // These two are only stored, nothing uses them.
    int RandomN = 2;
    float BaseScaler = 0.2f;
    std::vector<ColorEnum> Colors; // of chips that fall after the victory; empty = all
    // Longest flight of a remaining move to its chip, and time between two moves. The other two are not used.
    int DelayBeforeReplaceBooster = 2000, DeltaBeetweenBoosterSpawn = 100, BoosterActivateDelay = 650,
        SpawnInterval = 300;
    int FlightMsPerRow = 50; // part of that flight, for each row

    void Describe(Base::Fields& f);
};

/// Times of the special pieces of a win streak: flight of a piece to its chip, delay before the first piece (to which
/// one interval is added), and interval between two pieces.
struct WinStreakSettings {
    int DelayBeforeReplaceBooster = 400, BoosterStartSpawnDelay = 1000, SpawnInterval = 300;

    void Describe(Base::Fields& f);
};

/// Elements that the rules contain only if the settings list them.
enum class RareElement : std::uint8_t {
    BeeHive,
    BirdHouse, // replaces the mail box
};
ENUM_NAMES(RareElement, BeeHive, BirdHouse);

struct RulesSettings {
    using Offsets = std::vector<std::array<int, 2>>;

    std::vector<RareElement> RareElements;
    bool Has(RareElement element) const { return Base::Contains(RareElements, element); }

    // Swaps
    int SwapTime = 200, FalseSwapTime = 200;
    bool SwapBorderCorrectionEnabled = false;
    float SwapBorderCorrectionThreshold = 0;
    int MergeTime = 200;

    // Gravity
    int GravitySpeedMax = 20;   // distance after which a fall gets no faster, in tenths of a cell
    int GravitySpeedAccel = 50; // cells per second squared
    int GravityStickDelta = 40; // how long a piece at rest waits before it falls

    // Match
    int MatchUserInputCooldown = 150, MatchBonusCreateDelay = 200;
    int MovesToEnableHelpForUsingBoosters = 3;

    // Special pieces
    BombSettings Bomb;
    RocketSettings Rocket;
    SeekerSettings Seeker, SeekerWithCargo; // of the second, only FlyStartSpeed and FlyLinear are used
    LightningSettings Lightning;
    RocketSettings Fireball;

    // Fusions of two special pieces. Nothing falls into their cells before the explosion has reached them.
    std::shared_ptr<DefaultFusionTimings> X2BombTimings = std::make_shared<DefaultFusionTimings>("ColorlessBomb",
                                                                                                 "ColorlessBomb", 500),
                                          X2RocketTimings = std::make_shared<DefaultFusionTimings>(
                                              "ColorlessRocket", "ColorlessRocket", 620),
                                          BombRocketTimings = std::make_shared<DefaultFusionTimings>(
                                              "ColorlessBomb", "ColorlessRocket", 650);
    BombSettings X2Bomb, X2Lightning;
    int X2BombLaunchDelayMs = 300, X2RocketLaunchDelayMs = 350;
    // BombRocketCellObjectFeature explains these four.
    int BombRocketLaunchDelay1Ms = 350, BombRocketLaunchDelay2Ms = 400, BombRocketLaunchDelay3Ms = 600,
        BombRocketLaunchDelay4Ms = 650;

    // Elements
    CandyMachineSettings Candy;
    int ChipDeathDuration = 333, CandyDeathDuration = 333;
    int SandcastleSpawnDelay = 333, SandcastleSpawnCenterDelay = 333, SandcastleStartSpawnDelay = 20;
    int TeslaCoilDelayBeforeStartDistribution = 500, TeslaCoilDelayBeforeStartRepainting = 1000,
        TeslaCoilLineBuildTime = 2000, TeslaCoilIntervalBetweenLines = 20, TeslaCoilReleaseTime = 1000;
    int FlowerPotSpawnDelay = 45, FlowerPotSpawnCenterDelay = 45, FlowerPotStartSpawnDelay = 150;
    int BasketWithIvySpawnDelay = 45, BasketWithIvySpawnCenterDelay = 45, BasketWithIvyStartSpawnDelay = 150;
    int ShredderDeathDuration = 500, ShredderDamageDuration = 100;
    int TreasureMapDeathDuration = 2000;
    int SlotMachineDeathDuration = 500, SlotMachineOpenDelay = 500, SlotMachineResetImmuneDelay = 60;
    int SlotMachineSpinDuration = 800; // of the last reel
    int CannonChipsFlyTime = 500, CannonChipsSpawnDelay = 100, CannonChipsShootDelay = 300;
    int BasketballFieldDeathDuration = 300;
    int LampKitDeathDuration = 300, LampObjectiveSpawnTime = 0;
    int BombStoneKitDeathDuration = 300, DelayDestroyStoneBombMs = 50;
    int JumpingFrogReleaseMs = 300, JumpingFrogSwapDurationMs = 200;
    int BoxWithGemDeathDuration = 333;
    int CoinMakerDeathDuration = 500, CoinMakerDamageDuration = 300;
    int ClockWithBirdDeathDuration = 200, ClockWithBirdGradeSwitchDelay = 300;
    int SculptureDeathDuration = 300;
    int IceDieTimeoutMs = 200;
    int DamageCollectorSpawnDelay = 2000, DamageCollectorObjectiveSpawnTime = 600,
        DamageCollectorDesyncTimoutRange = 150;
    int CookieJarSpawnDelay = 2000, CookieJarObjectiveSpawnTime = 600, CookieJarDesyncTimoutRange = 150;
    int GrassDieDelay = 300;
    int DynamiteBoxReleaseDelay = 1000, DynamiteBoxExplodeDelay = 100, DynamiteBoxExplodeInterval = 20;
    RocketSettings DrillSettings;
    int DrillSetupDelay = 1000, DrillDelayPerCell = 200;
    int ColorBarReleaseDelay = 1000;
    int ConveyorMoveTime = 600, ConveyorReleaseTime = 600;
    int IronChainDelayDragMs = 100;
    int GrowingIceDeadDuration = 0, GrowingIceFrozenObjectDeadDuration = 0;
    int DelayStartGlowMs = 100;
    int BankReleaseMs = 500, BankBetweenCoinMs = 300, BankAfterCoinSpawnMs = 1000, BankCoinGroupCount = 30;
    std::shared_ptr<FireHydrantCellObjectModel> FireHydrant = std::make_shared<FireHydrantCellObjectModel>();
    // also used by bee hives
    std::shared_ptr<BeeProjectileCellObjectModel> BirdArtifactProjectile =
        std::make_shared<BeeProjectileCellObjectModel>();
    std::shared_ptr<BeeHiveCellObjectModel> BirdArtifact = std::make_shared<BeeHiveCellObjectModel>();
    SeekerSettings BeeProjectileSeeker{.FlyOffset = 0}; // flight of darts, not of bees

    // Cells in which an element leaves pieces behind when it dies. SpawnPattern explains the lists.
    std::vector<Offsets> SandcastleOffsetPatternWithChunks{{{0, 0}, {0, 1}, {1, 1}, {1, 0}},
                                                           {{-1, 0}, {-1, 1}, {-1, 2}},
                                                           {{0, 2}, {1, 2}, {2, 2}},
                                                           {{2, 1}, {2, 0}, {2, -1}},
                                                           {{1, -1}, {0, -1}, {-1, -1}}};
    std::vector<Offsets> FlowerPotOffsetPatternWithChunks{
        {{0, 0}}, {{-1, 0}, {-1, 1}}, {{0, 1}, {1, 1}}, {{1, 0}, {1, -1}}, {{0, -1}, {-1, -1}}};
    std::vector<Offsets> BasketWithIvyOffsetPatternWithChunks = FlowerPotOffsetPatternWithChunks;

    // Fireworks. FireworkPathSettings explains the settings from `startVectorDy` on.
    int FireworkDeathDuration = 1200, FireworkProjectileDeathDuration = 333, FireworkProjectileSpawnDuration = 200,
        FireworkProjectileMinFlyDuration = 1000, FireworkProjectileMaxFlyDuration = 3000, FireworkProjectileSpeed = 10,
        FireworkProjectileDelay = 200;
    int startVectorDy = 4, startVectorK = 295;
    float kDirection = 0, kNormal = 4, maxKDistance = 8, kDistance = 0.5f;
    float BoostPointAngle = 45, BoostPointMaxDistance = 8, BoostFactor = 1.5f;

    // The course of a level
    LevelFinishSequenceSettings levelFinishSequenceSettings;
    WinStreakSettings WinStreakSettingsSettings;
    int PreGameAnimationDuration = 2000;
    float GrowingDuration = 0.5f; // seconds
    int TutorialFadeOutDelay = 100, TutorialNextStepDelay = 1000, TutorialSkipDelay = 500;
    int ReshuffleBefore = 1000, ReshuffleAnimationDelay = 1000;
    int CellObjectSpawnDuration = 500, IssuanceDelaySpawn = 100;
    int CollectIntervalMin = 25, CollectIntervalMax = 100, CollectIntervalDenominator = 5, StackCollectDelay = 200;

    // Boosters
    int HammerDamageDelay = 333, HammerActivationTime = 334, JackhammerDamageDelay = 333,
        JackhammerActivationTime = 334;
    int GloveSwapTime = 1000, GloveSwapDelay = 333;
    int JesterCapActivationTime = 500, JesterCapAnimationTime = 500, JesterCapChipsForAutoMatch = 10,
        JesterCapAutoMatchesMax = 3, JesterCapChipsForHint = 8, JesterCapHintsMax = 4;
    RocketSettings VerticalBoosterSettings, HorizontalBoosterSettings;

    // Effects
    bool GlassBreakIsEnabled = false, GlassBreakShowOnWeakDevices = false, ScreenLightningShowOnWeakDevices = false;
    bool GlowCellsIsEnabled = false;
    int GlowCellsMaxOverlappingEffects = 1, GlowCellsOverlappingDelayMs = 300;

    void Describe(Base::Fields& f);

    /// Called after loading. Fills in missing parts, and corrects values that don't fit together.
    void Loaded();
};

} // namespace Puzzle::Match3
