#pragma once

#include "merge/rules/BankConfig.h"
#include "merge/rules/Chains.h"
#include "merge/rules/LocalizationConfig.h"
#include "merge/rules/QuestsConfig.h"
#include "merge/rules/TutorialsConfig.h"
#include "sdk/assets/SpriteAtlases.h"

#include <map>

namespace Engine {
class Content;
}

namespace MergeGame {

/// Main config of the merge board.
class MainConfig final : public Engine::Config {
public:
    int Seed = 0; // for Randomizer::RangeNotExactly()
    /// In seconds. HintWaitingTime: until two items that can be merged are shown. AfkTimerDuration: idle time that
    /// counts as over already when the board opens. (After 3 idle seconds, a player who can't merge anything is shown
    /// which generator to tap.) NearestTargetRememberTime: how long an item stays the target of a drag that has left
    /// it.
    float HintWaitingTime = 5, AfkTimerDuration = 3, NearestTargetRememberTime = 0.4f;
    /// An item merges if it is dropped this near to the middle of another one, in cells: from Min for a slow finger to
    /// Max for the speed SwipeMaxMagnitude.
    float SwipeMaxMagnitude = 0.01f, MergeZoneHalfSizeMin = 0.7f, MergeZoneHalfSizeMax = 0.85f;
    /// Seconds until boxes open by themselves when their level is reached.
    float BattlePassBlockersAutoDestroyDelay = 5;
    /// In seconds, for the window of a new level of the season pass. InputBlockDelay: touches are ignored after the
    /// window has opened. HideDelay: from the player's tap until the rewards leave the window. ApplyDelay: from that
    /// tap until they may appear on the board.
    float levelUpWindowInputBlockDelay = 0.5f, levelUpWindowRewardsHideDelay = 0.5f,
          levelUpWindowRewardsApplyDelay = 0.6f;
    /// Template of the board, with a MergeController.
    std::string Game = "merge/Game";
    struct CommonSoundsConfig {
        std::string Table = "merge/Sounds"; // the sound for each moment
        /// Moments in that table. One of the first list is chosen at random when an item appears. The second list has a
        /// sound for each stage that is merged; its last one is for the final stage of a chain.
        std::vector<std::string> objectsSpawnRandomList{"merge_spawn_1", "merge_spawn_2", "merge_spawn_3"};
        std::vector<std::string> objectsMergeByGrades{"merge_grade_1", "merge_grade_2",    "merge_grade_3",
                                                      "merge_grade_4", "merge_grade_5",    "merge_grade_6",
                                                      "merge_grade_7", "merge_grade_final"};
        void Describe(Base::Fields& f) { FIELDS(f, Table, objectsSpawnRandomList, objectsMergeByGrades); }
    } Sounds;
    /// Animation of a new level's number on its way to the album button.
    std::string IconMoveAnimation = "flights/MergeLevel";
    /// Seconds from one jump of a highlighted box to the next.
    float BlockersShakeAnimationsDelay = 0.6f;
    DamageApplyConfig DestroyWebAbilityConfig = DamageApplyConfig::OfOneCell();
    std::vector<std::shared_ptr<ObjectStagesConfig>> ObjectStagesConfigs;
    std::vector<std::shared_ptr<ObjectBlockerStagesConfig>> ObjectBlockerStagesConfigs;
    /// MergeController needs the quests and the bank. There may be no tutorials.
    std::shared_ptr<QuestsConfig> Quests;
    std::shared_ptr<BankConfig> Bank;
    std::shared_ptr<TutorialsConfig> Tutorials;
    MergeSkinType SkinType = MergeSkinType::Default;
    /// Label of the package with the board's assets, if they were not shipped with the game.
    std::string DefaultLabel = "merge";
    std::vector<Modules::General::SpriteAtlasRef> spriteAtlases; // to load before the board
    std::shared_ptr<LocalizationConfig> Localization;            // for translators

    /// Returns null if there is no config for this type.
    const ObjectStagesConfig* Find(ObjectType type) const;
    /// True if the configs have such an item. Saves and rewards may contain unknown ones.
    bool Has(ObjectType type, int stage) const;
    const ObjectBlockerStagesConfig* Find(BlockerType type) const;

    void Describe(Base::Fields& f) override;
    void Loaded() override;

private:
    std::map<ObjectType, const ObjectStagesConfig*> chains;
    std::map<BlockerType, const ObjectBlockerStagesConfig*> blockers;
};

void RegisterRules(Engine::Content& content);

} // namespace MergeGame
