/*
 * Breaks valid JSON in two ways. JsonCorruptor changes random values in place and logs what it
 * did, keeping the kind of each value. AllMistakes instead lists single mistakes without chance,
 * including values of a wrong kind and absent members, and each Mistake can be applied to a copy,
 * described as text and compared with others. Both address a value by a path of names, in which
 * the entry of a list is its index as text.
 */
#include "fuzz/JsonCorruptor.h"

#include <algorithm>
#include <cstdint>

namespace Fuzz {

using Engine::Json;

namespace {

constexpr std::int64_t OddNumbers[] = {0, 1, -1, 7, -1000, 1'000'000, INT32_MAX, INT32_MIN, 4'000'000'000};
constexpr double OddReals[] = {0, -1, 1e-30, 1e9, -1e30};
constexpr const char* OddTexts[] = {"", "0", "Unheard", "../../x", "\xf0\x9f\x8e\x81", "1", "%s{0}"};
constexpr const char* OddDates[] = {"0001-01-01T00:00:00", "9999-12-31T23:59:59.9999999Z", "2036-02-29T12:00:00Z",
                                    "1999-01-01T00:00:00Z"};

// The length is tested first, so that both characters exist. 19 is the length of
// 2036-02-29T12:00:00. The rest is not checked.
bool IsDate(const std::string& text) { return text.size() >= 19 && text[4] == '-' && text[10] == 'T'; }

/// Returns a member or an entry, so that it can be changed.
Json& Child(Json& json, const std::string& name) {
    if (json.IsObject()) return json[name];
    // For a list the name must be an index as text: a word or an index beyond the end throws.
    return const_cast<Json&>(json.Entries().at(std::stoul(name)));
}

} // namespace

void JsonCorruptor::Change(Json& value) {
    switch (value.GetKind()) {
    case Json::Kind::Bool: value = !value.Bool(); break;
    case Json::Kind::Integer: value = OddNumbers[RandomBelow(std::size(OddNumbers))]; break;
    case Json::Kind::Real: value = OddReals[RandomBelow(std::size(OddReals))]; break;
    case Json::Kind::Text:
        // A date is replaced by another date in a usual form, so that it isn't refused as a mere
        // word.
        value = IsDate(value.Text()) ? OddDates[RandomBelow(std::size(OddDates))]
                                     : OddTexts[RandomBelow(std::size(OddTexts))];
        break;
    case Json::Kind::List: {
        if (value.Size() == 0) return;
        // Half of the time the list becomes empty. Otherwise its entries are repeated in turn up
        // to 30: two entries give 0, 1, 0, 1 and so on.
        const bool isRepeated = RandomBelow(2);
        std::vector<Json> entries;
        for (std::size_t i = 0; isRepeated && i < 30; ++i) entries.push_back(value[i % value.Size()]);
        value = Json::List(std::move(entries));
        break;
    }
    default: break;
    }
    changeLog += " = " + value.ToText().substr(0, 60);
}

/// For each change, descends from the root to a random value. Sometimes stops at a list, which is changed as a whole.
void JsonCorruptor::Corrupt(Json& json, int count) {
    for (; count > 0; --count) {
        std::string path;
        Json* target = &json;
        // Goes down until a value has no children. At each list that isn't empty there is a chance
        // of one in six to stop; an object is a target only if it is empty. Later changes see the
        // results of earlier ones.
        while (target->Size() > 0 && !(target->IsList() && RandomBelow(6) == 0)) {
            const std::size_t index = RandomBelow(target->Size());
            const std::string name = target->IsObject() ? target->Members()[index].name : std::to_string(index);
            path += "." + name;
            target = &Child(*target, name);
        }
        // The path is logged before Change adds the new value, which gives texts such as ".a.0 =
        // 7, .b = -1".
        changeLog += (changeLog.empty() ? "" : ", ") + path;
        Change(*target);
    }
}

// Gives odd values of the same kind first, and then values of another kind. 4'000'000'000 doesn't
// fit into 32 bits.
static std::vector<Json> WrongValuesFor(const Json& value) {
    switch (value.GetKind()) {
    case Json::Kind::None: return {};
    case Json::Kind::Bool: return {!value.Bool(), "perhaps"};
    case Json::Kind::Integer: return {0, -1, INT32_MIN, 1'000'000, INT32_MAX, 4'000'000'000, "many"};
    case Json::Kind::Real: return {0, -1, 1e-30, 1e30, "much"};
    case Json::Kind::Text: return {"", "Unheard", std::string(10'000, 'x'), 5, Json::List()};
    case Json::Kind::List: return {Json::List(), "a list"};
    case Json::Kind::Object: return {Json::Object(), Json(), "an object"};
    }
    return {};
}

// Takes the root by value, so the caller's JSON stays as it is and can be used for the next
// mistake.
Json Mistake::ApplyTo(Json root) const {
    Json* target = &root;
    // Stops at the parent of the last name. Writing `i + 1 < path.size()` also holds for an empty
    // path, where `size() - 1` would wrap around.
    for (std::size_t i = 0; i + 1 < path.size(); ++i) target = &Child(*target, path[i]);
    if (isLong) {
        Json& list = path.empty() ? root : Child(*target, path.back());
        // Repeats the first entry, so the list must not be empty. The copies are limited to about
        // a million characters in total: an entry of 10'000 characters is repeated 100 times, a
        // short one 999 times.
        list = Json::List(std::vector<Json>(std::min<std::size_t>(999, 1'000'000 / list[0].ToText().size()), list[0]));
    } else if (!value)
        target->Remove(path.back());
    else if (path.empty())
        return *value;
    else
        Child(*target, path.back()) = *value;
    return root;
}

std::string Mistake::ToText() const {
    std::string text;
    for (auto& name : path) text += "." + name;
    if (isLong) return text + " is long";
    return text + (value ? " = " + value->ToText().substr(0, 60) : " is absent");
}

bool Mistake::Overlaps(const Mistake& other) const {
    const auto [difference, otherDifference] = std::ranges::mismatch(path, other.path);
    // True if one path is the beginning of the other: .a overlaps with .a.0, but .a.b doesn't
    // overlap with .a.c. The empty path of the root overlaps with every other.
    return difference == path.end() || otherDifference == other.path.end();
}

static void AddMistakes(const Json& json, const std::vector<std::string>& path, std::vector<Mistake>& mistakes) {
    for (const Json& wrong : WrongValuesFor(json)) mistakes.push_back({path, wrong});
    const auto childPath = [&](const std::string& name) {
        auto result = path;
        result.push_back(name);
        return result;
    };
    if (json.IsList() && json.Size() > 0) {
        mistakes.push_back({.path = path, .isLong = true});
        // Only the first entry stands for the whole list; otherwise long lists would multiply the
        // mistakes.
        AddMistakes(json[0], childPath("0"), mistakes);
    }
    for (auto& [name, value] : json.Members()) {
        mistakes.push_back({childPath(name), std::nullopt});
        AddMistakes(value, childPath(name), mistakes);
    }
}

std::vector<Mistake> AllMistakes(const Json& json) {
    std::vector<Mistake> mistakes;
    // Starts with the root itself. An object with one Bool member gives six mistakes: three wrong
    // values for the root, the absent member, and two wrong values for it.
    AddMistakes(json, {}, mistakes);
    return mistakes;
}

} // namespace Fuzz
