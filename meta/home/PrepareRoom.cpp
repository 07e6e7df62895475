/*
 * Downloads the content of a room behind a progress window. PrepareRoom() returns at once if
 * nothing is missing; otherwise it opens a window, starts the download if there is internet, and
 * then polls the packages until they are complete or the window is closed.
 */
#include "meta/home/PrepareRoom.h"

#include "app/network/InternetManager.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "meta/MainManager.h"
#include "meta/home/RoomPackages.h"
#include "ui/frames/UiManager.h"
#include "ui/windows/LoadProgressWindow.h"
#include "ui/windows/MessageWindow.h"

namespace Dodi {

/// Returns what keeps the download from going on, or an empty text.
static std::string ReasonToWait(const MainManager& game, const RoomPackages& packages) {
    // A full device is reported first, even if the internet is missing too.
    if (!packages.FitOnDevice()) return Engine::Translate("download.diskFull");
    return game.internet.IsInternetAvailable() ? "" : Engine::Translate("technical.InternetNeeded.text");
}

Engine::RoutineOf<bool> PrepareRoom(MainManager& game, RoomType room) {
    const RoomPackages packages(game, room);
    if (packages.AreDownloaded()) co_return true;
    // Shared with the window's callback, which may run after this routine has ended.
    const auto isClosed = std::make_shared<bool>(false);
    const auto close = [isClosed] { *isClosed = true; };
    if (game.internet.IsInternetAvailable()) {
        const auto showProgress = [packages](const LoadProgressWindow* window) {
            if (window) window->SetProgress(packages.Progress()); // a part may have been downloaded in the background
        };
        game.ui.Windows->Show<LoadProgressWindow>("LoadProgressWindow", ShowingQueueType::ReplaceServed, showProgress,
                                                  close);
        packages.Download();
    } else {
        MessageWindow::Open(MessageType::NoInternetConnection, close); // a running download may still finish
    }
    for (;;) {
        co_await Engine::RealSeconds(0.3);
        if (*isClosed) break;
        if (packages.AreDownloaded()) {
            game.ui.Windows->Hide();
            co_return true;
        }
        // Null while another window is in front, such as the message about the missing connection.
        if (const auto* window = dynamic_cast<LoadProgressWindow*>(game.ui.Windows->Served())) {
            window->SetProgress(packages.Progress(), packages.DownloadedBytes(), packages.TotalBytes());
            window->SetQuotes(ReasonToWait(game, packages));
        }
    }
    // The download may have finished since the last check, so a closed window doesn't have to mean
    // false.
    co_return packages.AreDownloaded();
}

} // namespace Dodi
