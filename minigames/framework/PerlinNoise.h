#pragma once

#include "base/Math.h"

#include <memory>
#include <vector>

namespace Engine {
class Texture;
}

namespace QuonMinigames {

/// Smooth noise for a point on a line, on a plane or in space. The same point always has the same value, from about -1
/// to 1, and whole numbers have 0. Fbm() adds up several layers (`octave`), each half as high and twice as fine as the
/// last.
class PerlinNoise3D {
public:
    static float Noise(float x);
    static float Noise(float x, float y);
    static float Noise(Base::Vector2 p) { return Noise(p.x, p.y); }
    static float Noise(float x, float y, float z);
    static float Noise(Base::Vector3 p) { return Noise(p.x, p.y, p.z); }

    static float Fbm(float x, int octave) { return Sum(x, octave); }
    static float Fbm(Base::Vector2 p, int octave) { return Sum(p, octave); }
    static float Fbm(float x, float y, int octave) { return Sum(Base::Vector2(x, y), octave); }
    static float Fbm(Base::Vector3 p, int octave) { return Sum(p, octave); }
    static float Fbm(float x, float y, float z, int octave) { return Sum(Base::Vector3(x, y, z), octave); }

private:
    template <class Point>
    static float Sum(Point p, int octave) {
        float sum = 0;
        for (float weight = 0.5f; octave-- > 0; weight /= 2, p = p * 2) sum += Noise(p) * weight;
        return sum;
    }
};

/// Picture of smooth noise from 0 to 1, which can be tiled. `details` is the number of noise cells along each side.
class PerlinNoise {
public:
    PerlinNoise(int width, int height, int details) : width(width), height(height), details(details) { Prewarm(0); }

    /// Makes another pattern.
    void Prewarm(int seed);
    float Generate(float coordx, float coordy) const;
    /// Returns the values of all pixels, column by column.
    std::vector<std::vector<float>> Generate() const;
    std::shared_ptr<Engine::Texture> GenerateTexture2D() const;

private:
    const int width, height, details;
    std::vector<Base::Vector2> grid;
};

} // namespace QuonMinigames
