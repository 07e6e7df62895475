#pragma once

#include <cstdint>
#include <istream>
#include <ostream>
#include <string_view>

// Base64 piece by piece, for data that is too large for memory. For whole texts use engine/files/Base64.h.
namespace Modules::Vorrel::Io::Base64 {

/// Decodes Base64 from a stream. Line breaks and blanks are not allowed.
class Base64Reader {
public:
    /// The stream must outlive the reader.
    explicit Base64Reader(std::istream& input) : input(input) {}

    /// Returns -1 at the end. Throws for invalid characters, and if the data is incomplete.
    int ReadByte();
    /// Returns the number of bytes that were read.
    int Read(char* bytes, int count);

private:
    void ReadGroup();

    std::istream& input;
    std::uint32_t buffer = 0;
    int bufferLength = 0; // bits
};

/// Encodes bytes to a stream. After Flush(), and after its destruction, the stream holds complete Base64 with padding.
/// Bytes that are written after a flush replace the padding, which needs a seekable stream: its position stays before
/// an incomplete group. Code that then writes something else to the stream must go to its end first.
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
    int bufferIndex = 0; // bytes in the buffer
    bool isFlushed = true;
};

enum class Base64StreamMode { Encode, Decode };

/// Reader and writer as a std::iostream. `base` holds the Base64; plain bytes are written to this stream (Encode) or
/// read from it (Decode). The other direction fails, and so does invalid Base64.
class Base64Stream final : public std::iostream {
public:
    Base64Stream(std::streambuf& base, Base64StreamMode mode) : std::iostream(nullptr), buffer(base, mode) {
        rdbuf(&buffer);
    }

private:
    struct Buffer final : std::streambuf {
        Buffer(std::streambuf& base, Base64StreamMode mode) : mode(mode), input(&base), output(&base) {}
        int_type underflow() override;
        int_type overflow(int_type byte) override;
        int sync() override;

        const Base64StreamMode mode;
        std::istream input;
        std::ostream output;
        Base64Reader reader{input};
        Base64Writer writer{output};
        char currentByte = 0;
    } buffer;
};

} // namespace Modules::Vorrel::Io::Base64
