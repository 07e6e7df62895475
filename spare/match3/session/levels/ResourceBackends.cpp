/*
 * Provides levels from files of the content, alone or combined with a folder on the device.
 * ResourceBasedRepositoryBackend is the base of the others: listing a chain records the paths of
 * its items, and reading uses these records, so the listing must come first.
 * PackageBasedLevelRepository puts a folder and a memory cache before it, while
 * ResourceCacheBasedRepositoryBackend uses it once to fill a folder and then works with that
 * folder alone.
 */
#include "spare/match3/session/levels/ResourceBackends.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/files/Files.h"

#include <stdexcept>

namespace Puzzle::Match3 {

namespace Files = Engine::Files;

namespace {

using Bytes = IRepositoryBackend::Bytes;

std::string FolderOf(const std::string& resources) { return Engine::App().settings.contentFolder + "/" + resources; }
// Only the last extension is cut: "level.1.json" gives "level.1". Without a dot, rfind() returns
// npos, and the whole name is kept.
std::string NameOf(const std::string& file) { return file.substr(0, file.rfind('.')); }

std::optional<Bytes> ReadFile(const std::string& path) {
    const auto content = Files::Read(path);
    return content ? std::optional(Bytes(content->begin(), content->end())) : std::nullopt;
}

std::string ReadChainConfig(const std::string& rootPath) {
    const std::string folder = FolderOf(rootPath);
    // The extension doesn't matter, so "chains" and "chains.txt" both match. If a matching file
    // can't be read, the search goes on.
    for (const std::string& file : Files::List(folder))
        if (NameOf(file) == ResourceBasedRepositoryBackend::ChainConfigFileName)
            if (auto config = Files::Read(folder + "/" + file)) return *config;
    throw std::runtime_error("can't find chain config resource at " + rootPath);
}

} // namespace

std::optional<Bytes> StubRepositoryBackend::ReadData(const std::string&, const std::string& itemName) {
    throw std::logic_error("This backend stores nothing, and cannot read " + itemName);
}

// --- ResourceBasedRepositoryBackend

std::vector<std::string> ResourceBasedRepositoryBackend::GetChainsList() {
    return Base::Split(ReadChainConfig(rootPath), "\n");
}

std::vector<std::string> ResourceBasedRepositoryBackend::GetItemNamesList(const std::string& chainName) {
    auto& items = assets[chainName];
    // Listing again starts afresh, so that items whose files are gone can't be read any more.
    items.clear();
    const auto folder = Files::Inside(FolderOf(rootPath), chainName);
    if (!folder) return {};
    std::vector<std::string> names;
    // Files that differ only in their extension share an item name. The first one listed wins, and
    // the name is returned once.
    for (const std::string& file : Files::List(*folder))
        if (items.emplace(NameOf(file), *folder + "/" + file).second) names.push_back(NameOf(file));
    return names;
}

std::optional<Bytes> ResourceBasedRepositoryBackend::ReadData(const std::string& chainName,
                                                              const std::string& itemName) {
    const auto chain = assets.find(chainName);
    // A chain that hasn't been listed has no entry here, so its items are reported as missing even
    // if their files exist.
    if (chain == assets.end() || !chain->second.contains(itemName)) return std::nullopt;
    return ReadFile(chain->second.at(itemName));
}

// --- PackageBasedLevelRepository

std::vector<std::string> PackageBasedLevelRepository::GetChainsList() {
    // The two lists aren't merged. A single chain in the folder hides those of the content, and
    // the file "chains" isn't read then.
    const auto chains = files.Exists() ? files.GetChainsList() : std::vector<std::string>();
    return chains.empty() ? resources.GetChainsList() : chains;
}

std::vector<std::string> PackageBasedLevelRepository::GetItemNamesList(const std::string& chainName) {
    // The content is listed only if the folder gives no items. This call also records the paths
    // that ReadData() needs for its fallback.
    auto items = Files::IsName(chainName) ? files.GetItemNamesList(chainName) : std::vector<std::string>();
    return items.empty() ? resources.GetItemNamesList(chainName) : items;
}

std::optional<Bytes> PackageBasedLevelRepository::ReadData(const std::string& chainName, const std::string& itemName) {
    const std::string key = chainName + "/" + itemName;
    // The cache comes first so that changes from WriteData() replace the stored level. It is
    // skipped if the storage isn't editable.
    if (const auto cached = cache.find(key); isEditable && cached != cache.end()) return cached->second;
    const bool canBeFile = Files::IsName(chainName) && Files::IsName(itemName);
    auto data = canBeFile ? files.ReadData(chainName, itemName) : std::nullopt;
    if (!data) data = resources.ReadData(chainName, itemName);
    // Only successful reads are cached, so a missing item is looked up again next time.
    if (data && isEditable) cache[key] = *data;
    return data;
}

bool PackageBasedLevelRepository::WriteData(const std::string& chainName, const std::string& itemName,
                                            std::span<const std::uint8_t> data) {
    cache[chainName + "/" + itemName] = {data.begin(), data.end()};
    return true;
}

// --- ResourceCacheBasedRepositoryBackend

ResourceCacheBasedRepositoryBackend::ResourceCacheBasedRepositoryBackend(const std::string& rootResourcesPath,
                                                                         const std::string& cachePath, bool isEditable,
                                                                         bool overrideOnStart) {
    // The config is read before any folder is made, so a missing or empty one throws without
    // leaving folders behind.
    const std::string root = cachePath + "/M3Levels", config = ReadChainConfig(rootResourcesPath);
    if (config.empty()) throw std::runtime_error("chain config file is empty");
    Files::MakeFolder(root);
    ResourceBasedRepositoryBackend resources(rootResourcesPath);
    for (const std::string& chain : Base::Split(config, "\n")) {
        const auto folder = Files::Inside(root, chain);
        if (!folder) continue;
        Files::MakeFolder(*folder);
        // This listing must precede ReadData() below, which knows only listed items.
        for (const std::string& item : resources.GetItemNamesList(chain)) {
            const std::string file = *folder + "/" + item + "." + std::string(FileDescriptions::LevelExtension);
            // Keeps levels that were changed in the folder during an earlier run.
            if (!overrideOnStart && Files::Exists(file)) continue;
            if (const auto data = resources.ReadData(chain, item))
                Files::Write(file, {reinterpret_cast<const char*>(data->data()), data->size()});
        }
    }
    files = std::make_unique<FileBasedRepositoryBackend>(root, isEditable);
}

} // namespace Puzzle::Match3
