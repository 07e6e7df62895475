/*
 * Converts a save in the old flat format into the current storage records and checks the result
 * record by record. A launch record stored beforehand shows whether the storage was touched: it
 * survives a failed conversion and is gone after a successful one.
 */
#include "app/economy/BoostersManager.h"
#include "app/economy/UserStorage.h"
#include "app/settings/SettingsManager.h"
#include "app/storage/CommonStorage.h"
#include "spare/app/storage/OldSave.h"
#include "tests/app/storage/StorageFixture.h"

using namespace Dodi;

namespace {

TEST_F(StorageTest, ConvertsSavesOfTheFirstVersion) {
    SaveLaunch(1);
    // The text breaks off in the middle, so it is refused before any record changes.
    EXPECT_FALSE(MigrateOldSave(*storage, "{\"user_id\":"));
    EXPECT_EQ(Launch(), 1);

    // The input is deliberately uneven: Music holds text instead of a flag and is read as false,
    // and max_lives_info is JSON inside a string.
    ASSERT_TRUE(MigrateOldSave(*storage, R"({"user_id":"u1","Music":"loud",
        "registration_time":"2020-03-01T10:00:00Z","hard_currency_count":70,"max_lives_info":"{\"pass\":8}",
        "start_boosters_Bomb":3,"start_boosters_infinity_mode_rocket":30,"start_boosters_Hammer":9,"referrer":"ad","SOUND_ENABLED":false,"level_number_main_branch":12})"));
    EXPECT_EQ(Launch(), 0) << "the old save replaces all records";
    const auto& common = *storage->GetItem<CommonStorage>();
    EXPECT_EQ(common.UserId, "u1");
    EXPECT_FALSE(common.IsFirstLaunch);
    EXPECT_FALSE(common.Music);
    EXPECT_EQ(common.RegistrationTime, Base::DateTime(2020, 3, 1, 10));
    const auto& user = *storage->GetItem<UserStorage>();
    EXPECT_NE(storage->FormatJson().find(R"("stubBranch":12)"), std::string::npos)
        << "the player continues at the same level";
    EXPECT_EQ(user.HardCurrency, 70);
    EXPECT_EQ(user.SoftCurrency, 0) << "a currency that the old save lacks is 0";
    EXPECT_EQ(user.LivesData.MaxLivesInfo.at("pass"), 8);
    EXPECT_FALSE(SettingsManager().IsSoundActive());
    EXPECT_TRUE(SettingsManager().IsMusicActive());
    const auto& boosters = *storage->GetItem<BoostersStorage>();
    // Only Bomb is kept, as the nine of Hammer do not become a start booster.
    ASSERT_EQ(boosters.StartBoostersCount.size(), 1u);
    EXPECT_EQ(boosters.StartBoostersCount[0].Amount, 3);
    ASSERT_EQ(boosters.InfiniteStartBoostersDurationStash.size(), 1u);
    // The key spells rocket in lower case, and it is still matched to its type.
    EXPECT_EQ(boosters.InfiniteStartBoostersDurationStash[0].Type, StartBoosterType::Rocket);
}

} // namespace
