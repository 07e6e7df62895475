/*
 * Evaluates designers' conditions and closes windows by name for the GameFeature templates, which
 * call both functions.
 */
#include "features/GameFeature.h"

#include "app/shop/Shop.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

bool Holds(const MainManager& game, const FeatureController& feature, const std::string& condition) {
    const auto [code, isTrue] = game.shop.conditions.Check(condition);
    if (code != ExpressionProcessorErrorCode::Ok)
        Engine::Log::Warning(Base::Format("[{0}] Condition check error - {1}", feature.FeatureName(), code));
    // The code is tested again because a failed check runs on past the warning, and its isTrue
    // must not count.
    return code == ExpressionProcessorErrorCode::Ok && isTrue;
}

void HideWindows(const MainManager& game, const std::vector<std::string>& names) {
    for (const std::string& name : names) game.ui.HideActiveFrame(name);
}

} // namespace Dodi
