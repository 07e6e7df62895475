/*
 * Downloads files, buffers, headers and archives, and stores or unpacks what arrives. The request
 * methods of FileDownloader all go through Transfer, which sends the request, watches its speed
 * frame by frame and cuts it off if it stalls. They differ in the request they build and in the
 * completion they pass, which translates the raw answer for the caller's callback. DownloadUtils
 * adds replacing a file by way of a temporary one, and zlib packing with special treatment of
 * text.
 */
#include "spare/sdk/http/FileDownloader.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "sdk/log/CustomDebug.h"

#include <zlib.h>

#include <algorithm>

namespace Dodi {

using Engine::App;
using Engine::Routine;
using Engine::WebAnswer;
using Engine::WebMethod;
namespace Files = Engine::Files;

namespace {

constexpr double MaxQueryTime = 5; // seconds
constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";

RequestInfo InfoOf(const std::string& url, const WebAnswer& transfer, bool logError) {
    if (logError && !transfer)
        CustomDebug::LogWarning("<color=red>error downloading file</color>\nurl:" + url + "\nerror:" + transfer.error);
    return {url, FileDownloader::RequestEtag(transfer), transfer.status};
}

// Adapts a caller's callback to the form that Transfer expects. The values are captured by copy,
// because the completion runs long after this function has returned. The callback may be empty;
// errors are logged even then.
auto WithRequestInfo(std::string url, bool logError, FileDownloader::Callback done) {
    return [=](bool completed, bool isNotModified, const WebAnswer& transfer) {
        const RequestInfo info = InfoOf(url, transfer, logError);
        if (done) done(completed, isNotModified, info);
    };
}

} // namespace

void FileDownloader::Dispose() {
    // The list is emptied before the first abort, so it is not being walked if something changes
    // it meanwhile.
    for (auto& transfer : std::exchange(activeRequests, {})) transfer.Abort();
}

std::string FileDownloader::EtagsDictionaryPath() { return App().settings.dataFolder + "/RequestsEtags"; }

std::map<std::string, std::string> FileDownloader::Etags() {
    using EtagsByUrl = std::map<std::string, std::string>;
    // A dictionary that cannot be read counts as empty, so callers need not handle a first start
    // separately.
    return DownloadUtils::ReadObject<EtagsByUrl>(EtagsDictionaryPath()).value_or(EtagsByUrl());
}

// Calls the completion once when the transfer ends or is cut off, but not at all when the transfer
// was cancelled. Code that waits for the callback must allow for that.
Routine FileDownloader::Transfer(Engine::WebRequest request, SeverableDownloadSettings settings, Completion done) {
    const std::string url = request.address;
    request.maxBytes = settings.maxBytes;
    // Zero or less means no limit on the total time, which suits large files; the checks in the
    // loop still stop a transfer that stalls.
    if (request.timeLimit <= 0) request.timeLimit = Engine::WebRequest::NoTimeLimit;
    request.minSpeed = 0; // turned off, because the speed is checked below
    const Engine::OwnWebHandle transfer(App().web.Send(std::move(request)));
    // Drops the handles of finished transfers, so the list does not grow with each download.
    std::erase_if(activeRequests, [](auto& other) { return other.IsDone(); });
    activeRequests.push_back(transfer); // no members are used below: the downloader may be destroyed meanwhile

    std::int64_t lastReceived = 0;
    double totalTime = 0, silentTime = 0;
    std::string cause;
    // Runs once per frame. It ends when the transfer is done or when a cause for cutting it off
    // was found.
    for (co_await Engine::EndOfFrame(); !transfer.IsDone(); co_await Engine::EndOfFrame()) {
        const double delta = App().clock.UnscaledDelta();
        totalTime += delta;
        // Grace period: with a dormant time of 10 seconds, neither silence nor speed is judged
        // during the first 10. It also keeps the divisor of the speed above zero.
        if (totalTime <= settings.checkDownloadDormantTime) continue;
        const std::int64_t received = transfer.BytesReceived();
        // Adds up the time of successive frames without new bytes, and starts again from 0 as soon
        // as some arrive.
        silentTime = received > lastReceived ? 0 : silentTime + delta;
        lastReceived = received;
        // All bytes so far are divided by the time since the grace period. With 10 seconds of
        // grace, 300 bytes after 13 seconds count as 300 / 3 = 100 bytes per second.
        const double speed = static_cast<double>(received) / (totalTime - settings.checkDownloadDormantTime);
        if (silentTime > settings.maxNoNewBytesTime)
            cause = Base::Format("time no bytes: {0}", silentTime);
        else if (speed < settings.minDownloadSpeed)
            cause = Base::Format("min speed: {0} b/s", speed);
        if (!cause.empty()) break;
    }

    // Taken before the abort below, so the completion sees the transfer as it was when it was cut
    // off.
    const WebAnswer answer = transfer.Answer();
    if (!cause.empty()) {
        Engine::WebHandle(transfer).Abort();
        CustomDebug::LogWarningFormat("severed download, URL: {0}\ncaused by: {1} totalTime: {2}s", url, cause,
                                      totalTime);
        done(false, true, answer);
    } else if (answer.result != Engine::WebResult::Cancelled) {
        if (!answer) CustomDebug::Log(url + "\n" + answer.error);
        done(bool(answer), CheckIsNotModified(answer.status), answer);
    }
}

Routine FileDownloader::SendEtagRequest(std::string url, bool logError, SeverableDownloadSettings settings,
                                        Callback done) {
    // HEAD asks for the headers without the body, which is enough to learn the ETag and the
    // status.
    return Transfer({.address = url, .method = WebMethod::Head, .timeLimit = MaxQueryTime}, settings,
                    WithRequestInfo(url, logError, std::move(done)));
}

Routine FileDownloader::GetDownloadingSize(std::string url, SeverableDownloadSettings settings, SizeCallback done) {
    return Transfer({.address = url, .method = WebMethod::Head, .timeLimit = MaxQueryTime}, settings,
                    [=](bool completed, bool, const WebAnswer& transfer) {
                        // If the header is absent or not a number, the size is given as 0 although
                        // the request counts as completed. Callers must therefore read 0 as
                        // unknown.
                        const auto size = Base::ParseNumber<std::int64_t>(transfer.Header("Content-Length"));
                        if (done) done(completed, completed ? size.value_or(0) : 0);
                    });
}

Routine FileDownloader::SendSimpleRequest(std::string url, bool logError, SeverableDownloadSettings settings,
                                          Callback done) {
    return Transfer({.address = url, .timeLimit = MaxQueryTime}, settings,
                    WithRequestInfo(url, logError, std::move(done)));
}

Routine FileDownloader::DownloadFile(std::string url, std::string path, bool logError,
                                     SeverableDownloadSettings settings, Callback done) {
    return Transfer({.address = url, .file = path}, settings, WithRequestInfo(url, logError, std::move(done)));
}

Routine FileDownloader::DownloadBuffer(std::string url, bool logError, SeverableDownloadSettings settings,
                                       BufferCallback done) {
    return Transfer({.address = url}, settings, [=](bool completed, bool isNotModified, const WebAnswer& transfer) {
        const RequestInfo info = InfoOf(url, transfer, logError);
        if (done) done(completed, isNotModified, transfer.body, info);
    });
}

// Serves an archive from the cache folder if it can, and otherwise downloads it and stores it
// there. The hash is the file name in the cache, so a new hash leads to a new download.
Routine FileDownloader::DownloadAssetBundle(std::string url, std::string hash, std::uint32_t crc,
                                            SeverableDownloadSettings settings, BundleCallback done) {
    const auto path = Files::Inside(App().settings.dataFolder + "/cache/bundles", hash);
    const auto open = [crc](std::string bytes) -> std::shared_ptr<const Engine::Archive> {
        const auto checksum = crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size());
        // A crc of 0 turns the check off. Otherwise a mismatch gives null, the same as an archive
        // that cannot be opened.
        return crc && checksum != crc ? nullptr : Engine::Archive::Open(std::move(bytes));
    };
    if (!path) { // the hash is no valid file name
        if (done) done(false, nullptr);
        co_return;
    }
    const auto bytes = Files::Read(*path);
    // A cached file that fails the check or does not open is treated like a missing one: it is
    // downloaded again and overwritten.
    if (const auto cached = bytes ? open(*bytes) : nullptr) {
        if (done) done(true, cached);
        co_return;
    }
    // Written only when complete, because several transfers of the same archive may run at once.
    co_await Transfer({.address = url}, settings, [=](bool completed, bool, const WebAnswer& transfer) {
        // Checked before it is written, so data with a wrong checksum does not get into the cache.
        // A complete transfer with such data is reported as a failure.
        const auto bundle = completed ? open(transfer.body) : nullptr;
        if (bundle) Files::Write(*path, transfer.body);
        if (done) done(bundle != nullptr, bundle);
    });
}

// Downloads to a temporary file next to the target and moves it into place at the end, so a
// download that breaks off leaves the old file untouched.
Routine DownloadUtils::DownloadObject(FileDownloader& downloader, std::string url, std::string path,
                                      FileDownloader::SeverableDownloadSettings settings,
                                      FileDownloader::Callback done) {
    std::ranges::replace(path, '\\', '/');
    const std::string temporary = path + "_tmp";
    // A cancelled transfer does not reach the cleanup in the callback, so a leftover from an
    // earlier call may still be here.
    Files::Delete(temporary);
    return downloader.DownloadFile(url, temporary, true, settings,
                                   [=](bool completed, bool isNotModified, const RequestInfo& info) {
                                       // If the server reports no change and the target exists,
                                       // the old file stays and the result remains a success. In
                                       // other completed cases the move decides: if it fails, the
                                       // caller gets a failure.
                                       if (completed && (!isNotModified || !Files::Exists(path)))
                                           completed = Files::Move(temporary, path) == Engine::FileResult::Done;
                                       // Runs after failures too, and after a successful move
                                       // there is nothing left to delete.
                                       Files::Delete(temporary);
                                       if (done) done(completed, isNotModified, info);
                                   });
}

// Returns the packed content and leaves the file itself as it is. With a method other than Zlib
// the content comes back unchanged, without a byte order mark being added.
std::optional<std::string> DownloadUtils::TryCompress(Compression method, const std::string& filename, bool isBinary) {
    auto content = Files::Read(filename);
    if (!content) LogError("TryCompress failed: " + filename);
    if (!content || method != Compression::Zlib) return content;
    // Text is packed with a byte order mark of three bytes, so "abc" becomes six bytes before
    // packing. Text that already has one does not get a second.
    if (!isBinary && !content->starts_with(ByteOrderMark)) content->insert(0, ByteOrderMark);
    return Engine::Pack(*content, Engine::Packing::Zlib);
}

std::optional<std::string> DownloadUtils::TryDecompress(Compression method, const std::string& filename,
                                                        bool isBinary) {
    const auto bytes = Files::Read(filename);
    if (!bytes) LogError("TryDecompress failed: " + filename);
    return bytes ? TryDecompressBytes(method, *bytes, isBinary) : std::nullopt;
}

std::optional<std::string> DownloadUtils::TryDecompressBytes(Compression method, std::string_view bytes,
                                                             bool isBinary) {
    // Only Zlib data is unpacked; other methods give an empty result without a log entry.
    if (method != Compression::Zlib) return {};
    auto content = Engine::Unpack(bytes);
    if (!content) LogError("TryDecompress failed: the data is damaged");
    // Removes the mark that TryCompress puts before text. Callers must pass the same isBinary both
    // times, or the three bytes stay in the content.
    if (content && !isBinary && content->starts_with(ByteOrderMark)) content->erase(0, ByteOrderMark.size());
    return content;
}

void DownloadUtils::LogError(const std::string& message) { CustomDebug::LogError(message); }

} // namespace Dodi
