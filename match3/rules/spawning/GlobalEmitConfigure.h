#pragma once

#include "match3/rules/spawning/EmitLimit.h"
#include "match3/rules/spawning/EmitPreset.h"
#include "puzzle/game/Features.h"

#include <concepts>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace Puzzle::Match3 {

/// Parameter of an element's feature: the objects that spawners can make of this element, and the groups that a level
/// can limit.
class EmitSettingsFeatureParameter
    : public OrderedSerializer::DataClass<EmitSettingsFeatureParameter, FeatureParameter> {
public:
    static constexpr std::string_view Guid = "f4286619-0929-4e6d-bab2-0d55863bc7fb";
    std::vector<std::shared_ptr<ICellObjectData>> SpawnableObjects;
    std::vector<std::shared_ptr<CellObjectGroupData>> LimitGroups;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(SpawnableObjects, LimitGroups); }
};

/// Return the spawnable objects and the limit groups of all features, in the order of the rules.
std::vector<std::shared_ptr<ICellObjectData>> GetActiveCellObjectDatas(const GameRules& rules);
std::vector<std::shared_ptr<CellObjectGroupData>> GetActiveCellObjectGroups(const GameRules& rules);

/// Marks elements that something else than a spawner puts on the board.
class HasSpecialSpawnRulesParameter
    : public OrderedSerializer::DataClass<HasSpecialSpawnRulesParameter, FeatureParameter> {
public:
    static constexpr std::string_view Guid = "830A5C16-FC44-4035-B7B1-AFF51E3701ED";
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
};

class GlobalEmitConfigureBoardComponentData : public BoardComponentData<GlobalEmitConfigureBoardComponentData> {
public:
    static constexpr std::string_view Name = "GlobalEmitConfigure", Guid = "9877FAFF-8834-4C43-9B70-409B1EB9B0B3";
    std::shared_ptr<EmitChancePreset> DefaultPreset = std::make_shared<EmitChancePreset>();
    std::vector<std::shared_ptr<IEmitPreset>> Presets; // found by their `Id`
    std::vector<std::shared_ptr<NObjectsEmitLimit>> Limits;

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Spawner presets and limits of the level. The default preset also defines the colours of the level: all rules that
/// choose colours use it.
class IGlobalEmitConfigureBoardComponent : public BoardComponent<GlobalEmitConfigureBoardComponentData> {
public:
    mutable Base::Signal<> ConfigurationChanged, DefaultPresetChanged;

    explicit IGlobalEmitConfigureBoardComponent(const Origin& origin);

    const EmitChancePreset& DefaultPreset() const { return *defaultPreset; }
    const std::vector<std::shared_ptr<IEmitPreset>>& Presets() const { return Data().Presets; }

    /// Null in the editor.
    const EmitLimitApplicator* LimitsApplicator() const { return limits.get(); }

    /// Returns the first preset with this id, or null.
    const IEmitPreset* GetEmitPreset(std::string_view id) const;
    /// Returns the first preset with this id that is a T. Throws if there is none.
    template <std::derived_from<IEmitPreset> T>
    const T& GetEmitPreset(std::string_view id) const {
        for (auto& preset : Presets())
            if (const auto* found = preset->Id == id ? dynamic_cast<const T*>(preset.get()) : nullptr) return *found;
        throw std::invalid_argument("Preset with id:" + std::string(id) + " not found! (id)");
    }

    /// Returns the index of a preset, counted from 1, or -1 if there is none.
    int GetEmitPresetIndex(std::string_view id) const;

    /// Returns the level's limit for a group of objects, which includes those on the board at the start: 0 if no preset
    /// has any of them, and the largest int32 if there is no limit.
    std::int32_t GetBoardObjectSpawnLimit(const CellObjectGroupData& groupData) const;

    /// Returns the colours of the chips in the default preset.
    std::vector<Color> GetPresetsColors() const;

    /// Replaces presets and limits. For the editor. Spawners that have already made a piece keep their preset.
    void ChangeData(std::shared_ptr<GlobalEmitConfigureBoardComponentData> data);

    /// Favours one of the most likely pieces in `filter`, chosen at random: the chances of the others are multiplied by
    /// `factor`. Only affects spawners that have not made a piece yet.
    void IncrementRandomItemsChances(IEmitPreset::Objects filter, Fixed factor);

    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    std::shared_ptr<const EmitChancePreset> defaultPreset;
    std::unique_ptr<EmitLimitApplicator> limits;
};

class GlobalEmitConfigureBoardComponentFeature
    : public BoardComponentFeature<GlobalEmitConfigureBoardComponentFeature, IGlobalEmitConfigureBoardComponent> {
public:
    static constexpr std::string_view Guid = "4AE86650-2C92-4879-A902-E1B6EECF714B";

    /// Default for levels without a record of this component.
    std::shared_ptr<GlobalEmitConfigureBoardComponentData> Default =
        std::make_shared<GlobalEmitConfigureBoardComponentData>();

    bool WorkInEditor() const override { return true; }
    std::shared_ptr<IBoardComponentData> DefaultData() const override { return OrderedSerializer::CopyClass(*Default); }

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    void CheckComponentState(const IGlobalEmitConfigureBoardComponent& component, ProblemList& reporter) const override;
};

/// Makes a level easier at its start, by IncrementRandomItemsChances().
class IncrementFirstObjectChanceCommand : public Command<IncrementFirstObjectChanceCommand> {
public:
    static constexpr std::string_view FeatureName = "GlobalEmitSettings", Guid = "05276F96-925C-46E3-87DA-27C535901574",
                                      FeatureGuid = "BCE74804-F8D4-4E73-8020-A55418D179F0";
    IEmitPreset::Objects Filter;
    Fixed Increment; // factor for the chances of the pieces in `Filter` that are not favoured

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(Increment);
        if (s.Version() == 1) s.AddAny(Filter);
        if (!s.IsWriter()) std::erase(Filter, nullptr);
    }
    void Execute(Game& game) const;
};

} // namespace Puzzle::Match3
