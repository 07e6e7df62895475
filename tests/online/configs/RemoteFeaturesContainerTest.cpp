/*
 * Runs a container of server-controlled settings through synchronisations and checks what ends up
 * in the config objects, in the JSON kept for the next start and in the log. A synchronisation
 * takes two JSON texts: the server's answer and the one stored last time. The container works on
 * the shared objects that the fixture holds, so most results are read straight from `price` and
 * `tasks`. The later tests settle which value wins after a failure: the stored one or the one
 * built into the code.
 */
#include "online/configs/RemoteFeaturesContainer.h"

#include "engine/app/Log.h"
#include "engine/content/AssetLoad.h"
#include "engine/drawing/Texture.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace ZephOnline;
using Engine::Json;

namespace {

struct PriceRemoteConfig final : RemoteConfigWithInstance<PriceRemoteConfig, EnableFeatureRemoteConfig> {
    int price = 5, secret = 7;
    std::vector<int> steps{1, 2, 3};
    void Describe(Base::Fields& f) override {
        EnableFeatureRemoteConfig::Describe(f);
        // `secret` has no remote name, so an answer with "secret":1 must leave it at 7, and it
        // must be missing from the JSON.
        f("price", price, {.atLeast = 1, .remote = "Price"})("steps", steps, {.remote = "Steps"})("secret", secret);
        f.Remote("prices", prices)("mood", mood, {.remote = "mood"});
        f.Remote("room", room, {.atMost = 0x7fffffff})("background", background, {.remote = "background"});
    }
    // Judges the config as a whole: four steps pass, while five make the entire answer invalid.
    Base::Result<> Check() const override {
        return steps.size() > 4 ? Base::Error{"nobody climbs more than four steps", ""} : Base::Result<>();
    }
    std::map<std::string, int> prices{{"own", 1}};
    // The gap before Away matters: 1800000 must be accepted, while 2 belongs to no enumerator and
    // must be refused.
    enum class Mood { Calm, Wild, Away = 1'800'000 } mood = Mood::Calm;
    friend ENUM_NAMES(Mood, Calm, Wild, Away);
    int room = 0;
    Engine::AssetLink<Engine::Texture> background{"Garden"};
};

struct TaskSettings {
    std::string ID;
    int stars = 0;
    void Describe(Base::Fields& f) { f("ID", ID)("stars", stars); }
};
struct TaskConfig final : CollectionRemoteConfigsFor<TaskConfig, TaskSettings> {};

struct RemoteConfigs : testing::Test {
    std::shared_ptr<PriceRemoteConfig> price = std::make_shared<PriceRemoteConfig>();
    std::shared_ptr<TaskConfig> tasks = std::make_shared<TaskConfig>();
    // Must stay below `price` and `tasks`: members are initialised in the order of declaration,
    // and this one copies both pointers.
    RemoteFeaturesContainer configs{{price, tasks}};

    // Lets an answer without "Task" pass, so that tests can send "Price" alone. `price` keeps its
    // default rule, under which such a gap throws.
    RemoteConfigs() { tasks->DeserializeBehaviours.notExistNetworkStash = NotExistNetworkStash::UseBuildCache; }
    /// Applies a response of the server. `storage` is the one stored at the last start. Returns what is stored now.
    std::string Sync(const char* network, const char* storage = "{}") {
        return configs.SyncConfigs(*Json::Parse(network), *Json::Parse(storage)).ToText();
    }
};

TEST_F(RemoteConfigs, ServerValuesReplaceRemoteFields) {
    EXPECT_EQ(price->GetConfigName(), "Price");
    EXPECT_EQ(tasks->GetConfigName(), "Task");
    const char* response =
        R"({"Price":{"enable":true,"Price":9,"Steps":[4],"secret":1},"Task":[{"ID":"a","stars":3}]})";
    EXPECT_EQ(Sync(response), response) << "the response must be stored for the next start";
    EXPECT_EQ(PriceRemoteConfig::Instance(), price.get());
    EXPECT_EQ(price->price, 9);
    EXPECT_EQ(price->steps, std::vector{4});
    EXPECT_EQ(price->secret, 7);
    EXPECT_EQ(TaskConfig::Instance()->GetItem("a")->stars, 3);
    EXPECT_EQ(configs.GetAsJson()["Price"].ToText(),
              R"({"enable":true,"Price":9,"Steps":[4],"prices":{"own":1},"mood":0,"room":0,"background":"Garden"})");
    Sync(R"({"Price":{"enable":true,"mood":1800000,"room":20251231},"Task":[]})");
    EXPECT_EQ(price->room, 20251231);
    EXPECT_EQ(price->mood, PriceRemoteConfig::Mood::Away) << "enums must be read as numbers";
    Sync(R"({"Price":{"enable":false},"Task":[]})");
    EXPECT_FALSE(configs.GetAsJson().Has("Price"));
    configs.SkipSerializeIfDisabled = false;
    EXPECT_TRUE(configs.GetAsJson().Has("Price"));
}

TEST_F(RemoteConfigs, UnknownFieldNamesAreLogged) {
    std::string warnings;
    const auto connection = Engine::Log::Written().Subscribe([&](Engine::LogKind kind, auto& text, auto&) {
        if (kind == Engine::LogKind::Warning) warnings += text + '\n';
    });
    // 'secret' exists in the class but has no remote name, so it is reported like the unknown
    // 'Prize'. 'star' is wrong in both tasks but is expected in the log once, with the index 0 of
    // the first.
    Sync(R"({"Price":{"enable":true,"Price":9,"Prize":8,"secret":1},"Task":[{"ID":"a","star":1},{"star":2}]})");
    EXPECT_EQ(price->price, 9) << "known fields must be read all the same, as the server may be newer";
    EXPECT_EQ(warnings, "line 1: there is no field 'Prize', but enable, Price, Steps, prices, mood, room, background\n"
                        "line 1: there is no field 'secret', but enable, Price, Steps, prices, mood, room, background\n"
                        "line 1, 0: there is no field 'star', but ID, stars\n");
}

TEST_F(RemoteConfigs, InvalidValuesChangeNothing) {
    // These valid fields come before the invalid one. If fields were applied one by one, "enable",
    // "Steps" or "prices" would already differ from the build values when the error is found.
    const std::string valid = R"("enable":true,"Steps":[9],"prices":{"new":2})";
    // In turn: below the minimum of 1, too large for an int, no value of Mood, five steps against
    // Check(), and a number and an object where the asset link is written as a text.
    for (const char* invalid : {R"("Price":0)", R"("Price":99999999999)", R"("mood":2)", R"("Steps":[1,2,3,4,5])",
                                R"("background":5)", R"("background":{"Resource":"Kitchen"})"}) {
        SCOPED_TRACE(invalid);
        Sync((R"({"Price":{)" + valid + "," + invalid + "}}").c_str());
        EXPECT_EQ(price->SerializeToJToken().ToText(),
                  R"({"enable":false,"Price":5,"Steps":[1,2,3],"prices":{"own":1},"mood":0,"room":0,)"
                  R"("background":"Garden"})");
    }
}

/// Checks which price a config has after an answer of the server (`network`), with the stored answer of the last start
/// (`storage`) and a rule for failures (`failed`).
TEST_F(RemoteConfigs, FallBackAsConfigured) {
    constexpr const char* invalid = R"({"Price":{"Price":9}})"; // lacks "enable"
    constexpr const char* stored = R"({"Price":{"enable":true,"Price":8}})";
    using enum FailedNetworkDeserialize;
    // An empty answer counts as no answer, so the first case takes the stored 8 even under
    // UseBuildCache. The rule applies to an answer that came but cannot be read: there
    // UseBuildCache gives 5 although 8 is stored.
    struct {
        const char *network, *storage;
        FailedNetworkDeserialize failed;
        int price; // 0: there is no config
    } const cases[] = {
        {"{}", stored, UseBuildCache, 8},    {"{}", "{}", UseStorageCache, 5},    {invalid, stored, UseStorageCache, 8},
        {invalid, "{}", UseStorageCache, 5}, {invalid, stored, UseBuildCache, 5}, {invalid, stored, SkipFeature, 0},
    };
    for (auto& test : cases) {
        SCOPED_TRACE(test.network + std::string(test.storage));
        std::vector<std::string> warnings;
        const auto connection = Engine::Log::Written().Subscribe([&](Engine::LogKind kind, auto& text, auto&) {
            if (kind == Engine::LogKind::Warning) warnings.push_back(text);
        });
        auto config = std::make_shared<PriceRemoteConfig>();
        config->DeserializeBehaviours.failedNetworkDeserialize = test.failed;
        RemoteFeaturesContainer container({config});
        container.SyncConfigs(*Json::Parse(test.network), *Json::Parse(test.storage));
        const auto* found = container.Get<PriceRemoteConfig>();
        EXPECT_EQ(found ? found->price : 0, test.price);
        const std::string missing = R"(Failed fetch from network RemoteFeature with name "Price")";
        // The comparison yields 1 or 0: the warning must come exactly once for an empty answer,
        // and not for an unreadable one.
        EXPECT_EQ(std::ranges::count(warnings, missing), std::string_view(test.network) == "{}");
    }
    EXPECT_THROW(Sync(R"({"Task":[{"ID":"a"}]})"), std::runtime_error)
        << "a response without a required config must be an error";
    EXPECT_TRUE(tasks->Items().empty()) << "after an error, no config may have changed";
}

TEST_F(RemoteConfigs, OneInvalidConfigCanRevertAllOthers) {
    tasks->DeserializeBehaviours.updateStorageCacheBehaviour = UpdateStorageCacheBehaviour::AbortIfFailed;
    // "Task" is expected to be an array, so {} fails. With AbortIfFailed this also drops the
    // server's valid price 9, and the stored 8 is used.
    Sync(R"({"Price":{"enable":true,"Price":9},"Task":{}})", R"({"Price":{"enable":true,"Price":8}})");
    EXPECT_EQ(price->price, 8);
    EXPECT_EQ(price->Source, FeatureConfigSource::StorageCache);
}

} // namespace
