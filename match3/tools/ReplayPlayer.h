#pragma once

#include "match3/tools/ReplayRepository.h"
#include "match3/view/binding/ViewContext.h"

namespace Replays {

/// Returns the rules with which the replay was recorded, as far as the file has them: older files lack some settings.
std::shared_ptr<const Puzzle::GameRules> RulesOf(const ReplayData& replay);

/// Controller that plays a recorded game, and ignores all other commands. It is paused at first.
class ReplayPlayer final : public Puzzle::Match3::IGameController {
public:
    ReplayPlayer(std::shared_ptr<const ReplayHistory> history, Puzzle::Game& game);

    int TicksCount() const { return static_cast<int>(history->Steps.size()); }
    /// Number of steps that have been played.
    int TickId() const { return position; }
    const Puzzle::Game& CurrentGame() const { return game; }

    bool IsPlaying = false;
    /// Plays the next steps at once, even if the player is paused.
    void ApplyNSteps(int count);

    /// Plays the next step, however long it was.
    void Tick(Puzzle::DeltaTime) override {
        if (IsPlaying) ApplyNSteps(1);
    }
    void Action(std::shared_ptr<const Puzzle::ICommand>) override {}
    bool IsReplay() const override { return true; }

private:
    template <class TCommand>
    bool HasRecorded() const;

    const std::shared_ptr<const ReplayHistory> history;
    Puzzle::Game& game;
    int position = 0;
    Base::Connections announcements; // answer announcements of the rules for which the recording has no answer
};

/// Controller that records all ticks and commands of a game, and passes them on. Create it before the game has started,
/// or with all steps until now (`recorded`). At the first error in the game, the replay is saved.
class ReplayWriter final : public Puzzle::Match3::IGameController {
public:
    ReplayWriter(Puzzle::Game& game, ReplayRepository& repository, std::string originalLevelId,
                 std::shared_ptr<ReplayHistory> recorded = nullptr);

    void Tick(Puzzle::DeltaTime dTime) override;
    void Action(std::shared_ptr<const Puzzle::ICommand> command) override;
    void Stop() override;

    Base::Signal<> Ticked; // raised after each tick of the game

    /// Returns the recording up to now.
    ReplayData GetReplay() const;
    bool Save() const;
    bool SaveAsErrorReplay() const;

private:
    template <class Act>
    void RunGuarded(Act act);
    void SaveFirstError();

    Puzzle::Game& game;
    ReplayRepository& repository;
    const std::string originalLevelId;
    const std::shared_ptr<ReplayHistory> history;
    Base::Connection exceptions;
    int errorCount = 0;
    bool hasSavedError = false; // only the first error is saved: it may have caused the others
};

} // namespace Replays
