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

/// As statistics call it why energy comes and goes in merge events, and coins come.
std::string MergePurpose(const std::string& reason);

/// What statistics learn of merge events, and of what the player does at their boards.
class MergeReports final {
public:
    using Facts = std::initializer_list<Engine::Json::Member>;

    MergeReports(MainManager& game, MergeFeatureController& feature, const MergeStateSwitcher& board)
        : game(game), feature(feature), board(board) {}

    /// It comes or goes, or the player does.
    void TellOfEvent(const std::string& name, Facts more = {}) const;
    void TellOfStart() const;
    /// With what it has come to.
    void TellOfEnd() const;
    /// The player has been paid for the last time.
    void TellOfPassEnd() const;
    /// Of how far the player comes in the pass of this event.
    void Follow(EventInstance& event) const;
    /// Of quests, levels and purchases at this board, for as long as `events` last.
    void Follow(MergeGame::MergeController& merge, Base::Connections& events) const;

private:
    void TellOfBoard(const std::string& name, Facts more) const;
    std::string EventId() const;
    /// The quests that people have there: "{Baker, Gardener}".
    std::string ActiveQuests() const;

    MainManager& game;
    MergeFeatureController& feature;
    const MergeStateSwitcher& board;
};

} // namespace Dodi
