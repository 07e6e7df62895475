/*
 * Covers the player's profile, the generated profiles of opponents and the leaderboards that lead
 * to them. The player's name and avatar live in CommonSavedData: windows write them after a
 * confirmation, and tests preset them to skip the first questions. Opponents are made up from
 * their id and a level, then kept in the save, so many tests ask for the same id twice and
 * compare. The interface is driven by touches, typed text or raised events, followed by some
 * played time in which windows can open and close.
 */
#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "app/player/PlayerConfigs.h"
#include "engine/input/Hand.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TextField.h"
#include "features/cups/EndContent.h"
#include "features/leaderboards/LeaderBoardsFeatureController.h"
#include "features/leaderboards/LeaderBoardsWidget.h"
#include "features/leaderboards/LeaderboardList.h"
#include "features/profile/ChooseAvatarController.h"
#include "features/profile/UserProfileFeatureController.h"
#include "features/profile/UserProfileWindow.h"
#include "meta/home/Home.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"

#include <algorithm>
#include <set>

using namespace Dodi;

namespace {

struct Profile : GameWithFeatures {
    // Clears the name, so that a press on the avatar first asks for avatar and name. Tests that
    // want the profile window instead set both before pressing.
    Profile() : GameWithFeatures({"UserProfileFeatureConfig", "LeaderboardsConfig", "FriendsLeaderboardConfig"}) {
        CommonSavedData::SetProfileName("");
        game->progress.SetLevelNumber(15);
    }
    UserProfileFeatureController& Feature() { return *game->features.FindFeature<UserProfileFeatureController>(); }
    void PressAvatar() {
        game->CurrentHome->Screen()->Object().GetBelow<UserProfileAvatarController>()->Clicked.Raise();
        Play(1);
    }
    void Press(const char* button) {
        Touch(button);
        Play(1);
    }
    // Taps the place of an object on the screen. All taps run in one routine, so they follow each
    // other quickly without waiting for windows to finish opening, which is what a hasty double
    // tap needs.
    void Tap(const Engine::SceneObject& object, int count = 1) {
        const auto place = Engine::Hand::PlaceOf(object);
        ASSERT_TRUE(place) << object.Name();
        app.scenes.routines.Start([place, count]() -> Engine::Routine {
            for (int i = 0; i < count; ++i) co_await Engine::Hand::Tap(*place);
        });
        Play(1);
    }
    void GoBack() {
        app.input.PressKey(Engine::Key::Escape);
        // Holds the key for a moment, so that at least one frame sees it pressed before it is
        // released.
        Play(0.1);
        app.input.ReleaseKey(Engine::Key::Escape);
        Play(1);
    }
    // The window with the name field appears under two names: EnterNameWindow at the first start
    // and UserProfileChooseUsername when it is opened from the profile.
    Engine::TextField& Field(const char* window = "EnterNameWindow") {
        return *Window<EnterNameWindow>(window)->Object().GetBelow<Engine::TextField>();
    }
};

TEST_F(Profile, StartsWithAnAvatarAndAName) {
    const auto& avatars = AvatarsConfig::Instance().AvatarsRuntimeKeys;
    PressAvatar();
    auto* window = Window<ChooseAvatarWindow>("ChooseAvatarWindow");
    ASSERT_TRUE(window);
    EXPECT_EQ(window->ChosenAvatarId, avatars[4]);
    // An unknown avatar must leave the choice as it was.
    window->TrySetChosenAvatar("avatars/Nobody");
    EXPECT_EQ(window->ChosenAvatarId, avatars[4]);
    int answers = 0; // the first caller adds 100, the last one 1
    // The sum tells which callers were answered: 101 would mean both, 100 only the first and 1
    // only the last.
    for (const int worth : {100, 1})
        ChooseAvatarController::CheckPlayerAvatar(game->ui, [&, worth] { answers += worth; });
    // The back key must not close the first choice; the same window is used again right below.
    GoBack();
    window->TrySetChosenAvatar("avatars/Leo");
    Press("closeButton");
    EXPECT_FALSE(Window<ChooseAvatarWindow>("ChooseAvatarWindow")) << "the cross must lead to the next window";

    EXPECT_EQ(Field().Text(), "Player") << "there must be a default name";
    // A name needs three characters that are not all blank. The last one has three, but the
    // bracket is removed and leaves two.
    for (const char* refused : {"", "   ", "Jo", "<Jo"}) {
        Field().SetText(refused);
        Press("closeButton");
        EXPECT_TRUE(Window<EnterNameWindow>("EnterNameWindow")) << refused;
    }
    GoBack();
    // The avatar was chosen a window earlier, but nothing may be saved until the name is
    // confirmed, too.
    EXPECT_EQ(CommonSavedData::ProfileName(), "");
    EXPECT_EQ(CommonSavedData::ProfileAvatar(), "");
    // The leading space counts as the third character and is kept.
    Field().SetText(" Jo");
    Press("continueButton");
    EXPECT_EQ(CommonSavedData::ProfileName(), " Jo");
    EXPECT_EQ(CommonSavedData::ProfileAvatar(), "avatars/Leo");
    EXPECT_EQ(answers, 1) << "only the last caller must get an answer";
}

TEST_F(Profile, FirstNameCanBeTypedImmediately) {
    ComeHome();
    CloseWindows();
    PressAvatar();
    // The first tap closes the avatar choice, and the second falls on the name window that has
    // just opened.
    Tap(*Window<ChooseAvatarWindow>("ChooseAvatarWindow")->Object().FindDescendant("continueButton"), 2);
    ASSERT_TRUE(Window<EnterNameWindow>("EnterNameWindow"));
    EXPECT_TRUE(Field().IsFocused()) << "the second of two quick taps must not close the keyboard";
    // The first word has to replace the default name, while the second must be appended to it. If
    // each input replaced the text, only "Bella" would be left.
    for (const char* typed : {"Anna", "Bella"}) {
        app.input.TypeText(typed);
        Play(0.1);
    }
    EXPECT_EQ(Field().Text(), "AnnaBella") << "the default name must be replaced";
    // Puts the default back to repeat the test after the focus was lost: tapping the ribbon leaves
    // the field, tapping the field enters it again, and typing must replace "Player" once more.
    Field().SetText("Player");
    Tap(*Field().Object().Parent()->FindChild("Ribbon"));
    EXPECT_FALSE(Field().IsFocused());
    Tap(Field().Object());
    app.input.TypeText("Anna");
    Tap(*Field().Object().Parent()->FindChild("continueButton"));
    EXPECT_EQ(CommonSavedData::ProfileName(), "Anna");
}

TEST_F(Profile, NameAndAvatarCanBeChangedSeparately) {
    CommonSavedData::SetProfileName("Joe");
    CommonSavedData::SetProfileAvatar("avatars/Leo");
    PressAvatar();
    auto* profile = Window<UserProfileWindow>("UserProfileWindow");
    profile->UsernamePressed.Raise();
    Play(1);
    EXPECT_EQ(Field("UserProfileChooseUsername").Text(), "Joe");
    // Only the opening bracket is removed, which is enough to stop the text from being read as a
    // tag. The rest of the tag stays as plain letters.
    Field("UserProfileChooseUsername").SetText("<b>Josephine");
    Press("continueButton");
    EXPECT_EQ(profile->Object().FindDescendant("Name")->GetBelow<Engine::Text>()->GetText(), "b>Josephine")
        << "the name must have no tags of rich text";
    profile->AvatarPressed.Raise();
    Play(1);
    auto* window = Window<ChooseAvatarWindow>("UserProfileChooseAvatar");
    EXPECT_EQ(window->ChosenAvatarId, "avatars/Leo");
    // Changes the avatar after the name, and the checks below read both, so one window must not
    // overwrite what the other has saved.
    window->TrySetChosenAvatar("avatars/Mei");
    Press("continueButton");
    EXPECT_EQ(CommonSavedData::ProfileName(), "b>Josephine");
    EXPECT_EQ(CommonSavedData::ProfileAvatar(), "avatars/Mei");
    EXPECT_TRUE(profile->IsActive());
}

TEST_F(Profile, OnePressOpensOneWindow) {
    CommonSavedData::SetProfileName("Joe");
    CommonSavedData::SetProfileAvatar("avatars/Leo");
    std::vector<std::string> shown;
    Base::Connections events;
    // Windows and popups are shown by separate managers, so both are observed to get the complete
    // list.
    for (auto* frames : {game->ui.Windows.get(), game->ui.Popups.get()})
        events += frames->OnFrameShowed.Subscribe([&](const std::string& window) { shown.push_back(window); });
    // Comes home several times, because a handler that is subscribed anew at each visit would open
    // a second window only from the second visit on.
    for (int visit = 0; visit < 3; ++visit) {
        ComeHome();
        // Forgets what coming home has shown by itself.
        shown.clear();
        PressAvatar();
        Window<UserProfileWindow>("UserProfileWindow")->AvatarPressed.Raise();
        Play(1);
        CloseWindows(); // a second window would be left open behind the first
        EXPECT_THAT(shown, testing::ElementsAre("UserProfileWindow", "UserProfileChooseAvatar"));
    }
}

TEST_F(Profile, BeginsWhenTheTimeIsKnown) {
    auto& common = game->storage.GetOrCreateItem<CommonStorage>();
    common.IsRegistrationDateSaved = false; // as if the time server had not answered before the first room was shown
    common.RegistrationTimeUTC = {};
    // Stands for the late answer of the time server, upon which the missing registration date must
    // be filled in.
    game->time.TimeUpdated.Raise();
    EXPECT_EQ(Feature().OwnProfile().RegistrationDate, game->now());
    PassDays(3);
    EXPECT_EQ(Feature().OwnProfile().DaysFromRegistrationDate, 3);
}

TEST_F(Profile, ProfileOfAnOpponentStaysTheSame) {
    // The rival comes without a level, so one is generated from the level passed to ProfileOf. The
    // other brings its own level, which must win over the passed one.
    const LeaderboardPlayerResultInfo rival{"77", "Zoe"}, known{.userId = "78", .level = 43};
    const auto first = Feature().ProfileOf(rival, 20), second = Feature().ProfileOf(rival, 20);
    EXPECT_GE(first.Player.level, 20);
    EXPECT_EQ(first.Player.level, second.Player.level);
    EXPECT_EQ(first.Stats, second.Stats);
    EXPECT_EQ(first.RegistrationDate, second.RegistrationDate);
    // Opponents must have joined before the player, who has only just begun.
    EXPECT_LT(first.RegistrationDate, Feature().OwnProfile().RegistrationDate);
    for (auto& [key, value] : first.Stats) EXPECT_GE(value, 0) << key;
    EXPECT_EQ(Feature().ProfileOf(known, 100).Player.level, 43) << "the level must be the one of the table";
}

TEST_F(Profile, NoOpponentIsBeyondTheLastLevel) {
    const int lastLevel = game->campaign.LastLevel();
    std::set<int> levels;
    // Many different ids spread the generated levels over the whole range. Comparing the sets
    // shows both that no level lies outside and that each of the five occurs.
    for (int i = 0; i < 300; ++i)
        levels.insert(Feature().ProfileOf({.userId = std::to_string(i)}, lastLevel - 4).Player.level);
    EXPECT_EQ(levels, std::set({lastLevel - 4, lastLevel - 3, lastLevel - 2, lastLevel - 1, lastLevel}));
    // The passed level itself lies beyond the end and has to be cut, too.
    EXPECT_EQ(Feature().ProfileOf({.userId = "late"}, lastLevel + 50).Player.level, lastLevel);

    // Puts an opponent into the save as if generated earlier. Asking for them must lower both the
    // level of 431 and the 300 wins to what the campaign allows.
    Save<UserProfileStorage>().GeneratedUsers = {
        {.UserId = "old", .LevelNumber = 431, .Stats = {{"first.try.wins", 300}}}};
    const auto old = Feature().ProfileOf({.userId = "old"}, 36);
    EXPECT_EQ(old.Player.level, lastLevel) << "saves of older versions have higher levels";
    EXPECT_LT(old.Stats.at("first.try.wins"), lastLevel);

    // The leaderboards show opponents who have won all levels one level further, as the player would be.
    const auto best = Feature().ProfileOf({.userId = "best", .level = lastLevel + 1}, 36);
    const auto again = Feature().ProfileOf({.userId = "best"}, 36); // from a competition that shows no levels
    // The level remembered from the table must be used again, not one generated around 36.
    EXPECT_EQ(again.Player.level, lastLevel + 1);
    EXPECT_EQ(again.Stats, best.Stats);
    // Asks for the same opponent as a table with this level would.
    const auto profileAt = [this](int level) { return Feature().ProfileOf({.userId = "best", .level = level}, 36); };
    profileAt(60); // in a week in which they have not scored
    const auto later = profileAt(lastLevel + 1);
    // Switches 20 times between level 60 and the end. If the wins were lowered with the level and
    // scaled back up, small losses would add up. The result is compared with the one after the
    // first dip, taken just above.
    for (int week = 0; week < 20; ++week) profileAt(week % 2 ? lastLevel + 1 : 60);
    EXPECT_EQ(profileAt(lastLevel + 1).Stats, later.Stats) << "opponents must not lose wins from week to week";
}

/// The player may know an opponent from another competition, which shows no levels.
TEST_F(Profile, OpponentsHaveTheLevelOfTheirRow) {
    // Creates the profiles around level 400 first, so that the rows shown later disagree with what
    // is stored and the level has to be taken from the row.
    for (auto& row : game->features.FindFeature<LeaderBoardsFeatureController>()->WorldPlayers())
        Feature().ProfileOf({.userId = row.userId}, 400);
    ComeHome();
    CloseWindows();
    game->ui.Tabs->ShowTab("RatingScreen", true);
    Play(2);
    int touched = 0;
    for (auto* row : LeaderBoardsWidget::Find(game->ui)->Object().GetAllBelow<LeaderboardPlayerInfoControl>()) {
        auto* button = row->Object().GetBelow<Engine::Button>();
        const auto* level = row->Object().FindChild("Level/Text");
        // Skips rows that are not in use or that have no button or level to compare.
        if (!row->Object().IsLive() || !button || !level) continue;
        button->Clicked.Raise();
        Play(1);
        auto* window = Window<UserProfileWindow>("UserProfileWindow");
        ASSERT_TRUE(window);
        const std::string number = window->Object().FindChild("Panel/Level/Text")->Get<Engine::Text>()->GetText();
        // The table may show a name for a level where the profile shows its number, so the number
        // is converted before comparing.
        EXPECT_EQ(level->Get<Engine::Text>()->GetText(), LevelName(std::stoi(number)));
        ++touched;
        CloseWindows();
    }
    // Without this the test would pass even if every row had been skipped.
    EXPECT_GT(touched, 3);
    // The opponent is generated around level 400 and then seen at level 40. The wins must shrink
    // with the level, but the registration date may not change.
    const auto profile = Feature().ProfileOf({.userId = "77"}, 400),
               lower = Feature().ProfileOf({.userId = "77", .level = 40}, 0);
    EXPECT_LT(lower.Stats.at("first.try.wins"), 40) << "nobody can win more levels than they have played";
    EXPECT_EQ(lower.RegistrationDate, profile.RegistrationDate);
}

TEST_F(Profile, OpponentsHaveKeysOnlyIfTheyHaveWonAllLevels) {
    // One level past the last one is where the rounds after the campaign begin. They have to be
    // active, or there would be no start level to compare with.
    game->progress.SetLevelNumber(game->campaign.LastLevel() + 1);
    game->features.TryActivate([] {});
    Play(0.5);
    const auto* rounds = game->features.FindFeature<EndContentEventController>();
    ASSERT_TRUE(rounds && rounds->Activated());
    // Asks for 20 ids twice. The first time the profile is generated, the second time it comes
    // from the save, and the keys must follow the same rule in both cases.
    for (int i = 0; i < 40; ++i) {
        const std::string id = std::to_string(i % 20);
        const auto profile = Feature().ProfileOf({.userId = id}, 0);
        EXPECT_EQ(profile.EndContentKeysCount.has_value(), profile.Player.level >= rounds->GetStartLevel())
            << "opponent " << id << ", whose profile is shown for the " << (i < 20 ? "first" : "second") << " time";
    }
}

TEST_F(Profile, CountsWins) {
    game->progress.SetLevelNumber(1);
    for (int i = 0; i < 2; ++i) PlayLevel();
    EXPECT_EQ(Feature().OwnProfile().Stats.at("first.try.wins"), 2) << "wins must count from the first level on";
    const int wins = Feature().OwnProfile().Stats.at("first.try.wins");
    // A lost level must not count, so only the win after it raises the number, from 2 to 3.
    Feature().CompleteMatch3(false, 1);
    game->progress.SetLevelNumber(16);
    Feature().CompleteMatch3(true, 1);
    EXPECT_EQ(Feature().OwnProfile().Stats.at("first.try.wins"), wins + 1);
    // The challenges are read from the save of the other feature and not counted a second time
    // here.
    Save<EndContentEventStorage>().Wins = 3;
    EXPECT_EQ(Feature().OwnProfile().Stats.at("challenges"), 3);
}

TEST_F(Profile, OffersNoFriendsWithoutAServer) {
    ComeHome();
    CloseWindows();
    // The search includes inactive objects, because without friends the tabs may be hidden and
    // would not be found otherwise.
    const auto* tabs = LeaderBoardsWidget::Find(game->ui)->Object().GetBelow<TabSwitcher>(Engine::Inactive::Too);
    EXPECT_FALSE(tabs->IsAvailable(static_cast<int>(LeaderBoardsWidget::Tab::Friends)));
    Feature().ShowWindow();
    Play(1);
    const auto* profile = Window<UserProfileWindow>("UserProfileWindow");
    EXPECT_FALSE(profile->Object().GetBelow<TabSwitcher>(Engine::Inactive::Too)->Object().IsActive());
}

TEST_F(Profile, HasLeaderboardsOfWorldAndCountry) {
    auto& boards = *game->features.FindFeature<LeaderBoardsFeatureController>();
    ComeHome();
    const auto world = boards.WorldPlayers(), region = boards.RegionPlayers();
    ASSERT_EQ(world.size(), 99u);
    ASSERT_EQ(region.size(), 50u);
    std::set<std::string> ids;
    for (std::size_t i = 0; i < world.size(); ++i) {
        // The insertion fails for an id that is already in the set.
        EXPECT_TRUE(ids.insert(world[i].userId).second) << "no player may be listed twice";
        EXPECT_EQ(world[i].position, static_cast<int>(i) + 1);
        if (i == 0) continue;
        // Pairs compare the score first and the level only for equal scores, so rows with the same
        // score must be ordered by level.
        EXPECT_GE(std::pair(world[i - 1].score, world[i - 1].level), std::pair(world[i].score, world[i].level));
    }
    EXPECT_TRUE(ids.contains(LocalLeaderboard::PlayerId()));
    // Keyed by player, so that a comparison does not depend on the order of the rows.
    const auto levels = [](const auto& rows) {
        std::map<std::string, int> all;
        for (auto& row : rows) all[row.userId] = row.level;
        return all;
    };
    EXPECT_EQ(levels(boards.RegionPlayers()), levels(region)) << "the table must stay the same";

    auto& save = Save<LeaderBoardsStorage>();
    const auto end = save.EndTime;
    EXPECT_EQ(save.LeaderBoardsEventId, 0);
    // More than a week passes, so the running event ends and the next one gets the following id.
    PassDays(8);
    Play(1);
    EXPECT_EQ(save.LeaderBoardsEventId, 1);
    EXPECT_GT(save.EndTime, end) << "the next event must have begun";
    const int lastLevel = game->campaign.LastLevel();
    auto levelsBefore = levels(region);
    int compared = 0;
    for (auto& row : boards.RegionPlayers()) {
        // A player who was not in the table before gets 0 here and fails the comparison, so the
        // opponents themselves must stay the same, too.
        const int before = levelsBefore[row.userId];
        if (std::max(row.level, before) > lastLevel) continue; // has points of the endless rounds in one of the weeks
        EXPECT_EQ(row.level, before) << "opponents must keep their level in the next event";
        ++compared;
    }
    // At least 26 of the 50 rows must have been compared, or skipping the rows above would make
    // the test meaningless.
    EXPECT_GT(compared, 25);
}

TEST_F(Profile, NewNameAppearsInTheTablesAtTheirPlace) {
    CommonSavedData::SetProfileName("Joe");
    ComeHome();
    CloseWindows();
    game->ui.Tabs->ShowTab("RatingScreen", true);
    auto* boards = LeaderBoardsWidget::Find(game->ui);
    boards->Object().GetBelow<TabSwitcher>()->SelectTab(1);
    // Plays for a moment first, so that the table can react to a change of tab, position or name
    // before it is read.
    const auto ownName = [&] { // empty if the player's row is out of sight
        Play(0.5);
        for (auto* row : boards->Object().GetAllBelow<LeaderboardPlayerInfoControl>())
            if (row->Object().IsLive() && row->UserId() == LocalLeaderboard::PlayerId())
                return row->Object().FindDescendant("Name")->GetBelow<Engine::Text>()->GetText();
        return std::string();
    };
    // The player's row is not among the visible ones until the tables are scrolled.
    EXPECT_EQ(ownName(), "");
    for (auto* table : boards->Object().GetAllBelow<Engine::ScrollView>()) table->SetPosition({0, 0});
    EXPECT_EQ(ownName(), "Joe");
    // The table stays open and is not scrolled again, so the row has to pick up the new name by
    // itself.
    CommonSavedData::SetProfileName("Josephine");
    EXPECT_EQ(ownName(), "Josephine");
}

TEST_F(Profile, FaceAtHomeHasACrownWhileTheNameIsGolden) {
    CommonSavedData::SetProfileName("Joe");
    ComeHome();
    const auto& face = game->CurrentHome->Screen()->Object().GetBelow<UserProfileAvatarController>()->Object();
    // An empty color means an ordinary name. No time is played between the change and the check,
    // so the crown must react at once, both when it appears and when it disappears.
    for (const char* color : {"gold_name", ""}) {
        CommonSavedData::SetProfileNameColor(color);
        EXPECT_EQ(face.FindDescendant("Gold")->IsActive(), *color != '\0');
    }
}

TEST_F(Profile, Pictures) {
    // The steps build on each other: the name and avatar set in the second one are those seen in
    // the later pictures, and the rival's profile is opened last, over the leaderboard.
    TakePictures({{"face", [this] { PressAvatar(); }},
                  {"named",
                   [] {
                       CommonSavedData::SetProfileName("Josephine");
                       CommonSavedData::SetProfileAvatar("avatars/Leo");
                   }},
                  {"rating", [this] { game->ui.Tabs->ShowTab("RatingScreen", true); }},
                  {"rich", [this] { game->currencies.AddHardCurrency(12345, ExpenseType::Free, "test"); }},
                  {"rival", [this] {
                       Feature().ShowWindow({"77", "Zoe", "", "avatars/Mei"}, 20);
                   }}});
}

} // namespace
