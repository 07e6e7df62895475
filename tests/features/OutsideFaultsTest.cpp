/*
 * Puts the game through faults from outside and checks that the player keeps their progress,
 * pictures and a working game. The faults are made by hand: a file takes the place of the game's
 * folder, packages lie in a folder that acts as the server, and starts are broken off before home
 * is reached. FillDisk() and MakeRoomOnDisk() belong together in this order, because the second
 * puts back what the first has moved. Other tests listen to events or the log to check when
 * something happens.
 */
#include "app/configs/GameConfigs.h"
#include "app/economy/Currencies.h"
#include "app/storage/StorageManager.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/session/levels/Match3LevelManager.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/crafts/SavedCrafts.h"
#include "meta/home/Home.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/DodiMetaGame.h"
#include "minigames/framework/MinigameResult.h"
#include "tests/features/GameWithServer.h"

#include <filesystem>
#include <fstream>

using namespace Dodi;
using Engine::Json;

namespace {

/// Faults outside of the game, such as a full disk or wrong configs, must not cost the player anything.
struct OutsideFaults : GameWithServer {
    OutsideFaults() : GameWithServer({"LeaderboardsConfig"}) {}

    /// Starts the game, and returns when the remote configs have been applied, before the player is home. If the
    /// game is then started again, this start counts as a crash, unless the player has left the game meanwhile.
    void StartWithoutReachingHome() {
        Close();
        game.emplace(*sounds, AllFeatures(configs));
        // Read before Start(), which raises the counter: if it was 1, the wait below ends as soon
        // as it is 2.
        const int before = app.preferences.GetInteger("RemoteConfigStarts");
        game->Start();
        WaitFor([&] { return app.preferences.GetInteger("RemoteConfigStarts") > before; });
    }

    const std::string folder = TestApplication::Folder(), aside = folder + ".aside";
    void FillDisk() const { // with a file in place of their folder, no files can be written
        // The folder must be moved away before a file can take its name. Its content stays
        // complete under the other name until MakeRoomOnDisk().
        std::filesystem::rename(folder, aside);
        std::ofstream(folder) << "in the way";
    }
    void MakeRoomOnDisk() const {
        // The file must go first, since a folder can't be renamed to the name of an existing file.
        std::filesystem::remove(folder);
        std::filesystem::rename(aside, folder);
    }
};

/// The server offers a package of the shipped levels, made as the build makes it.
TEST_F(OutsideFaults, DownloadedLevelsAreUsed) {
    const std::string folder = app.settings.contentFolder + "/levels/",
                      serverFolder = TestApplication::Folder() + "/server";
    std::vector<std::string> chains;
    for (const auto& chain : CampaignChains()) {
        // Every package starts with a file that is not a level, to show that such files are passed
        // over.
        std::vector<std::pair<std::string, std::string>> levels{{"notes.bytes", "no level"}};
        for (auto& level : Engine::Files::List(folder + chain, ".bytes"))
            levels.emplace_back(level, *Engine::Files::Read(folder + chain + "/" + level));
        // Only the note is in the list, so this chain has no shipped levels and gets no package.
        if (levels.size() == 1) continue;
        // The 99 in the path is the version that the manifest names below. With the version "1" of
        // the request it becomes "1.99".
        Engine::Files::Write(serverFolder + "/prod/1/99/Android/" + chain + "_levels_pack.bundle",
                             Engine::Archive::Pack(levels));
        chains.push_back(chain);
    }
    Engine::Files::Write(serverFolder + "/prod/1/LEVELS_MANIFEST.manifest",
                         Puzzle::Match3::LevelsManifest{99, chains, "new"}.ToJson());
    app.web.readsFiles = true;
    bool haveLevelsChanged = false;
    const auto listening = game->levels.LevelsChanged.Subscribe([&] { haveLevelsChanged = true; });
    // Kept from before the update, to show afterwards that the campaign still begins with the same
    // level.
    const std::string firstLevel = game->campaign.LevelUid(1);
    ASSERT_FALSE(chains.empty());
    game->levels.LookForUpdates({.host = "file://" + serverFolder, .version = "1", .chains = chains});
    // Resets the flag as well, so that the wait below ends only with the next change, the one from
    // the downloaded package.
    EXPECT_TRUE(std::exchange(haveLevelsChanged, false))
        << "the levels must be read again at once, since an earlier run may have downloaded some";
    WaitFor([&] { return haveLevelsChanged; });
    EXPECT_EQ(game->levels.LevelsVersion(), "1.99");
    EXPECT_EQ(game->campaign.LevelUid(1), firstLevel) << "files with other names must not be taken for levels";
    EXPECT_TRUE(game->levels.Preview(firstLevel));
}

TEST_F(OutsideFaults, ProgressIsSavedFirstWhenThePlayerLeaves) {
    game->currencies.AddHardCurrency(7, ExpenseType::Free, "test");
    bool isSaved = false, wasSavedBefore = false, areNotificationsRegistered = false;
    const auto saving = game->storage.StorageSaved.Subscribe([&](auto&) { isSaved = true; });
    // Only the first such message counts: the exchange sets the flag at once, so later messages
    // can't overwrite what was known at that moment.
    const auto registering = Engine::Log::Written().Subscribe([&](auto, const std::string& text, auto&) {
        if (text.starts_with("Register notification") && !std::exchange(areNotificationsRegistered, true))
            wasSavedBefore = isSaved;
    });
    app.Pause();
    EXPECT_TRUE(areNotificationsRegistered && wasSavedBefore)
        << "the progress must be saved before the notifications are registered";
}

TEST_F(OutsideFaults, FullDiskIsReportedAndTheGameContinues) {
    const auto isWindowShown = [this] { return game->ui.FindActiveFrame("DiskFullWindow") != nullptr; };
    const auto win = [this] {
        game->currencies.AddHardCurrency(7, ExpenseType::Free, "test");
        PlayLevel();
        ComeHome();
        game->ui.HideActiveFrame("TasksWindow");
        Play(2);
    };
    WaitFor([this] { return game->CurrentHome; });
    // The second round shows that the warning comes again for a new fault, after the disk had room
    // in between.
    for (int time = 0; time < 2; ++time) {
        FillDisk();
        // Opens a window before the failing save, so that the warning has to wait until it is
        // hidden.
        game->CurrentHome->ShowQuestsWindow();
        game->storage.Save();
        Play(1);
        EXPECT_FALSE(isWindowShown()) << "the warning must not cover another window";
        game->ui.Windows->Hide();
        Play(1);
        ASSERT_TRUE(isWindowShown());
        Touch("acceptButton");
        // Goes on playing while the disk is still full, with a currency change, a level and the
        // way home, none of which may bring the warning back.
        win();
        EXPECT_TRUE(game->CurrentHome && !isWindowShown()) << "the player must be told only once";
        MakeRoomOnDisk();
        win();
        EXPECT_FALSE(isWindowShown());
    }
    // Includes the coins won while the disk was full, which must still be there after the restart.
    const int coins = game->currencies.GetHardCurrency();
    Kill();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins);
    // Now the disk is full before the game opens, so the warning is awaited among the technical
    // windows.
    FillDisk();
    Open();
    WaitFor([this] { return game->technicalWindows.Find(TechnicalWindow::DiskFull); });
    // Puts the folder back, so that what runs next can use it again.
    MakeRoomOnDisk();
}

TEST_F(OutsideFaults, PicturesOfCraftsOutliveAFullDisk) {
    const auto picture =
        QuonMinigames::FinalRenderedResult::RenderedSprite::Whole(std::make_shared<Engine::Texture>(8, 8));
    QuonMinigames::MinigameResult result;
    result.FinalRenderedResult = {{{.Shadow = picture, .Subject = picture}}};
    SavedCrafts crafts;
    FillDisk();
    crafts.SaveResult("vase", "", result);
    // The pictures can't be written now, so unloading must not drop the only copy.
    crafts.UnloadPictures("vase", 1); // the player leaves home
    EXPECT_EQ(crafts.LoadPictures("vase", 1).size(), 1u);
    MakeRoomOnDisk();
    crafts.UnloadPictures("vase", 1);
    // A new object has no pictures in memory, so it can only find them on the disk.
    EXPECT_EQ(SavedCrafts().LoadPictures("vase", 1).size(), 1u)
        << "the pictures must be saved when the disk has room again";
}

TEST_F(OutsideFaults, ConfigThatCrashesTheGameTwiceIsIgnored) {
    const int shippedCoins = game->currencies.GetHardCurrency();
    const auto baseData = app.content.Load<BaseDataConfig>("meta/BaseDataConfig");
    // A copy of the shipped values, because the server's config is applied to the loaded object
    // itself.
    const Json shipped = baseData->SerializeToJToken();
    const auto open = [this] {
        Open();
        WaitFor([this] { return game->CurrentHome; });
        // The start counts as successful once the counter is gone. Returning earlier would let the
        // next start see this one as a crash.
        app.RunUntil([this] { return !app.preferences.Has("RemoteConfigStarts"); }, 0.05);
        return game->currencies.GetHardCurrency();
    };
    LetServerConfigure(R"({"BaseData": {"HardCurrencyDefault": 777}})");
    for (int start = 0; start < 3; ++start) EXPECT_EQ(open(), 777);
    for (int start = 0; start < 2; ++start) { // the player leaves while the game is loading
        StartWithoutReachingHome();
        app.Pause();
        app.Resume();
    }
    // Removes the 777 from the loaded object, so that the next start only has it if the server's
    // config is applied again.
    baseData->TryDeserialize(shipped, ZephOnline::FeatureConfigSource::BuildCache);
    ASSERT_EQ(open(), 777) << "leaving during the start must not count as a crash";
    // Without the pause of the loop above, these two starts count as crashes.
    for (int start = 0; start < 2; ++start) StartWithoutReachingHome();
    // Restores the config, which a real restart would create again
    baseData->TryDeserialize(shipped, ZephOnline::FeatureConfigSource::BuildCache);
    EXPECT_EQ(open(), shippedCoins)
        << "after two failed starts, the shipped config must be used, though the server sends the other one again";
    // Only the config that failed is ignored. One with other content gets a new chance.
    LetServerConfigure(R"({"BaseData": {"HardCurrencyDefault": 778}})");
    EXPECT_EQ(open(), 778);
}

} // namespace
