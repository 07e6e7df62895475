#pragma once

#include "match3/tools/Replay.h"
#include "puzzle/levels/Chain.h"
#include "puzzle/levels/DataSerializer.h"

namespace Replays {

/// Replay in a chain. Its file is read at the first Read(), unless it was recorded in this run of the game.
class ReplayDataContainer {
public:
    std::string ItemName;
    std::function<std::shared_ptr<const ReplayData>()> Read; // returns null if the file can't be read
};

class ReplayChain final : public Puzzle::Chain<ReplayDataContainer> {
public:
    ReplayChain(std::string name, std::shared_ptr<Puzzle::IRepositoryBackend> backend,
                Puzzle::DataSerializer serializer)
        : Chain(std::move(name), std::move(backend)), serializer(serializer) {}

    /// Returns whether the replay was saved.
    bool AddReplay(const ReplayData& replay);
    std::string GetItemName(const ReplayDataContainer& item) const override { return item.ItemName; }

protected:
    ReplayDataContainer CreateItem(const std::string& itemName) override;
    void SortItems(std::vector<ReplayDataContainer>& listed) override;

private:
    Puzzle::DataSerializer serializer;
};

/// Chains of replays. Three chains always exist, and their replays can be deleted; other chains are never changed.
class ReplayRepository final {
public:
    static constexpr std::string_view LastReplayChainName = "Last Replays", ErrorReplayChainName = "Error Replays",
                                      CustomReplayChainName = "Custom Replays";
    static constexpr std::string_view OwnChainNames[] = {LastReplayChainName, ErrorReplayChainName,
                                                         CustomReplayChainName};
    static constexpr std::size_t LastReplaysCount = 3; // if there are more, the first in the list is deleted

    ReplayRepository(const std::shared_ptr<Puzzle::IRepositoryBackend>& backend, Puzzle::DataSerializer serializer,
                     std::string uiName);

    const std::string UiName; // name for developers

    const std::vector<std::unique_ptr<ReplayChain>>& AllChains() const { return chains; }

    // Save a replay under the name of its kind and the current time. Return whether that worked.

    bool CommitLastReplay(ReplayData& replay);
    bool CommitErrorReplay(ReplayData& replay) { return Commit(ErrorReplayChainName, "Error", replay); }
    bool CommitCustomReplay(ReplayData& replay) { return Commit(CustomReplayChainName, "Replay", replay); }

    static bool CanDeleteFrom(std::string_view chain);
    void DeleteReplay(std::string_view chain, const std::string& item) const;

private:
    ReplayChain& Chain(std::string_view name) const;
    bool Commit(std::string_view chain, std::string_view kind, ReplayData& replay) const;

    std::vector<std::unique_ptr<ReplayChain>> chains;
};

} // namespace Replays
