/*
 * Packs pictures into ASTC blocks, and stores them with their mipmaps in files whose strips are
 * compressed with zstd. ToBlocksFile() packs one level after another and halves the pixels in
 * between. OpenBlocksFile() takes only the size from the header and keeps the path as the
 * texture's name, by which ReadBlocks() finds the file later. ReadPart() reads just the strips it
 * needs, cuts out the blocks around the part and unpacks those. Unpacking borrows its codec from a
 * shared pool, while packing keeps one for each calling thread.
 */
#include "engine/drawing/Blocks.h"

#include "base/BackgroundResult.h"
#include "base/Parallel.h"
#include "engine/app/Log.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"

extern "C" {
#include <astcenc.h>
}
#include <zlib.h>

#include <algorithm>
#include <atomic>
#include <cstring>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <thread>
#include <zstd.h>

namespace Engine {

namespace {

using Pixels = std::vector<std::uint8_t>;

constexpr std::size_t BlockBytes = 16;
// Rounds up, since a block at the edge takes its full space: 7 pixels need (7 + 5) / 6 = 2 blocks.
int BlocksAlong(int pixels) { return (pixels + Blocks::Side - 1) / Blocks::Side; }
std::size_t BytesOf(int width, int height) {
    return std::size_t(BlocksAlong(width)) * std::size_t(BlocksAlong(height)) * BlockBytes;
}

// --- packing and unpacking, on all cores

using Codec = std::shared_ptr<astcenc_context>;
constexpr astcenc_swizzle IdentitySwizzle{ASTCENC_SWZ_R, ASTCENC_SWZ_G, ASTCENC_SWZ_B, ASTCENC_SWZ_A};

unsigned Cores() { return std::max(std::thread::hardware_concurrency(), 1u); }

/// Making a codec takes longer than using it.
Codec MakeCodec(unsigned flags) {
    astcenc_config config;
    // Packing and unpacking must share these settings, as a decoder with
    // ASTCENC_FLG_SELF_DECOMPRESS_ONLY reads only blocks that were packed with the same ones.
    astcenc_config_init(ASTCENC_PRF_LDR, Blocks::Side, Blocks::Side, 1, ASTCENC_PRE_FAST, flags, &config);
    astcenc_context* context = nullptr;
    if (astcenc_context_alloc(&config, Cores(), &context) != ASTCENC_SUCCESS)
        throw std::runtime_error("There is no memory for packing pictures");
    return {context, astcenc_context_free};
}

/// Decoders that wait for the next picture. Two threads cannot share one.
class Decoders {
public:
    Codec Take() {
        const std::lock_guard lock(mutex);
        // A decoder made ahead is used before a new one is made. The exchange leaves `pending`
        // empty, so that no second caller gets the same decoder.
        if (idle.empty()) return pending.HasBegun() ? std::exchange(pending, {}).Get() : Make();
        Codec codec = std::move(idle.back());
        idle.pop_back();
        return codec;
    }
    void Return(Codec codec) {
        const std::lock_guard lock(mutex);
        idle.push_back(std::move(codec));
    }
    void Free() {
        // A decoder in use is not in this list. It stays alive with its user, and comes back
        // through Return() afterwards.
        const std::lock_guard lock(mutex);
        idle.clear();
        pending = {};
    }
    void MakeAhead() {
        const std::lock_guard lock(mutex);
        if (idle.empty() && !pending.HasBegun()) pending = Base::BackgroundResult<Codec>(Make);
    }

private:
    /// A decoder that only reads our own pictures is made in a third of the time.
    static Codec Make() { return MakeCodec(ASTCENC_FLG_DECOMPRESS_ONLY | ASTCENC_FLG_SELF_DECOMPRESS_ONLY); }

    std::mutex mutex;
    std::vector<Codec> idle;
    Base::BackgroundResult<Codec> pending;
};
Decoders decoders;

// The image keeps the address of the pointer `rgba` itself, so the caller's variable must live as
// long as the image.
astcenc_image ImageOver(void*& rgba, int width, int height) {
    return {unsigned(width), unsigned(height), 1, ASTCENC_TYPE_U8, &rgba};
}

/// Calls `work(thread)` on as many threads as are worth it.
template <class Work>
void RunOnThreads(const Blocks& blocks, Work&& work) {
    // 600 x 600 pixels are 10000 blocks and get 10000 / 1000 + 1 = 11 threads, if there are as
    // many cores. MakeCodec() allowed for Cores() threads, so the thread numbers must stay below
    // that.
    const std::size_t threads = std::min<std::size_t>(Cores(), blocks.bytes.size() / BlockBytes / 1000 + 1);
    Base::InParallel(threads, [&](std::size_t thread) {
        if (work(unsigned(thread)) != ASTCENC_SUCCESS)
            throw std::runtime_error("A picture cannot be packed or unpacked");
    });
}

} // namespace

Blocks ToBlocks(const Pixels& rgba, int width, int height) {
    thread_local const Codec threadCodec = MakeCodec(0);
    // The threads below need this pointer. A lambda does not capture a thread_local variable, so
    // `threadCodec` would mean each worker's own and not the one that is reset here.
    astcenc_context* const codec = threadCodec.get();
    Blocks blocks{width, height, std::string(BytesOf(width, height), '\0')};
    auto* const to = reinterpret_cast<std::uint8_t*>(blocks.bytes.data());
    void* from = const_cast<std::uint8_t*>(rgba.data());
    astcenc_image image = ImageOver(from, width, height);
    // The codec remembers its progress in an image, so it must be reset before the next one, and
    // before any thread starts on it.
    astcenc_compress_reset(codec);
    RunOnThreads(blocks, [&](unsigned thread) {
        return astcenc_compress_image(codec, &image, &IdentitySwizzle, to, blocks.bytes.size(), thread);
    });
    return blocks;
}

Pixels ToRgba(const Blocks& blocks) {
    Codec codec = decoders.Take();
    Pixels rgba(std::size_t(blocks.width) * std::size_t(blocks.height) * 4);
    const auto* const from = reinterpret_cast<const std::uint8_t*>(blocks.bytes.data());
    void* to = rgba.data();
    astcenc_image image = ImageOver(to, blocks.width, blocks.height);
    astcenc_decompress_reset(codec.get());
    RunOnThreads(blocks, [&](unsigned thread) {
        return astcenc_decompress_image(codec.get(), from, blocks.bytes.size(), &image, &IdentitySwizzle, thread);
    });
    // Not reached if unpacking throws. The codec is then released with the local variable instead
    // of going back to the pool.
    decoders.Return(std::move(codec));
    return rgba;
}

void FreeDecoders() { decoders.Free(); }

void MakeDecoderAhead() { decoders.MakeAhead(); }

// --- files

namespace {

/// Start of a file. The picture and its mipmaps follow, the largest first. Each is stored in strips of some rows of
/// blocks, and each strip follows its packed length. So strips can be unpacked in parallel, or one alone.
struct FileHeader {
    // The header is written, read and compared as raw memory: its fields fill 4 + 2 + 2 + 4 = 12
    // bytes without gaps. Another order or size of the fields would make existing files
    // unreadable.
    char magic[4] = {'B', 'L', 'K', '2'};
    std::uint16_t width = 0, height = 0;
    std::uint32_t checksum = 0; // of the pixels from which the file was made
};

// The file does not store this number, so writing and reading must agree on it. Files made with
// another number cannot be read.
constexpr int RowsPerStrip = 32;

std::string PackStrip(std::string_view bytes) {
    constexpr int thoroughly = 19; // slow to pack, but not to unpack
    std::string packed(ZSTD_compressBound(bytes.size()), '\0');
    const std::size_t size = ZSTD_compress(packed.data(), packed.size(), bytes.data(), bytes.size(), thoroughly);
    if (ZSTD_isError(size)) throw std::runtime_error("A picture cannot be packed");
    packed.resize(size);
    return packed;
}

FileHeader HeaderOf(const Texture& picture) {
    FileHeader header;
    header.width = static_cast<std::uint16_t>(picture.width);
    header.height = static_cast<std::uint16_t>(picture.height);
    header.checksum = static_cast<std::uint32_t>(crc32_z(0, picture.Pixels().data(), picture.Pixels().size()));
    return header;
}

std::optional<FileHeader> ReadHeader(const std::string& path) {
    const std::string start = FileReader(path).Read(0, sizeof(FileHeader));
    FileHeader header;
    if (start.size() < sizeof header || std::memcmp(start.data(), header.magic, sizeof header.magic) != 0) return {};
    std::memcpy(&header, start.data(), sizeof header);
    return header;
}

/// Each new pixel is the mean of four.
Pixels Halve(const Pixels& from, int width, int height) {
    Pixels to;
    to.reserve(from.size() / 4 + 4);
    const auto pixel = [&](int x, int y) {
        // The limits matter for a side of 1 pixel, which is then used twice. Of a longer odd side
        // the last row or column is left out: 5 columns become 2, made from columns 0 to 3.
        return &from[(std::size_t(std::min(y, height - 1)) * std::size_t(width) + std::size_t(std::min(x, width - 1))) *
                     4];
    };
    for (int y = 0; y < std::max(height / 2, 1); ++y)
        for (int x = 0; x < std::max(width / 2, 1); ++x) {
            const std::uint8_t* const corners[] = {pixel(x * 2, y * 2), pixel(x * 2 + 1, y * 2),
                                                   pixel(x * 2, y * 2 + 1), pixel(x * 2 + 1, y * 2 + 1)};
            // Adding 2 rounds to the nearest value: 10, 11, 11 and 11 give 45 / 4 = 11 instead of
            // 10.
            for (int i = 0; i < 4; ++i)
                to.push_back(
                    static_cast<std::uint8_t>((corners[0][i] + corners[1][i] + corners[2][i] + corners[3][i] + 2) / 4));
        }
    return to;
}

} // namespace

std::string ToBlocksFile(const Texture& picture) {
    const FileHeader header = HeaderOf(picture);
    std::string file(reinterpret_cast<const char*>(&header), sizeof header);
    Pixels pixels = picture.Pixels();
    for (int width = picture.width, height = picture.height;;) {
        const Blocks blocks = ToBlocks(pixels, width, height);
        const std::size_t stripBytes = BytesOf(width, 1) * RowsPerStrip;
        // 300 x 200 pixels are 50 x 34 blocks, or 27200 bytes. A strip takes 50 * 16 * 32 = 25600
        // bytes, so there are two, the second with only 1600.
        std::vector<std::string> packed((blocks.bytes.size() + stripBytes - 1) / stripBytes);
        Base::InParallel(packed.size(), [&](std::size_t i) {
            packed[i] = PackStrip(std::string_view(blocks.bytes).substr(i * stripBytes, stripBytes));
        });
        for (const std::string& packedStrip : packed) {
            const auto size = static_cast<std::uint32_t>(packedStrip.size());
            file.append(reinterpret_cast<const char*>(&size), sizeof size) += packedStrip;
        }
        if (width == 1 && height == 1) return file;
        pixels = Halve(pixels, width, height);
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
}

bool IsBlocksFileOf(const std::string& path, const Texture& picture) {
    const auto header = ReadHeader(path);
    const FileHeader wanted = HeaderOf(picture);
    // Compares the size and the checksum of the pixels, not the strips, so nothing has to be
    // packed for it.
    return header && std::memcmp(&*header, &wanted, sizeof wanted) == 0;
}

Base::Result<std::shared_ptr<Texture>> OpenBlocksFile(const std::string& path) {
    const auto header = ReadHeader(path);
    if (!header || !header->width || !header->height || std::max(header->width, header->height) > Texture::LargestSide)
        return Base::Error{"this is no picture in blocks", path};
    auto texture = std::make_shared<Texture>(header->width, header->height, Texture::Format::Blocks);
    // ReadBlocks() opens the file by this name, so it must stay the path.
    texture->name = path;
    return texture;
}

constexpr int StripHeight = RowsPerStrip * Blocks::Side;

/// Reads only the strips that contain the rows of pixels from `bottom` up to `top`. The result begins with a whole
/// strip. Rows are those of the largest level, so a part of them can be read with `maxLevels` = 1 only.
static Base::Result<std::vector<Blocks>> ReadBlocks(const Texture& picture, int maxLevels, int bottom, int top) {
    const FileReader file(picture.name);
    if (!file) return Base::Error{"the file cannot be read", picture.name};
    struct Strip {
        std::string packed;
        std::size_t level, offset, size;
    };
    std::vector<Strip> strips;
    std::vector<Blocks> levels;
    std::size_t fileOffset = sizeof(FileHeader), unpackedBytes = 0;
    for (int width = picture.width, height = picture.height; std::ssize(levels) < maxLevels;) {
        const std::size_t levelBytes = BytesOf(width, height), stripBytes = BytesOf(width, 1) * RowsPerStrip;
        // Pixel rows 200 to 209 lie in strip 200 / 192 = 1, so `from` is one strip and `to` is
        // two. When all rows are wanted, `to` ends at the size of each level.
        const std::size_t from = std::size_t(bottom / StripHeight) * stripBytes,
                          to = std::min(levelBytes, std::size_t((top - 1) / StripHeight + 1) * stripBytes);
        // The height stays that of the whole level even if only some strips are read. CutOut()
        // relies on the width alone.
        levels.push_back({width, height, std::string(to - from, '\0')});
        for (std::size_t offset = 0; offset < levelBytes; offset += stripBytes) {
            std::uint32_t size = 0;
            const std::string sizeBytes = file.Read(fileOffset, sizeof size);
            if (sizeBytes.size() == sizeof size) std::memcpy(&size, sizeBytes.data(), sizeof size);
            // Nothing lists where strips begin, so the lengths of unwanted ones must be read as
            // well. A length that cannot be read stays 0 and counts as damage.
            fileOffset += sizeof size + size;
            if (!size || fileOffset > file.Size()) return Base::Error{"the picture is damaged", picture.name};
            if (offset < from || offset >= to) continue;
            strips.push_back({file.Read(fileOffset - size, size), levels.size() - 1, offset - from,
                              std::min(stripBytes, levelBytes - offset)});
            unpackedBytes += strips.back().size;
        }
        if (width == 1 && height == 1) break;
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
    std::atomic<bool> isIntact = true;
    const std::size_t threads = unpackedBytes / (1 << 18) + 1; // as many as are worth it
    const auto unpack = [&](std::size_t i) {
        const auto& [packed, level, offset, size] = strips[i];
        // Strips fill separate ranges, so the threads need no lock here. An error code of zstd
        // differs from `size` too, so one comparison finds both errors and wrong lengths.
        if (ZSTD_decompress(&levels[level].bytes[offset], size, packed.data(), packed.size()) != size) isIntact = false;
    };
    Base::InParallel(strips.size(), unpack, std::min<std::size_t>(threads, Cores()));
    if (!isIntact) return Base::Error{"the picture is damaged", picture.name};
    return levels;
}

Base::Result<std::vector<Blocks>> ReadBlocks(const Texture& picture, int maxLevels) {
    return ReadBlocks(picture, maxLevels, 0, picture.height);
}

namespace {

/// Returns the blocks that contain this part.
Blocks CutOut(const Blocks& blocks, int x, int y, int width, int height) {
    const int left = x / Blocks::Side, bottom = y / Blocks::Side;
    // For x = 10 and width = 5, `left` is 1 and there are 3 - 1 = 2 columns, which cover the
    // pixels 6 to 17.
    const int columns = BlocksAlong(x + width) - left, rows = BlocksAlong(y + height) - bottom;
    Blocks part{columns * Blocks::Side, rows * Blocks::Side, {}};
    const std::size_t rowBytes = BytesOf(blocks.width, 1);
    for (int row = 0; row < rows; ++row)
        part.bytes += blocks.bytes.substr(std::size_t(bottom + row) * rowBytes + std::size_t(left) * BlockBytes,
                                          std::size_t(columns) * BlockBytes);
    return part;
}

} // namespace

std::shared_ptr<Texture> ReadPart(const Texture& picture, int x, int y, int width, int height) {
    if (x < 0 || y < 0 || x + width > picture.width || y + height > picture.height)
        throw std::invalid_argument("The part to be copied lies outside the picture");
    auto part = std::make_shared<Texture>(width, height);
    const auto copy = [&](const Pixels& from, int rowLength, int left, int bottom) {
        const auto to = part->ChangePixels();
        const std::size_t row = std::size_t(width) * 4;
        for (int i = 0; i < height; ++i)
            std::copy_n(&from[(std::size_t(bottom + i) * std::size_t(rowLength) + std::size_t(left)) * 4], row,
                        &to[std::size_t(i) * row]);
    };
    if (picture.format != Texture::Format::Blocks) {
        copy(picture.Pixels(), picture.width, x, y);
    } else if (const auto levels = ReadBlocks(picture, 1, y, y + height)) {
        // The blocks begin with a whole strip, so y = 200 is row 200 % 192 = 8 in them. CutOut()
        // starts at the block row of pixel 6, and the copy skips 200 % 6 = 2 more rows. This works
        // because StripHeight is a multiple of the block side.
        const Blocks blocks = CutOut(levels->front(), x, y % StripHeight, width, height);
        copy(ToRgba(blocks), blocks.width, x % Blocks::Side, y % Blocks::Side);
    } else {
        // The caller still gets a texture of the wanted size, but nothing is copied into it.
        Log::Error(levels.GetError().ToText());
    }
    return part;
}

} // namespace Engine
