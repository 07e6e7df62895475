/*
 * Completes the rules of a test board with the component features that the elements need, skipping
 * those already there.
 */
#include "tests/match3/rules/elements/Things.h"

namespace Things {

Rules::Rules() {
    Add<GameCacheBoardComponentFeature, HealthCellComponentFeature, ParametersComponentFeature,
        ShakerCellComponentFeature>();
    Add<HealthCellObjectComponentFeature, ColorCellObjectComponentFeature, ShakableCellObjectComponentFeature,
        HideContentCellObjectComponentFeature, RichSeekerTargetCellObjectComponentFeature,
        SeekerTargetCellObjectComponentFeature, FusionCellObjectComponentFeature, ExplosionComponentFeature,
        ProjectileCellObjectComponentFeature, AppearCellObjectComponentFeature, SlaveCellObjectFeature>();
    // Three layers match the crate's health of 3, so its layer runs from 2 down to 0.
    Crate.AddParameter(std::make_shared<RichSeekerTargetFeatureParameter>(std::vector<RichSeekerLayerData>(3)));
}

} // namespace Things
