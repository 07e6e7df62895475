#pragma once

#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Fields.h"

#include <optional>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

namespace MergeGame {

/// Chains of items. The numbers are part of saves.
enum class ObjectType : std::int32_t {
    None,
    DefaultObject1Mail,
    DefaultObject2Talismans,
    DefaultObject3Sweets,
    DefaultObject4Gifts,
    DefaultObject5Furniture,
    DefaultObject6Caskets,
    DefaultObject7Accelerators,
    DefaultObject8Plants,
    DefaultObject9Keys,
    DefaultObject10PigGreen,
    DefaultObject11Coins,
    DefaultObject12,
    DefaultObject13Jewellery,
    DefaultObject14PigBlue,
    DefaultObject15PigPink,
    DefaultObject16Mails,
    DefaultObject17PhotoSets,
    DefaultObject18Lamp,
    DefaultObject19Cameras,
    DefaultObject20Safe,
    DefaultObject21Gem,
    Generator22,
    DefaultSpawner = 1000,
    ExtraChainSpawner
};
ENUM_NAMES(ObjectType, None, DefaultObject1Mail, DefaultObject2Talismans, DefaultObject3Sweets, DefaultObject4Gifts,
           DefaultObject5Furniture, DefaultObject6Caskets, DefaultObject7Accelerators, DefaultObject8Plants,
           DefaultObject9Keys, DefaultObject10PigGreen, DefaultObject11Coins, DefaultObject12, DefaultObject13Jewellery,
           DefaultObject14PigBlue, DefaultObject15PigPink, DefaultObject16Mails, DefaultObject17PhotoSets,
           DefaultObject18Lamp, DefaultObject19Cameras, DefaultObject20Safe, DefaultObject21Gem, Generator22,
           DefaultSpawner, ExtraChainSpawner);

/// All types except OnlyBoxes have a web as their last layer.
enum class BlockerType : std::int32_t {
    None,
    OnlyBoxes,
    BoxesWithWeb,
    BoxesWithWeb1,
    BoxesWithWeb2,
    BoxesWithWeb3,
    BoxesWithWeb4,
    BoxesWithWeb5
};
ENUM_NAMES(BlockerType, None, OnlyBoxes, BoxesWithWeb, BoxesWithWeb1, BoxesWithWeb2, BoxesWithWeb3, BoxesWithWeb4,
           BoxesWithWeb5);

/// Limit for saved counters, so that damaged saves can't let them overflow.
inline constexpr Base::FieldMarks ACount{.atMost = 1'000'000'000};

// --- saved state of the addons; `Key` names its list in the JSON of an item

struct BubbleAddonData {
    static constexpr const char* Key = "B";
    bool IsBubbled = false;
    Base::DateTime BubbleFinishTime;
    void Describe(Base::Fields& f) { f("IsBubbled", IsBubbled)("BubbleFinishTime", BubbleFinishTime); }
};

struct DefaultMergeAddonData {
    static constexpr const char* Key = "DM";
    void Describe(Base::Fields&) {}
};

struct DelayedSpawnerAddonData {
    static constexpr const char* Key = "DS";
    int SpawnedCount = 0;
    Base::DateTime CooldownFinishTime;
    void Describe(Base::Fields& f) {
        f("SpawnedCount", SpawnedCount, ACount)("CooldownFinishTime", CooldownFinishTime);
    }
};

struct MultiMergeAddonData {
    static constexpr const char* Key = "MM";
    struct MergeTargetInfo {
        ObjectType objectType = ObjectType::None;
        int stage = 0, mergedCount = 0;
        void Describe(Base::Fields& f) { f("objectType", objectType)("stage", stage)("mergedCount", mergedCount); }
    };
    std::vector<MergeTargetInfo> MergeTargetInfos; // only those that the piggy has got
    void Describe(Base::Fields& f) { f("MergeTargetInfos", MergeTargetInfos); }
};

struct MultiMergeTargetAddonData {
    static constexpr const char* Key = "MMT";
    void Describe(Base::Fields&) {}
};

struct RechargeAcceleratorAddonData {
    static constexpr const char* Key = "RA";
    void Describe(Base::Fields&) {}
};

struct RechargeableSpawnerAccumulativeAddonData {
    static constexpr const char* Key = "RSA";
    int SpawnedCount = 0;
    Base::DateTime CooldownFinishTime; // if not recharging: when the charge has grown last
    int CurrentStage = 0;
    void Describe(Base::Fields& f) {
        f("SpawnedCount", SpawnedCount, ACount)("CooldownFinishTime", CooldownFinishTime);
        f("CurrentStage", CurrentStage, ACount);
    }
};

struct RechargeableSpawnerAddonData {
    static constexpr const char* Key = "RS";
    int SpawnedCount = 0, SpawnedInCurrentIterationCount = 0;
    Base::DateTime CooldownFinishTime;
    int SpawnIteration = 0, CurrentStageDataIndex = 0;
    Base::DateTime ResetStagesDataIndexDate;
    void Describe(Base::Fields& f) {
        f("SpawnedCount", SpawnedCount, ACount);
        f("SpawnedInCurrentIterationCount", SpawnedInCurrentIterationCount, ACount);
        f("CooldowsFinishTime", CooldownFinishTime); // the name in saves
        f("SpawnIteration", SpawnIteration, ACount)("CurrentStageDataIndex", CurrentStageDataIndex, ACount);
        f("ResetStagesDataIndexDate", ResetStagesDataIndexDate);
    }
};

struct RechargeableSpawnerLimitedAccumulativeAddonData {
    static constexpr const char* Key = "RSLA";
    int SpawnedCountCurIteration = 0, SpawnedCountTotal = 0, CurrentStage = 0;
    Base::DateTime CooldownFinishTime, AccumulationFinishTime;
    bool IsAccumulated = false;
    void Describe(Base::Fields& f) {
        f("SpawnedCountCurIteration", SpawnedCountCurIteration, ACount);
        f("SpawnedCountTotal", SpawnedCountTotal, ACount);
        f("CurrentStage", CurrentStage, ACount)("CooldownFinishTime", CooldownFinishTime)(
            "AccumulationFinishTime", AccumulationFinishTime)("IsAccumulated", IsAccumulated);
    }
};

struct RechargeableSpawnerLimitedAddonData {
    static constexpr const char* Key = "RSL";
    int SpawnedCountCurIteration = 0, SpawnedCountTotal = 0;
    Base::DateTime CooldownFinishTime;
    void Describe(Base::Fields& f) {
        f("SpawnedCountCurIteration", SpawnedCountCurIteration, ACount);
        f("SpawnedCountTotal", SpawnedCountTotal, ACount)("CooldownFinishTime", CooldownFinishTime);
    }
};

struct SpawnerAddonData {
    static constexpr const char* Key = "S";
    int SpawnedCount = 0;
    void Describe(Base::Fields& f) { f("SpawnedCount", SpawnedCount, ACount); }
};

struct SpawnerMultiMergeableAddonData : DelayedSpawnerAddonData {
    static constexpr const char* Key = "SMM";
};

// --- the board

/// Saved item. The state of each addon is in the list of its kind, which has at most one entry.
struct ObjectData {
    int Stage = 0;
    ObjectType Type = ObjectType::None;
    std::tuple<std::vector<BubbleAddonData>, std::vector<DefaultMergeAddonData>, std::vector<DelayedSpawnerAddonData>,
               std::vector<MultiMergeAddonData>, std::vector<MultiMergeTargetAddonData>,
               std::vector<RechargeAcceleratorAddonData>, std::vector<RechargeableSpawnerAccumulativeAddonData>,
               std::vector<RechargeableSpawnerAddonData>, std::vector<RechargeableSpawnerLimitedAccumulativeAddonData>,
               std::vector<RechargeableSpawnerLimitedAddonData>, std::vector<SpawnerAddonData>,
               std::vector<SpawnerMultiMergeableAddonData>>
        addons;

    template <class Data>
    std::vector<Data>& ListOf() {
        return std::get<std::vector<Data>>(addons);
    }
    /// Returns null if nothing was saved.
    template <class Data>
    const Data* Find() const {
        auto& list = std::get<std::vector<Data>>(addons);
        return list.empty() ? nullptr : &list.front();
    }

    void Describe(Base::Fields& f);
};

/// Saved box or web over a cell.
struct ObjectBlockerData {
    int Stage = 0;
    BlockerType Type = BlockerType::None;
    /// Level of the season pass that opens the box; below 1: none.
    int UnlockLevelIndex = 0;

    void Describe(Base::Fields& f) {
        f("Stage", Stage);
        f("BlockerType", Type);
        f("UnlockLevelIndex", UnlockLevelIndex);
    }
};

struct CellData {
    std::optional<ObjectBlockerData> Blocker;
    std::optional<ObjectData> Object;

    void Describe(Base::Fields& f) { f("ObjectBlockerData", Blocker)("ObjectData", Object); }
};

struct BoardData {
    struct RowInfo {
        std::vector<std::optional<CellData>> Row; // none: the board has a hole here
        void Describe(Base::Fields& f) { f("Row", Row); }
    };
    struct GridInfo {
        std::vector<RowInfo> Rows; // from the bottom up
        void Describe(Base::Fields& f) { f("Rows", Rows); }
    };
    GridInfo Cells;

    int Width() const { return Cells.Rows.empty() ? 0 : static_cast<int>(Cells.Rows.front().Row.size()); }
    int Height() const { return static_cast<int>(Cells.Rows.size()); }
    /// Returns null for holes and for positions outside the board.
    const CellData* GetCell(int x, int y) const;
    CellData* GetCell(int x, int y) { return const_cast<CellData*>(std::as_const(*this).GetCell(x, y)); }

    void Describe(Base::Fields& f) { f("Cells", Cells); }
};

/// Saved progress of the tutorials.
struct TutorialsData {
    struct TutorFlowInfo {
        std::string FlowID;
        bool IsCompleted = false;
        void Describe(Base::Fields& f) { f("FlowID", FlowID)("IsCompleted", IsCompleted); }
    };
    struct TutorialsSave {
        std::string ActiveFlowID;
        int ActiveFlowStep = 0;
        std::vector<TutorFlowInfo> TutorStepInfos;
        void Describe(Base::Fields& f) {
            f("ActiveFlowID", ActiveFlowID)("ActiveFlowStep", ActiveFlowStep)("TutorStepInfos", TutorStepInfos);
        }
    };
    TutorialsSave Save;
    bool IsMainTutorialCompleted = false;

    void Describe(Base::Fields& f) { f("TutorialsSave", Save)("IsMainTutorialCompleted", IsMainTutorialCompleted); }
};

enum class MergeSkinType : std::int32_t { None, Default, Christmas };
ENUM_NAMES(MergeSkinType, None, Default, Christmas);

/// Kind of item: its chain and stage. Used everywhere, not only for items that the player knows.
struct KnownObjectInfo {
    ObjectType type = ObjectType::None;
    int stage = 0;

    void Describe(Base::Fields& f) { f("type", type)("stage", stage); }
    friend auto operator<=>(const KnownObjectInfo&, const KnownObjectInfo&) = default;
};

/// Items that the player has seen.
struct KnownChainObjectsData {
    std::vector<KnownObjectInfo> KnownObjectInfos;
    void Describe(Base::Fields& f) { f("KnownObjectInfos", KnownObjectInfos); }
};

/// Saved position in a fixed order of items.
struct ScriptedIndexerData {
    std::string Id;
    int Index = 0;
    void Describe(Base::Fields& f) { f("Id", Id)("Index", Index); }
};

/// Saved merge board.
struct MergeSaveData {
    static constexpr int CurrentVersion = 2;

    int Version = 0;
    std::optional<BoardData> Board;
    std::optional<TutorialsData> Tutorials;
    std::optional<KnownChainObjectsData> KnownChainObjects;
    std::optional<std::vector<ScriptedIndexerData>> ScriptedIndexerDatas;

    /// Converts the save of an older version to the present one: items of the chain DefaultObject1Mail go back to its
    /// first stage.
    void Upgrade();

    void Describe(Base::Fields& f) {
        f("Version", Version)("BoardData", Board)("TutorialsData", Tutorials);
        f("KnownChainObjectsData", KnownChainObjects)("ScriptedIndexerDatas", ScriptedIndexerDatas);
    }
};

// Convert to the JSON form in which designers write boards: every record has its type.
namespace BoardSerializer {
std::string SerializeBoardData(const BoardData& board);
std::string SerializeSave(const MergeSaveData& save);
/// Return nothing if the text is empty or can't be read. The latter is logged.
std::optional<BoardData> DeserializeBoardData(std::string_view text);
std::optional<MergeSaveData> DeserializeSave(std::string_view text);
/// Returns the save of a new player, with the board from a config, which may be written with or without the types of
/// its records. Returns nothing and logs an error if the config is missing or has no cells.
std::optional<MergeSaveData> ReadStartBoard(const std::string& config);
} // namespace BoardSerializer

} // namespace MergeGame
