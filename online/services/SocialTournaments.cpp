/*
 * Reports the player's scores to the server and fetches leaderboards, their history and friends.
 * Scores go through storage: OnScore saves a new item first and then sends all that are stored,
 * and only a successful answer removes the sent ones. After a failure they stay for the next call
 * of OnScore or SendStoredScores. The other requests keep nothing; they send the player's data
 * with their own parameters and hand the answer, or just its success, to the callback.
 */
#include "online/services/SocialTournaments.h"

#include "base/Text.h"
#include "sdk/storage/CustomPrefs.h"

#include <algorithm>

namespace ZephOnline {

namespace {

// The names find a request's settings in the config's processes, and the numbers are sent in its
// body. Renaming an entry or changing the order breaks the match with the config or the server.
enum class SocialTournamentsProcess {
    SendScores = 1,
    SendFriends,
    GetLeaderboard,
    GetLeaderboardsHistory,
    HistoryClaimed,
    GetFriends,
    UseAccountProgress
};
ENUM_NAMES(SocialTournamentsProcess, SendScores, SendFriends, GetLeaderboard, GetLeaderboardsHistory, HistoryClaimed,
           GetFriends, UseAccountProgress);

/// Request without parameters except the player.
template <SocialTournamentsProcess process, class Answer = NoData>
struct Request : SocialTournamentsPlayer {
    // Network takes the request's name and number from ProcessType, and reads the answer into a
    // Data.
    static constexpr auto ProcessType = process;
    using Data = Answer;
};

struct SendScoresRequest : Request<SocialTournamentsProcess::SendScores> {
    int level;
    std::vector<std::int64_t> items;
    void Describe(Base::Fields& f) {
        SocialTournamentsPlayer::Describe(f);
        FIELDS(f, level, items);
    }
};

struct SendFriendsRequest : Request<SocialTournamentsProcess::SendFriends> {
    std::vector<std::string> friends;
    void Describe(Base::Fields& f) {
        SocialTournamentsPlayer::Describe(f);
        FIELDS(f, friends);
    }
};

struct UseAccountRequest : Request<SocialTournamentsProcess::UseAccountProgress> {
    std::string sourceSocialId;
    void Describe(Base::Fields& f) {
        SocialTournamentsPlayer::Describe(f);
        FIELDS(f, sourceSocialId);
    }
};

struct SocialTournamentsSaves {
    ScoreAccumulator accumulator;
    void Describe(Base::Fields& f) { FIELDS(f, accumulator); }

    static constexpr const char* Key = "PREFSKEY_ZephOnlineSocialTournamentsSaves";
    static SocialTournamentsSaves Load() { return Modules::General::CustomPrefs::Get<SocialTournamentsSaves>(Key); }
    void Save() const { Modules::General::CustomPrefs::Set(Key, *this, true); }
};

/// Converts a callback for an answer into one for success or failure.
auto SuccessCallback(std::function<void(bool)> onFinished) {
    // With NoData, even a JSON null as the answer gives a value, so false means that the request
    // has failed.
    return [onFinished = std::move(onFinished)](const auto& answer) { onFinished(answer.has_value()); };
}

} // namespace

void SocialTournamentsPlayer::Describe(Base::Fields& f) { FIELDS(f, socialId, playerName, avatarType, avatar); }

// Cleans the name: control characters and "<" are dropped, so "<b>Ann" becomes "b>Ann". Dropped
// characters count towards the limit of 40 too. The limit is in code points, and each one is
// copied with all its bytes, so no character is cut in half.
void SocialTournamentsPlayer::Loaded() {
    constexpr int maxLength = 40;
    const std::string received = std::exchange(playerName, "");
    std::string_view remaining = received;
    for (int i = 0; i < maxLength && !remaining.empty(); ++i) {
        const std::string_view previousRemaining = remaining;
        const char32_t character = Base::TakeCodePoint(remaining);
        if (character >= U' ' && character != U'<')
            playerName += previousRemaining.substr(0, previousRemaining.size() - remaining.size());
    }
}

void SocialTournamentsScoredUser::Describe(Base::Fields& f) {
    SocialTournamentsPlayer::Describe(f);
    FIELDS(f, scores, level);
}

void SocialTournamentsLeaderboard::Describe(Base::Fields& f) { FIELDS(f, startTime, endTime, timeLeft, scoredUsers); }

void ScoreAccumulator::AddItems(const std::vector<std::int64_t>& list) {
    if (list.empty()) return;
    if (items.empty()) {
        items = list;
        return;
    }
    // Keeps the first occurrence of each item, the stored ones in front: 5, 7 and a list of 7, 9,
    // 9 give 5, 7, 9. A list that arrives while nothing is stored was copied above as it is.
    std::vector<std::int64_t> candidates = std::exchange(items, {});
    candidates.insert(candidates.end(), list.begin(), list.end());
    for (const std::int64_t item : candidates)
        if (std::ranges::find(items, item) == items.end()) items.push_back(item);
}

// Removes one occurrence for each entry of the list, so 5, 5, 7 without 5 leaves 5, 7. Entries
// that aren't stored are ignored.
void ScoreAccumulator::RemoveItems(const std::vector<std::int64_t>& list) {
    for (const std::int64_t item : list)
        if (const auto found = std::ranges::find(items, item); found != items.end()) items.erase(found);
}

void SocialTournaments::OnScore(int level, Base::DateTime moment, std::function<void(bool)> onFinished) {
    auto saves = SocialTournamentsSaves::Load();
    saves.accumulator.AddItem(moment);
    // Saved before sending, because SendStoredScores reads the items from storage, and so that the
    // score outlasts a failed request.
    saves.Save();
    SendStoredScores(level, std::move(onFinished));
}

void SocialTournaments::SendStoredScores(int level, std::function<void(bool)> onFinished) {
    const std::vector<std::int64_t> items = SocialTournamentsSaves::Load().accumulator.items;
    // Nothing to send counts as success; the callback then runs before this method returns.
    if (items.empty()) return onFinished(true);
    Send(SendScoresRequest{{player}, level, items}, [items, onFinished = std::move(onFinished)](const auto& answer) {
        if (answer) {
            auto unsent = SocialTournamentsSaves::Load(); // read again: there may be new ones
            // Only the items of this request are removed. If 5 and 7 were sent and 9 was stored in
            // the meantime, 9 remains for the next request.
            unsent.accumulator.RemoveItems(items);
            unsent.Save();
        }
        onFinished(answer.has_value());
    });
}

void SocialTournaments::SendFriendsList(std::vector<std::string> friends, std::function<void(bool)> onFinished) {
    Send(SendFriendsRequest{{player}, std::move(friends)}, SuccessCallback(std::move(onFinished)));
}

void SocialTournaments::GetFriends(std::function<void(std::optional<SocialTournamentsFriends>)> onFinished) {
    // The callback gets nothing both after a failure and if the server answers with a JSON null.
    Send(Request<SocialTournamentsProcess::GetFriends, SocialTournamentsFriends>{player}, std::move(onFinished));
}

void SocialTournaments::GetLeaderboard(std::function<void(std::optional<SocialTournamentsLeaderboard>)> onFinished) {
    Send(Request<SocialTournamentsProcess::GetLeaderboard, SocialTournamentsLeaderboard>{player},
         std::move(onFinished));
}

void SocialTournaments::GetLeaderboardsHistory(
    std::function<void(std::optional<SocialTournamentsLeaderboardsHistory>)> onFinished) {
    Send(Request<SocialTournamentsProcess::GetLeaderboardsHistory, SocialTournamentsLeaderboardsHistory>{player},
         std::move(onFinished));
}

void SocialTournaments::OnLeaderboardsHistoryClaimed(std::function<void(bool)> onFinished) {
    Send(Request<SocialTournamentsProcess::HistoryClaimed>{player}, SuccessCallback(std::move(onFinished)));
}

void SocialTournaments::UseExistingAccountProgress(std::string sourceSocialId, std::function<void(bool)> onFinished) {
    // The request carries two ids: the player's own socialId and that of the account whose
    // progress is to be used.
    Send(UseAccountRequest{{player}, std::move(sourceSocialId)}, SuccessCallback(std::move(onFinished)));
}

} // namespace ZephOnline
