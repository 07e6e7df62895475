/*
 * Serves sign-in, permissions, achievements and leaderboards from the shared GpgsAccount, and asks
 * the player through GpgsAccount::Ask() where consent is needed. Changes are made in the account
 * first and then written with account.Save(). Loaded achievements and scores are copies that point
 * back to SocialGpgs, so that they can report themselves later. The LeaderboardGpgs methods build
 * on SocialGpgs::LoadScores(), which calls back before it returns; their callbacks capture
 * references and depend on that.
 */
#include "sdk/gameservices/SocialGpgs.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/time/Clock.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/services/Services.h"
#include "sdk/startup/PlatformInfo.h"

#include <algorithm>
#include <stdexcept>

namespace Modules::General::GooglePlayGameServices {
namespace {

/// `callback` may be empty.
void Notify(const std::function<void(bool)>& callback, bool result) {
    if (callback) callback(result);
}

Base::DateTime Now() { return Engine::App().clock.UtcNow(); }

void ShowList(const char* title, const std::string& list) {
    Services::GetOrCreateService<SystemPopupService>().ShowPopUp(title, list, "OK", {});
}

} // namespace

void LocalUserGpgs::Authenticate(std::function<void(bool)> callback) {
    // Each outcome of Authenticate() ends here, so userName and id are refreshed even if the
    // player was signed in before. After a refusal they keep their old values.
    const auto finish = [this, callback = std::move(callback)](bool isSignedIn) {
        if (isSignedIn) {
            userName = account.displayName;
            id = account.id;
        }
        Notify(callback, isSignedIn);
    };
    // Nobody is asked if the player is signed in or the services cannot be reached: the callback
    // gets true in the first case and false in the second.
    if (account.isSignedIn || !GpgsAccount::IsReachable()) return finish(account.isSignedIn);
    GpgsAccount::Ask("Sign in as " + account.displayName + "?", "Sign in", [this, finish](bool isWanted) {
        if (isWanted) {
            account.isSignedIn = true;
            // A new sign-in starts with Profile alone, so the permissions that SavedGamesGpgs
            // needs have to be requested after it.
            account.permissions = {GooglePermission::Profile};
            account.Save();
        }
        finish(isWanted);
    });
}

void SocialGpgs::Activate() const {
    if (PlatformInfo::AndroidTarget() == AndroidTarget::GooglePlay) CustomDebug::Log("Activate social for Android");
}

// Leaves the achievements and leaderboards in the account, and also userName and id in
// LocalUserGpgs.
void SocialGpgs::SignOut() {
    account.isSignedIn = false;
    account.permissions.clear();
    account.Save();
}

bool SocialGpgs::IsRequestedAuthCode() const {
    return PlatformInfo::AndroidTarget() == AndroidTarget::GooglePlay && FeskGPGSSettings::DoesInstanceExist() &&
           !FeskGPGSSettings::Instance().webClientId.empty();
}

std::string SocialGpgs::GetServerAuthCode() const {
    return IsRequestedAuthCode() && account.IsInUse() ? account.serverAuthCode : "";
}

bool SocialGpgs::HasPermission(GooglePermission permission) const {
    return std::ranges::find(account.permissions, permission) != account.permissions.end();
}

void SocialGpgs::RequestPermission(GooglePermission permission, std::function<void(bool)> callback) {
    // A permission already held gives true even while the account is not in use, and is not added
    // a second time. Without it, an account that is not in use gives false.
    if (HasPermission(permission) || !account.IsInUse()) return Notify(callback, HasPermission(permission));
    GpgsAccount::Ask("The game asks for " + Base::NameOf(permission) + ".", "Allow",
                     [this, permission, callback = std::move(callback)](bool isGranted) {
                         if (isGranted) {
                             account.permissions.push_back(permission);
                             account.Save();
                         }
                         Notify(callback, isGranted);
                     });
}

void SocialGpgs::LoadAchievements(const std::function<void(const std::vector<AchievementGpgs>&)>& callback) {
    if (!callback) return;
    // Works on a copy, so the percentage and the pointer set below do not get into the account.
    // The pointer lets AchievementGpgs::ReportProgress() work later, so this object must outlive
    // the copies that use it.
    auto achievements = account.IsInUse() ? account.achievements : std::vector<AchievementGpgs>();
    for (auto& achievement : achievements) {
        achievement.percentCompleted = achievement.CountPercent();
        achievement.socialGpgs = this;
    }
    callback(achievements);
}

void AchievementGpgs::ReportProgress(const std::function<void(bool)>& callback) const {
    // Checked before socialGpgs, so an incremental achievement throws whether or not it is linked.
    if (IsIncremental()) throw std::logic_error("Steps of achievements cannot be reported");
    if (socialGpgs) return socialGpgs->ReportProgress(id, percentCompleted, callback);
    CustomDebug::LogError("Can't report progress for achievement!");
    Notify(callback, false);
}

void ScoreGpgs::ReportScore(const std::function<void(bool)>& callback) const {
    if (socialGpgs) return socialGpgs->ReportScore(value, leaderboardID, callback);
    CustomDebug::LogError("Can't report score!!!");
    Notify(callback, false);
}

void SocialGpgs::ReportProgress(const std::string& achievementID, double progress,
                                const std::function<void(bool)>& callback) {
    if (progress != 100 || !account.IsInUse()) return Notify(callback, false);
    auto& achievements = account.achievements;
    auto achievement = std::ranges::find(achievements, achievementID, &AchievementGpgs::id);
    // An unknown id is not an error: it is added, with the id serving as title, and then unlocked
    // like a known one.
    if (achievement == achievements.end())
        achievement = achievements.insert(achievements.end(), {.id = achievementID, .title = achievementID});
    achievement->state = AchievementState::Unlocked;
    achievement->lastReportedDate = Now();
    Notify(callback, account.Save());
}

void SocialGpgs::ShowAchievementsUI() const {
    if (!account.IsInUse()) return;
    std::string list;
    for (auto& achievement : account.achievements)
        if (achievement.state != AchievementState::Hidden)
            list += Base::Format("{0}: {1:F0}%\n", achievement.title, achievement.CountPercent());
    ShowList("Achievements", list);
}

void SocialGpgs::ReportScore(std::int64_t score, const std::string& leaderboardID,
                             const std::function<void(bool)>& callback) {
    if (!account.IsInUse()) return Notify(callback, false);
    // Worse scores are kept too, because LoadScores() may need them: the player's record can be
    // too old for the daily or weekly list. The first score for an id creates its leaderboard.
    account.leaderboards[leaderboardID].push_back({account.id, score, Now()});
    Notify(callback, account.Save());
}

void SocialGpgs::LoadScores(const std::string& leaderboardID, LeaderboardType type, LeaderboardTimeSpan timeSpan,
                            int rowCount, const std::function<void(const std::vector<ScoreGpgs>&)>& callback) {
    if (!callback) return;
    std::vector<ScoreGpgs> scores;
    const auto board = account.leaderboards.find(leaderboardID);
    if (board == account.leaderboards.end() || !account.IsInUse()) return callback(scores);

    const int days = timeSpan == LeaderboardTimeSpan::Daily ? 1 : 7;
    // Daily and Weekly reach back from the current moment and do not follow the calendar: at 15:00
    // on Friday, Daily begins at 15:00 on Thursday.
    const auto since =
        timeSpan == LeaderboardTimeSpan::AllTime ? Base::DateTime::Never : Now() - Base::TimeSpan::FromDays(days);
    auto submitted = board->second;
    // With the highest value first, the first row met for a player is their best, and the loop
    // passes over the others. Between equal values, the stable sort keeps the one submitted
    // earlier in front.
    std::ranges::stable_sort(submitted, std::greater(), &ScoreGpgs::value);
    for (auto& score : submitted)
        if (score.date >= since && std::ranges::find(scores, score.userID, &ScoreGpgs::userID) == scores.end()) {
            // Ranks count players, not submissions: with A 90, A 80 and B 70, A gets rank 1 and B
            // rank 2. Players with equal values get different ranks.
            score.rank = static_cast<int>(scores.size()) + 1;
            score.formattedValue = Base::ToStringSeparateThousands(score.value);
            score.leaderboardID = leaderboardID;
            score.socialGpgs = this;
            scores.push_back(score);
        }

    const auto playerScore = std::ranges::find(scores, account.id, &ScoreGpgs::userID);
    const auto count = rowCount > 0 ? std::min<std::ptrdiff_t>(rowCount, std::ssize(scores)) : std::ssize(scores);
    auto first = scores.begin();
    // The row carries the player's rank among all players, and rowCount plays no part. Without a
    // score in the time span, the list is empty.
    if (type == LeaderboardType::CurrentPlayer) {
        callback({playerScore, playerScore == scores.end() ? playerScore : playerScore + 1});
        return;
    }
    // Puts the player in the middle as far as the ends of the list allow. With 10 players, 5 rows
    // and the player at index 6, the rows start at 6 - 2 = 4; at index 9, the result 7 is limited
    // to 10 - 5 = 5. A player who is not listed gets the last rows.
    if (type == LeaderboardType::Centered)
        first += std::clamp<std::ptrdiff_t>(playerScore - first - count / 2, 0, std::ssize(scores) - count);
    callback({first, first + count});
}

void SocialGpgs::LoadScores(const std::string& leaderboardID,
                            const std::function<void(const std::vector<ScoreGpgs>&)>& callback) {
    // rowCount is 0 by default, so this loads without a limit unless the game sets one.
    const auto& [type, timeScope, rowCount] = LeaderboardConfiguration;
    LoadScores(leaderboardID, type, timeScope, rowCount, callback);
}

// Type and time span are copied now, so later changes to LeaderboardConfiguration do not reach the
// board. The board refers to this object, which must outlive it.
LeaderboardGpgs SocialGpgs::CreateLeaderboard(std::string id) {
    LeaderboardGpgs board(*this);
    board.id = std::move(id);
    board.LeaderboardType = LeaderboardConfiguration.leaderboardType;
    board.timeScope = LeaderboardConfiguration.timeScope;
    return board;
}

void LeaderboardGpgs::LoadScores(const std::function<void(bool)>& callback) {
    loading = true;
    // An empty result keeps the scores loaded earlier. In the last case, LoadLocalUserScore() sets
    // loading again and takes over the duty to call `callback`, so it is called once on each path.
    social.LoadScores(id, LeaderboardType, timeScope, -1, [&](const std::vector<ScoreGpgs>& loaded) {
        loading = false;
        if (loaded.empty()) return Notify(callback, false);
        scores = loaded;
        if (LeaderboardType == GooglePlayGameServices::LeaderboardType::CurrentPlayer) return Notify(callback, true);
        LoadLocalUserScore(callback);
    });
}

void LeaderboardGpgs::LoadLocalUserScore(const std::function<void(bool)>& callback) {
    using enum GooglePlayGameServices::LeaderboardType;
    loading = true;
    social.LoadScores(id, CurrentPlayer, timeScope, -1, [&](const std::vector<ScoreGpgs>& loaded) {
        loading = false;
        // Needs scores from an earlier LoadScores(), so a new board gives false even if the player
        // has a score. On failure, the former localUserScore stays.
        const bool isListed = !scores.empty() && !loaded.empty();
        if (isListed) localUserScore = loaded.front();
        Notify(callback, isListed);
    });
}

void SocialGpgs::ShowLeaderboardUI() {
    if (!account.IsInUse()) return;
    std::string list;
    // LoadScores() only reads account.leaderboards, which this loop depends on. Boards without a
    // score of the player add no line.
    for (auto& [id, submitted] : account.leaderboards)
        LoadScores(id, LeaderboardType::CurrentPlayer, LeaderboardTimeSpan::AllTime, 1, [&](auto& scores) {
            for (auto& score : scores) list += Base::Format("{0}: {1}, place {2}\n", id, score.value, score.rank);
        });
    ShowList("Leaderboards", list);
}

} // namespace Modules::General::GooglePlayGameServices
