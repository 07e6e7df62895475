/*
 * Puts the profile button on the home screen and opens the profile window for the player or for a
 * pressed leaderboard row. Both ways end in Open(), which fills the window from a
 * UserProfileInfoData: OwnProfile() collects real figures from the other features, while
 * ProfileOf() reads or invents an opponent and keeps the result in `save`. Begin() and End() frame
 * the life of the friends list, the button and the subscriptions. Changes to `save` are followed
 * by MarkForSaving().
 */
#include "features/profile/UserProfileFeatureController.h"

#include "app/economy/Amounts.h"
#include "app/features/FeaturesManager.h"
#include "app/storage/StorageManager.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/content/Content.h"
#include "engine/text/Text.h"
#include "features/contest/PvpContest.h"
#include "features/cups/EndContent.h"
#include "features/friends/FriendsLeaderboardController.h"
#include "features/leaderboards/LeaderboardList.h"
#include "features/profile/ChooseAvatarController.h"
#include "features/profile/UserProfileWindow.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/home/Home.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/Match3Progress.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

using Base::TimeSpan;
using Engine::App;

void UserProfileFeatureConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    DescribeAtlases(f);
    f.Remote("elementsByLevel", ElementsByLevel).Remote("isFacebookFriendsEnabled", IsFacebookFriendsEnabled);
}

void UserProfileInfoSaveData::Describe(Base::Fields& f) {
    f("UserId", UserId)("LevelNumber", LevelNumber)("EndContentKeysCount", EndContentKeysCount);
    f("RegistrationDate", RegistrationDate)("Stats", Stats);
}

void UserProfileStorage::Describe(Base::Fields& f) {
    f("FirstTryWins", FirstTryWins)("GeneratedUsers", GeneratedUsers);
}

UserProfileFeatureController::~UserProfileFeatureController() = default;

/// Players who have played before there were profiles get an estimated number of wins.
UserProfileFeatureController::UserProfileFeatureController(MainManager& game, const UserProfileFeatureConfig& config)
    : GameFeature("UserProfileFeatureController", game, config),
      lastCompletedLevel(game.progress.GetActiveBranchLevelNumber()) {
    // Zero counts as not estimated yet. A player at level 100 gets 50 to 80 wins; at level 1 the
    // product is below 1 and is cut to 0, so the next start estimates again.
    if (save.FirstTryWins > 0) return;
    save.FirstTryWins = static_cast<int>(App().random.Float(0.5f, 0.8f) * static_cast<float>(lastCompletedLevel));
    MarkForSaving();
}

void UserProfileFeatureController::Begin() {
    friends = std::make_unique<FriendsLeaderboardController>(game);
    friends->RequestPlayers();
    // Has no effect while MayRun() is false. EnterMeta() calls it again, so the rows start to
    // react on the first visit home after the unlock.
    ListenToRows();
    auto& changes = CommonSavedData::Events();
    for (auto* change : {&changes.OnNicknameChanged, &changes.OnAvatarChanged, &changes.OnProfileFrameChanged,
                         &changes.OnProfileNameColorChanged})
        events += change->Subscribe([this](auto&) {
            // These events can come before EnterMeta() has made the button.
            if (button) button->Refresh();
        });
}

void UserProfileFeatureController::End() {
    events.Clear();
    rowsPressed = {};
    // The window may hold the raw pointer that Open() took from `friends`, so it is hidden before
    // `friends` is destroyed.
    if (auto* window = game.ui.FindActiveFrame("UserProfileWindow")) game.ui.HideActiveFrame(*window);
    friends.reset();
    if (button) button->Object().Destroy();
    // An empty reference lets EnterMeta() add a new button if the feature begins again.
    button = nullptr;
}

/// Counts a victory that has led to another level. The level number has already gone up by then.
void UserProfileFeatureController::CompleteMatch3(bool isWin, int) {
    if (!MayRun()) return;
    const int level = game.progress.GetActiveBranchLevelNumber();
    // If the player was at level 12 and wins it, `level` is 13 and the win counts. Winning an
    // older level again leaves the number at 13, so it doesn't count.
    if (isWin && level != lastCompletedLevel) {
        save.FirstTryWins = AddLimited(save.FirstTryWins, 1);
        MarkForSaving();
    }
    lastCompletedLevel = level;
}

// --- at home

void UserProfileFeatureController::EnterMeta(GameState) {
    MetaScreen* screen = HomeScreen(game);
    const auto original = App().content.Load<UserProfileAvatarController>("features/profile/Avatar");
    // The button is added once and then reused. If the screen or the template is not there,
    // `button` stays null and the next visit home tries again.
    if (!button && screen && original) {
        button = &screen->AddProfile(*original);
        events += button->Clicked.Subscribe([this] {
            if (game.ui.IsShown()) ButtonPressed(); // ignores touches while the UI fades
        });
    }
    if (button) button->Refresh();
    ListenToRows();
}

/// Opens a profile when a row of a leaderboard is pressed. Before the feature is unlocked nothing listens, and rows
/// don't look like buttons.
void UserProfileFeatureController::ListenToRows() {
    if (!MayRun()) return;
    // Assigning replaces the connection of an earlier call, so one press opens one window however
    // often the player comes home.
    rowsPressed = LeaderboardPlayerInfoControl::Pressed().Subscribe([this](const LeaderboardPlayerResultInfo& player) {
        const auto* duels = PvpContestConfig::Instance();
        // Lower bound for an opponent whose row gives no lowest level: the level that starts the
        // duels, or 0 without their config.
        const int duelLevel = duels ? duels->StartEventTriggerData.Match3LevelIndex : 0;
        ShowWindow(player, player.lowestLevel > 0 ? player.lowestLevel : duelLevel);
    });
}

void UserProfileFeatureController::ButtonPressed() {
    if (!MayRun()) return button->ShowLocked(config.StartEventTriggerData.Match3LevelIndex);
    // The profile opens only after the player has a name, at once if one is saved.
    ChooseAvatarController::CheckPlayerAvatar(game.ui, [this] { ShowWindow(); });
}

// --- the window

void UserProfileFeatureController::ShowWindow() { Open(OwnProfile()); }

void UserProfileFeatureController::ShowWindow(const LeaderboardPlayerResultInfo& player, int minLevel) {
    // The player's own row must not reach ProfileOf(), which would invent and save an opponent
    // under the player's id.
    if (player.userId == LocalLeaderboard::PlayerId())
        ShowWindow();
    else
        Open(ProfileOf(player, minLevel));
}

void UserProfileFeatureController::Open(const UserProfileInfoData& profile) {
    // The profile is captured by value, so the callback doesn't depend on how long the caller's
    // object lives.
    const auto fill = [this, profile](UserProfileWindow* window) {
        if (!window) return;
        const bool hasFriends = profile.IsUser && config.IsFacebookFriendsEnabled && game.online.HasServer();
        window->Initialize(profile, hasFriends ? friends.get() : nullptr);
        // Drops the subscriptions of the previous opening. If the same window were shown again
        // with them in place, one press would ask for an avatar or a name twice.
        windowEvents.Clear();
        // Builds the profile anew after the change has been saved, but replaces only the face and
        // the name in the window; the figures stay.
        const auto showAgain = [this, window] { window->ShowPlayer(OwnProfile().Player); };
        windowEvents += window->AvatarPressed.Subscribe(
            [this, showAgain] { ChooseAvatarController::ChangeAvatar(game.ui, showAgain); });
        windowEvents += window->UsernamePressed.Subscribe(
            [this, showAgain] { ChooseAvatarController::ChangeName(game.ui, showAgain); });
    };
    game.ui.Windows->Show<UserProfileWindow>("UserProfileWindow", ShowingQueueType::OutOfQueue, fill);
}

// --- content of a profile

const EndContentEventController* UserProfileFeatureController::EndlessRounds() const {
    // Null means that no endless rounds are active. The callers then neither cap levels at their
    // start nor set EndContentKeysCount.
    const auto* rounds = game.features.FindFeature<EndContentEventController>();
    return rounds && rounds->Activated() ? rounds : nullptr;
}

int UserProfileFeatureController::NewElementsUntil(int level) const {
    const auto& levels = config.ElementsByLevel;
    // The index of the first entry that is not below `level` equals the number of entries below
    // it, which holds only for an ascending list. With {10, 20, 30}, level 20 gives 1 and level 21
    // gives 2; above the last entry the result is the size of the list.
    return static_cast<int>(std::ranges::find_if(levels, [=](int elementLevel) { return elementLevel >= level; }) -
                            levels.begin());
}

static int DaysSince(Base::DateTime date, Base::DateTime now) { return Base::Round((now - date).TotalDays()); }

UserProfileInfoData UserProfileFeatureController::OwnProfile() const {
    const auto& common = game.storage.GetOrCreateItem<CommonStorage>();
    UserProfileInfoData profile{LeaderboardPlayerResultInfo::OfPlayer()};
    profile.IsUser = true;
    profile.Player.level = game.progress.GetMainBranchLevelNumber();
    int keys = 0;
    if (const auto* rounds = EndlessRounds()) {
        // In the endless rounds the level stops at their start: with a start at 1201, a player at
        // 1250 is shown as 1201. The "elements" figure below uses this capped level too.
        profile.Player.level = std::min(profile.Player.level, rounds->GetStartLevel());
        profile.EndContentKeysCount = rounds->GetCurrentScore();
        keys = rounds->GetTotalKeys();
    }
    profile.RegistrationDate = common.RegistrationTimeUTC;
    profile.DaysFromRegistrationDate = DaysSince(common.RegistrationTimeUTC, game.now());
    FeatureStats totals;
    // Features take part by implementing IFeatureStatsHandler; the cast gives null for the others,
    // which are skipped.
    for (auto& feature : game.features.Features())
        if (const auto* provider = dynamic_cast<const IFeatureStatsHandler*>(feature.get())) {
            totals.eventsWins += provider->GetStats().eventsWins;
            totals.challengesWins += provider->GetStats().challengesWins;
        }
    // The keys must match those of the window's items. An item without a figure shows 0, and a
    // figure without an item is only logged. Invented profiles use the same five keys.
    profile.Stats = {{"first.try.wins", save.FirstTryWins},
                     {"events", totals.eventsWins},
                     {"elements", NewElementsUntil(profile.Player.level)},
                     {"keys", keys},
                     {"challenges", totals.challengesWins}};
    return profile;
}

UserProfileInfoData UserProfileFeatureController::ProfileOf(const LeaderboardPlayerResultInfo& player, int minLevel) {
    constexpr int levelSpread = 500, maxKeys = 100;
    const int lastLevel = game.campaign.LastLevel();
    minLevel = std::clamp(minLevel, 0, lastLevel); // a server may send any number
    const auto* rounds = EndlessRounds();
    // Levels beyond the last one stand for players in the endless rounds.
    const int endLevel = rounds ? minLevel + levelSpread : std::min(minLevel + levelSpread, lastLevel + 1);
    UserProfileInfoData profile{player};
    // A drawn level matters only for a new opponent, since GetOrCreateUser() ignores it for a
    // known one. With a last level of 1000 and `minLevel` 800, the upper end is 1001 without
    // endless rounds. With them it is 1300, and the next line cuts any draw beyond their start
    // back to it, which puts that opponent in the rounds.
    int level = player.level > 0 ? player.level : App().random.Integer(minLevel, endLevel);
    if (rounds) level = std::min(level, rounds->GetStartLevel());
    // `user` points into the vector of saved users, so nothing below may add another one while it
    // is in use.
    auto& user = GetOrCreateUser(player.userId, level);
    if (player.level > 0)
        UpdateLevel(user, level);
    else if (user.LevelNumber > lastLevel + 1) // those who have won all levels are one level further
        UpdateLevel(user, lastLevel);          // saves of older versions have levels that don't exist
    if (rounds && user.LevelNumber >= rounds->GetStartLevel()) {
        profile.EndContentKeysCount = App().random.Integer(0, maxKeys);
        // Opponents in the endless rounds have more keys each time the player looks at them.
        user.Stats["keys"] += *profile.EndContentKeysCount;
        MarkForSaving();
    }
    profile.Player.level = user.LevelNumber;
    profile.RegistrationDate = user.RegistrationDate;
    profile.DaysFromRegistrationDate = DaysSince(user.RegistrationDate, game.now());
    // Copied last, so that the new level and the added keys are included.
    profile.Stats = user.Stats;
    return profile;
}

/// Returns the saved profile of an opponent, or invents one. The higher the level, the longer ago the opponent has
/// registered.
UserProfileInfoSaveData& UserProfileFeatureController::GetOrCreateUser(const std::string& userId, int level) {
    auto& users = save.GeneratedUsers;
    const auto known = std::ranges::find(users, userId, &UserProfileInfoSaveData::UserId);
    // The reference is valid only until the next opponent is added, which may move the vector's
    // elements.
    if (known != users.end()) return *known;
    auto& random = App().random;
    const auto playerRegistration = game.storage.GetOrCreateItem<CommonStorage>().RegistrationTimeUTC;
    // Counted back from the player's own registration, not from today: at level 100 the opponent
    // has registered 100 to 200 days before the player.
    const auto registration = playerRegistration + TimeSpan::FromDays(random.Integer(-2 * level, -level));
    // Players reach the endless rounds only after some months.
    const int weeks = std::max(DaysSince(registration, game.now()) / 7 - 16, 0);
    // If 180 days have passed since the registration, 180 / 7 gives 25 full weeks and `weeks` is
    // 9. That makes 378 keys, and at most one challenge, as 9 * 0.5 * 0.25 is 1.125. Level 100
    // gives one or two events, because both divisions drop the remainder.
    users.push_back(
        {.UserId = userId,
         .LevelNumber = level,
         .RegistrationDate = registration,
         .Stats = {{"first.try.wins", static_cast<int>(random.Float(0.5f, 0.8f) * static_cast<float>(level))},
                   {"events", random.Integer(level / 60, level / 40)},
                   {"elements", NewElementsUntil(level)},
                   {"keys", weeks * 42}, // 6 a day
                   {"challenges", static_cast<int>(static_cast<float>(weeks) * 0.5f * random.Float(0.1f, 0.25f))}}});
    MarkForSaving();
    return users.back();
}

void UserProfileFeatureController::UpdateLevel(UserProfileInfoSaveData& user, int level) {
    if (user.LevelNumber == level) return;
    // These two grow with the level and are scaled in proportion: 60 wins at level 100 become 90
    // at level 150. A count of 0 stays 0. Keys and challenges were derived from the registration
    // date, so they are left alone.
    for (const char* key : {"first.try.wins", "events"}) {
        int& wins = user.Stats[key];
        // The double keeps the product from overflowing and the fraction until it is rounded. The
        // lower limit of 1 avoids a division by zero for an opponent saved at level 0.
        wins = Base::Round(static_cast<double>(wins) * level / std::max(user.LevelNumber, 1));
    }
    user.Stats["elements"] = NewElementsUntil(level);
    // Must come after the loop, which divides by the old level.
    user.LevelNumber = level;
    MarkForSaving();
}

} // namespace Dodi
