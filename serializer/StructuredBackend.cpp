/*
 * Converts trees of records to and from bytes and JSON, and holds the parts of the structured
 * writer and reader that need no templates. The index of a record's variant is its kind
 * everywhere: it is the leading byte in binary data and selects the member name in JSON. Both ways
 * of reading turn a kind into a C++ type through MakeRecord() and limit the depth as they recurse,
 * while output visits the variant.
 */
#include "serializer/StructuredBackend.h"

#include "base/Text.h"
#include "serializer/HierarchicalSerializer.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <array>
#include <limits>
#include <stdexcept>

namespace OrderedSerializer {
namespace {

using Json = nlohmann::ordered_json;
using Value = decltype(Record::value);

// Must follow the order of the variant in Record. These are also the member names in JSON, so
// after renaming one, existing JSON with the old name is read as Unknown.
constexpr std::array<std::string_view, std::variant_size_v<Value>> typeNames = {
    "Unknown", "Byte", "Char", "Short", "Int", "Long", "Float", "Double", "String", "Section"};

/// Returns `make.operator()<T>()` for the type T that records of this kind hold, or for std::monostate if the kind is
/// unknown.
template <std::size_t index = 1, class Make>
Record MakeRecord(std::size_t kind, Make&& make) {
    // Compares `kind` with each index in turn: 4 passes 1, 2 and 3, and then selects std::int32_t.
    // Both 0 and numbers past the last index end here.
    if constexpr (index == std::variant_size_v<Value>)
        return make.template operator()<std::monostate>();
    else if (kind == index)
        return make.template operator()<std::variant_alternative_t<index, Value>>();
    else
        return MakeRecord<index + 1>(kind, make);
}

/// Throws if sections are nested too deeply. One more level than for objects is allowed, as the root is a section, too.
void CheckDepth(int depth) {
    // The root has depth 0. Plain values are checked like sections, so the values inside a section
    // count as one level more.
    if (depth > maxDepth + 1) throw std::length_error("Sections are nested too deeply");
}

// Reads what Record::WriteTo() writes: a byte for the kind, and then the value.
Record ReadRecord(BinaryReader& reader, int depth) {
    CheckDepth(depth);
    return MakeRecord(reader.Read<std::uint8_t>(), [&]<class T>() -> Record {
        if constexpr (std::is_same_v<T, std::monostate>) {
            throw std::out_of_range("There is no such kind of record");
        } else if constexpr (std::is_same_v<T, Record::Text>) {
            std::string text;
            // ReadText() returns false for a null text, which must stay distinct from an empty
            // one.
            return {reader.ReadText(text) ? T(std::move(text)) : T()};
        } else if constexpr (std::is_same_v<T, Record::Section>) {
            const auto count = reader.Read<std::int32_t>();
            // Each record takes at least the byte of its kind, so a count above Remaining() can't
            // be true. Checking it first stops a damaged count before the loop.
            if (count < 0 || std::size_t(count) > reader.Remaining()) throw std::out_of_range("Too many records");
            T section;
            for (std::int32_t i = 0; i < count; ++i) section.push_back(ReadRecord(reader, depth + 1));
            return {std::move(section)};
        } else {
            return {reader.Read<T>()};
        }
    });
}

Json RecordToJson(const Record& record) {
    // Gives an object with a single member named after the kind, such as {"Int": 5}. The name is
    // needed to restore the exact type, as JSON has no separate integer sizes.
    const auto member = [&](Json value) { return Json{{typeNames[record.value.index()], std::move(value)}}; };
    return std::visit(
        [&]<class T>(const T& value) -> Json {
            if constexpr (std::is_same_v<T, std::monostate>) {
                return Json::object();
            } else if constexpr (std::is_floating_point_v<T>) {
                throw std::out_of_range("A floating-point number has no JSON form");
            } else if constexpr (std::is_same_v<T, Record::Text>) {
                // A null text becomes a JSON null, and an empty one "".
                return member(value ? Json(*value) : Json());
            } else if constexpr (std::is_same_v<T, Record::Section>) {
                auto section = Json::array();
                for (const Record& inner : value) section.push_back(RecordToJson(inner));
                return member(std::move(section));
            } else {
                // Characters are stored as numbers, too: 'A' becomes {"Char": 65}.
                return member(std::int64_t(value));
            }
        },
        record.value);
}

template <class T>
T NumberFromJson(const Json& json) {
    using Limits = std::numeric_limits<T>;
    if (!json.is_number_integer()) throw std::invalid_argument("Not a whole number: " + json.dump());
    const auto number = json.get<std::int64_t>();
    // Numbers above the range of std::int64_t turn negative in get(). Without this check,
    // 18446744073709551615 would become -1 and pass as a Short.
    const bool isBeyondInt64 = json.is_number_unsigned() && number < 0;
    // For a Short, 70000 is above 32767 and throws, instead of being cut off by the cast below.
    if (isBeyondInt64 || number < std::int64_t(Limits::min()) || number > std::int64_t(Limits::max()))
        throw std::out_of_range("Too large for its kind: " + json.dump());
    return T(number);
}

Record RecordFromJson(const Json& json, int depth) {
    CheckDepth(depth);
    const auto& members = json.get_ref<const Json::object_t&>();
    // Reverses the empty object that RecordToJson() writes for an unknown record.
    if (members.empty()) return {};
    // Only the first member counts; further ones are ignored.
    const auto& [name, stored] = members.front();
    // A name that is not found gives the index past the end, for which MakeRecord() chooses
    // std::monostate.
    return MakeRecord(std::ranges::find(typeNames, name) - typeNames.begin(), [&]<class T>() -> Record {
        if constexpr (std::is_integral_v<T>) {
            return {NumberFromJson<T>(stored)};
        } else if constexpr (std::is_same_v<T, Record::Text>) {
            return {stored.is_null() ? T() : T(stored.template get<std::string>())};
        } else if constexpr (std::is_same_v<T, Record::Section>) {
            T section;
            for (const Json& inner : stored.template get_ref<const Json::array_t&>())
                section.push_back(RecordFromJson(inner, depth + 1));
            return {std::move(section)};
        } else {
            // Reached for unknown names and for Float and Double. The result is an Unknown record,
            // which WriteTo() refuses.
            return {};
        }
    });
}

} // namespace

std::string Record::ToString() const {
    return std::visit(
        [&]<class T>(const T& value) -> std::string {
            // For example "int:" for an Int. Sections show only their size, and a null text looks
            // like an empty one.
            const std::string label = Base::Lower(typeNames[this->value.index()]) + ":";
            if constexpr (std::is_same_v<T, std::monostate>)
                return "INVALID_TYPE_Unknown";
            else if constexpr (std::is_same_v<T, Section>)
                return Base::Format("Section[{0}]", value.size());
            else if constexpr (std::is_same_v<T, Text>)
                return "text:" + value.value_or("");
            else if constexpr (std::is_same_v<T, char16_t>)
                return label + Base::ToUtf8({&value, 1});
            else
                return label + Base::ToText(value);
        },
        value);
}

void Record::WriteTo(BinaryWriter& writer) const {
    // Checked before the kind is written. If the unknown record is inside a section, the start of
    // that section is already in the writer when this throws.
    if (Type() == RecordType::Unknown) throw std::out_of_range("An unknown record cannot be written");
    writer.Write(Type());
    std::visit(
        [&]<class T>(const T& value) {
            if constexpr (std::is_arithmetic_v<T>) {
                writer.Write(value);
            } else if constexpr (std::is_same_v<T, Text>) {
                writer.WriteText(value ? &*value : nullptr);
            } else if constexpr (std::is_same_v<T, Section>) {
                // The count comes first, because ReadRecord() needs it to know where the section
                // ends.
                writer.Write(std::int32_t(value.size()));
                for (const Record& record : value) record.WriteTo(writer);
            }
        },
        value);
}

Record Record::ReadFrom(BinaryReader& reader) { return ReadRecord(reader, 0); }

const Record::Section& StructuredWriter::Written() const {
    // The first entry of `open` is the root, and BeginSection() adds one for each inner section
    // until EndSection() removes it. So a size of 1 means that all of them are closed.
    return open.size() == 1 ? open.front() : throw std::logic_error("A section is still open");
}

Record StructuredWriter::ShowData() const { return {Written()}; }

Record StructuredWriter::ExtractData() {
    // Called only for its check. The exchange then leaves an empty root, which Write() needs.
    Written();
    return {std::exchange(open.front(), {})};
}

void StructuredWriter::WriteTo(BinaryWriter& writer) const {
    // Unlike Record::WriteTo() for a section, this writes no byte for the kind before the count.
    writer.Write(std::int32_t(Written().size()));
    for (const Record& record : Written()) record.WriteTo(writer);
}

// The result points into the data given to the constructor. The position moves on before the
// caller checks the type, so a record of the wrong type is used up unless the caller restores
// `remaining`, as BeginSection() does.
const Record& StructuredReader::Next() {
    if (remaining.empty()) throw std::out_of_range("The section has no more records");
    const Record& next = remaining.front();
    remaining = remaining.subspan(1);
    return next;
}

bool StructuredReader::ReadText(std::string& text) {
    const auto& stored = std::get<Record::Text>(Next().value);
    // A null text leaves `text` unchanged; only the result tells the caller.
    if (stored) text = *stored;
    return stored.has_value();
}

std::string ToJson(const Record& data, bool isIndented) {
    // An indent of -1 puts everything on one line. Invalid UTF-8 is replaced instead of throwing,
    // so such texts don't come back unchanged.
    return Json{{"Data", RecordToJson(data)}}.dump(isIndented ? 2 : -1, ' ', false, Json::error_handler_t::replace);
}

// Throws if the text is not valid JSON or has no "Data" member.
Record FromJson(std::string_view json) { return RecordFromJson(Json::parse(json).at("Data"), 0); }

} // namespace OrderedSerializer
