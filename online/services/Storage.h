#pragma once

#include "base/DateTime.h"
#include "online/network/Network.h"

#include <deque>
#include <vector>

namespace ZephOnline {

class StorageConfig : public ZephOnlineFeatureConfig {
public:
    float DeferredSendingDelay = 0.5f; // seconds from a change of the save to its upload
    int DownloadThreads = 3, UploadThreads = 3;

    void Describe(Base::Fields& f) override;
};

/// Travels in Base64.
struct Bytes {
    std::string content;

    std::string ToText() const;
    static std::optional<Bytes> FromText(std::string_view text);
};

/// A picture that belongs to a save.
struct BinaryInfo {
    std::string id, hash;
    void Describe(Base::Fields& f) { FIELDS(f, id, hash); }
};

/// What support wants changed in a save.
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
    std::optional<Bytes> data; // packed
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

/// The copy of the player's save on the server. What to send and what to do with a copy is the game's matter.
class Storage : public ZephOnlineFeature {
public:
    /// The content of a picture, if the game has it.
    using BinaryGetter = std::function<std::optional<std::string>(const std::string& id)>;

    /// `onNewerSave` gets the version of a save on the server that has got further than the one that was sent.
    Storage(Network& network, const StorageConfig& config, BinaryGetter getBinary,
            std::function<void(int saveVersion)> onNewerSave)
        : ZephOnlineFeature(network, config), config(config), getBinary(std::move(getBinary)),
          onNewerSave(std::move(onNewerSave)) {}

    /// Of the last save that has arrived at the server in this run.
    int LastSendSaveVersion() const { return lastSendSaveVersion; }

    void GetStoredMetaInfo(std::function<void(std::optional<StoredMetaData>)> onFinished);
    /// The second is the save's JSON, if it is there and sound.
    void GetStored(int saveVersion,
                   std::function<void(std::optional<StoredData>, std::optional<std::string>)> onFinished);
    /// Sends a save, and then those of its pictures that the server lacks.
    void SendData(const std::string& jsonData, std::vector<BinaryInfo> binarySaves, int saveVersion);
    /// Answers whether all have come. The first one that fails ends it.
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
