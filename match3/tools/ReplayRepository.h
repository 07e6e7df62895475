#pragma once

#include "match3/tools/Replay.h"
#include "puzzle/levels/Chain.h"
#include "puzzle/levels/DataSerializer.h"

namespace Replays {

/// A replay in a chain. It is read when somebody first wants to see it, unless it comes from this run of the game.
class ReplayDataContainer {
public:
    std::string ItemName;
    std::function<std::shared_ptr<const ReplayData>()> Read; // null when it cannot be read
};

class ReplayChain final : public Puzzle::Chain<ReplayDataContainer> {
public:
    ReplayChain(std::string name, std::shared_ptr<Puzzle::IRepositoryBackend> backend,
                Puzzle::DataSerializer serializer)
        : Chain(std::move(name), std::move(backend)), serializer(serializer) {}

    /// Answers whether it is kept.
    bool AddReplay(const ReplayData& replay);
    std::string GetItemName(const ReplayDataContainer& item) const override { return item.ItemName; }

protected:
    ReplayDataContainer CreateItem(const std::string& itemName) override;
    void SortItems(std::vector<ReplayDataContainer>& listed) override;

private:
    Puzzle::DataSerializer serializer;
};

/// All replays of a backend. Three chains are always there, and lose what is deleted; others stay as they are.
class ReplayRepository final {
public:
    static constexpr std::string_view LastReplayChainName = "Last Replays", ErrorReplayChainName = "Error Replays",
                                      CustomReplayChainName = "Custom Replays";
    static constexpr std::string_view OwnChainNames[] = {LastReplayChainName, ErrorReplayChainName,
                                                         CustomReplayChainName};
    static constexpr std::size_t LastReplaysCount = 3; // the first of the list makes room

    ReplayRepository(const std::shared_ptr<Puzzle::IRepositoryBackend>& backend, Puzzle::DataSerializer serializer,
                     std::string uiName);

    const std::string UiName; // as developers see it

    const std::vector<std::unique_ptr<ReplayChain>>& AllChains() const { return chains; }

    // Each gets the name of its chain's kind, and the time. They answer whether it is kept.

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
