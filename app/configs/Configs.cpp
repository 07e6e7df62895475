#include "app/configs/AbTestConfigs.h"
#include "app/configs/GameConfigs.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"

namespace Dodi {
namespace {

/// Lists fields that have the same name for designers and for the server.
class RemoteFields {
public:
    explicit RemoteFields(Base::Fields& f) : f(f) {}

    template <class T>
    RemoteFields& operator()(const char* name, T& field) {
        f(name, field, {.remote = name});
        return *this;
    }

private:
    Base::Fields& f;
};

} // namespace

void BaseDataConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    RemoteFields remote(f);
    remote("SoftCurrencyDefault", SoftCurrencyDefault)("HardCurrencyDefault", HardCurrencyDefault);
    remote("LivesRestoreTime", LivesRestoreTime)("SaveFrequency", SaveFrequency);
    remote("SaveUploadRepeatInterval", SaveUploadRepeatInterval)("SaveAutoUploadInterval", SaveAutoUploadInterval);
    remote("ProfileTutorialLevel", ProfileTutorialLevel)("LivesRefillCost", LivesRefillCost);
    remote("AnnounceLevelForWinStreak", AnnounceLevelForWinStreak);
    remote("LevelThatActivatesWinstreakEvents", LevelThatActivatesWinstreakEvents);
    remote("LevelThatActivatesBoostersSelection", LevelThatActivatesBoostersSelection);
}

const std::string& ApplicationStoreLinksConfig::GetStoreLink() const {
    return Engine::App().device.platform == Engine::PlatformKind::Android ? googlePlay : editor;
}

void ApplicationStoreLinksConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    RemoteFields(f)("appStore", appStore)("googlePlay", googlePlay)("amazon", amazon)("editor", editor);
}

void FeaturesConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    RemoteFields remote(f);
    remote("MaxPopupsChainCountAtTime", MaxPopupsChainCountAtTime)("M3ExtraStepsCountAtTime", M3ExtraStepsCountAtTime);
}

void StartFlowFeature::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    RemoteFields remote(f);
    remote("FlowType", FlowType)("NoMatch3ChainLength", NoMatch3ChainLength);
    remote("MaxTaskTutorialQuestNumber", MaxTaskTutorialQuestNumber);
}

void Match3FutureRemoteConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    RemoteFields remote(f);
    remote("RulesId", RulesId)("Chain", Chain);
    f("Match3LevelsUrl", Match3LevelsUrl)("LevelsVersion", LevelsVersion);
}

void AbQuestsRemoteConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    RemoteFields remote(f);
    remote("QuestConfigs", QuestConfigs)("QuestGraphConfigs", QuestGraphConfigs);
}

} // namespace Dodi
