#include "app/economy/Currencies.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Random.h"
#include "engine/content/Json.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "sdk/device/TargetSettings.h"
#include "tests/features/GameWithFeatures.h"
#include "tests/sdk/KilledProcess.h"
#include "ui/states/GameStateManager.h"

#include <cstdlib>
#include <sys/mman.h>

using namespace Dodi;

namespace {

/// Ends the game at random moments, as an empty battery or a lack of memory does. Each act has a number in two records
/// that nothing else changes, so that saves can be told apart. The environment variable KILLS sets how often the game
/// is killed.
struct KilledGame : GameWithFeatures {
    Base::Random random{1};
    /// Number of the last act that is known to be saved, in memory shared with the process that is killed.
    int& lastSavedAct =
        *static_cast<int*>(mmap(nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));

    KilledGame() : GameWithFeatures({"BattlePassFeatureConfig", "PinataConfig"}) {}
    ~KilledGame() override { munmap(&lastSavedAct, sizeof(int)); }

    int& ActNumber() { return Save<CommonStorage>().GameLaunchId; }
    static int ActNumberIn(const Engine::Json& save) {
        return static_cast<int>(save["Common"]["GameLaunchId"].Integer());
    }
    void Act() {
        Save<ReferrerStorage>().Referrer = std::to_string(++ActNumber());
        game->storage.MarkForSaving<CommonStorage>();
        game->storage.MarkForSaving<ReferrerStorage>();
        auto* const level = game->levels.CurrentGame();
        switch (random.Integer(0, 6)) {
        case 0: game->currencies.AddHardCurrency(5, ExpenseType::Free, "test"); break;
        case 1: game->storage.Flush(); break;
        case 2: app.Pause(), app.Resume(); break;
        case 3: game->states.SwitchToState(level ? GameState::Design : GameState::Match3); break;
        case 4:
            if (level) level->Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
            break;
        default: Play(0.05 * random.Integer(1, 10));
        }
    }
    Engine::Json LoadSave() const {
        SaveFile file(app.settings.dataFolder + "/storage.json", Modules::General::TargetSettings::Instance().saveKey);
        const auto json = Engine::Json::Parse(file.Load());
        return json ? *json : Engine::Json();
    }
};

TEST_F(KilledGame, ContinuesFromItsLastCheckpoint) {
    const char* const setting = std::getenv("KILLS");
    const int kills = setting ? std::atoi(setting) : 30, killsPerRestart = 10;
    const std::string player = Save<CommonStorage>().UserId;
    int killsWithNewSave = 0;
    for (int kill = 0; kill < kills; ++kill) {
        game->storage.Save();
        lastSavedAct = ActNumber();
        random = Base::Random(static_cast<std::uint64_t>(kill));
        // Plays on in a child process, until this number of system calls
        RunUntilSystemCall(random.Integer(1, 600), [this] {
            const auto saving = game->storage.StorageSaved.Subscribe(
                [this](auto& text) { lastSavedAct = ActNumberIn(*Engine::Json::Parse(text)); });
            for (int i = 0; i < 200; ++i) Act();
        });
        const Engine::Json save = LoadSave();
        const int act = ActNumberIn(save);
        ASSERT_EQ(save["Common"]["UserId"].Text(), player) << "kill " << kill << " has damaged the save";
        ASSERT_GE(act, lastSavedAct) << "kill " << kill << " has taken away saved progress";
        if (act != ActNumber()) {
            ++killsWithNewSave;
            ASSERT_EQ(save["Referrer"]["Referrer"].Text(), std::to_string(act))
                << "the records of the save are of different moments after kill " << kill;
        }
        if (kill % killsPerRestart != killsPerRestart - 1) continue;

        const int coins = static_cast<int>(save["User"]["HardCurrency"].Integer());
        Close(); // this process has not played the killed game
        Open();
        ASSERT_TRUE(game->CurrentHome) << "the game does not start after kill " << kill;
        EXPECT_EQ(Save<CommonStorage>().UserId, player);
        EXPECT_GE(ActNumber(), act);
        EXPECT_GE(game->currencies.GetHardCurrency(), coins);
    }
    EXPECT_GT(killsWithNewSave, kills / 2) << "too few of the killed games had saved anything";
}

} // namespace
