#pragma once

#include "serializer/BinaryBackend.h"

#include <optional>
#include <string_view>
#include <variant>

namespace OrderedSerializer {

enum class RecordType : std::uint8_t { Unknown, Byte, Char, Short, Int, Long, Float, Double, String, Section };

/// Stored value with its type, or a section of such values.
struct Record {
    using Text = std::optional<std::string>;
    using Section = std::vector<Record>;
    std::variant<std::monostate, std::uint8_t, char16_t, std::int16_t, std::int32_t, std::int64_t, float, double, Text,
                 Section>
        value; // in the order of RecordType

    RecordType Type() const { return RecordType(value.index()); }
    bool operator==(const Record&) const = default;

    /// Returns a short text for debugging.
    std::string ToString() const;

    void WriteTo(BinaryWriter& writer) const;
    static Record ReadFrom(BinaryReader& reader);
};

/// Writer that builds a tree of records instead of bytes.
class StructuredWriter {
public:
    template <class T>
    void Write(T value) {
        open.back().push_back({value});
    }
    void WriteText(const std::string* text) { Write(text ? Record::Text(*text) : Record::Text()); }

    std::size_t BeginSection() {
        open.emplace_back();
        return open.size();
    }
    void EndSection(std::size_t) {
        auto section = std::move(open.back());
        open.pop_back();
        Write(std::move(section));
    }

    // The following functions give access to all that was written so far. They throw while a section is open.

    /// Returns a copy of the data as one section. Writing may go on.
    Record ShowData() const;
    /// Returns the data as one section, and starts again with none.
    Record ExtractData();
    /// Writes the number of records, and then each of them.
    void WriteTo(BinaryWriter& writer) const;

private:
    const Record::Section& Written() const;

    std::vector<Record::Section> open{1};
};

/// Reads a tree of records. Throws if a value is read as another type than it was written.
class StructuredReader {
public:
    /// `data` must outlive the reader.
    explicit StructuredReader(const Record& data) : remaining(Enter(data)) {}

    template <class T>
    T Read() {
        return std::get<T>(Next().value);
    }
    bool ReadText(std::string& text);

    /// Enters the next record. Throws if it is not a section; it can then still be read as something else.
    std::span<const Record> BeginSection() {
        const auto outer = remaining;
        const Record& section = Next();
        if (!std::holds_alternative<Record::Section>(section.value)) remaining = outer;
        const auto inner = Enter(section);
        return std::exchange(remaining, inner);
    }
    void EndSection(std::span<const Record> outer) { remaining = outer; }
    static bool TakeCutFlag() { return false; }

    std::size_t Remaining() const { return remaining.size(); }

    template <class Found>
    void FindClasses(Found&& found) const {
        FindClasses(remaining, found);
    }

private:
    const Record& Next();
    static std::span<const Record> Enter(const Record& section) { return std::get<Record::Section>(section.value); }

    /// Finds class definitions: a number, a byte and a Guid, one after the other.
    template <class Found>
    static void FindClasses(std::span<const Record> records, Found&& found) {
        for (std::size_t i = 0; i < records.size(); ++i) {
            if (const auto* section = std::get_if<Record::Section>(&records[i].value)) FindClasses(*section, found);
            if (i < 2 || records[i - 2].Type() != RecordType::Short || records[i - 1].Type() != RecordType::Byte)
                continue;
            if (const auto* guid = std::get_if<Record::Text>(&records[i].value); guid && *guid)
                found(std::get<std::int16_t>(records[i - 2].value), **guid);
        }
    }

    std::span<const Record> remaining;
};

/// Convert a tree of records to JSON, which people can read and edit, and back. ToJson() throws for floating-point
/// numbers.
std::string ToJson(const Record& data, bool isIndented);
Record FromJson(std::string_view json);

} // namespace OrderedSerializer
