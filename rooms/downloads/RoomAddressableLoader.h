#pragma once

#include "base/Function.h"
#include "base/Signal.h"
#include "rooms/config/RoomType.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Dodi {

class RoomsData;

/// Brings parts of the game that were not shipped with it. They are known by labels.
class ILabelDownloads {
public:
    struct Request {
        std::vector<std::string> labels;
        std::function<void(float share, std::int64_t bytes, std::int64_t allBytes)> onProgress;
        std::function<void()> onAttemptFailed; // it goes on trying
        std::function<void()> onDone;          // in a later frame
    };

    virtual ~ILabelDownloads() = default;
    /// Whether something of it is not on the device yet.
    virtual bool CheckDownloadByLabel(const std::string& label) = 0;
    virtual void DownloadAssetsByLabels(Request request) = 0;
};

/// The download of one room, while it lasts.
struct RoomDownloadProcess {
    float progress = 0;
    Base::Signal<float, std::int64_t /*bytes*/, std::int64_t /*of all*/> OnProgress;
    Base::Signal<> OnAttemptFailed;
    /// The room can be shown.
    Base::Signal<> OnDone;
};

/// Sees to it that rooms are on the device before they are shown.
class RoomAddressableLoader {
public:
    /// Both must live longer.
    RoomAddressableLoader(ILabelDownloads& downloads, const RoomsData& rooms) : downloads(downloads), rooms(rooms) {}

    bool IsReadyToShowRoom(RoomType room) const;
    /// The download that is under way, or a new one, to listen to; null for a room that is ready.
    RoomDownloadProcess* StartRoomDownload(RoomType room);
    /// Null when the room is not being downloaded.
    RoomDownloadProcess* FindDownload(RoomType room) const;
    bool IsRoomDownloadStarted(RoomType room) const { return FindDownload(room) != nullptr; }
    float GetRoomLoadProgress(RoomType room) const;

private:
    ILabelDownloads& downloads;
    const RoomsData& rooms;
    std::map<RoomType, std::shared_ptr<RoomDownloadProcess>> processes;
};

} // namespace Dodi
