/*
 * Tests how a cell admits, moves, sorts, locks and destroys its objects, how one object covers
 * several cells, and how cell components tick. Most tests build a TestBoard, fill it by Put and
 * ask CanAttach about loose objects from Make. The number of a layer is also its initial priority,
 * so Layer 5 lies above Layer 1. Signals are compared in their exact order, and TakeEvents is
 * sometimes called just to discard those of the setup.
 */
#include "puzzle/board/Cell.h"

#include "puzzle/board/CellNeighbours.h"
#include "puzzle/diagnostics/Debug.h"
#include "tests/puzzle/board/Layers.h"

#include <gmock/gmock.h>

namespace {

using namespace Layers;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(Cell, ReportsObjectsThatAreAddedMovedAndRemoved) {
    TestBoard testBoard;
    ICellObject& low = testBoard.Put<LayerData<1>>(testBoard.At(0, 0));
    EXPECT_THAT(testBoard.TakeEvents(),
                ElementsAre("owner Layer 1", "moved Layer 1", "added Layer 1", "seen Layer 1", "attached Layer 1"));

    // The object is on the board already, so a move raises no "added" or "seen" again. The old
    // cell lets go before the owner changes.
    testBoard.At(1, 0).Attach(low);
    EXPECT_THAT(testBoard.TakeEvents(),
                ElementsAre("detached Layer 1", "owner Layer 1", "moved Layer 1", "attached Layer 1"));
    testBoard.At(1, 0).Attach(low);
    EXPECT_THAT(testBoard.TakeEvents(), IsEmpty());

    ICellObject& high = testBoard.Put<LayerData<5>>(testBoard.At(0, 0));
    testBoard.TakeEvents();
    // The question alone raises "detached" for both objects, but no change of owner, and Swap then
    // detaches them again. A listener can't take this signal as a lasting removal.
    EXPECT_TRUE(Cell::CanSwap(low, high));
    EXPECT_THAT(testBoard.TakeEvents(), ElementsAre("detached Layer 1", "detached Layer 5"));
    Cell::Swap(low, high);
    EXPECT_EQ(low.Owner(), &testBoard.At(0, 0));
    EXPECT_THAT(testBoard.TakeEvents(), ElementsAre("detached Layer 1", "detached Layer 5", "owner Layer 1",
                                                    "owner Layer 5", "moved Layer 1", "moved Layer 5"));

    low.Die();
    low.Die();
    EXPECT_THAT(testBoard.TakeEvents(), ElementsAre("died Layer 1", "released Layer 1", "detached Layer 1",
                                                    "destroyed Layer 1", "unseen Layer 1", "owner Layer 1"));
    // Destroy removes an object without a death: "died" is missing, IsDead() stays false, and
    // "released" comes last instead of before "detached".
    testBoard.At(1, 0).Destroy(high);
    EXPECT_THAT(testBoard.TakeEvents(), ElementsAre("detached Layer 5", "destroyed Layer 5", "unseen Layer 5",
                                                    "owner Layer 5", "released Layer 5"));
    EXPECT_TRUE(low.IsDead() && low.IsReleased() && !high.IsDead() && !high.Owner());
    EXPECT_EQ(testBoard.game.FindObject<ICellObject>(low.Id()), nullptr);
    EXPECT_THROW(testBoard.At(1, 0).Destroy(low), std::logic_error);
}

TEST(Cell, DecidesWhichObjectsCanBeAttached) {
    TestBoard testBoard;
    Cell& cell = testBoard.At(0, 0);
    ICellObject& first = testBoard.Put<LayerData<3>>(cell);
    // An object that is already in the cell is no obstacle to itself, though a second one of its
    // class is.
    EXPECT_TRUE(cell.CanAttach(first));
    EXPECT_TRUE(cell.CanAttach(testBoard.Make<LayerData<1>>()));
    EXPECT_FALSE(cell.CanAttach(testBoard.Make<LayerData<3>>()))
        << "a cell must not take two objects of the same class";
    EXPECT_FALSE(cell.CanAttach(testBoard.Make<LayerData<5>>()))
        << "a cell must not take two objects of the same group";

    // Layer 4 carries a Seal, which admits lower priorities: 1 < 4. It is also the top object, 4
    // over 3, so the Release below hits it and not Layer 3.
    testBoard.Put<LayerData<4>>(cell);
    EXPECT_TRUE(cell.CanAttach(testBoard.Make<LayerData<1>>()));
    cell.FindTopObject()->Release();

    // A lock is exclusive while it is held, and it also closes the cell to new objects.
    const auto lock = std::make_shared<ReleasableLock>();
    EXPECT_TRUE(cell.TryLock(lock));
    EXPECT_FALSE(cell.TryLock(std::make_shared<ReleasableLock>()));
    EXPECT_FALSE(cell.CanAttach(testBoard.Make<LayerData<1>>()));
    lock->Release();
    EXPECT_TRUE(cell.CanAttach(testBoard.Make<LayerData<1>>()));

    cell.SetActive(false);
    EXPECT_FALSE(cell.CanAttach(testBoard.Make<LayerData<1>>()));
}

TEST(Cell, ComponentsOfItsObjectsCanRefuseOthers) {
    TestBoard testBoard;
    testBoard.Put<LayerData<4>>(testBoard.At(0, 0));
    // Layer 4 has no Group, so its Seal decides: 3 < 4 gets in, while 5 < 4 is false.
    EXPECT_TRUE(testBoard.At(0, 0).CanAttach(testBoard.Make<LayerData<3>>()));
    EXPECT_FALSE(testBoard.At(0, 0).CanAttach(testBoard.Make<LayerData<5>>()));
}

TEST(Cell, StaysLockedForItsLongestDelay) {
    TestBoard testBoard;
    Cell& cell = testBoard.At(2, 2);
    cell.LockByDelay(DeltaTime(500));
    cell.LockByDelay(DeltaTime(100));
    const auto lock = std::make_shared<ReleasableLock>();
    EXPECT_TRUE(cell.TryLock(lock)) << "a delay must not keep others from locking the cell";
    // Released before the ticks, so that IsLocked() below depends on the delays alone.
    lock->Release();
    std::vector<bool> isLocked;
    // The clock reaches 200, 400 and 600. The delay of 500 holds for two ticks and is over at the
    // third; had the later delay of 100 replaced it, the first tick would have ended the lock.
    for (int i = 0; i < 3; ++i) {
        testBoard.game.Tick(DeltaTime(200));
        isLocked.push_back(cell.IsLocked());
    }
    EXPECT_THAT(isLocked, ElementsAre(true, true, false));
}

TEST(Cell, DeactivatingDestroysItsObjectsFromTheTopDown) {
    TestBoard testBoard;
    Cell& cell = testBoard.At(0, 0);
    testBoard.Put<LayerData<1>>(cell);
    testBoard.Put<LayerData<5>>(cell);
    testBoard.Put<LayerData<0>>(cell);
    // The vector starts with an old entry. A size of 3, not 4, shows that the call replaces the
    // content.
    std::vector<ICellObject*> sorted{nullptr};
    cell.WriteSortedObjectsTo(sorted);
    EXPECT_THAT(sorted, testing::SizeIs(3));
    EXPECT_EQ(cell.FindTopObject(), sorted[0]);
    testBoard.TakeEvents();

    int changes = 0;
    const auto watch = cell.StateChanged.Subscribe([&](const Cell&) { ++changes; });
    // The cell is active already, so this call is no change; only the next one counts.
    cell.SetActive(true);
    cell.SetActive(false);
    EXPECT_EQ(changes, 1);
    EXPECT_TRUE(cell.Objects().IsEmpty());
    auto events = testBoard.TakeEvents();
    // Only the order of destruction matters here: 5, 1, 0 by priority, though the objects were put
    // in as 1, 5, 0.
    std::erase_if(events, [](auto& event) { return !event.starts_with("destroyed"); });
    EXPECT_THAT(events, ElementsAre("destroyed Layer 5", "destroyed Layer 1", "destroyed Layer 0"));
}

TEST(Cell, FindsObjectsAndNeighbours) {
    TestBoard testBoard;
    Cell& cell = testBoard.At(0, 0);
    ICellObject& low = testBoard.Put<LayerData<3>>(cell);
    ICellObject& high = testBoard.Put<LayerData<1>>(cell);
    low.SetPriority(7);
    high.SetPriority(7);
    EXPECT_EQ(cell.FindTopObject(), &low) << "among equal priorities, the first object must be the top one";
    EXPECT_EQ(cell.FindCellObject({EntityType::CellObject, "Layer 1"}), &high);
    // An id that isn't in the cell gives null, but an object that is there with another class than
    // the requested one throws.
    EXPECT_EQ(cell.FindCellObject<Layer<1>>({EntityType::CellObject, "Layer 5"}), nullptr);
    EXPECT_THROW(cell.FindCellObject<Layer<3>>({EntityType::CellObject, "Layer 1"}), std::bad_cast);
    // The result follows the order in the cell, not that of the ids.
    EXPECT_THAT(cell.FindCellObjects(std::vector{high.TypeId(), low.TypeId()}), ElementsAre(&low, &high));
    EXPECT_EQ(std::as_const(cell).GetFirstObject<Layer<1>>(), &high);
    EXPECT_EQ(cell.Under(), nullptr);
    EXPECT_EQ(testBoard.At(0, 2).Under(), &testBoard.At(0, 1));

    testBoard.At(1, 1).SetActive(false);
    // Of the square around the corner only four positions are on the board, the centre included.
    // Passing true to Enumerate also leaves out inactive cells, here (1, 1).
    const CellNeighbours around(Offsets2D::FromSquare(1));
    std::vector<std::string> nearby, active;
    for (Cell& other : around.Enumerate(cell, false)) nearby.push_back(other.Position().ToString());
    for (const Cell& other : around.Enumerate(std::as_const(cell), true)) active.push_back(other.Position().ToString());
    EXPECT_THAT(nearby, ElementsAre("[0, 0]", "[1, 0]", "[0, 1]", "[1, 1]"));
    EXPECT_THAT(active, ElementsAre("[0, 0]", "[1, 0]", "[0, 1]"));
}

TEST(LargeObject, OccupiesSeveralCellsAsOneObject) {
    TestBoard testBoard;
    EXPECT_FALSE(testBoard.At(3, 0).CanAttach(testBoard.Make<BoxData>()))
        << "no part of the box may lie beside the board";
    // The box fills (1, 1) and its slaves (1, 2), (2, 2) and (2, 1).
    ICellObject& box = testBoard.Put<BoxData>(testBoard.At(1, 1));
    ICellObject& part = *testBoard.At(2, 2).FindTopObject();
    EXPECT_EQ(part.Master(), &box);
    EXPECT_EQ(part.BehaviourType(), CellObjectBehaviour::Slave);
    // A slave answers with the components and parameters of its master: group 2 is set for
    // BoxFeature, and BoxPartFeature has no group.
    EXPECT_EQ(part.GetComponent<Seal>(), box.GetComponent<Seal>());
    EXPECT_EQ(part.TryGetParameter<Group>()->number, 2);
    EXPECT_EQ(testBoard.At(2, 2).FindObjectComponent<Seal>(), nullptr);
    EXPECT_NE(testBoard.At(2, 2).FindObjectComponentObserver<Seal>(), nullptr);
    // Groups 1 and 2 don't clash, so it is the Seal of the box that refuses: 5 < 2 is false.
    EXPECT_FALSE(testBoard.At(2, 2).CanAttach(testBoard.Make<LayerData<5>>()))
        << "the master must decide for all cells of the box";
    EXPECT_THROW(testBoard.At(1, 2).FindTopObject()->Die(), std::logic_error);

    // The new place overlaps the old one: the part enters (1, 1), which the box itself has just
    // left.
    testBoard.At(0, 0).Attach(box);
    EXPECT_EQ(part.Owner(), &testBoard.At(1, 1));

    // A slave that its master detaches is released alone, which leaves two of three. Releasing a
    // slave directly, as below, takes the whole box along.
    box.DetachSlave(part);
    EXPECT_TRUE(part.IsReleased() && !box.IsReleased());
    EXPECT_EQ(box.Slaves().size(), 2u);
    testBoard.At(1, 0).FindTopObject()->Release();
    EXPECT_TRUE(box.IsReleased());
    for (Cell& cell : testBoard.game.Board().AllCells()) EXPECT_TRUE(cell.Objects().IsEmpty());
}

TEST(LargeObject, IsCreatedWithTheLevelWhereItFits) {
    const auto level = MakeLevel(4, 4);
    level->GameData->BoardData->GetCellDataAt(0, 0).Objects = {std::make_shared<BoxData>()};
    level->GameData->BoardData->GetCellDataAt(3, 3).Objects = {std::make_shared<BoxData>()};
    std::vector<std::string> errors;
    // The listener must exist before the TestBoard, whose constructor starts the game. The box at
    // (3, 3) would need column 4, so it is reported and left out while the level still starts.
    const auto listen = Debug::OnError.Subscribe([&](std::string_view text) { errors.emplace_back(text); });
    TestBoard testBoard(level);
    EXPECT_TRUE(testBoard.At(1, 1).FindTopObject()->IsInited());
    EXPECT_TRUE(testBoard.At(3, 3).Objects().IsEmpty());
    EXPECT_THAT(errors, ElementsAre("Failed to attach CellObject:Box:2:[] to Puzzle.Cell"));
}

template <char name>
class BeatData : public CellComponentData<BeatData<name>> {
    static constexpr char Text[] = {name};

public:
    // The array has no terminating null, so the length must be given.
    static constexpr std::string_view Name{Text, 1};
};

// Shared by all Beat components, so a test must clear it before it compares.
std::string beats;

template <char name>
class Beat : public CellComponent<BeatData<name>> {
public:
    using CellComponent<BeatData<name>>::CellComponent;
    void Tick(DeltaTime) override { beats += name; }
};

template <char name>
class BeatFeature : public CellComponentFeature<BeatFeature<name>, Beat<name>> {};

TEST(Cell, TicksItsComponentsInOrder) {
    const auto rules = MakeRules();
    // The components tick in the order of the rules, not of their names: one cell and two ticks
    // give "ba" twice.
    rules->Add<BeatFeature<'b'>>();
    rules->Add<BeatFeature<'a'>>();
    Game game(rules, MakeLevel(1, 1));
    game.Start();
    beats.clear();
    for (int i = 0; i < 2; ++i) game.Tick(DeltaTime(10));
    EXPECT_EQ(beats, "baba");
}

} // namespace
