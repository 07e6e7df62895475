/*
 * Plays a second session of the game against canned server answers, deletes the account through
 * the settings, and checks what remains. The ids have to be collected before the deletion, and the
 * files are searched only after the confirmed reboot has made the app quit.
 */
#include "app/storage/CommonStorage.h"
#include "engine/files/Files.h"
#include "engine/ui/Button.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/notifications/NotificationManager.h"
#include "tests/features/GameWithServer.h"

#include <filesystem>

using namespace Dodi;
using Modules::General::SystemNotifications;

namespace {

struct DeletedAccount : GameWithServer {
    DeletedAccount() : GameWithServer({}) {
        // These answers are in place before the game is opened again, so that session can already
        // use them.
        answers.insert({{"/saves/delete", "null"}, {"/saves/meta", R"({"hasSave":false})"}, {"/versions", "null"}});
        game->progress.SetLevelNumber(80); // with most events
        Open();                            // there are no notifications in the first session
        WaitFor([this] { return game->CurrentHome; });
        ComeHome();
        CloseWindows();
    }
    void Press(TechnicalWindow window) {
        WaitFor([&] { return game->technicalWindows.Find(window); });
        game->technicalWindows.Find(window)->yesButton->Press();
        Play(1);
    }
    // Copies the text under the lock, so the caller can examine it after the lock is released.
    std::string Requests() {
        const std::lock_guard lock(access);
        return requestedPaths;
    }
};

TEST_F(DeletedAccount, LeavesNothingBehind) {
    app.Pause();
    // Without this, the check for an empty schedule at the end could pass although nothing was
    // ever scheduled.
    EXPECT_FALSE(SystemNotifications::Instance().Scheduled.empty());
    app.Resume(); // from now on there is a log, which names the player
    const std::string ids[] = {Save<CommonStorage>().UserId, game->online.Authorization().UserID(),
                               game->online.Authorization().PublicID()};
    game->ui.Tabs->ShowTab("SettingsScreen");
    Play(1);
    Touch("Delete");
    Press(TechnicalWindow::DeleteAccountDescription);
    Press(TechnicalWindow::DeleteAccountDialog);
    WaitFor([this] { return game->technicalWindows.Find(TechnicalWindow::RebootRequest); });
    // Gives delayed requests a minute to show up: a later path would follow "/saves/delete " and
    // change the ending.
    Play(60);
    EXPECT_THAT(Requests(), testing::EndsWith("/saves/delete ")) << "no request may follow the deletion of the account";
    Press(TechnicalWindow::RebootRequest);
    ASSERT_TRUE(app.IsQuitting());
    EXPECT_TRUE(SystemNotifications::Instance().Scheduled.empty());
    // Entries that yield no content count as empty text, which contains none of the ids unless an
    // id is itself empty.
    for (auto& file : std::filesystem::recursive_directory_iterator(TestApplication::Folder()))
        for (auto& id : ids)
            EXPECT_THAT(Engine::Files::Read(file.path()).value_or(""), testing::Not(testing::HasSubstr(id)))
                << "the deleted player's id is still in " << file.path();
}

} // namespace
