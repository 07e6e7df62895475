/*
 * Ties members of the configs to field names, so that servers can replace their defaults, and
 * picks the store link for the running platform. Each Describe() passes its Fields object to the
 * base class first and then adds its own fields. A field with a bound is written out with
 * Remote(); the macros name fields that have none.
 */
#include "app/configs/AbTestConfigs.h"
#include "app/configs/GameConfigs.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"

namespace Dodi {

void BaseDataConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    // The time for one life starts at 1, since 0 would restore lives in no time. A new player's
    // balance may be 0.
    f.Remote("SoftCurrencyDefault", SoftCurrencyDefault, {.atLeast = 0})
        .Remote("HardCurrencyDefault", HardCurrencyDefault, {.atLeast = 0})
        .Remote("LivesRestoreTime", LivesRestoreTime, {.atLeast = 1});
    REMOTE_FIELDS(f, SaveFrequency, SaveUploadRepeatInterval, SaveAutoUploadInterval, ProfileTutorialLevel);
    f.Remote("LivesRefillCost", LivesRefillCost, {.atLeast = 0});
    REMOTE_FIELDS(f, AnnounceLevelForWinStreak, LevelThatActivatesWinstreakEvents, LevelThatActivatesBoostersSelection);
}

const std::string& ApplicationStoreLinksConfig::GetStoreLink() const {
    // Anything that isn't Android gets the desktop link.
    return Engine::App().device.platform == Engine::PlatformKind::Android ? googlePlay : editor;
}

void ApplicationStoreLinksConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    REMOTE_FIELDS(f, appStore, googlePlay, amazon, editor);
}

void FeaturesConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    f.Remote("MaxPopupsChainCountAtTime", MaxPopupsChainCountAtTime, {.atLeast = 0})
        .Remote("M3ExtraStepsCountAtTime", M3ExtraStepsCountAtTime, {.atLeast = 0});
}

void StartFlowFeature::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    REMOTE_FIELDS(f, FlowType, NoMatch3ChainLength, MaxTaskTutorialQuestNumber);
}

void Match3FutureRemoteConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    REMOTE_FIELDS(f, RulesId, Chain);
    // FIELDS keeps this one out of reach of servers, unlike the two above.
    FIELDS(f, Match3LevelsUrl);
}

void AbQuestsRemoteConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    f.Remote("QuestConfigs", QuestConfigs, {.atMost = ZephOnline::MaxRoomEntries});
    REMOTE_FIELDS(f, QuestGraphConfigs);
}

} // namespace Dodi
