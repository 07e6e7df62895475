/*
 * Checks how configs and records are turned into JSON and read from it. The expected texts fix the
 * names, the order and the default values of the fields. Small configs declared here extend the
 * common controller config through Describe, which serves both directions.
 */
#include "app/configs/AbTestConfigs.h"
#include "app/configs/FeatureRecords.h"
#include "app/features/ControllerConfig.h"
#include "engine/content/JsonFields.h"

#include <gtest/gtest.h>

using namespace Dodi;
using Engine::Json;

namespace {

TEST(AbTestConfigs, KeepValuesThatTheServerOmits) {
    StartFlowFeature flow;
    EXPECT_EQ(flow.SerializeToJToken().ToText(),
              R"({"FlowType":0,"NoMatch3ChainLength":3,"MaxTaskTutorialQuestNumber":2})");
    EXPECT_EQ(flow.GetConfigName(), "StartFlowFeature");
    // Differs from the default of 3, so the test can tell a kept value from one that was reset.
    flow.NoMatch3ChainLength = 5;
    EXPECT_TRUE(flow.TryDeserialize(*Json::Parse(R"({"FlowType":2})"), ZephOnline::FeatureConfigSource::Network));
    EXPECT_EQ(flow.FlowType, StartFlowFeature::StartFlowType::Match3);
    EXPECT_EQ(flow.NoMatch3ChainLength, 5);

    Match3FutureRemoteConfig levels;
    EXPECT_EQ(levels.GetConfigName(), "Match3Future");
    // Both fields are in the response, but only Chain may be taken from it.
    levels.TryDeserialize(*Json::Parse(R"({"Chain":"hard","Match3LevelsUrl":"https://elsewhere"})"),
                          ZephOnline::FeatureConfigSource::Network);
    EXPECT_EQ(levels.Chain, "hard");
    EXPECT_EQ(levels.Match3LevelsUrl, "") << "the server must not change the address of the levels";
}

TEST(FeatureRecords, NameTheirAssets) {
    BottomContentConfig content;
    // This text is the input and also the expected output, so its fields must stand in the order
    // in which the record writes them, without spaces.
    const char* text = R"({"ContentPrefab":"Regatta/Bottom","PriorityBase":3,"PriorityRewards":0,)"
                       R"("PriorityRatingBriefing":0,"PriorityRatingVictory":0})";
    EXPECT_TRUE(Engine::FromJsonText(text, content));
    EXPECT_EQ(content.ContentPrefab.Address(), "Regatta/Bottom");
    EXPECT_EQ(Engine::ToJson(content).ToText(), text);
}

struct GiftsConfig final : RemoteConfigForControllerWithInstance<GiftsConfig> {
    std::int32_t gifts = 3;
    void Describe(Base::Fields& f) override {
        // Adds the common fields, such as enable. Without this call they would be missing from the
        // JSON.
        ControllerConfig::Describe(f);
        f.Remote("Gifts", gifts);
    }
};

TEST(ControllerConfigs, StartWithTheFieldsOfTheFeature) {
    // Gifts is expected directly after enable, before the other common fields, although Describe
    // adds it after them.
    EXPECT_EQ(GiftsConfig().SerializeToJToken().ToText(),
              R"({"enable":false,"Gifts":3,"RequiredBundleLabels":[],"DependenceOnFeaturesNames":[],)"
              R"("SupportedDevices":0,"IsNeedToBeActivatedOnStartup":false,)"
              R"("DownloadTriggerData":{"Match3LevelIndex":0},"StartEventTriggerData":{"Match3LevelIndex":0}})");
}

struct SeasonsConfig final : RemoteConfigForControllerWithInstance<SeasonsConfig> {
    void Describe(Base::Fields& f) override {
        ControllerConfig::Describe(f);
        DescribeAtlases(f);
    }
};

TEST(ControllerConfigs, PicturesCanComeFromAServer) {
    // The name of the list may start with a capital or a small letter.
    for (const char* response : {R"({"enable":true,"SpriteAtlasRefs":["atlases/Autumn"]})",
                                 R"({"enable":true,"spriteAtlasRefs":["atlases/Autumn"]})"}) {
        // A new config for each response keeps the second check from passing with the picture of
        // the first.
        SeasonsConfig config;
        EXPECT_TRUE(config.TryDeserialize(*Json::Parse(response), ZephOnline::FeatureConfigSource::Network));
        // Stops the test if the list has another size, because the next line reads its first
        // element.
        ASSERT_EQ(config.spriteAtlasRefs.size(), 1) << response;
        EXPECT_EQ(config.spriteAtlasRefs[0].Address(), "atlases/Autumn");
    }
}

} // namespace
