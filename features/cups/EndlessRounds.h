#pragma once

#include <string>
#include <vector>

namespace Dodi {

class EndContentEventConfig;
class EndContentEventStorage;
class MainManager;

/// Which levels the contest after the last one is played with. Each contest takes the next of their chains. Levels that
/// follow each other there stay together in clusters, and the clusters come in an order that is drawn anew.
class EndlessRounds final {
public:
    EndlessRounds(MainManager& game, const EndContentEventConfig& config, EndContentEventStorage& save)
        : game(game), config(config), save(save) {}

    /// The first one comes next, in another order.
    void BeginAnew();
    /// From now on the player's levels are rounds.
    void Play();
    /// They are those of the campaign again.
    void End();
    /// The save knows how far he is.
    void RoundPlayed();

    std::vector<std::string> AllChains() const;

private:
    /// Of the round that comes next; 1 is the first.
    int Number() const;
    std::string ChainOfEvent() const;
    void DrawOrder();
    /// From 1 on.
    int ChooseLevel(int round, int levelsCount) const;
    void UseBranch(const char* branch);

    MainManager& game;
    const EndContentEventConfig& config;
    EndContentEventStorage& save;
};

} // namespace Dodi
