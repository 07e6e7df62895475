/*
 * Turns an asset's identifier into a path, and the path into an address in the content or a file
 * to read. The first call that needs the path looks it up in the table from "guids" and stores it
 * in the link. The folder in that path then decides the way: GetInstance() goes through the
 * content, GetWeb() reads a file.
 */
#include "sdk/assets/AssetLink.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Json.h"
#include "engine/files/Files.h"
#include "engine/scene/Copy.h"

#include <filesystem>

namespace Modules::General {
namespace {

// Cuts after the first match: "Resources/" in "Assets/Resources/UI/Icon.prefab" leaves
// "UI/Icon.prefab". The result is empty if the folder is not in the path.
std::string Behind(std::string_view folder, const std::string& path) {
    const auto at = path.find(folder);
    return at == path.npos ? std::string() : path.substr(at + folder.size());
}

struct GuidTable {
    Engine::Json paths = Read(Engine::App().settings.contentFolder + "/guids");

    static Engine::Json Read(const std::string& path) {
        const auto text = Engine::Files::Read(path);
        if (!text) Engine::Log::Error("GUIDMapper.Error can't find file : " + path);
        // A file that cannot be read is parsed as an empty object, so each later lookup fails by
        // itself and logs its identifier.
        auto json = Engine::Json::Parse(text.value_or("{}"));
        if (json) return *std::move(json);
        Engine::Log::Error(json.GetError().Within(path).ToText());
        return {};
    }
};

} // namespace

std::string GUIDMapper::GUIDToAssetPath(const std::string& guid) {
    const Engine::Json& path = std::as_const(Engine::App().The<GuidTable>().paths)[std::string_view(guid)];
    if (!path.IsText()) Engine::Log::Message("GUIDMapper.Log can't find path for Guid : " + guid);
    return path.Text();
}

AssetLink AssetLink::ToPath(std::string fullPath) {
    AssetLink link;
    link.fullPath = std::move(fullPath);
    return link;
}

std::optional<AssetLink> AssetLink::FromText(std::string_view text) {
    AssetLink link;
    link.assetGUID = text;
    return link;
}

const std::string& AssetLink::FullPath() const {
    // Links from ToPath() have their path already and skip the lookup. An unknown identifier
    // leaves the path empty, so the next call searches and logs again.
    if (fullPath.empty() && !assetGUID.empty()) fullPath = GUIDMapper::GUIDToAssetPath(assetGUID);
    return fullPath;
}

std::string AssetLink::Name() const { return std::filesystem::path(FullPath()).stem(); }

std::string AssetLink::ResourcePath() const {
    return std::filesystem::path(Behind("Resources/", FullPath())).replace_extension();
}

std::string AssetLink::StreamingAssetPath() const {
    const std::string path = Behind("StreamingAssets/", FullPath());
    // A path with both folders counts as a resource, so no link is of both kinds.
    return path.empty() || IsResource() ? std::string() : Engine::App().settings.contentFolder + "/" + path;
}

Engine::SceneObject* AssetLink::GetInstance() {
    // Blocks until the load has ended.
    const auto prefab = GetAsset<Engine::SceneObject>();
    return prefab ? &Engine::Copy(*prefab) : nullptr;
}

std::optional<std::string> AssetLink::GetWeb() const {
    auto content = IsStreamingAsset() ? Engine::Files::Read(StreamingAssetPath()) : std::nullopt;
    if (!content && IsStreamingAsset()) Engine::Log::Error("AssetLink Error WWW :: " + StreamingAssetPath());
    return content;
}

bool AssetLink::Unload() {
    // Asked before Release(), because the answer depends on the load that is given up there.
    const bool wasLoaded = IsLoaded();
    load.Release();
    return wasLoaded;
}

} // namespace Modules::General
