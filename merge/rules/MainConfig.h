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

/// Everything that designers set for the rules of the merge board.
class MainConfig final : public Engine::Config {
public:
    int Seed = 0;
    /// Seconds: until a pair that can be merged is shown, how long a player who has just come counts as idle already
    /// (after 3 he sees what to tap, if he can merge nothing), and how long an item stays the goal of a drag that left
    /// it.
    float HintWaitingTime = 5, AfkTimerDuration = 3, NearestTargetRememberTime = 0.4f;
    /// How far from a cell's middle a dropped item still merges there: the faster the finger, the farther.
    float SwipeMaxMagnitude = 0.01f, MergeZoneHalfSizeMin = 0.7f, MergeZoneHalfSizeMax = 0.85f;
    /// Seconds until boxes that a level has unlocked open by themselves.
    float BattlePassBlockersAutoDestroyDelay = 5;
    /// Seconds: for which nothing can be touched when the window of a new level of the season pass opens, and from the
    /// tap there until its rewards leave, and until those for the board come to it at the earliest.
    float levelUpWindowInputBlockDelay = 0.5f, levelUpWindowRewardsHideDelay = 0.5f,
          levelUpWindowRewardsApplyDelay = 0.6f;
    /// What the board looks like and how it moves: a template with a MergeController.
    std::string Game = "merge/Game";
    struct CommonSoundsConfig {
        std::string Table = "merge/Sounds"; // says what is heard at each moment
        /// Moments of that: one of the first when something comes onto the board, and for each stage that is merged one
        /// of the second, of which the last one belongs to what is complete.
        std::vector<std::string> objectsSpawnRandomList{"merge_spawn_1", "merge_spawn_2", "merge_spawn_3"};
        std::vector<std::string> objectsMergeByGrades{"merge_grade_1", "merge_grade_2",    "merge_grade_3",
                                                      "merge_grade_4", "merge_grade_5",    "merge_grade_6",
                                                      "merge_grade_7", "merge_grade_final"};
        void Describe(Base::Fields& f) { FIELDS(f, Table, objectsSpawnRandomList, objectsMergeByGrades); }
    } Sounds;
    /// How the number of a new level flies to the album.
    std::string IconMoveAnimation = "flights/MergeLevel";
    /// Seconds from one jump to the next of a box that asks to be opened.
    float BlockersShakeAnimationsDelay = 0.6f;
    DamageApplyConfig DestroyWebAbilityConfig = DamageApplyConfig::OfOneCell();
    std::vector<std::shared_ptr<ObjectStagesConfig>> ObjectStagesConfigs;
    std::vector<std::shared_ptr<ObjectBlockerStagesConfig>> ObjectBlockerStagesConfigs;
    /// None: nobody asks for anything.
    std::shared_ptr<QuestsConfig> Quests;
    std::shared_ptr<BankConfig> Bank;
    std::shared_ptr<TutorialsConfig> Tutorials;
    MergeSkinType SkinType = MergeSkinType::Default;
    /// The package with what the board shows, unless that was shipped.
    std::string DefaultLabel = "merge";
    std::vector<Modules::General::SpriteAtlasRef> spriteAtlases; // that have to be there before the board
    std::shared_ptr<LocalizationConfig> Localization;            // for translators

    /// None when nobody has described the chain.
    const ObjectStagesConfig* Find(ObjectType type) const;
    /// Whether there are such items; saves and rewards may name others.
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
