/*
 * Turns the GUID of an asset into its project path and, for files under StreamingAssets, into the
 * file's bytes. The name, the resource path and the streaming path are all cut from FullPath(),
 * which asks GUIDMapper when it has no path yet. Load() reads the file before it returns, while
 * LoadAsync() leaves that to the routine Read(), which then calls the waiting callbacks. Both keep
 * the bytes in loadedWeb.
 */
#include "spare/sdk/assets/AssetLink.h"

#include "base/Text.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "engine/net/Web.h"
#include "engine/time/Clock.h"
#include "sdk/log/CustomDebug.h"
#include "spare/sdk/utilities/PathUtils.h"

#include <filesystem>
#include <limits>
#include <utility>

namespace Modules::General::HelperClasses {

namespace {

/// Returns the part of the path after `folder`, or an empty text if the folder is not in the path.
std::string PathAfter(std::string_view folder, const std::string& path) {
    const auto position = path.find(folder);
    // The first match counts. In "Assets/Sounds/Resources/ui/Click.wav", "Resources/" starts at 14
    // and has 10 characters, so the result is the text from 24, "ui/Click.wav".
    return position == path.npos ? "" : path.substr(position + folder.size());
}

} // namespace

GUIDMapper::Table::Table() {
    const double begin = Engine::App().clock.RealSinceStart();
    const std::string path = PathUtils::GetStreamingAssetsFile("guids");
    const auto text = Engine::Files::Read(path);
    if (!text) {
        CustomDebug::LogError("GUIDMapper.Error can't find file : " + path);
        return;
    }
    if (const auto read = Engine::FromJsonText(*text, guidMap); !read) CustomDebug::LogError(read.GetError().ToText());
    CustomDebug::LogFormat("GUIDMapper.Parse by : {0:F10} milliseconds for {1}",
                           (Engine::App().clock.RealSinceStart() - begin) * 1000, guidMap.size());
}

std::optional<std::string> GUIDMapper::GUIDToAssetPath(const std::string& guid) {
    const auto& guidMap = Engine::App().The<Table>().guidMap;
    const auto found = guidMap.find(guid);
    if (found != guidMap.end()) return found->second;
    CustomDebug::Log("GUIDMapper.Log can't find path for Guid : " + guid);
    return {};
}

AssetPath AssetPath::Of(std::string path) {
    AssetPath asset("");
    asset.fullPath = std::move(path);
    return asset;
}

std::string AssetPath::FullPath() const {
    // Only a found path is kept. An unknown GUID is looked up, and logged, again on each call.
    if (!fullPath && !assetGUID.empty()) fullPath = GUIDMapper::GUIDToAssetPath(assetGUID);
    return fullPath.value_or("");
}

std::string AssetPath::Name() const {
    const std::string path = PathUtils::RemovePathExtension(FullPath());
    // Without a slash, rfind() gives npos, and adding 1 wraps it to 0, so the whole text is the
    // name.
    return path.substr(path.rfind('/') + 1);
}

std::string AssetPath::ResourcePath() const {
    return PathUtils::RemovePathExtension(PathAfter("Resources/", FullPath()));
}

std::string AssetPath::StreamingAssetPath() const {
    const std::string path = PathAfter("StreamingAssets/", FullPath());
    // IsStreamingAsset() tests this result for empty, so a path for which Inside() gives no value
    // counts as no streaming asset.
    return path.empty() ? path : Engine::Files::Inside(PathUtils::GetDataRoot(), path).value_or("");
}

void AssetPath::Load() {
    if (IsLoaded() || !IsStreamingAsset()) return;
    if (auto bytes = Engine::Files::Read(StreamingAssetPath()))
        loadedWeb = std::make_shared<const std::string>(std::move(*bytes));
    else
        CustomDebug::LogError("AssetLink Error WWW :: " + StreamingAssetPath());
}

void AssetPath::LoadAsync(std::function<void()> callback) {
    if (IsLoaded() || !IsStreamingAsset()) return;
    reading.callbacks.push_back(std::move(callback));
    // Calls made during a read only add their callback, so one read serves them all.
    if (!reading.routine.IsRunning()) reading.routine.Start([this] { return Read(); });
}

Engine::Routine AssetPath::Read() {
    Engine::Web web; // not App().web, which must not read files, because servers choose its addresses
    web.readsFiles = true;
    const auto request = web.Send({.address = "file://" + std::filesystem::absolute(StreamingAssetPath()).string(),
                                   .maxBytes = std::numeric_limits<std::int64_t>::max()});
    // This Web is local to the routine, so the loop itself has to run it each frame.
    while (!request.IsDone()) {
        co_await Engine::NextFrame();
        web.Run();
    }
    if (request.Answer())
        loadedWeb = std::make_shared<const std::string>(request.Answer().body);
    else
        CustomDebug::LogError("AssetLink Error WWW :: " + request.Answer().error);
    for (auto& callback : std::exchange(reading.callbacks, {}))
        if (callback) callback();
}

std::shared_ptr<const std::string> AssetPath::GetWeb() {
    Load();
    // The caller shares ownership, so the bytes stay valid for it even after Unload().
    return loadedWeb;
}

} // namespace Modules::General::HelperClasses
