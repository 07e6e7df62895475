/*
 * Turns the tunable values of the game into named fields, repairs them after reading and converts
 * them to fixed-point numbers. The Describe() methods hand each member to Base::Fields under a
 * name, and RulesSettings::Describe() is the root that takes in the other records as members.
 * Loaded() belongs after the reading: it replaces null records by default ones and lengthens bomb
 * timeouts that are too short for their effects. Three of the records also have a Serialize()
 * method, which passes values by position and without names.
 */
#include "match3/rules/composition/RulesSettings.h"

#include "base/Fields.h"
#include "puzzle/diagnostics/Debug.h"

#include <algorithm>

namespace Puzzle::Match3 {

// Keeps three decimals and cuts off the rest: 0.75 becomes 750/1000, while 0.0625 gives 62.5 and
// so 62/1000.
Fixed ToFixed(float setting) { return {Base::Truncate(setting * 1000), 1000}; }

// Raises DestroyTimeoutMs until damage and shaking have reached their farthest cells. It can't
// lower the timeout, and a second call with the same offsets changes nothing. The offsets are the
// greatest distances in cells, and `prefix` is used for the log alone.
void BombSettings::Validate(const std::string& prefix, int maxDamageOffset, int maxShakeOffset) {
    const int damageTime = DamageTimePerCellMs * maxDamageOffset, shakeTime = ShakeTimePerCellMs * maxShakeOffset;
    // The text is put together inside the lambda, so it costs nothing unless Debug::Log calls it.
    Debug::Log([&] {
        const auto sentence = [](const char* effect, int cells, int time) {
            // The inner parentheses are needed: `effect` and " per " are both plain C strings,
            // which can't be added to each other. Joining " per " with the std::string first makes
            // the whole expression a std::string.
            return effect + (" per " + std::to_string(cells)) + " cells in " + std::to_string(time) + " ms";
        };
        return prefix + ": " + sentence("Damage", maxDamageOffset, damageTime) +
               sentence("Shake", maxShakeOffset, shakeTime);
    });
    // Margin in milliseconds, so that the timeout ends after the last effect and not at the same
    // moment.
    constexpr int reserve = 10;
    // For example, with 3 cells at 50 ms, a release delay of 100 and a damage delay of 20, damage
    // needs 150 + 100 + 20 + 10 = 280 ms. With 4 cells at 30 ms and a shake delay of 40, shaking
    // needs 120 + 100 + 40 + 10 = 270 ms. A timeout of 200 then becomes 280, and one of 500 stays.
    DestroyTimeoutMs = std::max({DestroyTimeoutMs, damageTime + ReleaseDelayMs + DamageDelayMs + reserve,
                                 shakeTime + ReleaseDelayMs + ShakeDelayMs + reserve});
}

// Has to run once the fields are filled, because it judges the values that were read. Afterwards
// the four records completed here can be dereferenced without a null check.
void RulesSettings::Loaded() {
    // A template lambda, since the records have different types; each null pointer gets a default
    // object of its own type. Records that were read stay untouched.
    const auto complete = []<class Record>(std::shared_ptr<Record>& record) {
        if (!record) record = std::make_shared<Record>(); // the file can contain "null"
    };
    complete(Seeker.helicopterPath2Settings);
    complete(FireHydrant);
    complete(BirdArtifactProjectile);
    complete(BirdArtifact);
    // Both bombs are BombSettings, but the double one reaches farther. At 50 ms per cell its
    // damage takes 5 * 50 = 250 ms instead of 3 * 50 = 150 ms, so it needs its own check.
    Bomb.Validate("ColorlessBomb", 3, 4);
    X2Bomb.Validate("DoubleColorlessBomb", 5, 6);
}

// The values go out without names, so their order is the format. Moving, adding or removing one
// changes how existing data is read. The names in Describe() have no part in this.
void FireHydrantCellObjectModel::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(DoubleExplodeDelayMs, DoubleExplodeIntervalMs, DoubleShakeDelayMs, DoubleShakeIntervalMs, DoubleAfterMs,
             ExplosionRadius);
}

// Position matters here as well: the two offsets at the end, for instance, could be swapped
// without any error from this code.
void BeeProjectileCellObjectModel::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(LinearSpeed, StartAngle, Delay, DelayBetweenBeeSpawn, MinYOffset, MaxYOffset);
}

void BeeHiveCellObjectModel::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(DeathSeconds, SpawnBeeSeconds);
}

// DestroyTimeoutMs is described as an ordinary field, but Validate() may raise it after reading.
// The value in memory can therefore be greater than the one in the file.
void BombSettings::Describe(Base::Fields& f) {
    FIELDS(f, DestroyTimeoutMs, DamageDelayMs, ShakeDelayMs, DamageTimePerCellMs, ShakeTimePerCellMs, ReleaseDelayMs);
}

void RocketSettings::Describe(Base::Fields& f) {
    FIELDS(f, ReleaseTimeout, LifetimeTimeout, DamageDelay, OffsetDelay, ShakeDelay, DamageSpeed, OffsetSpeed,
           ShakeSpeed, CanBeRotated, StartPositionOffset, SpeedCurve);
}

void HelicopterPath2Settings::Describe(Base::Fields& f) {
    FIELDS(f, flyTrajectoryLoopScale, disableChangeTargetDistance, flySpeedMin, flySpeedMax, flyAcceleration,
           flyFinishMinLength, minStartAngle, maxStartAngle, startShapeAngle, finishShapeAngle, startVectorLengthMulti,
           startCurveMulti, finishCurveMulti, midCurveMulti, minStartVectorMagnitude, maxStartVectorMagnitude,
           directionChangeVectorMagnitude);
}

// Spawning, shaking, exploding and releasing each have three delays: a plain one, one for cargo
// and an extra one. The last member is a pointer to a record of its own, which
// RulesSettings::Loaded() fills for `Seeker` if it is null.
void SeekerSettings::Describe(Base::Fields& f) {
    FIELDS(f, SpawnDelay, SpawnCargoDelay, SpawnExtraDelay, ShakeDelay, ShakeCargoDelay, ShakeExtraDelay, ExplodeDelay,
           ExplodeCargoDelay, ExplodeExtraDelay, ReleaseDelay, ReleaseCargoDelay, ReleaseExtraDelay, FlyStartSpeed,
           FlyOffset, FlyAngleStart, FlyAngleEnd, FlyAngular, FlyLinear, FlyDistanceRatioCurve, FlyAnimationOverhead,
           FlyAnimationOverheadMerged, helicopterPath2Settings);
}

// The flight members have the same names as some in SeekerSettings, but they are separate values;
// a change in one record doesn't reach the other.
void CandyMachineSettings::Describe(Base::Fields& f) {
    FIELDS(f, CandyMachineDeathDuration, CandySpawnOffsetX, CandySpawnOffsetY, FlyOffset, FlyAngleStart, FlyAngleEnd,
           FlyAngular, FlyLinear);
}

void LightningSettings::Describe(Base::Fields& f) { FIELDS(f, Before, Interval, After, ReplaceBefore); }

// Each field has a name with an underscore and, in `was`, an earlier one that equals the member's
// name. When a member is renamed, both strings have to stay as they are, or data under these names
// no longer matches.
void FireHydrantCellObjectModel::Describe(Base::Fields& f) {
    f("_doubleExplodeDelayMs", DoubleExplodeDelayMs, {.was = "DoubleExplodeDelayMs"});
    f("_doubleExplodeIntervalMs", DoubleExplodeIntervalMs, {.was = "DoubleExplodeIntervalMs"});
    f("_doubleShakeDelayMs", DoubleShakeDelayMs, {.was = "DoubleShakeDelayMs"});
    f("_doubleShakeIntervalMs", DoubleShakeIntervalMs, {.was = "DoubleShakeIntervalMs"});
    f("_doubleAfterMs", DoubleAfterMs, {.was = "DoubleAfterMs"});
    f("_explosionRadius", ExplosionRadius, {.was = "ExplosionRadius"});
}

void BeeProjectileCellObjectModel::Describe(Base::Fields& f) {
    // The field name can't be derived from the member here: it is "_speed", not "_linearSpeed".
    f("_speed", LinearSpeed, {.was = "LinearSpeed"});
    f("_startAngle", StartAngle, {.was = "StartAngle"});
    f("_delay", Delay, {.was = "Delay"});
    f("_delayBetweenBeeSpawn", DelayBetweenBeeSpawn, {.was = "DelayBetweenBeeSpawn"});
    // The small "o" in "_minYoffset" and "_maxYoffset" is part of the names, unlike in the members
    // and the earlier names.
    f("_minYoffset", MinYOffset, {.was = "MinYOffset"});
    f("_maxYoffset", MaxYOffset, {.was = "MaxYOffset"});
}

// Both field names differ from their members in more than the underscore, so the strings are the
// only link between them.
void BeeHiveCellObjectModel::Describe(Base::Fields& f) {
    f("_deathDuration", DeathSeconds, {.was = "DeathSeconds"});
    f("_spawnBeeDelay", SpawnBeeSeconds, {.was = "SpawnBeeSeconds"});
}

// Rewards and generation weights come in two groups of four with the same order: rocket, bomb,
// seeker, lightning. A further booster needs an entry in both groups.
void LevelFinishSequenceSettings::Describe(Base::Fields& f) {
    f("_rocketReward", RocketReward, {.was = "RocketReward"});
    f("_bombReward", BombReward, {.was = "BombReward"});
    f("_seekerReward", SeekerReward, {.was = "SeekerReward"});
    f("_lightningReward", LightningReward, {.was = "LightningReward"});
    f("_rocketGenerationWeight", RocketGenerationWeight, {.was = "RocketGenerationWeight"});
    f("_bombGenerationWeight", BombGenerationWeight, {.was = "BombGenerationWeight"});
    f("_seekerGenerationWeight", SeekerGenerationWeight, {.was = "SeekerGenerationWeight"});
    f("_lightningGenerationWeight", LightningGenerationWeight, {.was = "LightningGenerationWeight"});
    f("_randomN", RandomN, {.was = "RandomN"});
    f("_baseScaler", BaseScaler, {.was = "BaseScaler"});
    f("_colors", Colors, {.was = "Colors"});
    f("_delayBeforeReplaceBooster", DelayBeforeReplaceBooster, {.was = "DelayBeforeReplaceBooster"});
    // The spelling "Beetween" is part of both names and has to be kept in the strings, even if the
    // member is renamed.
    f("_deltaBeetweenBoosterSpawn", DeltaBeetweenBoosterSpawn, {.was = "DeltaBeetweenBoosterSpawn"});
    f("_boosterActivateDelay", BoosterActivateDelay, {.was = "BoosterActivateDelay"});
    f("_spawnInterval", SpawnInterval, {.was = "SpawnInterval"});
    // Has no earlier name, unlike the other fields of this record.
    f("_flightMsPerRow", FlightMsPerRow);
}

// Two of the members are named as in LevelFinishSequenceSettings, but belong to this record alone.
void WinStreakSettings::Describe(Base::Fields& f) {
    f("_delayBeforeReplaceBooster", DelayBeforeReplaceBooster, {.was = "DelayBeforeReplaceBooster"});
    f("_boosterStartSpawnDelay", BoosterStartSpawnDelay, {.was = "BoosterStartSpawnDelay"});
    f("_spawnInterval", SpawnInterval, {.was = "SpawnInterval"});
}

// A new setting has to be listed here as well as declared, or Base::Fields won't learn of it from
// this method. Members such as Bomb, Rocket and Seeker are whole records with a Describe() of
// their own.
void RulesSettings::Describe(Base::Fields& f) {
    FIELDS(f, RareElements, SwapTime, FalseSwapTime, SwapBorderCorrectionEnabled, SwapBorderCorrectionThreshold,
           MergeTime, GravitySpeedMax, GravitySpeedAccel, GravityStickDelta, MatchUserInputCooldown,
           MatchBonusCreateDelay, MovesToEnableHelpForUsingBoosters, Bomb, Rocket, Seeker, SeekerWithCargo, Lightning,
           Fireball, X2BombTimings, X2RocketTimings, BombRocketTimings, X2Bomb, X2Lightning, X2BombLaunchDelayMs,
           X2RocketLaunchDelayMs, BombRocketLaunchDelay1Ms, BombRocketLaunchDelay2Ms, BombRocketLaunchDelay3Ms,
           BombRocketLaunchDelay4Ms, Candy, ChipDeathDuration, CandyDeathDuration, SandcastleSpawnDelay,
           SandcastleSpawnCenterDelay, SandcastleStartSpawnDelay, TeslaCoilDelayBeforeStartDistribution,
           TeslaCoilDelayBeforeStartRepainting, TeslaCoilLineBuildTime, TeslaCoilIntervalBetweenLines,
           TeslaCoilReleaseTime, FlowerPotSpawnDelay, FlowerPotSpawnCenterDelay, FlowerPotStartSpawnDelay,
           BasketWithIvySpawnDelay, BasketWithIvySpawnCenterDelay, BasketWithIvyStartSpawnDelay, ShredderDeathDuration,
           ShredderDamageDuration, TreasureMapDeathDuration, SlotMachineDeathDuration, SlotMachineOpenDelay,
           SlotMachineResetImmuneDelay, SlotMachineSpinDuration, CannonChipsFlyTime, CannonChipsSpawnDelay,
           CannonChipsShootDelay, BasketballFieldDeathDuration, LampKitDeathDuration, LampObjectiveSpawnTime,
           BombStoneKitDeathDuration, DelayDestroyStoneBombMs, JumpingFrogReleaseMs, JumpingFrogSwapDurationMs,
           BoxWithGemDeathDuration, CoinMakerDeathDuration, CoinMakerDamageDuration, ClockWithBirdDeathDuration,
           ClockWithBirdGradeSwitchDelay, SculptureDeathDuration, IceDieTimeoutMs, DamageCollectorSpawnDelay,
           DamageCollectorObjectiveSpawnTime, DamageCollectorDesyncTimoutRange, CookieJarSpawnDelay,
           CookieJarObjectiveSpawnTime, CookieJarDesyncTimoutRange, GrassDieDelay, DynamiteBoxReleaseDelay,
           DynamiteBoxExplodeDelay, DynamiteBoxExplodeInterval);
    // Written out because FIELDS takes members alone, while this field also has the earlier name
    // "DreelSettings".
    f("DrillSettings", DrillSettings, {.was = "DreelSettings"});
    FIELDS(f, DrillSetupDelay, DrillDelayPerCell, ColorBarReleaseDelay, ConveyorMoveTime, ConveyorReleaseTime,
           IronChainDelayDragMs, GrowingIceDeadDuration, GrowingIceFrozenObjectDeadDuration, DelayStartGlowMs,
           BankReleaseMs, BankBetweenCoinMs, BankAfterCoinSpawnMs, BankCoinGroupCount);
    // These names differ from the members, so they are written out too. The first three are
    // pointers that Loaded() completes when they are null.
    f("_fireHydrantCellObjectModel", FireHydrant);
    f("_birdArtifactCellObjectModel", BirdArtifact);
    f("_birdArtifactProjectileCellObjectModel", BirdArtifactProjectile);
    f("_beeProjectileSeeker", BeeProjectileSeeker);
    FIELDS(f, SandcastleOffsetPatternWithChunks, FlowerPotOffsetPatternWithChunks, BasketWithIvyOffsetPatternWithChunks,
           FireworkDeathDuration, FireworkProjectileDeathDuration, FireworkProjectileSpawnDuration,
           FireworkProjectileMinFlyDuration, FireworkProjectileMaxFlyDuration, FireworkProjectileSpeed,
           FireworkProjectileDelay, startVectorDy, startVectorK, kDirection, kNormal, maxKDistance, kDistance,
           BoostPointAngle, BoostPointMaxDistance, BoostFactor, levelFinishSequenceSettings, WinStreakSettingsSettings,
           PreGameAnimationDuration, GrowingDuration, TutorialFadeOutDelay, TutorialNextStepDelay, TutorialSkipDelay,
           ReshuffleBefore, ReshuffleAnimationDelay, CellObjectSpawnDuration, IssuanceDelaySpawn, CollectIntervalMin,
           CollectIntervalMax, CollectIntervalDenominator, StackCollectDelay, HammerDamageDelay, HammerActivationTime,
           JackhammerDamageDelay, JackhammerActivationTime, GloveSwapTime, GloveSwapDelay, JesterCapActivationTime,
           JesterCapAnimationTime, JesterCapChipsForAutoMatch, JesterCapAutoMatchesMax, JesterCapChipsForHint,
           JesterCapHintsMax, VerticalBoosterSettings, HorizontalBoosterSettings, GlassBreakIsEnabled,
           GlassBreakShowOnWeakDevices, ScreenLightningShowOnWeakDevices, GlowCellsIsEnabled,
           GlowCellsMaxOverlappingEffects, GlowCellsOverlappingDelayMs);
}

} // namespace Puzzle::Match3
