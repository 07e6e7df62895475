/*
 * Reads and writes Ogg Vorbis sound. SoundClip::Load() looks only at the first and last page to
 * learn the channels, rate and length, and decodes nothing. SoundReader decodes on demand, from
 * where its last Read() ended or from the frame given to GoTo(), and SoundClip::Read() uses such a
 * reader for a single call. ToOgg() goes the other way and encodes samples in memory.
 */
#include "engine/sound/SoundClip.h"

#include "engine/app/Log.h"
#include "engine/files/Files.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <stdexcept>
#include <vorbis/vorbisenc.h>
#include <vorbis/vorbisfile.h>

namespace Engine {

namespace {

// Copies the bytes, since the offset need not suit the alignment of T. The caller must make sure
// that enough bytes are there.
template <class T>
T NumberAt(std::string_view bytes, std::size_t offset) {
    T number{};
    std::memcpy(&number, bytes.data() + offset, sizeof number);
    return number;
}

constexpr std::string_view PageMark = "OggS"; // beginning of each page of the file

} // namespace

std::shared_ptr<SoundClip> SoundClip::Load(const std::string& path) {
    try {
        const FileReader file(path);
        if (!file) throw std::runtime_error("there is no such file");
        auto clip = std::make_shared<SoundClip>();
        clip->path = path;
        clip->name = std::filesystem::path(path).stem();

        // The first page says what kind of sound it is. Each page has the number of frames up to its end.
        constexpr std::size_t firstPageSize = 58, pageHeadSize = 27, maxPageSize = 1 << 16;
        const std::string firstPage = file.Read(0, firstPageSize);
        if (firstPage.size() < firstPageSize || !firstPage.starts_with(PageMark) ||
            firstPage.substr(28, 7) != "\1vorbis")
            throw std::runtime_error("it is no Ogg Vorbis file");
        clip->channels = firstPage[39];
        clip->rate = NumberAt<std::int32_t>(firstPage, 40);
        constexpr int maxRate = 192'000; // devices play no more, and a few seconds of it would fill the memory
        // A rate of at least 1 also keeps Length() from dividing by zero.
        if (clip->channels < 1 || clip->channels > 2 || clip->rate < 1 || clip->rate > maxRate)
            throw std::runtime_error("only one or two channels can be played, at usual rates");
        // The last page is usually small.
        for (std::size_t length = 1 << 13; !clip->frames && length <= maxPageSize; length *= 8) {
            const std::string tail = file.Read(file.Size() - std::min(file.Size(), length), length);
            const std::size_t lastPage = tail.rfind(PageMark);
            if (lastPage != tail.npos && lastPage + pageHeadSize <= tail.size())
                clip->frames = NumberAt<std::uint64_t>(tail, lastPage + 6);
        }
        if (!clip->frames) throw std::runtime_error("it holds no sound");
        return clip;
    } catch (const std::exception& error) {
        Log::Error("The sound " + path + " cannot be used: " + error.what());
        return nullptr;
    }
}

std::vector<std::int16_t> SoundClip::Read(std::size_t first, std::size_t count) const {
    SoundReader reader(*this);
    if (first > 0) reader.GoTo(first);
    return reader.Read(count);
}

struct SoundReader::File {
    // Must stay declared before isOpen: members are initialized in this order, and ov_fopen()
    // fills `vorbis` while isOpen is initialized. Otherwise the braces here would wipe the opened
    // file.
    OggVorbis_File vorbis{};
    bool isOpen = false;

    explicit File(const SoundClip& clip) : isOpen(ov_fopen(clip.path.c_str(), &vorbis) == 0) {
        if (!isOpen) Log::Error("The sound " + clip.path + " is damaged");
    }
    ~File() {
        if (isOpen) ov_clear(&vorbis);
    }
};

// Keeps only a reference, so the clip must outlive the reader.
SoundReader::SoundReader(const SoundClip& clip) : clip(clip) {}
SoundReader::~SoundReader() = default;

std::vector<std::int16_t> SoundReader::Read(std::size_t count) {
    // A file that could not be opened is kept too, so the error is logged once per reader and
    // later calls return nothing.
    if (!file) file = std::make_unique<File>(clip);
    if (next && file->isOpen) ov_pcm_seek(&file->vorbis, static_cast<ogg_int64_t>(std::min(*next, clip.frames)));
    next.reset();
    // The length of the clip limits the memory, however large `count` is. For two channels, 1000
    // frames give 2000 samples, or 4000 bytes.
    std::vector<std::int16_t> samples(std::min(count, clip.frames) * static_cast<std::size_t>(clip.channels));
    auto* const to = reinterpret_cast<char*>(samples.data());
    const std::size_t size = samples.size() * sizeof samples[0];
    std::size_t bytesRead = 0;
    // One call of ov_read() gives only a small part. It returns 0 at the end and a negative number
    // on an error; what was read before is still returned.
    while (file->isOpen && bytesRead < size) {
        const long read = ov_read(&file->vorbis, to + bytesRead, static_cast<int>(size - bytesRead), 0, 2, 1, nullptr);
        if (read <= 0) break;
        bytesRead += static_cast<std::size_t>(read);
    }
    samples.resize(bytesRead / sizeof samples[0]);
    return samples;
}

std::string ToOgg(const std::vector<std::vector<double>>& channels, int rate) {
    constexpr float quality = 0.5f; // 0 to 1
    struct Encoder {
        vorbis_info info;
        vorbis_comment comment;
        // Zeroed, so that the destructor can clear these even if the setup below fails and throws.
        vorbis_dsp_state state{};
        vorbis_block block{};
        ogg_stream_state stream{};
        Encoder() {
            vorbis_info_init(&info);
            vorbis_comment_init(&comment);
            ogg_stream_init(&stream, 1);
        }
        ~Encoder() {
            ogg_stream_clear(&stream);
            vorbis_block_clear(&block);
            vorbis_dsp_clear(&state);
            vorbis_comment_clear(&comment);
            vorbis_info_clear(&info);
        }
    } encoder;
    auto& [info, comment, state, block, stream] = encoder;
    if (vorbis_encode_init_vbr(&info, static_cast<long>(channels.size()), rate, quality) != 0)
        throw std::runtime_error("A sound cannot have " + std::to_string(channels.size()) + " channels with " +
                                 std::to_string(rate) + " samples a second");
    vorbis_analysis_init(&state, &info);
    vorbis_block_init(&state, &block);

    std::string file;
    // `take` is either ogg_stream_pageout, which waits until a page is well filled, or
    // ogg_stream_flush, which hands out what is there.
    const auto write = [&](auto take) {
        for (ogg_page page; take(&stream, &page) != 0;) {
            file.append(reinterpret_cast<const char*>(page.header), static_cast<std::size_t>(page.header_len));
            file.append(reinterpret_cast<const char*>(page.body), static_cast<std::size_t>(page.body_len));
        }
    };
    ogg_packet headers[3];
    vorbis_analysis_headerout(&state, &comment, &headers[0], &headers[1], &headers[2]);
    for (ogg_packet& packet : headers) ogg_stream_packetin(&stream, &packet);
    // The sound data has to begin on a new page, so the headers are flushed.
    write(ogg_stream_flush);

    constexpr std::size_t chunk = 4096;
    // The other channels need at least as many samples as the first.
    const std::size_t frames = channels[0].size();
    // For 10000 frames the passes take 4096, 4096, 1808 and 0 frames. The pass with 0 tells the
    // encoder that the sound has ended and still fetches the remaining blocks, so the loop is left
    // only after that. By then firstFrame is 12288, hence the limit on the start of the copy.
    for (std::size_t firstFrame = 0;; firstFrame += chunk) {
        const std::size_t count = firstFrame < frames ? std::min(chunk, frames - firstFrame) : 0; // 0 marks the end
        float** const buffer = vorbis_analysis_buffer(&state, static_cast<int>(chunk));
        for (std::size_t i = 0; i < channels.size(); ++i)
            std::copy_n(channels[i].begin() + static_cast<std::ptrdiff_t>(std::min(firstFrame, frames)), count,
                        buffer[i]);
        vorbis_analysis_wrote(&state, static_cast<int>(count));
        while (vorbis_analysis_blockout(&state, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            for (ogg_packet packet; vorbis_bitrate_flushpacket(&state, &packet) != 0;) {
                ogg_stream_packetin(&stream, &packet);
                write(ogg_stream_pageout);
            }
        }
        if (count == 0) break;
    }
    write(ogg_stream_flush);
    return file;
}

} // namespace Engine
