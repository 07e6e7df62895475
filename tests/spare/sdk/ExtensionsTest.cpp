/*
 * Pins down the exact results of the SDK's small utilities: CSV and Base64 parsing, curves,
 * formatting, colours, collections, callbacks, shared routines and scene helpers. Most cases are
 * pure calls with literal results, and many cover empty input, indices out of range and clamping.
 * Several tests change one list step by step, so the order of their lines matters. Those that need
 * scene objects or frames create a TestApplication first.
 */
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Painter.h"
#include "spare/sdk/pools/CallbackCache.h"
#include "spare/sdk/utilities/Base64Streams.h"
#include "spare/sdk/utilities/CollectionExtensions.h"
#include "spare/sdk/utilities/CsvReader.h"
#include "spare/sdk/utilities/Curves.h"
#include "spare/sdk/utilities/SceneExtensions.h"
#include "spare/sdk/utilities/SharedBehaviour.h"
#include "tests/TestApplication.h"

#include <set>
#include <sstream>

using namespace Modules::General;
using namespace Modules::General::HelperClasses;

TEST(CSVReader, ReadsItsTables) {
    const std::string json = R"({"a":1,"b":"x, y"})";
    // The grid is indexed by column and then by row. The widest line has four cells and three
    // lines remain without the comment line; one empty column and one empty row are added, which
    // makes five columns of four cells.
    const auto grid = CSVReader::SplitCsvGrid("key,a,,c\nnot this,[@comment]\nb,\njson," +
                                              CSVReader::GetJsonStringWithCsvFormat(json));
    ASSERT_EQ(grid.size(), 5u);
    EXPECT_EQ(grid[0], (std::vector<std::string>{"key", "b,", "json", ""})) << "a comma at the end of a line stays";
    // The JSON cell comes back unchanged, with its quotes and its inner comma, because the helper
    // wrapped it for CSV.
    EXPECT_EQ(grid[1], (std::vector<std::string>{"a", "", json, ""}));
    EXPECT_EQ(grid[3][0], "c");
    EXPECT_EQ(grid[4], std::vector<std::string>(4));
    // Empty text still counts as one line, so the additional row makes two empty cells in a single
    // column.
    EXPECT_EQ(CSVReader::SplitCsvGrid(""), (CSVReader::Grid{{"", ""}}));
    EXPECT_TRUE(CSVReader::SplitCsvLine("").empty());
}

TEST(Curves, IncludeTheirEndButNotTheirStart) {
    const Base::Vector3 end(4, 0);
    // Four steps give the points at 1/4, 2/4, 3/4 and 4/4 of the way. The start is left out, so
    // curves can be joined without a doubled point.
    const auto line = Bezier::GetLinearCurve({}, end, 4);
    EXPECT_EQ(line, (std::vector<Base::Vector3>{{1, 0}, {2, 0}, {3, 0}, {4, 0}}));
    EXPECT_EQ(Bezier::GetQuadraticCurve({}, end, 0, 4), line);
    // The first of two points is the middle of the curve, and a height of 1 puts it one unit below
    // the straight line for a curve that runs along x.
    EXPECT_EQ(Bezier::GetQuadraticCurve({}, end, 1, 2).front(), Base::Vector3(2, -1));
    EXPECT_EQ(Bezier::GetCubicCurve({}, end, {2, -2}, {2, -2}, 2), Bezier::GetQuadraticCurve({}, end, 1, 2));
    EXPECT_THROW(Bezier::GetLinearCurve({}, end, -1), std::length_error);
}

TEST(ValueExtensions, FormatNumbersTimesAndNames) {
    // Digits are cut, not rounded: 1234567890 gives 1234M, not 1235M. A decimal is shown below 100
    // units unless it is 0, hence 1k for 1050. Numbers within other text are shortened in place,
    // and "1,234" stays because neither group of digits reaches 1000.
    for (auto [number, text] :
         std::initializer_list<std::pair<const char*, const char*>>{{"999", "999"},
                                                                    {"1234", "1.2k"},
                                                                    {"1050", "1k"},
                                                                    {"123456", "123k"},
                                                                    {"1234567", "1.2M"},
                                                                    {"1234567890", "1234M"},
                                                                    {"1,234", "1,234"},
                                                                    {"C -12345 or 999", "C -12.3k or 999"}})
        EXPECT_EQ(StringExtension::GetShortNumberForm(number), text);
    EXPECT_EQ(StringExtension::PascalToSnakeCase("PascalCase"), "pascal_case");
    // Letters outside ASCII take several bytes in UTF-8, so the case has to be handled per
    // character rather than per byte.
    EXPECT_EQ(StringExtension::PascalToSnakeCase("ЗимняяЁлка"), "зимняя_ёлка");
    EXPECT_EQ(StringExtension::RemoveCharsControl("a\t\r\nb"), "a\nb");
    EXPECT_EQ(StringExtension::ReplaceLastOccurrence("a-b-c", "-", "+"), "a-b+c");
    // 70000 is above 65535, the largest 16-bit value, so the given default is returned instead of
    // a wrapped number.
    EXPECT_EQ(StringExtension::ParseUShort("70000", 7), 7);

    // The span is 1 day, 02:03:04. ToHHMMSS drops the day, ToShortTimeString turns it into hours
    // (24 + 2 = 26), and ToTimerString drops it but turns hours into minutes (2 * 60 + 3 = 123).
    const auto time = Base::TimeSpan::FromDays(1) + Base::TimeSpan::FromSeconds(2 * 3600 + 3 * 60 + 4);
    EXPECT_EQ(TimeSpanExtension::ToHHMMSS(time), "02:03:04");
    EXPECT_EQ(TimeSpanExtension::ToShortTimeString(time), "26:03:04");
    EXPECT_EQ(TimeSpanExtension::ToTimerString(time), "123:04");
    // Negative spans are shown as zero, so an expired countdown has no minus sign.
    EXPECT_EQ(TimeSpanExtension::ToHHMM(-time), "00:00");
}

TEST(ValueExtensions, DescribeColours) {
    const Base::Color orange(1, 0.5f, 0);
    EXPECT_FLOAT_EQ(ColorExtension::GetHue(orange), 30);
    EXPECT_FLOAT_EQ(ColorExtension::GetHue({0, 0, 1}), 240);
    // The raw angle is 60 * (0 - 0.5) = -30 here, which must wrap around to 330.
    EXPECT_FLOAT_EQ(ColorExtension::GetHue({1, 0, 0.5f}), 330);
    EXPECT_FLOAT_EQ(ColorExtension::GetSaturation(orange), 1);
    // Brightness is the mean of the largest and the smallest channel, (1 + 0) / 2, and not the
    // largest one.
    EXPECT_FLOAT_EQ(ColorExtension::GetBrightness(orange), 0.5f);
    // White has no spread between its channels, the case where a saturation formula could divide
    // by zero.
    EXPECT_EQ(ColorExtension::GetSaturation(Base::Color::White), 0);
    const Color32 color{1, 200, 3, 4};
    // The integer holds alpha in its highest byte, followed by red, green and blue, while ToHex
    // puts alpha last.
    EXPECT_EQ(color.ToUInt(), 0x0401C803u);
    EXPECT_EQ(Color32::ToColor32(color.ToUInt()), color);
    // Green stops at 255 instead of wrapping (200 + 100), and alpha isn't shifted.
    EXPECT_EQ(color.Shift(100), (Color32{101, 255, 103, 4}));
    EXPECT_EQ(color.ToHex(), "#01C80304");
}

TEST(CollectionExtensions, AddMissingElementsAndFindDifferences) {
    std::vector<int> list{1, 2, 2};
    // The difference goes both ways: 1 is missing from the second list and 3 from the first.
    EXPECT_EQ(ArrayExtension::Diff(list, {2, 3}), (std::vector<int>{1, 3}));
    EXPECT_FALSE(ArrayExtension::InsertExclusive(list, 0, 2));
    // An index before the start is clamped, so 7 lands at the front.
    EXPECT_TRUE(ArrayExtension::InsertExclusive(list, -5, 7));
    // 9 is added once although it is given twice, and 1 is already there. The older pair of 2s
    // stays, since only new elements are checked.
    ArrayExtension::AddRangeExclusive(list, {9, 9, 1});
    EXPECT_EQ(list, (std::vector<int>{7, 1, 2, 2, 9}));
    // Index 5 is one past the end of the five elements, and the list stays as it is.
    EXPECT_EQ(ArrayExtension::RemoveAt(list, 5), list);
    EXPECT_EQ(ListExtensions::Dequeue(list), 7);
    // The given random function picks the lower bound, 0. Swapping from the last place downwards
    // with index 0 turns {1, 2, 2, 9} into {9, 2, 2, 1} and then into {2, 2, 9, 1}.
    ArrayExtension::Shuffle(list, [](int from, int) { return from; });
    EXPECT_EQ(list, (std::vector<int>{2, 2, 9, 1}));
    EXPECT_EQ(ArrayExtension::InitWith(
                  list, [](int i) { return i * i; }, 4),
              (std::vector<int>{0, 1, 4, 9}));
    std::vector<std::vector<int>> lists;
    EXPECT_EQ(ArrayExtension::InitWith(lists, std::vector{7}, 2), (std::vector<std::vector<int>>{{7}, {7}}));
    // With the last argument a longer list is accepted as it is. Without it, a list of another
    // length is replaced by default values: the result is {0, 0} and not the first two elements
    // {0, 1}.
    EXPECT_EQ(ArrayExtension::EnsureLength(list, 2, true).size(), 4u);
    EXPECT_EQ(ArrayExtension::EnsureLength(list, 2), (std::vector<int>{0, 0}));
    EXPECT_EQ(ArrayExtension::LastObject(std::vector<int>()), 0);
    EXPECT_EQ(HashSetExtensions::ItemAtIndexLinear(std::set{5, 6}, 1), 6);

    const auto indexOf = [](std::string_view text, char wanted) {
        return HelperClasses::CollectionExtensions::IndexOf(text, [=](char character) { return character == wanted; });
    };
    EXPECT_EQ(indexOf("abc", 'b'), 1);
    EXPECT_EQ(indexOf("abc", 'x'), 2) << "the last index is returned if nothing fits";
    // For empty text the last index is 0 - 1 = -1, so -1 does not signal a missing element in
    // general.
    EXPECT_EQ(indexOf("", 'a'), -1);
}

TEST(CollectionExtensions, FillAndSelect) {
    TestApplication app;
    std::vector<int> list(3);
    EXPECT_EQ(ArrayExtension::FillWith(list, 7), (std::vector{7, 7, 7}));
    EXPECT_EQ(ArrayExtension::FillWith(list, [] { return 5; }), (std::vector{5, 5, 5}));
    EXPECT_EQ(ArrayExtension::FillWith(list, [](int i) { return i; }), (std::vector{0, 1, 2}));
    using Table = std::vector<std::vector<int>>;
    Table table(2, std::vector<int>(2));
    // A function of two indices and a plain number fill the cells. A vector, or a function of one
    // index that returns a vector, replaces whole rows and may change their length.
    EXPECT_EQ(ArrayExtension::FillWith(table, [](int i, int j) { return i * 10 + j; }), (Table{{0, 1}, {10, 11}}));
    EXPECT_EQ(ArrayExtension::FillWith(table, 3), (Table{{3, 3}, {3, 3}}));
    EXPECT_EQ(ArrayExtension::FillWith(table, std::vector{7}), (Table{{7}, {7}}));
    EXPECT_EQ(ArrayExtension::FillWith(table, [](int i) { return std::vector{i, i}; }), (Table{{0, 0}, {1, 1}}));

    int seen = 0;
    // The list is {0, 1, 2} by now, so the loop ends at its second element.
    ArrayExtension::ForEach(list, [&](int element) {
        ++seen;
        return element == 1; // true ends the loop
    });
    EXPECT_EQ(seen, 2);
    EXPECT_EQ(ArrayExtension::FirstObject(std::vector{5, 7}), 5);
    EXPECT_EQ(ArrayExtension::FirstObject(std::vector<int>()), 0);
    // The upper bound handed to the random function is exclusive; end - 1 is the last valid index.
    EXPECT_EQ(ArrayExtension::RandomObject(list, [](int, int end) { return end - 1; }), 2);
    // At least one element is drawn even if none is asked for, and at most the whole list, without
    // repeats.
    EXPECT_EQ(ArrayExtension::RandomObjects(list, 0).size(), 1u);
    auto drawn = ArrayExtension::RandomObjects(list, 5);
    std::ranges::sort(drawn);
    EXPECT_EQ(drawn, list);
    // A default element is appended and returned, which makes {0, 1, 2, 0}. Deleting index 0
    // leaves three elements, so index 3 is then out of range and ignored.
    EXPECT_EQ(ArrayHelper::AddArrayElement(list), 0);
    ArrayHelper::DeleteArrayElement(list, 0);
    ArrayHelper::DeleteArrayElement(list, 3);
    EXPECT_EQ(list, (std::vector{1, 2, 0}));

    using Objects = std::vector<Engine::Ref<Engine::SceneObject>>;
    auto &lamp = app.scenes.Add("lamp"), &vase = app.scenes.Add("vase");
    const Objects both{&lamp, &vase}, other{&vase, &vase};
    EXPECT_FALSE(ArrayExtension::ArrayEqual(both, other));
    EXPECT_TRUE(ArrayExtension::ArrayContains(both, both[0]));
    lamp.DestroyNow();
    EXPECT_TRUE(ArrayExtension::ArrayEqual(both, other)) << "destroyed objects of the first list are not compared";
    // A destroyed object isn't found, even when it is looked up by the very reference stored in
    // the list.
    EXPECT_FALSE(ArrayExtension::ArrayContains(both, both[0]));
}

TEST(Base64Streams, ReadAndWriteInParts) {
    using namespace Modules::Vorrel::Io::Base64;
    std::stringstream text;
    {
        Base64Writer writer(text);
        writer.Write("a");
        // Flushing writes a padded group for the single byte. Later bytes must overwrite that
        // group, or "YQ==" would remain in the middle of the final text.
        writer.Flush();
        EXPECT_EQ(text.str(), "YQ==");
        // The five bytes become "YWJj" for "abc" and "ZGU=" for "de". The last group is complete
        // once the writer is destroyed at the end of the block.
        writer.Write("bcde");
    }
    EXPECT_EQ(text.str(), "YWJjZGU=");
    text.seekg(0);
    Base64Reader reader(text);
    char bytes[9] = {};
    EXPECT_EQ(reader.Read(bytes, 9), 5);
    EXPECT_STREQ(bytes, "abcde");
    // The first text ends within a group of four characters, the second contains a line break that
    // isn't part of the alphabet. They raise different exceptions.
    std::istringstream broken("QQ"), foreign("Q\nQ=");
    EXPECT_THROW(Base64Reader(broken).ReadByte(), std::runtime_error);
    EXPECT_THROW(Base64Reader(foreign).ReadByte(), std::invalid_argument);

    std::stringbuf kept;
    // The temporary stream is destroyed at the end of this statement, so its output is complete
    // before the next line compares it.
    Base64Stream(kept, Base64StreamMode::Encode) << "two words " << 12;
    EXPECT_EQ(kept.str(), "dHdvIHdvcmRzIDEy");
    Base64Stream read(kept, Base64StreamMode::Decode);
    std::string one, two;
    int number = 0;
    EXPECT_FALSE((read >> one >> two >> number).fail());
    EXPECT_EQ(one + two + std::to_string(number), "twowords12");
    // Reading the number ran into the end of the data and set eofbit. Without clearing it, the
    // write below would fail for that reason and prove nothing about the decoding mode.
    read.clear();
    EXPECT_TRUE((read << "more").fail());
    std::stringbuf nonsense("Q\nQ=");
    // The same broken text that makes the reader throw appears as the end of the data through the
    // stream.
    EXPECT_EQ(Base64Stream(nonsense, Base64StreamMode::Decode).get(), std::char_traits<char>::eof());
}

TEST(CallbackCache, CallsEachCallbackOnce) {
    CallbackCache<int> cache;
    int sum = 0;
    // Both passes register under the same owner, &sum, so the first callback counts once. Together
    // with the callback that has no owner, the sum is 3 + 10 * 3 = 33.
    for (int i = 0; i < 2; ++i)
        cache.AddCallback(
            "key", [&](int value) { sum += value; }, &sum);
    cache.AddCallback("key", [&](int value) { sum += 10 * value; });
    EXPECT_TRUE(cache.Call("key", 3));
    EXPECT_FALSE(cache.Call("key", 3));
    EXPECT_EQ(sum, 33);

    cache.AddCallback("again", [&](int) { cache.AddCallback("again", [&](int value) { sum = value; }); });
    EXPECT_TRUE(cache.Call("again", 1));
    EXPECT_EQ(sum, 33) << "callbacks that are added during a call wait for the next one";
    EXPECT_TRUE(cache.Call("again", 2));
    EXPECT_EQ(sum, 2);

    cache.AddCallback("wrong", [](int) { throw std::runtime_error("no"); });
    EXPECT_THROW(cache.Call("wrong", 1), std::runtime_error);
    EXPECT_TRUE(cache.DoesCallersExist("wrong")) << "after an exception all callbacks stay registered";
}

TEST(SharedBehaviour, RunsRoutinesForOthers) {
    TestApplication application;
    bool isReady = false;
    std::string ended;
    AsyncOperationExtension::StartRoutine([&] { return isReady; }, [&] { ended += "a"; });
    // This routine is stopped before its condition holds, so "b" must not appear in the text.
    AsyncOperationExtension::StopRoutine(
        AsyncOperationExtension::StartRoutine([&] { return isReady; }, [&] { ended += "b"; }));
    application.RunFrame(0.1);
    EXPECT_EQ(ended, "");
    isReady = true;
    application.RunFrame(0.1);
    EXPECT_EQ(ended, "a");
    // The condition is true at its fourth call, when steps has gone from 3 to 0. The first call
    // happens at the start and the others in the following frames, so the routine ends in the
    // third frame.
    AsyncOperationExtension::StartRoutine([steps = 3]() mutable { return steps-- == 0; }, [&] { ended += "c"; });
    for (int i = 0; i < 2; ++i) application.RunFrame(0.1);
    EXPECT_EQ(ended, "a") << "the condition is checked once a frame";
    application.RunFrame(0.1);
    EXPECT_EQ(ended, "ac");
}

TEST(SceneExtensions, ConvertPositionsAndSizes) {
    TestApplication application;
    Engine::SceneObject& room = application.scenes.Add("Room");
    Engine::SceneObject& table = room.AddChild("Table");
    Engine::SceneObject& vase = table.AddChild("Vase");
    room.SetLocalScale({2, 4, 0.5f});
    room.SetPosition({1, 2, 3});
    // The reset works on world values: the vase must undo the room's scale of (2, 4, 0.5) and its
    // position.
    EngineClassesExtension::GlobalReset(vase, 5);
    EXPECT_EQ(vase.Scale(), Base::Vector3::One);
    EXPECT_EQ(vase.Position(), Base::Vector3(0, 0, 5));
    EXPECT_EQ(TransformExtension::FullTransformName(&vase), "/Room/Table/Vase");

    vase.Add<Engine::MeshRenderer>().mesh = std::make_shared<Engine::Mesh>();
    room.Add<Engine::MeshRenderer>();
    table.Add<Engine::MeshRenderer>();
    table.SetActive(false);
    // The search skips the renderer of the vase itself and that of the inactive table, so it
    // arrives at the room.
    EXPECT_EQ(SceneObjectExtension::GetComponentOnlyInParent<Engine::MeshRenderer>(vase),
              room.Get<Engine::MeshRenderer>());
    // The new order must also reach the vase, which lies below the inactive table.
    SceneObjectExtension::SetSortingLayerRecursively(room, Engine::SortingLayer::UI, 7);
    EXPECT_EQ(vase.Get<Engine::MeshRenderer>()->Order(), 7);

    Engine::Painter painter{{}};
    // The room is drawn as if it stood at (10, 0, 0). The vase lies at (0, 0, 5) - (1, 2, 3) =
    // (-1, -2, 2) from it, which gives (9, -2, 2).
    SceneObjectExtension::Render(room, painter, {10, 0, 0}, {});
    ASSERT_EQ(painter.Batches().size(), 1u) << "the other objects have no mesh";
    EXPECT_EQ(painter.Batches()[0].worldMatrix.Position(), Base::Vector3(9, -2, 2));
}
