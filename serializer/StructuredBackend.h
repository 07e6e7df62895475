#pragma once

#include "serializer/BinaryBackend.h"

#include <optional>
#include <string_view>
#include <variant>

namespace OrderedSerializer {

enum class RecordType : std::uint8_t { Unknown, Byte, Char, Short, Int, Long, Float, Double, String, Section };

/// One stored value that still knows its kind, or a section of them.
struct Record {
    using Text = std::optional<std::string>;
    using Section = std::vector<Record>;
    std::variant<std::monostate, std::uint8_t, char16_t, std::int16_t, std::int32_t, std::int64_t, float, double, Text,
                 Section>
        value; // in the order of RecordType

    RecordType Type() const { return RecordType(value.index()); }
    bool operator==(const Record&) const = default;

    /// A short text for people who look for a fault.
    std::string ToString() const;

    void WriteTo(BinaryWriter& writer) const;
    static Record ReadFrom(BinaryReader& reader);
};

/// Keeps what is written as a tree of records.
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

    // All that was written so far. They throw while a section is open.

    /// As one section; it goes on writing.
    Record ShowData() const;
    /// Hands it over, and begins anew.
    Record ExtractData();
    /// The number of records, and each of them.
    void WriteTo(BinaryWriter& writer) const;

private:
    const Record::Section& Written() const;

    std::vector<Record::Section> open{1};
};

/// Reads a tree of records. Every read must ask for the kind that was written.
class StructuredReader {
public:
    /// The tree must outlive the reader.
    explicit StructuredReader(const Record& data) : rest(Enter(data)) {}

    template <class T>
    T Read() {
        return std::get<T>(Next().value);
    }
    bool ReadText(std::string& text);

    /// Throws where the next record is none, and leaves it to whoever reads it as something else.
    std::span<const Record> BeginSection() {
        const auto outer = rest;
        const Record& section = Next();
        if (!std::holds_alternative<Record::Section>(section.value)) rest = outer;
        const auto inner = Enter(section);
        return std::exchange(rest, inner);
    }
    void EndSection(std::span<const Record> outer) { rest = outer; }
    static bool WasCut() { return false; }

    std::size_t Remaining() const { return rest.size(); }

    template <class Found>
    void FindClasses(Found&& found) const {
        FindClasses(rest, found);
    }

private:
    const Record& Next();
    static std::span<const Record> Enter(const Record& section) { return std::get<Record::Section>(section.value); }

    /// A class is named by a number, a byte and its Guid.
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

    std::span<const Record> rest;
};

/// The tree as text that people can read and edit. Floating-point numbers have no such form.
std::string ToJson(const Record& data, bool isIndented);
Record FromJson(std::string_view json);

} // namespace OrderedSerializer
