/*
 * Plays short levels on a test screen and checks what the views of the pieces show and report
 * while time passes. A board test writes its level as text for Open, changes the rules' side with
 * calls such as Hit, Swipe or ChangeColor, and lets Play run some seconds before it looks at
 * sprites, places, clips or recorded feedback. The rules change at once and the views follow
 * later, so the moment of a check matters as much as its value. The two MeshClips tests need no
 * board: they run clip animators in a bare TestApplication and collect their reports in a string.
 */
#include "base/Fields.h"
#include "engine/content/JsonFields.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Clip.h"
#include "engine/motion/Skeleton.h"
#include "engine/particles/ParticleEffect.h"
#include "match3/rules/blockers/GrowingIce.h"
#include "match3/rules/blockers/Tiles.h"
#include "match3/rules/matching/MatchHint.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/pieces/Balls.h"
#include "match3/view/board/GravityView.h"
#include "match3/view/board/MoveHintView.h"
#include "match3/view/board/TilemapController.h"
#include "match3/view/elements/StateBasedCellObjectView.h"
#include "tests/TestApplication.h"
#include "tests/match3/view/ElementsOnScreen.h"

#include <gmock/gmock.h>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

using ElementViewsTest = ElementsOnScreen;

// The last row of the text is y = 0 and x counts from the left, so the box stands at (1, 1) and
// the watermelon at (2, 0).
constexpr auto BoxAndMelon = "seeds 1\nb = chip red, box 3\nw = watermelon\nboard\n...\n.b.\n..w\n";

TEST_F(ElementViewsTest, ShowsEveryHitBeforeItDisappears) {
    Open(BoxAndMelon);
    Play(0.2);
    // Held as a Ref, because the test outlasts the view and has to ask at the end whether it still
    // exists.
    const Engine::Ref<StateBasedCellObjectView> melon(ViewAt<StateBasedCellObjectView>(2, 0));
    const auto& picture = *melon->Object().GetBelow<Engine::SpriteRenderer>();
    const auto intactSprite = picture.sprite;
    // Both hits land without a frame in between. The rules drop the melon at once, so ViewAt finds
    // no such view there any more, but the view must live on: it shows damage after 0.3 s and is
    // gone by 0.9 s.
    Hit(2, 0);
    Hit(2, 0);
    EXPECT_FALSE(dynamic_cast<StateBasedCellObjectView*>(ViewAt(2, 0)));
    EXPECT_TRUE(melon) << "the view has to stay until both hits were shown";
    Play(0.3);
    EXPECT_NE(picture.sprite, intactSprite);
    Play(0.6);
    // Either ending is accepted: the view no longer exists, or it exists but is inactive.
    EXPECT_FALSE(melon && melon->Object().IsActive());
}

// The sprite follows the hits that are left: a box of 3 shows Box3, and after two hits 3 - 2 = 1
// is left, whose sprite is named Box without a number.
TEST_F(ElementViewsTest, BoxShowsItsStateAfterShaking) {
    Open(BoxAndMelon);
    Play(0.2);
    const Engine::Ref<StateBasedCellObjectView> box(ViewAt<StateBasedCellObjectView>(1, 1));
    const auto& picture = *box->Object().GetBelow<Engine::SpriteRenderer>();
    EXPECT_EQ(picture.sprite, app.content.Load<Engine::Sprite>("match3/Box3"));
    Hit(1, 1);
    Hit(1, 1);
    Play(0.5);
    EXPECT_EQ(picture.sprite, app.content.Load<Engine::Sprite>("match3/Box"));
}

// Looks 0.1 s after the hit, so a sprite that waited for the shaking to end would fail here. One
// hit on a box of 3 has to give Box2.
TEST_F(ElementViewsTest, LooksDamagedWhileTheHitStillShakesIt) {
    Open(BoxAndMelon);
    Play(0.2);
    const auto& picture = *ViewAt(1, 1)->Object().GetBelow<Engine::SpriteRenderer>();
    Hit(1, 1);
    Play(0.1);
    EXPECT_EQ(picture.sprite, app.content.Load<Engine::Sprite>("match3/Box2"));
}

// Two kinds of effect are covered: a child of the piece, which is switched on where it is, and a
// template, of which a clone appears somewhere below the board's view.
TEST_F(ElementViewsTest, EffectsCanBeDelayed) {
    Open("x = box 2\nboard\n...\n.x.\n...\n");
    Play(0.2);
    auto& box = *ViewAt<CellObjectView>(1, 1);
    Engine::SceneObject& part = box.Object().AddChild("Part");
    part.SetActive(false);
    part.SetLocalPosition({1, 2});
    const auto splinters = app.content.Load<Engine::SceneObject>("match3/Splinters");
    const auto hasSplinters = [&] { return view.Object().FindDescendant("Splinters(Clone)") != nullptr; };
    // DeltaTime counts milliseconds, so both effects are due after 0.1 s: neither may be seen
    // right after the calls, and both have to be there after Play(0.2).
    box.PlayVFXLater(DeltaTime(100), &part);
    for (int i = 0; i < 2; ++i) box.PlayBesideLater(DeltaTime(100), splinters.get(), {2, 1});
    EXPECT_FALSE(part.IsActive() || hasSplinters());
    Play(0.2);
    EXPECT_TRUE(part.IsActive() && hasSplinters());
    // The place {5, 5} must be ignored for a part of the piece, which keeps its local position (1,
    // 2).
    box.PlayAt(&part, {5, 5});
    EXPECT_EQ(part.LocalPosition(), Base::Vector3(1, 2)) << "an effect that is a part of the piece must not move";
}

// Ice and chip share the cell (1, 1) but have separate views. Only the chip's view is told to
// bounce, and the ice has to leave its resting place and take on the same scale.
TEST_F(ElementViewsTest, IceMovesWithItsPiece) {
    Open("seeds 1\ni = ice 2, chip\nboard\n...\n.i.\n...\n");
    Play(0.2);
    // ViewAt returns the ice's view for this cell, so the chip is found through its mass component
    // and its view through the board. The ASSERT_NE below makes sure that these really are two
    // views.
    const auto* chip = At(1, 1).FindObjectComponent<IMassCellObjectComponent>()->Owner();
    auto& piece = dynamic_cast<CellObjectView&>(*view.Board().FindCellObject(*chip));
    auto& ice = *ViewAt<CellObjectView>(1, 1);
    ASSERT_NE(&ice, &piece);
    piece.Bounce({0, 1});
    Play(0.1);
    EXPECT_NE(ice.Object().LocalPosition(), ice.CellViewPosition());
    EXPECT_EQ(ice.Object().LocalScale(), piece.Object().LocalScale());
}

// Growing ice is drawn by one tilemap of a board component, so the test asks that surface about
// cells and not ViewAt. Hitting (1, 1) has to clear that cell, leave its neighbour (2, 1) covered
// and report exactly one moment.
TEST_F(ElementViewsTest, GrowingIceIsOneSurface) {
    FeedbackRecorder played;
    feedback = &played;
    Open("seeds 1\ngoal 9 growingice\ni = growingice\nboard\n...\n.ii\n...\n");
    Play(0.2);
    const auto* ice = game->Board().GetComponent<IGrowingIceBoardComponent>();
    const auto& surface = *view.Board().FindBoardComponent(*ice)->Object().GetBelow<TilemapController>();
    EXPECT_TRUE(surface.IsOn({1, 1}));
    Hit(1, 1);
    Play(0.2);
    EXPECT_FALSE(surface.IsOn({1, 1}));
    EXPECT_TRUE(surface.IsOn({2, 1}));
    EXPECT_THAT(played.moments, testing::ElementsAre("GrowingIce Destroy"));
}

// One hit opens the oyster. After 0.4 s its view still has to exist, be fully opaque and show the
// plain Oyster sprite.
TEST_F(ElementViewsTest, CollectedElementsFlyToTheirGoal) {
    Open("seeds 1\ngoal 3 oyster\nw = oyster 1\nboard\n...\n.w.\n...\n");
    Play(0.2);
    const Engine::Ref<CellObjectView> oyster(ViewAt<CellObjectView>(1, 1));
    const auto& picture = *oyster->Object().GetBelow<Engine::SpriteRenderer>();
    Hit(1, 1);
    Play(0.4);
    // Stops the test if the view is gone, because picture is a plain reference into it.
    ASSERT_TRUE(oyster);
    EXPECT_EQ(picture.sprite, app.content.Load<Engine::Sprite>("match3/Oyster"))
        << "the open oyster has to look like the goal";
    EXPECT_EQ(picture.color.a, 1);
}

/// Elements that one explosion has destroyed fly off one after the other.
TEST_F(ElementViewsTest, CollectedElementsAreSeenUntilTheyFlyOff) {
    for (const std::string element : {"flower 1", "sandcastle 1", "bottle 1", "shop 1"}) {
        SCOPED_TRACE(element);
        // The goal takes the word without its number: "flower 1" becomes "goal 1 flower", while
        // the element itself keeps the 1 and so breaks at the first hit.
        Open("seeds 1\ngoal 1 " + element.substr(0, element.find(' ')) + "\ne = " + element +
             "\nboard\n....\n.e..\n....\n....\n");
        Play(0.2);
        const auto& picture = *ViewAt(1, 2)->Object().FindDescendant("Body")->Get<Engine::SpriteRenderer>();
        // The counter belongs to the goal target of the view just opened, so it is fetched anew in
        // each round.
        int& departed = view.Board().GetBoardComponent<GoalTarget>()->departed;
        departed = 0;
        // The element's cell stands last of four in the explosion's list, which delays its flight:
        // it has not departed after 0.16 s, but has after 0.96 s.
        const std::vector<const Cell*> damaged{&At(0, 0), &At(1, 0), &At(2, 0), &At(1, 2)};
        // The namespace is needed, since a plain Hit would find the fixture's own method, which
        // takes coordinates and not a prepared Damage.
        Match3::Hit(&At(1, 2), Damage(*game, DamageType::Explosion, 1, nullptr, {.Damaged = &damaged}));
        Play(0.16); // the element bursts
        EXPECT_EQ(picture.color.a, 1);
        EXPECT_EQ(picture.Object().Parent()->LocalScale().x, 1);
        EXPECT_EQ(departed, 0);
        Play(0.8);
        EXPECT_EQ(departed, 1);
        // Each round opens another level in the same fixture, so the old view has to go before the
        // next Open.
        view.Destroy();
    }
}

// Each element gets its last hit 0.04 s after something else has set it moving: with 1 hit left
// after a tap, with 2 after a first hit. The damage has to be reported in both cases.
TEST_F(ElementViewsTest, LastHitIsShownAlsoDuringAnotherAnimation) {
    FeedbackRecorder heard;
    feedback = &heard;
    const auto destroy = [&](const std::string& element, const auto& disturb) {
        Open("seeds 1\ne = " + element + "\nboard\n...\n.e.\n...\n");
        Play(0.2);
        disturb();
        Play(0.04);
        // Drops what the disturbance itself reported, so that the result holds only moments from
        // the last hit on. The list is returned by value and survives the clearing in the next
        // call.
        heard.moments.clear();
        Hit(1, 1);
        Play(0.3);
        view.Destroy();
        return heard.moments;
    };
    for (auto& [element, kind] : {std::pair("discoball", "DiscoBall"),
                                  {"flowerpot", "FlowerPot"},
                                  {"basket", "BasketWithIvy"},
                                  {"log", "WoodLog"}}) {
        // The number at the end is what the hit leaves over. With 2 the first hit brings it to 1,
        // and only the second reports "Damage 0".
        const auto isHit = testing::Contains(std::string(kind) + " Damage 0");
        EXPECT_THAT(destroy(element + std::string(" 1"), [&] { ViewAt<CellObjectView>(1, 1)->Tap(); }), isHit);
        EXPECT_THAT(destroy(element + std::string(" 2"), [&] { Hit(1, 1); }), isHit);
    }
}

// In "rrbr" the red chip at x = 3 can move to x = 2 and complete the row 0 to 2. The hint is
// started once and has to play at least twice by itself.
TEST_F(ElementViewsTest, HintRepeatsUntilItIsStopped) {
    Open("r = chip red\nb = chip blue\nboard\nrrbr\n");
    Play(0.2);
    auto& piece = *ViewAt<CellObjectView>(3, 0);
    constexpr CellOffset row[] = {{0, 0}, {1, 0}, {2, 0}};
    const DeltaTime duration = piece.PlayHint({{3, 0}, {2, 0}, {0, 0}, row});
    // The target lies to the left, so a piece that shows the hint stands more than 0.1 cells left
    // of its resting place.
    const auto isAside = [&] { return piece.Object().LocalPosition().x < piece.CellViewPosition().x - 0.1f; };
    for (int repetition = 0; repetition < 2; ++repetition) {
        // PlayHint returns the length of one repetition. A quarter into it the piece is aside, and
        // after the other three quarters it is back, which puts the second round at the same
        // phase.
        Play(duration.FloatSeconds() / 4);
        EXPECT_TRUE(isAside()) << "repetition " << repetition;
        Play(duration.FloatSeconds() * 3 / 4);
        EXPECT_FALSE(isAside()) << "repetition " << repetition;
    }
}

// Moving the red chip from (3, 1) to (2, 1) would match, yet the hint is asked for the rocket.
// Equal start and end cells stand for a tap, shown by growing more than 5 % instead of moving
// aside.
TEST_F(ElementViewsTest, ChosenHintCanBeATapAlthoughThereAreMatches) {
    Open("r = chip red\nb = chip blue\no = rocket across\nboard\nrrbr\nb.ob\n");
    Play(0.2);
    const auto& rocket = ViewAt<CellObjectView>(2, 0)->Object();
    const float size = rocket.LocalScale().x;
    view.Board().GetBoardComponent<MoveHintBoardComponentView>()->TryPlayHint({2, 0}, {2, 0}, {});
    Play(0.3);
    EXPECT_GT(rocket.LocalScale().x, size * 1.05f);
}

TEST_F(ElementViewsTest, PiecesSwayWhenOthersLandIfConfigured) {
    Open("r = chip red\nb = chip blue\ng = chip green\nboard\nrbgr\ngrbg\nrbgr\nbgrb\n");
    game->Board().StartGameplay();
    Play(2);
    // Runs up to 100 steps of 0.02 s and stops at the first "shake". A false result therefore
    // means that two seconds have passed, so the next action starts from a settled board.
    const auto doesAnySway = [&] {
        for (int step = 0; step < 100; ++step) {
            Play(0.02);
            for (const auto* art : view.Object().GetAllBelow<MeshClipAnimator>())
                if (art->IsPlaying(0, "shake")) return true;
        }
        return false;
    };
    // After this swap no three equal chips stand in a line, so nothing falls and any swaying would
    // come from the swap itself.
    Swipe({0, 0}, {0, 1});
    EXPECT_FALSE(doesAnySway()) << "swapped pieces must not sway";
    for (int x = 0; x < 4; ++x) Hit(x, 0);
    EXPECT_FALSE(doesAnySway()) << "the game's template wants more landed pieces than a board has";
    // Lowers the threshold in the running component through its field name. The cast is unchecked,
    // so leastPieces has to stay an int. The same four hits as before, one in each column, must
    // now be enough.
    Engine::Component& gravityView = *view.Board().GetBoardComponent<GravityBoardComponentView>();
    *static_cast<int*>(Base::FindField(gravityView, "leastPieces").field) = 3;
    for (int x = 0; x < 4; ++x) Hit(x, 0);
    EXPECT_TRUE(doesAnySway());
}

// Launches clips 0.1 s apart on one track, so that each cuts off the one before. After the final
// idle the art has to be back at scale 1 and without rotation, or remains of a broken-off clip
// would add up.
TEST_F(ElementViewsTest, InterruptedAnimationLeavesNoTrace) {
    Open("seeds 1\nf = flower 2\ng = grass 2\nboard\n.fg\n...\n...\n");
    Play(0.2);
    for (const int x : {0, 1, 2}) {
        auto& piece = *ViewAt<CellObjectView>(x, 2);
        auto& art = *piece.Object().GetBelow<MeshClipAnimator>();
        for (const char* clip : {"tap", "shake", "tap", "idle"}) {
            art.LaunchAnimation(AnimationMode::SetTrack, {clip});
            Play(0.1);
        }
        EXPECT_LT((art.Object().LocalScale() - Base::Vector3(1, 1, 1)).Length(), 0.001f) << "column " << x;
        EXPECT_LT(art.Object().LocalEuler().Length(), 0.01f) << "column " << x;
    }
}

// Three taps come 0.1 s apart. The box reports all three, while the flower is still moving from
// the first one and ignores the other two.
TEST_F(ElementViewsTest, SomeElementsReactToEachTouchAndOthersOnlyAtRest) {
    FeedbackRecorder heard;
    feedback = &heard;
    Open("seeds 1\nb = box 2\nf = flower 2\nboard\n.bf\n...\n...\n");
    Play(0.2);
    for (int i = 0; i < 3; ++i) {
        for (const int x : {1, 2}) ViewAt<CellObjectView>(x, 2)->Tap();
        Play(0.1);
    }
    EXPECT_EQ(std::ranges::count(heard.moments, "Box Tap 2"), 3);
    EXPECT_EQ(std::ranges::count(heard.moments, "Flower Tap 2"), 1);
}

TEST_F(ElementViewsTest, ChainReactsToTouchesOnlyAtRest) {
    FeedbackRecorder heard;
    feedback = &heard;
    Open("seeds 1\nc = chain 2, chip red\nboard\n.c.\n...\n...\n");
    // Clears the record first, so the answer depends on this one tap alone.
    const auto reactsToTap = [&] {
        heard.moments.clear();
        ViewAt<CellObjectView>(1, 2)->Tap();
        return !heard.moments.empty();
    };
    // The chain is not at rest directly after opening, nor 0.5 s after a hit. It answers again 1.1
    // s after opening and 1.5 s after the hit.
    EXPECT_FALSE(reactsToTap());
    Play(1.1);
    EXPECT_TRUE(reactsToTap());
    // The tap that was just answered moves the chain as well, so it gets time to come to rest
    // before the hit.
    Play(1.5);
    Hit(1, 2);
    Play(0.5);
    EXPECT_FALSE(reactsToTap());
    Play(1);
    EXPECT_TRUE(reactsToTap());
}

// The sound has to come within the call of Hit, before any frame runs, even though the box was
// touched 0.05 s earlier. The vibration follows within 0.4 s. ElementsAre also fixes the order and
// rules out further moments.
TEST_F(ElementViewsTest, BoxSoundsWhenHitAndVibratesWhenTheHitIsSeen) {
    FeedbackRecorder heard;
    feedback = &heard;
    Open("seeds 1\nb = box 2\nboard\n.b.\n...\n...\n");
    Play(0.2);
    ViewAt<CellObjectView>(1, 2)->Tap();
    Play(0.05);
    heard.moments.clear();
    Hit(1, 2);
    EXPECT_THAT(heard.moments, testing::ElementsAre("Box Damage 1"))
        << "the hit has to be heard while the box still moves from the touch";
    Play(0.4);
    EXPECT_THAT(heard.moments, testing::ElementsAre("Box Damage 1", "Box Felt"));
}

// The same sandcastle is broken once as a bystander and once as the goal. Both report the damage
// at once, but "Destroy" is heard within 0.3 s only for the wanted one.
TEST_F(ElementViewsTest, CollectedElementsAreHeardBreakingOnTheirWay) {
    FeedbackRecorder heard;
    feedback = &heard;
    for (const bool isWanted : {false, true}) {
        // The first round has no view to destroy yet.
        if (shown) view.Destroy();
        Open(std::string("seeds 1\ngoal 1 ") + (isWanted ? "sandcastle" : "egg") +
             "\ns = sandcastle 1\nboard\n....\n.s..\n....\n....\n");
        Play(0.2);
        heard.moments.clear();
        Hit(1, 2);
        EXPECT_THAT(heard.moments, testing::Contains("Sandcastle Damage 0"));
        EXPECT_THAT(heard.moments, testing::Not(testing::Contains("Sandcastle Destroy")));
        Play(0.3);
        // The flag serves as the expected number: 0 for the egg goal, 1 for the sandcastle goal.
        EXPECT_EQ(std::ranges::count(heard.moments, "Sandcastle Destroy"), isWanted);
    }
}

TEST_F(ElementViewsTest, LargeElementsDoNotSway) {
    Open("seeds 1\nw = watermelon\nb = box 2\nc = coinmaker up 1\nboard\n....\nw.bc\n....\n");
    Play(0.2);
    // Asks the view directly to sway and looks without running a frame, so the clip has to start
    // within WindShake.
    const auto doesSway = [&](int x) {
        auto& view = *ViewAt<CellObjectView>(x, 1);
        view.WindShake();
        return view.Object().GetBelow<MeshClipAnimator>()->IsPlaying(0, "shake");
    };
    EXPECT_TRUE(doesSway(0));
    EXPECT_FALSE(doesSway(2));
    EXPECT_FALSE(doesSway(3)) << "large elements must not sway";
}

// The second hit sets off three rockets, and each has to report its start and its impact exactly
// once within four seconds.
TEST_F(ElementViewsTest, EachFireworkRocketIsHeardAtStartAndHit) {
    FeedbackRecorder heard;
    feedback = &heard;
    Open("seeds 1\nf = firework\nboard\n....\n.f..\n....\n");
    Hit(1, 1);
    Hit(1, 1);
    Play(4);
    for (const char* moment : {"FireworkProjectile Activate", "FireworkProjectile Destroy"})
        EXPECT_EQ(std::ranges::count(heard.moments, moment), 3) << moment;
}

TEST(MeshClips, ReportTheirEvents) {
    TestApplication app{"content"};
    const auto clip = std::make_shared<Engine::Clip>();
    clip->length = 1;
    // The text holds track, clip and event, separated by commas. HasEvent looks for the last part,
    // so "hit" is found and "damage" is not.
    clip->events = {{0.2f, "AnimationEvent", "0,damage,hit"}};
    const auto plan = std::make_shared<Engine::AnimatorPlan>();
    const auto rest = std::make_shared<Engine::Clip>();
    rest->length = 1;
    rest->loop = true;
    plan->layers.emplace_back().states = {{"idle", rest}, {"damage", clip}};

    auto& object = app.scenes.Add("Piece");
    auto& animator = object.Add<Engine::Animator>();
    auto& clips = object.Add<MeshClipAnimator>();
    *static_cast<Engine::Ref<Engine::Animator>*>(Base::FindField(clips, "animator").field) = &animator;
    clips.SetPlan(plan);
    EXPECT_TRUE(clips.HasEvent("hit"));
    EXPECT_FALSE(clips.HasEvent("damage"));

    std::string heard;
    const auto listening = clips.OnAnimationEvent.Subscribe(
        [&](int, const std::string& name, std::string_view event) { heard += name + ":" + std::string(event); });
    clips.LaunchAnimation(AnimationMode::SetTrack, {"damage"});
    // Five frames of 0.1 s pass the event at 0.2 s but not the clip's end at 1 s, so the event is
    // reported once.
    for (int i = 0; i < 5; ++i) app.RunFrame(0.1);
    EXPECT_EQ(heard, "damage:hit");

    // An endless animation has finished when the animator itself goes on to another one.
    const auto finishing =
        clips.OnAnimationFinished.Subscribe([&](int, const std::string& name) { heard += " " + name + " over"; });
    // Idle loops, so the queued damage does not get its turn by itself. Playing it on the animator
    // directly goes around the clips object, which notices in the next frame and reports idle as
    // finished. The first damage clip, replaced halfway, reports no end, and the new one is still
    // short of its event.
    clips.LaunchAnimation(AnimationMode::SetTrack, {"idle"});
    clips.LaunchAnimation(AnimationMode::SetNextTrack, {"damage"});
    for (int i = 0; i < 5; ++i) app.RunFrame(0.1);
    EXPECT_TRUE(clips.IsPlaying(0, "idle"));
    animator.Play("damage");
    app.RunFrame(0.1);
    EXPECT_TRUE(clips.IsPlaying(0, "damage"));
    EXPECT_EQ(heard, "damage:hit idle over");
}

TEST(MeshClips, QueuedSkeletonClipsPlayInTurn) {
    TestApplication app{"content"};
    auto& object = app.scenes.Add("Piece");
    auto& skeleton = object.Add<Engine::Skeleton>();
    ASSERT_TRUE(Engine::FromJsonText(R"({"clips": {"damage": {"length": 0.3}, "idle": {"length": 0.2}, "wink": {
        "length": 0.3, "events": [{"time": 0.1, "action": "Event", "text": "shut"}]}}})",
                                     skeleton));
    object.SetActive(false); // until it is set up
    auto& clips = object.Add<SkeletonMeshAnimator>();
    *static_cast<Engine::Ref<Engine::Skeleton>*>(Base::FindField(clips, "component").field) = &skeleton;
    object.SetActive(true);
    std::string events;
    Base::Connections listening;
    listening += clips.OnAnimationFinished.Subscribe([&](int, const std::string& clip) { events += clip + ". "; });
    listening += clips.OnAnimationEvent.Subscribe(
        [&](int, const std::string& clip, std::string_view event) { events += clip + ":" + std::string(event) + ' '; });
    const auto play = [&](int frames) {
        while (frames-- > 0) app.RunFrame(0.1);
    };
    clips.LaunchAnimation(AnimationMode::SetTrack, {"damage"});
    for (const char* next : {"wink", "idle"}) clips.LaunchAnimation(AnimationMode::SetNextTrack, {next});
    play(1);
    // IsPlaying is also true for a clip that waits in the queue; HasStarted tells the two apart.
    EXPECT_TRUE(clips.IsPlaying(0, "damage") && clips.IsPlaying(0, "idle"));
    EXPECT_FALSE(clips.HasStarted(0, "idle"));
    // The clips need 0.3 + 0.3 + 0.2 = 0.8 s, and 13 frames of 0.1 s leave room to spare. The
    // string proves the order, and that wink's event comes before its end.
    play(12);
    EXPECT_EQ(events, "damage. wink:shut wink. idle. ");
    EXPECT_FALSE(clips.IsPlaying(0, "idle"));
    EXPECT_FALSE(skeleton.IsEnabled()) << "the skeleton has to be off after the last clip";
    // A new clip has to switch the skeleton on again within the call, before any frame.
    clips.LaunchAnimation(AnimationMode::SetTrack, {"wink"});
    EXPECT_TRUE(skeleton.IsEnabled() && clips.HasStarted(0, "wink"));
    EXPECT_EQ(clips.Length("wink"), DeltaTime(300));
}

TEST_F(ElementViewsTest, BallThatChangesTwiceStartsAgainFromItsOldTone) {
    Open("b = ball red\nboard\n...\n.b.\n");
    Play(0.2);
    auto& ball = *At(1, 0).GetFirstObject<IColoredCellObject>();
    const auto& dots = *view.Board().FindCellObject(ball)->Object().GetBelow<Engine::ParticleEffect>();
    // A copy, since dots refers to the live effect, whose colour goes on changing.
    const Base::Color red = dots.colorFrom;
    ball.ChangeColor(ColorEnum::Blue);
    Play(0.3);
    EXPECT_NE(dots.colorFrom, red);
    // The second change comes 0.3 s into the first. Its fade has to begin at the red from before
    // both changes and not at the tone reached so far, so 0.02 s later red and blue are within
    // 0.05 of the old values.
    ball.ChangeColor(ColorEnum::Green);
    Play(0.02);
    EXPECT_NEAR(dots.colorFrom.r, red.r, 0.05f);
    EXPECT_NEAR(dots.colorFrom.b, red.b, 0.05f);
}

TEST_F(ElementViewsTest, LastTilesGlowInSyncAfterAHit) {
    Open("seeds 1\nt = tile 2\nboard\n...\n...\n*.t\nt..\n");
    Play(0.2);
    const std::vector tiles{At(2, 1).GetFirstObject<ITileCellObject>(), At(0, 0).GetFirstObject<ITileCellObject>()};
    // Raises the signal on the tiles directly, without waiting for the rules to do so.
    const auto glow = [&] {
        for (const auto* tile : tiles) tile->GlowChanged.Raise(true);
    };
    glow();
    Play(0.3);
    // The hit disturbs one of the two animations and leaves that tile 1 of its 2 layers. After the
    // second signal both must play "glow" at the same time position, or they would pulse out of
    // step.
    Hit(0, 0);
    Play(0.1);
    glow();
    Play(0.1);
    std::vector<float> played;
    for (const auto* tile : tiles) {
        const auto now = view.Board().FindCellObject(*tile)->Object().GetBelow<Engine::Animator>()->Current();
        EXPECT_EQ(now.name, "glow");
        played.push_back(now.played);
    }
    EXPECT_FLOAT_EQ(played[0], played[1]);
}

} // namespace
