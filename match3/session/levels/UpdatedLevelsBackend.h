#pragma once

#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/session/levels/Match3LevelManager.h"

namespace Puzzle::Match3 {

/// The levels that were shipped with the game. Chains that have come from a server since take the place of theirs; for
/// a level that can't be read any more, the shipped one serves.
class UpdatedLevelsBackend final : public IRepositoryBackend {
public:
    using CanRead = std::function<bool(std::string_view level)>;

    explicit UpdatedLevelsBackend(std::shared_ptr<HierarchicalDB::DirNode> shippedLevels, CanRead canRead = {})
        : shipped(std::move(shippedLevels), false), canRead(std::move(canRead)) {}

    /// None where nobody offers newer levels.
    std::unique_ptr<Match3LevelManager> Updates;
    /// A folder of levels, or an empty text. Its chains take the place of all others.
    std::string OwnFolder;

    std::vector<std::string> GetChainsList() override;
    std::vector<std::string> GetItemNamesList(const std::string& chainName) override;
    std::optional<Bytes> ReadData(const std::string& chainName, const std::string& itemName) override;

private:
    /// Whether there are levels of this chain in the own folder.
    bool IsOwn(const std::string& chainName);
    /// Null for a chain that has not come.
    std::shared_ptr<const Engine::Archive> FindUpdate(const std::string& chainName) const;

    FileBasedRepositoryBackend shipped;
    std::unique_ptr<FileBasedRepositoryBackend> own;
    const CanRead canRead;
};

} // namespace Puzzle::Match3
