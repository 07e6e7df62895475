/*
 * Turns the course of one attempt at a level into analytics events. LevelStarted() takes a
 * snapshot of level numbers, attempt, currency and levels version, and BoosterUsed() adds counts
 * beside it. LevelFinished() reports from both, because progress and currency may have moved on by
 * then, so LevelStarted() must come first in each attempt. GoalsProgressed() needs none of that
 * state.
 */
#include "meta/analytics/LevelAnalytics.h"

#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "match3/screen/host/LevelPlayer.h"
#include "meta/match3/Match3Progress.h"

namespace Dodi {

using Engine::Json;

// The map becomes one text value, so an event carries its boosters as a string and not as a nested
// object. An empty map gives the text of an empty object.
template <class Booster>
static std::string ToJsonText(const std::map<Booster, int>& boosters) {
    Json json = Json::Object();
    for (auto& [type, count] : boosters) json.Append(Base::NameOf(type), count);
    return json.ToText();
}

void LevelAnalytics::LevelStarted(const Puzzle::Match3::StartLevelValues& values,
                                  const std::map<Puzzle::Match3::StartBoosterType, int>& boosters) {
    levelNumber = progress.GetActiveBranchLevelNumber();
    mainLevel = progress.GetMainBranchLevelNumber();
    attempt = progress.GetCurrentLevelAttempt();
    stars = currencies.GetSoftCurrency();
    levelsVersion = levels.LevelsVersion();
    // Drops boosters left from an attempt that never reached LevelFinished(), which would
    // otherwise be counted in this one.
    boostersUsed.clear();
    const Json common = analytics.CommonValues({.level = levelNumber});
    analytics.SendEvent("level_start", Json::Object({{"sound_enabled", !Engine::App().device.mediaMuted},
                                                     {"seed_nm", values.RandomSeed},
                                                     {"lvl_nm", common["lvl_nm"]},
                                                     {"attempt_id", attempt},
                                                     {"turns_at_start", values.TurnsAtStart},
                                                     {"quest_id", common["quest_id"]},
                                                     {"boosters_at_start", ToJsonText(boosters)},
                                                     {"lvl_version", levelsVersion},
                                                     {"lvl_uid", common["lvl_uid"]}}));
}

void LevelAnalytics::GoalsProgressed(const Puzzle::Match3::GoalProgressValues& goals) const {
    Json values = Json::Object();
    for (auto& goal : goals.Goals) values.Set(goal.Feature, goal.Value);
    Json json = analytics.CommonValues({.quest = false});
    json.Append("goal_progress_type", static_cast<int>(goals.Type));
    json.Append("goal_progress_useSimplifyFactor", goals.UseSimplifyFactor);
    json.Append("goal_progress_goals", values.ToText());
    analytics.SendEvent("goal_progress_changed", json);
}

void LevelAnalytics::LevelFinished(const Puzzle::Match3::FinishLevelValues& values, const Gain& gain) {
    Json targets = Json::Object();
    for (auto& [name, counts] : values.Targets) targets.Append(name, counts.first);
    // Passing the stored number keeps the event on the level that was played: after a win at level
    // 12 the progress may already say 13.
    const Json common = analytics.CommonValues({.level = levelNumber});
    // soft_currency_get is a difference from the start: 120 then and 150 now gives 30, and
    // spending during the attempt lowers it. The boosters must be read here, before they are
    // cleared below.
    const Json json = Json::Object({{"sound_enabled", Base::ToText(!Engine::App().device.mediaMuted)},
                                    {"lvl_nm", common["lvl_nm"]},
                                    {"seed_nm", values.RandomSeed},
                                    {"turns_left", values.TurnsLeft},
                                    {"attempt_id", attempt},
                                    {"quest_id", common["quest_id"]},
                                    {"reshuffle_count", values.ReshuffleCount},
                                    {"turns_purchased", values.TurnsPurchased},
                                    {"lvl_result", values.LevelResult},
                                    {"reason_exit", values.ReasonExit},
                                    {"soft_currency_get", currencies.GetSoftCurrency() - stars},
                                    {"hard_currency_get", gain.coins},
                                    {"lvl_target", targets.ToText()},
                                    {"boosters_used", ToJsonText(boostersUsed)},
                                    {"hard_spend", 0},
                                    {"event_currency_get", gain.eventPoints},
                                    {"factor_active", gain.factor},
                                    {"lvl_version", levelsVersion},
                                    {"lvl_uid", common["lvl_uid"]},
                                    {"bonus_moves_offered", gain.bonusesOffered},
                                    {"bonus_moves_purchased", gain.bonusesBought}});
    analytics.SendEvent("level_finish", json);
    boostersUsed.clear(); // this event is also sent at a pause, and must not repeat them
    // Only levels of the campaign are milestones, not the rounds of a contest.
    const bool isMilestone = mainLevel <= 20 || (mainLevel <= 60 && mainLevel % 10 == 0);
    // The limits are inclusive: 20, 30 and 60 count, 25 and 70 don't. A milestone repeats the same
    // values under a second event name, level_finished beside level_finish.
    if (isMilestone) analytics.SendEvent("level_finished", json);
    // Needs a result of 1 at a multiple of 50 up to 1000, so main level 150 sends level_win_150.
    // The name holds the main level, while lvl_nm holds the number in the active branch.
    if (values.LevelResult == 1 && mainLevel % 50 == 0 && mainLevel <= 1000)
        analytics.SendEvent(Base::Format("level_win_{0}", mainLevel), Json::Object({{"lvl_nm", levelNumber}}));
}

} // namespace Dodi
