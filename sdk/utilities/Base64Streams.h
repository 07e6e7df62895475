#pragma once

#include <cstdint>
#include <istream>
#include <ostream>
#include <string_view>

/// Base64 piece by piece, for what is too large to be held. Whole texts: engine/files/Base64.h.
namespace Modules::Vorrel::Io::Base64 {

/// Line ends and other blanks are no Base64.
class Base64Reader {
public:
    /// The stream has to stay.
    explicit Base64Reader(std::istream& input) : input(input) {}

    /// -1 at the end. Throws for what is no Base64, and when it breaks off.
    int ReadByte();
    /// Answers how many there were.
    int Read(char* bytes, int count);

private:
    void ReadGroup();

    std::istream& input;
    std::uint32_t buffer = 0;
    int bufferLength = 0; // bits
};

/// After a flush, and after its end, the stream holds whole Base64. To write on after one, it has to be able to go back
/// over the signs that have filled it up.
class Base64Writer {
public:
    explicit Base64Writer(std::ostream& output) : output(output) {}
    Base64Writer(const Base64Writer&) = delete;
    ~Base64Writer() { Flush(); }

    void Write(std::uint8_t value);
    void Write(std::string_view bytes) {
        for (const char byte : bytes) Write(static_cast<std::uint8_t>(byte));
    }
    void Flush();

private:
    std::ostream& output;
    std::uint32_t buffer = 0;
    int bufferIndex = 0; // bytes that wait for others
    bool isFlushed = true;
};

} // namespace Modules::Vorrel::Io::Base64
