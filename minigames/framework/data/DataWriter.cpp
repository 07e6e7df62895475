/*
 * Writes texts, dates and nested data into a byte buffer, and reads them back from such bytes or
 * from their hexadecimal text. Both sides must agree on the order and width of the parts. On the
 * reading side, BytesAt() checks the bounds for the methods that look ahead as well as for those
 * that move on.
 */
#include "minigames/framework/data/DataWriter.h"

#include "base/Text.h"
#include "engine/app/Log.h"

#include <algorithm>
#include <bit>
#include <stdexcept>

namespace QuonMinigames::DataWorking {

static_assert(std::endian::native == std::endian::little, "numbers are written as they lie in memory");

void LogVersionTooHigh() { Engine::Log::Error("Version too high!"); }

// A missing text is written as -1 in place of its length, which keeps it apart from an empty one.
// The characters are collected first, so a text that can't be stored throws before anything is
// written.
void DataWriter::Add(const DataString& text) {
    if (!text) return Add(-1);
    std::vector<std::uint8_t> characters;
    for (const char16_t character : Base::ToUtf16(*text)) {
        if (character > 255) throw std::overflow_error("The text has characters above U+00FF: " + *text);
        characters.push_back(static_cast<std::uint8_t>(character));
    }
    AddList(DataList<std::uint8_t>(characters));
}

void DataWriter::AddDate(int day, int month, int year) {
    AddBytes(std::array{std::uint8_t(day), std::uint8_t(month)});
    Add(std::int32_t(year));
}

void DataWriter::AddTime(int hours, int minutes, int seconds) {
    AddBytes(std::array{std::uint8_t(hours), std::uint8_t(minutes), std::uint8_t(seconds)});
}

// Parts below a second are not written.
void DataWriter::Add(const Base::DateTime& time) {
    AddDate(time.Day(), time.Month(), time.Year());
    const Base::TimeSpan timeOfDay = time.TimeOfDay();
    AddTime(timeOfDay.Hours(), timeOfDay.Minutes(), timeOfDay.Seconds());
}

void DataWriter::Add(const DataWriter& other) { AddList(DataList<std::uint8_t>(other.data)); }

std::string DataWriter::ConvertToHexString() const {
    return Base::Upper(Base::BytesToHex({reinterpret_cast<const char*>(data.data()), data.size()}));
}

DataReader::DataReader(std::string_view hex) {
    const auto bytes = Base::BytesFromHex(hex.substr(0, hex.size() / 2 * 2));
    // Only upper case is accepted, as ConvertToHexString() writes it: "0A" is the byte 10, "0a"
    // throws.
    if (!bytes || Base::Upper(hex) != hex) throw std::invalid_argument("The text is not made of hexadecimal digits");
    data.assign(bytes->begin(), bytes->end());
}

// Compares in two steps, so that no sum can overflow. With 6 bytes remaining and an offset of 4, a
// count of 3 is more than the 2 that are left.
std::span<const std::uint8_t> DataReader::BytesAt(std::size_t offset, std::size_t count) const {
    const std::size_t remaining = data.size() - readIndex;
    if (offset > remaining || count > remaining - offset) throw std::out_of_range("The data ends too early");
    return std::span(data).subspan(readIndex + offset, count);
}

std::vector<std::uint8_t> DataReader::ReadBytes(int count) {
    // A negative count turns into a huge one here, so BytesAt() throws.
    const auto bytes = BytesAt(0, static_cast<std::size_t>(count));
    readIndex += bytes.size();
    return {bytes.begin(), bytes.end()};
}

// The expressions of a list in braces are evaluated from left to right.
Base::Vector2 DataReader::ReadVector2() { return {ReadFloat(), ReadFloat()}; }
Base::Vector3 DataReader::ReadVector3() { return {ReadFloat(), ReadFloat(), ReadFloat()}; }
Base::Vector4 DataReader::ReadVector4() { return {ReadFloat(), ReadFloat(), ReadFloat(), ReadFloat()}; }
Base::Quaternion DataReader::ReadQuaternion() { return {ReadFloat(), ReadFloat(), ReadFloat(), ReadFloat()}; }

DataString DataReader::OverhearString(std::size_t offset) const {
    const auto length = Overhear<std::int32_t>(offset);
    if (length < 0) return {};
    const auto characters = BytesAt(offset + sizeof length, static_cast<std::size_t>(length));
    return Base::ToUtf8(std::u16string(characters.begin(), characters.end()));
}

// Looks at the text first, which also checks that it is complete, then skips it: 4 bytes of length
// and 3 of characters for "abc". For a missing text, max() turns the -1 into 0, so that only the
// length is skipped.
DataString DataReader::ReadString() {
    const DataString text = OverhearString();
    ReadBytes(std::max(ReadInt(), 0));
    return text;
}

Base::DateTime DataReader::ReadDateTime() {
    // The date is stored with the day first, but the constructor takes the year first.
    const auto [day, month, year] = ReadDate();
    const auto [hours, minutes, seconds] = ReadTime();
    return {year, month, day, hours, minutes, seconds};
}

} // namespace QuonMinigames::DataWorking
