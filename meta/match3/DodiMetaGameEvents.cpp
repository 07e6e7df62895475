#include "app/economy/Currencies.h"
#include "app/settings/SettingsManager.h"
#include "app/storage/StorageManager.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"

/// What levels tell while they are played.
namespace Dodi {

using Engine::Json;

namespace {

template <class T>
const T* As(const Puzzle::Match3::IMatch3Event& event) {
    return dynamic_cast<const T*>(&event);
}

template <class Map>
std::string ToJsonText(const Map& values) {
    Json json = Json::Object();
    for (auto& [name, value] : values) json.Append(name, value);
    return json.ToText();
}

} // namespace

void DodiMetaGame::Notify(const Puzzle::Match3::IMatch3Event& event) {
    using namespace Puzzle::Match3;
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
        game.settings.SetSoundActive(!effects->IsMuted);
    } else if (const auto* music = As<MuteMusicEvent>(event)) {
        CustomDebug::LogFormat("Notify: MuteMusicEvent {0}", music->IsMuted);
        game.settings.SetMusicActive(!music->IsMuted);
    } else if (const auto* haptic = As<MuteHapticEvent>(event)) {
        CustomDebug::LogFormat("Notify: MuteHapticEvent {0}", haptic->IsMuted);
        game.settings.SetHapticActive(!haptic->IsMuted);
    } else if (const auto* goals = As<GoalProgressEvent>(event)) {
        std::map<std::string, int> values;
        for (auto& goal : goals->Goals) values[goal.Feature] = goal.Value;
        Json json = game.analytics.Begin({.quest = false});
        json.Append("goal_progress_type", static_cast<int>(goals->Type));
        json.Append("goal_progress_useSimplifyFactor", goals->UseSimplifyFactor);
        json.Append("goal_progress_goals", ToJsonText(values));
        game.analytics.SendEvent("goal_progress_changed", json);
    } else if (const auto* offer = As<OutOfMovesShowEvent>(event)) {
        if (BonusMoves() > 0) ++bonusesOffered;
        OnOutOfMovesShowed.Raise(offer->Moves);
    } else if (const auto* more = As<PlayContinuesEvent>(event)) {
        AfterOutOfMovesContinued.Raise(more->Moves);
        const std::vector<std::string> thanks{"vo_voice_victor_hearts_magnifico1", "vo_voice_victor_hearts_magnifico2"};
        if (const auto* ui = UiManager::Instance()) ui->SoundManager().Play(Engine::App().random.Pick(thanks));
    } else if (const auto* lent = As<InfinityBoosterApplyEvent>(event)) {
        ++boostersUsed[std::string(Base::NameOf(lent->BoosterType))];
    } else if (As<BoosterUsedEvent>(event) || As<MoveSpentEvent>(event)) {
        OnMoveSpent.Raise();
    } else if (As<CellObjectEventAffectedEvent>(event)) {
        ++eventObjects;
    } else if (As<CellObjectVantorre>(event)) {
        ++tickets;
    } else if (const auto* duel = As<CellObjectPvpEvent>(event)) {
        PvpDuelScore += duel->CountScore;
    } else if (As<ActivateGuideEvent>(event)) {
        game.analytics.SendEvent("m3_tutor_start", game.analytics.Begin({.quest = false}));
    } else if (As<FinishedGuideEvent>(event)) {
        game.analytics.SendEvent("m3_tutor_finish", game.analytics.Begin({.quest = false}));
        OnMoveSpent.Raise();
    }
}

void DodiMetaGame::StartLevel(const Puzzle::Match3::StartLevelValues& values) {
    levelNumber = game.progress.GetActiveBranchLevelNumber();
    mainLevel = game.progress.GetMainBranchLevelNumber();
    levelType = values.Type;
    levelDifficulty = values.Difficulty;
    attempt = game.progress.GetCurrentLevelAttempt() + 1;
    game.progress.SetCurrentLevelAttempt(attempt);
    game.lives.DecrementLivesCount();
    if (attempt == 1) game.multiplier.ResetLocalData(); // the last level may have led here, and not home
    game.multiplier.DecreaseAvailablePlaysCount();
    startBoosters.clear();
    for (const StartBoosterType type : game.boosters.TakeBoostersToSpawn()) startBoosters[type] = 1;
    boostersUsed.clear();
    paid.reset();
    specialLot.reset();
    coinsOfLevel = offersBought = bonusesOffered = bonusesBought = eventObjects = tickets = 0;
    starsAtStart = Energy();
    game.features.ForeachActiveFeatures<IPreEnterMatch3Handler>(
        [this](auto& feature) { feature.OnPreEnterMatch3(levelNumber); });
    game.features.ForeachActiveFeatures<IMatch3LevelStartHandler>([](auto& feature) { feature.StartMatch3(); });
    game.winStreak.LevelStarted();

    std::map<std::string, int> placed;
    for (auto& [type, count] : startBoosters) placed[std::string(Base::NameOf(type))] = count;
    const Json head = game.analytics.Begin({.level = levelNumber});
    game.analytics.SendEvent("level_start", Json::Object({{"sound_enabled", !Engine::App().device.mediaMuted},
                                                          {"seed_nm", values.RandomSeed},
                                                          {"lvl_nm", head["lvl_nm"]},
                                                          {"attempt_id", attempt},
                                                          {"turns_at_start", values.TurnsAtStart},
                                                          {"quest_id", head["quest_id"]},
                                                          {"boosters_at_start", ToJsonText(placed)},
                                                          {"lvl_version", LevelsVersion},
                                                          {"lvl_uid", head["lvl_uid"]}}));
    OnLevelStarted.Raise();
}

void DodiMetaGame::EndLevel(bool hasWon) {
    game.progress.AddCurrentLevelData(static_cast<LevelDifficulty>(levelDifficulty), game.now(), hasWon);
    if (!hasWon) {
        game.features.ForeachActiveFeatures<IMatch3LevelCompleteHandler>(
            [&](auto& feature) { feature.CompleteMatch3(false, DifficultyFactor(levelDifficulty)); });
        PvpDuelScore = 0;
        game.winStreak.LevelFinished(false);
        Storage::Flush();
    }
    OnMatch3LevelEnd.Raise(hasWon);
}

void DodiMetaGame::FinishLevel(const Puzzle::Match3::FinishLevelValues& values) {
    std::map<std::string, int> targets;
    for (auto& [name, progress] : values.Targets) targets[name] = progress.first;
    const int factor = game.multiplier.MultiplierFactor();
    const Json head = game.analytics.Begin({.level = levelNumber});
    const Json json = Json::Object({{"sound_enabled", Base::ToText(!Engine::App().device.mediaMuted)},
                                    {"lvl_nm", head["lvl_nm"]},
                                    {"seed_nm", values.RandomSeed},
                                    {"turns_left", values.TurnsLeft},
                                    {"attempt_id", attempt},
                                    {"quest_id", head["quest_id"]},
                                    {"reshuffle_count", values.ReshuffleCount},
                                    {"turns_purchased", values.TurnsPurchased},
                                    {"lvl_result", values.LevelResult},
                                    {"reason_exit", values.ReasonExit},
                                    {"soft_currency_get", Energy() - starsAtStart},
                                    {"hard_currency_get", coinsOfLevel},
                                    {"lvl_target", ToJsonText(targets)},
                                    {"boosters_used", ToJsonText(boostersUsed)},
                                    {"hard_spend", 0},
                                    {"event_currency_get", eventObjects * DifficultyFactor(levelDifficulty) * factor},
                                    {"factor_active", factor},
                                    {"lvl_version", LevelsVersion},
                                    {"lvl_uid", head["lvl_uid"]},
                                    {"bonus_moves_offered", bonusesOffered},
                                    {"bonus_moves_purchased", bonusesBought}});
    game.analytics.SendEvent("level_finish", json);
    boostersUsed.clear(); // a pause reports, too
    // Rounds after the last level are no milestones.
    const bool isWatched = mainLevel <= 20 || (mainLevel <= 60 && mainLevel % 10 == 0);
    if (isWatched) game.analytics.SendEvent("level_finished", json);
    if (values.LevelResult == 1 && mainLevel % 50 == 0 && mainLevel <= 1000)
        game.analytics.SendEvent(Base::Format("level_win_{0}", mainLevel), Json::Object({{"lvl_nm", levelNumber}}));
    OnMatch3LevelFinish.Raise(values.ReasonExit, values.LevelResult, values.TurnsLeft);
}

} // namespace Dodi
