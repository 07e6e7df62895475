/*
 * Tests the types and values behind an editor. A type creates its values with New, and those
 * values then keep to the range, cases or element types that it allows. As turns a general value
 * into the expected class before a test reads or changes it. The last test writes a nested struct
 * to bytes and reads it back, for which the reader needs the classes from AddEditorClasses.
 */
#include "puzzle/editor/EditorValues.h"

#include "base/Guid.h"
#include "serializer/BinaryBackend.h"
#include "serializer/HierarchicalSerializer.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace Puzzle::AbstractData {
namespace {

std::vector<std::string> Names(const StructValue::FieldList& fields) {
    std::vector<std::string> names;
    for (auto& [name, value] : fields) names.push_back(name);
    return names;
}

TEST(EditorTypes, AreEqualIfTheEditorShowsThemAlike) {
    const std::vector<int> cases{1, 2, 3};
    const IntEnumType presets("Presets", cases);
    EXPECT_EQ(presets.CaseNames(), (std::vector<std::string>{"1", "2", "3"}));
    EXPECT_TRUE(presets.Equals(IntEnumType("Presets", cases)));
    EXPECT_FALSE(presets.Equals(IntEnumType("Presets", {1, 2})));
    EXPECT_FALSE(presets.Equals(IntEnumType("Others", cases)));
    // Both enums show the same name and the same case names, so only the kind of enum tells them
    // apart.
    EXPECT_FALSE(presets.Equals(StringEnumType("Presets", {"1", "2", "3"})));

    // The arguments are minimum, maximum and default. None of them counts when types are compared.
    EXPECT_TRUE(IntType(0, 5, 1).Equals(IntType(7, 9, 8)));
    EXPECT_FALSE(IntType().Equals(BoolType()));

    // The first two structs differ in their first argument, which Equals ignores. Until other gets
    // its field too, the fields keep them apart.
    StructType spawner("Spawner", "Spawner"), other("Other", "Spawner"), wall("Wall", "Wall");
    spawner.AddField("a", "A", IntType::Instance());
    EXPECT_FALSE(spawner.Equals(other));
    other.AddField("a", "A", IntType::Instance());
    EXPECT_TRUE(spawner.Equals(other));
    EXPECT_FALSE(spawner.Equals(wall));
}

TEST(EditorTypes, RejectDuplicates) {
    ListType list(IntType::Instance(), "Number", 3);
    // This is a duplicate although range and name differ, because integer types are equal whatever
    // their range. The refused type leaves the list unchanged.
    EXPECT_THROW(list.AddElementType(std::make_shared<IntType>(1, 2, 3), "Other"), std::logic_error);
    EXPECT_EQ(list.PossibleTypeNames().size(), 1u);

    const auto base = std::make_shared<StructType>("Base", "Base");
    base->AddField("a", "A", IntType::Instance()).AddField("b", "B", BoolType::Instance());
    const auto extended = base->Extend("Extended", "Extended");
    extended->AddField("c", "C", GuidType::Instance());
    EXPECT_THROW(extended->AddField("a", "A", IntType::Instance()), std::invalid_argument);
    // A struct lists its own fields before the inherited ones, so "c" comes first although it was
    // added last.
    EXPECT_EQ(Names(extended->New()->Fields()), (std::vector<std::string>{"c", "a", "b"}));
    EXPECT_EQ(extended->AllFields().size(), 3u);
}

TEST(EditorValues, AreLimitedToTheRangeOfTheirType) {
    // The default of 15 lies above the maximum of 10 and is still kept: the range is applied when
    // data is set, not when a value is created.
    const auto number = As<IntValue>(std::make_shared<IntType>(0, 10, 15)->New());
    EXPECT_EQ(number->Data(), 15);
    for (auto [written, expected] : {std::pair(12, 10), {-3, 0}, {7, 7}}) {
        number->SetData(written);
        EXPECT_EQ(number->Data(), expected);
    }
    // Here the minimum of 10 is above the maximum of 0. The minimum wins, so 3 becomes 10.
    IntValue swapped(5, 10, 0);
    swapped.SetData(3);
    EXPECT_EQ(swapped.Data(), 10);

    const auto choice = As<StringEnumValue>(
        std::make_shared<StringEnumType>("Sides", std::vector<std::string>{"left", "right"})->New());
    EXPECT_EQ(choice->CurrentCase(), -1);
    // There are two cases, so the valid indices are 0 and 1. Others, such as 2 and -5, clear the
    // choice, which reads as -1.
    for (auto [written, expected] : {std::pair(1, 1), {2, -1}, {0, 0}, {-5, -1}}) {
        choice->SetCurrentCase(written);
        EXPECT_EQ(choice->CurrentCase(), expected);
    }
    EXPECT_TRUE(Base::IsGuid(As<GuidValue>(GuidType::Instance()->New())->Data));
    // A value of the wrong class throws, but null passes through as null. A null result therefore
    // means that there was no value.
    EXPECT_THROW(As<BoolValue>(number), std::bad_cast);
    EXPECT_EQ(As<BoolValue>(nullptr), nullptr);
}

TEST(EditorValues, ListsAcceptAllowedTypesUntilTheyAreFull) {
    const auto type = std::make_shared<ListType>(std::make_shared<IntType>(0, 5, 1), "Number", 2);
    const auto list = As<ListValue>(type->New());
    EXPECT_THROW(list->Add(BoolType::Instance()->New()), std::bad_cast);
    // The argument is an index into the possible element types, and the class has to fit the type
    // found there. This list has one type, so index 1 is out of range.
    EXPECT_THROW(list->AddNew<BoolValue>(0), std::bad_cast);
    EXPECT_THROW(list->AddNew<IntValue>(1), std::out_of_range);
    // Add keeps a finished value as it is: 100 stays, though the element type ends at 5. AddNew
    // starts with the type's default, here 1.
    list->Add(std::make_shared<IntValue>(100));
    EXPECT_EQ(list->AddNew<IntValue>(0)->Data(), 1);
    // The list already holds its two elements, so this one is dropped without an exception. AddNew
    // tells the same by returning null.
    list->Add(std::make_shared<IntValue>(3));
    EXPECT_EQ(list->AddNew<IntValue>(0), nullptr);
    EXPECT_EQ(list->Count(), 2);

    EXPECT_EQ(list->At<IntValue>(0)->Data(), 100);
    EXPECT_THROW(list->At<BoolValue>(0), std::bad_cast);
    list->RemoveAt(0);
    EXPECT_THROW(list->RemoveAt(1), std::out_of_range);
    EXPECT_EQ(list->At<IntValue>(0)->Data(), 1);
}

TEST(EditorValues, AreStoredWithTheirTypes) {
    const auto presets = std::make_shared<IntEnumType>("Presets", std::vector{4, 5, 6});
    // Variant id 0 stands for the integer and id 1 for the list, which makes 2 the first invalid
    // id.
    const auto variant = std::make_shared<VariantType>(
        IntType::Instance(), std::vector<std::shared_ptr<IType>>{std::make_shared<ListType>(presets, "Preset", 2)});
    const auto type = std::make_shared<StructType>("Base", "Base")
                          ->AddField("On", "On", BoolType::Instance())
                          .Extend("Spawner", "Spawner");
    type->AddField("Preset", "Preset", presets).AddField("Extra", "Extra", variant);

    auto value = type->New();
    As<BoolValue>(value->GetField("On"))->Data = true;
    As<IntEnumValue>(value->GetField("Preset"))->SetCurrentCase(2);
    const auto extra = As<VariantValue>(value->GetField("Extra"));
    EXPECT_THROW(extra->SetVariantId(2), std::out_of_range);
    extra->SetVariantId(1);
    // The variant has to be switched to id 1 first, as its data is a list only then.
    As<ListValue>(extra->Data())->AddNew<IntEnumValue>(0)->SetCurrentCase(1);

    OrderedSerializer::BinaryWriter writer;
    OrderedSerializer::HierarchicalSerializer<OrderedSerializer::BinaryWriter>(writer).AddAny(value);
    OrderedSerializer::DataClasses classes;
    AddEditorClasses(classes);
    OrderedSerializer::BinaryReader reader(writer.Bytes());
    std::shared_ptr<StructValue> read;
    OrderedSerializer::HierarchicalDeserializer<OrderedSerializer::BinaryReader>(reader, classes).AddAny(read);

    ASSERT_TRUE(read);
    EXPECT_TRUE(OrderedSerializer::AreEqual(*read, *value));
    // The type is read from the bytes as well, so it is compared by content and not by address.
    EXPECT_TRUE(read->Type()->Equals(*type));
    EXPECT_EQ(Names(read->Fields()), (std::vector<std::string>{"Preset", "Extra", "On"}));
    EXPECT_TRUE(As<BoolValue>(read->GetField("On"))->Data);
    EXPECT_EQ(As<IntEnumValue>(read->GetField("Preset"))->CurrentCase(), 2);
    EXPECT_THROW(read->GetField("Missing"), std::out_of_range);
}

} // namespace
} // namespace Puzzle::AbstractData
