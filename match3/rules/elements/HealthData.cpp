/*
 * Translates between a plain health number and the health component that stands for it in records.
 */
#include "match3/rules/elements/HealthData.h"

#include "match3/rules/elements/Health.h"
#include "match3/rules/elements/Shake.h"

namespace Puzzle::Match3 {

std::shared_ptr<ICellObjectComponentData> HealthRecord(std::int32_t health) {
    // Applicator stays null; the record carries only the number.
    auto record = std::make_shared<HealthCellObjectComponentData>();
    record->HealthValue = health;
    return record;
}

std::int32_t ReadHealthComponent(OrderedSerializer::IOrderedSerializer& s, bool isShakable) {
    std::shared_ptr<HealthCellObjectComponentData> stored;
    s.AddRequired(stored);
    // Read only to move the serializer past it; it follows the health in the record.
    if (isShakable) {
        std::shared_ptr<ShakableCellObjectComponentData> dropped;
        s.AddAny(dropped);
    }
    return stored->HealthValue;
}

} // namespace Puzzle::Match3
