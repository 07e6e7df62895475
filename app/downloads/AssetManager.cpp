/*
 * Fetches packages as zip files, checks their digests and unpacks them into the downloaded
 * content. Download() passes over a label that fails, while DownloadAssetsByLabels() repeats it
 * until it succeeds; both go through DownloadLabel(), which takes one package from the check for
 * space to the report of a failure. activeDownloads holds the bytes received for each label and
 * keeps two callers from fetching the same package at once, and requests holds the state of the
 * named downloads. A package counts as present once its marker file, written last, has the digest
 * from the config.
 */
#include "app/downloads/AssetManager.h"

#include "app/analytics/Analytics.h"
#include "app/network/InternetManager.h"
#include "base/BackgroundResult.h"
#include "base/Result.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/content/Downloaded.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "engine/time/FramePatience.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/utilities/HashUtilities.h"

#include <algorithm>
#include <filesystem>
#include <utility>

namespace Dodi {

using Engine::App;
using Engine::Routine;
using Engine::RoutineOf;
namespace Files = Engine::Files;

namespace {

constexpr double PauseAfterFailure = 5; // seconds

/// Returns the path of the file with the digest of the package that has been unpacked for this label.
std::string MarkerPath(const std::string& label) { return Engine::DownloadedContent() + "/packages/" + label; }

/// Returns true if there is space for a package of this size and for its files.
bool HasSpace(std::int64_t bytes) {
    std::error_code error;
    const auto space = std::filesystem::space(App().settings.dataFolder, error);
    // The zip and its unpacked files exist side by side, so a package of 100 MB needs 200 MB. If
    // the free space can't be found out, the answer is yes, and a lack of room shows up when files
    // are written.
    return error || space.available / 2 >= static_cast<std::uintmax_t>(bytes);
}

/// Returns the headers that change when the server has another file. Empty if it sends none.
RoutineOf<std::string> FetchVersionHeaders(std::string address) {
    const Engine::OwnWebHandle request(
        App().web.Send({.address = std::move(address), .method = Engine::WebMethod::Head}));
    co_await Engine::Until([&] { return request.IsDone(); });
    std::string headers;
    // Without an answer the result is empty, too, so callers must take an empty string as
    // "unknown" and not as a version.
    if (request.Answer())
        for (const char* name : {"Last-Modified", "ETag"}) // the length may stay the same
            headers += request.Answer().Header(name);
    co_return headers;
}

using OpenedPackage = Base::Result<std::shared_ptr<const Engine::Archive>>;

// Runs on another thread, so it works only on its arguments. The digest is checked before the
// bytes are moved into the archive, so damaged data is never parsed.
OpenedPackage OpenPackage(const std::string& file, const std::string& digest) {
    std::string bytes = Files::Read(file).value_or("");
    if (Modules::General::HashUtilities::Sha256Hash(bytes) != digest)
        return Base::Error{"It is not the package that was expected", file};
    auto package = Engine::Archive::Open(std::move(bytes));
    if (!package) return Base::Error{"This is no package", file};
    return package;
}

} // namespace

AssetManager::AssetManager(const InternetManager& internet, const Analytics& analytics)
    : internet(internet), analytics(analytics),
      config(App().content.Load<AssetPackagesConfig>("online/AssetPackagesConfig")) {}

const AssetPackagesConfig::Package* AssetManager::Find(const std::string& label) const {
    // The label becomes part of file paths, so it must be a plain name. A label that isn't found
    // adds no bytes to any size, which makes DownloadLabel() treat it as present.
    if (!config || config->address.empty() || !Files::IsName(label)) return nullptr;
    const auto package = config->packages.find(label);
    return package == config->packages.end() ? nullptr : &package->second;
}

std::int64_t AssetManager::GetTotalSize(const std::vector<std::string>& labels) const {
    // Counts packages that are already on the device as well, unlike GetDownloadSize().
    std::int64_t bytes = 0;
    for (const std::string& label : labels)
        if (const auto* package = Find(label)) bytes += package->bytes;
    return bytes;
}

std::int64_t AssetManager::GetDownloadSize(const std::vector<std::string>& labels) const {
    std::int64_t bytes = 0;
    for (const std::string& label : labels) {
        const auto* package = Find(label);
        // A new digest in the config makes an unpacked package count as missing again. Without a
        // marker file there is no value to compare, which also means missing.
        if (!package || Files::Read(MarkerPath(label)) == package->sha256) continue;
        const auto download = activeDownloads.find(label);
        bytes += package->bytes; // one byte stays missing until the package is unpacked
        // Of a package of 1000 bytes, 600 are missing when 400 have arrived, and 1 when all 1000
        // have. Reaching 0 before unpacking would tell callers that the content can be used.
        if (download != activeDownloads.end())
            bytes -= std::clamp<std::int64_t>(download->second, 0, package->bytes - 1);
    }
    return bytes;
}

bool AssetManager::HasSpaceFor(const std::vector<std::string>& labels) const {
    return HasSpace(GetDownloadSize(labels));
}

void AssetManager::Download(const std::vector<std::string>& labels, Engine::Completion<bool> done) {
    running.Start([this, labels, done]() -> Routine {
        bool areDownloaded = true;
        // `&=` goes on after a failure, so the remaining labels are still tried; `done` gets true
        // only if all of them succeeded.
        for (const std::string& label : labels) areDownloaded &= (co_await DownloadLabel(label, {})).value_or(false);
        done(areDownloaded);
    });
}

// --- downloads that are repeated until they succeed

bool AssetManager::DownloadAssetsByLabels(const std::string& referenceId, const std::vector<std::string>& labels,
                                          std::function<void()> onDone, Progress progressCallback,
                                          std::function<void()> onAttemptFailed) {
    // If the name is known already, the new callbacks are dropped and the result is false. The
    // caller can then follow the download through GetMultiLabelProgress() and
    // IsMultiLabelDownloadCompleted().
    const bool isNew = requests.try_emplace(referenceId).second;
    if (labels.empty())
        requests[referenceId] = {.progress = 1, .isFinished = true};
    else if (isNew)
        running.Start(
            [this, request = Request{referenceId, labels, std::move(onDone), std::move(onAttemptFailed),
                                     std::move(progressCallback)}] { return DownloadAssetsWithLabels(request); });
    return isNew;
}

Routine AssetManager::DownloadAssetsWithLabels(Request request) {
    State& state = requests[request.id];
    CustomDebug::Log("[AMLoader]" + request.id + " start download");
    const std::size_t count = request.labels.size();
    for (std::size_t i = 0; i < count; ++i) {
        const auto reportProgress = [&](float progress, std::int64_t downloaded, std::int64_t total) {
            CustomDebug::LogFormat("[AMLoader]{0} {1}/{2}: {3}", request.id, i + 1, count,
                                   static_cast<int>(progress * 100));
            // With four labels, the third (i = 2) at half gives (2 + 0.5) / 4 = 0.625.
            state.progress = (static_cast<float>(i) + progress) / static_cast<float>(count);
            if (request.progress) request.progress(state.progress, downloaded, total);
        };
        // Stays with one label until it is there, so the later labels wait for it. Each round
        // first waits for the network, which keeps a player who is offline from causing one
        // failure after another.
        for (;;) {
            co_await Engine::Until([this] { return internet.IsInternetAvailable(); });
            if ((co_await DownloadLabel(request.labels[i], reportProgress)).value_or(false)) break;
            if (request.onAttemptFailed) request.onAttemptFailed();
            co_await Engine::Seconds(PauseAfterFailure);
        }
    }
    state.progress = 1;
    // Set before onDone, so that the callback already finds the download completed.
    state.isFinished = true;
    if (request.onDone) request.onDone();
    CustomDebug::Log("[AMLoader]" + request.id + " downloaded");
}

float AssetManager::GetMultiLabelProgress(const std::string& referenceId) const {
    const auto found = requests.find(referenceId);
    return found == requests.end() ? 0 : found->second.progress;
}

bool AssetManager::IsMultiLabelDownloadCompleted(const std::string& referenceId) const {
    const auto found = requests.find(referenceId);
    return found != requests.end() && found->second.isFinished;
}

bool AssetManager::HasActiveDownloads() const {
    // Covers only named downloads; packages fetched through Download() have no entry in
    // `requests`.
    return std::ranges::any_of(requests, [](auto& request) { return !request.second.isFinished; });
}

// --- one package

RoutineOf<bool> AssetManager::DownloadLabel(std::string label, Progress progress) {
    // Waits while another caller is downloading the package.
    co_await Engine::While([&] { return activeDownloads.contains(label); });
    // Asked only after the wait, because the other caller may have finished the package meanwhile.
    // The label isn't active now, so this is the full size of the package and not a remainder.
    const std::int64_t size = GetDownloadSize({label});
    if (size < 1) {
        // Nothing had to be fetched, so there are no byte counts to pass on.
        if (progress) progress(1, -1, -1);
        co_return true;
    }
    if (!HasSpace(size)) {
        // Repeated attempts would meet the same full device, so this is reported once for each
        // label.
        if (reportedWithoutSpace.insert(label).second) ReportFailure(label, "There is no room on the device", 0);
        co_return false;
    }
    // Claims the label before the next co_await, so that another routine that was waiting for it
    // can't start as well. From here on every way out has to remove the entry, or later callers
    // for this label would wait forever.
    activeDownloads[label] = 0;
    if ((co_await IsKnownAsUnusable(label)).value_or(false)) {
        activeDownloads.erase(label);
        co_return false;
    }
    // An empty text means success. A routine that ends without a value counts as a failure.
    const std::string error = (co_await DownloadAndUnpack(label, size, progress)).value_or("It cannot be unpacked");
    // Removes the entry and keeps its byte count for the report. Waiting callers can go on from
    // here, and the size now depends on the marker file alone.
    const std::int64_t arrived = activeDownloads.extract(label).mapped();
    if (!error.empty()) {
        ReportFailure(label, error, arrived);
        co_return false;
    }
    if (progress) progress(1, size, size);
    co_return true;
}

void AssetManager::ReportFailure(const std::string& label, const std::string& status, std::int64_t arrived) const {
    Engine::Json values = analytics.CommonValues();
    // `size_bytes` is what arrived before the failure, not the size of the package.
    for (auto& [name, value] : std::initializer_list<std::pair<const char*, Engine::Json>>{
             {"content_id", label}, {"status", status}, {"size_bytes", arrived}, {"source", "Unknown"}})
        values.Append(name, value);
    analytics.SendEvent("content_download_failed", values);
}

/// Returns true if two copies of the package couldn't be used, and the server still has the same one. One copy may have
/// been damaged on its way; more would only cost the player's traffic.
RoutineOf<bool> AssetManager::IsKnownAsUnusable(std::string label) const {
    // The server is asked only after two bad copies. If it doesn't answer, the headers are empty
    // and differ from the stored ones, which never are, so the package is tried again.
    const auto known = unusablePackages.find(label);
    co_return known != unusablePackages.end() && known->second.copies > 1 &&
        co_await FetchVersionHeaders(AddressOf(label)) == known->second.headers;
}

RoutineOf<std::string> AssetManager::DownloadAndUnpack(std::string label, std::int64_t size, Progress progress) {
    Engine::Log::Message(Base::Format("Start downloading bundles for label: {0}. Size: {1}", label, size));
    const std::string file = App().settings.dataFolder + "/" + label + ".zip";
    const auto answer = (co_await DownloadFile(label, file, size, progress)).value_or(Engine::WebAnswer());
    const bool isComplete = answer.status == 200 && answer.result != Engine::WebResult::UnusableData;
    std::string error = answer ? "" : answer.error.empty() ? "No answer" : answer.error;
    if (error.empty()) error = (co_await Unpack(label, file)).value_or("It cannot be unpacked");
    // Deleted after success and failure alike, and before the check for space below, so that the
    // zip itself doesn't count as used space there.
    Files::Delete(file);
    // A failure is held against the package only if the server sent it with status 200 and the
    // device has room. A full device can make unpacking fail as well, which says nothing about the
    // package.
    if (!error.empty() && isComplete && HasSpace(size))
        if (auto headers = (co_await FetchVersionHeaders(AddressOf(label))).value_or(""); !headers.empty()) {
            UnusablePackage& known = unusablePackages[label];
            // The first bad copy finds no stored headers and sets the count to 1; a second one
            // with the same headers makes it 2, which is enough for IsKnownAsUnusable(). Other
            // headers mean another file, so the count starts at 1 again.
            known = {headers, known.headers == headers ? known.copies + 1 : 1};
        }
    co_return error;
}

RoutineOf<Engine::WebAnswer> AssetManager::DownloadFile(std::string label, std::string file, std::int64_t size,
                                                        Progress progress) {
    // Refers to the entry that DownloadLabel() has made, so GetDownloadSize() sees the new count
    // while the file arrives.
    std::int64_t& received = activeDownloads[label];
    // At most two tries. The second follows only a status of 400 or more; any other answer goes
    // back to the caller at once.
    for (const bool isFirst : {true, false}) {
        const Engine::OwnWebHandle download(
            App().web.Send({.address = AddressOf(label), .file = file, .minSpeed = 0, .maxBytes = size}));
        for (; !download.IsDone(); co_await Engine::NextFrame()) {
            if (download.BytesReceived() == received) continue;
            received = download.BytesReceived();
            if (progress) progress(static_cast<float>(received) / static_cast<float>(size), received, size);
        }
        if (!isFirst || download.Answer().status < 400) co_return download.Answer();
        co_await Engine::Seconds(1); // the server may only have been busy
    }
    co_return {};
}

/// Checks the package on another thread, and unpacks one file in each frame, because the player may be playing.
RoutineOf<std::string> AssetManager::Unpack(std::string label, std::string file) const {
    // at() would throw for an unknown label, but only labels that Find() knows have a size above 0
    // and get this far.
    const std::string& digest = config->packages.at(label).sha256;
    const Base::BackgroundResult<OpenedPackage> opened([file, digest] { return OpenPackage(file, digest); });
    if (!App().The<Engine::FramePatience>().waits) co_await Engine::Until([&] { return opened.IsReady(); });
    if (!opened.Get()) co_return opened.Get().GetError().text;
    const std::shared_ptr<const Engine::Archive> package = *opened.Get();
    for (const std::string& name : package->Names()) {
        // Stopping halfway leaves files behind but no marker with the new digest, so the next
        // attempt unpacks the whole package again.
        if (!Engine::AddToDownloadedContent(*package, name)) co_return name + " cannot be unpacked";
        co_await Engine::NextFrame();
    }
    // Must stay the last step: if the game is closed earlier, the package still counts as missing.
    if (Files::Write(MarkerPath(label), digest) != Engine::FileResult::Done) co_return "There is no room for it";
    co_return "";
}

} // namespace Dodi
