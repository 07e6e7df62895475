/*
 * Answers questions about the content of a room and starts its download, passing each call on to
 * the asset manager with the room's labels or id.
 */
#include "meta/home/RoomPackages.h"

#include "app/downloads/AssetManager.h"
#include "engine/app/Log.h"
#include "meta/MainManager.h"
#include "meta/quests/MetagameManager.h"
#include "rooms/config/RoomsData.h"

namespace Dodi {

RoomPackages::RoomPackages(const MainManager& game, RoomType room)
    : assets(game.assets), id(Base::NameOf(room)), labels(game.meta.Rooms()[room].AddressableAssetLabels) {}

bool RoomPackages::AreDownloaded() const { return assets.GetDownloadSize(labels) == 0; }

void RoomPackages::Download(std::function<void()> onAttemptFailed) const {
    const bool isStarted = assets.DownloadAssetsByLabels(id, labels, {}, {}, std::move(onAttemptFailed));
    // Nothing is logged if the start was refused but no bytes are left to download.
    if (!isStarted && !AreDownloaded()) Engine::Log::Message("Room " + id + " already loading");
}

bool RoomPackages::FitOnDevice() const { return assets.HasSpaceFor(labels); }
std::int64_t RoomPackages::TotalBytes() const { return assets.GetTotalSize(labels); }
// With 100 bytes in total and 30 still to load, this gives 70.
std::int64_t RoomPackages::DownloadedBytes() const { return TotalBytes() - assets.GetDownloadSize(labels); }
float RoomPackages::Progress() const { return assets.GetMultiLabelProgress(id); }

} // namespace Dodi
