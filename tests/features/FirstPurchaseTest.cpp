/*
 * Plays a new player's first session up to a purchase and compares the analytics events that were
 * sent with a fixed list. The fixture deletes the saves, builds a new game and listens before it
 * starts, so that even the earliest events are caught. The test then plays one level, goes back to
 * the room, opens the bank and buys the first pack. The comparison works both ways: no event may
 * be unknown, and none of the list may be missing.
 */
#include "app/analytics/Analytics.h"
#include "app/shop/Shop.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "tests/features/GameWithFeatures.h"
#include "tests/match3/rules/composition/SeededPlayer.h"
#include "ui/shop/BankWindowController.h"
#include "ui/states/GameStateManager.h"

#include <set>

using namespace Dodi;

namespace {

/// A new player from the first start of the game on. Reports of the analysts rely on the events of this session and on
/// their keys.
struct FirstSession : GameWithFeatures {
    std::vector<std::pair<std::string, std::vector<std::string>>> sentEvents; // names of the events, with their keys
    Base::Connection listening;

    FirstSession() {
        // The old game is closed before its files are deleted, so that nothing it writes while
        // closing is left for the new player.
        Close();
        for (const auto& file : std::filesystem::directory_iterator(TestApplication::Folder()))
            if (file.is_regular_file()) std::filesystem::remove(file);
        game.emplace(*sounds, AllFeatures(configs));
        SkipFirstCraft();
        // Must come before Start, or the events of the start would be lost and reported as not
        // sent.
        listening = game->analytics.Sent.Subscribe([this](const std::string& name, const Engine::Json& values) {
            auto& [event, keys] = sentEvents.emplace_back(name, std::vector<std::string>());
            // Keys are kept in the order in which they were sent, and the test compares this
            // order, too. The values are not looked at.
            for (const auto& [key, value] : values.Members()) keys.push_back(key);
        });
        game->Start();
        Play(3);
    }
    void PlayWholeLevel() {
        using namespace Puzzle::Match3;
        game->states.SwitchToState(GameState::Match3);
        Play(4);
        auto* const session = dynamic_cast<Match3GameSession*>(game->levels.CurrentGame());
        // Returns without a failure of its own. The test notices it later, as the events of the
        // level are then missing.
        if (!session || !session->GetGame()) return;
        const auto& state = *session->GetGame()->Board().GetComponent<IGameStateBoardComponent>();
        // The fixed seed keeps the player's own random choices the same in each run.
        SeededPlayer player(const_cast<Puzzle::Game&>(*session->GetGame()), 1);
        // The current game is compared first, as state belongs to the board of this session and
        // must not be read once another has taken its place. At most 2000 turns of 0.05 seconds
        // make 100 seconds of play.
        for (int i = 0; i < 2000 && game->levels.CurrentGame() == session && state.IsPlaying(); ++i) {
            // There may be no command, for example while nothing can be decided. Then only time
            // passes.
            if (auto command = player.Decide()) session->Action(std::move(command));
            Play(0.05);
        }
        // Leaves time for what follows the last move, so that the events of the end of the level
        // are sent before the test goes on.
        Play(12);
    }
};

/// The events of this session, with their keys. Others must not occur.
const std::map<std::string, std::vector<std::string>> ExpectedEvents{
    {"get_save_meta", {}},
    {"get_save_data", {}},
    {"get_remote_configs", {}},
    {"change_screen", {"lvl_nm", "lvl_uid", "quest_id", "from_screen", "to_screen"}},
    {"tutorial_room_start", {"sound_enabled"}},
    {"room_start", {"lvl_nm", "lvl_uid", "quest_id", "room_id", "sound_enabled"}},
    {"journal_open", {"lvl_nm", "lvl_uid", "quest_id", "open_by_user"}},
    {"m3_start", {"level_id", "level_uid"}},
    {"m3_tutor_start", {"lvl_nm", "lvl_uid"}},
    {"m3_tutor_finish", {"lvl_nm", "lvl_uid"}},
    {"level_start",
     {"sound_enabled", "seed_nm", "lvl_nm", "attempt_id", "turns_at_start", "quest_id", "boosters_at_start",
      "lvl_version", "lvl_uid"}},
    {"goal_progress_changed",
     {"lvl_nm", "lvl_uid", "goal_progress_type", "goal_progress_useSimplifyFactor", "goal_progress_goals"}},
    {"level_finish", {"sound_enabled",        "lvl_nm",        "seed_nm",           "turns_left",
                      "attempt_id",           "quest_id",      "reshuffle_count",   "turns_purchased",
                      "lvl_result",           "reason_exit",   "soft_currency_get", "hard_currency_get",
                      "lvl_target",           "boosters_used", "hard_spend",        "event_currency_get",
                      "factor_active",        "lvl_version",   "lvl_uid",           "bonus_moves_offered",
                      "bonus_moves_purchased"}},
    {"game_values_change",
     {"lvl_nm", "lvl_uid", "quest_id", "free_values_receive", "free_values_spend", "paid_values_receive",
      "paid_values_spend", "game_values_event", "hard_balance"}},
    {"bank_open",
     {"lvl_nm", "lvl_uid", "quest_id", "from_screen", "segment_name", "packs", "hard_balance", "open_by_user"}},
    {"click_button_purchase", {"m3_level", "item_id", "product_id"}},
    {"purchase", {"product_id", "user_paying_type", "sandbox", "quest_id", "source_id", "id"}},
};

TEST_F(FirstSession, AnalyticsReceiveTheStepsToTheFirstPurchase) {
    AcceptAll();
    PlayWholeLevel();
    game->states.SwitchToState(GameState::Design);
    Play(3);
    AcceptAll();
    game->bank.ShowBankWindow(true);
    Play(1);
    const auto packs = game->shop.bank.GetBankItems();
    // The first pack is taken below, so an empty bank must end the test here.
    ASSERT_FALSE(packs.empty());
    game->bank.Activity.Buy({.item = game->shop.bank.CreateShopItem(packs.front())});
    Play(5);
    std::set<std::string> sentNames;
    for (const auto& [name, keys] : sentEvents) {
        // The name goes in as it was sent. A "level_finished" is therefore checked against the
        // keys of "level_finish", but does not count as having sent it.
        sentNames.insert(name);
        // Some levels are reported again, as "level_finished" with the same keys
        const auto expected = ExpectedEvents.find(name == "level_finished" ? "level_finish" : name);
        // Must end the test, as the next line reads the entry that was found.
        ASSERT_NE(expected, ExpectedEvents.end()) << name << " must not be sent in this session";
        // An empty list in the table means that the event must have no keys at all.
        EXPECT_EQ(keys, expected->second) << name << " has other keys than the reports expect";
    }
    for (const auto& [name, keys] : ExpectedEvents) EXPECT_TRUE(sentNames.contains(name)) << name << " was not sent";
}

} // namespace
