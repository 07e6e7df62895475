/*
 * Parses text into a tree of Json values, looks up and changes values in it, and writes it back as
 * text. The nlohmann parser reports what it finds to JsonReader, which keeps finished values on
 * one stack and moves them into their list or object when that closes. JsonWriter walks the tree
 * in the other direction into an ordered_json, which is then dumped. Lookups that find nothing
 * return a shared constant, so they can be chained without checks. References into a list or
 * object hold only until its entries move.
 */
#include "engine/content/Json.h"

#include "base/Numbers.h"
#include "base/Text.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <deque>
#include <iterator>
#include <map>
#include <ranges>
#include <stdexcept>

namespace Engine {

namespace {

const Json None;

/// Iterator over a text that shows how far the parser has read.
struct WatchedText {
    using iterator_category = std::input_iterator_tag;
    using value_type = char;
    using difference_type = std::ptrdiff_t;
    using pointer = const char*;
    using reference = const char&;

    const char* at;
    // The parser works on its own copies of the iterator, so each copy writes the position to this
    // one place, where JsonReader sees it.
    const char** seen;

    reference operator*() const { return *at; }
    WatchedText& operator++() {
        *seen = ++at;
        return *this;
    }
    friend bool operator==(const WatchedText& a, const WatchedText& b) { return a.at == b.at; }
};

} // namespace

/// Builds the tree from what the parser finds.
class JsonReader final : public nlohmann::json_sax<nlohmann::json> {
public:
    JsonReader(std::string_view text, Json::Repeated repeated)
        : at(text.data()), lineEnd(text.data()), repeated(repeated) {}

    Json Root() { return std::move(values.front().value); }
    Base::Error error;
    const char* at; // behind the last character that was read

    bool null() override { return Put({}); }
    bool boolean(bool value) override { return Put(value); }
    bool number_integer(number_integer_t value) override { return Put(value); }
    bool number_unsigned(number_unsigned_t value) override { return Put(value); }
    bool number_float(number_float_t value, const string_t&) override { return Put(value); }
    bool string(string_t& value) override { return Put(std::move(value)); }
    bool binary(binary_t&) override { return false; }
    bool start_object(std::size_t) override { return Open(); }
    bool start_array(std::size_t) override { return Open(); }
    bool end_object() override {
        const auto inner = Inner();
        std::vector<Json::Member> members(std::move_iterator(inner.begin()), std::move_iterator(inner.end()));
        DropRepeated(members);
        return Close(std::move(members));
    }
    bool end_array() override {
        std::vector<Json> entries;
        entries.reserve(Inner().size());
        for (Json::Member& entry : Inner()) entries.push_back(std::move(entry.value));
        return Close(std::move(entries));
    }
    // The name waits here for the next value. One string is enough even for nested objects, since
    // Open() gives it to the placeholder of the object before an inner name arrives.
    bool key(string_t& value) override {
        name = std::move(value);
        return true;
    }
    bool parse_error(std::size_t, const std::string&, const nlohmann::detail::exception& exception) override {
        // For example "[json.exception.parse_error.101] parse error at line 3, column 5: syntax error ..."
        const std::string_view message = exception.what();
        const auto start = message.find("line "), colon = message.find(": ", start);
        if (start == message.npos || colon == message.npos)
            error = {std::string(message), Place()};
        else
            error = {std::string(message.substr(colon + 2)), std::string(message.substr(start, colon - start))};
        return false;
    }

private:
    // Writing, comparing and destroying a tree call themselves once for each level, so this bounds
    // the stack they need for parsed JSON. The 257th open list or object is an error.
    static constexpr std::size_t MaxDepth = 256;

    std::string Place() { return "line " + std::to_string(Line()); }

    std::uint32_t Line() {
        // The last character that was read may be the line end behind a number.
        if (at > lineEnd) {
            // Counts only what was read since the last call, so the text is passed once. If a line
            // end follows the number 1, the parser has read it before it reports the 1, which must
            // still get its own line.
            line += static_cast<std::uint32_t>(std::count(lineEnd, at - 1, '\n'));
            lineEnd = at - 1;
        }
        return line;
    }

    bool Put(Json&& value) {
        value.line = Line();
        values.push_back({std::move(name), std::move(value)});
        return true;
    }
    // For "[1, 2]" the placeholder has index 0, the content starts at 1, and three values are
    // there at the end. Close() cuts them to one and fills the placeholder, which keeps the line
    // of the opening bracket.
    bool Open() {
        if (openStarts.size() == MaxDepth) {
            error = {"lists and objects are nested too deeply", Place()};
            return false;
        }
        Put({}); // gets its value when the list or object is complete
        openStarts.push_back(values.size());
        return true;
    }
    std::ranges::subrange<std::deque<Json::Member>::iterator> Inner() {
        return {values.begin() + static_cast<std::ptrdiff_t>(openStarts.back()), values.end()};
    }
    template <class Content>
    bool Close(Content&& content) {
        values.resize(openStarts.back());
        openStarts.pop_back();
        values.back().value.value = std::forward<Content>(content);
        return true;
    }

    static bool HasRepeated(const std::vector<Json::Member>& members) {
        std::vector<std::string_view> names;
        names.reserve(members.size());
        for (auto& member : members) names.push_back(member.name);
        std::ranges::sort(names);
        return std::ranges::adjacent_find(names) != names.end();
    }

    void DropRepeated(std::vector<Json::Member>& members) const {
        if (!HasRepeated(members)) return;
        std::map<std::string, std::size_t> indices;
        std::vector<Json::Member> kept;
        for (auto& member : members) {
            // With {"a": 1, "b": 2, "a": 3}, LastCounts gives a = 3 and FirstCounts a = 1; either
            // way "a" stays before "b". The map has its own copy of the name, so the member can be
            // moved away.
            const auto [known, isNew] = indices.emplace(member.name, kept.size());
            if (isNew)
                kept.push_back(std::move(member));
            else if (repeated == Json::Repeated::LastCounts)
                kept[known->second].value = std::move(member.value);
        }
        members = std::move(kept);
    }

    const char* lineEnd;
    std::uint32_t line = 1;
    const Json::Repeated repeated;
    std::deque<Json::Member> values;     // values that are not yet in their list or object
    std::vector<std::size_t> openStarts; // for each open list or object, the index in `values` where its content begins
    std::string name;
};

class JsonWriter {
public:
    static nlohmann::ordered_json Write(const Json& json) {
        return std::visit([](const auto& value) { return Write(value); }, json.value);
    }

private:
    static nlohmann::ordered_json Write(std::monostate) { return nullptr; }
    template <class Plain>
    static nlohmann::ordered_json Write(const Plain& value) {
        return value;
    }
    static nlohmann::ordered_json Write(const double& value) {
        // The library writes numbers that are not finite as null, so they become texts here to
        // stay distinct.
        if (std::isfinite(value)) return value;
        return std::isnan(value) ? "NaN" : value > 0 ? "Infinity" : "-Infinity";
    }
    static nlohmann::ordered_json Write(const std::vector<Json>& entries) {
        auto list = nlohmann::ordered_json::array();
        for (const Json& entry : entries) list.push_back(Write(entry));
        return list;
    }
    static nlohmann::ordered_json Write(const std::vector<Json::Member>& members) {
        nlohmann::ordered_json::object_t object; // filled as a list: names are unique already
        object.reserve(members.size());
        for (const auto& member : members) object.Container::emplace_back(member.name, Write(member.value));
        return object;
    }
};

// The constructors, assignments and destructor are defined here because the variant contains a
// vector of Member, and Member, which itself contains a Json, is complete only after the class.
Json::Json() = default;
Json::Json(bool value) : value(value) {}
Json::Json(double value) : value(value) {}
Json::Json(std::string value) : value(std::move(value)) {}

// The unsigned alternative is used only above the range of std::int64_t, so equal whole numbers
// compare as equal whatever type they came from. The largest std::uint64_t arrives as -1 with
// `isSigned` false and is cast back.
void Json::SetInteger(std::int64_t number, bool isSigned) {
    if (isSigned || number >= 0)
        value = number;
    else
        value = static_cast<std::uint64_t>(number); // larger than std::int64_t
}

Json::Json(float number) {
    char digits[32];
    const auto end = std::to_chars(digits, digits + sizeof digits, number).ptr;
    double nearest = number;
    // Widening 0.1f would give 0.10000000149...; its shortest decimal form "0.1", read as a
    // double, gives 0.1. Infinity and NaN skip this and keep the widened value.
    if (std::isfinite(number)) std::from_chars(digits, end, nearest);
    value = nearest;
}

Json Json::List(std::vector<Json> entries) {
    Json list;
    list.value = std::move(entries);
    return list;
}

Json Json::Object(std::initializer_list<Member> members) {
    Json object;
    object.value = std::vector<Member>(members);
    return object;
}

Json::Json(const Json& other) = default;
Json::Json(Json&& other) noexcept = default;
Json& Json::operator=(const Json& other) = default;
Json& Json::operator=(Json&& other) noexcept = default;
Json::~Json() = default;

// The line does not count, but the order of members does. The alternative is compared too, so the
// integer 1 and the real 1.0 differ.
bool operator==(const Json& a, const Json& b) { return a.value == b.value; }

Base::Result<Json> Json::Parse(std::string_view text, Repeated repeated) {
    JsonReader reader(text, repeated);
    const char* const end = text.data() + text.size();
    // The last two arguments make further content behind the value an error and let the parser
    // skip comments.
    if (nlohmann::json::sax_parse(WatchedText{text.data(), &reader.at}, WatchedText{end, &reader.at}, &reader,
                                  nlohmann::json::input_format_t::json, true, true))
        return reader.Root();
    return std::move(reader.error);
}

std::string Json::ToText(Layout layout) const {
    // Bytes that are not valid UTF-8 become the replacement character; the default handler would
    // throw.
    return JsonWriter::Write(*this).dump(layout == Layout::Indented ? 4 : -1, ' ', false,
                                         nlohmann::ordered_json::error_handler_t::replace);
}

Json::Kind Json::GetKind() const {
    // Indexed by the alternative of the variant, so the order must follow its declaration. Both
    // integer alternatives count as one kind.
    constexpr Kind kinds[] = {Kind::None, Kind::Bool, Kind::Integer, Kind::Integer,
                              Kind::Real, Kind::Text, Kind::List,    Kind::Object};
    return kinds[value.index()];
}

bool Json::Bool(bool otherwise) const {
    const bool* found = std::get_if<bool>(&value);
    return found ? *found : otherwise;
}

std::int64_t Json::Integer(std::int64_t otherwise) const {
    if (auto* integer = std::get_if<std::int64_t>(&value)) return *integer;
    if (auto* integer = std::get_if<std::uint64_t>(&value)) return static_cast<std::int64_t>(*integer);
    if (auto* real = std::get_if<double>(&value)) return Base::Truncate<std::int64_t>(*real);
    return otherwise;
}

double Json::Real(double otherwise) const {
    if (auto* integer = std::get_if<std::int64_t>(&value)) return static_cast<double>(*integer);
    if (auto* integer = std::get_if<std::uint64_t>(&value)) return static_cast<double>(*integer);
    if (auto* real = std::get_if<double>(&value)) return *real;
    return otherwise;
}

const std::string& Json::Text() const {
    static const std::string empty;
    const std::string* found = std::get_if<std::string>(&value);
    return found ? *found : empty;
}

const std::vector<Json>& Json::Entries() const {
    static const std::vector<Json> empty;
    auto* found = std::get_if<std::vector<Json>>(&value);
    return found ? *found : empty;
}

const std::vector<Json::Member>& Json::Members() const {
    static const std::vector<Member> empty;
    auto* found = std::get_if<std::vector<Member>>(&value);
    return found ? *found : empty;
}

std::size_t Json::Size() const { return Entries().size() + Members().size(); }

// Serves constant and changing access, hence the cast; only callers whose Json is not const may
// write through the result. If a name occurs twice, the first counts.
Json* Json::Find(std::string_view name) const {
    for (auto& member : Members())
        if (member.name == name) return const_cast<Json*>(&member.value);
    return nullptr;
}

const Json& Json::Entry(std::size_t index) const { return index < Entries().size() ? Entries()[index] : None; }

const Json& Json::operator[](std::string_view name) const {
    const Json* found = Find(name);
    return found ? *found : None;
}

bool Json::Has(std::string_view name) const { return Find(name) != nullptr; }

const Json& Json::At(std::string_view path) const {
    const Json* found = this;
    for (const std::string& step : Base::Split(path, ".")) {
        // A step is an index only where the value so far is a list; in an object "2" is a name.
        // Once a step finds nothing, the rest of the path stays at None.
        const auto index = found->IsList() ? Base::ParseNumber<std::uint64_t>(step) : std::nullopt;
        found = index ? &(*found)[*index] : &(*found)[std::string_view(step)];
    }
    return *found;
}

Json& Json::Add(Json entry) {
    if (IsNone()) value = std::vector<Json>();
    if (!IsList()) throw std::logic_error("An entry was added to JSON that is no list");
    return std::get<std::vector<Json>>(value).emplace_back(std::move(entry));
}

// Even reading through this overload adds a missing name, with the value None; Has() leaves the
// object as it was.
Json& Json::operator[](std::string_view name) {
    Json* found = Find(name);
    return found ? *found : Append(std::string(name), {});
}

Json& Json::Append(std::string name, Json member) {
    if (IsNone()) value = std::vector<Member>();
    if (!IsObject()) throw std::logic_error("A member was added to JSON that is no object");
    return std::get<std::vector<Member>>(value).emplace_back(Member{std::move(name), std::move(member)}).value;
}

Json& Json::Set(std::string_view name, Json member) { return (*this)[name] = std::move(member); }

bool Json::Remove(std::string_view name) {
    auto* members = std::get_if<std::vector<Member>>(&value);
    return members && std::erase_if(*members, [&](const Member& member) { return member.name == name; }) > 0;
}

// {"a": {"x": 1}, "b": [1]} merged with {"a": {"y": 2}, "b": [2]} gives {"a": {"x": 1, "y": 2},
// "b": [2]}. Lists are replaced, and a null in the other object also replaces what is here.
void Json::Merge(const Json& other) {
    for (auto& [name, theirs] : other.Members()) {
        Json& ours = (*this)[name];
        if (ours.IsObject() && theirs.IsObject())
            ours.Merge(theirs);
        else
            ours = theirs;
    }
}

} // namespace Engine
