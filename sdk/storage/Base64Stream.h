#pragma once

#include "base/Result.h"

#include <iosfwd>
#include <string>
#include <string_view>

namespace Modules::Vorrel {

/// Reads bytes from a stream of padded Base64.
class Base64Reader {
public:
    explicit Base64Reader(std::istream& input) : input(input) {}

    /// Fewer than asked for when the stream has ended.
    Base::Result<std::string> Read(std::size_t count);

private:
    std::istream& input;
    std::string bytes; // decoded and not asked for yet
};

/// Writes bytes into a stream as Base64. After Flush() the stream holds a whole text; what is written later goes on in
/// place of its padding, so the stream must be one that can go back.
class Base64Writer {
public:
    explicit Base64Writer(std::ostream& output) : output(output) {}
    Base64Writer(const Base64Writer&) = delete;
    ~Base64Writer() { Flush(); }

    void Write(std::string_view added);
    void Flush();

private:
    std::ostream& output;
    std::string bytes; // fewer than make a group
};

} // namespace Modules::Vorrel
