/*
 * Tells whether a room's packages are on the device, and runs at most one download per room at a
 * time. `processes` is the shared state: StartRoomDownload adds an entry, the download's callbacks
 * update it, and the end of the download removes it. While the entry exists the room counts as not
 * ready.
 */
#include "rooms/downloads/RoomAddressableLoader.h"

#include "rooms/config/RoomsData.h"

#include <algorithm>

namespace Dodi {

bool RoomAddressableLoader::IsReadyToShowRoom(RoomType room) const {
    // A room that Main does not have needs no download and counts as ready. StartRoomDownload
    // relies on this: past its check, Find can't return null.
    const RoomPrefab* content = rooms[BranchType::Main].Find(room);
    return !IsRoomDownloadStarted(room) &&
           (!content || std::ranges::none_of(content->AddressableAssetLabels, [&](const std::string& label) {
               return downloads.CheckDownloadByLabel(label);
           }));
}

RoomDownloadProcess* RoomAddressableLoader::FindDownload(RoomType room) const {
    const auto process = processes.find(room);
    return process == processes.end() ? nullptr : process->second.get();
}

float RoomAddressableLoader::GetRoomLoadProgress(RoomType room) const {
    const RoomDownloadProcess* process = FindDownload(room);
    // Also 0 for a room that is ready, so 0 does not mean that something is still to come.
    return process ? process->progress : 0;
}

RoomDownloadProcess* RoomAddressableLoader::StartRoomDownload(RoomType room) {
    if (RoomDownloadProcess* running = FindDownload(room)) return running;
    if (IsReadyToShowRoom(room)) return nullptr;
    // The callbacks share ownership, so the process survives its removal from the map while OnDone
    // is being raised. Callers get a plain pointer and should not keep it beyond OnDone.
    const auto process = processes[room] = std::make_shared<RoomDownloadProcess>();
    downloads.DownloadAssetsByLabels({
        .labels = rooms[BranchType::Main].Find(room)->AddressableAssetLabels,
        .onProgress =
            [process](float share, std::int64_t bytes, std::int64_t allBytes) {
                process->progress = share;
                process->OnProgress.Raise(share, bytes, allBytes);
            },
        .onAttemptFailed = [process] { process->OnAttemptFailed.Raise(); },
        .onDone =
            [this, process, room] {
                processes.erase(room); // who is told finds the room ready
                process->OnDone.Raise();
            },
    });
    return process.get();
}

} // namespace Dodi
