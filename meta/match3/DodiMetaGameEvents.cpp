/*
 * Handles the events of a level and reports its start and its end to the analytics. Notify() finds
 * out the type of an event and either acts at once or passes it on. StartLevel() takes a snapshot
 * of the progress into `run`, the events add to it and to the gains, and FinishLevel() reports
 * from it. The snapshot matters because the progress may already stand at the next level when a
 * victory is reported.
 */
#include "app/economy/Currencies.h"
#include "app/settings/SettingsManager.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/log/CustomDebug.h"

/// What levels tell while they are played.
namespace Dodi {

using Engine::Json;

namespace {

// Gives null for an event of another type, which is what the conditions in Notify() rely on.
template <class T>
const T* As(const Puzzle::Match3::IMatch3Event& event) {
    return dynamic_cast<const T*>(&event);
}

// Returns text, so the values travel as one string field inside an event and not as a nested
// object.
template <class Map>
std::string ToJsonText(const Map& values) {
    Json json = Json::Object();
    for (auto& [key, value] : values) {
        // Enum keys are written by name, other keys as they are. The choice has to be made at
        // compile time, since each branch compiles only for keys that suit it.
        if constexpr (std::is_enum_v<std::decay_t<decltype(key)>>)
            json.Append(Base::NameOf(key), value);
        else
            json.Append(key, value);
    }
    return json.ToText();
}

} // namespace

void DodiMetaGame::Notify(const Puzzle::Match3::IMatch3Event& event) {
    using namespace Puzzle::Match3;
    // The first matching branch takes the event, so a derived type has to stand before its base.
    // An event that matches none is ignored.
    if (const auto* start = As<StartLevelEvent>(event)) {
        CustomDebug::Log("Notify: IStartLevelEvent");
        StartLevel(*start);
    } else if (const auto* finish = As<FinishLevelEvent>(event)) {
        CustomDebug::Log("Notify: IFinishLevelEvent");
        FinishLevel(*finish);
    } else if (As<LevelWinEvent>(event)) {
        CustomDebug::Log("Notify: ILevelWinEvent");
        EndLevel(true);
    } else if (As<LevelLoseEvent>(event)) {
        CustomDebug::Log("Notify: ILevelLoseEvent");
        EndLevel(false);
    } else if (As<EndPreGameActivity>(event)) {
        game.features.ForeachActiveFeatures<IMatch3PreGameActivityHandler>([](auto& f) { f.Match3GameplayStart(); });
    } else if (const auto* effects = As<MuteSFXEvent>(event)) {
        CustomDebug::LogFormat("Notify: MuteSFXEvent {0}", effects->IsMuted);
        // The level tells what is muted, while the settings keep what is active, hence the
        // negation here and in the next two branches.
        game.settings.SetSoundActive(!effects->IsMuted);
    } else if (const auto* music = As<MuteMusicEvent>(event)) {
        CustomDebug::LogFormat("Notify: MuteMusicEvent {0}", music->IsMuted);
        game.settings.SetMusicActive(!music->IsMuted);
    } else if (const auto* haptic = As<IHapticEvent>(event)) {
        CustomDebug::LogFormat("Notify: MuteHapticEvent {0}", haptic->IsMuted);
        game.settings.SetHapticActive(!haptic->IsMuted);
    } else if (const auto* goals = As<GoalProgressEvent>(event)) {
        // The goals get an object of their own first, which is then added to the event as text.
        Json values = Json::Object();
        for (auto& goal : goals->Goals) values.Set(goal.Feature, goal.Value);
        Json json = game.analytics.Begin({.quest = false});
        json.Append("goal_progress_type", static_cast<int>(goals->Type));
        json.Append("goal_progress_useSimplifyFactor", goals->UseSimplifyFactor);
        json.Append("goal_progress_goals", values.ToText());
        game.analytics.SendEvent("goal_progress_changed", json);
    } else if (const auto* offer = As<OutOfMovesShowEvent>(event)) {
        OfferShown(offer->Moves);
    } else if (const auto* more = As<PlayContinuesEvent>(event)) {
        PlayContinues(more->Moves);
    } else if (const auto* lent = As<InfinityBoosterApplyEvent>(event)) {
        // Only counted, for the next report of FinishLevel(). OnMoveSpent is not raised for it.
        ++run.boostersUsed[lent->BoosterType];
    } else if (As<BoosterUsedEvent>(event) || As<MoveSpentEvent>(event)) {
        OnMoveSpent.Raise();
    } else if (const auto* destroyed = As<CellObjectDestroyedEvent>(event)) {
        ParseDestroyEvent(*destroyed);
    } else if (As<CellObjectEventAffectedEvent>(event)) {
        // Each event counts as one object, whereas a duel event below brings its own score.
        EventObjects.Add(1);
    } else if (As<CellObjectVantorre>(event)) {
        TicketsScore.Add(1);
    } else if (const auto* duel = As<CellObjectPvpEvent>(event)) {
        PvpDuelScore.Add(duel->CountScore);
    } else if (As<ActivateGuideEvent>(event)) {
        game.analytics.SendEvent("m3_tutor_start", game.analytics.Begin({.quest = false}));
    } else if (As<FinishedGuideEvent>(event)) {
        game.analytics.SendEvent("m3_tutor_finish", game.analytics.Begin({.quest = false}));
        // To listeners, the end of a guide is the same as a spent move.
        OnMoveSpent.Raise();
    }
}

void DodiMetaGame::StartLevel(const Puzzle::Match3::StartLevelValues& values) {
    // Replaces the whole state, so whatever isn't named here starts from its default. The attempt
    // is counted up in the same step, and the stars are noted so that FinishLevel() can tell how
    // many were won.
    run = {.levelNumber = game.progress.GetActiveBranchLevelNumber(),
           .mainLevel = game.progress.GetMainBranchLevelNumber(),
           .attempt = game.progress.IncrementCurrentLevelAttempt(),
           .difficulty = values.Difficulty,
           .type = values.Type,
           .starsAtStart = Energy()};
    BeginSales();
    // Starts all three gains anew, so that they count for this attempt only.
    for (LevelGain* gain : {&PvpDuelScore, &TicketsScore, &EventObjects}) gain->Begin();
    game.lives.DecrementLivesCount();
    game.multiplier.DecreaseAvailablePlaysCount();
    // Each type is noted with a count of 1, which "level_start" reports below. The loop therefore
    // has to run before the event is built.
    for (const StartBoosterType type : game.boosters.TakeBoostersToSpawn()) run.startBoosters[type] = 1;
    game.features.ForeachActiveFeatures<IPreEnterMatch3Handler>(
        [this](auto& feature) { feature.OnPreEnterMatch3(run.levelNumber); });
    game.features.ForeachActiveFeatures<IMatch3LevelStartHandler>([](auto& feature) { feature.StartMatch3(); });
    game.winStreak.LevelStarted();

    // Built for the level number of this attempt. Only its level number, quest and uid are copied
    // into the event.
    const Json head = game.analytics.Begin({.level = run.levelNumber});
    game.analytics.SendEvent("level_start", Json::Object({{"sound_enabled", !Engine::App().device.mediaMuted},
                                                          {"seed_nm", values.RandomSeed},
                                                          {"lvl_nm", head["lvl_nm"]},
                                                          {"attempt_id", run.attempt},
                                                          {"turns_at_start", values.TurnsAtStart},
                                                          {"quest_id", head["quest_id"]},
                                                          {"boosters_at_start", ToJsonText(run.startBoosters)},
                                                          {"lvl_version", LevelsVersion},
                                                          {"lvl_uid", head["lvl_uid"]}}));
    // Comes after the features, the win streak and the analytics, so listeners see a level that
    // has fully begun.
    OnLevelStarted.Raise();
}

void DodiMetaGame::EndLevel(bool hasWon) {
    if (!hasWon) { // a win has been written when it was paid
        game.progress.AddCurrentLevelData(static_cast<LevelDifficulty>(run.difficulty), game.now(), false);
        ClearCurrentGameStatistic();
        // The features hear of the defeat before the gains are reset below and before the win
        // streak is told.
        game.features.ForeachActiveFeatures<IMatch3LevelCompleteHandler>(
            [&](auto& feature) { feature.CompleteMatch3(false, PointsFactor(run.difficulty)); });
        // EventObjects is left out on purpose of this loop: FinishLevel() reads its count, and the
        // next StartLevel() resets it.
        for (LevelGain* gain : {&PvpDuelScore, &TicketsScore}) gain->Begin(); // he does not get them
        game.winStreak.LevelFinished(false);
        // The defeat is written to storage before listeners of OnMatch3LevelEnd run.
        Storage::Flush();
    }
    game.boosters.ResetStartBoosterSelection(); // he chooses anew before the next one
    OnMatch3LevelEnd.Raise(hasWon);
}

void DodiMetaGame::FinishLevel(const Puzzle::Match3::FinishLevelValues& values) {
    Json targets = Json::Object();
    // Of each pair, only the first value is reported.
    for (auto& [name, progress] : values.Targets) targets.Append(name, progress.first);
    const int factor = game.multiplier.MultiplierFactor();
    // Uses the number noted at the start. Once a victory is paid, the current number may be one
    // higher, and the report would name the wrong level.
    const Json head = game.analytics.Begin({.level = run.levelNumber});
    // The stars are a difference: 40 at the start and 43 now are reported as 3. Event objects are
    // multiplied by the factor of the difficulty, so 12 with a factor of 2 make 24.
    // "sound_enabled" is sent as text here, but as a plain value in "level_start".
    const Json json = Json::Object({{"sound_enabled", Base::ToText(!Engine::App().device.mediaMuted)},
                                    {"lvl_nm", head["lvl_nm"]},
                                    {"seed_nm", values.RandomSeed},
                                    {"turns_left", values.TurnsLeft},
                                    {"attempt_id", run.attempt},
                                    {"quest_id", head["quest_id"]},
                                    {"reshuffle_count", values.ReshuffleCount},
                                    {"turns_purchased", values.TurnsPurchased},
                                    {"lvl_result", values.LevelResult},
                                    {"reason_exit", values.ReasonExit},
                                    {"soft_currency_get", Energy() - run.starsAtStart},
                                    {"hard_currency_get", run.coins},
                                    {"lvl_target", targets.ToText()},
                                    {"boosters_used", ToJsonText(run.boostersUsed)},
                                    {"hard_spend", 0},
                                    {"event_currency_get", EventObjects.All() * PointsFactor(run.difficulty)},
                                    {"factor_active", factor},
                                    {"lvl_version", LevelsVersion},
                                    {"lvl_uid", head["lvl_uid"]},
                                    {"bonus_moves_offered", SoldMoves().bonusesOffered},
                                    {"bonus_moves_purchased", SoldMoves().bonusesBought}});
    game.analytics.SendEvent("level_finish", json);
    // Without this, boosters reported at a pause would be counted again in the report at the end
    // of the level.
    run.boostersUsed.clear(); // a pause reports, too
    // Rounds after the last level are no milestones.
    const bool isWatched = run.mainLevel <= 20 || (run.mainLevel <= 60 && run.mainLevel % 10 == 0);
    if (isWatched) game.analytics.SendEvent("level_finished", json);
    // Only for victories at every fiftieth main level up to 1000: level 150 sends "level_win_150",
    // level 1050 nothing.
    if (values.LevelResult == 1 && run.mainLevel % 50 == 0 && run.mainLevel <= 1000)
        game.analytics.SendEvent(Base::Format("level_win_{0}", run.mainLevel),
                                 Json::Object({{"lvl_nm", run.levelNumber}}));
    // Raised for each report, a pause included, so listeners have to look at the reason and the
    // result.
    OnMatch3LevelFinish.Raise(values.ReasonExit, values.LevelResult, values.TurnsLeft);
}

} // namespace Dodi
