#pragma once

#include <cmath>

namespace Base {

inline constexpr float Pi = 3.14159265358979f;
inline constexpr float DegreesToRadians = Pi / 180;
inline constexpr float RadiansToDegrees = 180 / Pi;

struct Vector2 {
    float x = 0, y = 0;

    constexpr Vector2() = default;
    constexpr Vector2(float x, float y) : x(x), y(y) {}

    constexpr Vector2 operator-() const { return {-x, -y}; }
    constexpr Vector2& operator+=(Vector2 v) { return *this = *this + v; }
    constexpr Vector2& operator-=(Vector2 v) { return *this = *this - v; }
    constexpr Vector2& operator*=(float f) { return *this = *this * f; }
    friend constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
    friend constexpr Vector2 operator*(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
    friend constexpr Vector2 operator*(Vector2 a, float f) { return {a.x * f, a.y * f}; }
    friend constexpr Vector2 operator*(float f, Vector2 a) { return a * f; }
    friend constexpr Vector2 operator/(Vector2 a, float f) { return {a.x / f, a.y / f}; }
    friend constexpr bool operator==(Vector2, Vector2) = default;

    float Length() const { return std::sqrt(x * x + y * y); }
    /// Returns zero if the vector is too short to have a direction.
    Vector2 Normalized() const;
};

struct Vector3 {
    float x = 0, y = 0, z = 0;

    constexpr Vector3() = default;
    constexpr Vector3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
    constexpr Vector3(Vector2 v, float z = 0) : x(v.x), y(v.y), z(z) {}

    static const Vector3 Zero, One, Up, Right, Forward;

    constexpr Vector2 XY() const { return {x, y}; }
    constexpr Vector3 operator-() const { return {-x, -y, -z}; }
    constexpr Vector3& operator+=(Vector3 v) { return *this = *this + v; }
    constexpr Vector3& operator-=(Vector3 v) { return *this = *this - v; }
    constexpr Vector3& operator*=(float f) { return *this = *this * f; }
    friend constexpr Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend constexpr Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend constexpr Vector3 operator*(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
    friend constexpr Vector3 operator*(Vector3 a, float f) { return {a.x * f, a.y * f, a.z * f}; }
    friend constexpr Vector3 operator*(float f, Vector3 a) { return a * f; }
    friend constexpr Vector3 operator/(Vector3 a, float f) { return {a.x / f, a.y / f, a.z / f}; }
    friend constexpr bool operator==(Vector3, Vector3) = default;

    float Length() const { return std::sqrt(x * x + y * y + z * z); }
    Vector3 Normalized() const;
};

inline constexpr Vector3 Vector3::Zero{0, 0, 0};
inline constexpr Vector3 Vector3::One{1, 1, 1};
inline constexpr Vector3 Vector3::Up{0, 1, 0};
inline constexpr Vector3 Vector3::Right{1, 0, 0};
inline constexpr Vector3 Vector3::Forward{0, 0, 1};

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;
    friend constexpr bool operator==(Vector4, Vector4) = default;
};

constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
constexpr float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vector3 Cross(Vector3 a, Vector3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

/// The result is 0 where the divisor is 0.
constexpr float DivideOrZero(float dividend, float divisor) { return divisor == 0 ? 0 : dividend / divisor; }
constexpr Vector3 DivideOrZero(Vector3 dividend, Vector3 divisor) {
    return {DivideOrZero(dividend.x, divisor.x), DivideOrZero(dividend.y, divisor.y),
            DivideOrZero(dividend.z, divisor.z)};
}

/// Interpolates from `a` (t = 0) to `b` (t = 1). Other values of `t` extrapolate.
template <class T>
constexpr T Mix(T a, T b, float t) {
    return a + (b - a) * t;
}

/// A rotation.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    /// Rotates about z first, then x, then y; angles in degrees.
    static Quaternion Euler(Vector3 degrees);
    static Quaternion About(Vector3 axis, float degrees);

    /// Returns angles for Euler(), each from 0 to 360 degrees.
    Vector3 ToEuler() const;
    constexpr Quaternion Inverse() const { return {-x, -y, -z, w}; }
    Quaternion Normalized() const;

    /// Rotates by `b` first, then by `a`.
    friend Quaternion operator*(Quaternion a, Quaternion b);
    friend Vector3 operator*(Quaternion q, Vector3 v);
    friend constexpr bool operator==(Quaternion, Quaternion) = default;
};

/// Interpolates along the shortest rotation, at constant speed.
Quaternion Slerp(Quaternion a, Quaternion b, float t);
inline Quaternion Mix(Quaternion a, Quaternion b, float t) { return Slerp(a, b, t); }

/// Red, green, blue and alpha from 0 to 1. Larger values glow.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    static const Color White, Black, Clear;

    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    friend constexpr Color operator+(Color x, Color y) { return {x.r + y.r, x.g + y.g, x.b + y.b, x.a + y.a}; }
    friend constexpr Color operator-(Color x, Color y) { return {x.r - y.r, x.g - y.g, x.b - y.b, x.a - y.a}; }
    friend constexpr Color operator*(Color x, Color y) { return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a}; }
    friend constexpr Color operator*(Color x, float f) { return {x.r * f, x.g * f, x.b * f, x.a * f}; }
    friend constexpr bool operator==(Color, Color) = default;
};

inline constexpr Color Color::White{1, 1, 1, 1};
inline constexpr Color Color::Black{0, 0, 0, 1};
inline constexpr Color Color::Clear{0, 0, 0, 0};

/// Rectangle; x and y are its lower left corner.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    constexpr Vector2 Min() const { return {x, y}; }
    constexpr Vector2 Max() const { return {x + width, y + height}; }
    constexpr Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    constexpr Vector2 Size() const { return {width, height}; }
    /// Multiplies position and size.
    constexpr Rect ScaledBy(Vector2 f) const { return {x * f.x, y * f.y, width * f.x, height * f.y}; }
    constexpr bool Contains(Vector2 p) const { return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height; }
    constexpr bool Overlaps(const Rect& o) const {
        return x < o.x + o.width && o.x < x + width && y < o.y + o.height && o.y < y + height;
    }
    friend constexpr bool operator==(Rect, Rect) = default;
};

/// Transformation matrix. Its columns are the x, y and z axes and the position.
struct Matrix {
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    /// Returns the matrix that scales first, then rotates, then moves.
    static Matrix Place(Vector3 position, Quaternion rotation, Vector3 scale);

    constexpr Vector3 Position() const { return {m[12], m[13], m[14]}; }
    /// Transforms a point.
    constexpr Vector3 Point(Vector3 p) const { return Direction(p) + Position(); }
    /// Transforms a direction: rotates and scales it, but doesn't move it.
    constexpr Vector3 Direction(Vector3 d) const {
        return {m[0] * d.x + m[4] * d.y + m[8] * d.z, m[1] * d.x + m[5] * d.y + m[9] * d.z,
                m[2] * d.x + m[6] * d.y + m[10] * d.z};
    }
    /// Applies `b` first, then `a`.
    friend Matrix operator*(const Matrix& a, const Matrix& b);
    friend constexpr bool operator==(const Matrix&, const Matrix&) = default;
};

} // namespace Base
