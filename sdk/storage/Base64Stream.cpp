#include "sdk/storage/Base64Stream.h"

#include "engine/files/Base64.h"

#include <istream>
#include <ostream>

namespace Modules::Vorrel {

Base::Result<std::string> Base64Reader::Read(std::size_t count) {
    while (bytes.size() < count) {
        char group[4];
        input.read(group, sizeof group);
        if (input.gcount() == 0) break;
        if (input.gcount() < 4) return Base::Error{"Unexpected end of stream.", ""};
        const auto decoded = Engine::FromBase64({group, sizeof group});
        if (!decoded) return Base::Error{"Non-valid character in base64", ""};
        bytes += *decoded;
    }
    std::string read = bytes.substr(0, count);
    bytes.erase(0, count);
    return read;
}

void Base64Writer::Write(std::string_view added) {
    bytes += added;
    const std::size_t whole = bytes.size() - bytes.size() % 3;
    output << Engine::ToBase64(std::string_view(bytes).substr(0, whole));
    bytes.erase(0, whole);
}

void Base64Writer::Flush() {
    if (!bytes.empty()) {
        const auto position = output.tellp();
        output << Engine::ToBase64(bytes);
        output.seekp(position);
    }
    output.flush();
}

} // namespace Modules::Vorrel
