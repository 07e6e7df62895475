/*
 * Converts between bytes and Base64 text with the block functions of OpenSSL, which work on whole
 * groups of three bytes and four characters. The code around them works out the buffer sizes,
 * corrects the length for the padding, and checks the text before it is decoded. FromBase64()
 * reads what ToBase64() writes, but rejects the '-' and '_' of ToBase64Url().
 */
#include "engine/files/Base64.h"

#include <openssl/evp.h>

#include <algorithm>

namespace Engine {

namespace {

const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

bool IsDigit(char c) {
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '+' || c == '/';
}

} // namespace

std::string ToBase64(std::string_view bytes) {
    // Each group of three bytes, even an incomplete one, becomes four characters: 4 bytes give (4
    // + 2) / 3 * 4 = 8, plus 1 for the zero. The returned length doesn't count that zero, so
    // resize() cuts it off.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0'); // the library adds a zero at the end
    text.resize(static_cast<std::size_t>(EVP_EncodeBlock(Bytes(text), Bytes(bytes), static_cast<int>(bytes.size()))));
    return text;
}

std::string ToBase64Url(std::string_view bytes) {
    std::string text = ToBase64(bytes);
    std::erase(text, '=');
    std::ranges::replace(text, '+', '-');
    std::ranges::replace(text, '/', '_');
    return text;
}

std::optional<std::string> FromBase64(std::string_view text) {
    const std::size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    // The library would skip blanks around the text, so each character before the padding is
    // checked here. "====" fails as well, because at most two '=' count as padding.
    if (text.size() % 4 != 0 || !std::all_of(text.begin(), text.end() - static_cast<long>(padding), IsDigit)) return {};
    std::string bytes(text.size() / 4 * 3, '\0');
    if (EVP_DecodeBlock(Bytes(bytes), Bytes(text), static_cast<int>(text.size())) < 0) return {};
    // The library decodes padding as zero bytes. "QQ==" yields 3 bytes, of which 3 - 2 = 1
    // remains, the letter A.
    bytes.resize(bytes.size() - padding);
    return bytes;
}

} // namespace Engine
