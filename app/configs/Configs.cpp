#include "app/configs/AbTestConfigs.h"
#include "app/configs/GameConfigs.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"

namespace Dodi {

void BaseDataConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    f.Remote("SoftCurrencyDefault", SoftCurrencyDefault, {.atLeast = 0})
        .Remote("HardCurrencyDefault", HardCurrencyDefault, {.atLeast = 0});
    f.Remote("LivesRestoreTime", LivesRestoreTime, {.atLeast = 1}).Remote("SaveFrequency", SaveFrequency);
    f.Remote("SaveUploadRepeatInterval", SaveUploadRepeatInterval)
        .Remote("SaveAutoUploadInterval", SaveAutoUploadInterval);
    f.Remote("ProfileTutorialLevel", ProfileTutorialLevel).Remote("LivesRefillCost", LivesRefillCost, {.atLeast = 0});
    f.Remote("AnnounceLevelForWinStreak", AnnounceLevelForWinStreak);
    f.Remote("LevelThatActivatesWinstreakEvents", LevelThatActivatesWinstreakEvents);
    f.Remote("LevelThatActivatesBoostersSelection", LevelThatActivatesBoostersSelection);
}

const std::string& ApplicationStoreLinksConfig::GetStoreLink() const {
    return Engine::App().device.platform == Engine::PlatformKind::Android ? googlePlay : editor;
}

void ApplicationStoreLinksConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    f.Remote("appStore", appStore).Remote("googlePlay", googlePlay).Remote("amazon", amazon).Remote("editor", editor);
}

void FeaturesConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    f.Remote("MaxPopupsChainCountAtTime", MaxPopupsChainCountAtTime, {.atLeast = 0})
        .Remote("M3ExtraStepsCountAtTime", M3ExtraStepsCountAtTime, {.atLeast = 0});
}

void StartFlowFeature::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    f.Remote("FlowType", FlowType).Remote("NoMatch3ChainLength", NoMatch3ChainLength);
    f.Remote("MaxTaskTutorialQuestNumber", MaxTaskTutorialQuestNumber);
}

void Match3FutureRemoteConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    f.Remote("RulesId", RulesId).Remote("Chain", Chain);
    FIELDS(f, Match3LevelsUrl);
}

void AbQuestsRemoteConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    f.Remote("QuestConfigs", QuestConfigs).Remote("QuestGraphConfigs", QuestGraphConfigs);
}

} // namespace Dodi
