/*
 * Checks that what the handbook tells developers really works. Its code is compiled here through
 * the included headers, while its content files and its script are cut out of the text when the
 * tests run. The fixture writes those files, loads the config from them and then opens a game with
 * the example's event. The last test follows the script with a hand whose picture commands are
 * replaced by a counter.
 */
#include "app/features/FeaturesManager.h"
#include "engine/files/Files.h"
#include "engine/input/Hand.h"
#include "meta/match3/Match3Progress.h"
#include "minigames/repair/MinigameGameplay.h"
#include "tests/features/GameWithFeatures.h"

#include <regex>

// Compiles the examples of ARCHITECTURE.md word by word, and plays the event.

using namespace Dodi;
#include "handbook/Event.h"

namespace Minigames::Screws {
#include "handbook/Repair.h"
}

namespace {

std::string Handbook() { return *Engine::Files::Read("ARCHITECTURE.md"); }

/// Plays the event of the example.
namespace Followed {

struct LanternsWindow : BaseFrame {};

/// Game with the example's event. Its content files come from the handbook, too, with the least that they need.
struct GameWithFeatures : ::GameWithFeatures {
    // Inside Followed, the plain name GameWithFeatures means this struct, also for the code of
    // EventTest.h. The order matters: types are registered first, then the files are written, then
    // the config is loaded, and the game opens last.
    explicit GameWithFeatures(std::vector<std::string> configs) : ::GameWithFeatures(std::move(configs)) {
        app.content.configs.Add<LanternsConfig>();
        app.content.components.Add<LanternsWindow>();
        app.content.standIns.Add<LanternsWindow>("Frames/LanternsWindow");
        const std::string text = Handbook();
        // Matches a table row that has a path with "lanterns" in its first cell and an object in
        // braces later in the same row, both in backticks. The path becomes the file's name below
        // the content folder, the object its text.
        const std::regex file(R"(\n\| `([^`]*lanterns[^`]*\.json)` \|[^\n]*?`(\{[^`]*\})`)");
        for (std::sregex_iterator found(text.begin(), text.end(), file), end; found != end; ++found)
            Engine::Files::Write(TestApplication::Folder() + "/content/" + found->str(1), found->str(2));
        config = app.content.Load<Engine::Config>("features/lanterns/LanternsConfig");
        // The first function registers the save record, the second adds the controller that works
        // with it.
        testFeatures = {[](StorageManager& storage) { storage.RegisterStorageType<LanternsSave>(); },
                        [this](MainManager& manager) {
                            manager.features.AddFeature<LanternsController>(
                                manager, dynamic_cast<const LanternsConfig&>(*config));
                        }};
        Open();
    }
    // Members are destroyed before the base class, so the game is closed here, while `config`
    // still exists.
    ~GameWithFeatures() override { Close(); }

    // Tests change this object in place; the next Open() hands it to a new controller.
    std::shared_ptr<Engine::Config> config;
};

#include "handbook/EventTest.h"

// With the lock at level 3 and the start at level 5, level 2 shows nothing, level 4 only the
// locked button, and level 5 the running event.
TEST_F(Lanterns, ShowTheirLockBeforeTheyBegin) {
    auto& levels = dynamic_cast<LanternsConfig&>(*config);
    levels.UnlockTriggerData.Match3LevelIndex = 3;
    levels.StartEventTriggerData.Match3LevelIndex = 5;
    Save<LanternsSave>() = {}; // the event began when the game was opened
    for (const int level : {2, 4, 5}) {
        SCOPED_TRACE(level);
        game->progress.SetLevelNumber(level);
        Open();
        ComeHome();
        auto* lanterns = game->features.FindFeature<LanternsController>();
        EXPECT_EQ(bool(lanterns->Unlockable()), level >= 3) << "the button must be announced";
        EXPECT_EQ(lanterns->GetProgress().IsRunning, level >= 5);
    }
}

TEST_F(Lanterns, StartAlthoughTheServerDoesNotKnowThem) {
    Close();
    ZephOnline::RemoteFeaturesContainer configs({std::dynamic_pointer_cast<LanternsConfig>(config)});
    EXPECT_NO_THROW(configs.SyncConfigs(*Engine::Json::Parse(R"({"Another": {}})"), {}))
        << "configs without this event must not be refused as a whole";
    EXPECT_TRUE(LanternsConfig::Instance());
}

} // namespace Followed

/// Each command in the script of the handbook must work.
TEST_F(GameWithFeatures, ScriptFromTheHandbookWorks) {
    const std::string handbook = Handbook(), before = "game --input try.txt\n";
    // If the text is missing, find() returns npos and the sum wraps around to one less than the
    // length of `before`, so the next check fails.
    const std::size_t begin = handbook.find(before) + before.size();
    ASSERT_GT(begin, before.size()) << "the handbook has no example of a script";
    Engine::Hand hand;
    int pictures = 0; // pictures are only counted
    const auto countPicture = [&](auto) -> Engine::RoutineOf<std::string> {
        ++pictures;
        co_return "";
    };
    hand.Add("picture", 1, countPicture);
    hand.Add("strip", 3, countPicture);
    ComeHome();
    // The script ends at the closing fence of its code block.
    Follow(hand, handbook.substr(begin, handbook.find("```", begin) - begin));
    EXPECT_EQ(pictures, 2);
}

} // namespace
