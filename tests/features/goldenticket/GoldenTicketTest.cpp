/*
 * Tests a scratch card that multiplies the coins of one purchase while its event lasts. The
 * fixture brings the player home with the ticket window open; tests then scratch the card, press
 * the use button and buy a pack through a fake store. The store can hold payments back, so an
 * order and its payment may fall on different sides of the ticket's use. Results are read from the
 * coin balance, the bank's multiplier and the saved ticket state.
 */
#include "features/goldenticket/GoldenTicket.h"

#include "app/economy/Currencies.h"
#include "app/shop/Shop.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Texture.h"
#include "engine/ui/Image.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/notifications/NotificationManager.h"
#include "tests/base/DeviceZone.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"

using namespace Dodi;

namespace {

struct GoldenTicket : GameWithFeatures {
    // Level and clock are set before coming home, since the ticket window is expected to be open
    // right after that.
    GoldenTicket() : GameWithFeatures({"GoldenTicketEnableRemoteConfig"}) {
        game->progress.SetLevelNumber(31);
        SetClock(Base::DateTime(2026, 6, 1, 20));
        Play(0.1);
        ComeHome();
    }
    // Looks the window up on each call and gives null once it has closed, which tests use to check
    // that it is gone.
    GoldenTicketWindow* Ticket() { return Window<GoldenTicketWindow>("GoldenTicketWindow"); }
    float Multiplier() { return game->shop.bank.MultiplierOf("coins_1"); }
    /// Buys a pack. Returns how many coins it brings without a ticket.
    int Buy() {
        const auto packs = game->shop.bank.GetBankItems();
        const auto pack = std::ranges::find(packs, "coins_1", &BankItem::ShopItemId);
        game->shop.purchases.PurchaseAction(game->shop.bank.CreateShopItem(*pack), [](auto, auto) {});
        // The listed amount stays the plain one even while a ticket is in use, so tests multiply
        // it themselves.
        return pack->RewardInfos[0].Amount;
    }
    /// Scratches the whole card from side to side.
    void Scratch() {
        auto& mask = *Ticket()->Object().GetBelow<ScratchCardMask>();
        const auto corners = mask.Object().Get<Engine::RectTransform>()->WorldCorners();
        Engine::PointerEvent event;
        event.pressHit.camera = Ticket()->Object().Get<Engine::Canvas>()->GetCamera();
        for (int line = 0; line <= 8; ++line)
            for (int side = 0; side < 2; ++side) {
                const auto& from = corners[side ? 3 : 0];
                const auto point = from + (corners[side ? 2 : 1] - from) * (float(line) / 8);
                // Without a camera the world position already serves as the screen position.
                event.position = event.pressHit.camera ? event.pressHit.camera->WorldToScreen(point).XY() : point.XY();
                if (line == 0 && side == 0)
                    mask.OnBeginDrag(event);
                else
                    mask.OnDrag(event);
            }
        Play(2);
    }
};

/// The component must reset itself; no other code has to prepare it.
TEST_F(GoldenTicket, SilverIsCompleteEachTimeAndScratchedInCircles) {
    ASSERT_TRUE(Ticket());
    auto& mask = *Ticket()->Object().GetBelow<ScratchCardMask>();
    const auto& image = *mask.Object().Get<Engine::TextureImage>();
    for (const Base::Vector2 size : {Base::Vector2(780, 390), {400, 400}, {300, 600}}) {
        // Wiping first makes the later check for 0 meaningful: the progress has to be lost by
        // switching the object off and on, not by never having started.
        mask.Wipe({0.5f, 0.5f});
        EXPECT_GT(mask.RevealProgress(), 0);
        mask.Object().SetActive(false);
        mask.Object().Rectangle()->SetSize(size);
        mask.Object().SetActive(true);
        EXPECT_EQ(mask.RevealProgress(), 0);
        mask.Wipe({0.5f, 0.5f});
        // The texture is fetched again for each size, because the mask may have made another one
        // when it was switched on.
        const Engine::Texture& silver = *image.GetTexture();
        // Counts clear pixels from the centre to the first one with any silver, then scales them
        // to the canvas. If a texture 100 pixels wide covered 780 units, 10 pixels would be 78
        // units. Equal lengths sideways and upwards mean a circle even where the pixels aren't
        // square. The centre must have been wiped before.
        const auto scratchedLength = [&](int dx, int dy) { // in units of the canvas
            int pixels = 0;
            while (silver.Pixel(silver.width / 2 + dx * pixels, silver.height / 2 + dy * pixels).a == 0) ++pixels;
            return static_cast<float>(pixels) *
                   (dx ? size.x / static_cast<float>(silver.width) : size.y / static_cast<float>(silver.height));
        };
        EXPECT_NEAR(scratchedLength(1, 0), scratchedLength(0, 1), 4) << size.x << "x" << size.y;
    }
}

TEST_F(GoldenTicket, IsGoodForOnePurchase) {
    ASSERT_TRUE(Ticket());
    EXPECT_EQ(Multiplier(), 1);
    const auto& hint = *Ticket()->Object().FindDescendant("Hint");
    auto& mask = *Ticket()->Object().GetBelow<ScratchCardMask>();
    mask.Wipe({0.5f, 0.5f});
    EXPECT_LT(mask.RevealProgress(), 0.02f) << "only the part below the finger must be scratched off";
    EXPECT_TRUE(hint.IsActive()) << "the hint must stay until the card is scratched";
    Scratch();
    EXPECT_FALSE(hint.IsActive());
    EXPECT_TRUE(Save<GoldenTicketStateStorage>().IsTicketScratched);
    EXPECT_EQ(Multiplier(), 1) << "a ticket that isn't used yet must change no price";
    Touch("useButton");
    Play(1);
    EXPECT_FALSE(Ticket());
    EXPECT_EQ(Multiplier(), 2);
    const auto& bank = game->ui.Tabs->Find("BankScreen")->Object();
    EXPECT_LT(bank.GetBelow<Engine::ScrollView>()->Position(Engine::Axis::Vertical), 0.99f)
        << "the packs with more coins must be in sight, not what is above them";

    // With 100 coins listed, the balance must grow by 200, and the next price check must find the
    // multiplier back at 1.
    const int coins = game->currencies.GetHardCurrency();
    const auto packs = game->shop.bank.GetBankItems();
    const auto pack = std::ranges::find(packs, "coins_1", &BankItem::ShopItemId);
    game->shop.purchases.PurchaseAction(game->shop.bank.CreateShopItem(*pack), [](auto, auto) {});
    Play(1);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 2 * pack->RewardInfos[0].Amount);
    EXPECT_EQ(Multiplier(), 1);
    ComeHome();
    EXPECT_FALSE(Ticket()) << "each event must bring only one ticket";
}

TEST_F(GoldenTicket, OtherNewsWaitUntilAPurchaseHasBeenCelebrated) {
    Scratch();
    Touch("useButton");
    Play(1);
    const auto hasMoreNews = [this] { return game->CurrentHome->IsRewardsChainShowing(); };
    // With the home tab in front, only the purchases window can still hold back the end of the
    // chain. Hiding it must let the chain finish within the two seconds played.
    game->ui.Tabs->ShowTab("MetaScreen", true); // as the window of a new golden pass does
    game->ui.Windows->Show("PendingPurchasesWindow");
    Play(2);
    EXPECT_TRUE(hasMoreNews());
    game->ui.Windows->Hide();
    Play(2);
    EXPECT_FALSE(hasMoreNews());
}

TEST_F(GoldenTicket, IsNotUsedByEarlierOrders) {
    // The store accepts orders but delivers nothing until PayDeferred. This first order is made
    // before the ticket is used, so it brings the plain amount even though it is paid afterwards.
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    const int coins = game->currencies.GetHardCurrency(), amount = Buy();
    Scratch();
    Touch("useButton");
    Play(1);
    game->shop.store.PayDeferred();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + amount);
    Play(0.2);
    EXPECT_EQ(Multiplier(), 2) << "a purchase ordered before must not use up the ticket";
    // The second order is made with the ticket in use and must keep its bonus when the game is
    // opened again before the payment. The total is then 1 + 2 = 3 plain amounts.
    Buy();
    Open();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + amount);
    game->shop.store.PayDeferred();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 3 * amount);
    EXPECT_TRUE(Save<GoldenTicketStateStorage>().IsPurchaseMade);
}

TEST_F(GoldenTicket, BecomesThatOfPayersAfterAPurchase) {
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    Buy();
    // The order is paid 11 hours later, still before the card is scratched, so the ticket used
    // afterwards must already be the one with 1.5 instead of 2.
    SetClock(Base::DateTime(2026, 6, 2, 7));
    game->shop.store.PayDeferred();
    Scratch();
    Touch("useButton");
    Play(1);
    EXPECT_EQ(Multiplier(), 1.5f) << "the ticket must be exchanged for the one of payers";
}

TEST_F(GoldenTicket, IsUsedByAPaidPurchaseReportedAsFailed) {
    Scratch();
    Touch("useButton");
    Play(1);
    const int coins = game->currencies.GetHardCurrency();
    const auto packs = game->shop.bank.GetBankItems();
    const auto pack = std::ranges::find(packs, "coins_1", &BankItem::ShopItemId);
    auto& store = game->shop.store;
    const auto buy = [&](PurchaseItemResultCode answer) {
        store.Answer = answer;
        game->shop.purchases.PurchaseAction(game->shop.bank.CreateShopItem(*pack), [](auto, auto) {});
    };
    // A reference into the saved state, so both checks below see the ids as they are after each
    // purchase attempt.
    const auto& ordered = Save<GoldenTicketStateStorage>().PrePurchaseIds;
    buy(PurchaseItemResultCode::Canceled);
    EXPECT_TRUE(ordered.empty()) << "a cancelled purchase must not be remembered";
    buy(PurchaseItemResultCode::Failed);
    EXPECT_FALSE(ordered.empty());
    EXPECT_EQ(Multiplier(), 2) << "a failed purchase must not use up the ticket";

    // The store has taken the money, though it reported a failure
    store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    // Goes straight to the store, past the game's own purchase code, so the doubled coins can only
    // be owed to the order remembered from the failed attempt.
    store.Purchase(*store.GetStoreItem("coins_1"), "", Engine::Completion<StoreAnswer>([](const StoreAnswer&) {}, {}));
    store.PayDeferred();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 2 * pack->RewardInfos[0].Amount);
    EXPECT_TRUE(Save<GoldenTicketStateStorage>().IsPurchaseMade);
    Play(0.2);
    EXPECT_EQ(Multiplier(), 1);
}

TEST_F(GoldenTicket, EndsWithItsEvent) {
    Scratch();
    Touch("useButton");
    Play(1);
    EXPECT_EQ(Multiplier(), 2);
    // 1.6 days are 38.4 hours, enough to pass the end of the event while the ticket is in use but
    // no purchase has been made.
    PassDays(1.6);
    Play(0.2);
    EXPECT_EQ(Multiplier(), 1) << "the ticket must end with its event";
}

/// The game sends no notifications at night, so an unsuitable end has no reminder in many time zones.
TEST_F(GoldenTicket, PlayersOfManyTimeZonesAreRemindedOfItsEnd) {
    Scratch();
    Touch("useButton");
    Play(1);
    for (const int zone : {-4, 0, 3, 9}) {
        // The zone lasts for one pass of the loop. The reminders are checked while the app is
        // paused, and resuming lets the next zone start with a fresh pause.
        const DeviceZone deviceZone(zone);
        app.Pause();
        EXPECT_THAT(Modules::General::SystemNotifications::Instance().Scheduled,
                    testing::Contains(
                        testing::Field(&Modules::General::NotificationData::notificationId, "golden_ticket.push.fast")))
            << "UTC" << std::showpos << zone;
        app.Resume();
    }
}

TEST_F(GoldenTicket, Pictures) {
    TakePictures({{"scratch", [this] { Scratch(); }}});
}

} // namespace
