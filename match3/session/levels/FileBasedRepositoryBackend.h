#pragma once

#include "puzzle/levels/LevelRepository.h"

namespace Puzzle::Match3 {

/// Chains as folders and items as files in them, called by their whole names: "0001.bytes".
class FileBasedRepositoryBackend final : public IRepositoryBackend {
public:
    /// Makes the folder when it is missing and may be written to. Files with another extension are not listed.
    FileBasedRepositoryBackend(std::string root, bool isEditable,
                               std::string_view extension = FileDescriptions::LevelExtension);

    bool IsEditable() const override { return isEditable; }
    std::vector<std::string> GetChainsList() override;
    std::vector<std::string> GetItemNamesList(const std::string& chainName) override;
    std::optional<Bytes> ReadData(const std::string& chainName, const std::string& itemName) override;
    bool WriteData(const std::string& chainName, const std::string& itemName,
                   std::span<const std::uint8_t> data) override;
    void RemoveData(const std::string& chainName, const std::string& itemName) override;
    void CreateChain(const std::string& chainName) override;

private:
    /// Throws for a name that leads elsewhere.
    std::string PathOf(const std::string& chainName) const;
    std::string PathOf(const std::string& chainName, const std::string& itemName) const;

    const std::string root, extension;
    const bool isEditable;
};

} // namespace Puzzle::Match3
