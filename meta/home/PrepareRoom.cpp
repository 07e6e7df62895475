#include "meta/home/PrepareRoom.h"

#include "app/downloads/AssetManager.h"
#include "app/network/InternetManager.h"
#include "engine/scene/Scenes.h"
#include "meta/MainManager.h"
#include "meta/quests/MetagameManager.h"
#include "rooms/config/RoomsData.h"
#include "ui/frames/UiManager.h"
#include "ui/windows/LoadProgressWindow.h"
#include "ui/windows/MessageWindow.h"

namespace Dodi {

Engine::RoutineOf<bool> PrepareRoom(MainManager& game, RoomType room) {
    const auto& labels = game.meta.Rooms()[room].AddressableAssetLabels;
    const std::int64_t missing = game.assets.GetDownloadSize(labels), all = game.assets.GetWholeSize(labels);
    if (missing == 0) co_return true;
    const auto shareOf = [all](std::int64_t left) { // some has come since he is at home
        return static_cast<float>(all - left) / static_cast<float>(all);
    };

    const auto isClosed = std::make_shared<bool>(false);
    const auto close = [isClosed] { *isClosed = true; };
    if (game.internet.IsInternetAvailable()) {
        const auto begin = [share = shareOf(missing)](const LoadProgressWindow* window) {
            if (window) window->SetProgress(share);
        };
        game.ui.Windows->Show<LoadProgressWindow>("LoadProgressWindow", ShowingQueueType::ReplaceServed, begin, close);
        game.assets.DownloadAssetsByLabels(Base::NameOf(room), labels); // once for all who wait for it
    } else {
        MessageWindow::Open(MessageType::NoInternetConnection, close); // the rest may be on its way all the same
    }
    for (;;) {
        co_await Engine::RealSeconds(0.3);
        if (*isClosed) break;
        const std::int64_t left = game.assets.GetDownloadSize(labels);
        if (left == 0) {
            game.ui.Windows->Hide();
            co_return true;
        }
        if (const auto* window = dynamic_cast<LoadProgressWindow*>(game.ui.Windows->Served()))
            window->SetProgress(shareOf(left), all - left, all);
    }
    co_return game.assets.GetDownloadSize(labels) == 0;
}

} // namespace Dodi
