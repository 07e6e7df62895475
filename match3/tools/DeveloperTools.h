#pragma once

#include "match3/screen/session/LevelTools.h"
#include "match3/tools/ReplayPlayer.h"

namespace Puzzle::Match3 {

/// Tools for developers that levels can have: recordings of each played level, a window with replays, and cheats.
class DeveloperTools final : public ILevelTools {
public:
    /// `folder`: where replays are stored.
    explicit DeveloperTools(const std::string& folder);

    /// Button that others add to the cheats of all levels.
    struct Extra {
        std::string name;
        std::function<void(const PlayedLevel&)> act;
    };
    std::vector<Extra> Extras;
    Base::Signal<const PlayedLevel&> Shown;
    Base::Signal<> Ticked; // raised after each tick of the running level

    /// If set, the recording of the next game begins with these steps.
    std::shared_ptr<Replays::ReplayHistory> RecordedSoFar;

    Replays::ReplayRepository LocalReplays, RemoteReplays;
    Replays::ReplayRepository& SuitableReplayRepository() override;
    std::unique_ptr<IGameController> MakeRecordingController(Puzzle::Game& game, const std::string& levelUid,
                                                             Replays::ReplayRepository& replays) override;
    void LevelShown(const PlayedLevel& level) override;

private:
    DeveloperTools(const std::shared_ptr<IRepositoryBackend>& backend, const DataSerializer& reader);

    Replays::ReplayWriter* writer = nullptr; // records the running level
    Base::Connection ticks;
};

} // namespace Puzzle::Match3
