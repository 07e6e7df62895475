/*
 * Fills C++ objects from parsed JSON, led by run-time descriptions of their types. Read() picks a
 * reader by the kind of a type, and the readers of records, lists, maps and holders call it again
 * for what they contain, so the descent follows the JSON. Meanwhile a chain of PathPart objects on
 * the stack records the way down, from which ErrorAt() tells the place of an error. A wrong value
 * does not end the reading: it is reported, and its neighbours are still read. The options decide
 * how strictly unknown names, lengths and ranges are treated, and whether old contents are
 * replaced or merged.
 */
#include "engine/content/FieldReader.h"

#include "base/Curve.h"
#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Gradient.h"
#include "base/Numbers.h"
#include "base/Shorten.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/AssetField.h"
#include "engine/content/Content.h"
#include "engine/files/Base64.h"
#include "engine/motion/Ease.h"
#include "engine/scene/ReferenceField.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

namespace Engine {

using Base::FieldKind;
using Base::FieldMarks;
using Base::FieldType;
using Base::NumberType;

/// Part of the path from the root to the value that is read: a name or an index.
class FieldReader::PathPart {
public:
    // `outer` takes the old head of the chain before the body makes this part the new one. The
    // name is only a view, so its text must outlive this object; an empty name means that the
    // index counts.
    PathPart(FieldReader& reader, std::string_view name, std::size_t index = 0)
        : outer(reader.path), name(name), index(index), reader(reader) {
        reader.path = this;
    }
    // Parts must end in the reverse order of their making, as locals of nested calls do. Otherwise
    // the reader would be left with a pointer to a part that is gone.
    ~PathPart() { reader.path = outer; }
    // A copy would reset the reader's path a second time when it ends.
    PathPart(const PathPart&) = delete;

    // Goes up to the root first and appends on the way back: field `items`, index 2, field `price`
    // gives "items.2.price".
    std::string Path() const {
        const std::string part = name.empty() ? std::to_string(index) : std::string(name);
        return outer ? outer->Path() + "." + part : part;
    }

    const PathPart* const outer;

private:
    const std::string_view name;
    const std::size_t index;
    FieldReader& reader;
};

Base::Error FieldReader::ErrorAt(const Json& json, const std::string& text) const {
    std::string place = path ? path->Path() : "";
    if (json.line) place = "line " + std::to_string(json.line) + (place.empty() ? "" : ", ") + place;
    return {Base::Shorten(text), std::move(place)}; // it may contain a text from a server
}

/// Returns a date as a text. Servers also send {"Year": 2025, "Month": 12, "Day": 31, "Hour": 18}; missing parts keep
/// their value.
static std::string DateText(const Json& json, Base::DateTime current) {
    if (!json.IsObject()) return json.Text();
    const auto part = [&](const char* name, int defaultValue) {
        return json.Has(name) ? json[name].Integer() : defaultValue;
    };
    const Base::TimeSpan time = current.TimeOfDay();
    // Both forms of a date end as text, so that one parser judges them. If the field holds a time
    // of 00:00:00, the example above becomes "2025-12-31T18:00:00".
    return Base::Format("{0:D4}-{1:D2}-{2:D2}T{3:D2}:{4:D2}:{5:D2}", part("Year", current.Year()),
                        part("Month", current.Month()), part("Day", current.Day()), part("Hour", time.Hours()),
                        part("Minute", time.Minutes()), part("Second", time.Seconds()));
}

// `field` must point to an object of just the type that `type` describes, since the casts below
// rely on it. The limits matter for numbers, lists and maps, and holders hand them on to their
// content; the other kinds ignore them.
void FieldReader::Read(const Json& json, const FieldType& type, void* field, const FieldLimits& limits) {
    switch (type.kind) {
    case FieldKind::Bool:
    case FieldKind::Integer:
    case FieldKind::Real: return ReadNumber(json, static_cast<const NumberType&>(type), field, limits.hasRange);
    case FieldKind::Text: {
        auto& text = *static_cast<std::string*>(field);
        if (json.IsText() || json.IsNone())
            text = json.Text();
        else if (json.IsNumber())
            text = json.ToText();
        else
            Fail(json, "this must be a text");
        return;
    }
    case FieldKind::TextForm:
        // Null is handed to FromText() as well, so the type itself decides whether having no text
        // is valid.
        if (!json.IsText() && !json.IsNone())
            Fail(json, "this must be a text");
        else if (!static_cast<const Base::TextFormType&>(type).FromText(field, json.Text()))
            Fail(json, "'" + json.Text() + "' has no meaning here");
        return;
    case FieldKind::Vector2:
    case FieldKind::Vector3:
    case FieldKind::Vector4:
    case FieldKind::Quaternion:
    case FieldKind::Rect: return ReadReals(json, type.kind, static_cast<float*>(field));
    case FieldKind::Color: return ReadColor(json, *static_cast<Base::Color*>(field));
    case FieldKind::Date:
        // Null sets Never instead of leaving the old date. The old date still matters for an
        // object with only some of the parts, as DateText() takes the others from it.
        if (auto& value = *static_cast<Base::DateTime*>(field); json.IsNone())
            value = Base::DateTime::Never;
        else if (const auto date = Base::DateTime::FromText(DateText(json, value)))
            value = *date;
        else
            Fail(json, "this must be a date such as \"2025-12-31T18:00:00Z\"");
        return;
    case FieldKind::Span:
        // A bare number counts as seconds, so 90 is a minute and a half.
        if (const auto span =
                json.IsNumber() ? Base::TimeSpan::FromSeconds(json.Real()) : Base::TimeSpan::FromText(json.Text()))
            *static_cast<Base::TimeSpan*>(field) = *span;
        else
            Fail(json, "this must be a length of time: seconds, or a text such as \"1.12:30:00\"");
        return;
    case FieldKind::Curve: return ReadCurve(json, *static_cast<Base::Curve*>(field));
    case FieldKind::Gradient: return ReadGradient(json, *static_cast<Base::Gradient*>(field));
    case FieldKind::Record: return ReadRecord(json, static_cast<const Base::RecordType&>(type), field);
    case FieldKind::List: return ReadList(json, static_cast<const Base::ListType&>(type), field, limits.maxEntries);
    case FieldKind::Map: return ReadMap(json, static_cast<const Base::MapType&>(type), field, limits.maxEntries);
    case FieldKind::Holder: return ReadHolder(json, static_cast<const Base::HolderType&>(type), field, limits);
    case FieldKind::Reference: return ReadReference(json, static_cast<const ReferenceType&>(type), field);
    case FieldKind::Asset: return ReadAsset(json, static_cast<const AssetType&>(type), field);
    }
}

// --- values

void FieldReader::ReadNumber(const Json& json, const NumberType& type, void* field, bool hasRange) {
    const std::string& text = json.Text();
    const Base::EnumNames* names = type.Names();
    // For a type with names, a text must be one of them; digits in quotes are not tried as a
    // number. The error lists the valid names, so that a typing mistake can be corrected from the
    // message alone.
    if (names && json.IsText()) {
        const auto value = names->ValueOf(text);
        if (!value) {
            std::vector<std::string> validNames;
            for (auto& known : names->Entries()) validNames.emplace_back(known.name);
            return Fail(json,
                        "'" + text + "' is none of the names that can stand here: " + Base::Join(validNames, ", "));
        }
        return type.SetInteger(field, *value);
    }

    if (type.kind == FieldKind::Real) {
        std::optional<double> real;
        // JSON has no literals for NaN and the infinities, so they come as texts. Fields with a
        // range still refuse them, because checkRange() in ReadInRange() wants a finite value.
        if (json.IsNumber())
            real = json.Real();
        else if (text == "NaN")
            real = NAN;
        else if (text == "Infinity" || text == "-Infinity")
            real = text[0] == '-' ? -INFINITY : INFINITY;
        else
            real = Base::ParseNumber<double>(text);
        if (!real) return Fail(json, "this must be a number");
        return type.SetReal(field, *real);
    }

    std::optional<std::int64_t> integer;
    // A number written as 3.0 counts as 3, since it has no fraction. Whole numbers are recognised
    // by their kind first, and need no detour through a double, which is exact only up to 2^53.
    if (json.GetKind() == Json::Kind::Integer || (json.IsNumber() && json.Real() == std::trunc(json.Real())))
        integer = json.Integer();
    else if (json.GetKind() == Json::Kind::Bool)
        integer = json.Bool();
    else if (type.kind == FieldKind::Bool && Base::EqualIgnoringCase(text, "true"))
        integer = 1;
    else if (type.kind == FieldKind::Bool && Base::EqualIgnoringCase(text, "false"))
        integer = 0;
    else
        integer = Base::ParseNumber<std::int64_t>(text);
    if (!integer)
        return Fail(json, type.kind == FieldKind::Bool ? "this must be true or false" : "this must be a whole number");
    if (type.kind == FieldKind::Bool) return type.SetInteger(field, *integer);

    // A number from a server must belong to one of the names: with names for 0, 1 and 2, a 7 is
    // refused. If ReadInRange() has announced a range, that range decides instead.
    if (names && options.remote && !options.unchecked && !hasRange &&
        std::ranges::none_of(names->Entries(), [&](auto& e) { return e.value == *integer; }))
        return Fail(json, "'" + std::to_string(*integer) + "' is none of the values that can stand here");
    // The field may be narrower than 64 bits, so the value is stored, read back and compared. If a
    // byte keeps only 44 of 300, the two differ, and the old value returns.
    const std::int64_t before = type.Integer(field);
    type.SetInteger(field, *integer);
    // Comparing the integers alone is not enough for unsigned 64-bit fields: -1 has the same bits
    // as their largest value. The sign shows the difference, as Real() of such a field is not
    // negative.
    const bool isNegative = json.IsNumber() ? json.Real() < 0 : *integer < 0;
    if (type.Integer(field) == *integer && (type.Real(field) < 0) == isNegative) return;
    type.SetInteger(field, before);
    Fail(json, "this number is too large or too small here");
}

// `reals` must have room for as many floats as the form has, four for a quaternion. Callers pass
// the address of the first member, so the members must lie next to each other in the order of the
// names.
void FieldReader::ReadReals(const Json& json, FieldKind kind, float* reals) {
    struct VectorForm {
        // `count` floats are written, while a list may stop after `minCount`; the rest is then
        // zero. Objects need all the names.
        std::size_t count, minCount;
        const char* names[4];
        const char* error;
    };
    static constexpr VectorForm vector2{2, 2, {"x", "y"}, "this must be two numbers: [x, y]"};
    static constexpr VectorForm vector3{3, 2, {"x", "y", "z"}, "this must be two or three numbers: [x, y, z]"};
    static constexpr VectorForm vector4{4, 4, {"x", "y", "z", "w"}, "this must be four numbers: [x, y, z, w]"};
    static constexpr VectorForm rect{
        4, 4, {"x", "y", "width", "height"}, "this must be four numbers: [x, y, width, height]"};
    const VectorForm& form = kind == FieldKind::Vector2   ? vector2
                             : kind == FieldKind::Vector3 ? vector3
                             : kind == FieldKind::Rect    ? rect
                                                          : vector4;

    if (kind == FieldKind::Quaternion && (json.IsNumber() || json.Size() == 3)) {
        // Designers write degrees: about the z axis, or about all three.
        Base::Vector3 degrees(0, 0, static_cast<float>(json.Real()));
        // For [0, 90, 0] this function calls itself, and writes three floats from degrees.x on. A
        // list of four numbers skips this block, and is taken as the plain x, y, z, w.
        if (json.IsList()) ReadReals(json, FieldKind::Vector3, &degrees.x);
        const Base::Quaternion rotation = Base::Quaternion::Euler(degrees);
        std::copy_n(&rotation.x, 4, reals);
        return;
    }

    // The parts are gathered here first, so that a faulty value leaves the field as it was.
    float values[4] = {};
    std::size_t found = 0;
    for (; found < form.count; ++found) {
        const Json& part = json.IsList() ? json[found] : json[form.names[found]];
        if (!part.IsNumber()) break;
        values[found] = static_cast<float>(part.Real());
    }
    // A list must be used up completely. For a Vector3, [1, 2] is valid and z becomes 0, but [1,
    // 2, 3, 4] is refused, as only three of its four entries were taken. {"x": 1, "y": 2} is
    // refused too, since an object has no short form.
    const bool isValid = json.IsList() ? found >= form.minCount && found == json.Size() : found == form.count;
    if (!isValid && !json.IsNone()) return Fail(json, form.error);
    std::copy_n(values, form.count, reals); // null becomes zero
}

void FieldReader::ReadColor(const Json& json, Base::Color& color) {
    if (json.IsNone()) {
        color = Base::Color::Clear;
        return;
    }
    // Alpha starts at 1, so colours without it are opaque.
    float values[4] = {0, 0, 0, 1};
    bool isValid = false;
    if (const std::string& text = json.Text(); text.starts_with('#') && (text.size() == 7 || text.size() == 9)) {
        // All digits are checked before the conversion, because std::stoi() throws if it finds no
        // digit, and would accept a sign or stop early at a wrong character.
        isValid = std::all_of(text.begin() + 1, text.end(), [](unsigned char c) { return std::isxdigit(c); });
        // Half the length, rounded down, is the number of channels: 7 gives 3, and 9 gives 4.
        // "#ff8000" becomes 255/255 = 1, 128/255 = about 0.5 and 0, with alpha still 1.
        for (std::size_t i = 0; isValid && i < text.size() / 2; ++i)
            values[i] = static_cast<float>(std::stoi(text.substr(1 + 2 * i, 2), nullptr, 16)) / 255;
    } else if (json.IsList()) {
        isValid = (json.Size() == 3 || json.Size() == 4) && std::ranges::all_of(json.Entries(), &Json::IsNumber);
        for (std::size_t i = 0; isValid && i < json.Size(); ++i) values[i] = static_cast<float>(json[i].Real());
    } else {
        const char* const names[] = {"r", "g", "b", "a"}; // missing parts are 0, alpha is 1
        // At least one of the names must be there. Without this rule an empty object, or a text
        // that is no colour, would pass as opaque black.
        isValid = std::ranges::any_of(names, [&](const char* name) { return json.Has(name); });
        for (std::size_t i = 0; i < 4; ++i) {
            if (!json.Has(names[i])) continue;
            isValid &= json[names[i]].IsNumber();
            values[i] = static_cast<float>(json[names[i]].Real());
        }
    }
    if (!isValid) return Fail(json, "this must be a colour such as \"#ff8000\", \"#ff8000cc\" or [1, 0.5, 0, 0.8]");
    color = {values[0], values[1], values[2], values[3]};
}

void FieldReader::ReadCurve(const Json& json, Base::Curve& curve) {
    const std::string& text = json.Text();
    if (json.IsNone()) {
        curve = {};
    } else if (json.IsNumber()) {
        curve = Base::Curve::Constant(static_cast<float>(json.Real()));
    } else if (text == "linear") {
        curve = Base::Curve::Linear();
    } else if (text == "easeInOut") {
        curve = Base::Curve::EaseInOut();
    } else if (auto named = Ease::CurveNamed(text)) {
        curve = std::move(*named);
    } else if (json.IsList()) {
        // The keys are built apart from the curve. A key of the wrong length returns early, and
        // the curve then keeps its old shape.
        std::vector<Base::CurveKey> keys(json.Size());
        for (std::size_t i = 0; i < keys.size(); ++i) {
            const PathPart pathPart(*this, {}, i);
            const Json& key = json[i];
            if (key.Size() < 2 || key.Size() > 4) return Fail(key, "a key is [time, value], with one or two slopes");
            float* const parts[] = {&keys[i].time, &keys[i].value, &keys[i].inTangent, &keys[i].outTangent};
            // The order of `parts` is the order in the JSON, and the length of the key tells how
            // many are filled.
            for (std::size_t part = 0; part < key.Size(); ++part) Read(key[part], Base::fieldType<float>, parts[part]);
            // A single slope holds for both sides: [0, 1, 2] arrives and leaves with slope 2.
            if (key.Size() == 3) keys[i].outTangent = keys[i].inTangent;
        }
        // Keys without slopes are joined by straight lines.
        for (std::size_t i = 1; i < keys.size(); ++i) {
            // From [0, 0] to [2, 1] the slope is 1 / 2 = 0.5. Keys at the same time, or in the
            // wrong order, get 0, which also avoids a division by zero. Each side is set only if
            // its own key has no slopes, so one written with slopes keeps them next to one
            // without.
            const float time = keys[i].time - keys[i - 1].time;
            const float slope = time > 0 ? (keys[i].value - keys[i - 1].value) / time : 0;
            if (json[i - 1].Size() == 2) keys[i - 1].outTangent = slope;
            if (json[i].Size() == 2) keys[i].inTangent = slope;
        }
        curve = Base::Curve(std::move(keys));
    } else {
        Fail(json, "this must be a curve: a number, \"linear\", \"easeInOut\", \"OutBack\" or the like, or a list of "
                   "[time, value]");
    }
}

void FieldReader::ReadGradient(const Json& json, Base::Gradient& gradient) {
    // Either a list of [time, colour], or separate lists of colours and alphas.
    std::vector<Base::Gradient::ColorKey> colors;
    std::vector<Base::Gradient::AlphaKey> alphas;
    for (const Json& key : (json.IsList() ? json : json["colors"]).Entries()) {
        // The names follow the members of the key, colour first, whereas the JSON has the time
        // first.
        auto& [color, time] = colors.emplace_back();
        Read(key[0], Base::fieldType<float>, &time);
        ReadColor(key[1], color);
        // The short form has no list of alphas, so each colour also gives an alpha key at its own
        // time: [0.5, "#ff800080"] adds 128/255 at 0.5.
        if (json.IsList()) alphas.push_back({color.a, time});
    }
    for (const Json& key : json["alphas"].Entries()) {
        auto& [alpha, time] = alphas.emplace_back();
        Read(key[0], Base::fieldType<float>, &time);
        Read(key[1], Base::fieldType<float>, &alpha);
    }
    // Colours and alphas are counted separately, and each may reach the maximum. The old gradient
    // stays if there are too many.
    if (std::max(colors.size(), alphas.size()) > Base::Gradient::MaxKeys)
        return Fail(json, "a gradient has up to eight colours");
    gradient = Base::Gradient(std::move(colors), std::move(alphas));
}

// --- records, lists and maps

const Json* FieldReader::FindMember(const Json& json, std::string_view name) const {
    // The first match in the order of the JSON counts, even if a later member has the exact
    // spelling. The result points into `json`, and ReadRecord() compares these addresses to tell
    // which members it has used.
    for (auto& member : json.Members())
        if (member.name == name || (options.ignoreCase && Base::EqualIgnoringCase(member.name, name)))
            return &member.value;
    return nullptr;
}

// Names the fields for an error text, with the same choice as ReadRecord(): stored, and with a
// name in this form of the data. Only the names are used, not the values in the record.
static std::string FieldsOf(const Base::RecordType& type, void* record, bool remote) {
    std::vector<std::string> names;
    Base::FieldVisitor visitor([&](const char* fieldName, void*, const FieldType&, const FieldMarks& marks) {
        const char* const name = remote ? marks.remote : fieldName;
        if (marks.stored && name) names.emplace_back(name);
    });
    type.Describe(record, visitor);
    return names.empty() ? "none at all" : Base::Join(names, ", ");
}

// Describe() calls the visitor for each field, which then looks for its member in the JSON; so the
// order of the fields counts, not that of the members. Afterwards the members that no field has
// taken are examined, and the record is checked as a whole.
void FieldReader::ReadRecord(const Json& json, const Base::RecordType& type, void* record) {
    if (!json.IsObject()) return Fail(json, "this must be an object: { ... }");
    const bool remote = options.remote && !path;     // only the outermost record has remote names
    std::map<std::string_view, int> remainingFields; // number of fields that still follow with this name
    if (remote) {
        // This needs a pass of its own, since a single pass cannot know whether a name comes
        // again. If a base class and a derived class both have "id", the count is 2: the first
        // field lowers it to 1 and is skipped, the second lowers it to 0 and is read.
        Base::FieldVisitor counter([&](const char*, void*, const FieldType&, const FieldMarks& marks) {
            if (marks.stored && marks.remote) ++remainingFields[marks.remote];
        });
        type.Describe(record, counter);
    }
    std::vector<const Json*> readMembers;
    Base::FieldVisitor visitor(
        [&](const char* fieldName, void* field, const FieldType& fieldType, const FieldMarks& marks) {
            const char* const name = remote ? marks.remote : fieldName;
            if (!marks.stored || !name) return;
            // The field of the most derived class counts, which is the last one.
            if (remote && --remainingFields[name] > 0) return;
            const Json* member = FindMember(json, name);
            // The name in `was` is tried only if the present one is absent. If both are there, the
            // old one remains unused, and is treated as an unknown field below.
            if (!member && marks.was) member = FindMember(json, marks.was);
            // Of two fields with the same name, the first one counts.
            if (member && std::ranges::find(readMembers, member) != readMembers.end()) {
                // Without strict reading, the second field just keeps its value. It is not
                // reported as missing either, even if it is required.
                if (options.strict) errors.push_back(ErrorAt(*member, "two fields have this name"));
                return;
            }
            // The part must exist before OnMissing() is called, so that the error names the
            // missing field, although its line is that of the surrounding object.
            const PathPart pathPart(*this, name);
            if (!member) return OnMissing(json, name, fieldType, field, marks);
            // Recorded before the test for null, or a required field that is null would also be
            // reported as unknown.
            readMembers.push_back(member);
            if (marks.required && member->IsNone()) return Fail(*member, "this must not be null");
            ReadInRange(*member, fieldType, field, marks);
        });
    type.Describe(record, visitor);
    // If there are as many used members as members, nothing can be left over, and the search is
    // spared. Data that is neither strict nor remote may have unknown names without a message.
    if ((options.strict || options.remote) && readMembers.size() < json.Size())
        for (auto& [name, member] : json.Members()) {
            // Names with '$' are instructions to the reader, such as "$type", and not fields.
            if (name.starts_with('$') || std::ranges::find(readMembers, &member) != readMembers.end()) continue;
            // Logged once, since a long list may have it in each entry.
            if (!options.strict && !loggedUnknownNames.insert(name).second) continue;
            auto error = ErrorAt(member, "there is no field '" + name + "', but " + FieldsOf(type, record, remote));
            if (options.strict)
                errors.push_back(std::move(error));
            else
                Log::Warning(error.ToText()); // no error, since a server may be newer than the game
        }
    // Comes after all fields, since a rule may connect several of them. With `unchecked` its
    // result is ignored.
    if (const auto checked = type.Check(record); !checked && !options.unchecked) Fail(json, checked.GetError().text);
    // Runs even if there were errors, so a type must be prepared for fields that have kept their
    // earlier values.
    type.Loaded(record);
}

/// Lists can also be written as objects: {"$values": [...]}.
static const Json& EntriesOf(const Json& list) { return list.IsObject() ? list["$values"] : list; }

void FieldReader::ReadInRange(const Json& json, const FieldType& type, void* field, const FieldMarks& marks) {
    const auto checkRange = [&](double value) { // reports an error if the value is outside
        // NaN fails both comparisons. Infinity would pass if only a lower limit is set, so it
        // takes the last test to refuse it.
        if (value >= marks.atLeast && value <= marks.atMost && std::isfinite(value)) return true;
        std::string range;
        // Limits of 1 and 10 give "this must be at least 1 and at most 10"; a limit that is
        // infinite is not mentioned.
        if (std::isfinite(marks.atLeast)) range += " at least " + Base::ToText(marks.atLeast);
        if (std::isfinite(marks.atMost))
            range += (range.empty() ? "" : " and") + (" at most " + Base::ToText(marks.atMost));
        // Depends on the order of FieldKind: Record and all kinds after it count as having a
        // length. A new kind must be put on the right side.
        const bool isSize = type.kind >= FieldKind::Record || type.kind == FieldKind::Text;
        Fail(json, (isSize ? "the length of this must be" : "this must be") + range);
        return false;
    };
    if (!marks.HasRange() || options.unchecked) return Read(json, type, field);
    switch (type.kind) {
    case FieldKind::Integer:
    case FieldKind::Real: {
        const auto& number = static_cast<const NumberType&>(type);
        // The value is checked after reading, because the JSON may hold a number, a text or a
        // name, and only the field has the result. A value outside is taken back.
        const double before = number.Real(field);
        Read(json, type, field, {.hasRange = true});
        if (!checkRange(number.Real(field))) number.SetReal(field, before);
        return;
    }
    case FieldKind::Span: {
        auto& span = *static_cast<Base::TimeSpan*>(field);
        const Base::TimeSpan before = span;
        Read(json, type, field);
        if (!checkRange(span.TotalSeconds())) span = before;
        return;
    }
    case FieldKind::Text:
        // A length is known before reading, so a text that is too long does not reach the field.
        // Bytes are counted, not letters.
        if (checkRange(static_cast<double>(json.Text().size()))) Read(json, type, field);
        return;
    default:
        // For {"$values": [1, 2, 3]} the three entries count, not the one member around them.
        if (!checkRange(static_cast<double>((type.kind == FieldKind::List ? EntriesOf(json) : json).Size()))) return;
        // The field's own upper limit replaces the general one for data from servers, which
        // CheckLength() would otherwise apply.
        if (std::isfinite(marks.atMost)) return Read(json, type, field, {.maxEntries = marks.atMost});
        return Read(json, type, field);
    }
}

void FieldReader::OnMissing(const Json& record, const char*, const FieldType&, void*, const FieldMarks& marks) {
    // A field that is not required keeps its value, on which "$continues" in ReadList() relies.
    if (marks.required) Fail(record, "this is missing");
}

/// Reports an error and returns false if a list or map from a server is too long: each entry may become a picture, a
/// request or a line on the screen.
bool FieldReader::CheckLength(const Json& json, std::size_t size, double maxEntries) {
    if (!options.remote || options.unchecked || static_cast<double>(size) <= maxEntries) return true;
    Fail(json, "this must have at most " + Base::ToText(maxEntries) + " entries");
    return false;
}

void FieldReader::ReadList(const Json& json, const Base::ListType& type, void* list, double maxEntries) {
    // Each type has one description, so comparing addresses is enough to recognise bytes. "AQID"
    // becomes the three bytes 1, 2 and 3.
    if (&type.Element() == &Base::fieldType<std::uint8_t> && json.IsText()) {
        const auto bytes = FromBase64(json.Text());
        if (!bytes || !type.Resize(list, bytes->size())) return Fail(json, "this must be bytes in Base64");
        for (std::size_t i = 0; i < bytes->size(); ++i)
            *static_cast<std::uint8_t*>(type.At(list, i)) = static_cast<std::uint8_t>((*bytes)[i]);
        return;
    }
    const Json& entries = EntriesOf(json);
    if (!entries.IsList() && !json.IsNone()) return Fail(json, "this must be a list: [ ... ]");
    // Must come before Resize(), so that no entries are made for a list that is refused.
    if (!CheckLength(json, entries.Size(), maxEntries)) return;
    // Lists are replaced even if `options.replace` is false, unlike maps, which are merged then.
    type.Resize(list, 0); // the new entries must not keep old values
    if (!type.Resize(list, entries.Size()))
        return Fail(json, "this list must have " + std::to_string(type.Size(list)) + " entries");
    // In shipped files, {"$continues": true, "$values": [...]} lets each entry begin with the values of the previous
    // one.
    const bool continues = options.strict && json.IsObject() && json["$continues"].Bool();
    for (std::size_t i = 0; i < entries.Size(); ++i) {
        const PathPart pathPart(*this, {}, i);
        // The previous entry is complete by now, and reading changes only what the JSON names.
        // After {"level": 1, "cost": 10}, an entry {"level": 2} therefore also costs 10.
        if (continues && i > 0) type.Element().Copy(type.At(list, i - 1), type.At(list, i));
        Read(entries[i], type.Element(), type.At(list, i));
    }
}

void FieldReader::ReadMap(const Json& json, const Base::MapType& type, void* map, double maxEntries) {
    if (!json.IsObject() && !json.IsNone()) return Fail(json, "this must be an object: { ... }");
    if (!CheckLength(json, json.Size(), maxEntries)) return;
    // Without `replace`, the JSON is merged into the map: {"b": 3} read into a = 1, b = 2 leaves a
    // at 1 and sets b to 3. Null empties the map in both cases.
    if (options.replace || json.IsNone()) type.Clear(map);
    for (auto& [key, value] : json.Members()) {
        if (key == "$type") continue; // type of the map itself
        const PathPart pathPart(*this, key);
        // At() gives null if the text cannot be turned into a key of this map. The other entries
        // are still read.
        if (void* entry = type.At(map, key))
            Read(value, type.Value(), entry);
        else
            Fail(value, "'" + key + "' cannot be a key here");
    }
}

void FieldReader::ReadHolder(const Json& json, const Base::HolderType& type, void* holder, const FieldLimits& limits) {
    if (json.IsNone()) return type.Clear(holder);
    // Older data may have a list with one object instead.
    if (json.IsList() && json.Size() < 2 && type.Content().kind == FieldKind::Record)
        return ReadHolder(json[0], type, holder, limits);
    // Without a table of types, "$type" has no effect, and the holder gets the class that Make()
    // chooses for an empty name.
    const std::string className = options.types ? options.types->ClassName(json["$type"].Text()) : std::string();
    // When merging, the present object stays and is read into, so fields the JSON leaves out keep
    // their values. It is exchanged only if "$type" names another class; without "$type", its
    // class stays.
    void* content = options.replace ? nullptr : type.Get(holder);
    if (!content || (!className.empty() && className != type.ClassName(holder))) content = type.Make(holder, className);
    if (!content) return Fail(json, "there is no class '" + className + "' for this");
    Read(json, type.Content(), content, limits);
}

// --- what lies outside the JSON

void FieldReader::ReadReference(const Json& json, const ReferenceType& type, void* field) {
    // Null is the one value that needs no scene in which to look up a name.
    if (json.IsNone())
        type.Set(field, nullptr);
    else
        Fail(json, "objects of a scene can be named in templates only");
}

void FieldReader::ReadAsset(const Json& json, const AssetType& type, void* field) {
    // An object in place of an address is an asset written on the spot. It does not pass through
    // Content, so it has no address, and other fields cannot share it.
    if (json.IsObject() && type.Record()) {
        const auto embedded = type.Make();
        Read(json, *type.Record(), embedded.get());
        type.Set(field, embedded);
        return;
    }
    const std::string& address = json.Text();
    std::shared_ptr<void> asset;
    // Loads within this call, so other files may be read before it returns.
    if (!address.empty()) asset = App().content.Load(type.Kind(), address);
    // Null clears the field, whereas an empty text is an error. An asset that was found can still
    // be refused by Set(), if the field wants another class of the same kind.
    if (!asset && !json.IsNone())
        Fail(json, json.IsText() ? "there is nothing at '" + address + "'" : "this must be the address of an asset");
    else if (!type.Set(field, asset))
        Fail(json, "'" + address + "' is of another class than this must be");
}

} // namespace Engine
