/*
 * Maps chains and items to the folders and files of a HierarchicalDB store. Names pass through
 * Checked() before they reach the store, and each call looks its nodes up anew, so nothing is
 * cached between calls. What is merely absent gives an empty result or false, while malformed
 * names and failed reads or deletions throw.
 */
#include "match3/session/levels/FileBasedRepositoryBackend.h"

#include "engine/files/Files.h"
#include "match3/session/levels/FileSystemDB.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace Files = Engine::Files;

namespace {

std::shared_ptr<HierarchicalDB::DirNode> OpenOrMake(const std::string& folder, bool isEditable) {
    // Must come before opening, since OpenFolder() creates nothing. Without it a missing folder
    // still yields a root node, but Exists() is then false.
    if (isEditable) Files::MakeFolder(folder);
    return HierarchicalDB::OpenFolder(folder);
}

/// Returns the name if it is safe in a path, and throws otherwise.
const std::string& Checked(const std::string& name) {
    if (!Files::IsName(name)) throw std::invalid_argument("'" + name + "' can name no chain, level or replay");
    return name;
}

std::vector<std::string> SortedNames(const auto& nodes) {
    std::vector<std::string> names;
    for (auto& node : nodes) names.push_back(node->Name());
    // Sorts as text, not by number: "0002.bytes" comes before "0010.bytes", but "10.bytes" would
    // come before "2.bytes". Numbered names therefore need leading zeros to be listed in order.
    std::ranges::sort(names);
    return names;
}

} // namespace

// The extension is passed without its dot and stored with it: "bytes" becomes ".bytes".
FileBasedRepositoryBackend::FileBasedRepositoryBackend(std::shared_ptr<HierarchicalDB::DirNode> root, bool isEditable,
                                                       std::string_view extension)
    : root(std::move(root)), extension("." + std::string(extension)), isEditable(isEditable) {}

FileBasedRepositoryBackend::FileBasedRepositoryBackend(const std::string& folder, bool isEditable,
                                                       std::string_view extension)
    : FileBasedRepositoryBackend(OpenOrMake(folder, isEditable), isEditable, extension) {}

std::vector<std::string> FileBasedRepositoryBackend::GetChainsList() {
    if (!Exists()) throw std::runtime_error("There is no folder " + root->Name());
    return SortedNames(root->AllDirNodes());
}

bool FileBasedRepositoryBackend::Exists() const { return root->IsValid(); }

std::vector<std::string> FileBasedRepositoryBackend::GetItemNamesList(const std::string& chainName) {
    const auto chain = root->FindDirNode(Checked(chainName));
    // An unknown chain counts as empty, whereas GetChainsList() throws if the root is missing.
    if (!chain) return {};
    auto names = SortedNames(chain->AllDataNodes());
    // With ".bytes", "0001.bytes" stays and "0001.bytes.bak" goes. Only this listing filters: the
    // other methods take an item name with any extension.
    std::erase_if(names, [&](const std::string& name) { return !name.ends_with(extension); });
    return names;
}

std::shared_ptr<HierarchicalDB::DataNode> FileBasedRepositoryBackend::Find(const std::string& chainName,
                                                                           const std::string& itemName) const {
    // Both names are checked before the lookup, so a malformed item name throws even if the chain
    // does not exist.
    const std::string &chain = Checked(chainName), &item = Checked(itemName);
    const auto folder = root->FindDirNode(chain);
    return folder ? folder->FindDataNode(item) : nullptr;
}

std::optional<IRepositoryBackend::Bytes> FileBasedRepositoryBackend::ReadData(const std::string& chainName,
                                                                              const std::string& itemName) {
    const auto item = Find(chainName, itemName);
    auto data = item ? item->GetData() : std::nullopt;
    // Separates the two reasons for having no data: an item that is not there returns nullopt, one
    // that was found but gave no content throws.
    if (item && !data) throw std::runtime_error(chainName + "/" + itemName + " can't be read");
    return data;
}

bool FileBasedRepositoryBackend::WriteData(const std::string& chainName, const std::string& itemName,
                                           std::span<const std::uint8_t> data) {
    const auto chain = root->FindDirNode(Checked(chainName));
    // A missing chain is not created but gives false, so CreateChain() has to come first.
    return chain && chain->AddData(Checked(itemName), {data.begin(), data.end()});
}

void FileBasedRepositoryBackend::RemoveData(const std::string& chainName, const std::string& itemName) {
    const auto item = Find(chainName, itemName);
    // Removing an item that does not exist is no error.
    if (item && !item->Delete()) throw std::runtime_error(chainName + "/" + itemName + " can't be deleted");
}

void FileBasedRepositoryBackend::CreateChain(const std::string& chainName) {
    if (!root->IsValid() || !root->AddDir(Checked(chainName)))
        throw std::runtime_error("The folder " + chainName + " cannot be made");
}

} // namespace Puzzle::Match3
