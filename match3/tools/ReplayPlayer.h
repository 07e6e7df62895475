#pragma once

#include "match3/tools/ReplayRepository.h"
#include "match3/view/binding/ViewContext.h"

namespace Replays {

/// The rules of its time, as far as the file knows them: not all that can be set is stored with the features.
std::shared_ptr<const Puzzle::GameRules> RulesOf(const ReplayData& replay);

/// Plays a game as it was played before, and lets nobody else have a say. It begins paused.
class ReplayPlayer final : public Puzzle::Match3::IGameController {
public:
    ReplayPlayer(std::shared_ptr<const ReplayHistory> history, Puzzle::Game& game);

    int TicksCount() const { return static_cast<int>(history->Steps.size()); }
    /// How many steps have been made.
    int TickId() const { return position; }
    const Puzzle::Game& CurrentGame() const { return game; }

    bool IsPlaying = false;
    /// The next ones, whether it plays or not.
    void ApplyNSteps(int count);

    /// The next step, however long it was.
    void Tick(Puzzle::DeltaTime) override {
        if (IsPlaying) ApplyNSteps(1);
    }
    void Action(std::shared_ptr<const Puzzle::ICommand>) override {}
    bool IsReplay() const override { return true; }

private:
    template <class TCommand>
    bool Tells() const;

    const std::shared_ptr<const ReplayHistory> history;
    Puzzle::Game& game;
    int position = 0;
    Base::Connections announcements; // that nobody has answered, as long as the rules went on by themselves
};

/// Passes on to a game what it is told, and writes it down. Made before the game has started, or with all that it was
/// told until now. The first time that something fails in the game, the way there is kept.
class ReplayWriter final : public Puzzle::Match3::IGameController {
public:
    ReplayWriter(Puzzle::Game& game, ReplayRepository& repository, std::string originalLevelId,
                 std::shared_ptr<ReplayHistory> told = nullptr);

    void Tick(Puzzle::DeltaTime dTime) override;
    void Action(std::shared_ptr<const Puzzle::ICommand> command) override;
    void Stop() override;

    Base::Signal<> Ticked; // after each step of the game

    /// What has happened so far.
    ReplayData GetReplay() const;
    bool Save() const;
    bool SaveAsErrorReplay() const;

private:
    template <class Act>
    void Watch(Act act);
    void KeepError();

    Puzzle::Game& game;
    ReplayRepository& repository;
    const std::string originalLevelId;
    const std::shared_ptr<ReplayHistory> history;
    Base::Connection listening;
    int errors = 0;
    bool hasKeptError = false; // the first one may be the cause of all others
};

} // namespace Replays
