#pragma once

#include "base/Signal.h"
#include "engine/content/Json.h"

#include <initializer_list>
#include <string>

namespace MergeGame {
class MergeController;
}

namespace Dodi {

class EventInstance;
class MainManager;
class MergeFeatureController;
class MergeStateSwitcher;

/// Returns the name that statistics use for the reason of a change of energy or coins.
std::string MergePurpose(const std::string& reason);

/// Sends analytics events about merge events, and about what the player does at their boards.
class MergeReports final {
public:
    using Values = std::initializer_list<Engine::Json::Member>;

    MergeReports(MainManager& game, MergeFeatureController& feature, const MergeStateSwitcher& board)
        : game(game), feature(feature), board(board) {}

    /// Sends an analytics event with these values and the id of the merge event.
    void ReportEvent(const std::string& name, Values values = {}) const;
    void ReportStart() const;
    /// Reports the end of the event, with the active quests and the level of the season pass that the player has
    /// reached.
    void ReportEnd() const;
    /// Reports the final score of the pass. Must be called before the event is dropped.
    void ReportPassEnd() const;
    /// Reports the player's progress in the pass of this event.
    void Follow(EventInstance& event) const;
    /// Reports quests, levels and purchases at this board until `events` is cleared.
    void Follow(MergeGame::MergeController& merge, Base::Connections& events) const;

private:
    void ReportBoardEvent(const std::string& name, Values values) const;
    std::string EventId() const;
    /// Ids of the active quests: "{Baker, Gardener}".
    std::string ActiveQuests() const;

    MainManager& game;
    MergeFeatureController& feature;
    const MergeStateSwitcher& board;
};

} // namespace Dodi
