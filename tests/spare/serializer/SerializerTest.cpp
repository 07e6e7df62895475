/*
 * Round-trips values through bytes in memory and checks what the type guard and the extension
 * factory accept, reject and report. The graph tests compare pointers after reading, because the
 * identity of objects has to survive, not just their contents. The factory builds extensions from
 * types known at run time and lets its guard report those that were not registered. Values handled
 * by such extensions travel as std::any, and containers as vectors of std::any.
 */
#include "serializer/StructuredBackend.h"
#include "spare/serializer/AOTGuard.h"
#include "spare/serializer/DateTime.h"
#include "spare/serializer/GraphSerializer.h"
#include "spare/serializer/SerializerExtensionsFactory.h"
#include "tests/serializer/TestData.h"

#include <gmock/gmock.h>

#include <map>
#include <thread>

using namespace TestData;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(GraphSerializer, StoresSharedObjectsOnce) {
    const auto shared = MakeBox(MakeChip(1));
    const std::vector<std::shared_ptr<IPiece>> pieces{shared, MakeBox(shared), shared->content};

    BinaryWriter writer;
    auto written = pieces;
    GraphSerializer<BinaryWriter>(writer).AddAny(written);

    BinaryReader reader(writer.Bytes());
    const auto classes = AllClasses();
    std::vector<std::shared_ptr<IPiece>> read;
    GraphDeserializer<BinaryReader>(reader, classes).AddAny(read);
    ASSERT_EQ(read.size(), 3);
    // The second box was written with a reference to the first one, so both places must yield the
    // same pointer. Equal but separate copies would fail here.
    EXPECT_EQ(static_cast<Box&>(*read[1]).content, read[0]);
    EXPECT_EQ(static_cast<Box&>(*read[0]).content, read[2]);
}

TEST(GraphSerializer, HandlesCircularReferences) {
    const auto circle = MakeBox(nullptr);
    circle->content = circle;
    BinaryWriter writer;
    GraphSerializer<BinaryWriter>(writer).AddObject(*circle);
    // A circle of shared pointers keeps itself alive, so it is broken by hand, here and again
    // after reading.
    circle->content = nullptr;

    BinaryReader reader(writer.Bytes());
    const auto classes = AllClasses();
    std::shared_ptr<Box> read;
    GraphDeserializer<BinaryReader>(reader, classes).AddClass(read);
    EXPECT_EQ(read->content, read);
    read->content = nullptr;
}

TEST(GraphSerializer, StoresALongCircle) {
    constexpr int length = maxGraphDepth;
    const auto last = MakeBox(nullptr);
    auto first = last;
    // Wraps `last` in length - 1 further boxes. Once `last` points back to `first`, the circle has
    // exactly maxGraphDepth boxes, the longest that can be written.
    for (int i = 1; i < length; ++i) first = MakeBox(first);
    last->content = first;
    BinaryWriter writer;
    GraphSerializer<BinaryWriter>(writer).AddObject(*first);
    // One more box between the last and the first makes maxGraphDepth + 1, which must throw
    // instead of recursing deeper.
    last->content = MakeBox(first);
    BinaryWriter tooLong;
    EXPECT_THROW(GraphSerializer<BinaryWriter>(tooLong).AddObject(*first), std::length_error);
    last->content = nullptr;

    BinaryReader reader(writer.Bytes());
    const auto classes = AllClasses();
    std::shared_ptr<Box> read;
    GraphDeserializer<BinaryReader>(reader, classes, [](auto& error) { ADD_FAILURE() << error.what(); }).AddClass(read);
    const Box* box = read.get();
    // Takes length - 1 steps from the first box to the last, whose content must be the first
    // again. With a length of 3 that would be two steps.
    for (int i = 1; i < length; ++i) box = &static_cast<const Box&>(*box->content);
    EXPECT_EQ(box->content, read);
    read->content = nullptr;
}

TEST(AOTGuard, ReportsEachUnregisteredTypeOnce) {
    struct Point {};
    using Record = std::shared_ptr<IVersionedData>;
    using Type = ExtensionType;
    using enum Type::Kind;
    AOTGuard guard;
    int failures = 0;
    const auto counting = guard.OnFail.Subscribe([&](const Type&) { ++failures; });
    const auto check = [&](const Type& type) {
        failures = 0;
        // Checks the type twice, so a result of 1 also proves that the second check stayed silent.
        for (int i = 0; i < 2; ++i) guard.CheckType(type);
        return failures;
    };
    EXPECT_EQ(check(Type::Of<Point>(List)), 0) << "an inactive guard reports nothing";
    guard.IsActive = true;
    guard.RegisterDefaultTypes();
    EXPECT_EQ(check(Type::Of<int>(List)), 0);
    EXPECT_EQ(check(Type::Of<Record>(List)), 0) << "lists of objects are registered for all classes";
    EXPECT_EQ(check(Type::Of<std::string>(List)) + check(Type::Of<std::vector<int>>(Array)), 0)
        << "texts and lists are held by reference, as objects are";
    EXPECT_EQ((check(Type::Of<int, std::int64_t>(Dictionary))), 0);
    // The pair of int and int64 passes above, but that does not cover int and int: both parameters
    // have to match.
    EXPECT_EQ((check(Type::Of<int, int>(Dictionary))), 1);
    EXPECT_EQ((check(Type::Of<Record, int>(Dictionary))), 1)
        << "dictionaries must be registered with exactly these types";
    EXPECT_EQ(check(Type::Of<Point>(DataStruct)), 1);
    guard.RegisterDataStruct<Point>();
    // A HashSet of Point has not been checked before, so it would be reported now if registering
    // the struct did not cover its containers too.
    EXPECT_EQ(check(Type::Of<Point>(DataStruct)) + check(Type::Of<Point>(HashSet)), 0);
}

TEST(SerializerExtensionsFactory, CreatesTheExtensionOfATypeOnce) {
    using Type = RuntimeType;
    using Mode = SerializerExtensionsFactoryMode;
    using enum ExtensionType::Kind;
    AOTGuard guard;
    guard.IsActive = true;
    std::vector<std::string> errors;
    int unprepared = 0;
    // Static, so that the registrar can count without capturing anything.
    static int registrations = 0;
    const auto counting = guard.OnFail.Subscribe([&](auto&) { ++unprepared; });
    const SerializerExtensionsFactory::Registrar registrars[] = {[](AOTGuard&) { ++registrations; }};
    SerializerExtensionsFactory factory(Mode::AOTUnsafeMode, guard, registrars);
    // A second factory with the same guard and registrars must not run the registrar again, hence
    // the count of 1.
    SerializerExtensionsFactory(Mode::AOTUnsafeMode, guard, registrars);
    EXPECT_EQ(registrations, 1);
    const auto listening = factory.OnError.Subscribe([&](auto&, auto& error) { errors.push_back(error.what()); });

    const Type number = Type::Of<int>(), text = Type::Of<std::string>(), mood = Type::Of<Mood>();
    const Type numbers = Type::Container(List, {number});
    // Equal types yield the same pointer: the extension is kept and not built anew.
    EXPECT_EQ(factory.Construct(number), factory.Construct(number));
    EXPECT_TRUE(factory.Construct(Type::Container(List, {numbers})));
    EXPECT_TRUE(factory.Construct(Type::Container(Array, {Type::Container(Array, {number})})));
    EXPECT_TRUE(factory.Construct(Type::Of<std::shared_ptr<IPiece>>()));
    EXPECT_EQ(unprepared, 0);
    // Position is not registered with the guard. In the unsafe mode this causes a report, yet the
    // extension is still built.
    EXPECT_TRUE(factory.Construct(Type::Of<Position>()));
    EXPECT_EQ(unprepared, 1);
    EXPECT_THAT(errors, IsEmpty());

    // The second round must add no errors, as a type that failed once fails silently afterwards.
    // The dictionary accounts for two of the four messages: one for Mood itself and one for the
    // parameter that uses it. The array of Mood then adds only its own message, because Mood has
    // already been reported.
    for (int i = 0; i < 2; ++i) {
        EXPECT_FALSE(factory.Construct(Type::Container(Dictionary, {number, mood})));
        EXPECT_FALSE(factory.Construct(Type::Container(Array, {mood})));
        EXPECT_FALSE(factory.Construct(Type::Container(Array, {number}, 2)));
    }
    EXPECT_THAT(errors,
                ElementsAre("Unsupported type scheme", "Generic parameter type #2 is not supported",
                            "Array element type is not supported", "Multidimensional arrays are not supported yet"));

    // The safe mode refuses even a list of numbers, which the unsafe mode builds, but still
    // supports arrays of them.
    SerializerExtensionsFactory safe(Mode::AOTSafeMode, guard);
    EXPECT_FALSE(safe.Construct(numbers));
    EXPECT_TRUE(safe.Construct(Type::Container(Array, {number})));

    const auto* extension = factory.Construct(Type::Container(Dictionary, {text, numbers}));
    ASSERT_TRUE(extension);
    using Elements = std::vector<std::any>;
    // A dictionary is a flat sequence of keys and values in turn: "a", {1, 2}, "b", null. An empty
    // std::any stands for null.
    std::any value = Elements{std::string("a"), Elements{1, 2}, std::string("b"), std::any()};
    BinaryWriter writer;
    HierarchicalSerializer to(writer);
    extension->Add(to, value);
    // Reading the bytes into ordinary static types proves that the extension writes the same
    // format as the typed serializer. The null list arrives as std::nullopt.
    std::map<std::string, std::optional<std::vector<int>>> known;
    BinaryReader reader(writer.Bytes());
    HierarchicalDeserializer(reader, AllClasses()).AddAny(known);
    EXPECT_EQ(known, (decltype(known){{"a", std::vector{1, 2}}, {"b", std::nullopt}}));
    BinaryReader again(writer.Bytes());
    const auto classes = AllClasses();
    HierarchicalDeserializer from(again, classes);
    extension->Add(from, value);
    // Index 1 is the value that belongs to "a", and index 1 within that list is the number 2.
    EXPECT_EQ(std::any_cast<int>(std::any_cast<Elements&>(std::any_cast<Elements&>(value)[1])[1]), 2);
    EXPECT_FALSE(std::any_cast<Elements&>(value)[3].has_value());
}

TEST(SerializerExtensionsFactory, ReadsEachTypeOfContainer) {
    using Type = RuntimeType;
    using Elements = std::vector<std::any>;
    using enum ExtensionType::Kind;
    AOTGuard guard;
    SerializerExtensionsFactory factory(SerializerExtensionsFactoryMode::JITMode, guard);
    const Type number = Type::Of<int>(), text = Type::Of<std::string>();
    std::any value;
    // Reads a container into `value`. The first number is the count of its elements plus 1, the others are the
    // elements.
    const auto read = [&](const Type& type, std::vector<int> storedNumbers) {
        BinaryWriter writer;
        writer.Write(std::uint8_t(0)); // version
        for (const int stored : storedNumbers) writer.Write(stored);
        BinaryReader reader(writer.Bytes());
        const auto classes = AllClasses();
        // A marker that shows afterwards whether a failed read has touched the value.
        value = std::string("as it was");
        HierarchicalDeserializer from(reader, classes);
        try {
            factory.Construct(type)->Add(from, value);
            return true;
        } catch (const std::exception&) {
            return false;
        }
    };
    const auto numbers = [&] {
        std::vector<int> all;
        for (auto& element : std::any_cast<Elements&>(value)) all.push_back(std::any_cast<int>(element));
        return all;
    };
    const Type set = Type::Container(HashSet, {number}), list = Type::Container(List, {number});
    // The 4 announces three elements, 7, 7 and 5. A set drops the repeated 7 without failing.
    EXPECT_TRUE(read(set, {4, 7, 7, 5}));
    EXPECT_THAT(numbers(), ElementsAre(7, 5));
    // A negative count gives an empty set, while a list rejects it below and leaves the old value
    // in place.
    EXPECT_TRUE(read(set, {-5}));
    EXPECT_THAT(numbers(), IsEmpty());
    EXPECT_FALSE(read(list, {-5}));
    EXPECT_EQ(std::any_cast<std::string>(value), "as it was");
    // Three elements are announced but the bytes end after two, so the read fails with 7 and 8
    // already stored.
    EXPECT_FALSE(read(list, {4, 7, 8}));
    EXPECT_THAT(numbers(), ElementsAre(7, 8)) << "the complete elements are kept";
    EXPECT_TRUE(read(Type::Container(Stack, {number}), {4, 3, 2, 1}));
    EXPECT_THAT(numbers(), ElementsAre(1, 2, 3)) << "the first element that is stored is the top of the stack";
    // The third pair repeats the key 1. That makes the read fail, and the two pairs before it
    // remain.
    EXPECT_FALSE(read(Type::Container(Dictionary, {number, number}), {4, 1, 10, 2, 20, 1, 30}));
    EXPECT_THAT(numbers(), ElementsAre(1, 10, 2, 20));
    // One pair whose key is a text stored as 0, which means null. As elements of a list, such
    // texts are accepted below.
    EXPECT_FALSE(read(Type::Container(Dictionary, {text, number}), {2, 0, 5})) << "a key must not be null";
    EXPECT_TRUE(read(Type::Container(List, {text}), {3, 0, 0}));
    EXPECT_FALSE(std::any_cast<Elements&>(value)[0].has_value());
}

TEST(SerializerExtensionsFactory, SupportsExtensionsOfTheHost) {
    using Factory = SerializerExtensionsFactory;
    using Type = RuntimeType;
    AOTGuard guard;
    Factory factory(Factory::Mode::JITMode, guard);
    const auto extension = std::make_shared<ValueExtension<int>>();
    // A kind of the host's own, for which the factory has no builder until Register1 is called.
    const Factory::Kind ring{100};
    const Type number = Type::Of<int>(), rings = Type::Container(ring, {number});
    factory.Register0<Mood>(extension);
    EXPECT_EQ(factory.Construct(Type::Of<Mood>()), extension.get());
    // Numbers already have an extension, and it cannot be replaced.
    EXPECT_THROW(factory.Register0<int>(extension), std::invalid_argument);

    Factory::Parts given;
    const auto build = [&](const Factory::Parts& parts) {
        given = parts;
        return extension;
    };
    factory.Register1(ring, build);
    EXPECT_EQ(factory.Construct(rings), extension.get());
    // The builder receives the extensions of the type's parameters, here the very one that the
    // factory returns for int.
    EXPECT_THAT(given, ElementsAre(factory.Construct(number)));
    // The builder was registered for one parameter, so a ring of two finds none.
    EXPECT_FALSE(factory.Construct(Type::Container(ring, {number, number})));
    EXPECT_THROW(factory.Register2(Factory::Kind::Dictionary, build), std::invalid_argument);
    // A list takes one parameter and not two. EXPECT_THROW also accepts derived types, so
    // std::logic_error would match std::invalid_argument as well.
    EXPECT_THROW(factory.Register2(Factory::Kind::List, build), std::logic_error);
    EXPECT_THROW(factory.Register1(Factory::Kind::DataClass, build), std::logic_error);
    EXPECT_THROW(Factory(Factory::Mode::AOTSafeMode, guard).Register1(ring, build), std::logic_error);
    EXPECT_THROW(Factory(Factory::Mode(3), guard), std::out_of_range);
    EXPECT_TRUE(Factory::Instance().Construct(Type::Container(Factory::Kind::List, {number})));
}

TEST(AOTGuard, CanBeUsedByManyThreads) {
    AOTGuard guard;
    guard.IsActive = true;
    // Atomic, because the subscriber runs on whichever thread made the check.
    std::atomic<int> reports = 0;
    const auto counting = guard.OnFail.Subscribe([&](const ExtensionType& type) {
        ++reports;
        guard.RegisterType(type); // subscribers may call the guard again
    });
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            for (int round = 0; round < 200; ++round) {
                // Changes the list of subscribers while other threads may be notifying them.
                const auto subscription = guard.OnFail.Subscribe([](auto&) {});
                guard.CheckType(ExtensionType::Of<Position>(ExtensionType::Kind(round % 8)));
            }
        });
    for (std::thread& thread : threads) thread.join();
    // The 800 checks cover only 8 different kinds, and each is reported once, whichever thread
    // comes first.
    EXPECT_EQ(reports, 8);
}

TEST(SerializedDateTime, StoresTimeAndKind) {
    Base::DateTime date(5, Base::DateKind::Utc);
    BinaryWriter writer;
    HierarchicalSerializer(writer).AddAny(date);
    const std::vector<std::uint8_t> bytes(writer.Bytes().begin(), writer.Bytes().end());
    // The version byte 0 is followed by eight bytes, lowest first. The time 5 is in the first of
    // them, and the kind occupies the two highest bits of the last: 0x40 for Utc.
    EXPECT_EQ(bytes, (std::vector<std::uint8_t>{0, 5, 0, 0, 0, 0, 0, 0, 0x40}));
    const auto read = [](const std::vector<std::uint8_t>& from) {
        Base::DateTime value;
        BinaryReader reader(from);
        HierarchicalDeserializer(reader, AllClasses()).AddAny(value);
        return value;
    };
    EXPECT_EQ(read(bytes), date);
    // Without kind bits, 0x3F in the highest byte is part of the time itself, which becomes too
    // large to be accepted.
    EXPECT_THROW(read({0, 0, 0, 0, 0, 0, 0, 0, 0x3F}), std::exception);
}
