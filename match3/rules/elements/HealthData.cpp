#include "match3/rules/elements/HealthData.h"

#include "match3/rules/elements/Health.h"

namespace Puzzle::Match3 {

std::int32_t ReadHealthComponent(OrderedSerializer::IOrderedSerializer& s) {
    std::shared_ptr<HealthCellObjectComponentData> stored;
    s.AddRequired(stored);
    return stored->HealthValue;
}

} // namespace Puzzle::Match3
