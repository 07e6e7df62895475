/*
 * Tests the flower craft at three levels: whole games played through the panel, single bouquets
 * built from a small environment made in the test, and plain settings without a running craft.
 * Played games go from Collecting through Decoration, ChoosingVase and Timelapse to Finalization,
 * and the back button leads the other way; an environment can leave some of these steps out.
 * Settings loaded through app.content are the objects the craft itself uses, so a test changes the
 * craft by writing to them. Time passes only through frames the tests run, which makes the pauses
 * exact enough to look into the middle of an animation.
 */
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/files/Files.h"
#include "engine/motion/Clip.h"
#include "minigames/bouquet/MinigameController.h"
#include "tests/minigames/CraftOnScreen.h"

namespace QuonMinigames::Florist {

namespace {

struct BouquetOnScreen : CraftOnScreen {
    MinigameController& Controller() const { return *minigame->Object().Get<MinigameController>(); }
};

} // namespace

TEST_F(BouquetOnScreen, FlowersAreArrangedInAVase) {
    OpenWindow();
    Enter("Bouquet", "Spring");
    TakePicture("table");
    Choose(0);
    Play(0.6);
    TakePicture("flying");
    Play(1.5);
    TakePicture("roses");
    Choose(1);
    Play(2);
    Choose(2);
    Play(2);
    TakePicture("three");
    // The fourth handful fills the bouquet, and the craft goes on to Decoration without the apply
    // button.
    Choose(0);
    Await("Decoration");
    Play(1.2);
    TakePicture("full");
    for (std::size_t i = 0; i < 3; ++i) {
        Choose(i);
        Play(1);
        TakePicture("decor");
    }
    Apply();
    Await("ChoosingVase");
    Play(2);
    TakePicture("vase");
    for (std::size_t i = 1; i < 3; ++i) {
        Choose(i);
        // After 0.4 seconds the change of vases is still under way; the 2 seconds below let it
        // end.
        Play(0.4);
        TakePicture("changing");
        Play(2);
        TakePicture("vase");
    }
    Choose(0);
    Apply();
    Await("Timelapse");
    Play(2);
    TakePicture("again");
    Await("Finalization");
    Play(1.2);
    TakePicture("final");
    Play(3);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
    const auto& subject = result->FinalRenderedResult.at(0).at(0).Subject;
    if (!PictureFolder().empty()) Engine::Files::Write(PictureFolder() + "/90-bouquet.png", ToPng(*subject->Image));
}

// Restores the same finished work twice and compares the heights: without a choice of vases, the
// bouquet has to end more than 0.3 lower than in its vase.
TEST_F(BouquetOnScreen, BouquetAppearsWithoutAChoiceOfVases) {
    OpenWindow();
    Enter("Bouquet", "Spring");
    for (const std::size_t kind : {0u, 1u, 2u}) {
        Choose(kind);
        Play(2);
    }
    const auto made = Controller().CurrentWork();
    // A copy, so the flag set below changes how the work is restored and leaves the running craft
    // alone.
    MinigameEnvironment environment = Controller().Environment();
    // Measures the top before the object is destroyed. Destroying it at once keeps it out of the
    // picture of the next call.
    const auto heightOf = [&] {
        Engine::SceneObject* object = minigame->Config().RestoreResultObject(environment, *made);
        const float top = Engine::BoundsOfTree(*object).max.y;
        const auto taken = FinalRenderer().RenderResult(*object);
        if (!PictureFolder().empty())
            Engine::Files::Write(PictureFolder() + "/92-" + std::to_string(pictures++) + ".png",
                                 ToPng(*taken[0][0].Subject->Image));
        object->DestroyNow();
        return top;
    };
    const float inVase = heightOf();
    environment.isChoosingVaseStateSkippable = true;
    EXPECT_LT(heightOf(), inVase - 0.3f);
}

TEST_F(BouquetOnScreen, DevelopersCanRestartOrFinish) {
    Enter("Bouquet", "Spring");
    Controller().TeleportToTimeLapse();
    Await("Decoration");
    // At most three places may still be free after the jump.
    EXPECT_GT(Controller().Bouquet->GetCurrentAmountAllFlowers(), Controller().Bouquet->MaxAmountFlowers() - 4);
    Await("Timelapse");
    host.DebugRestart();
    // A restart takes some frames, and until then the host has no active craft. The fixture's
    // pointer belongs to the craft before the restart, so it has to be set anew.
    for (int i = 0; i < 200 && !host.ActiveMinigame(); ++i) Play(0.02);
    minigame = host.ActiveMinigame();
    ASSERT_TRUE(minigame);
    Play(1);
    Click(*minigame->Panel().buttonClose);
    Play(0.2);
    EXPECT_TRUE(result) << "after a restart, the result has to reach the first caller";
}

TEST_F(BouquetOnScreen, GlowsUntilItIsChangedAgain) {
    Enter("Bouquet", "Autumn", {.DisableTapToContinue = false});
    // Reads a number shared by all shaders, so it shows what the craft has set without looking at
    // pixels. It is 0 when Finalization begins and 1 two seconds later.
    const auto glow = [this] { return app.drawing.forAllShaders.Find("_McapTransition")->number.x; };
    Controller().TeleportToTimeLapse();
    Await("Finalization");
    EXPECT_EQ(glow(), 0);
    Play(2);
    EXPECT_EQ(glow(), 1);
    Play(3);
    EXPECT_FALSE(minigame->Panel().buttonBack->IsShown());
    // Going back has to work although the button is hidden by now.
    GoBack();
    Await("ChoosingVase");
    Play(1.5);
    EXPECT_EQ(glow(), 0);

    const auto config = app.content.Load<Florist::MinigameConfig>("minigames/Bouquet");
    // An empty clip of one second serves for hiding and showing. After 0.8 seconds the old vase is
    // still leaving, so no vase is current and the index is -1; after 1.2 seconds the new one has
    // taken its place.
    const auto clip = std::make_shared<Engine::Clip>();
    clip->length = 1;
    config->hideVaseAnimationClip = config->showVaseAnimationClip = clip;
    Choose(1);
    Play(0.8);
    EXPECT_EQ(Controller().VaseIndex(), -1) << "the old vase has to disappear by its own clip first";
    Play(0.4);
    EXPECT_EQ(Controller().VaseIndex(), 1);
}

TEST_F(BouquetOnScreen, SharedButtonsStayBetweenSteps) {
    const auto environment = app.content.Load<Florist::MinigameEnvironment>("minigames/bouquet/Spring");
    // With both steps skippable, one press of the back button leads from Finalization straight to
    // Decoration.
    environment->isChoosingVaseStateSkippable = environment->isTimelapseStateSkippable = true;
    Enter("Bouquet", "Spring", {.DisableTapToContinue = false});
    Controller().TeleportToTimeLapse();
    Await("Finalization");
    Play(2);
    EXPECT_TRUE(minigame->Panel().buttonApply->IsShown());
    Click(*minigame->Panel().buttonBack);
    Await("Decoration");
    Play(1);
    Click(*minigame->Panel().buttonBack);
    float smallest = 1;
    // Looks at every frame for two seconds and keeps the smallest scale. A button that shrinks and
    // grows again would look unchanged if it were checked only at the end.
    for (int i = 0; i < 120; ++i) {
        Frame();
        smallest = std::min(smallest, minigame->Panel().buttonApply->Object().LocalScale().x);
    }
    EXPECT_EQ(State(), "Collecting");
    EXPECT_GT(smallest, 0.99f) << "a button that both steps have must not disappear";
}

TEST_F(BouquetOnScreen, FullBouquetIsRecognisedOnReturn) {
    Enter("Bouquet", "Spring");
    for (int handful = 0; handful < 4; ++handful) {
        Choose(0);
        Play(2);
    }
    Await("Decoration");
    Play(1);
    // The same button has two meanings here: in Decoration it leaves the step, while in Collecting
    // it takes flowers away. The bar has to show a full bouquet between the two presses.
    Click(*minigame->Panel().buttonBack);
    Await("Collecting");
    Play(1);
    const auto& bar = *minigame->Panel().progressBar->Object().GetBelow<Engine::Text>();
    EXPECT_EQ(bar.GetText(), "100%");
    Click(*minigame->Panel().buttonBack);
    Play(2);
    EXPECT_EQ(bar.GetText(), "78%") << "the undo button has to remove a handful";
}

TEST_F(BouquetOnScreen, HeldButtonsRepeat) {
    Enter("Bouquet", "Spring");
    int undos = 0, groups = 0;
    const auto counting = minigame->Panel().OnEvent.Subscribe([&](const MainPanelEvent& event) {
        // The comparison gives 1 for an event of this kind and 0 for another, so the sum counts
        // the events.
        undos += event.EventType == MainPanelEvent::TypeOfEvent::ButtonRevert_Click;
        groups += event.EventType == MainPanelEvent::TypeOfEvent::ButtonGroup_Click;
    });
    // Presses the middle of the part, whose world coordinates on the panel are used as screen
    // coordinates. The 0.1 seconds after the release give a late event time to be counted.
    const auto hold = [this](const Engine::Component& part, double seconds) {
        app.input.MoveMouse(part.Object().LocalToWorld(part.Object().Rectangle()->OwnRect().Center()).XY());
        app.input.PressMouse();
        Play(seconds);
        app.input.ReleaseMouse();
        Play(0.1);
    };
    hold(minigame->Panel().Group(1).Button(0), 1.5); // works at once, and again after 1.2 seconds
    EXPECT_EQ(groups, 2) << "the release of a held button must not add flowers";
    Play(2);
    const int full = Controller().Bouquet->GetCurrentAmountAllFlowers();
    // Shorter than the 1.2 seconds after which a held button repeats, so there is one undo.
    hold(*minigame->Panel().buttonBack, 0.7);
    EXPECT_EQ(undos, 1);
    Play(1);
    EXPECT_LT(Controller().Bouquet->GetCurrentAmountAllFlowers(), full);
    Click(*minigame->Panel().buttonBack);
    EXPECT_EQ(undos, 2);
}

TEST_F(BouquetOnScreen, SkippingChoosesRareFlowersAndTwigsAreRemembered) {
    Enter("Bouquet", "Spring");
    Click(*minigame->Panel().buttonSkip);
    Await("Decoration");
    const auto flowers = [this](int kind) { return Controller().Bouquet->GetCurrentAmountFlowersByIndex(kind); };
    // Skipping fills the 18 places unevenly: 4 + 10 + 4.
    EXPECT_EQ((std::vector{flowers(0), flowers(1), flowers(2)}), (std::vector{4, 10, 4}));
    Choose(1);
    Choose(2); // at once
    EXPECT_EQ(Controller().Bouquet->CurrentIndexDecor(), 2);
    // Calls the action by its name and returns true if it was carried out, so the check after it
    // cannot pass merely because nothing happened.
    EXPECT_TRUE(Engine::CallAction(Controller().Bouquet->Object(), "LookVariant1"));
    EXPECT_EQ(Controller().Bouquet->CurrentIndexDecor(), 2) << "a look at a variant must not change the choice";
    // Ends the first game completely before the second: the result's action removes the aborted
    // craft, and the pointer to it is cleared before Enter sets a new one.
    minigame->Abort();
    Play(0.2);
    result->DestroyAction();
    minigame = nullptr;
    Enter("Bouquet", "Spring");
    Click(*minigame->Panel().buttonSkip);
    Await("Decoration");
    EXPECT_EQ(Controller().Bouquet->CurrentIndexDecor(), 2) << "the last choice has to be remembered";
    Play(0.5);
    Click(*minigame->Panel().buttonBack);
    Await("Collecting");
    // Returning to Collecting takes the twigs off again, and -1 means none.
    EXPECT_EQ(Controller().Bouquet->CurrentIndexDecor(), -1);
}

// Follows one small bouquet through its whole life: filling, rearranging, a flight that is broken
// off, and changes of the vase. Each part starts from the four flowers the one before has left.
TEST_F(BouquetOnScreen, FlowersMakeRoomForEachOther) {
    MinigameEnvironment environment;
    environment.flowerGroups = {{.id = "a", .icon = nullptr, .flowerAssets = {std::make_shared<FlowerDesign>()}}};
    // Two rings of four give slots 0 to 3 inside and 4 to 7 outside; the numbers expected below
    // rely on this.
    environment.orbits = {{.count = 4, .radius = 0.1f, .lean = 10}, {.count = 4, .radius = 0.2f, .lean = 40}};
    const MinigameGameplaySettings settings;
    auto& bouquet = app.scenes.Add("bouquet").Add<BouquetAsset>();
    bouquet.Init(environment, settings, {0, 0, -5});
    const auto places = [&] {
        std::vector<int> taken;
        for (std::size_t i = 0; i < bouquet.Slots().size(); ++i)
            if (bouquet.Slots()[i].item) taken.push_back(static_cast<int>(i));
        return taken;
    };
    const int front = bouquet.GetFreeFlowerSlot();
    EXPECT_LT(bouquet.Slots()[std::size_t(front)].Tip().z, 0) << "new flowers have to come to the front";
    std::vector<FlowerAsset*> flowers;
    // The free slot stays the same in each round: the new flower takes the front, and the ones
    // already there move to other slots of the inner ring.
    for (int i = 0; i < 4; ++i) {
        EXPECT_EQ(bouquet.GetFreeFlowerSlot(), front) << "older flowers have to make room in front";
        flowers.push_back(&bouquet.NewFlower(0, 0));
        bouquet.AddFlower(*flowers.back());
        EXPECT_EQ(bouquet.Slots()[std::size_t(front)].item.Get(), flowers.back());
    }
    EXPECT_EQ(places(), (std::vector{0, 1, 2, 3})) << "the inner ring has to be filled first";

    // Optimizing moves the four flowers from the inner slots to the outer ones. Undoing it has to
    // restore the exact order and not just the set of slots, so the front flower is checked too.
    bouquet.OptimizeBouquet();
    EXPECT_EQ(places(), (std::vector{4, 5, 6, 7}));
    bouquet.DeoptimizeBouquet();
    EXPECT_EQ(places(), (std::vector{0, 1, 2, 3}));
    EXPECT_EQ(bouquet.Slots()[std::size_t(front)].item.Get(), flowers.back())
        << "each flower has to return to its slot";

    auto& start = app.scenes.Add("start");
    FlowerFlyManager flights(bouquet, settings,
                             {.duration = 1,
                              .movingCurve = settings.gameplayFlyFlowerMovingCurve,
                              .rotationCurve = settings.gameplayFlyFlowerRotationCurve},
                             start);
    FlowerAsset& flying = bouquet.NewFlower(0, 0);
    flights.StartFly(flying, {});
    // Half of the flight of one second, so the flower exists but has not arrived.
    flights.Update(0.5f);
    EXPECT_EQ(bouquet.GetCurrentAmountAllFlowers(), 4) << "a flower counts only when it has arrived";
    // The flight is stopped first, so that it no longer moves a flower about to be removed. The
    // list then shrinks from 5 to 4, while the count stays at 4 because the flower had not been
    // counted.
    EXPECT_TRUE(flights.StopFlyFlowerProcess(flying));
    bouquet.RemoveLastFlower();
    EXPECT_EQ(bouquet.FlowerAssets().size(), 4u);
    EXPECT_EQ(bouquet.GetCurrentAmountFlowersByIndex(0), 4);

    VaseAsset vase, other;
    vase.id = "vase";
    other.id = "other";
    using enum FlowerState;
    // Each row gives the vase to set, the state right after that and the state a second later. The
    // order matters, since a row starts from the vase of the row before: none to the first, first
    // to second, second to none.
    const std::tuple<const VaseAsset*, FlowerState, FlowerState> changes[] = {
        {&vase, FlyToVase, InVase}, {&other, FlyWhileChangingVase, InVase}, {nullptr, FlyFromVase, InBouquet}};
    for (const auto& [newVase, stateInFlight, stateOnArrival] : changes) {
        bouquet.SetVase(newVase);
        EXPECT_EQ(flowers[0]->CurrentState, stateInFlight);
        Play(1);
        EXPECT_EQ(flowers[0]->CurrentState, stateOnArrival);
    }
}

TEST_F(BouquetOnScreen, FlowersSwayByTheirType) {
    MinigameEnvironment environment;
    const auto usual = std::make_shared<FlowerDesign>(), stiff = std::make_shared<FlowerDesign>();
    // Gives this flower sway values of its own. With all limits at 0 it cannot bend, while the
    // usual one follows the general settings.
    stiff->sway.emplace();
    for (auto* values : {&stiff->sway->shortFlowerValues, &stiff->sway->longFlowerValues})
        values->top.amplitudeLimit = values->bottom.amplitudeLimit = 0;
    environment.flowerGroups = {{.id = "a", .icon = nullptr, .flowerAssets = {usual, stiff}}};
    environment.orbits = {{.count = 4, .radius = 0.1f}, {.count = 4, .radius = 0.2f, .isDecor = true}};
    // Four twig slots share a list of two objects in turn, and the first is null, so two slots get
    // a twig.
    environment.decorVariants = {{.id = "twigs", .icon = nullptr, .decorObjects = {nullptr, usual}}};
    const MinigameGameplaySettings settings;
    // Tried in both directions, because a sway with a fixed sign would pass one of them by chance.
    for (const float turn : {10.0f, -10.0f}) {
        auto& bouquet = app.scenes.Add("bouquet").Add<BouquetAsset>();
        bouquet.Init(environment, settings, {0, 0, -5});
        FlowerAsset& first = bouquet.NewFlower(0, 0);
        bouquet.AddFlower(first);
        Play(0.1);
        const float before = first.BudPosition().x;
        bouquet.Object().SetEuler({0, turn, 0});
        // Taken after the turn and before the next frame. The flower's parent must then lie on the
        // other side of x = 0, which makes the product negative.
        const float side = first.Object().Position().x;
        Frame();
        FlowerAsset& second = bouquet.NewFlower(0, 1);
        bouquet.AddFlower(second);
        EXPECT_LT(first.Object().Parent()->Position().x * side, 0)
            << "the flower has to sway against the turn; before it, its head was at x = " << before;
        // Pushes the whole bouquet sideways so that both flowers feel the same movement: the usual
        // one has to bend, and the stiff one has to stay at exactly 0.
        bouquet.Object().SetPosition({0.3f, 0, 0});
        Play(0.1);
        EXPECT_GT(first.Bend().top.Length(), 0.01f);
        EXPECT_EQ(second.Bend().top.Length(), 0);
        bouquet.ShowDecor(0);
        const auto isTwig = [](const BouquetSlot& slot) { return slot.isDecor && slot.item; };
        EXPECT_EQ(std::ranges::count_if(bouquet.Slots(), isTwig), 2) << "a missing object has to leave its slots empty";
    }
}

// Measures how much the movement of each bud changes from one frame to the next. A bud that moves
// 0.1 in one frame and 0.4 in the same direction in the next counts as a jerk of 0.3, above the
// limit of 0.2.
TEST_F(BouquetOnScreen, FlowersFlySmoothlyWhileTheTableTurns) {
    Enter("Bouquet", "Spring");
    struct Bud {
        Base::Vector3 position, movement; // in the last frame
        int frames = 0;
    };
    std::map<const FlowerAsset*, Bud> buds;
    float largestJerk = 0;
    const auto watch = [&](double seconds) {
        // Frames pass between two watches, so positions kept from the last one would look like
        // jumps.
        buds.clear();
        for (double time = 0; time < seconds; time += 1 / 60.0) {
            Frame();
            for (const auto& flower : Controller().Bouquet->FlowerAssets()) {
                Bud& bud = buds[flower.Get()];
                const Base::Vector3 movement = flower->BudPosition() - bud.position;
                if (flower->CurrentState != FlowerState::Fly) bud.frames = 0;
                // Two stored positions are needed for a first movement and a third frame for a
                // change of it. At count 0 there is no earlier position and at 1 no earlier
                // movement, so the comparison starts at 2.
                if (bud.frames > 1) largestJerk = std::max(largestJerk, (movement - bud.movement).Length());
                bud = {flower->BudPosition(), movement, bud.frames + 1};
            }
        }
    };
    const Base::Vector2 middle = app.screen.Size() / 2;
    for (const float movement : {0.05f, -0.05f}) { // lets the table turn to this side
        Drag({middle, middle + Base::Vector2(app.screen.Size().x * movement, 0)}, 0.5);
        for (const std::size_t kind : {0, 1}) {
            Choose(kind);
            watch(1.7);
        }
    }
    EXPECT_EQ(Controller().Bouquet->GetFreeFlowerSlot(), -1) << "all flowers have to arrive";
    EXPECT_LT(largestJerk, 0.2f);
}

TEST_F(BouquetOnScreen, TwigsAppearInThePictureAsPlaced) {
    const auto environment = app.content.Load<MinigameEnvironment>("minigames/bouquet/Spring");
    environment->decorVariants[0].decorObjects[1] = nullptr; // every second place is free
    Enter("Bouquet", "Spring");
    BouquetAsset& bouquet = *Controller().Bouquet;
    const auto twigSlots = [](BouquetAsset& shown) {
        std::vector<std::size_t> slots;
        for (std::size_t i = 0; i < shown.Slots().size(); ++i)
            if (shown.Slots()[i].isDecor && shown.Slots()[i].item) slots.push_back(i);
        return slots;
    };
    bouquet.ShowDecor(0);
    const auto before = twigSlots(bouquet);
    bouquet.OptimizeBouquet();
    // If optimizing left the twigs where they were, the comparison at the end would prove nothing
    // about the order.
    ASSERT_NE(twigSlots(bouquet), before);
    const Engine::SceneObject* object =
        minigame->Config().RestoreResultObject(*environment, *Controller().CurrentWork());
    EXPECT_EQ(twigSlots(*object->GetBelow<BouquetAsset>()), twigSlots(bouquet));
}

TEST_F(BouquetOnScreen, TableTurnsFasterForTheConfiguredTime) {
    Enter("Bouquet", "Spring");
    const float usual = Controller().Table.CurrentConfig().DefaultSpeed;
    // Speed 5 for 1.5 seconds: still in force after 1.4 and over after 1.6.
    const FloristRotorConfig config{{.DefaultSpeed = 5}, 1.5f};
    Controller().Spin(config);
    Play(1.4);
    EXPECT_EQ(Controller().Table.CurrentConfig().DefaultSpeed, 5);
    Play(0.2);
    EXPECT_EQ(Controller().Table.CurrentConfig().DefaultSpeed, usual);
    Controller().AllowUserRotation = false;
    const float angle = Controller().Table.Angle();
    Play(0.2);
    EXPECT_EQ(Controller().Table.Angle(), angle) << "the table has to stand still while the player may not turn it";
    Controller().AllowUserRotation = true;
    // A time of 0 must not mean without end; the usual speed is back within 0.05 seconds.
    const FloristRotorConfig none{{.DefaultSpeed = 5}, 0};
    Controller().Spin(none);
    Play(0.05);
    EXPECT_EQ(Controller().Table.CurrentConfig().DefaultSpeed, usual);
    const FloristRotorConfig lasting{{.DefaultSpeed = 5}, 12};
    Controller().Spin(lasting);
    // Leaving the step ends the spin long before its 12 seconds are over.
    Click(*minigame->Panel().buttonSkip);
    Await("Decoration");
    EXPECT_EQ(Controller().Table.CurrentConfig().DefaultSpeed, usual);
    Controller().Spin(lasting);
    EXPECT_EQ(Controller().Table.CurrentConfig().DefaultSpeed, 5)
        << "a spin must not be ended by that of the step before";
}

TEST(SwayConfig, CanDifferForLongFlowersAndEachAxis) {
    SwayConfig sway;
    sway.sets = {{.forceScale = 1, .drag = 0}};
    sway.longFlowerSets = {{.forceScale = 3, .axisInertiaMultiplyers = {1, 1, 0}, .amplitudeLimit = {2, 1, 1}}};
    // The last argument blends the two sets: 0 gives the values of long flowers, and 0.5 lies
    // halfway, so the force scale is (1 + 3) / 2 = 2.
    const PhysicsSet middle = sway.Get(FlowerState::InVase, 0.5f), tall = sway.Get(FlowerState::InVase, 0);
    EXPECT_FLOAT_EQ(middle.forceScale, 2);
    EXPECT_EQ(middle.drag, 1) << "without any drag, flowers would never rest";
    // The force (1, 0, 1) becomes (3, 0, 3) by the scale, the multiplier takes z to 0, and the
    // limit cuts x from 3 to 2.
    EXPECT_EQ(tall.PrepareForce({1, 0, 1}, 1), Base::Vector3(2, 0, 0));
    sway.longFlowerValues.top.physicsForce = 3;
    EXPECT_FLOAT_EQ(sway.GetValues(0.5f).top.physicsForce, 2);
}

TEST(BouquetEnvironment, NeedsFlowersAndAVase) {
    MinigameEnvironment environment;
    EXPECT_FALSE(environment.Check());
    environment.vases.emplace_back();
    // The added flower is a null pointer, so the check asks whether the list has an entry and not
    // what it points to.
    environment.flowerGroups.emplace_back().flowerAssets.emplace_back();
    EXPECT_FALSE(environment.Check()) << "without an orbit, flowers have no place";
    environment.orbits.emplace_back();
    EXPECT_TRUE(environment.Check());
    // One group without flowers is enough to fail again, although the first is complete.
    environment.flowerGroups.emplace_back();
    EXPECT_FALSE(environment.Check());
}

TEST(BouquetEnvironment, OrdersFlowersLikeTheirButtons) {
    MinigameEnvironment environment;
    environment.flowerGroups = {{.id = "rose"}, {.id = "daisy"}, {.id = "tulip"}};
    // Each entry names a group by its place in the config, counted from 1, and stands at the
    // button that gets it. So {3, 1, 2} gives tulip, rose, daisy.
    environment.flowersOrder = {3, 1, 2};
    environment.Loaded();
    ASSERT_EQ(environment.flowerGroups.size(), 3u);
    EXPECT_EQ(environment.flowerGroups[0].id, "tulip");
    EXPECT_EQ(environment.flowerGroups[2].id, "daisy");
    // ButtonOf counts from 0 in the order of the config: 0 is the rose, now at button 1. Index 3
    // has no group and gives -1.
    EXPECT_EQ(environment.ButtonOf(0), 1) << "the first flower of the config has the second button";
    EXPECT_EQ(environment.ButtonOf(3), -1);
}

TEST(FlowerDesign, HasFewerDetailsOnSlowDevices) {
    FlowerDesign daisy;
    daisy.petals.emplace_back();
    daisy.beads.emplace_back();
    // Larger than any head expected here, so the first round merely asks for fewer than 75,000
    // vertices. Each later round must save more than a quarter of the one before.
    std::size_t before = 100'000;
    for (int detail = 0; detail < 3; ++detail) {
        Engine::Mesh mesh;
        daisy.BuildHead(mesh, 1, detail);
        EXPECT_LT(mesh.Vertices().size(), before * 3 / 4);
        before = mesh.Vertices().size();
        const auto [min, max] = mesh.GetBounds();
        EXPECT_NEAR(max.x - min.x, 0.2f, 0.06f) << "a simpler flower has to stay as large";
    }
}

TEST_F(BouquetOnScreen, TutorialCanDarkenEverythingButTheButtons) {
    // Has to be set before Enter, so that the first stage of the tutorial starts with the fade.
    app.content.Load<MinigameConfig>("minigames/Bouquet")->table.tutorialStages.at(0).needFade = true;
    OpenWindow();
    Enter("Bouquet", "Spring", {.TutorialEnabled = true});
    Play(0.8);
    TakePicture("tutorial");
    const Engine::SceneObject& panel = minigame->Panel().Object();
    const auto& fade = *panel.FindChild("TutorialFade")->Get<Engine::Image>();
    const Engine::SceneObject& flowers = minigame->Panel().Group(1).Object();
    EXPECT_GT(fade.Alpha(), 0.5f);
    // Among siblings, a later one is drawn above an earlier one. While the fade is shown, the row
    // of buttons moves just above it; afterwards it has to return below it and keep its order
    // among the other rows.
    EXPECT_EQ(flowers.SiblingIndex(), fade.Object().SiblingIndex() + 1)
        << "the buttons have to lie directly above the fade";
    Choose(0);
    Play(0.8);
    EXPECT_FALSE(fade.Object().IsActive());
    EXPECT_LT(flowers.SiblingIndex(), fade.Object().SiblingIndex());
    EXPECT_LT(panel.FindChild("buttonGroup1")->SiblingIndex(), panel.FindChild("buttonGroup2")->SiblingIndex());
    // Five seconds without a touch bring back the hint, and the fade with it.
    Play(5);
    EXPECT_TRUE(minigame->Panel().IsTutorialWidgetShown("Tap"));
    EXPECT_TRUE(fade.Object().IsActive());
}

TEST_F(BouquetOnScreen, AutumnGoalAsksForSunflowers) {
    OpenWindow();
    Enter("Bouquet", "Autumn");
    Choose(1);
    Play(2);
    EXPECT_FALSE(minigame->Targets().Result().IsAllTasksCompleted());
    TakePicture("dahlias");
    Click(*minigame->Panel().buttonBack);
    Play(0.5);
    EXPECT_TRUE(Controller().Bouquet->FlowerAssets().empty());
    Engine::Button& sunflowers = minigame->Panel().Group(1).Button(0);
    app.input.MoveMouse(sunflowers.Object().LocalToWorld(sunflowers.Object().Rectangle()->OwnRect().Center()).XY());
    app.input.PressMouse();
    // Long enough for the press itself and one repeat after 1.2 seconds, which makes two handfuls
    // of four.
    Play(1.45);
    app.input.ReleaseMouse();
    Play(2);
    EXPECT_EQ(Controller().Bouquet->FlowerAssets().size(), 8u) << "two handfuls, and none for the release";
    EXPECT_TRUE(minigame->Targets().Result().IsAllTasksCompleted());
    Choose(2);
    Play(1.2);
    TakePicture("sunflowers");
    Click(*minigame->Panel().buttonSkip);
    Await("ChoosingVase");
    Play(2.5);
    TakePicture("vase");
    const BouquetAsset& bouquet = *Controller().Bouquet;
    auto& petals = bouquet.Object().FindChild("Petals")->Get<Engine::ParticleEffect>()->Particles();
    // A long life keeps both petals from ending by age, so if one is gone after a frame, its place
    // was the reason.
    petals.assign(2, {.life = 9});
    petals[0].position = Controller().turntable->Position() + Base::Vector3(0, 0, -0.5f);
    petals[1].position = Controller().turntable->Position() + Base::Vector3(0, 0, 0.5f);
    Frame();
    ASSERT_EQ(petals.size(), 1u);
    EXPECT_LT(petals[0].position.z, 0) << "petals behind the vase have to be removed";
    // Emptied so that petals counted later come from putting the bouquet down.
    petals.clear();
    // The distance from the bouquet's origin down to its lowest point; it does not change when the
    // bouquet is moved as a whole.
    const auto stemLength = [&] {
        return bouquet.Object().Position().y - Engine::BoundsOfTree(bouquet.Object()).min.y;
    };
    const float inVase = stemLength();
    EXPECT_FALSE(minigame->Panel().buttonBack->IsShown()) << "without decoration, there is nothing to undo";
    GoBack();
    Play(0.1);
    EXPECT_GT(stemLength(), inVase + 0.05f) << "stems must not be cut when the bouquet rises";
    std::size_t fallingPetals = 0;
    // Petals may come and go within this second, so the largest number is kept rather than the
    // last. The cover is checked in each frame for the same reason.
    for (int i = 0; i < 60; ++i) {
        Frame();
        fallingPetals = std::max(fallingPetals, petals.size());
        EXPECT_FALSE(minigame->Panel().IsCovered()) << "no cover may appear between these steps";
    }
    EXPECT_GT(fallingPetals, 0u) << "petals have to fall when the bouquet is put down";
    Await("Collecting");
    Play(2);
    EXPECT_EQ(State(), "Collecting") << "after going back, the step must not end by itself";
    TakePicture("back");
}

TEST_F(BouquetOnScreen, BeginnersCanContinueWithEnoughFlowers) {
    Enter("Bouquet", "Spring", {.TutorialEnabled = true});
    for (const std::size_t kind : {0, 1, 2}) {
        // Checked before each choice, so one or two handfuls must not be enough to go on, while
        // three are.
        EXPECT_FALSE(minigame->Panel().buttonApply->IsShown());
        Choose(kind);
        Play(1.5);
    }
    EXPECT_TRUE(minigame->Panel().buttonApply->IsShown());
    Play(5); // until the hint is shown again
    Click(*minigame->Panel().buttonSkip);
    Await("Decoration");
    // Skipping from here has to fill the places that are still free, and -1 means that none is
    // left.
    EXPECT_EQ(Controller().Bouquet->GetFreeFlowerSlot(), -1);
}

TEST_F(BouquetOnScreen, BackgroundFillsAWideScreen) {
    // A window of its own size instead of the usual one, opened before Enter so that the craft is
    // laid out for it.
    window.emplace(app, Engine::WindowSettings{.width = 600, .height = 800, .hidden = true});
    Enter("Bouquet", "Spring");
    const auto& background = *minigame->Object().FindDescendant("Back")->Get<Engine::SpriteRenderer>();
    // Takes the middle of the left (-1) or right (1) edge of the sprite through the world to the
    // screen. The edges may miss the borders at 0 and 600 by one pixel at most.
    const auto edge = [&](float side) {
        return Controller().camera->WorldToScreen(
            background.Object().LocalToWorld({background.sprite->Size().x / 2 * side, 0, 0}));
    };
    EXPECT_LE(edge(-1).x, 1);
    EXPECT_GE(edge(1).x, 599);
    const auto& row = minigame->Panel().Group(1).Object();
    // Half the height above the middle of the row is its upper edge. It has to stay below the
    // turntable on the screen, where y grows upwards.
    const float top = row.LocalToWorld(Base::Vector3::Up * (row.Rectangle()->OwnRect().Size().y / 2)).y;
    EXPECT_LT(top, Controller().camera->WorldToScreen(Controller().turntable->Position()).y);
}

} // namespace QuonMinigames::Florist
