#include "match3/rules/composition/RulesSettings.h"

#include "base/Fields.h"
#include "puzzle/diagnostics/Debug.h"

#include <algorithm>

namespace Puzzle::Match3 {

Fixed ToFixed(float setting) { return {Base::Truncate(setting * 1000), 1000}; }

void BombSettings::Validate(const std::string& prefix, int maxDamageOffset, int maxShakeOffset) {
    const int damageTime = DamageTimePerCellMs * maxDamageOffset, shakeTime = ShakeTimePerCellMs * maxShakeOffset;
    Debug::Log([&] {
        const auto sentence = [](const char* what, int cells, int time) {
            return what + (" per " + std::to_string(cells)) + " cells in " + std::to_string(time) + " ms";
        };
        return prefix + ": " + sentence("Damage", maxDamageOffset, damageTime) +
               sentence("Shake", maxShakeOffset, shakeTime);
    });
    constexpr int reserve = 10;
    DestroyTimeoutMs = std::max({DestroyTimeoutMs, damageTime + ReleaseDelayMs + DamageDelayMs + reserve,
                                 shakeTime + ReleaseDelayMs + ShakeDelayMs + reserve});
}

void RulesSettings::Loaded() {
    Bomb.Validate("ColorlessBomb", 3, 4);
    X2Bomb.Validate("DoubleColorlessBomb", 5, 6);
}

void FireHydrantCellObjectModel::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(DoubleExplodeDelayMs, DoubleExplodeIntervalMs, DoubleShakeDelayMs, DoubleShakeIntervalMs, DoubleAfterMs,
             ExplosionRadius);
}

void BeeProjectileCellObjectModel::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(LinearSpeed, StartAngle, Delay, DelayBetweenBeeSpawn, MinYOffset, MaxYOffset);
}

void BeeHiveCellObjectModel::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(DeathSeconds, SpawnBeeSeconds);
}

void BombSettings::Describe(Base::Fields& f) {
    f("DestroyTimeoutMs", DestroyTimeoutMs)("DamageDelayMs", DamageDelayMs)("ShakeDelayMs", ShakeDelayMs);
    f("DamageTimePerCellMs", DamageTimePerCellMs)("ShakeTimePerCellMs", ShakeTimePerCellMs);
    f("ReleaseDelayMs", ReleaseDelayMs);
}

void RocketSettings::Describe(Base::Fields& f) {
    f("ReleaseTimeout", ReleaseTimeout)("LifetimeTimeout", LifetimeTimeout)("DamageDelay", DamageDelay);
    f("OffsetDelay", OffsetDelay)("ShakeDelay", ShakeDelay)("DamageSpeed", DamageSpeed)("OffsetSpeed", OffsetSpeed);
    f("ShakeSpeed", ShakeSpeed)("CanBeRotated", CanBeRotated)("StartPositionOffset", StartPositionOffset);
    f("SpeedCurve", SpeedCurve);
}

void HelicopterPath2Settings::Describe(Base::Fields& f) {
    f("flyTrajectoryLoopScale", flyTrajectoryLoopScale)("disableChangeTargetDistance", disableChangeTargetDistance);
    f("flySpeedMin", flySpeedMin)("flySpeedMax", flySpeedMax)("flyAcceleration", flyAcceleration);
    f("flyFinishMinLength", flyFinishMinLength)("minStartAngle", minStartAngle)("maxStartAngle", maxStartAngle);
    f("startShapeAngle", startShapeAngle)("finishShapeAngle", finishShapeAngle);
    f("startVectorLengthMulti", startVectorLengthMulti)("startCurveMulti", startCurveMulti);
    f("finishCurveMulti", finishCurveMulti)("midCurveMulti", midCurveMulti);
    f("minStartVectorMagnitude", minStartVectorMagnitude)("maxStartVectorMagnitude", maxStartVectorMagnitude);
    f("directionChangeVectorMagnitude", directionChangeVectorMagnitude);
}

void SeekerSettings::Describe(Base::Fields& f) {
    f("SpawnDelay", SpawnDelay)("SpawnCargoDelay", SpawnCargoDelay)("SpawnExtraDelay", SpawnExtraDelay);
    f("ShakeDelay", ShakeDelay)("ShakeCargoDelay", ShakeCargoDelay)("ShakeExtraDelay", ShakeExtraDelay);
    f("ExplodeDelay", ExplodeDelay)("ExplodeCargoDelay", ExplodeCargoDelay)("ExplodeExtraDelay", ExplodeExtraDelay);
    f("ReleaseDelay", ReleaseDelay)("ReleaseCargoDelay", ReleaseCargoDelay)("ReleaseExtraDelay", ReleaseExtraDelay);
    f("FlyStartSpeed", FlyStartSpeed)("FlyOffset", FlyOffset)("FlyAngleStart", FlyAngleStart);
    f("FlyAngleEnd", FlyAngleEnd)("FlyAngular", FlyAngular)("FlyLinear", FlyLinear);
    f("FlyDistanceRatioCurve", FlyDistanceRatioCurve)("FlyAnimationOverhead", FlyAnimationOverhead);
    f("FlyAnimationOverheadMerged", FlyAnimationOverheadMerged)("helicopterPath2Settings", helicopterPath2Settings);
}

void CandyMachineSettings::Describe(Base::Fields& f) {
    f("CandyMachineDeathDuration", CandyMachineDeathDuration)("CandySpawnOffsetX", CandySpawnOffsetX);
    f("CandySpawnOffsetY", CandySpawnOffsetY)("FlyOffset", FlyOffset)("FlyAngleStart", FlyAngleStart);
    f("FlyAngleEnd", FlyAngleEnd)("FlyAngular", FlyAngular)("FlyLinear", FlyLinear);
}

void LightningSettings::Describe(Base::Fields& f) {
    f("Before", Before)("Interval", Interval)("After", After)("ReplaceBefore", ReplaceBefore);
}

void FireHydrantCellObjectModel::Describe(Base::Fields& f) {
    f("DoubleExplodeDelayMs", DoubleExplodeDelayMs)("DoubleExplodeIntervalMs", DoubleExplodeIntervalMs);
    f("DoubleShakeDelayMs", DoubleShakeDelayMs)("DoubleShakeIntervalMs", DoubleShakeIntervalMs);
    f("DoubleAfterMs", DoubleAfterMs)("ExplosionRadius", ExplosionRadius);
}

void BeeProjectileCellObjectModel::Describe(Base::Fields& f) {
    f("LinearSpeed", LinearSpeed)("StartAngle", StartAngle)("Delay", Delay);
    f("DelayBetweenBeeSpawn", DelayBetweenBeeSpawn)("MinYOffset", MinYOffset)("MaxYOffset", MaxYOffset);
}

void BeeHiveCellObjectModel::Describe(Base::Fields& f) {
    f("DeathSeconds", DeathSeconds)("SpawnBeeSeconds", SpawnBeeSeconds);
}

void LevelFinishSequenceSettings::Describe(Base::Fields& f) {
    f("RocketReward", RocketReward)("BombReward", BombReward)("SeekerReward", SeekerReward);
    f("LightningReward", LightningReward)("RocketGenerationWeight", RocketGenerationWeight);
    f("BombGenerationWeight", BombGenerationWeight)("SeekerGenerationWeight", SeekerGenerationWeight);
    f("LightningGenerationWeight", LightningGenerationWeight)("RandomN", RandomN)("BaseScaler", BaseScaler);
    f("Colors", Colors)("DelayBeforeReplaceBooster", DelayBeforeReplaceBooster);
    f("DeltaBeetweenBoosterSpawn", DeltaBeetweenBoosterSpawn)("BoosterActivateDelay", BoosterActivateDelay);
    f("SpawnInterval", SpawnInterval);
}

void WinStreakSettings::Describe(Base::Fields& f) {
    f("DelayBeforeReplaceBooster", DelayBeforeReplaceBooster)("BoosterStartSpawnDelay", BoosterStartSpawnDelay);
    f("SpawnInterval", SpawnInterval);
}

void RulesSettings::Describe(Base::Fields& f) {
    f("SwapTime", SwapTime)("FalseSwapTime", FalseSwapTime)("SwapBorderCorrectionEnabled", SwapBorderCorrectionEnabled);
    f("SwapBorderCorrectionThreshold", SwapBorderCorrectionThreshold)("MergeTime", MergeTime);
    f("GravitySpeedMax", GravitySpeedMax)("GravitySpeedAccel", GravitySpeedAccel);
    f("GravityStickDelta", GravityStickDelta)("MatchUserInputCooldown", MatchUserInputCooldown);
    f("MatchBonusCreateDelay", MatchBonusCreateDelay);
    f("MovesToEnableHelpForUsingBoosters", MovesToEnableHelpForUsingBoosters)("Bomb", Bomb)("Rocket", Rocket);
    f("Seeker", Seeker)("SeekerWithCargo", SeekerWithCargo)("Lightning", Lightning)("Fireball", Fireball);
    f("X2BombTimings", X2BombTimings)("X2RocketTimings", X2RocketTimings)("BombRocketTimings", BombRocketTimings);
    f("X2Bomb", X2Bomb)("X2Lightning", X2Lightning)("X2BombLaunchDelayMs", X2BombLaunchDelayMs);
    f("X2RocketLaunchDelayMs", X2RocketLaunchDelayMs)("BombRocketLaunchDelay1Ms", BombRocketLaunchDelay1Ms);
    f("BombRocketLaunchDelay2Ms", BombRocketLaunchDelay2Ms)("BombRocketLaunchDelay3Ms", BombRocketLaunchDelay3Ms);
    f("BombRocketLaunchDelay4Ms", BombRocketLaunchDelay4Ms)("Candy", Candy)("ChipDeathDuration", ChipDeathDuration);
    f("CandyDeathDuration", CandyDeathDuration)("SandcastleSpawnDelay", SandcastleSpawnDelay);
    f("SandcastleSpawnCenterDelay", SandcastleSpawnCenterDelay)("SandcastleStartSpawnDelay", SandcastleStartSpawnDelay);
    f("TeslaCoilDelayBeforeStartDistribution", TeslaCoilDelayBeforeStartDistribution);
    f("TeslaCoilDelayBeforeStartRepainting", TeslaCoilDelayBeforeStartRepainting);
    f("TeslaCoilLineBuildTime", TeslaCoilLineBuildTime)("TeslaCoilIntervalBetweenLines", TeslaCoilIntervalBetweenLines);
    f("TeslaCoilReleaseTime", TeslaCoilReleaseTime)("FlowerPotSpawnDelay", FlowerPotSpawnDelay);
    f("FlowerPotSpawnCenterDelay", FlowerPotSpawnCenterDelay)("FlowerPotStartSpawnDelay", FlowerPotStartSpawnDelay);
    f("BasketWithIvySpawnDelay", BasketWithIvySpawnDelay);
    f("BasketWithIvySpawnCenterDelay", BasketWithIvySpawnCenterDelay);
    f("BasketWithIvyStartSpawnDelay", BasketWithIvyStartSpawnDelay)("ShredderDeathDuration", ShredderDeathDuration);
    f("ShredderDamageDuration", ShredderDamageDuration)("TreasureMapDeathDuration", TreasureMapDeathDuration);
    f("SlotMachineDeathDuration", SlotMachineDeathDuration)("SlotMachineOpenDelay", SlotMachineOpenDelay);
    f("SlotMachineResetImmuneDelay", SlotMachineResetImmuneDelay)("CannonChipsFlyTime", CannonChipsFlyTime);
    f("CannonChipsSpawnDelay", CannonChipsSpawnDelay)("CannonChipsShootDelay", CannonChipsShootDelay);
    f("BasketballFieldDeathDuration", BasketballFieldDeathDuration)("LampKitDeathDuration", LampKitDeathDuration);
    f("LampObjectiveSpawnTime", LampObjectiveSpawnTime)("BombStoneKitDeathDuration", BombStoneKitDeathDuration);
    f("DelayDestroyStoneBombMs", DelayDestroyStoneBombMs)("JumpingFrogReleaseMs", JumpingFrogReleaseMs);
    f("JumpingFrogSwapDurationMs", JumpingFrogSwapDurationMs)("BoxWithGemDeathDuration", BoxWithGemDeathDuration);
    f("CoinMakerDeathDuration", CoinMakerDeathDuration)("CoinMakerDamageDuration", CoinMakerDamageDuration);
    f("ClockWithBirdDeathDuration", ClockWithBirdDeathDuration);
    f("ClockWithBirdGradeSwitchDelay", ClockWithBirdGradeSwitchDelay)("SculptureDeathDuration", SculptureDeathDuration);
    f("IceDieTimeoutMs", IceDieTimeoutMs)("DamageCollectorSpawnDelay", DamageCollectorSpawnDelay);
    f("DamageCollectorObjectiveSpawnTime", DamageCollectorObjectiveSpawnTime);
    f("DamageCollectorDesyncTimoutRange", DamageCollectorDesyncTimoutRange)("CookieJarSpawnDelay", CookieJarSpawnDelay);
    f("CookieJarObjectiveSpawnTime", CookieJarObjectiveSpawnTime);
    f("CookieJarDesyncTimoutRange", CookieJarDesyncTimoutRange)("GrassDieDelay", GrassDieDelay);
    f("DynamiteBoxReleaseDelay", DynamiteBoxReleaseDelay)("DynamiteBoxExplodeDelay", DynamiteBoxExplodeDelay);
    f("DynamiteBoxExplodeInterval", DynamiteBoxExplodeInterval);
    f("DrillSettings", DrillSettings, {.was = "DreelSettings"})("DrillSetupDelay", DrillSetupDelay);
    f("DrillDelayPerCell", DrillDelayPerCell)("ColorBarReleaseDelay", ColorBarReleaseDelay);
    f("ConveyorMoveTime", ConveyorMoveTime)("ConveyorReleaseTime", ConveyorReleaseTime);
    f("IronChainDelayDragMs", IronChainDelayDragMs)("GrowingIceDeadDuration", GrowingIceDeadDuration);
    f("GrowingIceFrozenObjectDeadDuration", GrowingIceFrozenObjectDeadDuration)("DelayStartGlowMs", DelayStartGlowMs);
    f("BankReleaseMs", BankReleaseMs)("BankBetweenCoinMs", BankBetweenCoinMs);
    f("BankAfterCoinSpawnMs", BankAfterCoinSpawnMs)("BankCoinGroupCount", BankCoinGroupCount);
    f("_fireHydrantCellObjectModel", FireHydrant)("_birdArtifactCellObjectModel", BirdArtifact);
    f("_birdArtifactProjectileCellObjectModel", BirdArtifactProjectile)("_beeProjectileSeeker", BeeProjectileSeeker);
    f("SandcastleOffsetPatternWithChunks", SandcastleOffsetPatternWithChunks);
    f("FlowerPotOffsetPatternWithChunks", FlowerPotOffsetPatternWithChunks);
    f("BasketWithIvyOffsetPatternWithChunks", BasketWithIvyOffsetPatternWithChunks);
    f("FireworkDeathDuration", FireworkDeathDuration);
    f("FireworkProjectileDeathDuration", FireworkProjectileDeathDuration);
    f("FireworkProjectileSpawnDuration", FireworkProjectileSpawnDuration);
    f("FireworkProjectileMinFlyDuration", FireworkProjectileMinFlyDuration);
    f("FireworkProjectileMaxFlyDuration", FireworkProjectileMaxFlyDuration);
    f("FireworkProjectileSpeed", FireworkProjectileSpeed)("FireworkProjectileDelay", FireworkProjectileDelay);
    f("startVectorDy", startVectorDy)("startVectorK", startVectorK)("kDirection", kDirection)("kNormal", kNormal);
    f("maxKDistance", maxKDistance)("kDistance", kDistance)("BoostPointAngle", BoostPointAngle);
    f("BoostPointMaxDistance", BoostPointMaxDistance)("BoostFactor", BoostFactor);
    f("levelFinishSequenceSettings", levelFinishSequenceSettings);
    f("WinStreakSettingsSettings", WinStreakSettingsSettings)("PreGameAnimationDuration", PreGameAnimationDuration);
    f("GrowingDuration", GrowingDuration)("TutorialFadeOutDelay", TutorialFadeOutDelay);
    f("TutorialNextStepDelay", TutorialNextStepDelay)("TutorialSkipDelay", TutorialSkipDelay);
    f("ReshuffleBefore", ReshuffleBefore)("CellObjectSpawnDuration", CellObjectSpawnDuration);
    f("IssuanceDelaySpawn", IssuanceDelaySpawn)("CollectIntervalMin", CollectIntervalMin);
    f("CollectIntervalMax", CollectIntervalMax)("CollectIntervalDenominator", CollectIntervalDenominator);
    f("StackCollectDelay", StackCollectDelay)("HammerDamageDelay", HammerDamageDelay);
    f("HammerActivationTime", HammerActivationTime)("JackhammerDamageDelay", JackhammerDamageDelay);
    f("JackhammerActivationTime", JackhammerActivationTime)("GloveSwapTime", GloveSwapTime);
    f("GloveSwapDelay", GloveSwapDelay)("JesterCapActivationTime", JesterCapActivationTime);
    f("JesterCapAnimationTime", JesterCapAnimationTime)("JesterCapChipsForAutoMatch", JesterCapChipsForAutoMatch);
    f("JesterCapAutoMatchesMax", JesterCapAutoMatchesMax)("JesterCapChipsForHint", JesterCapChipsForHint);
    f("JesterCapHintsMax", JesterCapHintsMax)("VerticalBoosterSettings", VerticalBoosterSettings);
    f("HorizontalBoosterSettings", HorizontalBoosterSettings)("GlassBreakIsEnabled", GlassBreakIsEnabled);
    f("GlassBreakShowOnWeakDevices", GlassBreakShowOnWeakDevices);
    f("ScreenLightningShowOnWeakDevices", ScreenLightningShowOnWeakDevices)("GlowCellsIsEnabled", GlowCellsIsEnabled);
    f("GlowCellsMaxOverlappingEffects", GlowCellsMaxOverlappingEffects);
    f("GlowCellsOverlappingDelayMs", GlowCellsOverlappingDelayMs);
}

} // namespace Puzzle::Match3
