#pragma once

#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/session/levels/Match3LevelManager.h"

namespace Puzzle::Match3 {

/// Levels of the game: those shipped with it, replaced chain by chain by downloaded ones. If a downloaded level can't
/// be read, the shipped one is used.
class UpdatedLevelsBackend final : public IRepositoryBackend {
public:
    using CanRead = std::function<bool(std::string_view level)>;

    explicit UpdatedLevelsBackend(std::shared_ptr<HierarchicalDB::DirNode> shippedLevels, CanRead canRead = {})
        : shipped(std::move(shippedLevels), false), canRead(std::move(canRead)) {}

    /// Null if there are no downloads.
    std::unique_ptr<Match3LevelManager> Updates;
    /// A developer's folder of levels; empty = none. Its chains replace both shipped and downloaded ones. Takes effect
    /// at the next GetChainsList().
    std::string DeveloperFolder;

    std::vector<std::string> GetChainsList() override;
    std::vector<std::string> GetItemNamesList(const std::string& chainName) override;
    std::optional<Bytes> ReadData(const std::string& chainName, const std::string& itemName) override;

private:
    /// Whether DeveloperFolder has levels of this chain.
    bool HasDeveloperLevels(const std::string& chainName);
    /// Returns the archive that replaces the shipped folder of the chain: downloaded, or shipped as an archive. Null if
    /// there is none.
    std::shared_ptr<const Engine::Archive> FindUpdate(const std::string& chainName) const;

    FileBasedRepositoryBackend shipped;
    std::unique_ptr<FileBasedRepositoryBackend> developerLevels;
    const CanRead canRead;
};

} // namespace Puzzle::Match3
