/*
 * Checks how objects are reached through their descriptions, without compile-time knowledge of
 * their members. Describe passes each field to a Fields visitor; FindField follows a dotted path
 * through it and returns the field's address together with its type object. That type object then
 * does the writing, filling or copying.
 */
#include "base/Fields.h"

#include "base/EnumNames.h"

#include <gtest/gtest.h>

#include <climits>
#include <map>
#include <memory>
#include <optional>
#include <vector>

using namespace Base;

namespace {

// The gap before 7 makes a mix-up of an enumerator's value and its position visible.
enum class Mood { Calm, Wild = 7 };
ENUM_NAMES(Mood, Calm, Wild);

struct Petal {
    Color color;
    void Describe(Fields& f) { f("color", color); }
};

struct Flower {
    std::string name;
    Mood mood = Mood::Calm;
    float height = 0;
    std::vector<Petal> petals;
    std::map<int, std::string> notes;
    std::map<Mood, int> days;
    std::optional<Vector2> seed;
    std::unique_ptr<Petal> bud;
    std::string wateredBy;

    void Water(std::string by) { wateredBy = by; }
    void Describe(Fields& f) {
        // The former name given in "was" still finds the field, so data written under it stays
        // readable.
        f("name", name)("mood", mood)("height", height, {.was = "size"})("petals", petals)("notes", notes);
        f("days", days)("seed", seed)("bud", bud);
        f.Action<&Flower::Water>("Water", this);
    }
};

} // namespace

TEST(Fields, AreFoundByPathAndWrittenThroughTheirType) {
    Flower flower{.petals = std::vector<Petal>(3)};
    const auto alpha = FindField(flower, "petals.2.color.a");
    ASSERT_TRUE(alpha);
    // The field comes as an untyped address, so the cast is only valid because alpha is a number.
    static_cast<const NumberType&>(*alpha.type).SetReal(alpha.field, 0.25);
    EXPECT_EQ(flower.petals[2].color.a, 0.25f);
    EXPECT_EQ(FindField(flower, "size").field, &flower.height); // by its former name
    // Among these are an index just past the three petals, a path into a text and one into an
    // optional without a value.
    for (const char* wrong : {"petals.3", "petals.x", "name.size", "colour", "", "seed.x", "petals.0.color.w"})
        EXPECT_FALSE(FindField(flower, wrong)) << wrong;

    const auto mood = FindField(flower, "mood");
    static_cast<const NumberType&>(*mood.type).SetInteger(mood.field, 7);
    EXPECT_EQ(flower.mood, Mood::Wild);
    // Too large for the enum's integer, so it is clamped, even though no enumerator has that
    // value.
    static_cast<const NumberType&>(*mood.type).SetReal(mood.field, 1e30);
    EXPECT_EQ(flower.mood, static_cast<Mood>(INT_MAX));
}

TEST(Fields, MapsAndHoldersCanBeFilledWithoutKnowingTheirTypes) {
    Flower flower;
    const auto notes = FindField(flower, "notes");
    // At reads the key from text and adds a missing entry. A key that is not entirely a number
    // gives null and adds nothing, as the comparison below confirms.
    const auto& map = static_cast<const MapType&>(*notes.type);
    *static_cast<std::string*>(map.At(notes.field, "12")) = "twelve";
    EXPECT_EQ(map.At(notes.field, "1x"), nullptr);
    EXPECT_EQ(flower.notes, (std::map<int, std::string>{{12, "twelve"}}));

    // Enum keys are given by name, and "wild" finds Wild despite the small letter.
    const auto days = FindField(flower, "days");
    *static_cast<int*>(static_cast<const MapType&>(*days.type).At(days.field, "wild")) = 3;
    EXPECT_EQ(flower.days, (std::map<Mood, int>{{Mood::Wild, 3}}));

    const auto bud = FindField(flower, "bud");
    const auto& holder = static_cast<const HolderType&>(*bud.type);
    static_cast<Petal*>(holder.Make(bud.field, ""))->color = Color::Black;
    std::unique_ptr<Petal> copy;
    // Creates a second Petal, so the two owners never share one.
    holder.Copy(&flower.bud, &copy);
    EXPECT_EQ(copy->color, Color::Black);
    EXPECT_NE(copy.get(), flower.bud.get());
}

TEST(Fields, ActionsAreCalledOnTheirObject) {
    struct Finder final : Fields {
        void Field(const char*, void*, const FieldType&, const FieldMarks&) override {}
        void Action(const char* name, const FieldAction& action) override {
            // Converted to a string, because comparing two char pointers would compare addresses.
            if (name == std::string("Water")) action.call(action.owner, {.text = "Ann"});
        }
    } finder;
    Flower flower;
    flower.Describe(finder);
    EXPECT_EQ(flower.wateredBy, "Ann");
}
