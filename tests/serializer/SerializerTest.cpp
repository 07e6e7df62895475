/*
 * Fixes the stored formats byte by byte, and checks what reading does with old, newer and damaged
 * data. `Write` and `Reading` strip and restore the version byte of the stream, so the tests show
 * only the bytes of the value. Damage inside an object is reported to a callback and the object is
 * skipped, while faults that leave no way to go on are thrown. The structured form holds the same
 * values as typed records, which can be turned into JSON or into binary. Changing an expected byte
 * here means that existing files can no longer be read.
 */
#include "base/Guid.h"
#include "serializer/HierarchicalSerializer.h"
#include "serializer/StructuredBackend.h"
#include "tests/serializer/TestData.h"

#include <gmock/gmock.h>

#include <limits>
#include <map>
#include <set>
#include <unordered_set>

using namespace TestData;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Bytes = std::vector<std::uint8_t>;

/// Returns the stored bytes of one value, without the stream's version at the beginning.
template <class T>
Bytes Write(T value) {
    BinaryWriter writer;
    HierarchicalSerializer(writer).AddAny(value);
    return {writer.Bytes().begin() + 1, writer.Bytes().end()};
}

/// Reads one value, and collects the problems reported meanwhile.
struct Reading {
    // Kept with the problems, so that one reading can serve several readers.
    DataClasses classes = AllClasses();
    std::vector<std::string> problems;

    template <class T>
    void Read(Bytes bytes, T& value) {
        // Puts back the version byte that `Write` removes. The bytes are a copy, so the caller's
        // stay as they are.
        bytes.insert(bytes.begin(), 0);
        BinaryReader reader(bytes);
        // Only faults inside objects reach the callback. Others leave this method as exceptions,
        // and `value` keeps what was read until then.
        HierarchicalDeserializer(reader, classes, [&](auto& error) { problems.push_back(error.what()); }).AddAny(value);
    }
};

template <class T>
T Read(const Bytes& bytes, T value = {}) {
    Reading().Read(bytes, value);
    return value;
}

Bytes operator+(Bytes a, const Bytes& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

/// Returns the bytes that introduce a class where its first object is stored: its number, a 0, and the text of its
/// Guid, with the length + 1 before it.
Bytes ClassHeader(std::uint8_t index, std::string_view guid) {
    // The class number takes two bytes, and 37 is the 36 characters of the Guid + 1. With the 0
    // between them this makes 7 + 36 = 43 bytes, on which the offsets in later tests rely.
    return Bytes{index, 0, 0, 37, 0, 0, 0} + Bytes(guid.begin(), guid.end());
}

struct EmptyElement {
    // Reads nothing, so a list of these elements can't run into the end of the data. Only a check
    // of the count can stop it.
    void Serialize(OrderedSerializer::IOrderedSerializer&) {}
};

const std::string skipped = "Failed to deserialize object section. Skip it";

} // namespace

TEST(Serializer, WritesValuesInTheFixedBinaryFormat) {
    // Checks both directions, so a change made to writing and reading alike is still found.
    const auto check = []<class T>(const T& value, const Bytes& bytes) {
        EXPECT_EQ(Write(value), bytes);
        EXPECT_EQ(Read<T>(bytes), value);
    };
    check(true, {1});
    check(std::int8_t(-1), {255});
    check(u'A', {65, 0});
    // Numbers are stored with the lowest byte first: -2 is 0xFFFE and becomes FE, FF.
    check(std::int16_t(-2), {0xFE, 0xFF});
    check(std::uint16_t(65535), {0xFF, 0xFF});
    check(std::int32_t(1), {1, 0, 0, 0});
    check(std::uint32_t(4294967295), {255, 255, 255, 255});
    check(std::int64_t(-1), Bytes(8, 255));
    check(1.0f, {0, 0, 0x80, 0x3F});
    check(1.0, {0, 0, 0, 0, 0, 0, 0xF0, 0x3F});
    check(Mood::Wild, {7});
    check(Position{1, -1}, {1, 0, 0, 0, 255, 255, 255, 255});
    // The number before a text is its bytes + 1. The "é" takes two bytes in UTF-8, which gives 3,
    // so 0 is free for null and 1 for the empty text.
    check(std::string("é"), {3, 0, 0, 0, 0xC3, 0xA9});
    check(std::optional<std::string>(), {0, 0, 0, 0});
    check(std::optional<std::string>(""), {1, 0, 0, 0});

    const auto guid = Base::Guid::FromText("00112233-4455-6677-8899-AABBCCDDEEFF").value();
    // The first three groups are numbers with their lowest byte first. The last eight bytes stand
    // in the order of the text.
    check(guid, {0x33, 0x22, 0x11, 0, 0x55, 0x44, 0x77, 0x66, 0x88, 0x99, 0xAA, 0xBB, 0xCC, 0xDD, 0xEE, 0xFF});
    EXPECT_EQ(guid.ToText(), "00112233-4455-6677-8899-aabbccddeeff");

    // A bool must be 0 or 1, and a number must have all its bytes.
    EXPECT_THROW(Read<bool>({2}), std::exception);
    EXPECT_THROW(Read<std::int32_t>({1, 0, 0}), std::exception);
    // The 6 announces five bytes. E2 82 begins a character of three bytes but breaks off, and
    // gives one replacement. The lone FF gives the other.
    EXPECT_EQ(Read<std::string>({6, 0, 0, 0, 'a', 0xE2, 0x82, 'b', 0xFF}), "a\uFFFDb\uFFFD")
        << "malformed UTF-8 becomes U+FFFD";
}

namespace {

/// Element that appends another one to its list while that is written.
struct GrowingElement {
    std::vector<GrowingElement>* list = nullptr;
    void Serialize(IOrderedSerializer&) {
        if (list) list->push_back({});
    }
};

} // namespace

TEST(Serializer, ThrowsIfACollectionChangesWhileItIsWritten) {
    std::vector<GrowingElement> list;
    // Leaves room for the added element, so that it doesn't move the list while that is being
    // walked. The change must be found by the serializer and not by a crash.
    list.reserve(4);
    list.push_back({&list});
    BinaryWriter writer;
    EXPECT_THROW(HierarchicalSerializer(writer).AddAny(list), std::logic_error);
}

TEST(Serializer, WritesTheCountBeforeTheElements) {
    const auto check = []<class T>(const T& value, const Bytes& bytes) {
        EXPECT_EQ(Write(value), bytes);
        EXPECT_EQ(Read<T>(bytes), value);
    };
    using Numbers = std::vector<std::int8_t>;
    // The count is stored + 1 as with texts: three elements give 4, an empty list 1, and null 0.
    check(Numbers{5, 6, 7}, {4, 0, 0, 0, 5, 6, 7});
    check(std::vector{true, false, true}, {4, 0, 0, 0, 1, 0, 1});
    check(std::optional<Numbers>(), {0, 0, 0, 0});
    check(std::optional<Numbers>(Numbers{}), {1, 0, 0, 0});
    // The 4 stands for three lists: 2 and the 9, then 0 for null, then 1 for the empty one.
    check(std::vector<std::optional<Numbers>>{Numbers{9}, {}, Numbers{}},
          {4, 0, 0, 0, 2, 0, 0, 0, 9, 0, 0, 0, 0, 1, 0, 0, 0});
    check(std::queue<std::int8_t>({1, 2, 3}), {4, 0, 0, 0, 1, 2, 3});
    // A stack is written from its top, yet must have the same top after reading.
    check(std::stack<std::int8_t>({1, 2, 3}), {4, 0, 0, 0, 3, 2, 1});
    check(std::set<std::int8_t>{3, 1}, {3, 0, 0, 0, 1, 3});
    check(std::map<std::int32_t, bool>{{7, true}}, {2, 0, 0, 0, 7, 0, 0, 0, 1});

    // A repeated element in a set is dropped without an error, unlike a repeated key in a map.
    EXPECT_EQ(Read<std::set<std::int8_t>>({4, 0, 0, 0, 7, 7, 5}), (std::set<std::int8_t>{5, 7}));
    // The bytes are the number -5, and one less gives the count of -6.
    EXPECT_EQ(Read<std::set<std::int8_t>>({251, 255, 255, 255}), std::set<std::int8_t>())
        << "a set of -6 elements is empty";
    EXPECT_EQ(Read<Numbers>({0, 0, 0, 0}), Numbers()) << "null becomes empty in a field that can't be null";

    // A negative count leaves a vector unchanged. After a fault in an element, or at the end of the data, the elements
    // before it are kept.
    for (const Bytes& bytes : {Bytes{255, 255, 255, 255, 1}, Bytes{0, 0, 0, 128}}) {
        Numbers numbers{1, 2, 3};
        EXPECT_THROW(Reading().Read(bytes, numbers), std::exception);
        EXPECT_EQ(numbers, (Numbers{1, 2, 3}));
    }
    Numbers interrupted{1, 2, 3};
    // Announces 2147483646 elements, but only two bytes follow. They replace the old content
    // before the end of the data is met.
    EXPECT_THROW(Reading().Read({255, 255, 255, 127, 8, 9}, interrupted), std::exception);
    EXPECT_EQ(interrupted, (Numbers{8, 9}));
    std::set<std::int8_t> interruptedSet;
    // The same lowest number stops a vector at once, but a set reads on to the end of the data: 7,
    // 7 and 5.
    EXPECT_THROW(Reading().Read({0, 0, 0, 128, 7, 7, 5}, interruptedSet), std::exception);
    EXPECT_EQ(interruptedSet, (std::set<std::int8_t>{5, 7}));
    std::vector<EmptyElement> emptyElements;
    EXPECT_THROW(Reading().Read({255, 255, 255, 127, 1, 2}, emptyElements), std::exception)
        << "a collection must not have more elements than bytes left";
    // As keys, 0 and -0 are the same number, and so are all NaNs.
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // 0 and -0 make one element, the two NaNs another, and 2 the third.
    EXPECT_EQ(Read<std::unordered_set<float>>(Write(std::vector{0.0f, nan, -0.0f, 2.0f, -nan})).size(), 3u);
    const std::vector guids{Base::Guid{1, 2}, Base::Guid{3, 4}, Base::Guid{1, 2}};
    EXPECT_EQ(Read<std::unordered_set<Base::Guid>>(Write(guids)).size(), 2u);
    Base::OrderedMap<float, bool> flags;
    // Announces three entries. The second key is a NaN like the first, with the sign set, so it
    // counts as a repeated key. Reading ends there, and the third entry isn't reached.
    EXPECT_THROW(Reading().Read({4, 0, 0, 0, 0, 0, 0xC0, 0x7F, 1, 0, 0, 0xC0, 0xFF, 0, 0, 0, 0, 0, 1}, flags),
                 std::exception);
    EXPECT_EQ(flags.size(), 1u);
    std::map<std::int8_t, bool> withRepeatedKey;
    // The key 1 comes twice. The first value stays, and the second is not taken over.
    EXPECT_THROW(Reading().Read({3, 0, 0, 0, 1, 1, 1, 0}, withRepeatedKey), std::exception);
    EXPECT_EQ(withRepeatedKey, (std::map<std::int8_t, bool>{{1, true}}));
    std::map<std::string, bool> withNullKey; // the first key is "a", the second null
    EXPECT_THROW(Reading().Read({3, 0, 0, 0, 2, 0, 0, 0, 'a', 1, 0, 0, 0, 0, 1}, withNullKey), std::exception);
    EXPECT_EQ(withNullKey, (std::map<std::string, bool>{{"a", true}}));
    std::map<std::optional<std::string>, bool> withOptionalKey;
    // Null is refused as a key even where the type of the key could hold it.
    EXPECT_THROW(Reading().Read({2, 0, 0, 0, 0, 0, 0, 0, 1}, withOptionalKey), std::exception);
}

namespace {

struct Size {
    std::int8_t width = 0, height = 1;

    // Stored as one byte before the fields. Types without this method, like the elements above,
    // have no such byte.
    std::uint8_t Version() const { return 2; }
    void Serialize(IOrderedSerializer& s) {
        s.Add(width);
        // Version 1 had no height. Nothing may be read for it then, and it keeps its default of 1.
        if (s.Version() >= 2) s.Add(height);
    }
    bool operator==(const Size&) const = default;
};
class Frame final : public DataClass<Frame> {
public:
    static constexpr std::string_view Guid = "0A5D3F0E-3B63-4C0A-9B5C-0D6C1B1E0009";
    std::vector<Size> sizes;
    std::uint8_t versionAfterSizes = 0;

    std::uint8_t Version() const override { return 7; }
    void Serialize(IOrderedSerializer& s) override {
        s.AddAny(sizes);
        // Isn't stored. It records which version the serializer names once the sizes, each with
        // version 2, are done.
        versionAfterSizes = s.Version();
    }
};

} // namespace

TEST(Serializer, ValuesCanHaveACustomLayout) {
    EXPECT_EQ(Write(Size{5, 6}), (Bytes{2, 5, 6}));
    EXPECT_EQ(Read<Size>({1, 5}), (Size{5, 1})) << "an older version has only one field";
    Frame frame;
    frame.sizes = {{5, 6}, {7, 8}};
    const auto copy = CopyClass(frame);
    EXPECT_EQ(copy->sizes, frame.sizes);
    EXPECT_EQ(copy->versionAfterSizes, 7) << "after inner objects, the version of the outer one counts again";
}

TEST(Serializer, WritesEachClassNameOnceAndEachObjectWithItsLength) {
    const std::vector<std::shared_ptr<IPiece>> pieces{nullptr, MakeChip(7), MakeChip(8)};
    // The 4 is the count + 1, and 0, 0 is the null. Each chip then has its class number, its
    // length of 5, its version 0 and its color in four bytes. The second chip has the class number
    // 1 again, but no Guid after it.
    const Bytes bytes = Bytes{4, 0, 0, 0} + Bytes{0, 0} + ClassHeader(1, Chip::Guid) +
                        Bytes{5, 0, 0, 0, 0, 7, 0, 0, 0} + Bytes{1, 0, 5, 0, 0, 0, 0, 8, 0, 0, 0};
    EXPECT_EQ(Write(pieces), bytes);
}

TEST(Serializer, BinaryAndStructuredFormsAreEquivalent) {
    const auto level = MakeLevel();
    const Bytes stored = Write(level);

    Reading reading;
    std::shared_ptr<Level> read;
    reading.Read(stored, read);
    // Comparing the bytes covers all that is stored, whatever `AreEqual` looks at.
    EXPECT_EQ(Write(read), stored);
    EXPECT_TRUE(AreEqual(*read, *level));
    EXPECT_EQ(Hash(*read), Hash(*level));

    StructuredWriter writer;
    HierarchicalSerializer(writer).AddObject(*level);
    const std::string json = ToJson(writer.ExtractData(), true);
    const Record records = FromJson(json);
    // Turning the JSON into records and back must give the same text.
    EXPECT_EQ(ToJson(records, true), json);
    StructuredReader reader(records);
    std::shared_ptr<Level> readFromJson;
    HierarchicalDeserializer(reader, reading.classes, [&](auto& error) {
        reading.problems.push_back(error.what());
    }).AddClass(readFromJson);
    EXPECT_EQ(Write(readFromJson), stored);
    EXPECT_THAT(reading.problems, IsEmpty());

    // Makes the two levels differ, since the checks above would also pass if `AreEqual` and `Hash`
    // saw no differences at all.
    readFromJson->pieces.pop_back();
    EXPECT_FALSE(AreEqual(*readFromJson, *level));
    EXPECT_NE(Hash(*readFromJson), Hash(*level));
}

TEST(Serializer, CopyEqualsWritingAndReadingBack) {
    const auto chip = MakeChip(3);
    chip->timesSeen = 5;
    const auto level = MakeLevel();
    // The same chip is held twice, to see what becomes of shared objects.
    level->pieces = {chip, chip};

    const std::shared_ptr<Level> copy = CopyClass(*level);
    EXPECT_TRUE(AreEqual(*copy, *level));
    EXPECT_NE(copy->pieces[0], copy->pieces[1]) << "a shared object is copied for each holder";
    EXPECT_NE(copy->seeds, level->seeds);

    // The copy is requested as an `IPiece`, but must be a `Chip` like the original.
    const std::shared_ptr<IPiece> piece = CopyClass<IPiece>(*chip);
    EXPECT_EQ(dynamic_cast<Chip&>(*piece).color, 3);
    EXPECT_EQ(dynamic_cast<Chip&>(*piece).timesSeen, 0) << "a field that isn't stored must not be copied";
}

namespace {

class UnregisteredBox : public DataClass<UnregisteredBox, Box> {
public:
    // Isn't among `AllClasses`, so a reader can't tell which class to create.
    static constexpr std::string_view Guid = "0A5D3F0E-3B63-4C0A-9B5C-0D6C1B1E00FF";
};

/// A Box as a newer version of the game may write it, with an additional field.
class NewerBox : public DataClass<NewerBox, Box> {
public:
    // The same Guid as `Box`, so a reader creates a plain `Box` from this data.
    static constexpr std::string_view Guid = Box::Guid;
    explicit NewerBox(std::uint8_t version = 0) : version(version) {}
    std::uint8_t Version() const override { return version; }
    void Serialize(IOrderedSerializer& s) override {
        s.AddAny(health, content, isLocked);
        // Comes after all the fields a `Box` knows, so the older class stops reading before it and
        // leaves bytes over.
        std::shared_ptr<IPiece> addition = MakeChip(9);
        s.AddClass(addition);
    }

private:
    std::uint8_t version;
};

} // namespace

TEST(Serializer, AFaultyObjectDoesNotAffectOthers) {
    const auto unregistered = std::make_shared<UnregisteredBox>();
    const auto extended = std::make_shared<NewerBox>(1);
    const auto newer = std::make_shared<NewerBox>(2);
    unregistered->content = extended->content = newer->content = MakeChip(1);
    extended->health = 4;

    // An unknown class leaves null. Bytes left over after the known fields cost nothing but a
    // report, so the health of 4 is kept. With an unknown version no field is read, and the box
    // has its default health of 1.
    const struct {
        std::shared_ptr<IPiece> faulty;
        std::vector<std::string> problems;
        int health; // 0: the object is missing
    } cases[] = {
        {unregistered, {"Failed to construct ''. It must have private or public default constructor", skipped}, 0},
        {extended, {skipped}, 4},
        {newer, {"Unexpected version: 2", skipped}, 1},
    };
    for (const auto& [faulty, problems, health] : cases) {
        // The class of the following chips is introduced inside the faulty object, and must be known all the same.
        const auto level = std::make_shared<Level>();
        level->pieces = {faulty, MakeChip(2), MakeBox(MakeChip(3))};
        level->extras = {{"last", MakeChip(4)}};

        Reading reading;
        std::shared_ptr<Level> read;
        reading.Read(Write(level), read);
        EXPECT_EQ(reading.problems, problems);
        const auto box = std::dynamic_pointer_cast<Box>(read->pieces.at(0));
        EXPECT_EQ(box ? box->health : 0, health);
        // Takes the faulty piece out of both levels. All that follows it must be equal.
        read->pieces[0] = level->pieces[0] = nullptr;
        EXPECT_TRUE(AreEqual(*read, *level));
    }
}

TEST(Serializer, SkipsObjectsOfTheWrongClass) {
    Reading reading;
    auto field = MakeChip(1);
    reading.Read(Write(MakeBox(nullptr)), field);
    // The chip that the field held before must not stay there, as it would pass for data from the
    // file.
    EXPECT_EQ(field, nullptr);
    EXPECT_THAT(reading.problems, ElementsAre(skipped));
}

TEST(Serializer, ReadsTruncatedDataUpToItsEnd) {
    const Bytes complete = Write(std::shared_ptr<IPiece>(MakeBox(MakeBox(nullptr))));
    // Makes 43 + 4 = 47 bytes. From there on the class and the length are known, so the box can be
    // created and the missing rest is only reported.
    const std::size_t start =
        ClassHeader(1, Box::Guid).size() + sizeof(std::int32_t); // where the content of the box begins
    for (std::size_t size = start; size < complete.size(); ++size) {
        Reading reading;
        std::shared_ptr<IPiece> piece;
        reading.Read(Bytes(complete.begin(), complete.begin() + static_cast<std::ptrdiff_t>(size)), piece);
        EXPECT_TRUE(piece) << "the first " << size << " bytes";
        EXPECT_FALSE(reading.problems.empty()) << "the first " << size << " bytes";
    }

    Bytes withNegativeLength = ClassHeader(1, Chip::Guid) + Bytes{5, 0, 0, 0, 0, 7, 0, 0, 0};
    // The header takes 43 bytes, so the length begins at index 43. It becomes -1, which gives no
    // end to skip to, and so the fault is thrown.
    std::fill_n(withNegativeLength.begin() + 43, 4, std::uint8_t(255)); // the length of the chip
    std::shared_ptr<IPiece> piece;
    EXPECT_THROW(Reading().Read(withNegativeLength, piece), std::exception);
}

TEST(Serializer, ADamagedLengthAffectsOnlyTheEnclosingObject) {
    using Pieces = std::vector<std::shared_ptr<IPiece>>;
    Bytes bytes = Write(Pieces{MakeBox(MakeChip(1)), MakeChip(2)});
    const std::size_t headerSize = ClassHeader(1, Box::Guid).size();
    // The offset is the count (4), the box's header (43) and length (4), its version and health
    // (2), and the chip's header (43), 96 in all. The chip now claims more bytes than its box has.
    // The next piece is still found, because the length of the box is intact.
    bytes.at(4 + headerSize + 4 + 2 + headerSize) = 200; // the length of the chip in the box
    Pieces pieces;
    Reading().Read(bytes, pieces);
    ASSERT_EQ(pieces.size(), 2u);
    EXPECT_TRUE(pieces[1] && AreEqual(*pieces[1], *MakeChip(2)));
}

TEST(Serializer, LimitsTheNestingDepth) {
    // Builds from the inside out, so the innermost box is empty and `depth` counts the boxes.
    const auto nest = [](int depth) {
        std::shared_ptr<IPiece> piece;
        for (int i = 0; i < depth; ++i) piece = MakeBox(piece);
        return piece;
    };
    // The limit itself is still allowed, one box more is not.
    EXPECT_TRUE(AreEqual(*nest(maxDepth), *Read<std::shared_ptr<IPiece>>(Write(nest(maxDepth)))));
    EXPECT_THROW(Write(nest(maxDepth + 1)), std::exception);

    const auto cyclicBox = MakeBox(nullptr);
    cyclicBox->content = cyclicBox;
    // The limit also ends a cycle, which would otherwise be followed without end.
    EXPECT_THROW(CopyClass(*cyclicBox), std::exception);
    // Without this the box would hold itself and never be freed.
    cyclicBox->content = nullptr;

    // Files may nest objects deeper than the serializer writes them. This returns a box as it is stored: length,
    // version, health, content, and whether it is locked.
    const auto boxSection = [](const Bytes& content) {
        BinaryWriter writer;
        // The 3 is for the version, the health and the lock. The length is written by the bare
        // writer, which puts no stream version before it.
        writer.Write(std::int32_t(content.size() + 3));
        return Bytes(writer.Bytes().begin(), writer.Bytes().end()) + Bytes{1, 1} + content + Bytes{1};
    };
    Bytes content = {0, 0};
    // Wraps the null content 2 * maxDepth - 1 times. The box below is the outermost, and the only
    // one that introduces its class.
    for (int depth = 1; depth < 2 * maxDepth; ++depth) content = Bytes{1, 0} + boxSection(content);
    Reading reading;
    std::shared_ptr<IPiece> piece;
    reading.Read(ClassHeader(1, Box::Guid) + boxSection(content), piece);
    // The first box beyond the limit is skipped as a whole, so there is one pair of reports and
    // not one for each level. The boxes above it are kept, and the last of them is empty.
    EXPECT_THAT(reading.problems, ElementsAre("Objects hold each other too deeply", skipped));
    EXPECT_TRUE(AreEqual(*piece, *nest(maxDepth)));
}

// Takes the Guid as a template argument, which gives one class for each spelling. The text must
// have static storage, as the constants below do.
template <const char* guid>
class ClassWithGuid : public DataClass<ClassWithGuid<guid>> {
public:
    static constexpr std::string_view Guid = guid;
    void Serialize(IOrderedSerializer&) override {}
};
constexpr char plain[] = "0A5D3F0E3B634C0A9B5C0D6C1B1E0004", inBraces[] = "{0A5D3F0E-3B63-4C0A-9B5C-0D6C1B1E0004}",
               halfInBraces[] = "{0A5D3F0E-3B63-4C0A-9B5C-0D6C1B1E0004",
               asNumbers[] = "{0xA5D3F0E,0x3B63,0x4C0A,{0x9B,0x5C,0xD,0x6C,0x1B,0x1E,0x0,0x4}}";

TEST(Serializer, RejectsClassesWithMissingOrDuplicateGuid) {
    class Nameless : public DataClass<Nameless> {
        void Serialize(IOrderedSerializer&) override {}
    };
    DataClasses classes = AllClasses();
    EXPECT_THROW(classes.Add<Nameless>(), std::logic_error);
    EXPECT_THROW(classes.Add<NewerBox>(), std::logic_error) << "its Guid belongs to another class";
    // The three texts spell the same Guid in different forms, and registering them together must
    // not throw. Below, a text with only one of its braces is refused.
    classes.Add<ClassWithGuid<plain>, ClassWithGuid<inBraces>, ClassWithGuid<asNumbers>>();
    EXPECT_THROW(classes.Add<ClassWithGuid<halfInBraces>>(), std::logic_error);
    EXPECT_THROW(Write(std::make_shared<Nameless>()), std::logic_error);

    class DerivedChip : public Chip {};
    EXPECT_THROW(Write(std::make_shared<DerivedChip>()), std::logic_error) << "would be read back as a Chip";
    EXPECT_THROW(CopyClass(DerivedChip()), std::logic_error);
    class GoldenChip : public DataClass<GoldenChip, Chip> {};
    EXPECT_THROW(Write(std::make_shared<GoldenChip>()), std::logic_error) << "its Guid belongs to Chip";
}

TEST(StructuredBackend, ChecksTheTypeOfEveryRecord) {
    StructuredWriter writer;
    writer.Write(std::int32_t(5));
    writer.WriteText(nullptr);
    const auto section = writer.BeginSection();
    writer.Write(u'é');
    // The records would be incomplete, so they can't be shown before the section is ended.
    EXPECT_THROW(writer.ShowData(), std::logic_error) << "a section is still open";
    writer.EndSection(section);
    const Record shown = writer.ShowData();
    BinaryWriter bytes;
    writer.WriteTo(bytes);
    // The root section has three records, and this count is stored as it is, not + 1. The 4 is the
    // type of the first record, an int.
    EXPECT_THAT(bytes.Bytes().first(5), ElementsAre(3, 0, 0, 0, 4)) << "the number of records has no type before it";
    const Record data = writer.ExtractData();
    EXPECT_EQ(data, shown);
    // `ShowData` left the records in place, but `ExtractData` took them out, so the writer is
    // empty now.
    EXPECT_EQ(writer.ShowData(), Record{Record::Section()});

    EXPECT_EQ(ToJson(data, false), R"({"Data":{"Section":[{"Int":5},{"String":null},{"Section":[{"Char":233}]}]}})");
    StructuredReader reader(data);
    EXPECT_THROW(reader.BeginSection(), std::exception);
    EXPECT_EQ(reader.Read<std::int32_t>(), 5) << "a record stays until it is read as its own type";
    // The next record is the null text, which can't be read as a number.
    EXPECT_THROW(reader.Read<std::int16_t>(), std::exception);

    const auto& records = std::get<Record::Section>(data.value);
    EXPECT_EQ(records[0].ToString(), "int:5");
    EXPECT_EQ(records[2].ToString(), "Section[1]");
    EXPECT_EQ(std::get<Record::Section>(records[2].value)[0].ToString(), "char:é");
}

TEST(StructuredBackend, RejectsInvalidJson) {
    const auto first = [](std::string_view json) { return std::get<Record::Section>(FromJson(json).value).at(0); };
    // If a record has two values, the int is taken here and the other ignored.
    EXPECT_EQ(first(R"({"Data":{"Section":[{"Int":5,"Long":6}]}})"), Record{5});
    // The names of types are case-sensitive. An unknown name leaves the record empty and is no
    // error.
    EXPECT_EQ(first(R"({"Data":{"Section":[{"int":5}]}})"), Record{});
    // The numbers must fit their type exactly. The long is one more than the highest number of 64
    // bits.
    for (const char* json : {"", "{}", R"({"Data":{"Byte":300}})", R"({"Data":{"Byte":-1}})", R"({"Data":{"Int":1.5}})",
                             R"({"Data":{"Long":9223372036854775808}})", R"({"Data":{"Section":5}})"})
        EXPECT_THROW(FromJson(json), std::exception) << json;
    EXPECT_THROW(ToJson({1.5f}, false), std::exception);
}

TEST(StructuredBackend, RecordsCanBeWrittenAsBinary) {
    const Record record{Record::Section{{std::int32_t(1)}, {2.5}, {Record::Text("a")}, {Record::Section{}}}};
    BinaryWriter writer;
    record.WriteTo(writer);
    // The 9 is the type of a section, followed by its count of 4. Then come the type 4 of the int
    // and its four bytes.
    EXPECT_THAT(writer.Bytes().first(10), ElementsAre(9, 4, 0, 0, 0, 4, 1, 0, 0, 0));
    BinaryReader reader(writer.Bytes());
    EXPECT_EQ(Record::ReadFrom(reader), record);
}
