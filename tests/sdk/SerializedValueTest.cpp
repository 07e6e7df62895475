/*
 * Checks values that carry their own type through JSON, and single fields that carry a change from
 * one object to another. Fields are found by the names an object gives in Describe().
 */
#include "sdk/values/SerializedValue.h"

#include "engine/content/JsonFields.h"

#include <gtest/gtest.h>

using namespace Modules::General;

namespace {

struct Door {
    int width = 1;
    std::string color = "red";
    void Describe(Base::Fields& f) { f("width", width)("color", color); }
};

} // namespace

TEST(SerializedValue, HoldsAnyOfItsTypes) {
    const SerializedValue values[] = {
        {"a", true}, {"b", 3}, {"c", 0.5f}, {"d", "text"}, {"e", Base::Vector2(1, 2)}, {"f", Base::Vector3(1, 2, 3)}};
    // Goes to JSON and back into an empty value, which must regain both name and content.
    for (auto& value : values) {
        SerializedValue read;
        EXPECT_TRUE(Engine::FromJson(Engine::ToJson(value), read));
        EXPECT_EQ(read.parameterName, value.parameterName);
        EXPECT_TRUE(read.value == value.value) << value.parameterName;
    }
    EXPECT_EQ(values[2].Type(), SerializedType::Float);
}

TEST(SerializedField, CarriesADifferenceToAnotherObject) {
    Door original, instance{2, "red"}, third{5, "blue"};
    // Compares field by field and keeps what `instance` has: width is 2 instead of 1, while color
    // is equal and left out.
    const auto different = DiffFields(original, instance);
    ASSERT_EQ(different.size(), 1u);
    different[0].ApplyValue(third);
    EXPECT_EQ(third.width, 2);
    EXPECT_EQ(third.color, "blue");
    // An unknown name, JSON of the wrong type and broken JSON are all ignored without an
    // exception, so width stays 2.
    SerializedField{"height", "3"}.ApplyValue(third);
    SerializedField{"width", "\"wide\""}.ApplyValue(third);
    SerializedField{"width", "{"}.ApplyValue(third);
    EXPECT_EQ(third.width, 2);
}
