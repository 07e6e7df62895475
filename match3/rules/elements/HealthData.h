#pragma once

#include "puzzle/game/Features.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Puzzle::Match3 {

/// The record of an element of which levels only say how much it bears.
template <class Self>
class HealthData : public CellObjectData<Self> {
public:
    std::int32_t Health;

    explicit HealthData(std::int32_t health = 1) : Health(health) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Health); }
};

/// What old records kept in place of the health.
std::int32_t ReadHealthComponent(OrderedSerializer::IOrderedSerializer& s);

/// The editor's tool for an element with health: each touch gives it one more, up to a maximum, or takes one.
template <class T>
std::shared_ptr<ICellObjectActions> HealthTool(EntityTypeId kind, int maxHealth, std::string hint,
                                               const T& first = T(1)) {
    const auto withHealth = [](T record, int health) {
        record.Health = health;
        return std::make_shared<T>(std::move(record));
    };
    return std::make_shared<GeneralCellObjectFeatureControl<T>>(
        std::move(kind), std::make_shared<T>(first), std::move(hint),
        [=](const T& record) { return withHealth(record, std::min(record.Health + 1, maxHealth)); },
        [=](const T& record) { return record.Health < 2 ? nullptr : withHealth(record, record.Health - 1); });
}

} // namespace Puzzle::Match3
