/*
 * Defines pots through templates, so that a new kind needs just a data class and a feature class.
 * The data holds the health and the pattern of what the pot leaves; Pot reads both while it is
 * constructed and passes them to IPot::SetUp. PotFeature is itself the PotSettings of its pots, so
 * changes to its delays reach pots that already exist.
 */
#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"
#include "match3/rules/spawning/SpawnAfterDie.h"
#include "puzzle/tools/ObjectControls.h"

#include <memory>
#include <string>

// Pieces that fall like chips, and leave their plants in their own cell and around it when they are destroyed.
namespace Puzzle::Match3 {

template <class Self>
class PotData : public CellObjectData<Self> {
public:
    std::int32_t MaxHealth;
    std::shared_ptr<ICellObjectData> CellObjectPattern; // object that it leaves

    // Self is still incomplete here. The default works because it is evaluated only where the
    // constructor is called without a health.
    explicit PotData(std::int32_t maxHealth = Self::NewHealth, std::shared_ptr<ICellObjectData> pattern = nullptr)
        : MaxHealth(maxHealth), CellObjectPattern(std::move(pattern)) {}
    std::vector<std::shared_ptr<ICellObjectComponentData>> BuildComponents() const override {
        return {HealthRecord(MaxHealth), std::make_shared<SpawnAfterDieCellObjectComponentData>(CellObjectPattern)};
    }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(MaxHealth, CellObjectPattern); }
};

struct PotSettings : SpawnPattern {
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(333); // how long nothing falls into its cell after its death

    // Values of pots that the editor places.
    std::int32_t MaxHealth = 1;
    std::shared_ptr<ICellObjectData> CellObjectPattern;
};

// Isn't a template, so SetUp has one body that pots with different data share.
class IPot : public IElement {
protected:
    explicit IPot(const Origin& origin) : IElement(origin) {}
    void SetUp(std::int32_t health, const std::shared_ptr<ICellObjectData>& pattern, const PotSettings& settings);
};

template <class TData>
class Pot : public EntityOf<IPot, TData> {
public:
    // SetUp is called here and not in IPot, because Data() can be used only once the base with the
    // data is built.
    Pot(const Origin& origin, const PotSettings& settings) : EntityOf<IPot, TData>(origin) {
        this->SetUp(this->Data().MaxHealth, this->Data().CellObjectPattern, settings);
    }
};

template <class Self, class TData>
class PotFeature : public CellObjectFeature<Self, Pot<TData>>, public PotSettings {
public:
    // Replaces the 1 from PotSettings with the value of the kind: 2 for a flower pot, 3 for a
    // basket.
    PotFeature() { MaxHealth = TData::NewHealth; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature<Self, Pot<TData>>::Serialize(s);
        // MaxHealth and CellObjectPattern are left out: they shape only what the editor places,
        // and each pot stores its own in its data.
        s.AddAny(ReleaseTime, SpawnDelay, OffsetPattern, StartSpawnDelay);
    }

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game&) const override {
        return {std::make_shared<OnOffCellObjectFeatureControl>(
            this->EntityType(), std::make_shared<TData>(MaxHealth, CellObjectPattern), std::string(Self::EditorHint))};
    }
};

class FlowerPotCellObjectData : public PotData<FlowerPotCellObjectData> {
public:
    static constexpr std::string_view Name = "FlowerPot", Guid = "3622170E-C4A1-4D8B-83AF-8B7B3E8A5AD6";
    static constexpr std::int32_t NewHealth = 2;
    using PotData::PotData;

protected:
    // Flower pots count as equal whatever their health or pattern.
    bool EqualsByContent(const IEntityData&) const override { return true; }
};
class FlowerPotCellObjectFeature : public PotFeature<FlowerPotCellObjectFeature, FlowerPotCellObjectData> {
public:
    static constexpr std::string_view Guid = "4BE7F5BE-94CA-49A5-AF39-46A9271BB977", EditorHint = "Цветочный горшок";
};

class BasketWithIvyCellObjectData : public PotData<BasketWithIvyCellObjectData> {
public:
    static constexpr std::string_view Name = "BasketWithIvy", Guid = "56be7200-d875-4848-a6d4-4743da16c8e5";
    static constexpr std::int32_t NewHealth = 3;
    using PotData::PotData;

protected:
    // The cast is unchecked, so the caller must compare only data of the same type. Baskets with 3
    // and 2 health differ; the pattern is ignored.
    bool EqualsByContent(const IEntityData& other) const override {
        return MaxHealth == static_cast<const BasketWithIvyCellObjectData&>(other).MaxHealth;
    }
};
class BasketWithIvyCellObjectFeature : public PotFeature<BasketWithIvyCellObjectFeature, BasketWithIvyCellObjectData> {
public:
    static constexpr std::string_view Guid = "c4b0a176-afc6-46db-be3f-2d658b9cc55e", EditorHint = "Корзина с плющом";
};

} // namespace Puzzle::Match3
