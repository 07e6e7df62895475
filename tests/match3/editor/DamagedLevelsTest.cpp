/*
 * Checks that levels whose records are cut short or damaged can still be read, played and edited
 * without an exception. The first test puts cut records of each kind of piece into a small level,
 * serializes it, reads it back and hands the result to the screen. The second one serializes a
 * level for each listed element and leaves the damaging to the fuzz helper.
 */
#include "fuzz/Fuzz.h"
#include "tests/match3/editor/OpenedLevels.h"
#include "tests/match3/rules/composition/EveryElement.h"

#include <algorithm>

namespace Puzzle::Match3 {
namespace {

using OrderedSerializer::ClassInfo;

/// Record of a piece of which only the given fraction of its bytes is written.
class TruncatedPiece final : public ICellObjectData {
public:
    // The record carries the guid, version and type id of the original, so that the reader takes
    // it for that piece and finds just its body too short.
    TruncatedPiece(const ICellObjectData& piece, float fraction)
        : info{piece.Class().guid, typeid(TruncatedPiece), true,
               [] { return std::shared_ptr<OrderedSerializer::IDataStruct>(); }},
          version(piece.Version()), name(piece.TypeId()) {
        const auto file = DataSerializer::Serialize(&piece);
        const std::string guid(piece.Class().guid);
        constexpr std::ptrdiff_t Length = 4, OfVersion = 1;
        // The body begins after the guid, which has to occur in the bytes as plain text, and after
        // the length and the version. Of 10 bytes, a fraction of 0.3 keeps three; 0 keeps none and
        // 1 the whole body.
        const auto body = std::search(file.begin(), file.end(), guid.begin(), guid.end()) +
                          static_cast<std::ptrdiff_t>(guid.size()) + Length + OfVersion;
        bytes.assign(body, body + static_cast<std::ptrdiff_t>(static_cast<float>(file.end() - body) * fraction));
    }
    const ClassInfo& Class() const override { return info; }
    std::uint8_t Version() const override { return version; }
    std::string_view TypeId() const override { return name; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        for (std::uint8_t& byte : bytes) s.AddAny(byte);
    }

private:
    const ClassInfo info;
    const std::uint8_t version;
    const std::string name;
    std::vector<std::uint8_t> bytes;
};

/// Returns a record of each class of piece that a file can contain, including short-lived ones such as projectiles.
std::vector<std::shared_ptr<ICellObjectData>> AllPieces() {
    std::vector<std::shared_ptr<ICellObjectData>> pieces;
    for (auto& [guid, info] : LevelClasses().All())
        if (auto piece = std::dynamic_pointer_cast<ICellObjectData>(info->make ? info->make() : nullptr))
            pieces.push_back(std::move(piece));
    // Sorting by guid gives each run the same order, whatever order the table of classes has.
    std::ranges::sort(pieces, {}, [](auto& piece) { return piece->Class().guid; });
    return pieces;
}

} // namespace

TEST(DamagedLevels, OpenWithAnyPieceWholeOrTruncated) {
    OpenedLevels screen;
    const auto pieces = AllPieces();
    EXPECT_GT(pieces.size(), 80u);
    for (auto& piece : pieces) {
        SCOPED_TRACE(piece->TypeId());
        RecordProperty("piece", std::string(piece->TypeId()));
        const auto level = ReadLevelText("seeds 1\nmoves 9\ngoal 9 Red\nboard\n" + std::string(9, '*') + "\n" +
                                         ".........\n.........\n.........\n.........\n.........\n.........\n");
        int x = 0;
        // The fractions go to columns 0, 2, 4 and 6 of row 3, so that a free column separates the
        // pieces.
        for (const float fraction : {0.0f, 0.3f, 0.6f, 1.0f})
            level->GameData->BoardData->GetCellDataAt(2 * x++, 3).Objects = {
                std::make_shared<TruncatedPiece>(*piece, fraction)};
        // Reading the bytes back turns the cut records into real pieces; TruncatedPiece itself can
        // only be written.
        const auto damagedLevel =
            DataSerializer(LevelClasses()).Deserialize<LevelData>(DataSerializer::Serialize(level.get()), [](auto&) {});
        ASSERT_TRUE(damagedLevel);
        EXPECT_NO_THROW(screen.PlayLevel(damagedLevel));
        EXPECT_NO_THROW(screen.EditLevel(damagedLevel));
    }
}

TEST(DamagedLevels, CanBeShownAndEdited) {
    std::vector<Fuzz::File> files;
    for (const char* element : Elements) files.push_back(DataSerializer::Serialize(LevelWith(element).get()));
    Fuzz::ReadDamaged(files);
}

} // namespace Puzzle::Match3
