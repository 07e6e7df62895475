/*
 * Tests the editor side of the game with a small board, a made-up grass object and the box from
 * the shared layers. Rules gather the features, EditorGame runs commands and resizes the board,
 * and controls taken from a feature change single cells. The last test leaves the board and checks
 * enum values that choose among given records, including their trip through the serializer.
 */
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/tools/EditorGame.h"
#include "puzzle/tools/EntityEnums.h"
#include "puzzle/tools/ObjectControls.h"
#include "serializer/BinaryBackend.h"
#include "serializer/HierarchicalSerializer.h"
#include "tests/puzzle/board/Layers.h"

#include <gmock/gmock.h>

namespace {

using namespace Layers;
using testing::ElementsAre;

class GrassData : public CellObjectData<GrassData> {
public:
    static constexpr std::string_view Name = "Grass", Guid = "D61C2CD3-D5F3-4A09-ACA9-C53F9B34391D";
    int health = 1;

    GrassData() = default;
    explicit GrassData(int health) : health(health) {}
    // Health is the whole state of the grass, so a copy or a stored record carries just this
    // number.
    void Serialize(IOrderedSerializer& s) override { s.AddAny(health); }
};

class Grass : public CellObject<GrassData> {
public:
    using CellObject::CellObject;
};

class GrassFeature : public CellObjectFeature<GrassFeature, Grass> {
public:
    static constexpr std::string_view Guid = "BE4A116C-C145-4BB2-A912-701F46160654";

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game&) const override {
        // The control gets a prototype to place on an empty cell and two functions that derive the
        // next data from the present one. Going up stops at 2, so a further step builds equal data
        // again.
        return {std::make_shared<GeneralCellObjectFeatureControl<GrassData>>(
            EntityType(), std::make_shared<GrassData>(), "Grass",
            [](const GrassData& grass) { return std::make_shared<GrassData>(std::min(grass.health + 1, 2)); },
            [](const GrassData& grass) {
                // Null asks for the object to be removed: 2 becomes 1, and 1 becomes an empty
                // cell.
                return grass.health < 2 ? nullptr : std::make_shared<GrassData>(grass.health - 1);
            })};
    }

    void CheckObjectState(const Grass& grass, ProblemList& reporter) const override {
        // Health 2 is reachable through the buttons but counts as an error, which gives the
        // validation test something to find.
        if (grass.Data().health > 1) reporter.Error("High grass on " + grass.Owner()->Position().ToString());
    }
};

class RowCommand : public EditorCommand<RowCommand> {
public:
    static constexpr std::string_view FeatureName = "Row";
};

class RowFeature : public EditorCommandFeature<RowFeature, RowCommand> {
protected:
    // Inserting at row 0 moves the existing objects up by one row.
    void Execute(EditorGame& game, const RowCommand&) const override { game.AddBoardRow(0); }
};

std::shared_ptr<EditorRules> MakeEditorRules() {
    auto rules = std::make_shared<EditorRules>();
    rules->Add<SealFeature>();
    rules->Add<GrassFeature>();
    rules->Add<BoxFeature>();
    rules->Add<BoxPartFeature>();
    // Commands go into a list of their own, apart from the game features. That is what lets a
    // stored copy of the rules leave them out.
    rules->EditorCommandFeatures.Add(std::make_shared<RowFeature>());
    return rules;
}

class Editor : public testing::Test {
protected:
    // The cell is looked up on the current board each time, so the helper still works after a
    // resize. The coordinates must lie on the board, as the result is dereferenced.
    Cell& At(int x, int y) { return *editor.Board().GetCell(CellPosition{x, y}); }
    int HealthAt(int x, int y) {
        auto* grass = At(x, y).FindCellObject<Grass>(GrassId);
        // No grass counts as 0, since grass itself starts at 1.
        return grass ? grass->Data().health : 0;
    }

    const EntityTypeId GrassId{EntityType::CellObject, "Grass"}, BoxId{EntityType::CellObject, "Box"},
        PartId{EntityType::CellObject, "BoxPart"};
    EditorGame editor{MakeEditorRules(), MakeLevel(3, 3)};
};

TEST_F(Editor, ResizesTheBoardWithItsObjects) {
    int reloads = 0, ends = 0;
    const auto reloaded = editor.NeedReloadView.Subscribe([&] { ++reloads; });
    const auto ended = editor.Destroyed.Subscribe([&] { ++ends; });
    // Fixed seeds make it possible to check that resizing keeps them.
    editor.Game().IsSeedRandom = false;
    editor.Game().Seeds = {4, 5};
    At(1, 1).Attach(*editor.Game().Factory().Build(GrassData(2)));

    editor.Action(std::make_shared<RowCommand>());
    EXPECT_EQ(reloads, 1);
    EXPECT_EQ(editor.Board().Height(), 4);
    // The grass was at (1, 1) before the new row.
    EXPECT_EQ(HealthAt(1, 2), 2);
    EXPECT_THAT(editor.Game().Seeds, ElementsAre(4, 5));

    At(0, 0).Attach(*editor.Game().Factory().Build(BoxData()));
    editor.RemoveBoardColl(0);
    EXPECT_EQ(editor.Board().Width(), 2);
    // The box covered columns 0 and 1, and the old column 1 is now column 0. A part left behind
    // would therefore show up in this cell.
    EXPECT_TRUE(At(0, 0).Objects().IsEmpty()) << "a removed column must take the whole box with it";
    EXPECT_EQ(HealthAt(0, 2), 2);

    editor.Game().Stop();
    // The count covers the whole test, so neither resize may have raised the event.
    EXPECT_EQ(ends, 1);
}

TEST_F(Editor, StoresRulesLikeThoseOfAGame) {
    // Copying goes through serialization, so the copy shows what a stored set of rules would
    // contain.
    const auto copy = std::static_pointer_cast<GameRules>(OrderedSerializer::CopyObject(editor.Game().Rules()));
    EXPECT_EQ(copy->AllFeatures().size(), editor.Game().Rules().AllFeatures().size());
    EXPECT_EQ(dynamic_cast<EditorRules&>(*copy).EditorCommandFeatures.size(), 0u)
        << "the editor's own commands must not be stored";
}

TEST_F(Editor, FeaturesProvideButtonsAndReportProblems) {
    const auto* controller =
        editor.Game().Rules().FindFeature<GrassFeature>()->QueryEditorController<IFeatureEditorController>();
    const auto controls = controller->GetEditorControls(editor.Game());
    ASSERT_EQ(controls.size(), 1u);
    EXPECT_EQ(controls[0].Id.ToString(), "CellObject:Grass.0");
    EXPECT_EQ(controls[0].UserHint, "Grass");

    ICellActions& grass = *controls[0].CellActions;
    std::vector<int> health;
    const auto step = [&](bool isUp) {
        // The action has to report success even where the health stays the same: at the upper
        // limit, and on a cell that is already empty.
        EXPECT_TRUE(isUp ? grass.Increment(At(1, 1)) : grass.Decrement(At(1, 1)));
        health.push_back(HealthAt(1, 1));
    };
    for (const bool isUp : {true, true, true, false, false, false}) step(isUp);
    EXPECT_THAT(health, ElementsAre(1, 2, 2, 1, 0, 0));

    // The steps before left the cell empty; two more bring the health to 2, the lowest value that
    // is reported.
    step(true);
    step(true);
    ProblemList problems;
    editor.Game().Validate(problems);
    ASSERT_EQ(problems.AllProblems().size(), 1u);
    EXPECT_EQ(problems.AllProblems()[0].Text, "High grass on [1, 1]");
}

TEST_F(Editor, LargeObjectsCanBeEditedThroughAnyOfTheirCells) {
    OnOffMasterCellObjectFeatureControl onOff(BoxId, PartId, std::make_shared<BoxData>(), "Box");
    EXPECT_TRUE(onOff.Increment(At(0, 0)));
    // The box covers the cells from (0, 0) to (1, 1). A second one is refused at its origin and at
    // its parts, and removing fails at (2, 2), where there is no box.
    EXPECT_FALSE(onOff.Increment(At(0, 0)));
    EXPECT_FALSE(onOff.Increment(At(1, 1)));
    EXPECT_FALSE(onOff.Decrement(At(2, 2)));
    EXPECT_TRUE(onOff.Decrement(At(1, 1)));
    EXPECT_TRUE(At(0, 0).Objects().IsEmpty());

    // Renew returns fresh data each time, so an increment at a part has to replace the whole box
    // instead of being refused.
    const auto renew = [](const BoxData&) { return std::make_shared<BoxData>(); };
    const auto remove = [](const BoxData&) { return nullptr; };
    GeneralMasterCellObjectFeatureControl<BoxData> general(BoxId, PartId, std::make_shared<BoxData>(), "Box", renew,
                                                           remove);
    EXPECT_TRUE(general.Increment(At(0, 0)));
    // The pointer serves for comparison alone, because the box it points to is replaced in the
    // next step.
    ICellObject* first = At(0, 0).FindTopObject();
    EXPECT_TRUE(general.Increment(At(1, 1)));
    EXPECT_NE(At(0, 0).FindTopObject(), first);
    EXPECT_TRUE(general.Decrement(At(1, 0)));
    EXPECT_TRUE(At(0, 0).Objects().IsEmpty());
}

TEST(EntityEnum, SelectsOneOfItsRecords) {
    using namespace AbstractData;
    const auto type = std::make_shared<CellObjectEnumValueType>(
        CellObjectEnumValueType::Records{std::make_shared<GrassData>(1), std::make_shared<GrassData>(2)});
    const auto value = As<CellObjectEnumValue>(type->New());
    // A new value starts with the first record. The comparison is by pointer: the value shares the
    // records of its type, and SetData selects the one equal to its argument.
    EXPECT_EQ(value->Data(), type->Variants()[0]);
    value->SetData(GrassData(2));
    EXPECT_EQ(value->Data(), type->Variants()[1]);

    std::vector<std::string> warnings;
    const auto listen = Debug::OnWarning.Subscribe([&](std::string_view text) { warnings.emplace_back(text); });
    // Health 3 matches neither record; this gives a warning and no exception.
    value->SetData(GrassData(3));
    EXPECT_THAT(warnings, ElementsAre("Some elements in enum is not from allowed element variants"));

    const auto copy = OrderedSerializer::CopyClass(*value);
    // Copies are separate objects, so they are compared by content.
    EXPECT_TRUE(copy->Data()->Equals(value->Data().get()));
    EXPECT_TRUE(copy->Type()->Equals(*type));

    OrderedSerializer::BinaryWriter writer;
    OrderedSerializer::HierarchicalSerializer(writer).AddObject(*value);
    OrderedSerializer::DataClasses classes;
    // The reader needs both the class of the records and the editor's own classes to create the
    // stored objects.
    classes.Add<GrassData>();
    AddEditorClasses(classes);
    OrderedSerializer::BinaryReader reader(writer.Bytes());
    std::shared_ptr<CellObjectEnumValue> read;
    OrderedSerializer::HierarchicalDeserializer(reader, classes).AddAny(read);
    ASSERT_TRUE(read);
    EXPECT_TRUE(read->Data()->Equals(value->Data().get()));

    // A value made without a type has no records to choose from, so both setting and reading
    // throw.
    BorderObjectEnumValue border;
    EXPECT_THROW(border.SetData(WallData<2>()), std::out_of_range);
    EXPECT_THROW(border.Data(), std::out_of_range);

    const CellObjectGroupEnumValueType composite(true, {std::make_shared<CellObjectGroupData>()}),
        simple(false, {std::make_shared<CellObjectGroupData>()});
    // The flag does not take part in the comparison, but the kind of object does.
    EXPECT_TRUE(composite.Equals(simple));
    EXPECT_FALSE(composite.Equals(*type));
}

} // namespace
