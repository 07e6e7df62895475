#include "features/GameFeature.h"

#include "app/shop/Shop.h"

namespace Dodi {

bool Holds(const MainManager& game, const FeatureController& asking, const std::string& condition) {
    const auto [code, isTrue] = game.shop.conditions.Check(condition);
    if (code != ExpressionProcessorErrorCode::Ok)
        Engine::Log::Warning(Base::Format("[{0}] Condition check error - {1}", asking.FeatureName(), code));
    return code == ExpressionProcessorErrorCode::Ok && isTrue;
}

} // namespace Dodi
