/*
 * Describes the fields of the board's main config, indexes its item chains and blockers by type,
 * and registers the config classes of the rules. The Find methods and Has read the maps that
 * Loaded builds, so they find nothing before it has run.
 */
#include "merge/rules/MainConfig.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"

namespace MergeGame {

void MainConfig::Describe(Base::Fields& f) {
    FIELDS(f, Seed, HintWaitingTime, AfkTimerDuration, NearestTargetRememberTime, SwipeMaxMagnitude,
           MergeZoneHalfSizeMin, MergeZoneHalfSizeMax, BattlePassBlockersAutoDestroyDelay, BlockersShakeAnimationsDelay,
           levelUpWindowInputBlockDelay, levelUpWindowRewardsHideDelay, levelUpWindowRewardsApplyDelay,
           IconMoveAnimation, DestroyWebAbilityConfig, ObjectStagesConfigs, ObjectBlockerStagesConfigs, DefaultLabel,
           Game, spriteAtlases);
    // These names differ from those of the members, so they are given explicitly instead of
    // through FIELDS.
    f("CommonSoundsConfig", Sounds);
    f("QuestsConfig", Quests)("BankConfig", Bank)("TutorialsConfig", Tutorials)("LocalizationConfig", Localization);
}

// The maps hold plain pointers to configs that the two lists own. After a change of the lists,
// this must run again, or the pointers may dangle.
void MainConfig::Loaded() {
    // Empties the map first, so that repeated loading reports no false duplicates. Null entries
    // are skipped, and emplace keeps the first config of a type.
    const auto index = [](auto& map, const auto& configs) {
        map.clear();
        for (auto& config : configs)
            if (config && !map.emplace(config->Type, config.get()).second)
                Engine::Log::Error(
                    Base::Format("{0} has two configs; the second one, {1}, is ignored", config->Type, config->name));
    };
    index(chains, ObjectStagesConfigs);
    index(blockers, ObjectBlockerStagesConfigs);
}

const ObjectStagesConfig* MainConfig::Find(ObjectType type) const {
    const auto found = chains.find(type);
    return found == chains.end() ? nullptr : found->second;
}

// MaxStage() is itself valid: if it is 7, stages 0 to 7 pass, while -1 and 8 fail.
bool MainConfig::Has(ObjectType type, int stage) const {
    const ObjectStagesConfig* const chain = Find(type);
    return chain && stage >= 0 && stage <= chain->MaxStage();
}

const ObjectBlockerStagesConfig* MainConfig::Find(BlockerType type) const {
    const auto found = blockers.find(type);
    return found == blockers.end() ? nullptr : found->second;
}

void RegisterRules(Engine::Content& content) {
    content.configs.Add<ObjectStagesConfig>().Add<ObjectBlockerStagesConfig>().Add<MainConfig>();
    content.configs.Add<QuestConfig>().Add<QuestsConfig>().Add<BankConfig>().Add<TutorialsConfig>();
    content.configs.Add<LocalizationConfig>();
}

} // namespace MergeGame
