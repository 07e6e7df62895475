/*
 * Feeds short JSON fragments to feature configs and saves and checks what they keep of them. A
 * fragment for a config is wrapped into an enabled answer and handed to TryDeserialize as if it
 * came from the network; for values that must be refused, the serialized config is also compared
 * before and after. Saves follow another rule: reading reports failure, but the save stays usable,
 * with the bad field back at 0. Later tests hold the other side, input that must stay accepted,
 * such as partial dates and enum values given as numbers.
 */
#include "app/shop/ContextOffers.h"
#include "engine/content/JsonFields.h"
#include "features/balloonrace/BalloonRace.h"
#include "features/battlepass/BattlePass.h"
#include "features/cups/CashCup.h"
#include "features/duel/PvpEvent.h"
#include "features/elimination/TropicalQuest.h"
#include "features/pinata/Pinata.h"
#include "features/regatta/Regatta.h"
#include "features/tournaments/Tournaments.h"
#include "tests/TestApplication.h"

using namespace Dodi;

namespace {

/// Returns whether the config takes this answer of a server.
bool IsAccepted(ZephOnline::BaseFeatureRemoteConfig& config, const std::string& value) {
    // The opening text ends with a comma, so the value must be a bare "name":value pair without
    // outer braces: "SupportedDevices":9 becomes {"enable":true,"SupportedDevices":9}.
    const auto json = Engine::Json::Parse(R"({"enable":true,)" + value + "}");
    // Without this check a slip in a fragment would go unnoticed, because text that cannot be
    // parsed also returns false and would look like a proper refusal.
    EXPECT_TRUE(json) << value;
    return json && config.TryDeserialize(*json, ZephOnline::FeatureConfigSource::Network);
}

/// Checks that these values are refused and change nothing. They would hang or crash the game.
template <class Config>
void ExpectRefused(std::initializer_list<const char*> values) {
    for (const char* value : values) {
        // A new config for each value keeps one fragment from influencing the result of the next.
        Config config;
        const std::string before = config.SerializeToJToken().ToText();
        EXPECT_FALSE(IsAccepted(config, value)) << "must be refused: " << value;
        EXPECT_EQ(config.SerializeToJToken().ToText(), before) << "has changed the config: " << value;
    }
}

TEST(UselessConfigs, AreRejected) {
    TestApplication app;
    ExpectRefused<BattlePassFeatureConfig>({
        R"("Data":{"BattlePassConfigs":[{"BonusGoldAmount":0}]})",
        R"("Data":{"BattlePassConfigs":[{"PointsForBankGold":0}]})",
        R"("Data":{"BattlePassConfigs":[{"MonthNumber":13}]})",
    });
    // February 30 is refused as a whole, although each of its parts is a possible number by
    // itself.
    ExpectRefused<TropicalQuestFeatureConfig>({
        R"("Data":{"OpponentsStages":[]})",
        R"("Data":{"OpponentsStages":[{"Min":-1,"Max":0}]})",
        R"("Data":{"StartDate":{"Year":2025,"Month":2,"Day":30}})",
    });
    ExpectRefused<TournamentFeatureConfig>({R"("Data":{"Tournaments":[{"PlayerCapacity":2000000000}]})"});
    ExpectRefused<RegattaFeatureConfig>({R"("Data":{"PrizePlaces":[]})"});
    ExpectRefused<BalloonRaceFeatureConfig>({R"("StageConfigs":[])"});
    // 252000000 milliseconds are 4200 minutes, or 70 hours. Read as minutes, the same number would
    // make the event last about 479 years.
    ExpectRefused<PinataConfig>({
        R"("PinataInfos":[])",
        R"("StartEventTimeInfos":[{"EventStartDuration":252000000}])", // milliseconds in place of minutes
    });
    // MaxLives is limited on both sides: a million is refused, and so is 0.
    ExpectRefused<PvpConfig>({
        R"("EventInfo":{"DuelSettings":[]})",
        R"("EventInfo":{"MaxLives":1000000})",
        R"("EventInfo":{"MaxLives":0})",
    });
    // The first two rewards have one thing wrong each, a misspelt subtype and an amount of zero,
    // so neither check can hide behind the other.
    ExpectRefused<PinataConfig>({
        R"("PinataInfos":[{"RewardInfos":[{"Type":"Currency","Subtype":"Hrad","Amount":500}]}])",
        R"("PinataInfos":[{"RewardInfos":[{"Type":"Currency","Subtype":"Hard","Amount":0}]}])",
        R"("PinataInfos":[{"RewardInfos":[{"Type":"Money","Subtype":"","Amount":5}]}])",
    });
    ExpectRefused<CashCupFeatureConfig>({
        R"("StartEventConfigs":[{"EventStartDayOfWeek":7}])",
        R"("SupportedDevices":9)",
        R"("CompleteEventRewards":[])",
    });
}

/// Values in a save that would hang or crash the game must be ignored, and the others kept.
TEST(UselessSaves, InvalidValuesAreReplaced) {
    TestApplication app;
    // The save is taken by value and returned after the failed reading, so the caller can look at
    // what was kept in it.
    const auto read = [](auto save, const char* text) {
        EXPECT_FALSE(Engine::FromJsonText(text, save)) << text;
        return save;
    };
    EXPECT_EQ(read(PinataStorage(), R"({"PinataProgress":-1})").PinataProgress, 0);
    EXPECT_EQ(read(PinataStorage(), R"({"CandiesProgress":-1})").CandiesProgress, 0);
    // This is the largest int, so adding even one point to it would overflow.
    EXPECT_EQ(read(BattlePassSave(), R"({"BonusGoldProgress":2147483647})").BonusGoldProgress, 0);
    EXPECT_EQ(read(BattlePassSave(), R"({"BankGold":2147483647})").BankGold, 0);
    EXPECT_EQ(read(PvpSaveModel(), R"({"ClaimedProgressRewardsCount":-1})").ClaimedProgressRewardsCount, 0);
    // A count that is too high goes back to 0; it is not cut down to the highest allowed number.
    EXPECT_EQ(read(PvpSaveModel(), R"({"LivesCount":1000000})").LivesCount, 0);
    EXPECT_EQ(read(TropicalQuestFeatureSave(), R"({"CurrentOpponentsCount":-1})").CurrentOpponentsCount, 0);
}

TEST(UselessConfigs, DatesCanBeGivenInParts) {
    TestApplication app;
    TropicalQuestFeatureConfig config;
    ASSERT_TRUE(IsAccepted(config, R"("Data":{"StartDate":{"Year":2025,"Month":2,"Day":28}})"));
    EXPECT_EQ(config.Data.StartDate, Base::DateTime(2025, 2, 28));
    // Only the day is given, so year and month stay as the previous answer left them: 2025-02-28
    // becomes 2025-02-20. This needs the same config object for both answers.
    ASSERT_TRUE(IsAccepted(config, R"("Data":{"StartDate":{"Day":20}})"));
    EXPECT_EQ(config.Data.StartDate, Base::DateTime(2025, 2, 20));
}

TEST(UselessConfigs, NumericPlacementTypesAreAccepted) {
    TestApplication app;
    ContextSingleOffersRemoteConfig single;
    // 24 is 8 + 16, so a single number can name several placements at once. LivesWindow must be
    // among them and Bank must not.
    ASSERT_TRUE(IsAccepted(single, R"("SingleOfferConfigs":[{"NameKey":"a","OfferPlacementTypes":24}])"));
    EXPECT_TRUE(Has(single.Offers().at(0).PlacementTypes, OfferPlacementTypes::LivesWindow));
    EXPECT_FALSE(Has(single.Offers().at(0).PlacementTypes, OfferPlacementTypes::Bank));
    ContextOffersRemoteConfig packs;
    EXPECT_TRUE(IsAccepted(packs, R"("offers":[{"id":"a","offerSkinType":6}])"));
}

/// Passes may begin on the 31st, which not all months have.
TEST(UselessConfigs, MonthsWithoutThe31stHaveNoPass) {
    BattlePassEventConfig pass;
    pass.EventDateConfig.DayNumberOfStart = 31;
    // The start is not moved to the last day of a shorter month: February 28 stays outside the
    // pass, while March 31 below is inside.
    EXPECT_FALSE(pass.When({2025, 2, 28}).Contains({2025, 2, 28}));
    EXPECT_TRUE(pass.When({2025, 3, 31, 5}).Contains({2025, 3, 31, 5}));
}

} // namespace
