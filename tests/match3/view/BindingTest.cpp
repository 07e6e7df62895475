/*
 * Connects a small marble game to its views and checks how frames become game steps, and how views
 * follow their objects from the pool to the board and back. The fixture plays two roles for the
 * view under test: as controller it notes the length of each step and passes it to the game, and
 * as factory it takes marble views from the pool. Calling Advance() with a time in seconds drives
 * all this, since the view itself is disabled. The last test covers the order in which input
 * handlers are asked.
 */
#include "engine/scene/Scenes.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/binding/ViewFactoryContract.h"
#include "match3/view/input/UserInputBroker.h"
#include "match3/view/pool/ObjectPool.h"
#include "puzzle/game/GameRules.h"
#include "tests/TestApplication.h"
#include "tests/puzzle/game/Marbles.h"

#include <gtest/gtest.h>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

/// View that takes three steps to disappear, unless `disappearsAtOnce` is set.
struct MarbleView : CellObjectViewBinding {
    // Shared by all views and tests, so a test that sets it has to reset it.
    static inline bool disappearsAtOnce = false;
    // `stepsUntilFinish` stays at -1 while the view isn't disappearing; `steps` counts the updates
    // and is reset by tests.
    int steps = 0, stepsUntilFinish = -1;

    bool Updatable() const override { return true; }
    void OnUpdate(DeltaTime) override {
        ++steps;
        // The first comparison keeps a view alive that wasn't asked to go. After SmartDestroy()
        // the count runs 3, 2, 1, 0, and Finish() is called in the third update.
        if (stepsUntilFinish > 0 && --stepsUntilFinish == 0) Finish();
    }
    bool SmartDestroy() override {
        if (disappearsAtOnce) return CellObjectViewBinding::SmartDestroy();
        stepsUntilFinish = 3;
        // Tells the caller that the view isn't gone yet and will report its end through Finish().
        return false;
    }
};

struct MarbleBoardView : BoardViewBinding {
    Base::Vector3 CellPositionToViewPosition(CellPosition p) const override {
        // One cell is one unit, so cell (2, 3) appears at (2, 3, 0).
        return {static_cast<float>(p.X), static_cast<float>(p.Y)};
    }
    CellPosition ViewPositionToCellPosition(FixedVector2) const override { return {}; }
    Base::Vector3 BorderPositionToViewPosition(BorderPosition) const override { return {}; }
};

struct GameView : GameViewBinding {
    BoardViewBinding& ConstructBoardView() override {
        auto& board = Object().AddChild("Board").Add<MarbleBoardView>();
        board.SetParent(*this);
        return board;
    }
};

// `app` has to be the first member, because the pool, the context and the view are references to
// components in its scenes.
struct ViewTest : testing::Test, IGameController, IViewFactory {
    TestApplication app{"content"};
    Puzzle::Game game{Marbles::MakeRules(), Marbles::MakeLevel(2, 3, 4)};
    ObjectPool& pool = app.scenes.Add("pool").Add<ObjectPool>();
    ViewContext& context = app.scenes.Add("context").Add<ViewContext>();
    std::unique_ptr<Engine::SceneObject> marble = Engine::Scenes::MakeTemplate("marble");
    GameView& view = app.scenes.Add("game").Add<GameView>();
    std::vector<int> steps;

    ViewTest() {
        // The template needs its view component before the first marble is made from it.
        marble->Add<MarbleView>();
        // The context has to know the controller, the factory and the pool before the view is
        // initialised with it.
        context.Init(false, *this, *this, pool, nullptr);
        game.Start();
        view.Init(game, context);
        view.FinishInit();
        view.SetEnabled(false); // tests call Advance() themselves
        // Steps taken while setting up don't count in the tests.
        steps.clear();
    }

    void Tick(DeltaTime dTime) override {
        steps.push_back(dTime.Milliseconds());
        game.Tick(dTime);
    }
    void Action(std::shared_ptr<const ICommand> command) override { game.Action(std::move(command)); }
    ViewBinding* Construct(const EntityTypeId& typeId) override {
        // A null pointer means that this entity has no view.
        return typeId.Id == "Marble" ? pool.GetObject(*marble).Get<ViewBinding>() : nullptr;
    }
    void Clean() override {}

    // Looks only below the view of the game, so views made elsewhere aren't counted.
    std::vector<MarbleView*> Views() const { return view.Object().GetAllBelow<MarbleView>(); }
};

} // namespace

TEST_F(ViewTest, FramesBecomeStepsOfWholeMilliseconds) {
    // A step has at most 30 ms, and a frame at most two steps. Up to 60 ms are left to the next frame.
    struct {
        // The cases form one sequence, as fractions carry over: 16.7 gives 16 and leaves 0.7, then
        // 17.4 gives 17, and 17.1 gives 17 again. The frame of 100 ms uses 60 and leaves 40.1,
        // which with the next 16.7 gives 30 and 26.
        double frame;
        std::vector<int> steps;
    } const cases[] = {{16.7, {16}}, {16.7, {17}}, {16.7, {17}}, {100, {30, 30}}, {16.7, {30, 26}},
                       {16.7, {}},   {16.7, {}},   {16.7, {30}}, {16.7, {25}}};
    for (const auto& [frame, expected] : cases) {
        view.Advance(frame / 1000);
        // Exchanging empties the list, so each frame is compared with its own steps only.
        EXPECT_EQ(std::exchange(steps, {}), expected) << frame;
    }
}

TEST_F(ViewTest, ViewsAppearMoveAndDisappearWithTheirObjects) {
    // Plays 1.6 seconds, so that there are marbles on the board.
    for (int i = 0; i < 100; ++i) view.Advance(0.016);
    std::size_t count = 0;
    for (const Cell& each : std::as_const(game).Board().AllCells()) count += each.FindTopObject() != nullptr;
    ASSERT_GT(count, 0u);
    ASSERT_EQ(Views().size(), count);
    Cell& cell = *game.Board().GetCell({0, 0});
    const ICellObject& object = *cell.FindTopObject();
    const auto* objectView = view.Board().FindCellObject(object);
    ASSERT_TRUE(objectView);
    EXPECT_EQ(objectView->CellPosition(), (CellPosition{0, 0}));
    EXPECT_EQ(objectView->Object().LocalPosition(), Base::Vector3(0, 0, 0));

    Marbles::Pop(cell);
    EXPECT_EQ(Views().size(), count); // the view is still disappearing
    view.Advance(0.016);
    // The board no longer knows the object, although its view is still on the way out.
    EXPECT_EQ(view.Board().FindCellObject(object), nullptr);
    const auto idle = pool.GetInstanceCount(marble->Id());
    // Five steps are more than the three a view needs to disappear, after which it is back in the
    // pool.
    for (int i = 0; i < 5; ++i) view.Advance(0.016);
    EXPECT_EQ(Views().size(), count - 1);
    EXPECT_EQ(pool.GetInstanceCount(marble->Id()), idle + 1);

    Views().front()->Finish();
    EXPECT_EQ(Views().size(), count - 2) << "a finished view has to go, even if its object exists";

    view.Destroy();
    EXPECT_TRUE(Views().empty());
    // One view was popped, one finished and `count` - 2 destroyed with the board, so `count` views
    // have returned.
    EXPECT_EQ(pool.GetInstanceCount(marble->Id()), idle + count);
}

TEST_F(ViewTest, ViewThatReappearsInTheSameTickStays) {
    for (int i = 0; i < 100; ++i) view.Advance(0.016);
    Cell& cell = *game.Board().GetCell({0, 0});
    while (pool.HasInPool(marble->Id())) pool.GetObject(*marble); // empties the pool
    // With an empty pool, the view released here at once is the only one that the new object can
    // get. The old object leaves and the new one arrives before the next step, so a late clean-up
    // for the old one could wrongly hit the reused view.
    MarbleView::disappearsAtOnce = true;
    auto* const reusedView = static_cast<MarbleView*>(view.Board().FindCellObject(*cell.FindTopObject()));
    cell.FindTopObject()->Die();
    MarbleView::disappearsAtOnce = false;
    ICellObject& newObject = *game.Factory().Build(Marbles::MarbleData(1));
    cell.Attach(newObject);
    ASSERT_EQ(view.Board().FindCellObject(newObject), reusedView);
    view.Advance(0.016);
    reusedView->steps = 0;
    for (int i = 0; i < 5; ++i) view.Advance(0.016);
    // Exactly one update per step: fewer would mean that the view was dropped, more that it was
    // registered twice.
    EXPECT_EQ(reusedView->steps, 5);
    EXPECT_EQ(view.Board().FindCellObject(newObject), reusedView);
}

TEST_F(ViewTest, SingleCellCanBeShownAlone) {
    for (int i = 0; i < 100; ++i) view.Advance(0.016);
    Cell& cell = *game.Board().GetCell({0, 0});
    const ICellObject& object = *cell.FindTopObject();
    // This makes a second view of the same marble, independent of the one on the board.
    auto& cellView = app.scenes.Add("cell").Add<CellViewBinding>();
    cellView.SetParent(view.Board());
    cellView.Init(cell, context);
    auto* const marbleView = static_cast<MarbleView*>(cellView.GetObject(object));
    ASSERT_TRUE(marbleView);
    EXPECT_EQ(marbleView->Object().Parent(), &cellView.Object());

    // Hands the view over without destroying it, so it can be attached again below.
    EXPECT_EQ(cellView.DeAttach(object), marbleView);
    EXPECT_EQ(cellView.GetObject(object), nullptr);
    cellView.Attach(marbleView, Engine::Keep::World);
    cellView.Destroy(object);
    EXPECT_EQ(cellView.GetObject(object), marbleView); // the view is still disappearing
    marbleView->steps = 0;
    // The cell is updated by hand here. A disappearing view still gets updates, as it needs them
    // to finish.
    cellView.DoUpdate(DeltaTime(16));
    EXPECT_EQ(marbleView->steps, 1);
    // A second call doesn't wait any longer: the view goes at once, although only one of its three
    // steps has passed.
    cellView.Destroy(object);
    EXPECT_EQ(cellView.GetObject(object), nullptr);
    EXPECT_TRUE(marbleView->IsDestroyed());
}

TEST_F(ViewTest, PoolReusesViews) {
    const int madeBefore = pool.StatInstNonePool;
    Engine::SceneObject& first = pool.GetObject(*marble);
    const Engine::Ref<Engine::SceneObject> old = &first;
    DestroyWithPool(first);
    // Returning an object twice has to be harmless; otherwise the pool could hand it out to two
    // users.
    DestroyWithPool(first);
    // The reference expires when the object goes into the pool, although the object itself lives
    // on and is reused below.
    EXPECT_FALSE(old);
    EXPECT_FALSE(first.IsActive());
    EXPECT_EQ(&pool.GetObject(*marble, {{1, 2, 3}, {}}), &first);
    EXPECT_EQ(first.Position(), Base::Vector3(1, 2, 3));
    EXPECT_EQ(pool.StatInstNonePool, madeBefore + 1);

    DestroyWithPool(first);
    pool.PrewarmObject(*marble, 1, 0); // ignored: there is one
    pool.PrewarmObject(*marble, 3, 0);
    // Prewarming happens during frames and not in the call. The idle object and three new ones
    // make 4.
    for (int i = 0; i < 5; ++i) app.RunFrame(0.016);
    EXPECT_EQ(pool.GetInstanceCount(marble->Id()), 4u);
    pool.PrewarmObject(*marble, 9, 0);
    pool.ClearPrewarmQueue();
    app.RunFrame(0.016);
    EXPECT_EQ(pool.GetInstanceCount(marble->Id()), 4u) << "ClearPrewarmQueue() has to stop the prewarming";
    pool.ReturnAllToPool();
    pool.DestroyCache({});
    EXPECT_FALSE(pool.HasInPool(marble->Id()));

    marble->SetActive(false); // as in a template that is a part of another one
    // An object from the pool has to be active even if its template isn't.
    EXPECT_TRUE(pool.GetObject(*marble).IsActive());
}

TEST(UserInputBroker, OffersInputByPriorityUntilItIsHandled) {
    UserInputBroker broker;
    std::string order;
    bool isPassedOn = true;
    // The handler with the lower priority is registered first, so the order of registration can't
    // explain the result. Returning true passes the input on to the next handler.
    broker.Tap.Register(0, [&](auto&&...) {
        order += "game ";
        return true;
    });
    broker.Tap.Register(10, [&](auto&&...) {
        order += "cheat ";
        return isPassedOn;
    });
    broker.Tap.Offer({}, {});
    isPassedOn = false;
    broker.Tap.Offer({}, {});
    broker.Drag.Offer({}, {});
    // The first tap reaches both handlers, the second stops at "cheat", and the drag has no
    // handler and adds nothing.
    EXPECT_EQ(order, "cheat game cheat ");
}
