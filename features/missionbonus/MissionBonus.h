#pragma once

#include "app/features/ControllerConfig.h"
#include "app/features/Hooks.h"
#include "app/storage/StorageItem.h"
#include "engine/drawing/Sprite.h"
#include "features/common/EventControllerConfig.h"

namespace Dodi {

/// Mission bonus, which players know as "Bright idea": after some won levels, each further level begins with more moves
/// until the player loses.
class MissionBonusConfig final : public EventControllerConfigWithInstance<MissionBonusConfig> {
public:
    struct EnableFeatureSegment {
        std::string Condition;
        bool IsEnable = false;
        void Describe(Base::Fields& f) { FIELDS(f, Condition, IsEnable); }
    };
    struct M3WinsToBonus {
        std::string Condition;
        std::int32_t Wins = 0;
        void Describe(Base::Fields& f) { f("Condition", Condition)("Wins", Wins, {.atLeast = 0}); }
    };
    struct MovesRewardSegment {
        bool IgnoreSegmentId = false;
        std::string SegmentId; // id of a BankSegment: players to whom the shop sells the same
        bool IgnoreLevelDifficulty = false;
        std::int32_t LevelDifficulty = 0;
        bool IgnoreCondition = false;
        std::string Condition;
        std::int32_t RealMoves = 0, FakeMoves = 0;
        void Describe(Base::Fields& f);
    };

    // In each list the first segment whose condition holds counts; if there is none, the value beside the list.
    std::vector<EnableFeatureSegment> EnableFeatureSegments;
    std::int32_t WinsToReward = 0;
    std::vector<M3WinsToBonus> WinsToBonusSegments;
    /// Real: by how many moves the level gets longer. Fake: how many moves the player sees fly to it. The difference is
    /// taken from the level's own moves.
    std::int32_t M3MovesRealReward = 0, M3MovesFakeReward = 0;
    bool IgnoreSegmentation = false;
    std::vector<MovesRewardSegment> RewardSegments;

    std::int32_t LoseInfoPriority = 0; // order in the window that lists what a lost level costs
    std::string TitleLocalizationKey = "missionbonus.title";

    void Describe(Base::Fields& f) override;
};

/// Look of the bonus.
class MissionBonusAssetsConfig final : public RemoteConfigForControllerWithInstance<MissionBonusAssetsConfig> {
public:
    FeatureMetaWidgetConfig MetaWidgetConfig;
    std::shared_ptr<Engine::Sprite> LoseReward; // icon in the window that warns of losing a level
    std::string LoseRewardPrefab;               // template that replaces the icon and its number; may be empty
    Base::Color LoseRewardItemTextColor;        // colour of the bonus's name in that window
    std::string Match3LevelButtonLabel; // template that is shown beside the additional moves on the level button
    Base::Color MainWindowFeatureNameTextColor; // colour of the bonus's name in its own window

    void Describe(Base::Fields& f) override;
};

class MissionBonusSave final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "MissionBonus";
    static constexpr int StorageVersion = 1;

    std::int32_t CurrentProgress = 0; // won levels
    bool IsBonusActive = false, NeedShowRewardWindow = false;
    bool RewardShowed = false; // the window for the current bonus was shown
    /// The last level was lost with the bonus. Its next attempt keeps the reduced number of own moves.
    bool MovesAddedInCurrentLevel = false;
    bool FirstEntryShowed = false, TriggerEventSent = false;
    bool IsMatch3Started = false; // a level is running, or the game was closed during one

    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
