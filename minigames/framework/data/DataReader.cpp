/*
 * Takes values off a byte buffer in the order in which they were written. Every read goes through
 * ReadBytes(), which checks the bounds and moves the index.
 */
#include "minigames/framework/data/DataReader.h"

#include "base/DateTime.h"
#include "base/Text.h"

#include <bit>
#include <stdexcept>

namespace QuonMinigames {

DataReader DataReader::FromHex(std::string_view text) {
    const auto bytes = Base::BytesFromHex(text.substr(0, text.size() / 2 * 2));
    if (!bytes) throw std::invalid_argument("These are no bytes: " + std::string(text));
    return DataReader({bytes->begin(), bytes->end()});
}

std::span<const std::uint8_t> DataReader::ReadBytes(std::size_t count) {
    // Overhear() can set the index beyond the end, where the subtraction would wrap around, so
    // that is tested first. A failed read doesn't move the index.
    if (readIndex > data.size() || count > data.size() - readIndex) throw std::out_of_range("The data ends too early");
    const auto bytes = std::span(data).subspan(readIndex, count);
    readIndex += count;
    return bytes;
}

std::uint32_t DataReader::Whole(std::size_t bytes) {
    std::uint32_t value = 0;
    int place = 0;
    for (const std::uint8_t byte : ReadBytes(bytes)) value |= std::uint32_t(byte) << (8 * place++);
    return value;
}

std::int32_t DataReader::ReadCount() {
    const auto count = Read<std::int32_t>();
    // Stops a damaged count before the list grows. A negative count passes, and the caller's loop
    // then adds nothing.
    if (count > 0 && std::size_t(count) > data.size() - readIndex) throw std::out_of_range("The data ends too early");
    return count;
}

void DataReader::Read(float& value) { value = std::bit_cast<float>(Whole(4)); }

void DataReader::Read(Base::DateTime& time) {
    // Separate declarations keep the reads in order; as arguments of one call they could run in
    // any order.
    const int day = Read<std::uint8_t>(), month = Read<std::uint8_t>(), year = Read<std::int32_t>();
    const int hour = Read<std::uint8_t>(), minute = Read<std::uint8_t>(), second = Read<std::uint8_t>();
    time = Base::DateTime(year, month, day, hour, minute, second);
}

void DataReader::Read(std::string& text) {
    std::u16string letters;
    // Each byte is one character from U+0000 to U+00FF.
    for (const std::uint8_t letter : Read<std::vector<std::uint8_t>>()) letters += letter;
    text = Base::ToUtf8(letters);
}

} // namespace QuonMinigames
