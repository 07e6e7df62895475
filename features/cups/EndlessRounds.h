#pragma once

#include <string>
#include <vector>

namespace Dodi {

class EndContentEventConfig;
class EndContentEventStorage;
class MainManager;

/// Chooses the levels of the endless rounds. Each event uses the next chain of levels. The levels of a chain are played
/// in clusters of ten, whose order is random.
class EndlessRounds final {
public:
    EndlessRounds(MainManager& game, const EndContentEventConfig& config, EndContentEventStorage& save)
        : game(game), config(config), save(save) {}

    /// Starts with the first round, in a new order.
    void BeginAnew();
    /// Makes the rounds the player's next levels.
    void Play();
    /// Returns to the levels of the campaign.
    void End();
    /// Notes in the save to which cluster the last round belonged. The caller has to mark the save for saving.
    void RoundPlayed(bool isWin);

    std::vector<std::string> AllChains() const;

private:
    /// Number of the next round; the first one is 1.
    int Number() const;
    std::string ChainOfEvent() const;
    void ShuffleClusters();
    /// Returns the number of a level in the chain, from 1 on.
    int ChooseLevel(int round, int levelsCount) const;
    void UseBranch(const char* branch);

    MainManager& game;
    const EndContentEventConfig& config;
    EndContentEventStorage& save;
};

} // namespace Dodi
