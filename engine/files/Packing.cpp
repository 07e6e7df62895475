/*
 * Packs and unpacks data in memory with zlib, as declared in Files.h. Pack() knows an upper bound
 * for its result and works in one step, while Unpack() can't know the final size and lets its
 * buffer grow up to a limit.
 */
#include "engine/files/Files.h"

#include <zlib.h>

#include <algorithm>
#include <stdexcept>

namespace Engine {

namespace {

constexpr int MaxWindowBits = 15;                 // for a window of 32 KB
constexpr int GzipFormat = 16, DetectFormat = 32; // added to the window bits to choose the format

// The stream only points to the input, which must outlive it. zlib doesn't write there, but its
// field isn't const.
z_stream StreamOver(std::string_view input) {
    z_stream stream{};
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(input.data()));
    stream.avail_in = static_cast<uInt>(input.size());
    return stream;
}

} // namespace

std::string Pack(std::string_view content, Packing packing) {
    z_stream stream = StreamOver(content);
    const int windowBits = MaxWindowBits + (packing == Packing::Gzip ? GzipFormat : 0);
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, windowBits, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::runtime_error("There is no memory for packing");
    // With room for the largest possible result, a single deflate() with Z_FINISH reaches the end.
    // The string is then cut to what was written.
    std::string packed(deflateBound(&stream, content.size()), '\0');
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

std::optional<std::string> Unpack(std::string_view packed, std::size_t maxSize) {
    z_stream stream = StreamOver(packed);
    if (inflateInit2(&stream, MaxWindowBits + DetectFormat) != Z_OK) return {};
    std::string content;
    int status = Z_OK;
    while (status == Z_OK && content.size() < maxSize) {
        const std::size_t sizeBefore = content.size();
        // The buffer at least doubles, so large data needs few rounds. For 100 packed bytes it
        // first gets 100 * 2 + 64 = 264 bytes, then 528, then 1056, but at most `maxSize`.
        content.resize(std::min(maxSize, sizeBefore + std::max<std::size_t>(sizeBefore, packed.size() * 2 + 64)));
        stream.next_out = reinterpret_cast<Bytef*>(content.data() + sizeBefore);
        stream.avail_out = static_cast<uInt>(content.size() - sizeBefore);
        status = inflate(&stream, Z_NO_FLUSH);
        // Cuts off the unused part, so that the next round continues right behind the bytes
        // already unpacked.
        content.resize(stream.total_out);
    }
    inflateEnd(&stream);
    // Only the end of the stream, where zlib has compared the checksum, counts as success. Input
    // that was cut off and output that reaches the limit too early both end the loop with another
    // status.
    if (status != Z_STREAM_END) return {};
    return content;
}

} // namespace Engine
