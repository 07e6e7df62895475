/*
 * Tests how ids, values and features survive storage, how a feature checks a game and how features
 * are found in rules. WrittenAndRead makes the round trip: it writes a value to bytes and reads
 * them into a new value. Its reader can create only the classes registered there, so a test that
 * stores another class has to add it.
 */
#include "puzzle/features/Feature.h"

#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/values/FixedVector2.h"
#include "puzzle/values/Time.h"
#include "puzzle/values/ValueRef.h"
#include "serializer/BinaryBackend.h"
#include "serializer/HierarchicalSerializer.h"
#include "tests/puzzle/features/Kinds.h"

#include <gtest/gtest.h>

#include <string>

using namespace OrderedSerializer;

namespace Puzzle {
namespace {

using namespace Kinds;

// Has no data to write, so a stored one tells nothing but its class.
class Magnetic : public DataClass<Magnetic, FeatureParameter> {
public:
    static constexpr std::string_view Guid = "5F0E2D52-6A4C-4D6C-9C1A-0B0F5C6E7A02";
    void Serialize(IOrderedSerializer&) override {}
};

template <class T>
T WrittenAndRead(T value) {
    BinaryWriter writer;
    HierarchicalSerializer<BinaryWriter> serializer(writer);
    serializer.AddAny(value);
    DataClasses classes;
    classes.Add<Layer, Magnetic, ChipFeature>();
    BinaryReader reader(writer.Bytes());
    T result{};
    HierarchicalDeserializer<BinaryReader>(reader, classes).AddAny(result);
    return result;
}

TEST(FeatureId, ConsistsOfTypeAndName) {
    const FeatureId id{{1, "Command"}, "Swipe"};
    EXPECT_EQ(id.ToString(), "Command:Swipe");
    // The number of the type is stored but not its name, so the id prints as unknown afterwards.
    // It is still equal, since the comparison doesn't look at that name.
    const FeatureId read = WrittenAndRead(id);
    EXPECT_EQ(read, id);
    EXPECT_EQ(read.ToString(), "<UNKNOWN>:Swipe");

    EXPECT_FALSE(FeatureControlId::Empty().IsValid());
    EXPECT_EQ(WrittenAndRead(FeatureControlId::Empty()).ToString(), "Unknown:Empty.0");
}

TEST(ValueRef, IsStoredAsItsCurrentValue) {
    int calls = 0;
    // The function runs at each access: the check below gets 1, and writing calls it again and
    // stores 2. The value read has no function and stays 2.
    const ValueRef<Fixed> live([&] { return Fixed(++calls); });
    EXPECT_EQ(live.Value(), 1);
    const auto read = WrittenAndRead(live);
    EXPECT_EQ(read.Value(), 2);
    EXPECT_EQ(read.Value(), 2);
    EXPECT_EQ(WrittenAndRead(FixedVector2(1, -2)), FixedVector2(1, -2));
}

TEST(Feature, IsStoredWithItsParameters) {
    const auto feature = std::make_shared<ChipFeature>();
    feature->AddParameters(std::vector<std::shared_ptr<FeatureParameter>>{
        std::make_shared<Magnetic>(), std::make_shared<Layer>(1), std::make_shared<Layer>(2)});
    feature->delay = DeltaTime(300);

    const auto read = WrittenAndRead(feature);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Id(), feature->Id());
    EXPECT_EQ(read->delay.Value(), DeltaTime(300));
    // The parameters keep their order, and a search by class returns the first match, which is the
    // layer of height 1.
    EXPECT_EQ(read->TryGetParameter<Layer>()->height, 1);
    EXPECT_EQ(read->GetAllParameters<Layer>().size(), 2u);
    EXPECT_TRUE(read->RemoveParameter(*read->TryGetParameter<Magnetic>()));
    EXPECT_EQ(read->TryGetParameter<Magnetic>(), nullptr);
}

TEST(Feature, ReportsProblemsInsteadOfThrowing) {
    const ChipFeature feature, other;
    char unused = 0;
    const Game& game = reinterpret_cast<const Game&>(unused); // these checks do not look at it
    ProblemList problems;
    // The second argument is what was found in the game. An equal id isn't enough: other is a
    // different object, so the feature counts as missing and CheckGameState isn't run.
    feature.Validate(game, &other, problems);
    // Now the feature itself is found, so CheckGameState runs, and its exception becomes the
    // second problem.
    feature.Validate(game, &feature, problems);
    ASSERT_EQ(problems.AllProblems().size(), 2u);
    EXPECT_EQ(problems.AllProblems()[0].Text, "CellObject:Chip is not present in specified game");
    EXPECT_EQ(problems.AllProblems()[1].Text, "broken check");
}

TEST(Feature, CanBeFoundInTheRules) {
    const auto chip = std::make_shared<ChipFeature>();
    const auto nameless = std::make_shared<NamelessFeature>();
    std::vector<std::shared_ptr<const Feature>> rules{nameless, chip};
    EXPECT_EQ(FindFeature<ChipFeature>(rules), chip.get());
    EXPECT_EQ(FindFeature<ChipFeature>(rules, chip->Id()), chip.get());
    EXPECT_EQ(FindFeature<Feature>(rules, {{1, ""}, "Other"}), nullptr);
    // An unknown id gives null, but an id that belongs to another class throws.
    EXPECT_THROW(FindFeature<ChipFeature>(rules, nameless->Id()), std::bad_cast);
    // Both rules are Features, so without an id the search is ambiguous.
    EXPECT_THROW(FindFeature<Feature>(rules), std::logic_error);
}

} // namespace
} // namespace Puzzle
