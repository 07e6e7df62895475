/*
 * Answers for the levels of a chain from one of three sources: a developer's folder first, then an
 * archive from Updates, then the shipped folder. GetChainsList() also opens the developer's
 * folder, so it must run before the other two methods can see it. ReadData() alone looks further
 * than the chosen source, falling back from an archive to the shipped level.
 */
#include "match3/session/levels/UpdatedLevelsBackend.h"

#include "engine/app/Log.h"
#include "engine/files/Archive.h"
#include "match3/session/levels/LevelsFolder.h"
#include "puzzle/levels/LevelRepository.h"

#include <algorithm>

namespace Puzzle::Match3 {

std::shared_ptr<const Engine::Archive> UpdatedLevelsBackend::FindUpdate(const std::string& chainName) const {
    return Updates ? Updates->TryGetChain(chainName) : nullptr;
}

bool UpdatedLevelsBackend::HasDeveloperLevels(const std::string& chainName) {
    return developerLevels && !developerLevels->GetItemNamesList(chainName).empty();
}

std::vector<std::string> UpdatedLevelsBackend::GetChainsList() {
    Engine::Log::Message("repdir=" + DeveloperFolder);
    developerLevels = DeveloperFolder.empty()
                          ? nullptr
                          : std::make_unique<FileBasedRepositoryBackend>(OpenLevels(DeveloperFolder), false);
    std::vector<std::string> names;
    if (shipped.Exists()) names = shipped.GetChainsList();
    if (developerLevels && developerLevels->Exists())
        std::ranges::copy(developerLevels->GetChainsList(), std::back_inserter(names));
    if (Updates) std::ranges::copy(Updates->GetChainsForCurrentCache(), std::back_inserter(names));
    // unique() drops only equal neighbours, so the names must be sorted first; a chain can come
    // from several sources.
    std::ranges::sort(names);
    const auto repeated = std::ranges::unique(names);
    names.erase(repeated.begin(), repeated.end());
    return names;
}

std::vector<std::string> UpdatedLevelsBackend::GetItemNamesList(const std::string& chainName) {
    if (HasDeveloperLevels(chainName)) return developerLevels->GetItemNamesList(chainName);
    const auto update = FindUpdate(chainName);
    if (!update) return shipped.GetItemNamesList(chainName);
    std::vector<std::string> names = update->Names();
    std::erase_if(names, [](auto& name) { return !IsLevelFile(name); });
    std::ranges::sort(names);
    return names;
}

auto UpdatedLevelsBackend::ReadData(const std::string& chainName, const std::string& itemName) -> std::optional<Bytes> {
    if (HasDeveloperLevels(chainName)) return developerLevels->ReadData(chainName, itemName);
    const auto update = FindUpdate(chainName);
    const auto content = update ? update->Read(itemName) : std::nullopt;
    const bool isGood = content && (!canRead || canRead(*content));
    // The shipped level is tried if the archive lacks the item or canRead refuses it. If there is
    // no shipped one either, the refused content is still returned, and none only if there was no
    // content.
    if (!isGood)
        if (auto shippedLevel = shipped.ReadData(chainName, itemName)) return shippedLevel;
    return content ? std::optional(Bytes(content->begin(), content->end())) : std::nullopt;
}

} // namespace Puzzle::Match3
