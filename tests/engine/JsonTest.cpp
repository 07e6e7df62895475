/*
 * Checks the JSON parser and the mapping between JSON and C++ objects. A type lists its fields
 * once in Describe, and both ToJson and FromJsonText work from that list. Room gathers fields of
 * many kinds for writing, reading back and error reports, while small local types cover single
 * rules. Options passed to the calls select class names in the text, the remote form, replacement
 * of old contents or loose letter case.
 */
#include "base/Curve.h"
#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Gradient.h"
#include "base/NamedClasses.h"
#include "base/OrderedMap.h"
#include "engine/content/JsonFields.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <optional>

using namespace Engine;

namespace {

// The gap before 7 keeps the number of a value apart from its position: as a field, Wild is
// written as 7, as a map key by its name.
enum class Mood { Calm, Wild = 7 };
ENUM_NAMES(Mood, Calm, Wild);

struct Prize {
    virtual ~Prize() = default;
    virtual void Describe(Base::Fields&) {}
    // Gives the reader the classes that a "$type" may name for a Prize. It can be defined only
    // below, after Coins and Booster are complete.
    static const Base::NamedClasses<Prize>& Classes();
};
struct Coins : Prize {
    int count = 5;
    void Describe(Base::Fields& f) override { f("count", count); }
};
struct Booster : Prize {
    std::string kind;
    void Describe(Base::Fields& f) override { f("kind", kind); }
};
const Base::NamedClasses<Prize>& Prize::Classes() {
    static const auto classes = Base::NamedClasses<Prize>().Add<Coins>().Add<Booster>("Prizes.Booster");
    return classes;
}

struct Room {
    std::string name;
    // The default 1 differs from zero, so a test can tell that a refused value left the field
    // alone.
    std::uint8_t level = 1;
    std::uint64_t hash = 0;
    float size = 0;
    Mood mood = Mood::Calm;
    Base::Vector2 place;
    Base::Color color;
    Base::DateTime opened;
    Base::Curve growth;
    Base::Gradient light;
    std::vector<int> stars;
    std::array<int, 2> pair{};
    std::vector<std::uint8_t> bytes;
    Base::OrderedMap<Mood, int> visits;
    std::optional<int> guest;
    std::vector<std::unique_ptr<Prize>> prizes;
    int sum = 0;

    void Describe(Base::Fields& f) {
        // The name "title" is still accepted when reading, but "name" is written.
        f("name", name, {.was = "title"})("level", level)("hash", hash)("size", size)("mood", mood)("place", place);
        f("color", color)("opened", opened)("growth", growth)("light", light)("stars", stars)("pair", pair);
        f("bytes", bytes)("visits", visits)("guest", guest)("prizes", prizes);
    }
    // Called after reading. The sum isn't a described field, so it is worked out from the stars,
    // starting at 0 so that repeated reading doesn't add up.
    void Loaded() {
        sum = 0;
        for (int star : stars) sum += star;
    }
};

// Turns success into "", so a failed comparison prints the error itself instead of just "false".
std::string ErrorOf(const Base::Result<>& result) { return result ? "" : result.GetError().ToText(); }

} // namespace

TEST(Json, KeepsOrderAndTypes) {
    // The big number is the largest of 64 bits without a sign. It must not pass through a double,
    // which would round it.
    const std::string text = R"({"z":1,"a":[1.0,"1",null,true],"big":18446744073709551615,"deep":{"x":{"y":-3}}})";
    Json json = *Json::Parse("// a comment\n" + text);
    EXPECT_EQ(json.ToText(), text);
    EXPECT_EQ(json.At("deep.x.y").Integer(), -3);
    EXPECT_EQ(json.At("a.1").Text(), "1");
    // A path that leads nowhere gives an empty value instead of a failure, even two steps beyond
    // the end.
    EXPECT_TRUE(json.At("a.9.b").IsNone());
    EXPECT_EQ(json["a"][0].GetKind(), Json::Kind::Real);
    EXPECT_EQ(json["deep"].line, 2u);

    // Merging goes down into "x", so its "y" survives beside the new "w".
    json["deep"].Merge(*Json::Parse(R"({"x":{"w":1},"v":[2]})"));
    EXPECT_EQ(json["deep"].ToText(), R"({"x":{"y":-3,"w":1},"v":[2]})");

    // By default the last value counts, but "a" keeps its first place before "b". The rule also
    // holds inside the object, where 4 beats 3.
    const char* repeated = R"({"a":{"x":1},"b":2,"a":{"x":3,"x":4}})";
    EXPECT_EQ(Json::Parse(repeated)->ToText(), R"({"a":{"x":4},"b":2})");
    EXPECT_EQ(Json::Parse(repeated, Json::Repeated::FirstCounts)->ToText(), R"({"a":{"x":1},"b":2})");
}

TEST(Json, ErrorsContainTheLine) {
    for (const char* text : {"", "{", "{\"a\":1,}", "[1] 2", "{\n\n\"a\" 1}", "[nan]", "\"\xff\""}) {
        const auto json = Json::Parse(text);
        ASSERT_FALSE(json) << text;
        EXPECT_TRUE(json.GetError().place.starts_with("line ")) << json.GetError().ToText();
    }
    EXPECT_TRUE(Json::Parse("{\n\n\"a\" 1}").GetError().place.starts_with("line 3"));
    // A million open brackets must end in an error and not in an exhausted stack.
    EXPECT_FALSE(Json::Parse(std::string(1'000'000, '[')));
}

TEST(JsonFields, WrittenFieldsCanBeReadBack) {
    Room room;
    room.name = "Kitchen \"1\"";
    room.level = 200;
    // As a double, this number would be rounded up to 2 to the power of 64.
    room.hash = UINT64_MAX - 1;
    // Must be written as 0.1, not with the extra digits that the float shows when widened to a
    // double.
    room.size = 0.1f;
    room.mood = Mood::Wild;
    room.place = {1, 2.5f};
    room.color = {2, 0, 0.5f, 1};
    room.opened = Base::DateTime(2025, 12, 31).As(Base::DateKind::Utc);
    // JSON has no infinite numbers, so this tangent is written as the text "Infinity".
    room.growth = Base::Curve({{0, 0, 0, INFINITY}, {1, 3, 2, 1}});
    // The constructor takes the value before its time, but the text has the time first: {0.5,
    // 0.25} becomes [0.25,0.5].
    room.light = Base::Gradient({{Base::Color::Black, 0}, {Base::Color::White, 1}}, {{0.5f, 0.25f}});
    room.stars = {3, 1};
    room.bytes = {1, 2, 255, 0};
    // Wild goes in before Calm although its number is higher, so the output shows that the order
    // of insertion is kept.
    room.visits[Mood::Wild] = 2;
    room.visits[Mood::Calm] = 1;
    room.prizes.push_back(std::make_unique<Coins>());
    room.prizes.push_back(nullptr);

    const Json json = ToJson(room, {.types = &JsonTypes::OfContent()});
    EXPECT_EQ(json.ToText(),
              R"({"name":"Kitchen \"1\"","level":200,"hash":18446744073709551614,"size":0.1,"mood":7,)"
              R"("place":{"x":1.0,"y":2.5},"color":{"a":1.0,"r":2.0,"g":0.0,"b":0.5},"opened":"2025-12-31T00:00:00Z",)"
              R"("growth":[[0.0,0.0,0.0,"Infinity"],[1.0,3.0,2.0,1.0]],)"
              R"("light":{"colors":[[0.0,{"a":1.0,"r":0.0,"g":0.0,"b":0.0}],[1.0,{"a":1.0,"r":1.0,"g":1.0,"b":1.0}]],)"
              R"("alphas":[[0.25,0.5]]},"stars":[3,1],"pair":[0,0],"bytes":"AQL/AA==","visits":{"Wild":2,"Calm":1},)"
              R"("guest":null,"prizes":[{"$type":"Coins","count":5},null]})");

    Room readBack;
    // Old contents must not shine through: three stars have to become two, and the null in the
    // text has to clear the guest.
    readBack.stars = {9, 9, 9};
    readBack.guest = 3;
    EXPECT_EQ(ErrorOf(FromJsonText(json.ToText(), readBack, {.types = &JsonTypes::OfContent()})), "");
    // Comparing the JSON covers every described field, without needing a comparison for Room.
    EXPECT_EQ(ToJson(readBack, {.types = &JsonTypes::OfContent()}), json);
    EXPECT_EQ(readBack.sum, 4);
    EXPECT_EQ(readBack.growth.Keys()[0].outTangent, INFINITY);
}

TEST(JsonFields, AcceptShortNotations) {
    Room room;
    EXPECT_EQ(ErrorOf(FromJsonText(R"({"title": "Hall", "mood": "wild", "place": [3, 4], "color": "#ff000080",
        "growth": [[0, 1], [2, 5]], "light": [[0, "#000000"], [1, "#ffffff"]], "guest": 4, "unknown": 1})",
                                   room)),
              "");
    EXPECT_EQ(room.name, "Hall");
    EXPECT_EQ(room.mood, Mood::Wild);
    EXPECT_EQ(room.place, Base::Vector2(3, 4));
    // The last two digits are the alpha: hexadecimal 80 is 128, and 128 / 255 is about 0.502,
    // hence the tolerance.
    EXPECT_NEAR(room.color.a, 0.5f, 0.01f);
    // Keys without tangents are joined by a straight line: from 1 at 0 to 5 at 2 it rises by 2 per
    // unit, so 0.5 gives 2.
    EXPECT_FLOAT_EQ(room.growth.At(0.5f), 2);
    EXPECT_FLOAT_EQ(room.light.At(0.5f).g, 0.5f);
    EXPECT_EQ(room.guest, 4);
    // The color was half transparent red. Parts missing from the text don't keep their old values:
    // red and blue become 0, and alpha becomes 1.
    EXPECT_EQ(ErrorOf(FromJsonText(R"({"color": {"g": 0.5}})", room)), "");
    EXPECT_EQ(room.color, Base::Color(0, 0.5f, 0, 1));
}

TEST(JsonFields, ListWithOneRecordIsReadAsRecord) {
    struct House {
        std::optional<Room> kitchen;
        void Describe(Base::Fields& f) { f("kitchen", kitchen); }
    } house;
    EXPECT_EQ(ErrorOf(FromJsonText(R"({"kitchen": [{"level": 3}]})", house)), "");
    EXPECT_EQ(house.kitchen->level, 3);
    // The kitchen is still set from the reading before, so the empty list has to clear it. Two
    // entries are an error, because one record can't hold both.
    EXPECT_EQ(ErrorOf(FromJsonText(R"({"kitchen": []})", house)), "");
    EXPECT_FALSE(house.kitchen);
    EXPECT_FALSE(FromJsonText(R"({"kitchen": [{}, {}]})", house));
}

TEST(JsonFields, LengthOfAListIsTheNumberOfItsEntries) {
    struct Stairs {
        std::vector<int> steps;
        // The limits must count the entries of "$values", not the members of the object around
        // them. The first text has two members but one entry and is accepted; the second has one
        // member but no entry and is refused.
        void Describe(Base::Fields& f) { f("steps", steps, {.atLeast = 1, .atMost = 1}); }
    } stairs;
    EXPECT_EQ(ErrorOf(FromJsonText(R"({"steps": {"$continues": true, "$values": [5]}})", stairs)), "");
    EXPECT_EQ(stairs.steps, std::vector{5});
    EXPECT_FALSE(FromJsonText(R"({"steps": {"$values": []}})", stairs));
}

TEST(JsonFields, InvalidFieldsAreReportedAndOthersAreRead) {
    const struct {
        const char *text, *error;
    } cases[] = {
        {R"({"level": 256, "name": "x"})", "line 1, level: this number is too large or too small here"},
        {"{\n\"stars\": [1,\n \"one\"], \"name\": \"x\"}", "line 3, stars.1: this must be a whole number"},
        {R"({"hash": -1, "name": "x"})", "line 1, hash: this number is too large or too small here"},
        {R"({"mood": "sad", "name": "x"})", "line 1, mood: 'sad' is none of the names that can stand here: Calm, Wild"},
        {R"({"pair": [1], "name": "x"})", "line 1, pair: this list must have 2 entries"},
        {R"({"place": {"x": 1}, "name": "x"})", "line 1, place: this must be two numbers: [x, y]"},
        {R"({"prizes": [{"$type": "Car"}], "name": "x"})", "line 1, prizes.0: there is no class 'Car' for this"},
        {R"({"bytes": "*", "name": "x"})", "line 1, bytes: this must be bytes in Base64"},
    };
    for (auto& [text, error] : cases) {
        Room room;
        const auto result = FromJsonText(text, room, {.types = &JsonTypes::OfContent()});
        EXPECT_EQ(ErrorOf(result), error);
        EXPECT_EQ(room.name, "x") << text;
        EXPECT_EQ(room.level, 1);
    }
    Room untouched;
    // A text that is not valid JSON changes nothing, although its name could have been read before
    // the missing brace.
    EXPECT_FALSE(FromJsonText(R"({"name": "x")", untouched));
    EXPECT_EQ(untouched.name, "");
}

TEST(JsonFields, ReadingHasOptions) {
    Room room;
    // Without `replace`, entries of the text join those already in the map: Wild and Calm make
    // two. With it, only the new entry remains; its key "0" is the number of Calm.
    room.visits[Mood::Wild] = 1;
    EXPECT_TRUE(FromJsonText(R"({"NAME": "a", "visits": {"Calm": 3}})", room, {.ignoreCase = true}));
    EXPECT_EQ(room.name, "a");
    EXPECT_EQ(room.visits.size(), 2u);
    EXPECT_TRUE(FromJsonText(R"({"visits": {"0": 4}})", room, {.replace = true}));
    EXPECT_EQ(room.visits.size(), 1u);

    // The typed form: "$type" names the class of an object.
    const JsonTypes types = [] {
        JsonTypes made;
        // Rename lets texts with the old class name be read; they are written with the new one.
        made.Add<Room>("Game.Room").Add<std::vector<int>>("List").Rename("Old.Booster", "Prizes.Booster");
        made.assembly = "Game";
        return made;
    }();
    // "$type" stands last in these objects, so the reader can't count on meeting it first. When
    // written, it comes first.
    const char* typed = R"({"stars": {"$values": [4], "$type": "List, Game"},
                            "prizes": [{"kind": "Bomb", "$type": "Old.Booster, Game"}]})";
    EXPECT_EQ(ErrorOf(FromJsonText(typed, room, {.types = &types})), "");
    const Json json = ToJson(room, {.types = &types});
    EXPECT_EQ(json.Members()[0].value.Text(), "Game.Room, Game");
    EXPECT_EQ(json["stars"].ToText(), R"({"$type":"List, Game","$values":[4]})");
    EXPECT_EQ(json.At("prizes.0").ToText(), R"({"$type":"Prizes.Booster, Game","kind":"Bomb"})");

    // Without `types`, a text can't choose a class. This keeps texts from the network harmless.
    EXPECT_FALSE(FromJsonText(R"({"prizes": [{"$type": "Coins"}]})", room));
    // The field alone decides the type of a map, so "$type" is passed over here and not taken for
    // a key, which would be no valid Mood.
    EXPECT_EQ(ErrorOf(FromJsonText(R"({"visits": {"$type": "Map, Game", "Wild": 2}})", room)), "");
    EXPECT_EQ(room.visits[Mood::Wild], 2);
}

TEST(JsonFields, RemoteFormHasItsOwnNamesAndOrder) {
    struct Base_ {
        int life = 1, hidden = 2;
        bool enabled = false;
        void Describe(Base::Fields& f) {
            // `hidden` has no remote name and so is left out of the remote form.
            f("life", life, {.remote = "life"})("hidden", hidden);
            // The remote form is sorted by remoteOrder: -100 comes first, then fields without one
            // in the order of their description, then 0, 1 and 2.
            f("_enable", enabled, {.required = true, .remote = "enable", .remoteOrder = -100});
        }
    };
    struct Derived : Base_ {
        int ownLife = 3, last = 4;
        Base_ inner;
        Base::Color tint{0.5f, 0, 0, 1}, shade{0, 0, 0, 0.5f};
        void Describe(Base::Fields& f) {
            Base_::Describe(f);
            f("tint", tint, {.remote = "tint", .remoteOrder = 1})("shade", shade,
                                                                  {.remote = "shade", .remoteOrder = 2});
            // Takes over the remote name "life" from the base, so only ownLife is written and read
            // under it.
            f("last", last, {.remote = "last", .remoteOrder = 0})("ownLife", ownLife, {.remote = "life"});
            f("inner", inner, {.remote = "inner"});
        }
    } config;
    // The inner object appears with its ordinary names, including "hidden" and "_enable". A
    // color's alpha is written only for the shade, where it isn't 1.
    EXPECT_EQ(ToJson(config, {.remote = true}).ToText(),
              R"({"enable":false,"life":3,"inner":{"life":1,"hidden":2,"_enable":false},"last":4,)"
              R"("tint":{"r":0.5,"g":0.0,"b":0.0},"shade":{"r":0.0,"g":0.0,"b":0.0,"a":0.5}})");
    EXPECT_TRUE(FromJsonText(R"({"enable":true,"life":8,"hidden":9})", config, {.remote = true}));
    EXPECT_TRUE(config.enabled);
    EXPECT_EQ(config.ownLife, 8);
    EXPECT_EQ(config.life, 1);
    EXPECT_EQ(config.hidden, 2);
    // A required field must be present, and a null doesn't count as a value either.
    EXPECT_EQ(ErrorOf(FromJsonText(R"({"life":8})", config, {.remote = true})), "line 1, enable: this is missing");
    EXPECT_FALSE(FromJsonText(R"({"enable":null})", config, {.remote = true}));
    EXPECT_TRUE(FromJsonText(R"({"enable":true,"life":99999999})", config, {.remote = true}))
        << "large numbers have to be read, too";
}
