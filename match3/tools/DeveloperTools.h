#pragma once

#include "match3/screen/session/LevelTools.h"
#include "match3/tools/ReplayPlayer.h"

namespace Puzzle::Match3 {

/// For those who make the game: records every level that they play, shows replays, and lets them cheat.
class DeveloperTools final : public ILevelTools {
public:
    /// Replays are files in this folder.
    explicit DeveloperTools(const std::string& folder);

    /// What others add to the cheats of every level.
    struct Extra {
        std::string name;
        std::function<void(const PlayedLevel&)> act;
    };
    std::vector<Extra> Extras;
    Base::Signal<const PlayedLevel&> Shown;
    Base::Signal<> Ticked; // the present level, after each step of its game

    /// The next game goes on from there, and so does its recording.
    std::shared_ptr<Replays::ReplayHistory> ToldSoFar;

    Replays::ReplayRepository LocalReplays, RemoteReplays;
    Replays::ReplayRepository& SuitableReplayRepository() override;
    std::unique_ptr<IGameController> ControllerOf(Puzzle::Game& game, const std::string& levelUid,
                                                  Replays::ReplayRepository& replays) override;
    void LevelShown(const PlayedLevel& level) override;

private:
    DeveloperTools(const std::shared_ptr<IRepositoryBackend>& backend, const DataSerializer& reader);

    Replays::ReplayWriter* writer = nullptr; // of the present level
    Base::Connection ticks;
};

} // namespace Puzzle::Match3
