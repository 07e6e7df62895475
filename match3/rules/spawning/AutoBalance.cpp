#include "match3/rules/spawning/AutoBalance.h"

namespace Puzzle::Match3 {

void IAutoBalanceBoardComponent::OnInit() { BoardComponent::OnInit(); }

std::shared_ptr<IBoardComponentData> AutoBalanceBoardComponentFeature::DefaultData() const {
    auto data = std::make_shared<AutoBalanceBoardComponentData>();
    data->BalanceElement = DefaultBalanceElement;
    data->PositiveBalanceStep = DefaultPositiveBalanceStep;
    return data;
}

} // namespace Puzzle::Match3
