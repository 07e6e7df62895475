/*
 * Tests the smaller building blocks of the elements, mostly on a test board whose rules are
 * extended by the feature under test. They cover colours, fusion, object caches, feature
 * parameters, start and appear animations and editor commands. Some tests go through the
 * serializer instead: ReadAs writes a record and reads it back, and OldRecord feeds it the layout
 * of an earlier version. Two small board components stand in for the reshuffle and the replacer,
 * so that their contracts can be used without the real ones.
 */
#include "match3/rules/board/Handling.h"
#include "match3/rules/composition/Registration.h"
#include "match3/rules/elements/EditorCommands.h"
#include "match3/rules/elements/GrowingAnimation.h"
#include "match3/rules/matching/ReshuffleContract.h"
#include "match3/rules/spawning/ColorProvider.h"
#include "match3/rules/spawning/ReplacerContract.h"
#include "puzzle/diagnostics/Debug.h"
#include "serializer/BinaryBackend.h"
#include "serializer/HierarchicalSerializer.h"
#include "tests/match3/rules/elements/Things.h"

#include <gmock/gmock.h>

#include <tuple>

namespace {

using namespace Things;
using testing::ElementsAre;

TEST(GlobalColor, CyclesThroughItsColors) {
    Rules rules;
    rules.Add<GlobalColorCellObjectComponentFeature>();
    TestBoard testBoard(rules);
    auto& color = *testBoard.Put(1, 1, 0, {With<IGlobalColorCellObjectComponent>()})
                       .GetComponent<IGlobalColorCellObjectComponent>();
    EXPECT_TRUE(color.ShiftColor().IsColorless()) << "the component has no colours yet";
    int changes = 0;
    const auto counting = color.ColorChanged.Subscribe([&](Color) { ++changes; });
    color.Colors = {ColorEnum::Red, ColorEnum::Green};
    color.SetColor(ColorEnum::Green);
    // Setting the same colour again must stay silent, hence a single change in all.
    color.SetColor(ColorEnum::Green);
    EXPECT_EQ(changes, 1);
    // Green is the last of the two colours, so the shift wraps round to Red, and the next one
    // returns to Green.
    EXPECT_EQ(color.ShiftColor(), ColorEnum::Red);
    EXPECT_EQ(color.ShiftColor(), ColorEnum::Green);
    EXPECT_EQ(static_cast<const GlobalColorCellObjectComponentData&>(color.GetData()).Color, ColorEnum::Green);
}

TEST(Color, HasSixValuesAndNone) {
    // CompareTo can rank no colour before a colour, but the operators cannot: two empty colours
    // compare as equal, and an empty one against a real one throws.
    EXPECT_EQ(Color().CompareTo(ColorEnum::Red), -1);
    EXPECT_LE(Color(), Color());
    EXPECT_LT(Color(ColorEnum::Red), Color(ColorEnum::Green));
    EXPECT_THROW(static_cast<void>(Color() < Color(ColorEnum::Red)), std::invalid_argument);
    EXPECT_EQ(Color(3).ColorId(), 3);
    EXPECT_THROW(static_cast<void>(Color().ColorId()), std::invalid_argument);
    // The valid ids run from 0 to 5, so these two lie just outside on either side.
    EXPECT_THROW(Color(-1), std::invalid_argument);
    EXPECT_THROW(Color(6), std::invalid_argument);
}

TEST(Color, ChangesTheRecordToo) {
    TestBoard testBoard;
    auto& color = *testBoard.Put(0, 0, 0, {With<IColorCellObjectComponent>(ColorEnum::Red)})
                       .GetComponent<IColorCellObjectComponent>();
    std::vector<int> changes;
    const auto changed = color.ColorChanged.Subscribe([&](Color now) {
        // The record has to hold the new colour by the time the signal fires, since a handler may
        // read it from there.
        EXPECT_EQ(color.Data().Color, now);
        changes.push_back(now.ColorId());
    });
    color.SetColor(ColorEnum::Red);
    color.SetColor(ColorEnum::Blue);
    // Setting Red on a red piece is not reported. The one entry is the id of Blue.
    EXPECT_THAT(changes, ElementsAre(4));
}

TEST(Fusion, IsPossibleIfEitherPieceAcceptsTheOther) {
    TestBoard testBoard;
    Thing &a = testBoard.Put(0, 0, 0, {With<IFusionCellObjectComponent>()}),
          &b = testBoard.Put(1, 0, 0, {With<IFusionCellObjectComponent>()});
    auto &first = *a.GetComponent<IFusionCellObjectComponent>(),
         &second = *b.GetComponent<IFusionCellObjectComponent>();
    // Collects the signals as text: the digit tells whether the piece was the first of the pair,
    // the letter which piece reported, and the exclamation mark stands for Merged.
    std::string signals;
    Base::Connections connections;
    const auto record = [&](IFusionCellObjectComponent& piece, const char* name) {
        connections += piece.BeforeMerge.Subscribe(
            [&signals, name](ICellObject&, bool isFirst) { signals += std::string(isFirst ? "1" : "2") + name; });
        connections += piece.Merged.Subscribe(
            [&signals, name](ICellObject&, bool isFirst) { signals += std::string(isFirst ? "!1" : "!2") + name; });
    };
    record(first, "a");
    record(second, "b");
    EXPECT_FALSE(TryFuseWith(&first, &second));
    EXPECT_FALSE(TryFuseWith(&first, nullptr));
    // Only the second piece gets a criterion, and it accepts just a. That is enough for the pair,
    // although the first piece still accepts nothing.
    second.SetFuseCriteria([&](const ICellObject& other) { return &other == &a; });
    EXPECT_TRUE(TryFuseWith(&first, &second));
    // Both pieces hear BeforeMerge before either hears Merged. The two failed attempts above have
    // left no trace in the text.
    EXPECT_EQ(signals, "1a2b!1a!2b");

    FusionTimings timings;
    timings.Data.push_back(std::make_shared<DefaultFusionTimings>());
    timings.Data[0]->Type1 = "Bomb";
    timings.Data[0]->Type2 = "Rocket";
    timings.Data[0]->DestroyDelay2Ms = 300;
    const EntityTypeId bomb{EntityType::CellObject, "Bomb"}, rocket{EntityType::CellObject, "Rocket"};
    // The record names Bomb and Rocket, but the query has them the other way round and must still
    // find it. The 1000 ms below are the default of the record, while a pair without a record,
    // like bomb with bomb, gets Eps.
    EXPECT_EQ(timings.DestroyDelay(rocket, bomb, true), DeltaTime::Eps);
    EXPECT_EQ(timings.DestroyDelay(rocket, bomb, false), DeltaTime(300));
    EXPECT_EQ(timings.CellLockDelay(rocket, bomb), DeltaTime(1000));
    EXPECT_EQ(timings.CellLockDelay(bomb, bomb), DeltaTime::Eps);
}

TEST(GameCache, FollowsTheBoard) {
    TestBoard testBoard;
    Thing& first = testBoard.Put(0, 0, 1, {});
    auto& cache = *testBoard.game.Board().GetComponent<IGameCacheBoardComponent>();
    auto& things = cache.GetCellObjectCache<Thing>("Thing");
    // The name alone identifies a cache, and the type argument does not matter. For the same
    // reason, constructing a second cache called "Thing" throws.
    EXPECT_EQ(&things, &cache.GetCellObjectCache<IBoxCellObject>("Thing")) << "caches of the same name are the same";
    EXPECT_THROW(cache.ConstructActiveCellObjectCache("Thing", nullptr), std::logic_error);
    EXPECT_EQ(cache.TryGetActiveCellObjectCache("Box"), nullptr);
    auto& important =
        cache.ConstructActiveCellObjectCache([](const ICellObject& object) { return object.Priority() > 5; });
    int removed = 0;
    const auto connection = important.Removed.Subscribe([&](ICellObject&) { ++removed; });

    Thing &second = testBoard.Put(1, 0, 7, {}), &third = testBoard.Put(2, 0, 8, {});
    EXPECT_THAT(important.Objects(), ElementsAre(&second, &third));
    first.Release();
    // The released object had priority 1 and so was not in this cache, which therefore has nothing
    // to report.
    EXPECT_EQ(removed, 0);
    Thing& fourth = testBoard.Put(3, 0, 0, {});
    // The new object takes the place that the first one left, so the order of a cache is not the
    // order of creation.
    EXPECT_THAT(things.Objects(), ElementsAre(&fourth, &second, &third))
        << "a new object has to take the place of a removed one";

    second.SetPriority(0);
    // The predicate is not evaluated again when a priority changes. The object stays in the cache
    // until UpdateCellObjectInCache is called for it, and only then is its removal reported.
    EXPECT_EQ(important.Count(), 2);
    cache.UpdateCellObjectInCache(second);
    EXPECT_THAT(important.Objects(), ElementsAre(&third));
    EXPECT_EQ(removed, 1);
}

TEST(Parameters, DescribeWhatIsInACell) {
    Rules rules;
    rules.Thing.AddParameter(std::make_shared<SwappableFeatureParameter>());
    rules.Box.AddParameter(std::make_shared<SwapBlockerFeatureParameter>());
    TestBoard testBoard(rules);
    auto& cell = *testBoard.At(0, 0).GetComponent<IParametersComponent>();
    const auto findSwappable = [&] {
        // The first parameter is the one to look for, the second the one that rules the whole cell
        // out.
        return cell.FindTopObject<SwappableFeatureParameter, SwapBlockerFeatureParameter>();
    };
    EXPECT_EQ(findSwappable(), nullptr);
    Thing &low = testBoard.Put(0, 0, 1, {}), &top = testBoard.Put(0, 0, 20, {}), &middle = testBoard.Put(0, 0, 5, {});
    EXPECT_EQ(findSwappable(), &top);
    // GetAll keeps the order in which the objects were put down, with priorities 1, 20 and 5,
    // while GetAllPrioritized sorts them from the highest down.
    EXPECT_THAT(cell.GetAll<SwappableFeatureParameter>(), ElementsAre(&low, &top, &middle));
    EXPECT_THAT(cell.GetAllPrioritized<SwappableFeatureParameter>(), ElementsAre(&top, &middle, &low));
    EXPECT_FALSE(cell.Exist<SwapBlockerFeatureParameter>());
    testBoard.Put(0, 0, BoxCellObjectData());
    EXPECT_EQ(findSwappable(), nullptr) << "a blocker in the cell counts, also below the top object";
    EXPECT_EQ(cell.FindTopObject<SwappableFeatureParameter>(), &top);
    EXPECT_FALSE(cell.Exist<SwappableFeatureParameter>([](auto& parameter) { return parameter.SelectionTimeout > 0; }));
}

/// Writes a record, and reads it back as a T.
template <class T>
std::shared_ptr<T> ReadAs(const OrderedSerializer::IDataStruct& written) {
    // The reader picks the class to create by its Guid from this list, so T has to be among the
    // registered element classes.
    OrderedSerializer::DataClasses classes;
    AddElementClasses(classes);
    OrderedSerializer::BinaryWriter writer;
    OrderedSerializer::HierarchicalSerializer(writer).AddObject(written);
    OrderedSerializer::BinaryReader reader(writer.Bytes());
    std::shared_ptr<T> read;
    const auto fail = [&](const std::exception& error) { ADD_FAILURE() << error.what(); };
    OrderedSerializer::HierarchicalDeserializer(reader, classes, fail).AddAny(read);
    return read;
}

/// Record of class T in the form of an older version.
template <class T, std::uint8_t version, class... Fields>
class OldRecord : public OrderedSerializer::DataClass<OldRecord<T, version, Fields...>> {
public:
    // With the Guid of T the written bytes pass for a T, and the reader creates a T that is told
    // the older version.
    static constexpr std::string_view Guid = T::Guid;
    OldRecord() = default;
    explicit OldRecord(Fields... fields) : fields(fields...) {}
    std::uint8_t Version() const override { return version; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        // Writes the fields in the order of the template arguments, so they have to be listed
        // exactly as that version stored them.
        std::apply([&](auto&... field) { s.AddAny(field...); }, fields);
    }
    static std::shared_ptr<T> Read(Fields... fields) { return ReadAs<T>(OldRecord(fields...)); }

private:
    std::tuple<Fields...> fields;
};

TEST(Records, CanBeReadFromOlderFiles) {
    // Version 0 held the colour as a plain int, and 3 is the id of Green.
    EXPECT_EQ((OldRecord<ColorCellObjectComponentData, 0, int>::Read(3)->Color), ColorEnum::Green);
    const auto health =
        OldRecord<HealthCellObjectComponentData, 0, int, std::shared_ptr<DefaultDamageApplicator>>::Read(5, {});
    EXPECT_EQ(health->HealthValue, 5);
    const auto slave = OldRecord<SlaveCellObjectData, 1, int>::Read(2);
    EXPECT_EQ(slave->Health, 2);
    // Version 1 ends after the health. A field that was added later must come out with its
    // default, here true, and the same goes for PrebuildPriority below.
    EXPECT_TRUE(slave->LockGravity);
    const auto pooling = OldRecord<PoolingFeatureParameter, 1, PrebuildType, int>::Read(PrebuildType::Always, 7);
    EXPECT_EQ(pooling->PrebuildCount, 7);
    EXPECT_EQ(pooling->PrebuildPriority, 1);
    const auto seeker = OldRecord<SeekerTargetFeatureParameter, 0, int, int>::Read(99, 0);
    EXPECT_EQ(seeker->PriorityInTargets, 99);
    EXPECT_EQ(seeker->PrioritySpecial, 0);
}

TEST(Parameters, CanBeReadBack) {
    const auto seeker = ReadAs<SeekerTargetFeatureParameter>(
        SeekerTargetFeatureParameter({.PriorityInTargets = 1, .PriorityOutTargets = 150, .PrioritySpecial = 7}));
    // The 1 that was written does not come back: the value in targets is read as 99, whereas 150
    // and 7 return unchanged.
    EXPECT_EQ(seeker->PriorityInTargets, 99);
    EXPECT_EQ(seeker->PriorityOutTargets, 150);
    EXPECT_EQ(seeker->PrioritySpecial, 7);
    const auto rich =
        ReadAs<RichSeekerTargetFeatureParameter>(RichSeekerTargetFeatureParameter({{{.PriorityInTargets = 5}}, {}}));
    EXPECT_TRUE(rich->Data.empty()) << "this data is not stored: it comes from the rules";
}

TEST(Parameters, DefineWhatCanShareACell) {
    const GroupFeatureParameter a(GroupType::A, {GroupType::B}), b(GroupType::B, {});
    EXPECT_TRUE(a.CanAttachSibling(b));
    // The check goes one way: a lists B among the groups it accepts, but b lists none.
    EXPECT_FALSE(b.CanAttachSibling(a));
    const LayerFeatureParameter layers(LayerType::Protection | LayerType::Booster);
    EXPECT_TRUE(layers.HasLayer(LayerType::Protection));
    // Asking for several layers at once means all of them, and Lower is missing here.
    EXPECT_FALSE(layers.HasLayer(LayerType::Protection | LayerType::Lower));
}

class TestComponentData : public BoardComponentData<TestComponentData> {
public:
    static constexpr std::string_view Name = "Still";
};

/// Reshuffle that only keeps its locks.
class Reshuffle : public BoardComponent<TestComponentData>, public IReshuffleBoardComponent {
public:
    using BoardComponent::BoardComponent;
    void Force() override {}
    void Lock(std::shared_ptr<const ILock> lock) override { Locks.AddLock(std::move(lock)); }
    // Public so that the test can see whether the animation still holds its lock.
    LockStack Locks;
};
class ReshuffleFeature : public BoardComponentFeature<ReshuffleFeature, Reshuffle> {};

TEST(GrowingAnimation, PiecesStartOneAfterAnother) {
    Rules rules;
    rules.Add<ReshuffleFeature, GrowingAnimationCellObjectComponentFeature>();
    rules.All->Add<GrowingAnimationBoardComponentFeature>().GrowingDuration = DeltaTime(400);
    TestBoard testBoard(rules);
    std::vector<int> starts;
    Base::Connections connections;
    for (int x = 0; x < 4; ++x) {
        auto& growing = *testBoard.Put(x, 0, 0, {With<IGrowingAnimationCellObjectComponent>()})
                             .GetComponent<IGrowingAnimationCellObjectComponent>();
        connections +=
            growing.AnimationStart.Subscribe([&] { starts.push_back(testBoard.game.CurrentTime().Milliseconds); });
    }
    Board& board = testBoard.game.Board();
    const LockStack& reshuffle = board.GetComponent<Reshuffle>()->Locks;
    testBoard.Run(50);
    EXPECT_TRUE(reshuffle.IsLocked());
    int ends = 0;
    // Asks to be told when the start animation is over. The reshuffle lock has to last equally
    // long, so both are checked at the end.
    board.GetComponent<IGameStartItem>()->ProcessOnGameStart([&] { ++ends; });
    testBoard.Run(400);
    // Neighbouring pieces start 100 ms apart. At 450 ms the last one has only just begun, so the
    // callback must still be pending, and 20 ms later it has to have come.
    EXPECT_THAT(starts, ElementsAre(150, 250, 350, 450));
    EXPECT_EQ(ends, 0);
    testBoard.Run(20);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(reshuffle.IsLocked());
}

TEST(Appear, IsReportedOnceAfterItsDelay) {
    TestBoard testBoard;
    // Lets time pass first: a delay of 50 ms counted from the start of the game would already be
    // over, and the report would come too early.
    testBoard.Run(100);
    auto& appear =
        *testBoard.Put(0, 0, 0, {With<IAppearCellObjectComponent>()}).GetComponent<IAppearCellObjectComponent>();
    int reports = 0;
    const auto connection = appear.StartAppear.Subscribe([&](auto&) { ++reports; });
    testBoard.Run(20);
    appear.SetAppear(DeltaTime(50));
    // The report is due after the 50 ms, so the run that just covers them must still be silent.
    testBoard.Run(50);
    EXPECT_EQ(reports, 0);
    testBoard.Run(50);
    EXPECT_EQ(reports, 1);
}

/// Removes all objects of a cell.
class Replacer : public BoardComponent<TestComponentData>, public ICellObjectReplacerBoardComponent {
public:
    using BoardComponent::BoardComponent;
    void CleanCell(Cell& cell) override {
        for (ICellObject* object : cell.Objects()) object->Release();
    }
};
class ReplacerFeature : public BoardComponentFeature<ReplacerFeature, Replacer> {};

TEST(EditorCommands, ChangeARunningBoard) {
    Rules rules;
    rules.Add<ReplacerFeature, CommandFeature<CleanCellCommand>, CommandFeature<CreateObjectInCellCommand>,
              CommandFeature<EditorCheatCellCommand>>();
    TestBoard testBoard(rules);
    std::vector<std::string> problems;
    const auto listen = [&](std::string_view text) { problems.emplace_back(text); };
    const auto a = Debug::OnWarning.Subscribe(listen), b = Debug::OnError.Subscribe(listen);
    const auto run = [&](const auto& command) {
        // The parameter is a const reference, and std::decay_t strips both so that make_shared can
        // copy the command as its own type. The run that follows gives the board time to carry it
        // out.
        testBoard.game.Action(std::make_shared<std::decay_t<decltype(command)>>(command));
        testBoard.Run(10);
    };
    const auto hasBox = [&](int x, int y) { return testBoard.At(x, y).GetFirstObject<IBoxCellObject>() != nullptr; };

    run(CreateObjectInCellCommand(std::make_shared<BoxCellObjectData>(1), {1, 1}));
    EXPECT_TRUE(hasBox(1, 1));
    run(CleanCellCommand({1, 1}));
    EXPECT_FALSE(hasBox(1, 1));
    // A cheat names a feature and the index of one of its editor controls. Index 0 is the on/off
    // control of the box, so Inc puts a box into the cell and Dec takes it away.
    run(EditorCheatCellCommand({rules.Box.Id(), 0}, CellCommandType::Inc, {1, 1}));
    EXPECT_TRUE(hasBox(1, 1));
    run(EditorCheatCellCommand({rules.Box.Id(), 0}, CellCommandType::Dec, {1, 1}));
    EXPECT_FALSE(hasBox(1, 1));
    EXPECT_TRUE(problems.empty());

    // These commands name cells off the board, a control index that the box does not have and an
    // unknown feature. They must end in a message instead of an exception, and as warnings and
    // errors share one list, their order is checked too.
    run(CleanCellCommand({9, -1}));
    run(CreateObjectInCellCommand(std::make_shared<BoxCellObjectData>(1), {9, 9}));
    run(EditorCheatCellCommand({rules.Box.Id(), 5}, CellCommandType::Inc, {1, 1}));
    run(EditorCheatCellCommand({{FeatureType::CellObject, "Nut"}, 0}, CellCommandType::Inc, {1, 1}));
    run(EditorCheatCellCommand({rules.Box.Id(), 0}, CellCommandType::Inc, {9, 9}));
    EXPECT_THAT(problems, ElementsAre("Invalid cell [9, -1]", "Invalid cell [9, 9]",
                                      "EditorCheat. Failed to find control #5 in 'CellObject:Box'",
                                      "EditorCheat. Failed to find feature 'CellObject:Nut'", "Invalid cell [9, 9]"));
}

TEST(BonusControl, RemovesOneObjectOfEachType) {
    TestBoard testBoard;
    const EntityTypeId thing{EntityType::CellObject, "Thing"}, box{EntityType::CellObject, "Box"};
    BonusOnOffCellObjectFeatureControl control(thing, std::make_shared<ThingData>(), "Thing", {thing, box});
    Cell& cell = testBoard.At(0, 0);
    EXPECT_TRUE(control.Increment(cell));
    // The control is an on/off switch: with a Thing already in the cell there is nothing to add,
    // and it answers false.
    EXPECT_FALSE(control.Increment(cell));
    testBoard.Put(0, 0, BoxCellObjectData());
    // One call removes a Thing and a Box, since both types are in the list given to the
    // constructor. The next call finds neither and answers false.
    EXPECT_TRUE(control.Decrement(cell));
    EXPECT_TRUE(cell.Objects().IsEmpty());
    EXPECT_FALSE(control.Decrement(cell));
}

} // namespace
