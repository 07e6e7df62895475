/*
 * Moves the player's save between the game and the server. Each request struct names its process
 * and, as `Data`, the type of the answer that `Send` hands to a callback, empty if there is none.
 * `SendData` uploads the compressed JSON first; the answer lists the pictures that the server
 * lacks, and several chains of `UploadNext` then work through one shared queue of their ids.
 * `GetAllStoredBinaries` loads pictures in the same way with `DownloadNext`. A chain sends its
 * next request when the last one is answered, and the callbacks keep the shared queue alive.
 */
#include "online/services/Storage.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/files/Base64.h"
#include "engine/time/Clock.h"
#include "online/network/Packing.h"

#include <algorithm>

namespace ZephOnline {

namespace {

// The values from GetSave to SendBinary count on from 1, so they are 2 to 5. A new value placed
// among them would renumber those after it.
enum class StorageProcess { GetSaveMeta = 1, GetSave, SendSave, GetBinary, SendBinary, DeleteAllSaves = 100 };
ENUM_NAMES(StorageProcess, GetSaveMeta, GetSave, SendSave, GetBinary, SendBinary, DeleteAllSaves);

struct GetSaveMetaRequest : NoData {
    static constexpr auto ProcessType = StorageProcess::GetSaveMeta;
    using Data = StoredMetaData;
};

struct GetSaveRequest {
    static constexpr auto ProcessType = StorageProcess::GetSave;
    using Data = StoredData;
    int saveVersion;
    void Describe(Base::Fields& f) { FIELDS(f, saveVersion); }
};

// Answer to a sent save. If `hasMoreProgressiveVersion` is set, the save was rejected and the ids
// are not used.
struct AbsentBinaryData {
    std::vector<std::string> absentBinarySaveIds;
    bool hasMoreProgressiveVersion = false;
    void Describe(Base::Fields& f) { FIELDS(f, absentBinarySaveIds, hasMoreProgressiveVersion); }
};

struct SendSaveRequest {
    static constexpr auto ProcessType = StorageProcess::SendSave;
    using Data = AbsentBinaryData;
    int saveVersion;
    // UTC ticks at the moment when `SendData` builds the request.
    std::int64_t clientTime;
    Bytes data;
    std::vector<BinaryInfo> binarySaves;
    void Describe(Base::Fields& f) { FIELDS(f, saveVersion, clientTime, data, binarySaves); }
};

struct GetBinaryRequest {
    static constexpr auto ProcessType = StorageProcess::GetBinary;
    using Data = StoredBinaryData;
    std::string id;
    void Describe(Base::Fields& f) { FIELDS(f, id); }
};

struct SendBinaryRequest : StoredBinaryData {
    static constexpr auto ProcessType = StorageProcess::SendBinary;
    using Data = NoData;
};

struct DeleteAllSavesRequest : NoData {
    static constexpr auto ProcessType = StorageProcess::DeleteAllSaves;
    using Data = NoData;
};

/// Returns how many requests run at the same time.
std::size_t ParallelRequests(std::size_t count, int threads) {
    // At least one request runs even if the setting is 0 or negative, but never more than there
    // are items: with 3 threads, 5 items give 3, 2 items give 2 and none give 0.
    return std::min(count, static_cast<std::size_t>(std::max(threads, 1)));
}

} // namespace

void StorageConfig::Describe(Base::Fields& f) {
    ZephOnlineFeatureConfig::Describe(f);
    FIELDS(f, DeferredSendingDelay, DownloadThreads, UploadThreads);
}

std::string Bytes::ToText() const { return Engine::ToBase64(content); }

std::optional<Bytes> Bytes::FromText(std::string_view text) {
    auto content = Engine::FromBase64(text);
    return content ? std::optional(Bytes{*std::move(content)}) : std::nullopt;
}

void StoredMetaData::Describe(Base::Fields& f) { FIELDS(f, hasSave, saveVersion, createdAt, patches); }

void StoredData::Describe(Base::Fields& f) { FIELDS(f, data, binarySaves, saveVersion, patches); }

void Storage::GetStoredMetaInfo(std::function<void(std::optional<StoredMetaData>)> onFinished) {
    Send(GetSaveMetaRequest(), std::move(onFinished));
}

void Storage::GetStored(int saveVersion,
                        std::function<void(std::optional<StoredData>, std::optional<std::string>)> onFinished) {
    Send(GetSaveRequest{saveVersion}, [onFinished = std::move(onFinished)](std::optional<StoredData> stored) {
        std::optional<std::string> json;
        // A damaged save and a missing one both give no JSON. The caller can tell them apart, as
        // `stored` is passed on in either case and has `data` only if the server sent some.
        if (stored && stored->data) {
            json = GZIPCompression::DecompressToString(stored->data->content);
            if (json && HasTooManyValues(*json)) json.reset();
            if (!json) Engine::Log::Error("The save from the server is damaged");
        }
        onFinished(std::move(stored), std::move(json));
    });
}

/// Ids of pictures that remain to be sent or loaded.
struct Storage::Queue {
    std::deque<std::string> ids;

    // The queue must not be empty.
    std::string Next() {
        std::string id = std::move(ids.front());
        ids.pop_front();
        return id;
    }
};

void Storage::SendData(const std::string& jsonData, std::vector<BinaryInfo> binarySaves, int saveVersion) {
    if (jsonData.size() > GZIPCompression::MaxBytes)
        return Engine::Log::Error("The save is not sent to the server: it is too large to be read again");
    const SendSaveRequest request{saveVersion,
                                  Engine::App().clock.UtcTicks(),
                                  {GZIPCompression::CompressString(jsonData)},
                                  std::move(binarySaves)};
    Send(request, [this, saveVersion](std::optional<AbsentBinaryData> answer) {
        // Without an answer, `lastSendSaveVersion` keeps its value, so the save does not count as
        // accepted.
        if (!answer) return;
        // The rejection does not say which version the server has, so a second request asks for
        // it. `onNewerSave` is called only if that answer names a version.
        if (answer->hasMoreProgressiveVersion) // the server has rejected this save
            return GetStoredMetaInfo([this](const std::optional<StoredMetaData>& meta) {
                if (meta && meta->hasSave && meta->saveVersion) onNewerSave(*meta->saveVersion);
            });
        // Set before the pictures are sent: it tells that the save was accepted, not that its
        // pictures have arrived.
        lastSendSaveVersion = saveVersion;
        auto& ids = answer->absentBinarySaveIds;
        const auto queue = std::make_shared<Queue>(Queue{{ids.begin(), ids.end()}});
        // The count is fixed before the first call, because `UploadNext` takes ids out of the
        // queue. Later calls may find it empty, and then do nothing.
        for (std::size_t count = ParallelRequests(ids.size(), config.UploadThreads); count > 0; --count)
            UploadNext(queue);
    });
}

void Storage::UploadNext(const std::shared_ptr<Queue>& queue) {
    // Skips pictures that the game no longer has, and returns after the first one it can send, so
    // that each chain has one request at a time. The callback goes on whatever the answer was: a
    // picture that failed is not repeated, and does not hold up the others.
    while (!queue->ids.empty()) {
        const std::string id = queue->Next();
        if (auto content = getBinary(id))
            return Send(SendBinaryRequest{{id, {*std::move(content)}}}, [this, queue](auto&&) { UploadNext(queue); });
    }
}

// State shared by all chains of one `GetAllStoredBinaries` call.
struct Storage::Download : Queue {
    // Requests that were sent and not answered yet. No longer kept up to date after a failure.
    int pendingRequests = 0;
    std::function<void(const StoredBinaryData&)> onBinaryLoaded;
    std::function<void(bool)> onFinished;
    bool hasFailed = false;
};

void Storage::GetAllStoredBinaries(const std::vector<BinaryInfo>& binarySaves,
                                   std::function<void(const StoredBinaryData&)> onBinaryLoaded,
                                   std::function<void(bool)> onFinished) {
    // Without pictures no chain would start, and `onFinished` would not be called.
    if (binarySaves.empty()) return onFinished(true);
    const auto download = std::make_shared<Download>();
    download->onBinaryLoaded = std::move(onBinaryLoaded);
    download->onFinished = std::move(onFinished);
    for (auto& info : binarySaves) download->ids.push_back(info.id);
    for (std::size_t count = ParallelRequests(binarySaves.size(), config.DownloadThreads); count > 0; --count)
        DownloadNext(download);
}

void Storage::DownloadNext(const std::shared_ptr<Download>& download) {
    if (download->ids.empty()) return;
    ++download->pendingRequests;
    Send(GetBinaryRequest{download->Next()}, [this, download](const std::optional<StoredBinaryData>& binary) {
        // After a failure, answers to the other requests are dropped, so `onFinished` is not
        // called a second time.
        if (download->hasFailed) return;
        if (!binary) {
            download->hasFailed = true;
            return download->onFinished(false);
        }
        download->onBinaryLoaded(*binary);
        // Both conditions are needed: with one thread, no request is pending after each picture,
        // though ids may remain. With 4 pictures and 3 threads, the first answer lowers the count
        // to 2 and the fourth picture raises it to 3; the next answers lower it to 2, 1 and 0, and
        // only the last one reports success.
        if (--download->pendingRequests == 0 && download->ids.empty()) return download->onFinished(true);
        DownloadNext(download);
    });
}

void Storage::DeleteAllSaves(std::function<void(bool)> onFinish) {
    // The answer has no content, so its arrival alone means success.
    Send(DeleteAllSavesRequest(), [onFinish = std::move(onFinish)](auto answer) { onFinish(answer.has_value()); });
}

} // namespace ZephOnline
