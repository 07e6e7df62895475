#include "meta/home/PrepareRoom.h"

#include "app/downloads/AssetManager.h"
#include "app/features/FeaturesManager.h"
#include "engine/app/Application.h"
#include "engine/net/Web.h"
#include "engine/scene/Scenes.h"
#include "meta/MainManager.h"
#include "meta/quests/MetagameManager.h"
#include "rooms/config/RoomsData.h"
#include "ui/frames/UiManager.h"
#include "ui/windows/LoadProgressWindow.h"
#include "ui/windows/MessageWindow.h"

#include <algorithm>

namespace Dodi {

Engine::RoutineOf<bool> PrepareRoom(MainManager& game, RoomType room) {
    const auto& labels = game.meta.Rooms()[room].AddressableAssetLabels;
    const IAssetDownloads& downloads = game.features.Downloads;
    const std::int64_t total = downloads.GetDownloadSize(labels);
    if (total == 0) co_return true;

    const auto isClosed = std::make_shared<bool>(false);
    const auto close = [isClosed] { *isClosed = true; };
    if (Engine::App().web.IsOnline()) {
        const auto begin = [](LoadProgressWindow* window) {
            if (window) window->SetProgress(0); // how much there is to load comes in a moment
        };
        game.ui.Windows->Show<LoadProgressWindow>("LoadProgressWindow", ShowingQueueType::ReplaceServed, begin, close);
        game.assets.DownloadAssetsByLabels(Base::NameOf(room), labels); // once for all who wait for it
    } else {
        MessageWindow::Open(MessageType::NoInternetConnection, close); // the rest may be on its way all the same
    }
    for (std::int64_t left = total; !*isClosed; left = downloads.GetDownloadSize(labels)) {
        if (left == 0) {
            game.ui.Windows->Hide();
            co_return true;
        }
        const std::int64_t done = std::max<std::int64_t>(total - left, 0);
        if (const auto* window = dynamic_cast<LoadProgressWindow*>(game.ui.Windows->Served()))
            window->SetProgress(static_cast<float>(done) / static_cast<float>(total), done, total);
        co_await Engine::RealSeconds(0.3);
    }
    co_return downloads.GetDownloadSize(labels) == 0;
}

} // namespace Dodi
