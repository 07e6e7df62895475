/*
 * Plays small levels with vaults, guards and gates and checks what their views show and report
 * after hits. A level is written with its top row first, while y counts from the bottom, so y = 1
 * is the last line but one. Tests hit a cell, let time pass with Play and then look at sprites,
 * labels or recorded moments. The waiting times matter, because views follow the rules with a
 * delay while keys fly and things break.
 */
#include "match3/view/elements/BankViews.h"

#include "engine/text/Text.h"
#include "match3/rules/generators/Bank.h"
#include "tests/match3/view/ElementsOnScreen.h"

#include <gmock/gmock.h>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

/// The levels contain a "vault HEALTH KEYS COINS", and guards: "vaultdefense HEALTH".
using BankViewsTest = ElementsOnScreen;

TEST_F(BankViewsTest, KeysFlyToTheVaultAndOpenIt) {
    Open("seeds 1\nv = vault 1 1 20\nd = vaultdefense 2\nboard\n......\n......\n......\nv..d..\n......\n");
    Play(0.2);
    // A Ref can be tested later for whether its view still exists, which a plain reference cannot.
    const Engine::Ref<BankView> vault(ViewAt<BankView>(0, 1));
    const auto& picture = *vault->Object().GetBelow<Engine::SpriteRenderer>();
    const auto& keys = *vault->Object().GetBelow<Engine::Text>();
    // This copy keeps the first look, while `picture` shows whatever sprite the vault has at the
    // moment.
    const auto closedSprite = picture.sprite;
    EXPECT_EQ(keys.GetText(), "0/1");

    auto& guard = *ViewAt<BankGuardView>(3, 1);
    EXPECT_FALSE(guard.Object().GetBelow<HealthBar>()) << "an undamaged guard has no health bar";
    // The guard has a health of 2: this hit damages it, and the next one destroys it and sends its
    // key off.
    Hit(3, 1);
    EXPECT_TRUE(guard.Object().GetBelow<HealthBar>());
    Hit(3, 1);
    Play(0.1);
    EXPECT_EQ(keys.GetText(), "0/1") << "the number has to wait for the flying key";
    double flown = 0.1;
    // Small steps find the moment of opening to within 0.02 seconds. The limit of 2 ends the loop
    // if the vault stays closed.
    for (; flown < 2 && picture.sprite == closedSprite; flown += 0.02) Play(0.02);
    EXPECT_LT(flown, 1.15) << "the vault has to open when the key arrives";
    EXPECT_EQ(keys.GetText(), "1/1");
    // The search no longer finds the label of an open vault, although `keys` could still be read
    // above.
    EXPECT_FALSE(vault->Object().GetBelow<Engine::Text>());
    ASSERT_NE(picture.sprite, closedSprite);

    const auto openSprite = picture.sprite;
    Hit(0, 1); // hits the vault as soon as it looks open
    Play(0.05);
    EXPECT_TRUE(view.Object().FindDescendant("BankWreck(Clone)")) << "the hit has to break the vault at once";
    Play(2);
    EXPECT_TRUE(vault) << "the vault has to stay while coins come out";
    Play(4);
    EXPECT_TRUE(vault && vault->Object().IsActive()) << "the empty vault has to stay until the level ends";
    EXPECT_NE(picture.sprite, openSprite);
}

TEST_F(BankViewsTest, ElementsStayInPlaceWhenHit) {
    Open("seeds 1\nv = vault 9 0 20\nd = vaultdefense 9\ng = vaultgate 3 9\nboard\n......\n......\n......\nv..d..\n"
         "g.....\n......\n");
    Play(0.2);
    for (const CellPosition cell : {CellPosition(0, 2), CellPosition(3, 2), CellPosition(0, 1)}) {
        const auto& picture = ViewAt(cell.X, cell.Y)->Object().GetBelow<Engine::SpriteRenderer>()->Object();
        const Base::Vector3 position = picture.Position();
        Hit(cell.X, cell.Y);
        // The picture may move while the hit is shown, but after two seconds it has to be back in
        // its place.
        Play(2);
        EXPECT_LT((picture.Position() - position).Length(), 0.01f) << cell.ToString();
    }
}

TEST_F(BankViewsTest, EachHitIsShownOnce) {
    FeedbackRecorder heard;
    // Set before the level opens. The list is emptied before each hit, so it then holds the
    // moments of that hit alone.
    feedback = &heard;
    Open("seeds 1\nv = vault 9 0 20\nd = vaultdefense 9\nboard\n......\n......\n......\nv..d..\n......\n");
    Play(0.2);
    for (const int x : {0, 3}) {
        heard.moments.clear();
        Hit(x, 1);
        EXPECT_THAT(heard.moments, testing::ElementsAre(testing::HasSubstr(" Damage"))) << "column " << x;
    }
    const auto countBursts = [&] {
        int bursts = 0;
        // Leaves out inactive objects, so a burst that is switched off does not count.
        view.Object().Walk(Engine::Inactive::LeaveOut, [&](auto& object) {
            bursts += object.Name() == "BigSplinters(Clone)";
            return false;
        });
        return bursts;
    };
    const auto intactSprite = ViewAt(3, 1)->Object().GetBelow<Engine::SpriteRenderer>()->sprite;
    // The guard began with 9 and lost 1 in the loop above. Seven more hits leave 1, so the next
    // one is the last.
    for (int i = 0; i < 7; ++i) Hit(3, 1);
    EXPECT_EQ(countBursts(), 0) << "only the last hit may show the burst";
    EXPECT_EQ(ViewAt(3, 1)->Object().GetBelow<Engine::SpriteRenderer>()->sprite, intactSprite);
    Hit(3, 1);
    EXPECT_EQ(countBursts(), 1);
}

TEST_F(BankViewsTest, GuardsDisappearWithTheirVault) {
    FeedbackRecorder heard;
    feedback = &heard;
    Open("seeds 1\nv = vault 1 1 20\nd = vaultdefense 1\ne = vaultdefense 5\nboard\n......\n...e..\n......\nv..d..\n"
         "......\n");
    Play(0.2);
    const Engine::Ref<BankGuardView> guard(ViewAt<BankGuardView>(3, 3));
    // Leaves this guard 4 of its 5 health, so that later only the end of the vault can remove it.
    Hit(3, 3); // damages the guard
    Hit(3, 1);
    Play(3); // its key opens the vault
    ASSERT_TRUE(guard && guard->Object().IsActive());
    // Forgets the earlier hits, which would otherwise be found by the check for damage below.
    heard.moments.clear();
    Hit(0, 1);
    Play(2);
    // The view may be destroyed or just switched off; both count as gone.
    EXPECT_FALSE(guard && guard->Object().IsActive());
    EXPECT_THAT(heard.moments, testing::Contains("BankDefense Destroy").Times(1));
    EXPECT_THAT(heard.moments, testing::Not(testing::Contains(testing::StartsWith("BankDefense Damage"))));
}

TEST_F(BankViewsTest, GuardsAreRaisedSlightly) {
    Open("seeds 1\nv = vault 1 1 20\nboard\n......\n......\n......\nv.....\n......\n");
    const auto heightOf = [&](int offset) {
        At(4, 0).Attach(*game->Factory().Build(BankDefenseCellObjectData(9, offset)));
        Play(0.1);
        const float height = ViewAt(4, 0)->Object().GetBelow<Engine::SpriteRenderer>()->Object().Position().y;
        // Frees the cell again, so that the next call measures its own guard and not this one.
        At(4, 0).FindTopObject()->Release();
        return height;
    };
    const float heightWithoutOffset = heightOf(0);
    // An offset of 2 has to lift the picture by 0.1.
    EXPECT_NEAR(heightOf(2), heightWithoutOffset + 0.1f, 0.001f);
}

} // namespace
