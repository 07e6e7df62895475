#include "match3/session/levels/FileBasedRepositoryBackend.h"

#include "engine/files/Files.h"

#include <algorithm>
#include <filesystem>

namespace Puzzle::Match3 {

namespace Files = Engine::Files;
namespace fs = std::filesystem;

FileBasedRepositoryBackend::FileBasedRepositoryBackend(std::string root, bool isEditable, std::string_view extension)
    : root(std::move(root)), extension("." + std::string(extension)), isEditable(isEditable) {
    if (isEditable) Files::MakeFolder(this->root);
}

std::vector<std::string> FileBasedRepositoryBackend::GetChainsList() {
    std::vector<std::string> names;
    for (auto& entry : fs::directory_iterator(root))
        if (entry.is_directory()) names.push_back(entry.path().filename());
    std::sort(names.begin(), names.end());
    return names;
}

std::vector<std::string> FileBasedRepositoryBackend::GetItemNamesList(const std::string& chainName) {
    const std::string folder = PathOf(chainName);
    auto names = Files::List(folder, extension);
    std::erase_if(names, [&](const std::string& name) { return !fs::is_regular_file(folder + "/" + name); });
    return names;
}

std::optional<IRepositoryBackend::Bytes> FileBasedRepositoryBackend::ReadData(const std::string& chainName,
                                                                              const std::string& itemName) {
    const auto content = Files::Read(PathOf(chainName, itemName));
    if (!content) return {};
    return Bytes(content->begin(), content->end());
}

bool FileBasedRepositoryBackend::WriteData(const std::string& chainName, const std::string& itemName,
                                           std::span<const std::uint8_t> data) {
    const std::string_view content(reinterpret_cast<const char*>(data.data()), data.size());
    return Files::Write(PathOf(chainName, itemName), content) == Engine::FileResult::Done;
}

void FileBasedRepositoryBackend::RemoveData(const std::string& chainName, const std::string& itemName) {
    Files::Delete(PathOf(chainName, itemName));
}

void FileBasedRepositoryBackend::CreateChain(const std::string& chainName) {
    const std::string path = PathOf(chainName);
    if (!Files::Exists(root) || Files::MakeFolder(path) != Engine::FileResult::Done)
        throw std::runtime_error("The folder " + path + " cannot be made");
}

std::string FileBasedRepositoryBackend::PathOf(const std::string& chainName) const {
    if (!Files::IsName(chainName)) throw std::invalid_argument("'" + chainName + "' cannot name a chain");
    return root + "/" + chainName;
}

std::string FileBasedRepositoryBackend::PathOf(const std::string& chainName, const std::string& itemName) const {
    if (!Files::IsName(itemName)) throw std::invalid_argument("'" + itemName + "' cannot name a level or replay");
    return PathOf(chainName) + "/" + itemName;
}

} // namespace Puzzle::Match3
