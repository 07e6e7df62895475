/*
 * Tests that level data survives the way through bytes and JSON, that older records are still read
 * and bad ones refused, and that boards can grow and shrink. ToBytes and FromBytes convert the
 * data, and KnownClasses tells the reader which classes it can create. Stones carry their first
 * position in their weight, so WeightAt shows where a stone has moved.
 */
#include "puzzle/data/LevelData.h"

#include "puzzle/data/CellObjectGroupData.h"
#include "puzzle/data/LevelDataClasses.h"
#include "serializer/HierarchicalSerializer.h"
#include "serializer/StructuredBackend.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace Puzzle {
namespace {

using namespace OrderedSerializer;

class StoneData : public CellObjectData<StoneData> {
public:
    static constexpr std::string_view Name = "Stone", Guid = "9F34B3B0-E90A-4FFF-9790-0E5F6DDC7066";
    int weight = 0;

    StoneData() = default;
    explicit StoneData(int weight) : weight(weight) {}
    void Serialize(IOrderedSerializer& s) override { s.AddAny(weight); }
};

const DataClasses& KnownClasses() {
    // Built on the first call and then reused. Without StoneData in it, the stones would be lost
    // on reading.
    static const DataClasses classes = [] {
        DataClasses result;
        AddLevelDataClasses(result);
        result.Add<StoneData>();
        return result;
    }();
    return classes;
}

/// Returns a board full of stones, whose weight is ten times their column plus their row.
std::shared_ptr<BoardData> BoardOfStones(int width, int height) {
    auto board = std::make_shared<BoardData>(width, height);
    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y)
            board->GetCellDataAt(x, y).Objects.push_back(std::make_shared<StoneData>(10 * x + y));
    return board;
}

// Gives -1 for an empty cell. The cast is unchecked, so the first object must be a StoneData.
int WeightAt(const BoardData& board, int x, int y) {
    const auto& objects = board.GetCellDataAt(x, y).Objects;
    return objects.empty() ? -1 : static_cast<const StoneData&>(*objects.at(0)).weight;
}

std::vector<std::uint8_t> ToBytes(const IDataStruct& data) {
    BinaryWriter writer;
    HierarchicalSerializer(writer).AddObject(data);
    // The bytes are copied, since the writer that holds them ends with this function.
    return {writer.Bytes().begin(), writer.Bytes().end()};
}

template <class T>
std::shared_ptr<T> FromBytes(std::span<const std::uint8_t> bytes, std::string* problem = nullptr) {
    BinaryReader reader(bytes);
    std::shared_ptr<T> result;
    // Errors go to this callback, which stores the text only if the caller passed a problem. Other
    // callers must check the result.
    HierarchicalDeserializer(reader, KnownClasses(), [&](const std::exception& error) {
        if (problem) *problem = error.what();
    }).AddClass(result);
    return result;
}

TEST(LevelData, CanBeReadBack) {
    LevelData level;
    level.GameData = std::make_shared<GameData>();
    level.GameData->SeedsList = {7, 9, 11};
    level.GameData->BoardData = BoardOfStones(3, 2);
    level.GameData->BoardData->GetBorderDataAt(1, 1).IsActive = false;
    level.MetaData = std::make_shared<MetaData>();
    level.MetaData->Data["FeaturesList"] =
        std::make_shared<MetaDataStringListItem>(std::vector<std::string>{"CellObject:Stone"});

    const auto bytes = ToBytes(level);
    const auto read = FromBytes<LevelData>(bytes);
    ASSERT_TRUE(read);
    // Comparing the bytes covers every stored field without naming it.
    EXPECT_EQ(ToBytes(*read), bytes);
    EXPECT_EQ(WeightAt(*read->GameData->BoardData, 2, 1), 21);
    EXPECT_FALSE(read->GameData->BoardData->GetBorderDataAt(1, 1).IsActive);
    EXPECT_EQ(ToBytes(*CopyClass(level)), bytes);

    // The same level now goes through a tree and JSON text, and must still end in the same bytes.
    StructuredWriter tree;
    HierarchicalSerializer(tree).AddObject(level);
    const Record record = FromJson(ToJson(tree.ExtractData(), true));
    StructuredReader reader(record);
    std::shared_ptr<LevelData> fromJson;
    HierarchicalDeserializer(reader, KnownClasses()).AddClass(fromJson);
    ASSERT_TRUE(fromJson);
    EXPECT_EQ(ToBytes(*fromJson), bytes);
}

TEST(LevelData, EmptyCellsStoreNoLists) {
    const auto bytes = ToBytes(CellData());
    // One byte for the flag and four for each list make 1 + 2 * 4 = 9. What precedes them in the
    // record isn't compared.
    const std::vector<std::uint8_t> lastBytes(bytes.end() - 9, bytes.end());
    // IsActive, and two lists that are null.
    EXPECT_EQ(lastBytes, (std::vector<std::uint8_t>{1, 0, 0, 0, 0, 0, 0, 0, 0}));
}

/// Writes a record of class `Current` in the form of another version.
template <class Current, std::uint8_t version>
class Stored : public DataClass<Stored<Current, version>> {
public:
    // With the Guid of Current, the record is read back as a Current, although another class wrote
    // it.
    static constexpr std::string_view Guid = Current::Guid;
    // Must be set before the record is written, since calling an empty function throws.
    std::function<void(IOrderedSerializer&)> write;

    std::uint8_t Version() const override { return version; }
    void Serialize(IOrderedSerializer& s) override { write(s); }
};

TEST(LevelData, ReadsOlderVersions) {
    Stored<BoardData, 0> oldBoard;
    oldBoard.write = [](IOrderedSerializer& s) {
        std::int32_t width = 2, height = 3;
        std::vector<std::shared_ptr<IBoardComponentData>> components;
        s.AddAny(width, height, components);
        // Null stands for an empty cell or a border with default values.
        std::shared_ptr<IVersionedData> none;
        for (int cell = 0; cell < 2 * 3; ++cell) s.AddAny(none);
        const auto closedBorder = std::make_shared<BorderData>();
        closedBorder->IsActive = false;
        std::shared_ptr<IVersionedData> lastBorder = closedBorder;
        // Only height + 1 borders of each column were stored, so the last one is (2, 3).
        for (int border = 0; border < 3 * 4 - 1; ++border) s.AddAny(none);
        // With 3 columns of 4 borders this is index 2 * 4 + 3 = 11, the last of twelve.
        s.AddAny(lastBorder);
    };
    const auto board = FromBytes<BoardData>(ToBytes(oldBoard));
    ASSERT_TRUE(board);
    EXPECT_FALSE(board->GetBorderDataAt(2, 3).IsActive);
    // A column of height 3 now has borders up to row 2 * 3 = 6. Those that the old record lacks
    // must be active.
    EXPECT_TRUE(board->GetBorderDataAt(2, 6).IsActive);

    Stored<GameData, 0> oldGame;
    oldGame.write = [](IOrderedSerializer& s) {
        // This form holds nothing but a board, so the values checked below can't come from the
        // record.
        auto inner = std::make_shared<BoardData>(1, 1);
        s.AddAny(inner);
    };
    const auto game = FromBytes<GameData>(ToBytes(oldGame));
    ASSERT_TRUE(game && game->BoardData);
    EXPECT_TRUE(game->GenerateSeed);
    EXPECT_EQ(game->SeedIndex, -1);
}

TEST(LevelData, RejectsUnknownVersionsAndInvalidSizes) {
    std::string problem;
    Stored<LevelData, 3> newer;
    // The body can stay empty, because the version is refused before any content is needed.
    newer.write = [](IOrderedSerializer&) {};
    FromBytes<LevelData>(ToBytes(newer), &problem);
    EXPECT_EQ(problem, "Unexpected version: 3");

    // The last size multiplies to 2^32, which wraps to 0 in 32 bits, so a check of such a product
    // alone would let it pass.
    for (const auto& [width, height] : {std::pair{-1, 5}, {65, 1}, {1 << 30, 4}}) {
        Stored<BoardData, 1> huge;
        huge.write = [=](IOrderedSerializer& s) {
            std::int32_t w = width, h = height;
            std::vector<std::shared_ptr<IBoardComponentData>> components;
            // No cells follow, so the size must be refused before the reader asks for them.
            s.AddAny(w, h, components);
        };
        // Otherwise the message about the previous size could satisfy the check.
        problem.clear();
        FromBytes<BoardData>(ToBytes(huge), &problem);
        EXPECT_NE(problem.find("A board of"), std::string::npos);
    }
}

TEST(BoardData, RowsAndColumnsCanBeAddedAndRemoved) {
    auto board = BoardOfStones(3, 3);
    // The border above cell row y is in border row 2 * y + 2, here 6. The new row 1 lifts the
    // stone from row 2 to 3, and its border must follow to 2 * 3 + 2 = 8.
    board->GetBorderDataAt(0, 2 * 2 + 2).IsActive = false; // above the stone of weight 2
    board->AddCellsRow(1);
    EXPECT_EQ(board->Height(), 4);
    EXPECT_EQ(WeightAt(*board, 0, 0), 0);
    EXPECT_EQ(WeightAt(*board, 0, 1), -1);
    EXPECT_EQ(WeightAt(*board, 0, 3), 2);
    EXPECT_FALSE(board->GetBorderDataAt(0, 2 * 3 + 2).IsActive);

    // An index equal to the width appends a column.
    board->AddCellsColl(3);
    EXPECT_EQ(WeightAt(*board, 3, 0), -1);
    // This takes the empty row out again. Then column 1 becomes column 0, so the stone of weight
    // 10 * 1 + 1 = 11 is at (0, 1), and the empty column is now the last, at 2.
    board->RemoveCellsRow(1);
    board->RemoveCellsColl(0);
    EXPECT_EQ(board->Width(), 3);
    EXPECT_EQ(WeightAt(*board, 0, 1), 11);
    EXPECT_EQ(WeightAt(*board, 2, 1), -1);

    // The board is 3 by 3 again, so both indices lie beyond it. Calls that are refused must leave
    // it as it was.
    EXPECT_THROW(board->AddCellsRow(4), std::out_of_range);
    EXPECT_THROW(board->RemoveCellsColl(3), std::out_of_range);
    EXPECT_EQ(WeightAt(*board, 0, 1), 11);
}

TEST(EntityData, EqualRecordsHaveTheSameClassAndContent) {
    const StoneData one(1), other(1), heavy(2);
    // Each group holds a stone of its own, so they can be equal only by content, not by address.
    const CellObjectGroupData group({std::make_shared<StoneData>(1)}), same({std::make_shared<StoneData>(1)});
    EXPECT_TRUE(one.Equals(&other));
    EXPECT_FALSE(one.Equals(&heavy));
    EXPECT_FALSE(one.Equals(&group));
    EXPECT_FALSE(one.Equals(nullptr));
    EXPECT_TRUE(group.Contains(other));
    EXPECT_FALSE(group.Contains(heavy));
    EXPECT_TRUE(group.Equals(&same));
    EXPECT_EQ(one.EntityTypeId().ToString(), "CellObject:Stone");
}

/// Reads a group, as goals have them, from a newer version of the game with classes that this one lacks.
TEST(CellObjectGroupTest, OmitsUnknownObjects) {
    using Objects = std::vector<std::shared_ptr<ICellObjectData>>;
    const auto bytes = ToBytes(CellObjectGroupData(Objects{std::make_shared<StoneData>(5)}));
    // With the class known the stone arrives, which proves that the record does contain one.
    ASSERT_EQ(FromBytes<CellObjectGroupData>(bytes)->CellObjectDatas().size(), 1u);
    DataClasses classesWithoutStone;
    AddLevelDataClasses(classesWithoutStone);
    BinaryReader reader(bytes);
    std::shared_ptr<CellObjectGroupData> group;
    // The unknown stone is dropped without leaving a null entry, and the group around it survives.
    HierarchicalDeserializer(reader, classesWithoutStone, [](auto&) {}).AddClass(group);
    ASSERT_TRUE(group);
    EXPECT_TRUE(group->CellObjectDatas().empty());
}

} // namespace
} // namespace Puzzle
