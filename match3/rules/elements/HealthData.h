#pragma once

#include "puzzle/game/Features.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Puzzle::Match3 {

std::shared_ptr<ICellObjectComponentData> HealthRecord(std::int32_t health);

/// Record of an element of which levels store only the health.
template <class Self>
class HealthData : public CellObjectData<Self> {
public:
    std::int32_t Health;

    explicit HealthData(std::int32_t health = 1) : Health(health) {}
    std::vector<std::shared_ptr<ICellObjectComponentData>> BuildComponents() const override {
        return {HealthRecord(Health)};
    }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Health); }
};

/// Reads the health from an old record, which held a health component instead, and for shakable elements one more
/// component.
std::int32_t ReadHealthComponent(OrderedSerializer::IOrderedSerializer& s, bool isShakable);

/// Like HealthData, for elements whose records of the version `OldVersion` held components (see ReadHealthComponent).
template <class Self, std::uint8_t OldVersion, bool WasShakable = false>
class RenewedHealthData : public HealthData<Self> {
public:
    using HealthData<Self>::HealthData;
    std::uint8_t Version() const override { return OldVersion + 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        if (s.Version() == OldVersion)
            this->Health = ReadHealthComponent(s, WasShakable);
        else
            HealthData<Self>::Serialize(s);
    }
};

/// Hides the health of a record. AutoBalance then measures the progress of a goal by the number of these elements, not
/// by their health, and icons named by PatternNames look the same whatever the health is.
template <class THealthData>
class CountedByPiece : public THealthData {
public:
    using THealthData::THealthData;
    std::vector<std::shared_ptr<ICellObjectComponentData>> BuildComponents() const override { return {}; }
};

/// Returns the tool of the level editor for an element with health. Each click adds one point, up to the maximum, or
/// removes one.
template <class T>
std::shared_ptr<ICellObjectActions> HealthTool(EntityTypeId kind, int maxHealth, std::string hint,
                                               const T& initialRecord = T(1)) {
    const auto withHealth = [](T record, int health) {
        record.Health = health;
        return std::make_shared<T>(std::move(record));
    };
    return std::make_shared<GeneralCellObjectFeatureControl<T>>(
        std::move(kind), std::make_shared<T>(initialRecord), std::move(hint),
        [=](const T& record) { return withHealth(record, std::min(record.Health + 1, maxHealth)); },
        [=](const T& record) { return record.Health < 2 ? nullptr : withHealth(record, record.Health - 1); });
}

} // namespace Puzzle::Match3
