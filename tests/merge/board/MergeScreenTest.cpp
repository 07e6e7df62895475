/*
 * Plays the merge board through its window as a player would: simulated fingers touch screen
 * points, Play moves time on by seconds, and the tests then compare the board's logic, its views,
 * recorded sounds and the host's money. A test usually spawns items on known cells, acts, checks
 * what the logic changed at once, and plays on before it checks what animations change later. The
 * fixtures differ in when the board opens: MergeScreen opens it in its constructor, MergeNewcomer
 * first turns the finished tutorials off, and tests that must prepare quests or effects call
 * OpenStartBoard themselves. Tests that restart a game keep to one order: save the state,
 * ForceDeinitialize, StartGame, SetGame, Appear.
 */
#include "base/Text.h"
#include "engine/content/Downloaded.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/files/Files.h"
#include "engine/input/Hand.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasRaycastIgnore.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "match3/screen/guide/FadePresenter.h"
#include "match3/screen/guide/TutorialBubble.h"
#include "merge/window/ShopPopup.h"
#include "tests/merge/board/MergeOnScreen.h"

using namespace MergeGame;

namespace {

// Opens the standard board before the test body runs, so whatever the opening reads must be set
// earlier. Tests that need their own quests therefore use MergeOnScreen directly instead of this
// fixture.
struct MergeScreen : MergeOnScreen {
    // Empty means that there is no offer. Tests may fill it after the board has opened, because
    // MergeOfferState looks at it anew on each call.
    std::optional<OfferInfo> offer;

    MergeScreen() { OpenStartBoard(); }
    // Hands out a pointer into the fixture's own optional, so it stays valid only until the offer
    // is emptied or the fixture ends.
    const OfferInfo* MergeOfferState() const override { return offer ? &*offer : nullptr; }

    // Gives null for a cell without an item, which tests use to prove that something was sold,
    // merged or handed in. The cell itself must exist, as it is not checked.
    ObjectLogic* ItemAt(int x, int y) { return merge.Board().GetCell(x, y)->ChildObject; }
    // The result is in the board's units, where a cell is one unit wide and its centre has whole
    // coordinates, so an item resting on cell (2, 3) gives exactly (2, 3).
    Base::Vector2 PositionOf(const ObjectLogic& item) {
        return merge.View().ViewOf(item)->Object().LocalPosition().XY();
    }
    // The path starts below the window's object, and both the object and its component must exist,
    // because the results are dereferenced at once.
    template <class T>
    T& Part(const std::string& path) {
        return *window->Object().FindChild(path)->Get<T>();
    }
    // This overload hides the one of the base class that takes a screen position. Tests of this
    // fixture must therefore write MergeOnScreen::Press when they have a point instead of a path.
    void Press(const std::string& path) {
        const Base::Vector3 position = window->Object().FindChild(path)->Position();
        MergeOnScreen::Press(position.XY());
    }
};

TEST_F(MergeScreen, CanBePlayedWithAFinger) {
    // The start board has its letterbox, a generator, on cell (3, 4). Many of the tests below rely
    // on that place.
    ObjectLogic& letterbox = *ItemAt(3, 4);
    // The first tap on an item just selects it. The second one makes the generator give an item,
    // which is why the count is taken between the two.
    Tap({3, 4});
    EXPECT_EQ(merge.Control().SelectedObject(), &letterbox);
    const std::size_t before = merge.Board().ObjectsList().size();
    Tap({3, 4});
    ASSERT_EQ(merge.Board().ObjectsList().size(), before + 1);
    // New items are appended to the list, so the last one is what the letterbox has just given.
    ObjectLogic& item = *merge.Board().ObjectsList().back();
    EXPECT_TRUE(item.Busy);
    // The logic puts the new item on its target cell at once, while its view is still on the way.
    // A tap on that cell therefore meets a busy item and must leave the selection alone.
    Tap(item.Cell->Center());
    EXPECT_EQ(merge.Control().SelectedObject(), &letterbox); // items that still fly can't be selected
    Play(1);
    EXPECT_FALSE(item.Busy);
    EXPECT_EQ(PositionOf(item), item.Cell->Center());

    Drag(item.Cell->Center(), {2, 3});
    // The cell changes as soon as the finger is lifted; the view needs some more time to settle,
    // hence the wait before its position is compared.
    EXPECT_EQ(item.Cell, merge.Board().GetCell(2, 3));
    Play(0.5);
    EXPECT_EQ(PositionOf(item), Base::Vector2(2, 3));
    const auto& letterboxBody = *merge.View().ViewOf(letterbox)->Object().FindChild("Body");
    // Items that can't merge change places: the item goes to (3, 4) and the letterbox to (2, 3).
    // The body is checked before any further waiting, since an enlargement would be seen during
    // the movement.
    Drag({2, 3}, {3, 4});
    EXPECT_EQ(letterbox.Cell, merge.Board().GetCell(2, 3));
    EXPECT_LT(letterboxBody.LocalScale().x, 1.1f) << "an item that makes room must not look as if it was held";
    Play(0.5);
    Drag({3, 4}, {2, 3});
    Play(0.5);
    // Remembered before the merge, after which the result is looked up by its cell and not through
    // the old reference.
    const int stage = item.Stage();
    // A twin of the same type and stage turns the next drag into a merge instead of an exchange.
    // Two items of stage 0, for example, become one of stage 1, with the sound merge_grade_1.
    merge.Board().SpawnAt({stage, item.Type, {}}, *merge.Board().GetCell(4, 3));
    Drag({2, 3}, {4, 3});
    EXPECT_EQ(ItemAt(2, 3), nullptr);
    EXPECT_EQ(ItemAt(4, 3)->Stage(), stage + 1);
    EXPECT_NE(sounds.find("merge_grade_" + std::to_string(stage + 1)), std::string::npos);
    Play(1);
    // Each item must have its view, and views of removed items must be gone.
    EXPECT_EQ(merge.View().Object().GetAllBelow<ObjectView>().size(), merge.Board().ObjectsList().size());
}

TEST_F(MergeScreen, PanelActsOnTheItemInTheHand) {
    merge.Board().SpawnAt({0, ObjectType::DefaultObject8Plants, {}}, *merge.Board().GetCell(2, 3));
    merge.Board().SpawnAt({3, ObjectType::DefaultObject3Sweets, {}}, *merge.Board().GetCell(4, 3));
    Play(1);
    // Selects the sweets first, so that two items compete for the panel: the selected one on (4,
    // 3) and the one that finger 1 is about to lift from (2, 3).
    Tap({4, 3});
    app.input.BeginTouch(1, OnScreen({2, 3}));
    Play(0.02);
    app.input.MoveTouch(1, OnScreen({3, 3}));
    Play(0.1);
    // Read while the first finger holds its item, because the panel has to be laid out for that
    // item when the second finger presses.
    const Base::Vector2 bin = window->Object().FindChild("Item/Buttons/Bin/Delete")->Position().XY();
    app.input.BeginTouch(2, bin);
    Play(0.02);
    app.input.EndTouch(2, bin);
    Play(0.02);
    EXPECT_TRUE(ItemAt(4, 3)) << "the panel shows the item in the hand, so the selected one must not be sold";
    EXPECT_FALSE(ItemAt(2, 3));
    // The first finger is lifted although its item has been sold in the meantime. Restoring must
    // still bring the plant back to (2, 3), the cell it was lifted from, and not to the place of
    // the finger.
    app.input.EndTouch(1, OnScreen({3, 3}));
    Play(1);
    Press("Item/Buttons/Bin/Restore");
    ASSERT_TRUE(ItemAt(2, 3));
    EXPECT_EQ(ItemAt(2, 3)->Type, ObjectType::DefaultObject8Plants);
}

TEST_F(MergeScreen, PiggiesEatAndGive) {
    const auto put = [this](ObjectType type, int stage) {
        merge.Board().SpawnAt({stage, type, {}}, *merge.Board().GetCell(4, 3));
    };
    merge.Board().SpawnAt({0, ObjectType::DefaultObject15PigPink, {}}, *merge.Board().GetCell(2, 3));
    // This reference is used until the end of the test, so growing must change the stage of the
    // same object rather than replace it.
    ObjectLogic& piggy = *ItemAt(2, 3);
    // Feeds the piggy what its own status asks for: each entry names a type and a stage, and the
    // food is spawned and dragged as often as its count says. The test thus needs no knowledge of
    // the configured menu.
    for (const auto& [type, stage, merged, count] : piggy.Get<MultiMergeAddon>()->MergeTargetsStatus())
        for (int i = 0; i < count; ++i) {
            put(type, stage);
            Drag({4, 3}, {2, 3});
            EXPECT_EQ(ItemAt(4, 3), nullptr);
            // The meal that completes the menu raises the stage immediately and starts another
            // animation, so the check for chewing below applies to the earlier meals.
            if (piggy.Stage() > 0) break;
            Play(0.3);
            EXPECT_NE(merge.View().ViewOf(piggy)->Object().FindChild("Body")->LocalScale(), Base::Vector3::One)
                << "the piggy must still be eating";
        }
    EXPECT_EQ(piggy.Stage(), 1);
    // Logic runs ahead of the view here: the stage is already 1, but the piggy stays busy until
    // the change has been shown.
    EXPECT_TRUE(piggy.Busy) << "the old piggy must still be visible";
    Play(1.5);
    EXPECT_FALSE(piggy.Busy);
    EXPECT_TRUE(merge.View().ViewOf(piggy)->Object().IsActive());
    EXPECT_EQ(merge.View().Object().GetAllBelow<ObjectView>().size(), merge.Board().ObjectsList().size());
}

TEST_F(MergeScreen, ItemsNeverStickToTheFinger) {
    merge.Board().SpawnAt({0, ObjectType::DefaultObject8Plants, {}}, *merge.Board().GetCell(2, 3));
    merge.Board().SpawnAt({0, ObjectType::DefaultObject8Plants, {}}, *merge.Board().GetCell(4, 3));
    ObjectLogic& item = *ItemAt(2, 3);
    // Raises the hint directly instead of waiting for the idle time to pass. Its animation moves
    // the same view that the finger is going to drag.
    merge.Hints().HintShown.Raise(item, *ItemAt(4, 3));
    Play(0.1);
    app.input.BeginTouch(1, OnScreen({2, 3}));
    Play(0.02);
    // The finger moves by about a tenth of a cell every 0.02 s. Through rounding of floats the
    // last place may be near 2.9 or near 3, and the tolerance of 0.15 below covers both.
    for (float x = 2; x < 3; x += 0.1f) {
        app.input.MoveTouch(1, OnScreen({x, 3}));
        Play(0.02);
    }
    Play(0.2);
    EXPECT_NEAR(PositionOf(item).x, 3, 0.15f) << "the hint must not hold the dragged item";
    // Reads the layer anew on each call, because dragging moves the item to a layer that a camera
    // above the canvases draws, and dropping it moves it back.
    const auto isOverWindow = [&] {
        const int layer = merge.View().ViewOf(item)->Object().Layer();
        return std::ranges::any_of(app.drawing.Cameras(),
                                   [&](auto* camera) { return camera->isOverCanvases && camera->Sees(layer); });
    };
    EXPECT_TRUE(isOverWindow()) << "orders must not cover the dragged item";
    // A second finger must be ignored until the first one is lifted.
    app.input.BeginTouch(2, OnScreen({4, 3}));
    Play(0.02);
    app.input.MoveTouch(2, OnScreen({4, 4}));
    Play(0.02);
    // Finger 2 has touched and moved over the other plant, yet the item held by finger 1 must stay
    // the moving one. Both touches are ended afterwards so that none is left for the drag below.
    EXPECT_EQ(merge.Control().MovingObject(), &item);
    app.input.EndTouch(2, OnScreen({4, 4}));
    Play(0.02);
    app.input.EndTouch(1, OnScreen({3, 3}));
    Play(1);
    EXPECT_EQ(merge.Control().MovingObject(), nullptr);
    EXPECT_FALSE(isOverWindow());
    // Asks for the next moved item to be replaced. The plant of stage 0 is then dragged to (2, 3),
    // where a plant of stage 2 must lie; it is fetched by cell because the earlier reference may
    // no longer fit.
    merge.Control().ReplaceNext({ObjectType::DefaultObject8Plants, 2}); // as developers do
    Drag({3, 3}, {2, 3});
    Play(1);
    ASSERT_TRUE(ItemAt(2, 3));
    EXPECT_EQ(ItemAt(2, 3)->Stage(), 2);
    // Views must rest exactly on their cells after hints, drags and the replacement; a leftover
    // animation would show as a small offset.
    for (auto& boardItem : merge.Board().ObjectsList()) EXPECT_EQ(PositionOf(*boardItem), boardItem->Cell->Center());
}

TEST_F(MergeScreen, HintsPauseWhileAnItemIsTouched) {
    merge.Board().SpawnAt({0, ObjectType::DefaultObject8Plants, {}}, *merge.Board().GetCell(2, 3));
    merge.Board().SpawnAt({0, ObjectType::DefaultObject8Plants, {}}, *merge.Board().GetCell(4, 3));
    int hints = 0;
    // Declared after the counter it captures, so it is destroyed before the counter is.
    const auto listening = merge.Hints().HintShown.Subscribe([&](auto&, auto&) { ++hints; });
    const auto& body = *merge.View().ViewOf(*ItemAt(2, 3))->Object().FindChild("Body");
    // This hint counts as the first one. The partner lies to the right, so the body must lean
    // towards positive x, while the item's own object stays on its cell.
    merge.Hints().HintShown.Raise(*ItemAt(2, 3), *ItemAt(4, 3));
    Play(0.1);
    EXPECT_GT(body.LocalPosition().x, 0.05f);
    app.input.BeginTouch(1, OnScreen({2, 3}));
    Play(0.04);
    EXPECT_NEAR(body.LocalPosition().x, 0, 0.001f) << "a touched item must not lean towards the other one";
    // Twelve seconds are far longer than the usual pause, so a hint that ignored the finger would
    // have raised the count to 2.
    Play(12);
    EXPECT_EQ(hints, 1);
    app.input.EndTouch(1, OnScreen({2, 3}));
    // Four seconds after the release there is still no hint, and after six there is one. The pause
    // is therefore between those values and is measured from the end of the touch, not from the
    // last hint.
    Play(4);
    EXPECT_EQ(hints, 1) << "the pause before the next hint must begin again";
    Play(2);
    EXPECT_EQ(hints, 2);
}

TEST_F(MergeScreen, IdleMovementsBeginSoftly) {
    ObjectView& view = *merge.View().ViewOf(*ItemAt(3, 4));
    const Engine::SceneObject& body = *view.Object().FindChild("Body");
    for (int second = 0; second < 4; ++second) { // at different moments of the swing
        view.Play(Moment::Click);
        // One round lasts 0.36 + 5 * 0.02 + 0.54 = 1 s. The five sampled frames cover the time
        // from 0.36 s to 0.46 s, in which the click ends and the swing takes over.
        Play(0.36); // almost until its end
        for (int frame = 0; frame < 5; ++frame) {
            const float before = body.LocalScale().y;
            Play(0.02);
            EXPECT_NEAR(body.LocalScale().y, before, 0.01f);
        }
        Play(0.54);
    }
}

TEST_F(MergeScreen, AutomaticEventsAreAnimated) {
    const auto animations = app.content.Load<AnimationSetConfig>("merge/Animations");
    // Movements are indexed by Moment, and Vanish has to be its last value. A moment added after
    // it, or one without a movement, breaks this equality.
    EXPECT_EQ(animations->Movements.size(), std::size_t(Moment::Vanish) + 1);
    // A box moves when its level has come, to ask for a tap.
    const auto isTurned = [this] {
        // A rotation about z of any blocker's body counts. Before the level is reached, none may
        // be turned.
        for (const BlockerView* view : merge.View().Object().GetAllBelow<BlockerView>())
            if (view->Object().FindChild("Body")->LocalEuler().z != 0) return true;
        return false;
    };
    EXPECT_FALSE(isTurned());
    host.level = 2;
    // Changing the host's level does not move anything by itself; the board is told here to look
    // for boxes that can now be opened.
    merge.Board().HighlightUnlockableBoxes();
    int turns = 0;
    // Samples two seconds in 40 steps, adding 1 for each step in which a box is turned. The swing
    // passes through zero, so not each sample can count, but more than half must; a single short
    // shake would fail.
    for (int i = 0; i < 40; ++i) {
        Play(0.05);
        turns += isTurned();
    }
    EXPECT_GT(turns, 20) << "the box must go on moving";
    Tap({0, 8});
    Play(0.1);
    EXPECT_NE(sounds.find("merge_box_destroy"), std::string::npos) << "the last layer must sound like the box";
    // The logic and the sound come first, and the blocker is gone from its cell once its animation
    // has had time to end.
    Play(0.5);
    EXPECT_EQ(merge.Board().GetCell(0, 8)->ChildBlocker, nullptr);
    EXPECT_FALSE(isTurned());
}

TEST_F(MergeScreen, ItemsAreHandedInForAnOrder) {
    EXPECT_EQ(merge.Quests().ActiveQuests().front().ChainID(), "Welcome");
    // A copy, because the order leaves the list of active quests when it is handed in, while its
    // reward is still needed at the end of the test.
    const QuestsManager::Quest quest = merge.Quests().ActiveQuests().front();
    const QuestTarget target = quest.Stage.StageList.front();
    // One item of the first target is enough to complete this order, so the button can be pressed
    // after the short wait.
    merge.Board().SpawnAt({target.Stage, target.Type, {}}, *merge.Board().GetCell(4, 4));
    Play(0.5);
    const int energy = merge.Board().Energy.Amount();
    // Cleared just before the press, so that whatever is recorded afterwards comes from the
    // button.
    uiSounds.clear();
    MergeOnScreen::Press(window->Object().GetBelow<QuestItem>()->Object().FindChild("Complete")->Position().XY());
    // The item is taken at once, but the energy is added when it arrives at its counter. The two
    // checks of the amount, before and after the three seconds, keep these steps apart.
    EXPECT_EQ(ItemAt(4, 4), nullptr);
    EXPECT_EQ(uiSounds, "") << "the button must not click, as the board plays a sound for it";
    EXPECT_EQ(merge.Board().Energy.Amount(), energy); // still on its way
    Play(3);
    EXPECT_EQ(merge.Board().Energy.Amount(), energy + quest.Stage.Rewards.EnergyRewardAmount);
    // The card of the finished order must be gone and new orders must have theirs, so the numbers
    // of cards and active quests are equal again.
    EXPECT_EQ(window->Object().GetAllBelow<QuestItem>().size(), merge.Quests().ActiveQuests().size());
}

// Needs two orders that are ready together, so the quests are put into the save data before the
// board opens.
TEST_F(MergeOnScreen, OrdersArePaidOneAfterAnother) {
    QuestsData quests;
    for (const char* chain : {"Gardener", "Baker"}) quests.Save.QuestSaveInfos.push_back({chain, true});
    OpenStartBoard(quests);
    // The loop runs over a copy of the orders, as spawning an item can change which of them are
    // ready. The column x goes on counting across the orders: if the first one takes column 2, the
    // next begins at 3.
    for (int x = 2; const QuestsManager::Quest& quest : std::vector(merge.Quests().ActiveQuests()))
        for (const QuestTarget& wanted : quest.Stage.StageList)
            for (int i = 0; i < wanted.Count; ++i)
                merge.Board().SpawnAt({wanted.Stage, wanted.Type, {}}, *merge.Board().GetCell(x++, 4));
    Play(1);
    const auto items = window->Object().GetAllBelow<QuestItem>();
    // Keeps the button of the second card for the whole test, so that card must survive while the
    // first order is paid and removed.
    const auto& second = *items.at(1)->Button().Get<Engine::Button>();
    const auto looksReady = [&] { return second.GetState() == Engine::Control::State::Normal; };
    EXPECT_TRUE(looksReady());
    Press(items.front()->Button().Position().XY());
    Play(0.3);
    EXPECT_FALSE(looksReady()) << "the second order must wait until the first is paid, and look so";
    // This press falls into the waiting time and must have no effect: the count below is 1, from
    // the first order alone. The same press is repeated 1.2 s later and then counts.
    Press(second.Object().Position().XY());
    EXPECT_EQ(merge.Quests().PassedQuestsCount(), 1);
    Play(1.2);
    EXPECT_TRUE(looksReady());
    Press(second.Object().Position().XY());
    EXPECT_EQ(merge.Quests().PassedQuestsCount(), 2);
}

TEST_F(MergeScreen, DoubleTapHandsInAnItemDespiteSmallMovements) {
    const QuestTarget target = merge.Quests().ActiveQuests().front().Stage.StageList.front();
    merge.Board().SpawnAt({target.Stage, target.Type, {}}, *merge.Board().GetCell(4, 4));
    // Taps twice with a finger that slips between touching and lifting. The distance is given in
    // inches and multiplied by the screen's density: at 400 dots per inch, 0.07 is 28 pixels and
    // 0.12 is 48.
    const auto tapTwice = [this](float slipInInches) {
        // Separates the two tries, so that a tap of the first one can't pair up with a tap of the
        // second.
        Play(0.5);
        const Base::Vector2 from = OnScreen({4, 4}), to(from.x + slipInInches * app.screen.DotsPerInch(), from.y);
        for (int tap = 0; tap < 2; ++tap) {
            app.input.BeginTouch(1, from);
            Play(0.02);
            app.input.EndTouch(1, to);
            Play(0.02);
        }
        return ItemAt(4, 4) == nullptr;
    };
    // The failing distance must be tried first, because the successful one hands in the item and
    // leaves nothing to tap. Together they place the limit between 0.07 and 0.12 inches.
    EXPECT_FALSE(tapTwice(0.12f)) << "a longer movement must not count as a tap";
    EXPECT_TRUE(tapTwice(0.07f));
}

TEST_F(MergeOnScreen, ScrollsToTheFirstReadyOrder) {
    QuestsData quests;
    for (const char* chain : {"Gardener", "Neighbour", "Teacher", "Baker", "Musician"})
        quests.Save.QuestSaveInfos.push_back({chain, true});
    quests.Save.QuestSaveInfos[2].CurrentStage = 8; // needs three items
    OpenStartBoard(quests);
    auto& strip = *window->Object().GetBelow<QuestPanel>()->Object().Get<Engine::ScrollView>();
    // Makes one order ready and reports where the strip stands a second later: 0 is the left end
    // and 1 the right end. The wanted target is copied before the spawn, which updates the orders.
    const auto scrollPositionAfter = [&](std::size_t quest, int x) { // adds the item that the quest needs
        const QuestTarget wanted = merge.Quests().ActiveQuests().at(quest).Stage.StageList.front();
        merge.Board().SpawnAt({wanted.Stage, wanted.Type, {}}, *merge.Board().GetCell(x, 4));
        Play(1);
        EXPECT_TRUE(merge.Quests().ActiveQuests()[quest].IsReady);
        return strip.Position(Engine::Axis::Horizontal);
    };
    EXPECT_EQ(strip.Position(Engine::Axis::Horizontal), 0);
    const auto items = strip.Object().GetAllBelow<QuestItem>();
    // Corner 2 is on the right side and corner 0 on the left. The fourth card may end at most half
    // a unit beyond the viewport, which allows for rounding.
    EXPECT_LE(items.at(3)->Object().Rectangle()->WorldCorners()[2].x, strip.Viewport().WorldCorners()[2].x + 0.5f)
        << "four orders must be visible at once";
    // Computes which part of a card's width lies inside the viewport. A card from 900 to 1100 in a
    // view that ends at 1000 gives 100 / 200 = 0.5 and counts as cut. A fully visible card gives 1
    // and one outside gives a negative value, so neither does.
    const auto isCut = [&](std::size_t item) { // shows that the strip can be scrolled
        const auto card = items.at(item)->Object().Rectangle()->WorldCorners(), view = strip.Viewport().WorldCorners();
        const float visibleWidth = std::min(card[2].x, view[2].x) - std::max(card[0].x, view[0].x),
                    visiblePart = visibleWidth / (card[2].x - card[0].x);
        return visiblePart > 0.2f && visiblePart < 0.8f;
    };
    EXPECT_TRUE(isCut(4)) << "a part of the fifth order must be visible";
    // Compares right edges on each card, including the one whose order needs three items, where
    // the row is widest.
    for (const QuestItem* item : items)
        for (const TargetItem* target : item->Object().GetAllBelow<TargetItem>())
            EXPECT_LT(target->Object().Rectangle()->WorldCorners()[2].x,
                      item->Object().Rectangle()->WorldCorners()[2].x)
                << "an order must show its items on its card";
    EXPECT_EQ(scrollPositionAfter(4, 4), 1) << "the strip must scroll to an order outside of it";
    EXPECT_TRUE(isCut(0)) << "a part of the first order must stay visible";
    // Puts the strip back by hand. The fifth order is still ready, so the next one to become ready
    // is not the first, and the strip has to stay where the player left it.
    strip.SetPosition(Engine::Axis::Horizontal, 0);
    EXPECT_EQ(scrollPositionAfter(1, 2), 0) << "with several ready orders, the strip must not scroll";
}

TEST_F(MergeScreen, NewPlayersAreShownWhatToTap) {
    const Engine::SceneObject& hand = *window->Object().FindChild("Hand");
    ASSERT_TRUE(hand.IsActive()) << "a new player must be shown what to tap";
    // Compares screen positions: the hand's tip must be less than one pixel from the centre of the
    // letterbox's cell.
    EXPECT_LT((hand.Position().XY() - OnScreen({3, 4})).Length(), 1);
    Tap({3, 4});
    // The hand is still hidden after 2.8 s and visible after 3.2 s, so it comes back about three
    // seconds after the last tap.
    Play(2.8);
    EXPECT_FALSE(hand.IsActive());
    Play(0.4);
    EXPECT_TRUE(hand.IsActive());

    const QuestTarget target = merge.Quests().ActiveQuests().front().Stage.StageList.front();
    merge.Board().SpawnAt({target.Stage, target.Type, {}}, *merge.Board().GetCell(4, 4));
    Play(0.1);
    const Engine::SceneObject& arrow = *window->Object().FindChild("Arrow");
    ASSERT_TRUE(arrow.IsActive()) << "an arrow must point at the ready order";
    // The hand and the arrow may be visible together: a ready order brings the arrow but does not
    // count as an action of the player.
    EXPECT_TRUE(hand.IsActive()) << "the hand must stay until the player taps something";
    MergeOnScreen::Press(window->Object().GetBelow<QuestItem>()->Object().FindChild("Complete")->Position().XY());
    EXPECT_EQ(merge.Quests().PassedQuestsCount(), 1);
    Play(0.1);
    EXPECT_FALSE(arrow.IsActive());
}

TEST_F(MergeScreen, NoticesExplainWhyNothingHappens) {
    const auto isShown = [this](const char* notice) { return window->Object().FindChild(notice)->IsActive(); };
    int timesWithoutSpace = 0;
    // The handler has to outlive this statement, as the count is expected to rise much later;
    // Release gives up the handle that would otherwise end it.
    merge.Board()
        .Happened.Subscribe([&](EventType event, auto*) { timesWithoutSpace += event == EventType::OutOfFreeSpace; })
        .Release();
    // Read before the tap, so that the expected text uses the level configured for this very box.
    const int level = merge.Board().GetCell(0, 8)->ChildBlocker->UnlockLevelIndex;
    Tap({0, 8});
    EXPECT_EQ(Part<Engine::Text>("Notices/tooltip/Text").GetText(),
              Base::Format(Engine::Translate("merge_open_by_level"), level));
    // Refusals are raised directly, which spares the test from filling the board. The first one
    // may sound; the record is then cleared so that a sound of the second would be noticed.
    merge.Board().Refused.Raise(Refusal::NoSpace, nullptr);
    sounds.clear();
    merge.Board().Refused.Raise(Refusal::Covered, nullptr);
    EXPECT_EQ(sounds, "") << "a second notice must make no sound while the first one is shown";
    EXPECT_TRUE(isShown("Notices/tooltip") && isShown("Notices/notEnoughSpaceLabel"));
    // The notices are still there after 2.2 s and gone after 3.1 s. The event for the full board
    // is sent when they disappear, and exactly once.
    Play(2.2);
    EXPECT_TRUE(isShown("Notices/tooltip") && isShown("Notices/notEnoughSpaceLabel")) << "players need time to read";
    EXPECT_EQ(timesWithoutSpace, 0) << "the event must wait until the notice has been read";
    Play(0.9); // the next tap may need another notice
    EXPECT_FALSE(isShown("Notices/tooltip") || isShown("Notices/notEnoughSpaceLabel"));
    EXPECT_EQ(timesWithoutSpace, 1);
    // With the old notice gone, the same refusal now sets the tooltip's text. A covered item gets
    // another explanation than the locked box above.
    merge.Board().Refused.Raise(Refusal::Covered, nullptr);
    EXPECT_EQ(Part<Engine::Text>("Notices/tooltip/Text").GetText(), Engine::Translate("merge_open_by_merging"));
    // Missing energy is answered with a popup instead of a notice.
    merge.Board().Refused.Raise(Refusal::OutOfEnergy, nullptr);
    Play(0.1);
    EXPECT_TRUE(ui.FindActiveFrame("MergeEnergyPopup"));
}

TEST_F(MergeScreen, QuickTapsOnAnEmptyGeneratorBuyNoEnergy) {
    // With no energy left, a tap on the selected generator opens the energy popup, and its price
    // may appear just where the player is tapping.
    host.money[CurrencyType::Energy] = 0;
    merge.Board().Refused.Raise(Refusal::OutOfEnergy, nullptr);
    Play(1);
    // Asks the dispatcher what a touch on the cell's screen position would hit, so anything that
    // covers the button is taken into account. No hit at all gives false.
    const auto hitsPrice = [this](Base::Vector2 cell) {
        const auto* hit = app.scenes.Find<Engine::EventDispatcher>()->HitAt(OnScreen(cell)).object.Get();
        return hit && hit->Name() == "buyButton";
    };
    std::optional<Base::Vector2> cellBelowPrice;
    // Which cell lies below the price depends on the layout, so it is searched for. The
    // letterbox's own cell comes first, as nothing needs to be moved then, and later cells are
    // skipped once one is found.
    for (const Base::Vector2 cell : {Base::Vector2(3, 4), {2, 4}, {4, 4}, {3, 3}, {2, 3}, {4, 3}})
        if (!cellBelowPrice && hitsPrice(cell)) cellBelowPrice = cell;
    ASSERT_TRUE(cellBelowPrice);
    ui.HideActiveFrame("MergeEnergyPopup");
    Play(1);
    if (*cellBelowPrice != Base::Vector2(3, 4)) Drag({3, 4}, *cellBelowPrice); // moves the letterbox there
    Play(1);
    Tap(*cellBelowPrice);
    // A player who taps without haste leaves 0.45 s between two taps, and that must still be too
    // soon for the price to accept one.
    Play(0.45);
    Tap(*cellBelowPrice);
    Play(0.5);
    EXPECT_EQ(host.money[CurrencyType::Coins], 1000) << "a calm second tap must not pay, either";
    ui.HideActiveFrame("MergeEnergyPopup");
    Play(1);
    // Six taps in a row, the last five 0.15 s apart. The popup must neither be paid nor closed by
    // them.
    Tap(*cellBelowPrice);
    for (int tap = 0; tap < 5; ++tap) {
        Tap(*cellBelowPrice);
        Play(0.15);
    }
    EXPECT_TRUE(ui.FindActiveFrame("MergeEnergyPopup"));
    EXPECT_EQ(host.money[CurrencyType::Coins], 1000) << "the price has appeared below the tapping finger";
    // After half a second without a touch the next tap does buy. This shows that the price was
    // blocked because of the quick taps and not for good.
    Play(0.5);
    Tap(*cellBelowPrice);
    Play(0.5);
    EXPECT_LT(host.money[CurrencyType::Coins], 1000);
}

TEST_F(MergeScreen, SellsActionsForCoins) {
    int shopRequests = 0;
    window->OnBankRequest.Subscribe([&] { ++shopRequests; }).Release();
    EXPECT_FALSE(window->Object().FindChild("Item")->IsActive()) << "without a selected item there must be no panel";
    // Cell (1, 4) holds an item in a web. Selecting it brings up the panel, but without a price.
    Tap({1, 4});
    Play(0.4);
    EXPECT_TRUE(window->Object().FindChild("Item")->IsActive());
    EXPECT_FALSE(window->Object().FindChild("Item/Buttons/Buy")->IsActive()) << "this web must not be on sale";
    merge.Board().SpawnAt({0, ObjectType::DefaultObject6Caskets, {}}, *merge.Board().GetCell(2, 3));
    Tap({2, 3});
    Play(0.4);
    const auto& chest = *ItemAt(2, 3)->Get<TimedGeneratorAddon>();
    // The price is taken from the chest's own calculation and then compared with the label, so the
    // test does not depend on configured numbers.
    const int price = chest.GetCurrentRechargeCost();
    EXPECT_EQ(Part<Engine::Text>("Item/Buttons/Buy/Cost/Price").GetText(), std::to_string(price));
    // One coin less than the price must lead to the shop and leave the chest closed. The exact
    // amount is enough and leaves 0 coins.
    host.money[CurrencyType::Coins] = price - 1;
    Press("Item/Buttons/Buy");
    EXPECT_EQ(shopRequests, 1);
    Play(0.4);
    host.money[CurrencyType::Coins] = price;
    Press("Item/Buttons/Buy");
    EXPECT_FALSE(chest.CooldownActive());
    EXPECT_EQ(host.money[CurrencyType::Coins], 0);
    Play(0.4);

    merge.Board().SpawnAt({0, ObjectType::DefaultObject8Plants, {}}, *merge.Board().GetCell(4, 3));
    Tap({4, 3});
    Play(0.4);
    uiSounds.clear();
    Press("Item/Buttons/Bin/Delete");
    EXPECT_EQ(ItemAt(4, 3), nullptr);
    // Restore takes the place of the delete button. After 0.4 s a press on it must be ignored as a
    // possible second tap; 0.7 s later, 1.1 s after the sale, it must work.
    Play(0.4);
    Press("Item/Buttons/Bin/Restore");
    EXPECT_EQ(ItemAt(4, 3), nullptr) << "a calm second tap must not take the item back";
    Play(0.7);
    Press("Item/Buttons/Bin/Restore");
    EXPECT_NE(ItemAt(4, 3), nullptr);
    EXPECT_EQ(uiSounds, "") << "the buttons must not click, as the board plays sounds for them";
    // Selling the plant and taking it back must leave the coins as they were, which is 0 since the
    // chest was paid.
    EXPECT_EQ(host.money[CurrencyType::Coins], 0);
}

/// Players who press the price twice must not sell what they have bought.
TEST_F(MergeScreen, BinAppearsBesideThePriceOfABubble) {
    ObjectData data{3, ObjectType::DefaultObject2Talismans, {}};
    // Puts the item into a bubble that lasts for 60 s of the host's clock. The addon's data has to
    // be in place before the item is spawned.
    data.ListOf<BubbleAddonData>().push_back({true, host.now + Base::TimeSpan::FromSeconds(60)});
    merge.Board().SpawnAt(data, *merge.Board().GetCell(2, 3));
    Tap({2, 3});
    Play(0.4);
    const auto& price = Part<Engine::RectTransform>("Item/Buttons/Buy");
    const Base::Rect rect = price.OwnRect();
    // A point two units inside the right edge of the price, converted to the screen. It is the
    // part of the button nearest to the bin, and it is computed before the first press changes the
    // layout.
    const auto rightEnd = price.Object().LocalToWorld({rect.Max().x - 2, rect.Center().y, 0}).XY();
    MergeOnScreen::Press(rightEnd);
    Play(0.5);
    EXPECT_FALSE(ItemAt(2, 3)->IsBubbled());
    // The bin must already be usable when the second press comes; otherwise that press would prove
    // nothing about where the bin stands.
    EXPECT_TRUE(Part<Engine::Button>("Item/Buttons/Bin/Delete").IsLive());
    MergeOnScreen::Press(rightEnd);
    Play(0.5);
    EXPECT_TRUE(ItemAt(2, 3));
}

TEST_F(MergeScreen, CountersHaveAPlusWhileTheyCanBePressed) {
    int shopRequests = 0;
    const auto listening = window->OnBankRequest.Subscribe([&] { ++shopRequests; });
    // The plus has to be really live, so a parent that is switched off also counts as no plus.
    const auto hasPlus = [this](const std::string& counter) { return Part<Engine::Image>(counter + "/Plus").IsLive(); };
    EXPECT_TRUE(hasPlus("Coins") && hasPlus("Energy"));
    Press("Coins");
    EXPECT_EQ(shopRequests, 1);
    Press("Energy");
    Play(1);
    ASSERT_TRUE(ui.FindActiveFrame("MergeEnergyPopup"));
    EXPECT_FALSE(hasPlus("Coins") || hasPlus("Energy")) << "above the energy window both only show amounts";
    // Neither press may get through while the energy popup is open: no further request for the
    // shop, and the popup stays.
    Press("Coins");
    Press("Energy");
    Play(1);
    EXPECT_EQ(shopRequests, 1);
    EXPECT_TRUE(ui.FindActiveFrame("MergeEnergyPopup"));
    ui.HideActiveFrame("MergeEnergyPopup");
    window->ShowShop();
    Play(1);
    // Above the shop, coins can still be pressed, but energy can't. The counter of requests goes
    // on from 1 to 2 here, stays at 2 below the other popup, and reaches 3 when that is closed.
    EXPECT_TRUE(hasPlus("Coins") && !hasPlus("Energy"));
    Press("Coins");
    EXPECT_EQ(shopRequests, 2);
    ui.Popups->Show("PurchaseActivityScreen");
    Play(1);
    Press("Coins");
    EXPECT_EQ(shopRequests, 2) << "a popup above the shop must also cover the counters";
    ui.HideActiveFrame("PurchaseActivityScreen");
    Play(1);
    Press("Coins");
    EXPECT_EQ(shopRequests, 3);
}

TEST_F(MergeScreen, DescribesTheSelectedItem) {
    merge.Board().SpawnAt({0, ObjectType::DefaultObject6Caskets, {}}, *merge.Board().GetCell(2, 3));
    merge.Board().SpawnAt({0, ObjectType::DefaultObject8Plants, {}}, *merge.Board().GetCell(4, 3));
    Tap({4, 3});
    Play(0.5);
    // Presses 50 pixels to the left of the button's centre, where a finger may well land although
    // the visible button is small.
    MergeOnScreen::Press(window->Object().FindChild("Item/Info")->Position().XY() - Base::Vector2(50, 0));
    Play(1);
    EXPECT_TRUE(ui.FindActiveFrame("MergeChainPopup")) << "a finger must reach the small button";
    ui.HideActiveFrame("MergeChainPopup");
    Play(1);
    Tap({2, 3});
    Play(0.5);
    const Engine::SceneObject& timer = *window->Object().FindChild("Item/Timer");
    EXPECT_TRUE(timer.IsActive()) << "the time until the chest opens must be shown";
    const auto& price = Part<Engine::Text>("Item/Buttons/Buy/Cost/Price");
    const std::string fullPrice = price.GetText();
    // Moves the host's clock instead of playing 130 s. Chests measure their time with this clock,
    // so the short Play is enough to refresh the label.
    host.now += Base::TimeSpan::FromSeconds(130);
    Play(0.1);
    EXPECT_NE(price.GetText(), fullPrice) << "the price must fall with the remaining time";
    EXPECT_EQ(price.GetText(), std::to_string(ItemAt(2, 3)->Get<TimedGeneratorAddon>()->GetCurrentRechargeCost()));
    app.input.BeginTouch(1, OnScreen({4, 3}));
    Play(0.02);
    // The finger first moves by a part of a cell and then by a whole one, as a drag consists of
    // several movements. Only then is the item in the hand.
    app.input.MoveTouch(1, OnScreen({4, 3.3f}));
    Play(0.02);
    app.input.MoveTouch(1, OnScreen({4, 4}));
    Play(0.1);
    ASSERT_TRUE(merge.Control().MovingObject());
    EXPECT_FALSE(timer.IsActive());
    merge.SetBoardActive(false); // as if another finger had pressed a button
    EXPECT_FALSE(merge.Control().MovingObject()) << "the dragged item must be released when the board is switched off";
    merge.SetBoardActive(true);
    // The finger is still down when the board is switched on again. Lifting it now must not drop
    // anything, as the item has been released already.
    app.input.EndTouch(1, OnScreen({4, 4}));

    merge.Board().DeleteObject(*ItemAt(1, 4), {}); // the item in a web
    // A chest takes the cell of the removed item, whose web is still there. A web forbids buying
    // but must not change what the chest's description says.
    merge.Board().SpawnAt({0, ObjectType::DefaultObject6Caskets, {}}, *merge.Board().GetCell(1, 4));
    Play(0.5);
    Tap({1, 4});
    Play(0.1);
    EXPECT_EQ(Part<Engine::Text>("Item/Buttons/Texts/Description").GetText(), Engine::Translate("merge_chest_full"))
        << "an item in a web must have its usual description";

    Tap({2, 3});
    Play(0.1);
    const Engine::SceneObject& buy = *window->Object().FindChild("Item/Buttons/Buy");
    EXPECT_TRUE(buy.IsActive());
    // A day is longer than the chest needs, so it becomes ready while it is selected. The panel
    // must notice this without a new tap.
    host.now += Base::TimeSpan::FromDays(1);
    Play(0.1);
    EXPECT_FALSE(buy.IsActive()) << "a ready chest must not be accelerated";
}

TEST_F(MergeScreen, BoughtItemsFlyToTheBoard) {
    merge.Bank().SetCurrentSmallBundles({"tulip"});
    const int energy = merge.Board().Energy.Amount();
    ASSERT_TRUE(merge.Bank().TryBuyHardCurrency("tulip"));
    // Buys energy and coins together with the item, so that three kinds of flights are on their
    // way at the same time.
    merge.EnergyOffer().TryBuy({.storeId = "energy", .energyCount = 100, .coinsCount = 5});
    int exitRequests = 0;
    const auto leaving = window->OnExitRequest.Subscribe([&] { ++exitRequests; });
    Play(0.3);
    Press("Close");
    EXPECT_EQ(exitRequests, 0) << "the screen must not close while bought items fly";
    // The item is not counted in the stack, nor the energy in its amount, before they have
    // arrived. The same values are compared again after the flights.
    EXPECT_EQ(merge.Stack().CountInStack(), 0);
    const Engine::SceneObject& basket = *window->Object().FindChild("Buttons/Stack");
    EXPECT_FALSE(basket.IsActive());
    EXPECT_EQ(merge.Board().Energy.Amount(), energy);
    const Engine::SceneObject& playButton = *window->Object().FindChild("Buttons/Play/Button");
    const float oldPlace = playButton.Position().x;
    // Watches two seconds frame by frame. The button travels more than 100 units in total, so a
    // limit of 40 per frame excludes a jump and still allows for a fast start.
    for (int i = 0; i < 100; ++i) {
        const float before = playButton.Position().x;
        Play(0.02);
        if (basket.IsActive()) EXPECT_EQ(basket.LocalScale().x, 1) << "the stack must have its full size";
        EXPECT_LT(playButton.Position().x - before, 40) << "the buttons beside the stack must glide";
    }
    EXPECT_GT(playButton.Position().x - oldPlace, 100);
    EXPECT_EQ(merge.Stack().CountInStack(), 1);
    EXPECT_EQ(merge.Board().Energy.Amount(), energy + 100);
    // A reserved amount is what has been bought but is still flying, so 0 means that the coins
    // have landed.
    EXPECT_EQ(merge.Board().Coins.ReservedAmount(), 0);
    EXPECT_TRUE(basket.IsActive());
    EXPECT_EQ(sounds.find("land"), std::string::npos) << "bought coins must land without a sound";
}

TEST_F(MergeScreen, ButtonsReachTheirPlacesWhateverMovesThem) {
    const Engine::SceneObject& playButton = *window->Object().FindChild("Buttons/Play/Button");
    // The pauses let the second movement start at different moments of the first: at its
    // beginning, on the way and near its end. Two animations of one position could otherwise leave
    // the button between their targets.
    for (const double pause : {0.0, 0.1, 0.4, 0.55}) {
        // Switching CanPlay off and on again hides the button and makes it rise anew, which is the
        // first of the two movements.
        window->CanPlay = false;
        Play(0.1);
        window->CanPlay = true; // the button comes up
        Play(pause);
        merge.Stack().Push({ObjectType::DefaultObject8Plants, 0}); // the others make room for the stack
        Play(1);
        EXPECT_LT(playButton.LocalPosition().Length(), 0.1f) << pause;
        // Emptying the stack moves the neighbours back, and the next round needs to begin without
        // a stack. That is why its count is asserted and not just expected.
        merge.Stack().OnStackClicked();
        Play(1);
        ASSERT_EQ(merge.Stack().CountInStack(), 0);
        EXPECT_LT(playButton.LocalPosition().Length(), 0.1f) << pause;
    }
}

TEST_F(MergeScreen, CoinsFlyAboveTheEnergyWindow) {
    window->ShowEnergyPopup(false);
    Play(1);
    merge.Bank().TryBuyHardCurrency(merge.Bank().SmallItems().empty() ? "tulip" : merge.Bank().SmallItems()[0]->id);
    merge.EnergyOffer().TryBuy({.storeId = "energy", .energyCount = 100, .coinsCount = 5});
    // Energy and coins have counters that stay visible above the popup, so they fly at once. The
    // item's target is covered by the window, so its flight must begin after the closing.
    Play(2);
    EXPECT_EQ(merge.Board().Energy.ReservedAmount() + merge.Board().Coins.ReservedAmount(), 0)
        << "energy and coins must have landed";
    EXPECT_EQ(merge.Stack().CountInStack(), 0) << "items must wait until the window is closed";
    ui.HideActiveFrame("MergeEnergyPopup");
    Play(2);
    EXPECT_EQ(merge.Stack().CountInStack(), 1);
}

TEST_F(MergeScreen, NoFurtherOfferFollowsBoughtEnergy) {
    host.premium.emplace();
    offer = {.storeId = "offer", .energyCount = 100, .endTime = host.now + Base::TimeSpan::FromHours(1)};
    int offers = 0;
    const auto listening = window->OnPremiumRequest.Subscribe([&](auto*) { ++offers; });
    // Runs through one visit to the energy popup, with or without buying, and closes it with its
    // own button. The lambda returns nothing, as ASSERT_TRUE requires; a failure leaves the lambda
    // and not the whole test.
    const auto runOutOfEnergy = [this](bool buys) {
        merge.Board().Refused.Raise(Refusal::OutOfEnergy, nullptr);
        Play(1);
        auto* popup = ui.FindActiveFrame("MergeEnergyPopup");
        ASSERT_TRUE(popup);
        if (buys) popup->Object().GetBelow<SpecialOffer>()->BuyPressed.Raise();
        Play(2);
        MergeOnScreen::Press(popup->Object().FindChild("Panel/closeButton")->Position().XY());
        Play(1);
        EXPECT_FALSE(ui.FindActiveFrame("MergeEnergyPopup"));
    };
    // The visit with a purchase comes first and must leave the count at 0. The one without a
    // purchase then raises it to 1, which shows that the further offer can appear at all.
    runOutOfEnergy(true);
    EXPECT_EQ(offers, 0);
    runOutOfEnergy(false);
    EXPECT_EQ(offers, 1);
}

TEST_F(MergeScreen, QuickTapsEmptyTheStack) {
    constexpr int Taps = 6;
    for (int i = 0; i < Taps; ++i) merge.Stack().Push({ObjectType::DefaultObject8Plants, 0});
    Play(0.5);
    // Six items and six taps, 0.14 s apart, so not a single tap may be lost while an earlier item
    // is still flying or the stack is being animated.
    for (int i = 0; i < Taps; ++i) {
        Press("Buttons/Stack");
        Play(0.14);
    }
    EXPECT_EQ(merge.Stack().CountInStack(), 0);
}

/// The play button moves to where the right half of the stack was.
TEST_F(MergeScreen, OneTapTooManyOnTheStackStartsNoLevel) {
    int levels = 0;
    const auto starting = window->OnMach3StartRequest.Subscribe([&] { ++levels; });
    for (const double pause : {0.2, 0.4, 0.6}) {
        merge.Stack().Push({ObjectType::DefaultObject8Plants, 0});
        Play(1);
        // Measured before the first press, because the stack disappears with its last item. Both
        // presses go to this same point, 50 units to the right of the stack's centre.
        const auto rightHalf = Engine::Hand::PlaceOf(*window->Object().FindChild("Buttons/Stack"), {50, 0});
        MergeOnScreen::Press(rightHalf.value());
        Play(pause);
        // The stack must really be empty, as the second press would otherwise just take another
        // item.
        ASSERT_EQ(merge.Stack().CountInStack(), 0);
        MergeOnScreen::Press(rightHalf.value());
        EXPECT_EQ(levels, 0) << "after " << pause << " s";
        Play(1);
    }
}

TEST_F(MergeScreen, SellsItemsInItsShop) {
    window->ShowShop();
    Play(1);
    auto* shop = dynamic_cast<ShopPopup*>(ui.FindActiveFrame("MergeShopPopup"));
    // The cast gives null both when no such frame is open and when it has another class.
    ASSERT_TRUE(shop);
    const std::vector<const SmallBankBundle*> items = merge.Bank().SmallItems();
    ASSERT_EQ(items.size(), 3u);
    // Read before the purchase, since buying raises the price. Exactly this amount may be missing
    // afterwards: neither twice the price nor the old price plus the new one.
    const int price = merge.Bank().PriceInHardCurrencyFor(items.front()->id);
    // The position is kept, so that the second press hits the same point even if the shop has
    // changed its entries after the first.
    const Base::Vector2 button = shop->Object().GetBelow<SmallBundle>()->Object().FindChild("Buy")->Position().XY();
    MergeOnScreen::Press(button);
    Play(0.1);
    MergeOnScreen::Press(button);
    EXPECT_EQ(host.money[CurrencyType::Coins], 1000 - price) << "a double tap must not buy twice: the price rises";
    ui.HideActiveFrame(*shop);
    Play(3);
    EXPECT_EQ(merge.Stack().CountInStack(), 1) << "the bought item must fly to the stack when the shop has closed";
}

TEST_F(MergeScreen, OnlyItemsOfABundleHaveTooltips) {
    BigBankBundle bundle;
    bundle.bundleLocalizationKey = "merge_game_bank";
    bundle.objectBundleItems = {{ObjectType::DefaultObject3Sweets, 5, 1}};
    bundle.energyCount = 50;
    // Builds the entry from its template outside the shop, with a bundle of one item and some
    // energy. Of its two pictures, just the item's may be a button, as energy has no tooltip.
    auto& view = Engine::Copy(*app.content.Load<BigBundle>("merge/BigBundle"), &window->Object());
    view.Show(merge.Board().Config, bundle);
    Play(0.1);
    view.AllowInfo(true);
    EXPECT_EQ(view.Object().FindChild("Items")->ChildCount(), 2u);
    EXPECT_EQ(view.Object().FindChild("Items")->GetAllBelow<Engine::Button>().size(), 1u);
}

TEST_F(MergeScreen, ShopScrollsToTheBundleOfTheTutorial) {
    std::string errors;
    log = Engine::Log::Written().Subscribe([&](Engine::LogKind kind, auto& text, auto&) {
        if (kind == Engine::LogKind::Error) errors += text;
    });
    // No bundle has this id, so looking for it leaves a trace in the log. The first opening,
    // without an offer, must not look for it; the second, with an offer, must.
    merge.Tutorials().BundleIdToAutoScroll = "none";
    const auto open = [&] {
        window->ShowShop();
        Play(0.5);
        ui.HideActiveFrame("MergeShopPopup");
    };
    open();
    EXPECT_EQ(errors, "");
    offer = {.storeId = "offer", .endTime = host.now + Base::TimeSpan::FromHours(1)};
    open();
    EXPECT_EQ(errors, "no bundle with id: none");
}

// Plays as someone who has not finished the tutorials. The flag is set before the board opens,
// since it has to be known when the game starts.
struct MergeNewcomer : MergeOnScreen {
    MergeNewcomer() {
        hasFinishedTutorials = false;
        OpenStartBoard();
    }
    /// Taps the letterbox for some seconds, without waiting for the tutorial.
    void TapEagerly() {
        for (int i = 0; i < 60; ++i) Tap({3, 4});
        Play(2);
    }
    // Presses the first order's card, whether or not it is ready.
    void PressOrder() {
        Press(window->Object().GetBelow<QuestItem>()->Object().FindChild("Complete")->Position().XY());
    }
    void TapStack() { Press(window->Object().FindChild("Buttons/Stack")->Position().XY()); }
};

TEST_F(MergeNewcomer, CanPlayFasterThanTheTutorials) {
    const std::size_t before = merge.Board().ObjectsList().size();
    TapEagerly();
    EXPECT_GE(merge.Board().ObjectsList().size(), before + 2);
    // The letterbox has put its first two items on (2, 4) and (4, 4). The order asks for the
    // result of merging them.
    Drag({2, 4}, {4, 4});
    Play(2);
    EXPECT_TRUE(merge.Quests().ActiveQuests().front().IsReady)
        << "the merge must count although the player was faster than the tutorial";
}

TEST_F(MergeNewcomer, IsNotLockedByAFullBoard) {
    // Both rounds start a new game from the same board; they differ in whether the free cells are
    // filled before the stack is tapped.
    for (const bool isFull : {false, true}) {
        merge.ForceDeinitialize();
        ASSERT_TRUE(merge.StartGame(Services(), {ReadStartBoard()}));
        window->SetGame(merge);
        Appear();
        TapEagerly();
        Drag({2, 4}, {4, 4});
        Play(2);
        PressOrder();
        TapEagerly(); // while the rewards fly
        const auto free = merge.Board().GetFreeCells(*merge.Board().GetCell(3, 4));
        EXPECT_FALSE(free.empty()) << "the tutorial needs a free cell for the item on the stack";
        // The second round fills each free cell, so the item on the stack has no place to go to.
        for (CellLogic* cell : free)
            if (isFull) merge.Board().SpawnAt({0, ObjectType::DefaultObject8Plants, {}}, *cell);
        Play(1);
        EXPECT_FALSE(merge.Board().IsMainTutorialCompleted);
        TapStack();
        Play(0.5);
        // On a full board the item stays in the stack, but the tap ends the tutorial all the same.
        // With a free cell the item leaves the stack.
        EXPECT_EQ(merge.Stack().CountInStack(), isFull ? 1 : 0);
        EXPECT_TRUE(merge.Board().IsMainTutorialCompleted) << "with a full board, the player must be able to make room";
    }
}

TEST_F(MergeNewcomer, LearnsToPlayDespiteABreak) {
    Play(1.5);
    const auto count = [this] { return merge.Board().ObjectsList().size(); };
    const std::size_t before = count();
    // In a finished game this drag would move the letterbox, as another test does; here its cell
    // must still be occupied.
    Drag({3, 4}, {2, 3});
    EXPECT_TRUE(merge.Board().GetCell(3, 4)->ChildObject) << "during the tutorial the letterbox must not move";
    int exitRequests = 0;
    const auto leaving = window->OnExitRequest.Subscribe([&] { ++exitRequests; });
    Press(window->Object().FindChild("Close")->Position().XY());
    EXPECT_EQ(exitRequests, 0) << "during the tutorial the player must not leave the board";
    EXPECT_FALSE(window->Object().FindChild("Buttons/Play")->IsActive());
    // Stops at the first new item, since the tutorial may need more than one tap before the
    // letterbox gives something. Three taps are the limit, and exactly one item must have come.
    for (int i = 0; i < 3 && count() == before; ++i) Tap({3, 4});
    EXPECT_EQ(count(), before + 1);
    Play(1.5);

    // The break: the state is saved in the middle of the tutorial and the game continues from it.
    // The tutorial must go on with the second item instead of starting over.
    const StartGameData state = merge.GetState();
    merge.ForceDeinitialize();
    ASSERT_TRUE(merge.StartGame(Services(), state));
    window->SetGame(merge);
    Appear();
    Play(1);
    for (int i = 0; i < 3 && count() == before + 1; ++i) Tap({3, 4});
    EXPECT_EQ(count(), before + 2);
    Play(1.5);
    Drag({2, 4}, {4, 4});
    // Two items have become one, so the count falls from before + 2 to before + 1.
    EXPECT_EQ(count(), before + 1);
    Play(2);
    PressOrder();
    EXPECT_EQ(merge.Quests().PassedQuestsCount(), 1);
    // 36 taps with 0.01 s between them cover the time in which the rewards arrive and the next
    // step begins.
    for (int tap = 0; tap < 36; ++tap) { // impatient taps
        TapStack();
        Play(0.01);
    }
    EXPECT_EQ(merge.Stack().CountInStack(), 1) << "the last item must stay in the stack for its tutorial";
    Play(3);
    // Waiting alone must not complete the main tutorial; it ends with the tap on the stack that
    // follows.
    EXPECT_FALSE(merge.Board().IsMainTutorialCompleted);
    TapStack();
    Play(0.5);
    EXPECT_TRUE(merge.Board().IsMainTutorialCompleted);
    EXPECT_FALSE(merge.Tutorials().CurrentStep());
    EXPECT_TRUE(window->Object().FindChild("Buttons/Play")->IsActive());
    EXPECT_FALSE(window->Object().FindChild("Buttons/Shop")->IsActive()) << "the shop must appear later";
}

TEST_F(MergeNewcomer, EndsATutorialWithOneTouch) {
    StartGameData state = merge.GetState();
    // Changes the saved state rather than the running game, so that the restart begins with the
    // main tutorial done and others still to come.
    state.State.Tutorials->IsMainTutorialCompleted = true;
    merge.ForceDeinitialize();
    ASSERT_TRUE(merge.StartGame(Services(), state));
    window->SetGame(merge);
    Appear();
    // One more item that can be placed on a free cell near (4, 4) before the tutorial about space
    // is started by its event.
    merge.Board().SpawnAt({0, ObjectType::DefaultObject3Sweets, {}},
                          *merge.Board().GetFreeCells(*merge.Board().GetCell(4, 4)).front());
    merge.Board().Happened.Raise(EventType::OutOfFreeSpace, nullptr);
    Play(1);
    // Gives an empty text when no step is active, so the end of the tutorial can be compared like
    // a step.
    const auto text = [this] {
        const TutorialStep* const step = merge.Tutorials().CurrentStep();
        return step ? step->Text : "";
    };
    EXPECT_EQ(text(), "merge_tutor_space_merge");
    const Base::Vector2 onDimmedScreen(500, 2000);
    // One touch on the dimmed part leads to exactly one next step: from the text about merging to
    // the one about space, and then to the end.
    Press(onDimmedScreen);
    Play(1);
    EXPECT_EQ(text(), "merge_tutor_space");
    Press(onDimmedScreen);
    Play(1);
    EXPECT_EQ(text(), "");
}

TEST_F(MergeNewcomer, KeepsTheShopThatWasBeingShown) {
    StartGameData state = merge.GetState();
    state.State.Tutorials->IsMainTutorialCompleted = true;
    state.Quests->Save.PassedQuestsCount = 3;
    // Refers to the state variable instead of copying it, so each call restarts from what was
    // saved last. The lambda returns a value, so it can't use ASSERT_TRUE for the start.
    const auto hasShopAfterRestart = [&] {
        merge.ForceDeinitialize();
        EXPECT_TRUE(merge.StartGame(Services(), state));
        window->SetGame(merge);
        Appear();
        Play(2);
        return window->Object().FindChild("Buttons/Shop")->IsActive();
    };
    // The number of passed orders alone does not bring the shop; the event raised next does.
    EXPECT_FALSE(hasShopAfterRestart());
    merge.Board().Happened.Raise(EventType::BankReadyToOpen, nullptr);
    Play(1);
    // Saved while the shop's tutorial is running. After the restart both must be there again: the
    // button and the unfinished tutorial.
    state = merge.GetState();
    EXPECT_TRUE(hasShopAfterRestart());
    EXPECT_TRUE(merge.Tutorials().IsShopTutorialActive());
    // Opening the shop is what the tutorial asks for. The state saved afterwards keeps the button
    // but no longer the tutorial.
    window->ShowShop();
    Play(2);
    state = merge.GetState();
    EXPECT_TRUE(hasShopAfterRestart());
    EXPECT_FALSE(merge.Tutorials().HasActiveTutorial()) << "a finished tutorial must not begin again";
}

TEST_F(MergeNewcomer, CanCloseAWindowBeforeATutorialBegins) {
    StartGameData state = merge.GetState();
    state.State.Tutorials->IsMainTutorialCompleted = true;
    state.Quests->Save.PassedQuestsCount = 5;
    merge.ForceDeinitialize();
    ASSERT_TRUE(merge.StartGame(Services(), state));
    window->SetGame(merge);
    Appear();
    window->ShowShop();
    Play(1);
    // The event comes while the shop is open. The tutorial must not take the touches yet, or the
    // close button below could not be pressed.
    merge.Board().Happened.Raise(EventType::AlbumReadyToOpen, nullptr);
    Play(1);
    const Dodi::BaseFrame* const shop = ui.FindActiveFrame("MergeShopPopup");
    ASSERT_TRUE(shop);
    Press(shop->Object().FindChild("Panel/closeButton")->Position().XY());
    Play(1);
    EXPECT_FALSE(ui.FindActiveFrame("MergeShopPopup"));
    // The tutorial is not lost by waiting: once the shop has closed, its step must be the current
    // one.
    ASSERT_TRUE(merge.Tutorials().CurrentStep());
    EXPECT_EQ(merge.Tutorials().CurrentStep()->Text, "merge_tutor_album");
}

TEST_F(MergeNewcomer, ReadsOfMissingEnergyOnlyWhileItIsMissing) {
    StartGameData state = merge.GetState();
    state.State.Tutorials->IsMainTutorialCompleted = true;
    const auto restart = [&] {
        merge.ForceDeinitialize();
        EXPECT_TRUE(merge.StartGame(Services(), state));
        window->SetGame(merge);
        Appear();
    };
    restart();
    host.money[CurrencyType::Energy] = 0;
    merge.Board().Happened.Raise(EventType::OutOfEnergy, nullptr);
    Play(1);
    ASSERT_TRUE(merge.Tutorials().CurrentStep());
    EXPECT_EQ(merge.Tutorials().CurrentStep()->Text, "merge_tutor_energy");
    // Saved while the tutorial about energy is being shown, which the restarted game must not
    // continue.
    state = merge.GetState();
    restart();
    EXPECT_FALSE(merge.Tutorials().HasActiveTutorial()) << "the player may have new energy by now";
    // The first tap selects the letterbox and the second asks it for an item. As the host still
    // has no energy, the tutorial starts again, this time for a real reason.
    for (int tap = 0; tap < 2; ++tap) Tap({3, 4}); // the letterbox
    Play(1);
    ASSERT_TRUE(merge.Tutorials().CurrentStep()) << "a generator without energy must not stay silent";
    EXPECT_EQ(merge.Tutorials().CurrentStep()->Text, "merge_tutor_energy");
}

/// A field of a tutorial's step, with what the window shows during the step and after it.
struct StepFieldCase {
    // A piece of JSON in single quotes that is put into the step under test, after its trigger and
    // its text.
    const char* step;
    // Turns what the window shows into a short word or a list of cells. It is called twice, during
    // the step and after it, and may touch the screen to find out.
    std::function<std::string()> observe;
    const char *duringStep, *afterStep;
};

TEST_F(MergeNewcomer, SeesEverythingThatTutorialsCanShow) {
    const auto part = [this](const char* path) -> const Engine::SceneObject& {
        return *window->Object().FindChild(path);
    };
    // Looked up on each call, because the cases below restart the game and may bring another
    // window.
    const auto tutorialWindow = [this]() -> const Engine::SceneObject& { return ui.Tutorials->Served()->Object(); };
    const auto bubble = [&]() -> const Engine::SceneObject& {
        return tutorialWindow().GetBelow<Puzzle::Match3::TutorialBubble>()->Object();
    };
    // The bubble's text is compared with the translated one, so this also shows that the key was
    // translated.
    const auto text = [&] {
        return bubble().GetBelow<Engine::Text>()->GetText() == Engine::Translate("merge_tutor_quest") ? "its own" : "";
    };
    // The place at the quest is tested first, by height. Otherwise the text counts as aside when
    // it is more than one pixel from the middle of the screen, and a centred text gives an empty
    // word.
    const auto placeOfText = [&] {
        const Base::Vector3 at = bubble().Position();
        const float questY = window->Object().GetBelow<QuestItem>()->Object().Position().y;
        if (std::abs(at.y - questY) < 1) return "at the quest";
        return std::abs(at.x - app.screen.Size().x / 2.0f) > 1 ? "aside" : "";
    };
    // Lists the cells that the dimming leaves out, such as "2,3 2,4". Each cell's centre goes from
    // the board to the screen and from there into the fade's own coordinates, where it is asked
    // whether the point is dimmed.
    const auto brightCells = [&] {
        const auto& fade = *tutorialWindow().GetBelow<Puzzle::Match3::FadePresenter>();
        const auto* camera = fade.Object().GetAbove<Engine::Canvas>()->GetCamera();
        std::vector<std::string> bright;
        for (const CellLogic* cell : merge.Board().AllCells())
            if (!fade.IsAt(*fade.Object().Rectangle()->ScreenToLocal(OnScreen(cell->Center()), camera)))
                bright.push_back(Base::Format("{0},{1}", cell->X, cell->Y));
        return Base::Join(bright, " ");
    };
    // Cell (0, 0) is dimmed in this case. The touch itself has to move the tutorial on, so the
    // text of the next step is expected both times.
    const auto touchDimmedCell = [&] {
        Tap({0, 0});
        Play(0.1);
        return merge.Tutorials().CurrentStep()->Text;
    };
    const auto openShop = [&] {
        std::string errors;
        log = Engine::Log::Written().Subscribe([&](Engine::LogKind kind, auto& text, auto&) {
            if (kind == Engine::LogKind::Error) errors += text;
        });
        window->ShowShop();
        Play(0.5);
        ui.HideActiveFrame("MergeShopPopup");
        // Ends the listening before the text that the handler refers to goes out of scope.
        log = {};
        return errors;
    };

    // In the third column stands what the step shows, in the fourth what is left when the next
    // step has begun. That step dims the whole board, hence the empty lists of bright cells. Two
    // entries in Cells are opposite corners: (2, 3) and (3, 4) light up four cells. A mask of 450
    // by 100 around the accelerator on (3, 3) reaches one cell to each side, giving 2,3 3,3 4,3.
    const StepFieldCase cases[] = {
        {"'SkinTexts': {'Default': 'merge_tutor_quest', 'Christmas': 'none'}", text, "its own", ""},
        {"'tutorialRootID': 'quest'", placeOfText, "at the quest", ""},
        {"'TextOver': 'Accelerator', 'viewportX': 0.3", placeOfText, "aside", ""},
        {"'ScreenAreas': [{'viewportPos': [0.37, 0.5], 'anchoredPos': [0, 97], 'maskSize': [100, 100]}]", brightCells,
         "2,5", ""},
        {"'Cells': [{'X': 2, 'Y': 3}, {'X': 3, 'Y': 4}]", brightCells, "2,3 2,4 3,3 3,4", ""},
        {"'HandCell': {'X': 4, 'Y': 4}", brightCells, "4,4", ""},
        {"'Hand': 'Tap', 'HandObject': 'DefaultObject8Plants', 'needSpawner': false", brightCells, "2,3", ""},
        {"'Hand': 'Move', 'HandObject': 'DefaultObject8Plants', 'outCells': [{'X': 4, 'Y': 5}], 'inCells': [{'X': 2, "
         "'Y': 5}]",
         brightCells, "2,5 4,5", ""},
        {"'Item': 'Accelerator', 'maskSize': [450, 100]", brightCells, "2,3 3,3 4,3", ""},
        {"'shouldBlockRaycasts': false", [&] { return brightCells().empty() ? "" : "all"; }, "all", ""},
        {"'eventTypeIfRaycastsBlocked': 'EventWindowOpened'", touchDimmedCell, "merge_tutor_merge",
         "merge_tutor_merge"},
        {"'Hud': {'energyVisible': true}",
         [&] { return part("Energy").Get<Engine::Canvas>()->HasOwnOrder() ? "lifted" : ""; }, "lifted", ""},
        {"'ShowsOnExit': ['PlayButton']", [&] { return part("Buttons/Play").IsActive() ? "play" : ""; }, "", "play"},
        {"'ShowsOnExit': ['BottomPanel']", [&] { return part("Item").IsActive() ? "panel" : ""; }, "", "panel"},
        {"'ShopScrollsTo': 'none'", openShop, "no bundle with id: none", ""},
    };
    // A reference into the loaded configuration, so what the loop assigns to it is what the next
    // started game reads.
    auto& flows = app.content.Load<TutorialsConfig>("merge/TutorialsConfig")->Flows;
    for (const StepFieldCase& field : cases) {
        SCOPED_TRACE(field.step);
        merge.ForceDeinitialize();
        // The flow has four steps: the start of the game ends the first, the second is the one
        // under test and waits for EventWindowOpened, the third waits for AlbumTap, which is not
        // raised here, and the last is empty. The game is stopped before the steps it uses are
        // replaced.
        flows =
            TestBoard::Read<TutorialsConfig>(
                "{'TutorialFlows': [{'FlowID': 'flow_main', 'TutorialSteps': [{'Triggers': [{'Events': "
                "['GameStarted']}]}, {'Triggers': [{'Events': ['EventWindowOpened']}], 'Text': 'merge_tutor_tap', " +
                std::string(field.step) +
                "}, {'Triggers': [{'Events': ['AlbumTap']}], 'Text': 'merge_tutor_merge'}, {}]}]}")
                ->Flows;
        ASSERT_TRUE(merge.StartGame(Services(), {ReadStartBoard()}));
        // Plants and an accelerator give the cases their targets: the hand looks for a plant, and
        // the masks lie around items. They are placed before the window shows the game.
        for (const auto& [x, y] : {std::pair(2, 3), {2, 5}, {4, 3}, {4, 5}})
            merge.Board().SpawnAt({0, ObjectType::DefaultObject8Plants, {}}, *merge.Board().GetCell(x, y));
        merge.Board().SpawnAt({0, ObjectType::DefaultObject7Accelerators, {}}, *merge.Board().GetCell(3, 3));
        window->SetGame(merge);
        Appear();
        Play(1);
        EXPECT_EQ(field.observe(), field.duringStep);
        // Ends the step under test, so the second observation sees the following step, which has a
        // text but none of the tested fields.
        merge.Board().Happened.Raise(EventType::EventWindowOpened, nullptr);
        Play(1);
        EXPECT_EQ(field.observe(), field.afterStep);
    }
}

TEST_F(MergeScreen, StagesCanHaveTheirOwnTemplates) {
    // The files must be written before an item of this stage is shown, since its template and
    // animations are loaded by these names.
    Engine::Files::Write(Engine::DownloadedContent() + "/templates/test/Own.json", R"({
        "template": "merge/Item",
        "ObjectView": {
            "activeView": "Awake", "inactiveView": "Resting", "accumulatingView": "Hungry", "viewSpriteRenderers": ["Awake"],
            "debugStageNumber": "Number", "disableTimerOnInactive": true, "bubble": "Foam",
            "viewsData": [{"SkinType": "Christmas", "roots": ["Snow"]}, {"SkinType": "Default", "roots": ["Grass"], "animator": "test/Slow"}]
        },
        "children": {"Foam": {"children": {"Drop": {"SpriteRenderer": {}}}}, "Snow": {}, "Grass": {}, "Awake": {"SpriteRenderer": {}}, "Resting": {}, "Hungry": {}, "Number": {"Canvas": {"standsInWorld": true}, "Text": {}}}
    })");
    Engine::Files::Write(Engine::DownloadedContent() + "/configs/test/Slow.json",
                         R"({"$type": "AnimationSetConfig", "Movements": {"Breathe": {"seconds": 9}}})");
    // Changes the configuration that the board already uses, so that stage 0 of the type gets the
    // template from above. It spawns on (2, 3) each time, so the earlier item has to be deleted
    // first.
    const auto put = [this](ObjectType type) -> ObjectLogic& {
        const_cast<ObjectStagesConfig&>(*merge.Board().Config.Find(type)).Stages[0].view = "test/Own";
        return merge.Board().SpawnAt({0, type, {}}, *merge.Board().GetCell(2, 3));
    };
    // Names the active parts in a fixed order, each followed by a space, so a single part gives
    // "Awake " with the space at its end.
    const auto activeParts = [this](const ObjectLogic& item) {
        std::string parts;
        for (const char* part : {"Awake", "Resting", "Hungry", "clock"})
            if (merge.View().ViewOf(item)->Object().FindDescendant(part)->IsActive()) parts += std::string(part) + " ";
        return parts;
    };
    ObjectLogic& basket = put(ObjectType::Generator22);
    Play(0.1);
    EXPECT_EQ(activeParts(basket), "Awake ");
    const auto& basketView = merge.View().ViewOf(basket)->Object();
    // The number is the stage counted from one: stage 0 shows as 1.
    EXPECT_EQ(basketView.FindDescendant("Number")->Get<Engine::Text>()->GetText(), "1");
    EXPECT_TRUE(basketView.FindDescendant("Grass")->IsActive() && !basketView.FindDescendant("Snow")->IsActive());
    // The nine seconds come from the second file, which the Default skin names as its animator.
    EXPECT_EQ(merge.View().ViewOf(basket)->Seconds(Moment::Breathe), 9) << "the animations of this skin must be used";
    while (!basket.Get<TimedGeneratorAddon>()->CooldownActive()) merge.Board().Tap(basket);
    Play(0.1);
    EXPECT_EQ(activeParts(basket), "Resting ") << "a resting generator with disableTimerOnInactive must show no clock";
    merge.Board().DeleteObject(basket, {Departure::Kind::Deleted});
    ObjectLogic& piggy = put(ObjectType::DefaultObject15PigPink);
    Play(0.1);
    // The piggy collects food, so it uses the accumulating view where the generator used its
    // active or inactive one.
    EXPECT_EQ(activeParts(piggy), "Hungry ");
    ObjectView& view = *merge.View().ViewOf(piggy);
    // This piggy has no bubble of its own, so the foam is switched on by hand. The picture to
    // watch is a child of the foam, which shows that fading reaches the parts below it.
    view.Object().FindDescendant("Foam")->SetActive(true);
    view.BurstBubble();
    Play(0.5);
    EXPECT_LT(view.Object().FindDescendant("Drop")->Get<Engine::SpriteRenderer>()->color.a, 0.1f)
        << "all parts of the bubble must fade out";
    const auto& sprite = *merge.View().ViewOf(piggy)->Object().FindDescendant("Awake")->Get<Engine::SpriteRenderer>();
    EXPECT_EQ(sprite.color, Base::Color::White);
    // Lets the same view show another item, to see that a web changes the picture's colour.
    // Setting the alpha afterwards must affect transparency and leave the colour white.
    merge.View().ViewOf(piggy)->Show(*ItemAt(2, 2)); // an item under a web
    EXPECT_NE(sprite.color, Base::Color::White);
    view.SetAlpha(0.5f);
    Play(0.1);
    EXPECT_EQ(sprite.color, Base::Color::White.WithAlpha(0.5f));
}

TEST_F(MergeScreen, OwnTemplatesNeedOnlyAPicture) {
    // The template has just a body with a picture: no timer, no bubble and no views for states.
    // Whatever the view would like to animate has to be optional.
    Engine::Files::Write(Engine::DownloadedContent() + "/templates/test/Plain.json", R"({
        "ObjectView": {"body": "Body", "picture": "Body"},
        "children": {"Body": {"SpriteRenderer": {}}}
    })");
    Engine::Files::Write(Engine::DownloadedContent() + "/templates/test/PlainBox.json", R"({
        "BlockerView": {"body": "Body", "picture": "Body", "lock": "Lock"},
        "children": {"Body": {"SpriteRenderer": {}}, "Lock": {}}
    })");
    std::string errors;
    log = Engine::Log::Written().Subscribe([&](Engine::LogKind kind, auto& text, auto&) {
        // Collects errors and more severe messages. They are appended without a separator, so the
        // expected texts below simply follow one another.
        if (kind >= Engine::LogKind::Error) errors += text;
    });
    const MainConfig& config = merge.Board().Config;
    // These types behave differently when tapped: plain sweets, a generator, a piggy that eats and
    // an accelerator. Each must get along with the small template.
    for (const ObjectType type : {ObjectType::DefaultObject3Sweets, ObjectType::Generator22,
                                  ObjectType::DefaultObject15PigPink, ObjectType::DefaultObject7Accelerators}) {
        const_cast<ObjectStagesConfig&>(*config.Find(type)).Stages[0].view = "test/Plain";
        ObjectLogic& item = merge.Board().SpawnAt({0, type, {}}, *merge.Board().GetCell(2, 3));
        Play(0.5);
        Tap({2, 3});
        Tap({2, 3});
        Play(0.5);
        // An item that is still on the board must have a view. One that has left its cell needs
        // none.
        ASSERT_FALSE(item.Cell && !merge.View().ViewOf(item));
        if (ItemAt(2, 3)) merge.Board().DeleteObject(*ItemAt(2, 3), {Departure::Kind::Deleted});
    }
    const_cast<ObjectBlockerStagesConfig&>(*config.Find(BlockerType::OnlyBoxes)).Stages[0].view = "test/PlainBox";
    // The board is opened again because its boxes were built with the usual template. After the
    // restart they use the plain one.
    OpenStartBoard();
    EXPECT_TRUE(merge.GameStarted());
    EXPECT_EQ(errors, "");
    for (const float x : {2.0f, 4.0f})
        merge.Board().SpawnAt({0, ObjectType::DefaultObject3Sweets, {}}, *merge.Board().GetCell(int(x), 3));
    Play(0.5);
    // Merging is where an animation is required: the drag must log exactly this message, where
    // taps and idle times logged nothing.
    Drag({2, 3}, {4, 3});
    EXPECT_EQ(errors, "BAD MERGE ANIMATIONS") << "without an animation, an error must be logged";
    const auto isPlain = [](auto& blocker) { return blocker->Config.Type == BlockerType::OnlyBoxes; };
    // Takes the first blocker of the changed type. The iterator is compared with the end before it
    // is used.
    const auto box = std::ranges::find_if(merge.Board().Blockers(), isPlain);
    ASSERT_NE(box, merge.Board().Blockers().end());
    // Takes one layer off directly, without a tap or a level. The second message must then follow
    // the first in the collected text.
    merge.Board().RemoveBlockerLayer(**box, 1, (*box)->Cell);
    Play(1);
    EXPECT_EQ(errors, "BAD MERGE ANIMATIONSBAD BLOCKER ANIAMTION ");
}

TEST_F(MergeScreen, TutorialsIgnoreTouchesOfDeveloperTools) {
    int taps = 0;
    const auto listening =
        merge.Board().Happened.Subscribe([&](EventType event, auto*) { taps += event == EventType::Tap; });
    // The order of 1000 puts this canvas above the others, and an image of 4000 by 4000 covers the
    // touched point.
    auto& canvas = Engine::AddCanvas("Tools");
    canvas.SetOrder(1000);
    Engine::AddChild<Engine::Image>(canvas.Object(), "Tool", {4000, 4000});
    Play(0.1);
    // Even on the foreign canvas the touch is reported as a tap, as the count shows. With the
    // component added below, the same touch must not be reported any more.
    MergeOnScreen::Press({500, 2000});
    EXPECT_EQ(taps, 1);
    canvas.Object().Add<Engine::CanvasRaycastIgnore>();
    MergeOnScreen::Press({500, 2000});
    EXPECT_EQ(taps, 1);
}

// Adds nothing to the base, and in particular does not open the board, so its test can change an
// effect beforehand.
struct MergeEffects : MergeOnScreen {};

TEST_F(MergeEffects, PlayAndAreRemoved) {
    // Changes the effect that the board copies when it plays one. Without bursts, particles come
    // from the rate alone, and the delay holds them back for 0.2 s.
    auto& sparks = *merge.Object().FindDescendant("Effects")->FindChild("ItemMerge")->Get<Engine::ParticleEffect>();
    sparks.bursts.clear();
    sparks.delay = 0.2f;
    sparks.rate = 40;
    sparks.duration = 0.5f;
    OpenStartBoard();
    merge.Board().SpawnAt({0, ObjectType::DefaultObject3Sweets, {}}, *merge.Board().GetCell(2, 3));
    merge.Board().SpawnAt({0, ObjectType::DefaultObject3Sweets, {}}, *merge.Board().GetCell(4, 3));
    Play(1);
    Drag({2, 3}, {4, 3});
    // Effects are played as copies below the view, and this is the name of such a copy.
    const Engine::SceneObject* const played = merge.View().Object().FindChild("ItemMerge(Clone)");
    ASSERT_TRUE(played);
    const auto& playedEffect = *played->Get<Engine::ParticleEffect>();
    EXPECT_EQ(playedEffect.Count(), 0u);
    // After 0.3 s about 0.1 s of emission has passed, which at 40 per second makes about 4
    // particles. After another 0.2 s there should be about 12, so the count must have grown.
    Play(0.3);
    const std::size_t before = playedEffect.Count();
    EXPECT_GT(before, 0u);
    Play(0.2);
    EXPECT_GT(playedEffect.Count(), before);
    // Emission ends 0.2 + 0.5 = 0.7 s after the start. The copy is looked up by name again instead
    // of through the pointer, which must not be used once the effect is gone.
    Play(2);
    EXPECT_FALSE(merge.View().Object().FindChild("ItemMerge(Clone)")) << "the effect must be removed after its end";
}

TEST_F(MergeScreen, FitsOnAllScreens) {
    // Screens from nearly square to very tall, since both the width and the height can limit the
    // size of the board.
    for (const Base::Vector2 size : {Base::Vector2(1125, 2436), {1536, 2048}, {1080, 1920}, {1080, 2400}}) {
        app.screen.SetSize(size);
        // Leaves 40 pixels free at the bottom and 100 at the top: on a height of 2436 the area
        // goes from 40 to 40 + 2296 = 2336. That is why the coins must end below the height minus
        // 100.
        app.screen.SetSafeArea({0, 40, size.x, size.y - 140});
        Play(0.1);
        // Corner 0 is the lower left one and corner 1 the upper left one, so these are the edges
        // that face the board from above and below.
        const auto above = Part<Engine::RectTransform>("Quests").WorldCorners()[0];
        const auto below = Part<Engine::RectTransform>("Item").WorldCorners()[1];
        // Cells have their centres at whole numbers, so the board reaches from -0.5 to its height
        // minus 0.5. Neither the orders nor the panel may overlap this range.
        EXPECT_GT(above.y, OnScreen({0, static_cast<float>(merge.Board().Height()) - 0.5f}).y);
        EXPECT_LT(below.y, OnScreen({0, -0.5f}).y);
        EXPECT_LT(Part<Engine::RectTransform>("Coins").WorldCorners()[2].y, size.y - 100);
    }
}

TEST_F(MergeScreen, CanBeClosedAtAnyMoment) {
    Tap({3, 4});
    Tap({3, 4});
    merge.Stack().Push({ObjectType::DefaultObject3Sweets, 2, true});
    // Saved right after the second tap, while the new item is still flying and another one waits
    // in the stack.
    const StartGameData state = merge.GetState();
    merge.ForceDeinitialize();
    Play(1);
    // No game is running now, but the window is still there and can be pressed. The presses must
    // do nothing; the stack's count after the restart confirms that its item was not lost.
    Press("Buttons/Stack");
    Press("Item");
    ASSERT_TRUE(merge.StartGame(Services(), state));
    window->SetGame(merge);
    Appear();
    EXPECT_EQ(merge.Stack().CountInStack(), 1);
    Press("Buttons/Stack");
    Play(1);
    // The item from the stack is the newest, so it is at the end of the list. Its stage must have
    // survived saving and loading, and its view must have reached its cell.
    const ObjectLogic& item = *merge.Board().ObjectsList().back();
    EXPECT_EQ(item.Stage(), 2);
    EXPECT_EQ(PositionOf(item), item.Cell->Center());
}

} // namespace
