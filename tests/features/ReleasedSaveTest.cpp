#include "app/features/FeaturesManager.h"
#include "app/shop/Shop.h"
#include "app/storage/CommonStorage.h"
#include "engine/files/Files.h"
#include "features/reviewapp/ReviewApp.h"
#include "meta/RegisterMeta.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/PlayerOfEvents.h"
#include "ui/shop/BankWindowController.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;
using Engine::Json;

// ReleasedSave.json is the save of a player of the released game, with all records. It pins the names and the types of
// all saved fields: players lose their progress if a later version can't read them. New fields need no change of it.
//
// Renew the file for each release, after this test has passed with the old one:
//
//     RENEW_SAVE=1 build/check/features_tests --gtest_filter='*ReleasedSave*'

namespace {

constexpr const char* FileName = "tests/features/ReleasedSave.json";

/// The records of the save, without the rest of the game.
struct Records {
    StorageManager storage{SaveFile(TestApplication::Folder() + "/records.json", "key")};

    Records() {
        RegisterAllStorageTypes(storage);
        AllFeatures().registerStorageTypes(storage);
    }
    /// Reads a record and returns it as the game would write it. Returns None if the game can't read all of it.
    Json Rewrite(const std::string& name, const Json& record) {
        const std::string_view needed[] = {name};
        const std::string text = Json::Object({{name, record}}).ToText();
        if (storage.TakeOver(text, needed, false) != StorageManager::Takeover::Done) return {};
        return (*Json::Parse(storage.FormatJson()))[name];
    }
};

/// Returns the path of the first value that `rewritten` lacks, or that is different there. Returns an empty text if
/// there is none. `rewritten` may have more fields.
std::string FindLoss(const Json& released, const Json& rewritten, const std::string& path) {
    std::string loss;
    if (released.IsObject() && rewritten.IsObject()) {
        for (auto& [name, value] : released.Members())
            if (loss.empty()) loss = FindLoss(value, rewritten[name], path + "." + name);
    } else if (released.IsList() && released.Size() == rewritten.Size()) {
        for (std::size_t i = 0; i < released.Size() && loss.empty(); ++i)
            loss = FindLoss(released[i], rewritten[i], path + "." + std::to_string(i));
    } else if (released != rewritten) {
        loss = path + ": " + released.ToText() + " has become " + rewritten.ToText();
    }
    return loss;
}

TEST(ReleasedSave, CanBeReadCompletely) {
    TestApplication app;
    Records records;
    const auto released = Json::Parse(Engine::Files::Read(FileName).value_or(""));
    ASSERT_TRUE(released);
    EXPECT_GT(released->Size(), 60u);
    for (auto& [name, record] : released->Members()) {
        const Json rewritten = records.Rewrite(name, record);
        EXPECT_FALSE(rewritten.IsNone()) << "The game can't read all of the record " << name << " of released "
                                         << "versions any more. The log above says what it can't read.";
        // A record of a later version has other fields
        if (rewritten["Version"] == record["Version"])
            EXPECT_EQ(FindLoss(record, rewritten, name), "")
                << "Players lose this value when they update the game. If a field was renamed, keep its old name in "
                << "Describe(). If it has another meaning or type, or is not needed any more, write a new class for "
                << "the record (see app/storage/SampleStorage.h).";
    }
}

// --- the file for a release

/// Returns the value with at most two entries in each list, which keeps the file small.
Json Shorten(const Json& value) {
    Json shortened = value;
    if (value.IsList()) {
        shortened = Json::List();
        for (std::size_t i = 0; i < std::min<std::size_t>(value.Size(), 2); ++i) shortened.Add(Shorten(value[i]));
    }
    for (auto& [name, member] : value.Members()) shortened.Set(name, Shorten(member));
    return shortened;
}

/// Adds an entry to each list and map that the player has left empty, so that the file has the fields of entries, too.
Json FillEmpty(Records& records, const std::string& name, const Json& record) {
    const std::pair<std::string, std::string> entries[] = {
        {"[]", "[{}]"},       {"[]", "[0]"},         {"[]", R"([""])"},     {"{}", R"({"1":{}})"},
        {"{}", R"({"1":0})"}, {"{}", R"({"1":""})"}, {"{}", R"({"1":[]})"}, {"null", "{}"},
    };
    std::string text = record.ToText();
    for (std::size_t i = 0; i < text.size(); ++i)
        for (const auto& [empty, filled] : entries) {
            if (text.compare(i, empty.size(), empty) != 0) continue;
            const auto changed = Json::Parse(std::string(text).replace(i, empty.size(), filled));
            const std::string rewritten = changed ? records.Rewrite(name, *changed).ToText() : text;
            if (rewritten.size() <= text.size()) continue;
            text = rewritten;
            break;
        }
    return *Json::Parse(text);
}

struct PlayerOfReleasedSave : PlayerOfEvents {
    void Visit() {
        game->progress.SetLevelNumber(83);
        ComeHome();
        GoThroughWindows();
        ContinueRaces();
        PlayLevel();
        game->CurrentHome->Enter(GameState::Match3);
        Play(3);
        GoThroughWindows();
    }
};

TEST_F(PlayerOfReleasedSave, WritesTheFile) {
    if (!std::getenv("RENEW_SAVE")) GTEST_SKIP();
    const auto packs = game->shop.bank.GetBankItems();
    game->bank.Activity.Buy({.item = game->shop.bank.CreateShopItem(packs.front())});
    for (int day = 0; day < 7; ++day) {
        Visit();
        PassDays(1);
    }
    game->states.SwitchToState(GameState::Merge);
    Play(3);
    LeaveBoard();
    Save<ReviewAppStorage>();                  // the window for reviews comes later
    Save<CommonStorage>().DeviceId = "device"; // instead of that of the developer's computer
    const auto save = Json::Parse(game->storage.FormatJson());
    Close();
    Records records;
    Json released = Json::Object();
    for (auto& [name, record] : save->Members()) released.Set(name, FillEmpty(records, name, Shorten(record)));
    Engine::Files::Write(FileName, released.ToText(Json::Layout::Indented));
}

} // namespace
