/*
 * Holds two independent ways to pack pictures. The free functions Compress and Decompress lose a
 * little: they turn colours into brightness and two colour differences, transform these into
 * wavelets, and round them to codes of one byte. The class Image only reorders its bytes, and its
 * state follows from which of its buffers are filled. Each packing step has a counterpart that
 * must visit the values in the same order and with the same constants.
 */
#include "minigames/framework/data/ImageCompression.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Texture.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace QuonMinigames::ImageCompression {

namespace {

// Codes 0 to 254 stand for -127 to 127, so 5 is stored as 132. A larger value such as 200 is
// stored as Escape, and the number itself follows after all the codes.
constexpr int Levels = 6, Escape = 255, Zero = 127;
// Indexed by level, from the finest details at 0 to the coarsest. Both are doubled for Cr and Cb.
// Compress divides by the same numbers by which Decompress multiplies, so data already stored
// depend on them.
constexpr int Dividers[Levels] = {48, 32, 16, 16, 24, 24}, Thresholds[Levels] = {24, 32, 24, 24, 24, 24};
constexpr int Luma = 2; // the planes are Cr, Cb and Y

struct Waves {
    int width, height;
    std::array<std::vector<float>, 3> planes{};

    Waves(int width, int height) : width(width), height(height) {
        for (auto& plane : planes) plane.resize(std::size_t(width) * std::size_t(height));
    }
    float& At(int channel, int x, int y) { return planes[std::size_t(channel)][std::size_t(y * width + x)]; }
};

/// Weights for the wavelet transform of one line. In each of its four steps, every second value gets a weighted sum of
/// its neighbours. Then low and high frequencies are separated.
constexpr float LiftingWeights[] = {-1.586134342f, -0.05298011854f, 0.8829110762f, 0.4435068522f}, Scale = 1.149604398f;

// Changes every second value from `first` on and reads only the ones between, which stay as they
// are. That is why the same call with the negative weight undoes it. At either end the only
// neighbour counts twice. The line needs at least two values.
void Lift(std::vector<float>& line, std::size_t first, float weight) {
    const std::size_t last = line.size() - 1;
    for (std::size_t i = first; i <= last; i += 2)
        line[i] += weight * (line[i == 0 ? 1 : i - 1] + line[i == last ? last - 1 : i + 1]);
}

// The length must be even. Forward, the even places go to the first half as low frequencies and
// the odd ones to the second half as high ones. The inverse first puts them back in turn: of four
// values, the one at 2 returns to place 1.
void TransformLine(std::vector<float>& line, bool isInverse) {
    const std::size_t half = line.size() / 2;
    std::vector<float> input = line;
    if (isInverse) {
        for (std::size_t i = 0; i < half; ++i) {
            line[2 * i] = input[i] / Scale;
            line[2 * i + 1] = input[half + i] * Scale;
        }
        // Runs the steps 3, 2, 1, 0: the last one done must be the first one undone.
        for (std::size_t step = 4; step-- > 0;) Lift(line, step % 2 ? 0 : 1, -LiftingWeights[step]);
        return;
    }
    for (std::size_t step = 0; step < 4; ++step) Lift(input, step % 2 ? 0 : 1, LiftingWeights[step]);
    for (std::size_t i = 0; i < half; ++i) {
        line[i] = input[2 * i] * Scale;
        line[half + i] = input[2 * i + 1] / Scale;
    }
}

void TransformRegion(Waves& waves, int channel, int width, int height, bool isInverse) {
    for (int pass = 0; pass < 2; ++pass) {
        // Forward, the rows come first and then the columns; the inverse takes the columns first.
        const bool isRows = (pass == 0) != isInverse;
        std::vector<float> line(std::size_t(isRows ? width : height));
        for (int i = 0; i < (isRows ? height : width); ++i) {
            const auto at = [&](std::size_t j) -> float& {
                return isRows ? waves.At(channel, int(j), i) : waves.At(channel, i, int(j));
            };
            // The line is copied out and back, because the values of a column don't lie side by
            // side in the plane.
            for (std::size_t j = 0; j < line.size(); ++j) line[j] = at(j);
            TransformLine(line, isInverse);
            for (std::size_t j = 0; j < line.size(); ++j) at(j) = line[j];
        }
    }
}

/// Calls `change` for the high frequencies of a level.
template <class Change>
void ForDetails(Waves& waves, int channel, int width, int height, Change change) {
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (x >= width / 2 || y >= height / 2) change(waves.At(channel, x, y));
}

/// Calls `visit` once for each value, from low to high frequencies, as they are stored.
template <class Visit>
void ForAllInOrder(Waves& waves, Visit visit) {
    const auto band = [&](int fromX, int fromY, int toX, int toY) {
        for (int channel = 0; channel < 3; ++channel)
            for (int y = fromY; y < toY; ++y)
                for (int x = fromX; x < toX; ++x) visit(waves.At(channel, x, y));
    };
    // Compress and Decompress both rely on this order, as nothing in the data tells where a value
    // belongs. At 64 x 64, level 5 covers 2 x 2 values: one low one, then two from the right half
    // and one from the lower left part, for each channel. Every further level adds the three
    // quarters around what has been visited.
    for (int level = Levels - 1; level >= 0; --level) {
        const int width = waves.width >> level, height = waves.height >> level;
        if (level == Levels - 1) band(0, 0, width / 2, height / 2);
        band(width / 2, 0, width, height);
        band(0, height / 2, width / 2, height);
    }
}

std::uint8_t ToByte(float value) { return std::uint8_t(std::clamp(value, 0.0f, 255.0f)); }

} // namespace

std::vector<std::uint8_t> Compress(const Planes& bgr, int width, int height) {
    Waves waves(width, height);
    for (std::size_t i = 0; i < bgr[0].size(); ++i) {
        const float blue = bgr[0][i], green = bgr[1][i], red = bgr[2][i];
        // Equal blue, green and red cancel out in both colour differences: any grey gives 0.85 *
        // 128 = 108.8 there. Their details then become zeros.
        waves.planes[2][i] = 0.114f * blue + 0.587f * green + 0.299f * red;
        waves.planes[1][i] = 0.85f * (0.5f * blue - 0.3313f * green - 0.1687f * red + 128);
        waves.planes[0][i] = 0.85f * (0.5f * red - 0.4187f * green - 0.0813f * blue + 128);
    }
    for (int channel = 0; channel < 3; ++channel)
        for (int level = 0; level < Levels; ++level) {
            // Each level transforms only the quarter of low frequencies that the level before has
            // left in the corner. Six halvings are the reason why the sides must be multiples of
            // 64.
            TransformRegion(waves, channel, width >> level, height >> level, false);
            const float chromaFactor = channel == Luma ? 1 : 2;
            ForDetails(waves, channel, width >> level, height >> level, [=](float& wave) {
                const float rounded = std::nearbyint(wave);
                // For brightness at level 0, a wave of 23 is below 24 and vanishes, while 100
                // becomes 100 / 48 = 2.08, is stored as 2 and comes back as 96. The low
                // frequencies of the last level are never divided, only rounded.
                const bool isSmall = std::abs(rounded) < chromaFactor * float(Thresholds[level]);
                wave = isSmall ? 0 : rounded / (chromaFactor * float(Dividers[level]));
            });
        }
    DataWorking::DataWriter codes(bgr[0].size() * 3), largeValues;
    ForAllInOrder(waves, [&](float wave) {
        const int rounded = int(std::nearbyint(wave));
        const bool fits = std::abs(rounded) <= Zero;
        codes.AddBytes(std::array{std::uint8_t(fits ? rounded + Zero : Escape)});
        if (!fits) largeValues.Add(std::int16_t(rounded));
    });
    // The large values go to the end, so that the codes keep a fixed length of three bytes per
    // pixel and Decompress knows where the large ones begin.
    codes.AddBytes(largeValues.AsBytesArray());
    return codes.AsBytesArray();
}

Planes Decompress(const std::vector<std::uint8_t>& compressed, int width, int height) {
    Waves waves(width, height);
    // Two readers run over the same bytes: one through the codes, the other from behind them
    // through the large values. It moves on only when an Escape turns up.
    DataWorking::DataReader codes(compressed), largeValues(compressed);
    largeValues.ReadBytes(width * height * 3);
    ForAllInOrder(waves, [&](float& wave) {
        const int code = codes.ReadByte();
        wave = float(code == Escape ? largeValues.ReadInt16() : code - Zero);
    });
    // Goes from the coarsest level to the finest, since each inverse transform restores the low
    // quarter that the next one needs. The details must have their full size again before that, as
    // the transform mixes them with the low frequencies.
    for (int channel = 0; channel < 3; ++channel)
        for (int level = Levels - 1; level >= 0; --level) {
            const float divider = float(Dividers[level]) * (channel == Luma ? 1 : 2);
            ForDetails(waves, channel, width >> level, height >> level, [=](float& wave) { wave *= divider; });
            TransformRegion(waves, channel, width >> level, height >> level, true);
        }
    Planes bgr;
    for (std::size_t i = 0; i < waves.planes[0].size(); ++i) {
        const float y = waves.planes[2][i], cb = waves.planes[1][i] / 0.85f - 128,
                    cr = waves.planes[0][i] / 0.85f - 128;
        bgr[0].push_back(ToByte(y + 1.772f * cb));
        bgr[1].push_back(ToByte(y - 0.34414f * cb - 0.71414f * cr));
        bgr[2].push_back(ToByte(y + 1.402f * cr));
    }
    return bgr;
}

/// Returns the texture itself, or a copy with pixels if it is a render target.
static std::shared_ptr<const Engine::Texture> WithPixels(const Engine::Texture& texture) {
    if (texture.format == Engine::Texture::Format::Target)
        if (const auto* device = Engine::App().drawing.Device()) return device->Read(texture);
    // This pointer owns nothing, so it is valid only as long as the caller's texture. A render
    // target also ends up here when there is no device.
    return {std::shared_ptr<void>(), &texture};
}

Image::Image(const Engine::Texture& texture) : width(texture.width), height(texture.height) {
    const auto readable = WithPixels(texture);
    const auto& pixels = readable->Pixels();
    for (std::size_t i = 0; i + 3 < pixels.size(); i += 4) {
        for (std::size_t channel = 0; channel < 3; ++channel) data[channel].push_back(pixels[i + channel]);
        alphaData.push_back(pixels[i + 3]);
    }
}

Image::State Image::CurrentState() const {
    // Unpacked planes take precedence. A picture with neither kind of data, such as a new one, is
    // Unknown.
    return !data[0].empty() ? State::ReadyUnpacked : !packedData.empty() ? State::Packed : State::Unknown;
}

// Keeps every byte and the total size; only the order of the colours changes. A plane with the
// rows a b and c d is stored as a c b d. Alpha moves over in its old order. Emptying the planes is
// what switches the state to Packed.
void Image::Compress() {
    if (CurrentState() != State::ReadyUnpacked) return;
    packedData.clear();
    for (const Plane& plane : data) // column by column
        for (int x = 0; x < width; ++x)
            for (int y = 0; y < height; ++y) packedData.push_back(plane[std::size_t(y * width + x)]);
    packedAlphaData = std::exchange(alphaData, {});
    data = {};
}

void Image::Decompress() {
    if (CurrentState() != State::Packed) return;
    // Runs on through all three planes without starting again, so packedData must hold exactly
    // width * height * 3 bytes, as Compress and Read provide.
    auto next = packedData.begin();
    for (Plane& plane : data) {
        plane.resize(std::size_t(width * height));
        for (int x = 0; x < width; ++x)
            for (int y = 0; y < height; ++y) plane[std::size_t(y * width + x)] = *next++;
    }
    packedData.clear();
    alphaData = std::exchange(packedAlphaData, {});
}

std::shared_ptr<Engine::Texture> Image::GetTexture() const {
    auto texture = std::make_shared<Engine::Texture>(width, height);
    const auto pixels = texture->ChangePixels();
    // Works on unpacked planes only. In the packed state alphaData is empty and nothing is copied,
    // so Decompress must come first.
    for (std::size_t i = 0; i < alphaData.size(); ++i) {
        for (std::size_t channel = 0; channel < 3; ++channel) pixels[i * 4 + channel] = data[channel][i];
        pixels[i * 4 + 3] = alphaData[i];
    }
    return texture;
}

std::shared_ptr<Engine::Texture> Image::GetDownscaled(const Engine::Texture& texture, int downScale) const {
    if (downScale < 1) throw std::invalid_argument("The factor for scaling down must be at least 1");
    const auto readable = WithPixels(texture);
    const auto& pixels = readable->Pixels();
    if (pixels.empty()) throw std::invalid_argument("The texture has no pixels to scale down");
    // The size comes from this picture and not from the given texture, which is stretched if its
    // proportions differ. Even a large factor leaves one pixel on each side.
    auto scaled = std::make_shared<Engine::Texture>(std::max(width / downScale, 1), std::max(height / downScale, 1));
    auto to = scaled->ChangePixels().begin();
    for (int y = 0; y < scaled->height; ++y)
        for (int x = 0; x < scaled->width; ++x)
            for (int channel = 0; channel < 4; ++channel) {
                // Each new pixel is the average of the area it covers. From 100 columns to 30,
                // column 1 covers 3 to 5, as 100 / 30 = 3 and 200 / 30 = 6. If the texture is
                // smaller than the result, the area can be empty; the loops then still take one
                // pixel, so `count` is never 0.
                const int left = x * texture.width / scaled->width, right = (x + 1) * texture.width / scaled->width;
                const int bottom = y * texture.height / scaled->height, top = (y + 1) * texture.height / scaled->height;
                int sum = 0, count = 0;
                for (int j = bottom; j < std::max(top, bottom + 1); ++j)
                    for (int i = left; i < std::max(right, left + 1); ++i, ++count)
                        sum += pixels[std::size_t((j * texture.width + i) * 4 + channel)];
                *to++ = std::uint8_t(sum / count);
            }
    return scaled;
}

void Image::Write(DataWorking::DataWriter& writer) const {
    for (int planes = 0; planes < 3; ++planes) writer.AddAll({width, height}); // picture, colours, alpha
    // An unpacked picture would write two empty lists here, so Compress has to be called before.
    for (const auto* bytes : {&packedData, &packedAlphaData}) writer.AddList(std::optional(*bytes));
}

void Image::Read(DataWorking::DataReader& reader) {
    const auto sizes = reader.ReadArray<std::int32_t>(6);
    // All six numbers must be read to reach the lists, though only the first two are used.
    width = sizes[0];
    height = sizes[1];
    packedData = reader.ReadList<std::uint8_t>().value_or(std::vector<std::uint8_t>());
    packedAlphaData = reader.ReadList<std::uint8_t>().value_or(std::vector<std::uint8_t>());
    const bool isConsistent = width > 0 && height > 0 && width <= Engine::Texture::LargestSide &&
                              height <= Engine::Texture::LargestSide &&
                              packedData.size() == std::size_t(width) * std::size_t(height) * 3 &&
                              packedAlphaData.size() * 3 == packedData.size();
    if (!isConsistent && PackedDataSize() > 0) throw std::out_of_range("The size of the picture does not fit its data");
    // CurrentState looks at the unpacked planes first, so old ones would hide what has just been
    // read.
    data = {};
    alphaData.clear();
}

} // namespace QuonMinigames::ImageCompression
