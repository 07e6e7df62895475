/*
 * Plays a recorded game step by step, and records a running one. ReplayPlayer invokes the steps of
 * a ReplayHistory on its game in order. ReplayWriter stands between a caller and the game: it adds
 * a step for a call and then passes the call on, so that its history can later be given to a
 * ReplayPlayer. Both refer to a game that they don't own and that must outlive them. RulesOf()
 * restores the rules for the game that a replay is played on.
 */
#include "match3/tools/ReplayPlayer.h"

#include "base/DateTime.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/content/JsonFields.h"
#include "engine/time/Clock.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/events/Announcements.h"
#include "match3/rules/playing/GameCommands.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/Game.h"
#include "puzzle/game/GameRules.h"
#include "sdk/device/TargetSettings.h"

#include <algorithm>
#include <thread>
#include <utility>

namespace Replays {

std::shared_ptr<const Puzzle::GameRules> RulesOf(const ReplayData& replay) {
    auto settings = std::make_shared<Puzzle::Match3::RulesSettings>();
    const std::string stored = replay.RulesSettings();
    // Text that is missing or can't be parsed leads to null settings, so RestoreRules() never gets
    // half-read ones.
    if (!stored.empty() && Engine::FromJsonText(stored, *settings))
        settings->Loaded();
    else
        settings = nullptr;
    return Puzzle::Match3::RestoreRules(replay.Rules, std::move(settings));
}

template <class TCommand>
bool ReplayPlayer::HasRecorded() const {
    // Steps and commands may be null; dynamic_cast turns both into null, so they simply don't
    // match.
    return std::ranges::any_of(history->Steps, [](auto& step) {
        const auto* action = dynamic_cast<const ActionStep*>(step.get());
        return action && dynamic_cast<const TCommand*>(action->Command());
    });
}

ReplayPlayer::ReplayPlayer(std::shared_ptr<const ReplayHistory> newHistory, Puzzle::Game& game)
    : history(std::move(newHistory)), game(game) {
    using namespace Puzzle::Match3;
    const Puzzle::Board& board = game.Board();
    const auto* reward = board.GetComponent<IPersonalRewardBoardComponent>();
    // If the recording has the answer, it comes as an ActionStep of its own, and answering here
    // too would give it twice. Otherwise the moves are added first, and then the reward is
    // consumed.
    if (reward && !HasRecorded<PersonalRewardConsumeCommand>())
        announcements += reward->Show.Subscribe([&game](int moves) {
            using Update = UpdateLoseObjectiveCommand;
            game.Action(std::make_shared<Update>(Update::UpdateTypes::Add, moves, Update::Reason::Reward));
            game.Action(std::make_shared<PersonalRewardConsumeCommand>());
        });
    const auto* duel = board.GetComponent<IPvpEventBoardComponent>();
    if (duel && !HasRecorded<PvpEventCompleteCommand>())
        announcements += duel->Show.Subscribe([&game] { game.Action(std::make_shared<PvpEventCompleteCommand>()); });
}

void ReplayPlayer::ApplyNSteps(int count) {
    // Stops at the end of the recording: at position 5 of 8 steps, a count of 10 plays 3. A count
    // of 0 or less plays nothing. The position advances before the step is invoked, so code that
    // runs during the step already sees it counted in TickId(). Null steps are counted but not
    // invoked.
    const int end = std::min(position + count, TicksCount());
    while (position < end)
        if (const auto& step = history->Steps[static_cast<std::size_t>(position++)]) step->Invoke(game);
}

ReplayWriter::ReplayWriter(Puzzle::Game& game, ReplayRepository& repository, std::string originalLevelId,
                           std::shared_ptr<ReplayHistory> recorded)
    : game(game), repository(repository), originalLevelId(std::move(originalLevelId)),
      history(recorded ? std::move(recorded) : std::make_shared<ReplayHistory>()) {
    exceptions = Puzzle::Debug::OnException.Subscribe([this, thread = std::this_thread::get_id()](auto&) {
        if (std::this_thread::get_id() == thread) ++errorCount; // games in other threads may fail meanwhile
    });
    // A continued recording already has its seed and its StartStep; a second StartStep would start
    // the game again in the middle of the replay.
    if (!history->Steps.empty()) return;
    history->Seed = game.RandomSeed();
    history->Steps.push_back(std::make_shared<StartStep>());
}

template <class Act>
void ReplayWriter::RunGuarded(Act act) {
    // Errors show up in two ways: as an exception that leaves the call, or as one that is only
    // reported through OnException, which raises the counter. Callers add their step before they
    // come here, so the saved replay includes the step that failed.
    const int previousErrors = errorCount;
    try {
        act();
    } catch (...) {
        SaveFirstError();
        throw;
    }
    if (errorCount != previousErrors) SaveFirstError();
}

void ReplayWriter::SaveFirstError() {
    // The flag is set before the save, so a save that fails isn't tried again at the next error.
    if (!std::exchange(hasSavedError, true)) SaveAsErrorReplay();
}

void ReplayWriter::Tick(Puzzle::DeltaTime dTime) {
    history->Steps.push_back(std::make_shared<TickStep>(dTime));
    RunGuarded([&] { game.Tick(dTime); });
    Ticked.Raise();
}

void ReplayWriter::Action(std::shared_ptr<const Puzzle::ICommand> command) {
    // The step takes its copy of the pointer before the next line moves it into the game.
    history->Steps.push_back(std::make_shared<ActionStep>(command));
    RunGuarded([&] { game.Action(std::move(command)); });
}

void ReplayWriter::Stop() {
    history->Steps.push_back(std::make_shared<StopStep>());
    RunGuarded([&] { game.Stop(); });
}

ReplayData ReplayWriter::GetReplay() const {
    const Base::DateTime Epoch(1970, 1, 1);
    const auto& app = Engine::App();
    ReplayData replay;
    replay.ReplayMeta = std::make_shared<ReplayMeta>();
    replay.ReplayMeta->Stamp = static_cast<std::int64_t>((app.clock.UtcNow() - Epoch).TotalSeconds());
    replay.ReplayMeta->OriginalLevelId = originalLevelId;
    replay.ReplayMeta->AppVersion = Modules::General::TargetSettings::Instance().versionName;
    replay.ReplayMeta->Platform = app.device.platform == Engine::PlatformKind::Android ? "Android" : "Desktop";
    replay.ReplayMeta->SystemLanguage = app.device.language;
    replay.LevelData = game.SaveData(false, false);
    if (const auto* settings = Puzzle::Match3::SettingsOf(game.Rules()))
        replay.SetRulesSettings(Engine::ToJson(*settings).ToText());
    replay.Rules = OrderedSerializer::CopyClass(game.Rules());
    // Shared, not copied: the returned replay grows while the recording goes on.
    // ReplayChain::AddReplay() therefore keeps a copy made from the serialized bytes.
    replay.ReplayHistory = history;
    return replay;
}

bool ReplayWriter::Save() const {
    ReplayData replay = GetReplay();
    return repository.CommitCustomReplay(replay);
}
bool ReplayWriter::SaveAsErrorReplay() const {
    ReplayData replay = GetReplay();
    return repository.CommitErrorReplay(replay);
}

} // namespace Replays
