/*
 * Packs a picture with loss: blue, green and red become one brightness and two colour planes, six
 * levels of filtering split each into a coarse part and details, and small details are zeroed
 * while the others are divided down. Each value becomes a one-byte code in a fixed order, and
 * values that don't fit follow behind the codes in two bytes each. Decompress runs the same stages
 * backwards, so both depend on the same tables, scales and order: if one of these changes,
 * pictures that are already packed come back wrong.
 */
#include "minigames/framework/data/Compressor.h"

#include "base/Numbers.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace QuonMinigames {

namespace {

// Dividers and Thresholds need an entry for each level, finest first; a missing divider would be
// 0. The smallest side follows from this number too.
constexpr int Levels = 6;
// For brightness; colours are treated half as carefully.
constexpr int Dividers[Levels] = {48, 32, 16, 16, 24, 24}, Thresholds[Levels] = {24, 32, 24, 24, 24, 24};
constexpr double BrightnessScale = 1, ColorScale = 0.85;

// The steps of the wave: each half of a line is changed by what its neighbours of the other half are.
constexpr float Steps[] = {-1.586134342f, -0.05298011854f, 0.8829110762f, 0.4435068522f};
constexpr float Scale = 1.149604398f;

/// One plane: values column by column.
struct Plane {
    // Both must stand before `values`, whose initializer uses them.
    int width, height;
    std::vector<double> values = std::vector<double>(std::size_t(width) * std::size_t(height));

    double& At(int x, int y) { return values[std::size_t(x) * std::size_t(height) + std::size_t(y)]; }
};

/// Adds to every other value, from the first or the second one on, its two neighbours; at the ends one counts twice.
void Lift(std::vector<double>& line, bool odd, double factor) {
    // A pass reads only the half that it doesn't change, so it works in place, and the same pass
    // with the negated factor undoes it. The line needs two values or more; the shortest here has
    // 64 >> 5 = 2.
    const std::size_t count = line.size();
    for (std::size_t i = odd ? 1 : 0; i < count; i += 2) {
        const double before = line[i > 0 ? i - 1 : i + 1], after = line[i + 1 < count ? i + 1 : i - 1];
        line[i] += factor * (before + after);
    }
}

// Leaves the smoothed line at the even places and the differences at the odd ones, then sorts them
// into two halves, so that the next level finds its input in one piece. In a line of 8, value 2
// goes to place 1 and value 3 to place 1 + 4 = 5.
void Transform(std::vector<double>& line) {
    for (std::size_t i = 0; i < std::size(Steps); ++i) Lift(line, i % 2 == 0, Steps[i]);
    std::vector<double> sorted(line.size());
    for (std::size_t i = 0; i < line.size(); ++i)
        sorted[i / 2 + (i % 2 ? line.size() / 2 : 0)] = i % 2 ? line[i] / Scale : line[i] * Scale;
    line.swap(sorted);
}

// Undoes Transform() from its end: first the sorting and scaling, then the steps from last to
// first, each on the same half as before.
void TransformBack(std::vector<double>& line) {
    std::vector<double> mixed(line.size());
    for (std::size_t i = 0; i < line.size(); ++i) {
        const double value = line[i / 2 + (i % 2 ? line.size() / 2 : 0)];
        mixed[i] = i % 2 ? value * Scale : value / Scale;
    }
    line.swap(mixed);
    for (std::size_t i = std::size(Steps); i-- > 0;) Lift(line, i % 2 == 0, -Steps[i]);
}

/// All rows, or all columns, of the part of a plane that belongs to a level.
void ForEachLine(Plane& plane, int width, int height, bool rows, void (*change)(std::vector<double>&)) {
    std::vector<double> line(std::size_t(rows ? width : height));
    for (int l = 0; l < (rows ? height : width); ++l) {
        const auto at = [&](std::size_t i) -> double& { return rows ? plane.At(int(i), l) : plane.At(l, int(i)); };
        for (std::size_t i = 0; i < line.size(); ++i) line[i] = at(i);
        change(line);
        for (std::size_t i = 0; i < line.size(); ++i) at(i) = line[i];
    }
}

// Leaves out the quarter with the low x and y: it is the input of the next level and must not be
// divided here.
template <class Change>
void ForEachDetail(Plane& plane, int width, int height, Change&& change) {
    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y)
            if (x >= width / 2 || y >= height / 2) change(plane.At(x, y));
}

/// The order in which values are stored: what is coarse first.
template <class Visit>
void ForEachStored(int width, int height, Visit&& visit) {
    const auto area = [&](int fromX, int toX, int fromY, int toY) {
        for (int channel = 0; channel < 3; ++channel)
            for (int y = fromY; y < toY; ++y)
                for (int x = fromX; x < toX; ++x) visit(channel, x, y);
    };
    // Visits each value once: the coarse quarter of the last level, then the right half and the
    // lower left quarter of every level. A plane of 64 by 64 is down to 2 by 2 at level 5, which
    // gives 1 + 2 + 1 values for each channel.
    for (int level = Levels - 1; level >= 0; --level) {
        const int w = width >> level, h = height >> level;
        if (level == Levels - 1) area(0, w / 2, 0, h / 2);
        area(w / 2, w, 0, h);
        area(0, w / 2, h / 2, h);
    }
}

void CheckSize(int width, int height) {
    // Keeps the sides even at each level. A side of 96 would be 3 at the last one and have no
    // equal halves.
    constexpr int unit = 1 << Levels;
    if (width <= 0 || height <= 0 || width % unit || height % unit)
        throw std::invalid_argument("Width and height must be multiples of 64");
}

// Codes 0 to 254 stand for -127 to 127, which leaves 255 free to mark an escape.
constexpr int Escape = 255, Middle = 127;

} // namespace

std::vector<std::uint8_t> Compressor::Compress(const ColorPlanes& planes, int width, int height) {
    CheckSize(width, height);
    std::array<Plane, 3> waves{Plane{width, height}, Plane{width, height}, Plane{width, height}}; // Cr, Cb, Y
    const std::size_t count = waves[0].values.size();
    for (std::size_t i = 0; i < count; ++i) {
        const double b = planes[0].at(i), g = planes[1].at(i), r = planes[2].at(i);
        waves[2].values[i] = BrightnessScale * (0.114 * b + 0.587 * g + 0.299 * r);
        waves[1].values[i] = ColorScale * (0.5 * b - 0.3313 * g - 0.1687 * r + 128);
        waves[0].values[i] = ColorScale * (0.5 * r - 0.4187 * g - 0.0813 * b + 128);
    }
    for (int channel = 0; channel < 3; ++channel) {
        const int care = channel == 2 ? 1 : 2;
        for (int level = 0; level < Levels; ++level) {
            const int w = width >> level, h = height >> level;
            ForEachLine(waves[channel], w, h, true, Transform);
            ForEachLine(waves[channel], w, h, false, Transform);
            ForEachDetail(waves[channel], w, h, [&](double& value) {
                // For brightness at level 0, 20 is below 24 and becomes 0, while 100 becomes 100 /
                // 48 = 2.08, is stored as 2 and comes back as 96.
                const int whole = Base::Round(value);
                value = std::abs(whole) < Thresholds[level] * care ? 0 : double(whole) / (Dividers[level] * care);
            });
        }
    }
    std::vector<std::uint8_t> codes, escapes;
    codes.reserve(count * 3);
    ForEachStored(width, height, [&](int channel, int x, int y) {
        const auto value = Base::Round<std::int16_t>(waves[std::size_t(channel)].At(x, y));
        const bool fits = value >= -Middle && value <= Middle;
        codes.push_back(static_cast<std::uint8_t>(fits ? value + Middle : Escape));
        if (fits) return;
        // Low byte first: 300 gives the code 255 and the escape bytes 44 and 1.
        escapes.push_back(static_cast<std::uint8_t>(value & 255));
        escapes.push_back(static_cast<std::uint8_t>((value >> 8) & 255));
    });
    codes.insert(codes.end(), escapes.begin(), escapes.end());
    return codes;
}

ColorPlanes Compressor::Decompress(const std::vector<std::uint8_t>& packed, int width, int height) {
    CheckSize(width, height);
    std::array<Plane, 3> waves{Plane{width, height}, Plane{width, height}, Plane{width, height}};
    const std::size_t count = waves[0].values.size();
    std::size_t code = 0, escape = count * 3;
    // Covers all the codes at once. The number of escapes is not stored, so each of them is
    // checked when it is read.
    if (packed.size() < escape) throw std::out_of_range("This picture ends too early");
    ForEachStored(width, height, [&](int channel, int x, int y) {
        int value = packed[code++] - Middle;
        if (value == Escape - Middle) {
            if (escape + 2 > packed.size()) throw std::out_of_range("This picture ends too early");
            // The cast restores the sign: the bytes 56 and 255 make 65336, which becomes -200.
            value = static_cast<std::int16_t>(packed[escape] | packed[escape + 1] << 8);
            escape += 2;
        }
        waves[std::size_t(channel)].At(x, y) = value;
    });
    for (int channel = 0; channel < 3; ++channel) {
        const int care = channel == 2 ? 1 : 2;
        // Coarsest level first, because each one rebuilds the quarter that the next finer one
        // starts from. The details must have their size back before the lines are mixed.
        for (int level = Levels - 1; level >= 0; --level) {
            const int w = width >> level, h = height >> level;
            ForEachDetail(waves[channel], w, h, [&](double& value) { value *= Dividers[level] * care; });
            ForEachLine(waves[channel], w, h, false, TransformBack);
            ForEachLine(waves[channel], w, h, true, TransformBack);
        }
    }
    ColorPlanes planes;
    for (auto& plane : planes) plane.resize(count);
    // The lost details can push a colour out of range, and converting such a double to a byte
    // would be undefined, so it is clamped first.
    const auto byte = [](double value) { return static_cast<std::uint8_t>(std::clamp(value, 0.0, 255.0)); };
    for (std::size_t i = 0; i < count; ++i) {
        const double y = waves[2].values[i] / BrightnessScale;
        const double cb = waves[1].values[i] / ColorScale - 128, cr = waves[0].values[i] / ColorScale - 128;
        planes[0][i] = byte(y + 1.772 * cb);
        planes[1][i] = byte(y - 0.34414 * cb - 0.71414 * cr);
        planes[2][i] = byte(y + 1.402 * cr);
    }
    return planes;
}

} // namespace QuonMinigames
