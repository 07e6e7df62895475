#pragma once

#include "base/DateTime.h"
#include "online/network/Network.h"

#include <deque>
#include <vector>

namespace ZephOnline {

class StorageConfig : public ZephOnlineFeatureConfig {
public:
    float DeferredSendingDelay = 0.5f; // seconds between a change of the save and its upload
    int DownloadThreads = 3, UploadThreads = 3;

    void Describe(Base::Fields& f) override;
};

/// Binary data. Base64 in JSON.
struct Bytes {
    std::string content;

    std::string ToText() const;
    static std::optional<Bytes> FromText(std::string_view text);
};

/// Picture that belongs to a save.
struct BinaryInfo {
    std::string id, hash;
    void Describe(Base::Fields& f) { FIELDS(f, id, hash); }
};

/// Change of a save that was requested by the support team.
struct SavePatch {
    std::string Id, Operation;
    std::vector<std::string> Args;
    void Describe(Base::Fields& f) { FIELDS(f, Id, Operation, Args); }
};

struct StoredMetaData {
    bool hasSave = false;
    std::optional<int> saveVersion;
    std::optional<Base::DateTime> createdAt;
    std::vector<SavePatch> patches;
    void Describe(Base::Fields& f);
};

struct StoredData {
    std::optional<Bytes> data; // gzip, see GZIPCompression
    std::vector<BinaryInfo> binarySaves;
    int saveVersion = 0;
    std::vector<SavePatch> patches;
    void Describe(Base::Fields& f);
};

struct StoredBinaryData {
    std::string id;
    Bytes binaryData;
    void Describe(Base::Fields& f) { FIELDS(f, id, binaryData); }
};

/// Copies of the player's save on the server. The game decides when to send or load them.
class Storage : public ZephOnlineFeature {
public:
    /// Returns the content of a picture, or nothing if it does not exist.
    using BinaryGetter = std::function<std::optional<std::string>(const std::string& id)>;

    /// `onNewerSave` is called if the server has a save with more progress than the one that was sent, and gets its
    /// version.
    Storage(Network& network, const StorageConfig& config, BinaryGetter getBinary,
            std::function<void(int saveVersion)> onNewerSave)
        : ZephOnlineFeature(network, config), config(config), getBinary(std::move(getBinary)),
          onNewerSave(std::move(onNewerSave)) {}

    /// Version of the last save that was accepted by the server in this run; -1 = none.
    int LastSendSaveVersion() const { return lastSendSaveVersion; }

    void GetStoredMetaInfo(std::function<void(std::optional<StoredMetaData>)> onFinished);
    /// Loads a save. The second argument of `onFinished` is its JSON, or nothing if it is missing or damaged.
    void GetStored(int saveVersion,
                   std::function<void(std::optional<StoredData>, std::optional<std::string>)> onFinished);
    /// Sends a save, and then those of its pictures that the server does not have.
    void SendData(const std::string& jsonData, std::vector<BinaryInfo> binarySaves, int saveVersion);
    /// Loads all pictures. `onFinished` gets false as soon as one of them fails.
    void GetAllStoredBinaries(const std::vector<BinaryInfo>& binarySaves,
                              std::function<void(const StoredBinaryData&)> onBinaryLoaded,
                              std::function<void(bool)> onFinished);
    void DeleteAllSaves(std::function<void(bool isDeleted)> onFinish);

private:
    struct Queue;
    struct Download;
    void DownloadNext(const std::shared_ptr<Download>& download);
    void UploadNext(const std::shared_ptr<Queue>& queue);

    const StorageConfig& config;
    const BinaryGetter getBinary;
    const std::function<void(int)> onNewerSave;
    int lastSendSaveVersion = -1;
};

} // namespace ZephOnline
