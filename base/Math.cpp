/*
 * Computes rotations as quaternions, converts them to and from Euler angles, and builds and
 * multiplies matrices. Angles come in and go out in degrees, while the trigonometry inside works
 * in radians. Rotating a vector and Place() rely on quaternions of length 1, which About() gives
 * for an axis long enough to normalize.
 */
#include "base/Math.h"

#include <algorithm>

namespace Base {

namespace {

constexpr float MinLength = 1e-5f;

template <class Vector>
Vector NormalizedOrZero(Vector v) {
    const float length = v.Length();
    return length > MinLength ? v / length : Vector();
}

// fmod() keeps the sign of its dividend, so negative angles need one more turn: -450 becomes -90,
// then 270.
float From0To360(float radians) {
    const float degrees = std::fmod(radians * RadiansToDegrees, 360.0f);
    return degrees < 0 ? degrees + 360 : degrees;
}

} // namespace

Vector2 Vector2::Normalized() const { return NormalizedOrZero(*this); }
Vector3 Vector3::Normalized() const { return NormalizedOrZero(*this); }

Quaternion Quaternion::About(Vector3 axis, float degrees) {
    // Half the angle, since rotating a vector applies the quaternion from both sides. 90 degrees
    // about Up gives y = w = 0.7071.
    const float halfAngle = degrees * DegreesToRadians / 2;
    const Vector3 v = axis.Normalized() * std::sin(halfAngle);
    return {v.x, v.y, v.z, std::cos(halfAngle)};
}

Quaternion Quaternion::Euler(Vector3 degrees) {
    // ToEuler() is derived from this order of factors; change both together.
    return About(Vector3::Up, degrees.y) * About(Vector3::Right, degrees.x) * About(Vector3::Forward, degrees.z);
}

Vector3 Quaternion::ToEuler() const {
    // Rounding can push the sine just past 1, where asin() would return NaN.
    const float sinX = std::clamp(2 * (w * x - y * z), -1.0f, 1.0f);
    if (std::abs(sinX) > 0.99999f) // gimbal lock: rotations about y and z are the same here
        return {From0To360(std::copysign(Pi / 2, sinX)), From0To360(2 * std::atan2(y, w)), 0};
    // Both arguments of each atan2() contain the cosine of the x angle as a factor. It is positive
    // here and cancels out.
    return {From0To360(std::asin(sinX)), From0To360(std::atan2(2 * (w * y + x * z), 1 - 2 * (x * x + y * y))),
            From0To360(std::atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z)))};
}

Quaternion Quaternion::Normalized() const {
    const float length = std::sqrt(x * x + y * y + z * z + w * w);
    return length > MinLength ? Quaternion{x / length, y / length, z / length, w / length} : Quaternion{};
}

Quaternion operator*(Quaternion a, Quaternion b) {
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y - a.x * b.z + a.y * b.w + a.z * b.x,
            a.w * b.z + a.x * b.y - a.y * b.x + a.z * b.w, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

Vector3 operator*(Quaternion q, Vector3 v) {
    const Vector3 axis{q.x, q.y, q.z};
    // Equals q * v * inverse of q, with less work. For 90 degrees about Up and v = Forward,
    // `turned` is (1.414, 0, 0), and the sum (0, 0, 1) + (1, 0, 0) + (0, 0, -1) is Right.
    const Vector3 turned = 2 * Cross(axis, v);
    return v + q.w * turned + Cross(axis, turned);
}

Quaternion Slerp(Quaternion a, Quaternion b, float t) {
    float cosine = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
    // A quaternion and its negative are the same rotation. Flipping b picks the shorter way.
    if (cosine < 0) {
        b = {-b.x, -b.y, -b.z, -b.w};
        cosine = -cosine;
    }
    float weightA = 1 - t, weightB = t;
    // For nearly equal rotations sin(angle) approaches 0 and the division breaks down, so the
    // linear weights stay and Normalized() corrects the length.
    if (cosine < 0.9995f) {
        const float angle = std::acos(cosine);
        weightA = std::sin(weightA * angle) / std::sin(angle);
        weightB = std::sin(weightB * angle) / std::sin(angle);
    }
    return Quaternion{a.x * weightA + b.x * weightB, a.y * weightA + b.y * weightB, a.z * weightA + b.z * weightB,
                      a.w * weightA + b.w * weightB}
        .Normalized();
}

Matrix Matrix::Place(Vector3 position, Quaternion q, Vector3 scale) {
    const float xx = q.x * q.x, yy = q.y * q.y, zz = q.z * q.z, xy = q.x * q.y, xz = q.x * q.z, yz = q.y * q.z;
    const float wx = q.w * q.x, wy = q.w * q.y, wz = q.w * q.z;
    // Stored column by column. Each scale factor multiplies a whole rotated axis, which is why
    // scaling happens before rotation.
    return {{(1 - 2 * (yy + zz)) * scale.x, 2 * (xy + wz) * scale.x, 2 * (xz - wy) * scale.x, 0, //
             2 * (xy - wz) * scale.y, (1 - 2 * (xx + zz)) * scale.y, 2 * (yz + wx) * scale.y, 0, //
             2 * (xz + wy) * scale.z, 2 * (yz - wx) * scale.z, (1 - 2 * (xx + yy)) * scale.z, 0, //
             position.x, position.y, position.z, 1}};
}

Matrix operator*(const Matrix& a, const Matrix& b) {
    Matrix result;
    // Each column of the result is `a` applied to the same column of `b`.
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 4; ++row)
            result.m[column * 4 + row] = a.m[row] * b.m[column * 4] + a.m[4 + row] * b.m[column * 4 + 1] +
                                         a.m[8 + row] * b.m[column * 4 + 2] + a.m[12 + row] * b.m[column * 4 + 3];
    return result;
}

} // namespace Base
