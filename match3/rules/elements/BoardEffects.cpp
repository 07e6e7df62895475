/*
 * Copies the settings of the three configurable board effects from their features into constant
 * fields when a component is built. Value() is called once per setting, here, so a later change to
 * a feature does not reach a component that already exists. Each constructor passes the origin on
 * to BoardComponent.
 */
#include "match3/rules/elements/BoardEffects.h"

namespace Puzzle::Match3 {

IGlowCellBoardComponent::IGlowCellBoardComponent(const Origin& origin, const GlowCellBoardComponentFeature& feature)
    : BoardComponent(origin), IsEnabled(feature.IsEnabled.Value()),
      MaxOverlappingEffects(feature.MaxOverlappingEffects.Value()), OverlappingDelay(feature.OverlappingDelay.Value()) {
}

IGlassBreakBoardComponent::IGlassBreakBoardComponent(const Origin& origin,
                                                     const GlassBreakBoardComponentFeature& feature)
    : BoardComponent(origin), IsEnabled(feature.IsEnabled.Value()),
      ShowOnWeakDevices(feature.ShowOnWeakDevices.Value()) {}

IScreenLightningBoardComponent::IScreenLightningBoardComponent(const Origin& origin,
                                                               const ScreenLightningBoardComponentFeature& feature)
    : BoardComponent(origin), ShowOnWeakDevices(feature.ShowOnWeakDevices.Value()) {}

} // namespace Puzzle::Match3
