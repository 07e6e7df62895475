#include "minigames/framework/data/DataWriter.h"

#include "base/DateTime.h"
#include "base/Text.h"

#include <bit>
#include <stdexcept>

namespace QuonMinigames {

std::string DataWriter::ConvertToHexString() const {
    return Base::Upper(Base::BytesToHex({reinterpret_cast<const char*>(data.data()), data.size()}));
}

void DataWriter::AddWhole(std::uint32_t value, int bytes) {
    for (int i = 0; i < bytes; ++i) data.push_back(static_cast<std::uint8_t>(value >> (8 * i)));
}

void DataWriter::Add(float value) { AddWhole(std::bit_cast<std::uint32_t>(value), 4); }

void DataWriter::Add(const Base::DateTime& time) {
    Add(static_cast<std::uint8_t>(time.Day()));
    Add(static_cast<std::uint8_t>(time.Month()));
    Add(static_cast<std::int32_t>(time.Year()));
    const Base::TimeSpan clock = time.TimeOfDay();
    for (const int part : {clock.Hours(), clock.Minutes(), clock.Seconds()}) Add(static_cast<std::uint8_t>(part));
}

void DataWriter::Add(const std::string& text) {
    std::vector<std::uint8_t> letters;
    for (std::string_view rest = text; !rest.empty();) {
        const char32_t letter = Base::TakeCodePoint(rest);
        if (letter > 0xFF) throw std::out_of_range("A letter of this text has no byte: " + text);
        letters.push_back(static_cast<std::uint8_t>(letter));
    }
    Add(letters);
}

void DataWriter::Add(const DataWriter& nested) { Add(std::vector(nested.data)); }

} // namespace QuonMinigames
