/*
 * Converts between bytes and Base64 in groups of three bytes and four characters, without holding
 * the whole data. The reader refills its bit buffer a group at a time, and the writer collects
 * three bytes before it puts out a group. The stream buffer passes single bytes to one of them,
 * depending on its mode.
 */
#include "spare/sdk/utilities/Base64Streams.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Modules::Vorrel::Io::Base64 {
namespace {

constexpr std::string_view Alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

} // namespace

int Base64Reader::ReadByte() {
    if (bufferLength < 8) ReadGroup();
    if (bufferLength < 8) return -1;
    bufferLength -= 8;
    // Bits of earlier bytes stay in the buffer above the current one; the mask removes them.
    return static_cast<int>(buffer >> bufferLength & 255);
}

void Base64Reader::ReadGroup() {
    bufferLength = 0;
    for (int read = 0; read < 4; ++read) {
        const int character = input.get();
        if (character < 0 && read == 0) return;
        if (character < 0) throw std::runtime_error("Unexpected end of stream.");
        const auto value = Alphabet.find(static_cast<char>(character));
        // Padding adds no bits. "TQ==" leaves 12 bits, 19 * 64 + 16 = 1232; ReadByte() returns
        // 1232 >> 4 = 77 and the last 4 bits are dropped by the next group.
        if (character == '=' && bufferLength >= 12) continue;
        if (value == Alphabet.npos) throw std::invalid_argument("Non-valid character in base64");
        buffer = buffer << 6 | static_cast<std::uint32_t>(value);
        bufferLength += 6;
    }
}

int Base64Reader::Read(char* bytes, int count) {
    for (int read = 0; read < count; ++read) {
        const int byte = ReadByte();
        if (byte < 0) return read;
        bytes[read] = static_cast<char>(byte);
    }
    return std::max(count, 0);
}

void Base64Writer::Write(std::uint8_t value) {
    isFlushed = false;
    buffer |= static_cast<std::uint32_t>(value) << (16 - 8 * bufferIndex);
    if (++bufferIndex == 3) Flush();
}

void Base64Writer::Flush() {
    if (std::exchange(isFlushed, true)) return;
    const auto groupStart = output.tellp();
    // n bytes need n + 1 characters, the rest is padding: the single byte 77 becomes "TQ==". An
    // incomplete group stays in the buffer, and the position goes back to its start, so that the
    // next flush overwrites it.
    for (int i = 0; i < 4; ++i) output.put(i <= bufferIndex ? Alphabet[buffer >> (18 - 6 * i) & 63] : '=');
    if (bufferIndex == 3)
        buffer = 0, bufferIndex = 0;
    else if (groupStart != std::ostream::pos_type(-1))
        output.seekp(groupStart);
}

std::streambuf::int_type Base64Stream::Buffer::underflow() {
    const int byte = mode == Base64StreamMode::Decode ? reader.ReadByte() : -1;
    if (byte < 0) return traits_type::eof();
    currentByte = static_cast<char>(byte);
    setg(&currentByte, &currentByte, &currentByte + 1);
    // Returns the int and not the char, so that byte 255 is not mistaken for the end, which is -1.
    return byte;
}

std::streambuf::int_type Base64Stream::Buffer::overflow(int_type byte) {
    if (mode == Base64StreamMode::Decode) return traits_type::eof();
    if (byte != traits_type::eof()) writer.Write(static_cast<std::uint8_t>(byte));
    return traits_type::not_eof(byte);
}

int Base64Stream::Buffer::sync() {
    writer.Flush();
    output.flush();
    return 0;
}

} // namespace Modules::Vorrel::Io::Base64
