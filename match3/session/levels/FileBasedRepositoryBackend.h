#pragma once

#include "puzzle/levels/LevelRepository.h"

namespace Puzzle::HierarchicalDB {
class DataNode;
class DirNode;
} // namespace Puzzle::HierarchicalDB

namespace Puzzle::Match3 {

/// Stores a chain as a folder and its items as files, on disk or in any other HierarchicalDB store. Item names include
/// the extension: "0001.bytes".
class FileBasedRepositoryBackend final : public IRepositoryBackend {
public:
    /// Only files with the given extension are listed.
    FileBasedRepositoryBackend(std::shared_ptr<HierarchicalDB::DirNode> root, bool isEditable,
                               std::string_view extension = FileDescriptions::LevelExtension);

    /// Opens a folder on disk. If `isEditable`, a missing folder is created.
    FileBasedRepositoryBackend(const std::string& folder, bool isEditable,
                               std::string_view extension = FileDescriptions::LevelExtension);

    bool IsEditable() const override { return isEditable; }
    /// Whether the folder exists. GetChainsList() throws if it does not.
    bool Exists() const;
    std::vector<std::string> GetChainsList() override;
    std::vector<std::string> GetItemNamesList(const std::string& chainName) override;
    std::optional<Bytes> ReadData(const std::string& chainName, const std::string& itemName) override;
    bool WriteData(const std::string& chainName, const std::string& itemName,
                   std::span<const std::uint8_t> data) override;
    void RemoveData(const std::string& chainName, const std::string& itemName) override;
    void CreateChain(const std::string& chainName) override;

private:
    /// Returns null if there is no such item.
    std::shared_ptr<HierarchicalDB::DataNode> Find(const std::string& chainName, const std::string& itemName) const;

    const std::shared_ptr<HierarchicalDB::DirNode> root;
    const std::string extension;
    const bool isEditable;
};

} // namespace Puzzle::Match3
