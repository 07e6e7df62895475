#pragma once

#include "merge/rules/AddonConfigs.h"

#include <memory>

namespace MergeGame {

/// Pictures and texts of one stage of a chain or a blocker, for one skin of the board.
struct SkinsData {
    MergeSkinType skinType = MergeSkinType::None; // None: for all skins without an entry of their own
    std::string icon, iconShadow;                 // sprites; without iconShadow, the shadow has the shape of the icon
    std::string itemNameKey, itemDefaultDescriptionKey;
    /// Names of effects for blockers: when a layer is destroyed, while the box is highlighted, and when it was opened
    /// because of its level.
    std::string destroyFx, highlightStarFx, getOffStarFx;

    void Describe(Base::Fields& f);
};

enum class AbilityApplyMethod : std::int32_t { None, OnMerge, OnClick };
ENUM_NAMES(AbilityApplyMethod, None, OnMerge, OnClick);

/// Effect of an item on the board.
struct AbilityConfig {
    /// When the effect happens. The board only supports OnMerge.
    AbilityApplyMethod ApplyMethod = AbilityApplyMethod::None;

    virtual ~AbilityConfig() = default;
    virtual void Describe(Base::Fields& f) { FIELDS(f, ApplyMethod); }
    static const Base::NamedClasses<AbilityConfig>& Classes();
};

/// Creates new items in the free cells nearest to the merge.
struct SpawnAbilityConfig final : AbilityConfig {
    std::vector<ObjectWeights> objectWeightsList;
    int spawnCountPerUse = 1, maxSpawnCount = 2; // maxSpawnCount is unused

    void Describe(Base::Fields& f) override;
};

/// Removes layers of the blockers around a cell.
struct DamageApplyConfig final : AbilityConfig {
    /// Number of layers to remove per cell, as a list of columns, from the lower left. The merged item is in the
    /// middle.
    std::vector<std::vector<int>> pattern{{0, 1, 0}, {1, 1, 1}, {0, 1, 0}};
    /// Damages only the cell itself.
    static DamageApplyConfig OfOneCell() {
        DamageApplyConfig damage;
        damage.pattern = {{1}};
        return damage;
    }

    void Describe(Base::Fields& f) override;
};

struct ObjectStage {
    std::vector<SkinsData> skinsData;
    std::string view; // address of a template; empty: that of ordinary items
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

/// Name of a chain for one skin of the board.
struct ChainSkinsData {
    MergeSkinType skinType = MergeSkinType::Default;
    std::string chainNameKey;
    void Describe(Base::Fields& f) { FIELDS(f, skinType, chainNameKey); }
};

/// Chain of items: two items of one stage merge into one of the next.
class ObjectStagesConfig final : public Engine::Config {
public:
    ObjectType Type = ObjectType::None;
    std::string chainNameKey;
    std::vector<ChainSkinsData> chainSkinsData; // names for certain skins, instead of chainNameKey
    std::vector<ObjectStage> Stages;

    void Loaded() override;
    const std::string& GetChainNameKey(MergeSkinType skin) const;
    int MaxStage() const { return static_cast<int>(Stages.size()) - 1; }
    /// Returns null and logs an error if there is no such stage.
    const ObjectStage* FindStage(int stage) const;
    /// Returns empty data if there is no such stage.
    const SkinsData& GetSkinsData(int stage, MergeSkinType skin) const;

    void Describe(Base::Fields& f) override;
};

/// What a blocker forbids in its cell.
enum class BlockerConstrain : std::int32_t {
    None,
    BlockCellForIn,        // nothing may enter
    BlockCellForOut,       // the item may not leave, nor be merged into another
    BlockCellForMerge,     // nothing may be merged into the item
    ImmortalForSideDamage, // merges nearby don't damage a blocker with a level
    BlockTap               // the item takes no taps
};
ENUM_NAMES(BlockerConstrain, None, BlockCellForIn, BlockCellForOut, BlockCellForMerge, ImmortalForSideDamage, BlockTap);

/// Sounds and vibrations when a layer is destroyed: one of these, at random.
struct BlockersSoundsAndHapticConfig {
    std::vector<std::string> OnDestroyConfigs;
    void Describe(Base::Fields& f) { FIELDS(f, OnDestroyConfigs); }
};

/// How the item below a blocker is shown.
enum class ObjectHideActionType : std::int32_t { None, Tint, Disable };
ENUM_NAMES(ObjectHideActionType, None, Tint, Disable);

/// Kind of box or web with its layers. The last stage is the top layer.
class ObjectBlockerStagesConfig final : public Engine::Config {
public:
    struct Stage {
        std::vector<SkinsData> skinsData;
        std::string view; // address of a template; empty: that of ordinary blockers
        ObjectHideActionType objectHideActionType = ObjectHideActionType::None;
        std::vector<BlockerConstrain> constrains;
        BlockersSoundsAndHapticConfig soundsAndHapticConfig;

        void Describe(Base::Fields& f);
    };

    BlockerType Type = BlockerType::None;
    std::vector<Stage> Stages;

    /// Returns the data of this stage, or of the nearest one that exists.
    const SkinsData& GetSkinsData(int stage, MergeSkinType skin) const;

    void Describe(Base::Fields& f) override;
};

} // namespace MergeGame
