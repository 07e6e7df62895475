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

enum class Base64StreamMode { Encode, Decode };

/// The two as a stream, for who takes nothing else. What is written to it or read from it is plain, `base` holds
/// Base64. The other way round it fails, and so it does where `base` holds something else.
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
        char last = 0;
    } buffer;
};

} // namespace Modules::Vorrel::Io::Base64
