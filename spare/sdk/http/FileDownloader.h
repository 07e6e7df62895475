#pragma once

#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "engine/net/Web.h"
#include "engine/time/Routine.h"
#include "sdk/utilities/HashUtilities.h"
#include "spare/sdk/utilities/JsonSerializationTool.h"

#include <map>
#include <memory>
#include <optional>
#include <vector>

// Downloads single files, with a limit for how slow the server may be.
namespace Dodi {

struct RequestInfo {
    std::string url, etag;
    std::int64_t responseCode = 0;
};

/// Each function returns a routine that the caller must run, and calls `done` once at the end. A transfer that is too
/// slow is cut off and reported with `completed` = false and `isNotModified` = true.
class FileDownloader {
public:
    struct SeverableDownloadSettings {
        float checkDownloadDormantTime = 10; // seconds before the speed is checked
        float minDownloadSpeed = 512;        // bytes a second
        float maxNoNewBytesTime = 10;        // seconds
        std::int64_t maxBytes = 64 << 20;    // limit for the size of the file
    };
    using Callback = std::function<void(bool completed, bool isNotModified, const RequestInfo& info)>;
    using BufferCallback =
        std::function<void(bool completed, bool isNotModified, const std::string& bytes, const RequestInfo& info)>;
    using BundleCallback = std::function<void(bool completed, std::shared_ptr<const Engine::Archive> bundle)>;
    using SizeCallback = std::function<void(bool completed, std::int64_t size)>;

    FileDownloader() = default;
    FileDownloader(const FileDownloader&) = delete;
    ~FileDownloader() { Dispose(); }

    /// The next three store nothing, and time out after five seconds. The first two send a HEAD request, the third a
    /// GET request.
    Engine::Routine SendEtagRequest(std::string url, bool logError, SeverableDownloadSettings settings, Callback done);
    Engine::Routine GetDownloadingSize(std::string url, SeverableDownloadSettings settings, SizeCallback done);
    Engine::Routine SendSimpleRequest(std::string url, bool logError, SeverableDownloadSettings settings,
                                      Callback done);
    Engine::Routine DownloadFile(std::string url, std::string path, bool logError, SeverableDownloadSettings settings,
                                 Callback done);
    Engine::Routine DownloadBuffer(std::string url, bool logError, SeverableDownloadSettings settings,
                                   BufferCallback done);
    /// Downloads an archive, or reads it from the cache, where archives are kept by their hash. Fails if the CRC
    /// differs from `crc`; 0 accepts any.
    Engine::Routine DownloadAssetBundle(std::string url, std::string hash, std::uint32_t crc,
                                        SeverableDownloadSettings settings, BundleCallback done);

    /// Cancels all transfers. Their callbacks are not called.
    void Dispose();

    static bool CheckIsNotModified(std::int64_t responseCode) { return responseCode == 304; }
    static std::string RequestEtag(const Engine::WebAnswer& transfer) { return std::string(transfer.Header("ETag")); }

    /// ETags by address, in a JSON file that developers can put into the data folder. Downloads neither use nor write
    /// it.
    static std::string EtagsDictionaryPath();
    static std::map<std::string, std::string> Etags();

private:
    using Completion = std::function<void(bool completed, bool isNotModified, const Engine::WebAnswer& transfer)>;
    Engine::Routine Transfer(Engine::WebRequest request, SeverableDownloadSettings settings, Completion done);

    std::vector<Engine::WebHandle> activeRequests;
};

/// Downloads, reads and writes objects as JSON files, and compresses files. The base class calculates hashes.
class DownloadUtils : public Modules::General::HashUtilities {
public:
    enum class Compression { None, Zlib };

    /// Downloads a file. An old one at `path` stays until the new one has arrived completely.
    static Engine::Routine DownloadObject(FileDownloader& downloader, std::string url, std::string path,
                                          FileDownloader::SeverableDownloadSettings settings,
                                          FileDownloader::Callback done);

    /// Whether the JSON contains class names, which are needed for objects of derived classes.
    using Serializer = JsonSerializationTool::SerializationSettings;

    template <class T>
    using ObjectCallback =
        std::function<void(bool success, bool isNotModified, std::optional<T> value, const RequestInfo& info)>;

    template <class T>
    static Engine::Routine DownloadAndReadObject(FileDownloader& downloader, std::string url, std::string path,
                                                 FileDownloader::SeverableDownloadSettings settings,
                                                 ObjectCallback<T> done,
                                                 Serializer serializer = Serializer::TypeNameHandlingNone) {
        return DownloadObject(downloader, std::move(url), path, settings,
                              [=](bool completed, bool isNotModified, const RequestInfo& info) {
                                  auto value = completed ? ReadObject<T>(path, serializer) : std::nullopt;
                                  const bool success = value.has_value();
                                  if (done) done(success, isNotModified, std::move(value), info);
                              });
    }
    /// Deletes the file after reading it. `preProcessDownloadedFile` may change the file before it is read.
    template <class T>
    static Engine::Routine
    DownloadAndReadObjectAndRemove(FileDownloader& downloader, std::string url, std::string tempPath,
                                   FileDownloader::SeverableDownloadSettings settings,
                                   std::function<void(const std::string& path)> preProcessDownloadedFile,
                                   ObjectCallback<T> done, Serializer serializer = Serializer::TypeNameHandlingNone) {
        return DownloadObject(downloader, std::move(url), tempPath, settings,
                              [=](bool completed, bool isNotModified, const RequestInfo& info) {
                                  if (completed && preProcessDownloadedFile) preProcessDownloadedFile(tempPath);
                                  auto value = completed ? ReadObject<T>(tempPath, serializer) : std::nullopt;
                                  Engine::Files::Delete(tempPath);
                                  const bool success = value.has_value();
                                  if (done) done(success, isNotModified, std::move(value), info);
                              });
    }

    template <class T>
    static std::optional<T> ReadObject(const std::string& path,
                                       Serializer serializer = Serializer::TypeNameHandlingNone) {
        const auto text = path.empty() ? std::nullopt : Engine::Files::Read(path);
        return text ? ReadObjectFromText<T>(*text, serializer) : std::nullopt;
    }
    template <class T>
    static std::optional<T> ReadObjectFromText(std::string_view text,
                                               Serializer serializer = Serializer::TypeNameHandlingNone) {
        auto read = JsonSerializationTool::DeserializeObject<T>(text, serializer);
        if (read) return *std::move(read);
        LogError(read.GetError().ToText());
        return {};
    }
    template <class T>
    static Engine::FileResult WriteObject(const T& value, const std::string& path,
                                          Serializer serializer = Serializer::TypeNameHandlingNone) {
        const Engine::Json json = Engine::ToJson(value, {.types = JsonSerializationTool::TypesOf(serializer)});
        return Engine::Files::Write(path, json.ToText(Engine::Json::Layout::Indented));
    }

    // These return nothing, and log an error, if a file can't be read or is damaged. With Compression::None the first
    // one returns the plain content, the other two return nothing.
    static std::optional<std::string> TryCompress(Compression method, const std::string& filename, bool isBinary);
    static std::optional<std::string> TryDecompress(Compression method, const std::string& filename, bool isBinary);
    static std::optional<std::string> TryDecompressBytes(Compression method, std::string_view bytes, bool isBinary);

private:
    static void LogError(const std::string& message);
};

} // namespace Dodi
