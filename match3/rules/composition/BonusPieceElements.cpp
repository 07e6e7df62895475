/*
 * Registers the bonus pieces, the objects they send out and the fusions of two pieces. Three
 * helpers cover one family each, filling features from the settings and attaching traits. The
 * pieces themselves lie on the Booster layer, while bullets, flying instances, cargo and fusions
 * lie on the Special layer. Several features read the same block of settings, so tuning the rocket
 * or the bomb also changes the cargo and fusions built on it.
 */
#include "match3/rules/composition/BonusPieces.h"
#include "match3/rules/composition/Elements.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/Cargo.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/pieces/Combos.h"
#include "match3/rules/pieces/Helicopter.h"
#include "match3/rules/pieces/Rocket.h"
#include "match3/rules/pieces/Seeker.h"
#include "match3/rules/pieces/SeekerInstance.h"

namespace Puzzle::Match3 {

namespace {

// Used by the bomb, the seeker's cargo bomb and the double bomb. Through auto& it accepts any
// feature that has these six fields, with no common base needed. The first two pass s.Bomb and the
// double bomb passes s.X2Bomb.
void SetUpExplosion(auto& f, const BombSettings& s) {
    f.TimeTillDestroy = Ms(s.DestroyTimeoutMs);
    f.ShakeDelay = Ms(s.ShakeDelayMs);
    f.DamageDelay = Ms(s.DamageDelayMs);
    f.ShakeTimePerCell = Ms(s.ShakeTimePerCellMs);
    f.DamageTimePerCell = Ms(s.DamageTimePerCellMs);
    f.ReleaseDelay = Ms(s.ReleaseDelayMs);
}

// The attribute asks Clang to prefer small code to fast code in this function; what it registers
// stays the same.
[[clang::minsize]] void AddLightningsBombsAndRockets(FeatureTable& rules, const RulesSettings& s) {
    // One object is shared by the bomb and the rocket, so the two features cannot disagree about
    // the timings of a fusion.
    const auto fusionTimings = std::make_shared<FusionTimings>();
    fusionTimings->Data = {s.X2BombTimings, s.X2RocketTimings, s.BombRocketTimings};

    rules.Add<class ColorLightningCellObjectFeature>(
        [&](auto& f) {
            f.Swap = Ms(s.SwapTime);
            f.Merge = Ms(s.MergeTime);
            f.Before = Ms(s.Lightning.Before);
            f.Interval = Ms(s.Lightning.Interval);
            f.After = Ms(s.Lightning.After);
            f.ReplaceBefore = Ms(s.Lightning.ReplaceBefore);
            // Not one of the lightning's own settings: changing how long chips take to die changes
            // this lock too.
            f.AfterGravityLock = Ms(s.ChipDeathDuration);
            // The values for two lightnings come from a block with explosion names: DamageDelayMs
            // becomes DoubleExplodeDelay, DamageTimePerCellMs becomes DoubleExplodeInterval and
            // ReleaseDelayMs becomes DoubleAfter.
            f.DoubleExplodeDelay = Ms(s.X2Lightning.DamageDelayMs);
            f.DoubleExplodeInterval = Ms(s.X2Lightning.DamageTimePerCellMs);
            f.DoubleShakeDelay = Ms(s.X2Lightning.ShakeDelayMs);
            f.DoubleShakeInterval = Ms(s.X2Lightning.ShakeTimePerCellMs);
            f.DoubleAfter = Ms(s.X2Lightning.ReleaseDelayMs);
            f.BonusEntityTypeIdArray = BonusPieces();
        },
        {Swappable(2000), Prewarmed("ColorLightning"), Tapable(), Emits({Record<class ColorLightningCellObjectData>()}),
         Layer(LayerType::Booster), Group('G'), SeekerTarget(15, 28, {.PrioritySpecial = 15}), RichSeekerTarget({3})});
    rules.Add<class ColorlessBombCellObjectFeature>(
        [&](auto& f) {
            SetUpExplosion(f, s.Bomb);
            f.FusionTimings = fusionTimings;
            f.BonusEntityTypeIdArray = BonusPieces();
        },
        {Swappable(2000), BoosterReplacement(false, true), Tapable(), Shakable(), Pooling(PrebuildType::Always, 5, 2),
         Emits({Record<class ColorlessBombCellObjectData>()}), Layer(LayerType::Booster), Group('G'),
         SeekerTarget(15, 21, {.PrioritySpecial = 15}), RichSeekerTarget({3})});
    // Emits gets two records, one for each orientation, where the bomb needs a single one.
    rules.Add<class ColorlessRocketCellObjectFeature>(
        [&](auto& f) {
            f.ReleaseTimeout = Ms(s.Rocket.ReleaseTimeout);
            SetUpFlight(f, s.Rocket);
            f.CanBeRotated = Live(s.Rocket.CanBeRotated);
            f.FusionTimings = fusionTimings;
            f.BonusEntityTypeIdArray = BonusPieces();
        },
        {Swappable(2000), BoosterReplacement(false, true), Tapable(), Prewarmed("ColorlessRocket"),
         Emits(RecordsOf<class ColorlessRocketCellObjectData>({/*horizontal*/ 0, /*vertical*/ 1})),
         Layer(LayerType::Booster), Group('G'), SeekerTarget(15, 21, {.PrioritySpecial = 15}), RichSeekerTarget({3})});
    // Takes no lambda, since no setting is copied into the bullet's feature. The flight settings
    // go to the rocket's feature above.
    rules.Add<class ColorlessRocketBulletCellObjectFeature>(
        {Prewarmed("ColorlessRocketBullet"), Layer(LayerType::Special)});
}

[[clang::minsize]] void AddSeekers(FeatureTable& rules, const RulesSettings& s) {
    rules.Add<class ColorlessSeekerCellObjectFeature>(
        [&](auto& f) {
            f.SpawnTimeout = Ms(s.Seeker.SpawnDelay);
            f.ExplodeTimeout = Ms(s.Seeker.ExplodeDelay);
            f.ShakeTimeout = Ms(s.Seeker.ShakeDelay);
            f.ReleaseTimeout = Ms(s.Seeker.ReleaseDelay);
            // The names shift here: the settings called Cargo fill the Double timeouts, and those
            // called Extra fill the Cargo timeouts below. Matching them by name would mix up the
            // two groups.
            f.DoubleSpawnTimeout = Ms(s.Seeker.SpawnCargoDelay);
            f.DoubleExplodeTimeout = Ms(s.Seeker.ExplodeCargoDelay);
            f.DoubleShakeTimeout = Ms(s.Seeker.ShakeCargoDelay);
            f.DoubleReleaseTimeout = Ms(s.Seeker.ReleaseCargoDelay);
            f.CargoSpawnTimeout = Ms(s.Seeker.SpawnExtraDelay);
            f.CargoExplodeTimeout = Ms(s.Seeker.ExplodeExtraDelay);
            f.CargoShakeTimeout = Ms(s.Seeker.ShakeExtraDelay);
            f.CargoReleaseTimeout = Ms(s.Seeker.ReleaseExtraDelay);
            f.BonusEntityTypeIdArray = BonusPieces();
        },
        {Swappable(2000), BoosterReplacement(false, true), Tapable(), Shakable(), Prewarmed("ColorlessSeeker"),
         Emits({Record<class ColorlessSeekerCellObjectData>()}), Layer(LayerType::Booster), Group('G'),
         SeekerTarget(15, 25), RichSeekerTarget({3})});
    // Prewarmed("ColorlessBomb") creates as many views of this element in advance as of the bomb.
    rules.Add<class ColorlessSeekerInstanceCellObjectFeature>(
        [&](auto& f) {
            f.FlyOffset = Decimal(s.Seeker.FlyOffset);
            f.FlyAngleStart = Live(s.Seeker.FlyAngleStart);
            f.FlyAngleEnd = Live(s.Seeker.FlyAngleEnd);
            f.FlyAngular = Live(s.Seeker.FlyAngular);
            // The helicopter without cargo reads this same setting, so tuning it changes both
            // flights.
            f.FlyLinear = Decimal(s.Seeker.FlyLinear);
            f.FlyAnimationOverhead = Live(s.Seeker.FlyAnimationOverhead);
            f.FlyAnimationOverheadMerged = Live(s.Seeker.FlyAnimationOverheadMerged);
        },
        {BoosterReplacement(false, true), NoSeekerTarget(), Prewarmed("ColorlessBomb"), Layer(LayerType::Special)});
    rules.Add<class ColorlessHelicopterInstanceCellObjectFeature>(
        [&](auto& f) {
            f.FlyLinear = Decimal(s.Seeker.FlyLinear);
            f.FlySpeedStart = Decimal(s.Seeker.FlyStartSpeed);
            f.HelicopterPath2Settings = s.Seeker.helicopterPath2Settings;
            f.FlyAnimationOverhead = Live(s.Seeker.FlyAnimationOverhead);
            f.FlyAnimationOverheadMerged = Live(s.Seeker.FlyAnimationOverheadMerged);
            f.FlyDistanceRatioCurve = Live(s.Seeker.FlyDistanceRatioCurve);
        },
        {BoosterReplacement(false, true), NoSeekerTarget(), Prewarmed("ColorlessHelicopterInstance"),
         Layer(LayerType::Special)});
    rules.Add<class ColorlessHelicopterWithCargoInstanceCellObjectFeature>(
        [&](auto& f) {
            // Only these two speeds have values of their own for a flight with cargo. The path,
            // the animation overheads and the distance curve come from s.Seeker, so tuning those
            // changes the helicopter without cargo as well.
            f.FlyLinear = Decimal(s.SeekerWithCargo.FlyLinear);
            f.FlySpeedStart = Decimal(s.SeekerWithCargo.FlyStartSpeed);
            f.HelicopterPath2Settings = s.Seeker.helicopterPath2Settings;
            f.FlyAnimationOverhead = Live(s.Seeker.FlyAnimationOverhead);
            f.FlyAnimationOverheadMerged = Live(s.Seeker.FlyAnimationOverheadMerged);
            f.FlyDistanceRatioCurve = Live(s.Seeker.FlyDistanceRatioCurve);
        },
        {BoosterReplacement(false, true), NoSeekerTarget(), Prewarmed("ColorlessHelicopterWithCargoInstance"),
         Layer(LayerType::Special)});
    // Explodes with the settings of the bomb on the board. It gets neither fusion timings nor a
    // list of bonus pieces, which that bomb has.
    rules.Add<class ColorlessSeekerCargoBombFeature>([&](auto& f) { SetUpExplosion(f, s.Bomb); },
                                                     {Layer(LayerType::Special), Group('G')});
    // Takes the rocket's flight and release timeout, but not CanBeRotated or the fusion timings.
    rules.Add<class ColorlessSeekerCargoRocketFeature>(
        [&](auto& f) {
            f.ReleaseTimeout = Ms(s.Rocket.ReleaseTimeout);
            SetUpFlight(f, s.Rocket);
        },
        {Layer(LayerType::Special), Group('G')});
}

// Fusions add launch delays to the set-up of a single piece. Their pools are built with (1, 1),
// against (5, 2) for the bomb.
[[clang::minsize]] void AddFusions(FeatureTable& rules, const RulesSettings& s) {
    rules.Add<class DoubleColorlessBombCellObjectFeature>(
        [&](auto& f) {
            f.LaunchDelay = Ms(s.X2BombLaunchDelayMs);
            SetUpExplosion(f, s.X2Bomb);
        },
        {Layer(LayerType::Special), Pooling(PrebuildType::Always, 1, 1)});
    rules.Add<class DoubleColorlessRocketCellObjectFeature>(
        [&](auto& f) {
            // The delay is the double rocket's own; its flight is that of the single rocket.
            f.LaunchDelay = Ms(s.X2RocketLaunchDelayMs);
            SetUpFlight(f, s.Rocket);
        },
        {Layer(LayerType::Special), Pooling(PrebuildType::Always, 1, 1)});
    rules.Add<class BombRocketCellObjectFeature>(
        [&](auto& f) {
            // Has four separate launch delays, where the other two fusions have one. The flight
            // again comes from the single rocket, and no explosion settings are copied.
            f.LaunchDelay1 = Ms(s.BombRocketLaunchDelay1Ms);
            f.LaunchDelay2 = Ms(s.BombRocketLaunchDelay2Ms);
            f.LaunchDelay3 = Ms(s.BombRocketLaunchDelay3Ms);
            f.LaunchDelay4 = Ms(s.BombRocketLaunchDelay4Ms);
            SetUpFlight(f, s.Rocket);
        },
        {Layer(LayerType::Special), Pooling(PrebuildType::Always, 1, 1)});
}

} // namespace

// The helpers share no state: the FusionTimings object stays within the first, and the fusions in
// the last read their launch delays straight from the settings.
void AddBonusPieces(FeatureTable& rules, const RulesSettings& s) {
    AddLightningsBombsAndRockets(rules, s);
    AddSeekers(rules, s);
    AddFusions(rules, s);
}

} // namespace Puzzle::Match3
