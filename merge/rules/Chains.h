#pragma once

#include "merge/rules/AddonConfigs.h"

#include <memory>

namespace MergeGame {

/// How one stage of a chain or of a blocker looks, and what it is called, while the board wears a skin.
struct SkinsData {
    MergeSkinType skinType = MergeSkinType::None; // one that is left out is meant for all skins
    std::string icon, iconShadow; // addresses of sprites; without a shadow of its own an item casts that of its icon
    std::string itemNameKey, itemDefaultDescriptionKey;
    /// Effects of the board, for blockers: when one goes, for as long as one asks to be opened, and when it was.
    std::string destroyFx, highlightStarFx, getOffStarFx;

    void Describe(Base::Fields& f);
};

enum class AbilityApplyMethod : std::int32_t { None, OnMerge, OnClick };
ENUM_NAMES(AbilityApplyMethod, None, OnMerge, OnClick);

/// What an item does to the board.
struct AbilityConfig {
    /// Items of the board do it when they are merged.
    AbilityApplyMethod ApplyMethod = AbilityApplyMethod::None;

    virtual ~AbilityConfig() = default;
    virtual void Describe(Base::Fields& f) { FIELDS(f, ApplyMethod); }
    static const Base::NamedClasses<AbilityConfig>& Classes();
};

/// New items appear in the free cells nearest to the merge.
struct SpawnAbilityConfig final : AbilityConfig {
    std::vector<ObjectWeights> objectWeightsList;
    int spawnCountPerUse = 1, maxSpawnCount = 2; // nobody heeds the second one

    void Describe(Base::Fields& f) override;
};

/// Takes layers off the blockers around a cell.
struct DamageApplyConfig final : AbilityConfig {
    /// Columns of layers, from the lower left; the cell itself is in the middle.
    std::vector<std::vector<int>> pattern{{0, 1, 0}, {1, 1, 1}, {0, 1, 0}};
    /// Without its neighbours.
    static DamageApplyConfig OfOneCell() {
        DamageApplyConfig damage;
        damage.pattern = {{1}};
        return damage;
    }

    void Describe(Base::Fields& f) override;
};

struct ObjectStage {
    std::vector<SkinsData> skinsData;
    std::string view; // the address of a template; empty for that of ordinary items
    bool canBeDeleted = true, showInChainsPopup = true;
    std::vector<std::unique_ptr<AbilityConfig>> abilitiesConfigs;
    std::vector<std::unique_ptr<AddonConfig>> addonConfigs;

    template <class T>
    const T* Find() const {
        for (auto& config : addonConfigs)
            if (auto* found = dynamic_cast<const T*>(config.get())) return found;
        return nullptr;
    }
    void Describe(Base::Fields& f);
};

/// What a chain is called while the board wears a skin.
struct ChainSkinsData {
    MergeSkinType skinType = MergeSkinType::Default;
    std::string chainNameKey;
    void Describe(Base::Fields& f) { FIELDS(f, skinType, chainNameKey); }
};

/// A chain of items: two of one stage become one of the next.
class ObjectStagesConfig final : public Engine::Config {
public:
    ObjectType Type = ObjectType::None;
    std::string chainNameKey;
    std::vector<ChainSkinsData> chainSkinsData; // where it has other names
    std::vector<ObjectStage> Stages;

    void Loaded() override;
    const std::string& GetChainNameKey(MergeSkinType skin) const;
    int MaxStage() const { return static_cast<int>(Stages.size()) - 1; }
    /// None, with a complaint, when there is no such stage.
    const ObjectStage* FindStage(int stage) const;
    /// Empty when there is no such stage.
    const SkinsData& GetSkinsData(int stage, MergeSkinType skin) const;

    void Describe(Base::Fields& f) override;
};

/// What a blocker forbids in its cell.
enum class BlockerConstrain : std::int32_t {
    None,
    BlockCellForIn,        // nothing may enter
    BlockCellForOut,       // the item may not leave, nor be merged into another
    BlockCellForMerge,     // nothing may be merged into the item
    ImmortalForSideDamage, // merges nearby do no harm, if the blocker waits for a level
    BlockTap               // the item takes no taps
};
ENUM_NAMES(BlockerConstrain, None, BlockCellForIn, BlockCellForOut, BlockCellForMerge, ImmortalForSideDamage, BlockTap);

/// What is heard and felt when a layer goes: one of these, by chance.
struct BlockersSoundsAndHapticConfig {
    std::vector<std::string> OnDestroyConfigs;
    void Describe(Base::Fields& f) { FIELDS(f, OnDestroyConfigs); }
};

/// How the item below a blocker is shown.
enum class ObjectHideActionType : std::int32_t { None, Tint, Disable };
ENUM_NAMES(ObjectHideActionType, None, Tint, Disable);

/// A kind of box or web with its layers: the last stage lies on top.
class ObjectBlockerStagesConfig final : public Engine::Config {
public:
    struct Stage {
        std::vector<SkinsData> skinsData;
        std::string view; // the address of a template; empty for that of ordinary blockers
        ObjectHideActionType objectHideActionType = ObjectHideActionType::None;
        std::vector<BlockerConstrain> constrains;
        BlockersSoundsAndHapticConfig soundsAndHapticConfig;

        void Describe(Base::Fields& f);
    };

    BlockerType Type = BlockerType::None;
    std::vector<Stage> Stages;

    /// Of the nearest stage that there is.
    const SkinsData& GetSkinsData(int stage, MergeSkinType skin) const;

    void Describe(Base::Fields& f) override;
};

} // namespace MergeGame
