/*
 * Fills the feature table with the components that work on the board as a whole. AddBoardFeatures
 * calls six helpers in turn, and each registers one group of features, copying values from the
 * settings where a feature needs them. A few limits are constants in this code instead. The
 * palette and the list from BonusPieces() are shared by several features, so a change to either
 * reaches all of its users. The bee hive is the one feature that is registered on a condition.
 */
#include "match3/rules/blockers/GrassAndFlower.h"
#include "match3/rules/blockers/GrowingIce.h"
#include "match3/rules/blockers/IronChain.h"
#include "match3/rules/blockers/Tiles.h"
#include "match3/rules/board/CellType.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/board/Layout.h"
#include "match3/rules/boosters/BoosterHelp.h"
#include "match3/rules/boosters/Hammers.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/boosters/LineBoosters.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "match3/rules/composition/BonusPieces.h"
#include "match3/rules/composition/FeatureTable.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/elements/BoardEffects.h"
#include "match3/rules/elements/GameCache.h"
#include "match3/rules/elements/GrowingAnimation.h"
#include "match3/rules/events/Announcements.h"
#include "match3/rules/events/BoardMask.h"
#include "match3/rules/events/EventNotification.h"
#include "match3/rules/events/LevelInfo.h"
#include "match3/rules/events/Vantorre.h"
#include "match3/rules/events/WinStreak.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/generators/Bank.h"
#include "match3/rules/generators/CandyMachine.h"
#include "match3/rules/generators/Fireball.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/kinds/ShootingRange.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/matching/MoveHint.h"
#include "match3/rules/matching/Reshuffle.h"
#include "match3/rules/matching/ShuffleIgnore.h"
#include "match3/rules/matching/StandardMatches.h"
#include "match3/rules/mechanisms/BeeHive.h"
#include "match3/rules/mechanisms/JumpingFrog.h"
#include "match3/rules/movement/Gravity.h"
#include "match3/rules/movement/MigratoryVoid.h"
#include "match3/rules/movement/Portal.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/movement/Topology.h"
#include "match3/rules/objectives/Collect.h"
#include "match3/rules/objectives/ColorCounter.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/pieces/Firework.h"
#include "match3/rules/playing/BoardStatus.h"
#include "match3/rules/playing/GameStartManager.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/playing/PreGame.h"
#include "match3/rules/playing/Selection.h"
#include "match3/rules/playing/TimeFlow.h"
#include "match3/rules/playing/UserInputLock.h"
#include "match3/rules/spawning/AutoBalance.h"
#include "match3/rules/spawning/CellFilling.h"
#include "match3/rules/spawning/ColorProvider.h"
#include "match3/rules/spawning/Coloring.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Issuance.h"

namespace Puzzle::Match3 {

namespace {

// Feeds both the default spawn chances and the AllowedColors of the colour counter. A colour added
// here is then spawned by default and allowed in the counter alike.
constexpr ColorEnum UsedColors[] = {ColorEnum::Red, ColorEnum::Yellow, ColorEnum::Green, ColorEnum::Blue,
                                    ColorEnum::Violet};

/// Returns a preset with the same chance for each of the UsedColors.
std::shared_ptr<EmitChancePreset> DefaultChances() {
    // Each call builds new objects, so a caller may change its preset without touching another
    // one.
    auto preset = std::make_shared<EmitChancePreset>();
    // Five colours at 100 each add up to 500, so a colour comes up 100 times in 500, or one time
    // in five.
    for (const Color color : UsedColors)
        preset->Chances.push_back(std::make_shared<EmitChanceData>(100, std::make_shared<ChipCellObjectData>(color)));
    return preset;
}

// Copies the name into a string, so the view need not outlive the call. The name is plain text to
// the compiler: a misspelt one still builds and yields the id of some other type.
EntityTypeId ElementType(std::string_view name) { return {EntityType::CellObject, std::string(name)}; }

// Features without a lambda keep their own defaults. The word "class" in the template argument has
// a catch: a mistyped name is not reported as unknown but declares a new incomplete class, and the
// error then shows up inside Add.
void AddPlay(FeatureTable& rules, const RulesSettings& s) {
    rules.Add<class ShootingRangeBoardComponentFeature>();
    rules.Add<class TargetsManagerBoardComponentFeature>();
    rules.Add<class TopologyBoardComponentFeature>();
    rules.Add<class StabilityBoardComponentFeature>();
    // SwapTime also fills the Swap time of the colour lightning, so tuning it changes both.
    rules.Add<class SelectionTypeBBoardComponentFeature>([&](auto& f) {
        f.SwapTime = Ms(s.SwapTime);
        f.FalseSwapTime = Ms(s.FalseSwapTime);
    });
    rules.Add<class UserInputLockBoardComponentFeature>();
    rules.Add<class FillCellsByDefaultBoardComponentFeature>([&](auto& f) {
        // The default chip gets a default-constructed Color, whereas the chips in DefaultChances
        // each name one.
        f.DefaultObjectData = std::make_shared<ChipCellObjectData>(Color());
        // The list is built from CellSharingElements, so an element added there is ignored here
        // too, with no change to this function.
        for (const std::string_view element : CellSharingElements) f.IgnoreEntityType.push_back(ElementType(element));
        f.AlwaysEmptyCellType = {CellType::Bank};
    });
    // The three settings go through different converters, so their raw numbers cannot be compared
    // with each other or swapped.
    rules.Add<class GravityBoardComponentFeature>([&](auto& f) {
        f.SpeedMax = Tenths(s.GravitySpeedMax);
        f.SpeedAccel = WholeNumber(s.GravitySpeedAccel);
        f.StickDelay = Ms(s.GravityStickDelta);
    });
    rules.Add<class MatchBoardComponentFeature>([&](auto& f) {
        f.BonusCreateDelay = Ms(s.MatchBonusCreateDelay);
        // The patterns come as one list from StandardMatches, so a new standard match is added
        // there and not here.
        f.AddMatches(StandardMatches());
    });
    rules.Add<class BoardShadeComponentFeature>();
    // Writes through f.Default, which must therefore already point to an object when the lambda
    // runs. Only its DefaultPreset is replaced.
    rules.Add<class GlobalEmitConfigureBoardComponentFeature>(
        [&](auto& f) { f.Default->DefaultPreset = DefaultChances(); });
    rules.Add<class GameCacheBoardComponentFeature>();
    rules.Add<class CollectBoardComponentFeature>([&](auto& f) {
        f.CollectIntervalMin = Live(s.CollectIntervalMin);
        f.CollectIntervalMax = Live(s.CollectIntervalMax);
        f.CollectIntervalDenominator = Live(s.CollectIntervalDenominator);
        f.StackCollectDelay = Live(s.StackCollectDelay);
    });
    rules.Add<class LevelInfoCheatBoardComponentFeature>();
    // A constant of the rules: RulesSettings has no value for it.
    rules.Add<class LevelObjectivesBoardComponentFeature>([&](auto& f) { f.MaxWinObjectives = 4; });
    rules.Add<class GameStateBoardComponentFeature>();
    // The settings are handed over as a whole, so a field added to them reaches the feature
    // without a change here.
    rules.Add<class LevelFinishSequenceBoardComponentFeature>(
        [&](auto& f) { f.Settings = s.levelFinishSequenceSettings; });
    rules.Add<class TimeFlowBoardComponentFeature>();
    rules.Add<class ColoringBoardComponentFeature>();
}

void AddSharedByElements(FeatureTable& rules, const RulesSettings& s) {
    rules.Add<class CandyMachineConfigurationBoardComponentFeature>();
    rules.Add<class PortalBoardComponentFeature>();
    // This setting is in seconds, while the delays below are in milliseconds: a 2 here lasts as
    // long as a 2000 there.
    rules.Add<class GrowingAnimationBoardComponentFeature>(
        [&](auto& f) { f.GrowingDuration = DeltaTime::FromSeconds(s.GrowingDuration); });
    rules.Add<class MigratoryVoidBoardComponentFeature>();
    rules.Add<class BirdArtifactBoardComponentFeature>();
    rules.Add<class JumpingFrogBoardComponentFeature>();
    rules.Add<class IronChainBoardComponentFeature>([&](auto& f) { f.DelayDrag = Ms(s.IronChainDelayDragMs); });
    rules.Add<class TileGlowBoardComponentFeature>([&](auto& f) { f.DelayStartGlow = Ms(s.DelayStartGlowMs); });
}

void AddBoosters(FeatureTable& rules, const RulesSettings& s) {
    // LowPriority gets the same list of bonus pieces here, in the custom issuance and in the win
    // streak, so the three treat the same pieces as less important.
    rules.Add<class CellObjectIssuanceBoardComponentFeature>([&](auto& f) {
        f.SpawnDuration = Live(s.CellObjectSpawnDuration);
        f.DelaySpawn = Live(s.IssuanceDelaySpawn);
        f.LowPriority = BonusPieces();
    });
    rules.Add<class PreBoostersBoardComponentFeature>();
    rules.Add<class HammerBoosterBoardComponentFeature>([&](auto& f) {
        f.DamageDelay = WholeNumber(s.HammerDamageDelay);
        f.ActivationTime = WholeNumber(s.HammerActivationTime);
    });
    // AnimationDelay reads the same setting as the pattern-based reshuffle, so both shuffles keep
    // the same delay. The other times and the limits for matches and hints belong to the cap
    // alone.
    rules.Add<class JesterCapBoosterBoardComponentFeature>([&](auto& f) {
        f.ActivationTime = WholeNumber(s.JesterCapActivationTime);
        f.PreShuffleAnimationTime = WholeNumber(s.JesterCapAnimationTime);
        f.AnimationDelay = Ms(s.ReshuffleAnimationDelay);
        f.BonusTypes = BonusPieces();
        f.ChipsForAutoMatch = s.JesterCapChipsForAutoMatch;
        f.AutoMatchesMax = s.JesterCapAutoMatchesMax;
        f.ChipsForHint = s.JesterCapChipsForHint;
        f.HintsMax = s.JesterCapHintsMax;
    });
    // Shared by both line boosters. The parameter is auto& because the two features are different
    // types that have the same flight fields. SpeedCurve is left out on purpose of the split: each
    // caller decides whether to set it.
    const auto setUpLineBooster = [](auto& f, const RocketSettings& booster) {
        f.ReleaseTimeout = Ms(booster.ReleaseTimeout);
        SetUpFlight(f, booster);
        f.StartPositionOffset = Decimal(booster.StartPositionOffset);
    };
    rules.Add<class VerticalBoosterBoardComponentFeature>([&](auto& f) {
        setUpLineBooster(f, s.VerticalBoosterSettings);
        // ILineBooster::ActivateBooster passes this curve on to the bullet with AddSpeedCurve.
        f.SpeedCurve = Live(s.VerticalBoosterSettings.SpeedCurve);
    });
    // Unlike the vertical booster, this one has a constant speed: its setting SpeedCurve is not used.
    rules.Add<class HorizontalBoosterBoardComponentFeature>(
        [&](auto& f) { setUpLineBooster(f, s.HorizontalBoosterSettings); });
}

// The move hint, the guide and the reshuffle all take their bonus pieces from BonusPieces(),
// though the guide's field has another name. A new bonus piece therefore has to be added to that
// one list.
void AddHelp(FeatureTable& rules, const RulesSettings& s) {
    rules.Add<class ColorLightningSpawnVoiceCooldownBoardComponentFeature>();
    rules.Add<class FireworkCollectorBoardComponentFeature>();
    rules.Add<class MoveHintBoardComponentFeature>([&](auto& f) { f.BonusTypes = BonusPieces(); });
    // These times go through WholeNumber, unlike the reshuffle's delays below, which go through
    // Ms. A new time has to use the converter that fits the type of its field.
    rules.Add<class GuideBoardComponentFeature>([&](auto& f) {
        f.FadeOutTime = WholeNumber(s.TutorialFadeOutDelay);
        f.NextStepDelay = WholeNumber(s.TutorialNextStepDelay);
        f.SkipDelay = WholeNumber(s.TutorialSkipDelay);
        f.BonusEntityTypeIdArray = BonusPieces();
    });
    rules.Add<class CellObjectReplacerBoardComponentFeature>();
    rules.Add<class PatternBasedReshuffleBoardComponentFeature>([&](auto& f) {
        f.DelayBefore = Ms(s.ReshuffleBefore);
        f.AnimationDelay = Ms(s.ReshuffleAnimationDelay);
        f.BonusTypes = BonusPieces();
    });
    rules.Add<class InGameBoostersBoardComponentFeature>();
    // Both limits are set in code, so a larger board cannot be allowed through the settings.
    rules.Add<class LevelSettingsBoardComponentFeature>([&](auto& f) {
        f.MaxWidth = 9;
        f.MaxHeight = 11;
    });
    // IMetaGameCommand::Execute looks for this component. Without it the commands for money,
    // energy and booster counts would do nothing, and would report no error.
    rules.Add<class MetaGameBoardComponentFeature>();
}

void AddEffects(FeatureTable& rules, const RulesSettings& s) {
    rules.Add<class AudioBoardComponentFeature>();
    // AllowedColors is replaced by the palette, while AllColors is appended to and gets each index
    // from 0 to Color::Count - 1. The lambda thus expects AllColors to be empty: a second run
    // would list each colour twice.
    rules.Add<class ColorCounterBoardComponentFeature>([&](auto& f) {
        f.AllowedColors.assign(std::begin(UsedColors), std::end(UsedColors));
        for (int color = 0; color < Color::Count; ++color) f.AllColors.push_back(Color(color));
    });
    rules.Add<class LayoutBoardComponentFeature>();
    rules.Add<class HapticBoardComponentFeature>();
    rules.Add<class BoardShakeBoardComponentFeature>();
    // Glow, glass break and screen lightning take their switches and limits through Live, not as
    // converted times. The first two have an IsEnabled switch; the screen lightning has just the
    // one for weak devices.
    rules.Add<class GlowCellBoardComponentFeature>([&](auto& f) {
        f.IsEnabled = Live(s.GlowCellsIsEnabled);
        f.MaxOverlappingEffects = Live(s.GlowCellsMaxOverlappingEffects);
        f.OverlappingDelay = Live(s.GlowCellsOverlappingDelayMs);
    });
    rules.Add<class GlassBreakBoardComponentFeature>([&](auto& f) {
        f.IsEnabled = Live(s.GlassBreakIsEnabled);
        f.ShowOnWeakDevices = Live(s.GlassBreakShowOnWeakDevices);
    });
    rules.Add<class ScreenLightningBoardComponentFeature>(
        [&](auto& f) { f.ShowOnWeakDevices = Live(s.ScreenLightningShowOnWeakDevices); });
}

void AddEventsAndBalance(FeatureTable& rules, const RulesSettings& s) {
    rules.Add<class GrowingIceBoardComponentFeature>(
        [&](auto& f) { f.FrozenObjectDeadDuration = Ms(s.GrowingIceFrozenObjectDeadDuration); });
    rules.Add<class EventNotificationBoardComponentFeature>();
    rules.Add<class AutoBalanceBoardComponentFeature>([&](auto& f) {
        // A red chip is also part of the preset from DefaultChances, so the default element is one
        // that the board spawns by default.
        f.DefaultBalanceElement = std::make_shared<ChipCellObjectData>(ColorEnum::Red);
        f.DefaultPositiveBalanceStep = Fixed(2, 10);
    });
    rules.Add<class GameStartManagerBoardComponentFeature>();
    // As with the finish sequence, the settings are passed as one object. Only the list of
    // low-priority pieces is added here.
    rules.Add<class WinStreakBoardComponentFeature>([&](auto& f) {
        f.Settings = s.WinStreakSettingsSettings;
        f.LowPriority = BonusPieces();
    });
    rules.Add<class PreGameAnimationBoardComponentFeature>(
        [&](auto& f) { f.ReleaseTime = Ms(s.PreGameAnimationDuration); });
    // The element is named by text, so renaming ColorLightning means changing this string as well;
    // the compiler will not point to it.
    rules.Add<class GlobalColorBoardComponentFeature>(
        [&](auto& f) { f.DeferredTypes = {ElementType("ColorLightning")}; });
    rules.Add<class PvpEventBoardComponentFeature>();
    rules.Add<class MaskBoardComponentFeature>();
    rules.Add<class VantorreBoardComponentFeature>();
    rules.Add<class ShuffleIgnoreBoardComponentFeature>();
    rules.Add<class PersonalRewardComponentFeature>();
    rules.Add<class BoardStatusBoardComponentFeature>();
    rules.Add<class CellObjectCustomIssuanceBoardComponentFeature>([&](auto& f) { f.LowPriority = BonusPieces(); });
    rules.Add<class FireballSpawnerBoardComponentFeature>();
    rules.Add<class BoosterHelpHighlightingBoardComponentFeature>(
        [&](auto& f) { f.MovesToEnableHelp = Live(s.MovesToEnableHelpForUsingBoosters); });
    rules.Add<class GrassSynchronizationBoardComponentFeature>();
    rules.Add<class BankGoalsBoardComponentFeature>();
    // Rules built without the bee hive lack this component, so code that looks it up must expect
    // to find none.
    if (s.Has(RareElement::BeeHive)) rules.Add<class BeeHiveBoardComponentFeature>();
}

} // namespace

// The helpers only call Add and never read what another has added. A new feature goes into the
// group it fits, and this function stays the single way in.
void AddBoardFeatures(FeatureTable& rules, const RulesSettings& s) {
    AddPlay(rules, s);
    AddSharedByElements(rules, s);
    AddBoosters(rules, s);
    AddHelp(rules, s);
    AddEffects(rules, s);
    AddEventsAndBalance(rules, s);
}

} // namespace Puzzle::Match3
