#pragma once

#include "puzzle/levels/LevelRepository.h"

namespace Puzzle::HierarchicalDB {
class DataNode;
class DirNode;
} // namespace Puzzle::HierarchicalDB

namespace Puzzle::Match3 {

/// Chains as folders and items as files in them, called by their whole names: "0001.bytes". They lie in a folder of the
/// disk, or in any other store that has folders and files.
class FileBasedRepositoryBackend final : public IRepositoryBackend {
public:
    /// Files with another extension are not listed.
    FileBasedRepositoryBackend(std::shared_ptr<HierarchicalDB::DirNode> root, bool isEditable,
                               std::string_view extension = FileDescriptions::LevelExtension);

    /// Makes the folder when it is missing and may be written to.
    FileBasedRepositoryBackend(const std::string& folder, bool isEditable,
                               std::string_view extension = FileDescriptions::LevelExtension);

    bool IsEditable() const override { return isEditable; }
    /// Whether its folder exists. Without it nobody can list the chains.
    bool IsThere() const;
    std::vector<std::string> GetChainsList() override;
    std::vector<std::string> GetItemNamesList(const std::string& chainName) override;
    std::optional<Bytes> ReadData(const std::string& chainName, const std::string& itemName) override;
    bool WriteData(const std::string& chainName, const std::string& itemName,
                   std::span<const std::uint8_t> data) override;
    void RemoveData(const std::string& chainName, const std::string& itemName) override;
    void CreateChain(const std::string& chainName) override;

private:
    /// Null when it is not there.
    std::shared_ptr<HierarchicalDB::DataNode> Find(const std::string& chainName, const std::string& itemName) const;

    const std::shared_ptr<HierarchicalDB::DirNode> root;
    const std::string extension;
    const bool isEditable;
};

} // namespace Puzzle::Match3
