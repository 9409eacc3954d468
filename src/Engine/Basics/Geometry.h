#pragma once

#include <cmath>
#include <numbers>

namespace Engine {

/// A point, direction or size. In the world and in the interface, x points right and y points up. Angles are in
/// degrees, counterclockwise.
struct Vector2 {
    float x = 0;
    float y = 0;

    constexpr Vector2 operator+(Vector2 other) const { return {x + other.x, y + other.y}; }
    constexpr Vector2 operator-(Vector2 other) const { return {x - other.x, y - other.y}; }
    constexpr Vector2 operator*(Vector2 other) const { return {x * other.x, y * other.y}; }
    constexpr Vector2 operator/(Vector2 other) const { return {x / other.x, y / other.y}; }
    constexpr Vector2 operator*(float factor) const { return {x * factor, y * factor}; }
    constexpr Vector2 operator/(float divisor) const { return {x / divisor, y / divisor}; }
    constexpr Vector2 operator-() const { return {-x, -y}; }
    constexpr Vector2& operator+=(Vector2 other) { return *this = *this + other; }
    constexpr Vector2& operator-=(Vector2 other) { return *this = *this - other; }
    constexpr Vector2& operator*=(float factor) { return *this = *this * factor; }
    constexpr bool operator==(const Vector2&) const = default;

    float Length() const { return std::hypot(x, y); }
};

constexpr float Lerp(float from, float to, float t) { return from + (to - from) * t; }
constexpr Vector2 Lerp(Vector2 from, Vector2 to, float t) { return from + (to - from) * t; }

struct Rect {
    Vector2 min;
    Vector2 size;

    constexpr Vector2 Max() const { return min + size; }
    constexpr Vector2 Center() const { return min + size / 2; }
    constexpr bool Contains(Vector2 point) const {
        return point.x >= min.x && point.y >= min.y && point.x < Max().x && point.y < Max().y;
    }
    constexpr bool operator==(const Rect&) const = default;
};

/// Red, green, blue and opacity, each from 0 to 1.
struct Colour {
    float r = 1;
    float g = 1;
    float b = 1;
    float a = 1;

    constexpr Colour WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    constexpr Colour operator*(Colour other) const { return {r * other.r, g * other.g, b * other.b, a * other.a}; }
    constexpr bool operator==(const Colour&) const = default;
};

constexpr Colour Lerp(Colour from, Colour to, float t) {
    return {Lerp(from.r, to.r, t), Lerp(from.g, to.g, t), Lerp(from.b, to.b, t), Lerp(from.a, to.a, t)};
}

/// An affine transformation: result = x * right + y * up + origin.
struct Matrix {
    Vector2 right{1, 0};
    Vector2 up{0, 1};
    Vector2 origin;

    static Matrix Of(Vector2 position, float degrees, Vector2 scale) {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        const float cosine = degrees == 0 ? 1 : std::cos(angle), sine = degrees == 0 ? 0 : std::sin(angle);
        return {{cosine * scale.x, sine * scale.x}, {-sine * scale.y, cosine * scale.y}, position};
    }

    /// Transforms a direction or distance, to which the origin is not added.
    constexpr Vector2 Turn(Vector2 direction) const { return right * direction.x + up * direction.y; }
    constexpr Vector2 operator*(Vector2 point) const { return Turn(point) + origin; }
    constexpr Matrix operator*(const Matrix& inner) const {
        return {Turn(inner.right), Turn(inner.up), *this * inner.origin};
    }

    /// Returns the inverse. A matrix that is scaled to zero has none; the result then maps every point to (0, 0).
    constexpr Matrix Inverse() const {
        const float determinant = right.x * up.y - right.y * up.x;
        if (determinant == 0) return {{}, {}, {}};
        const Matrix linear{
            {up.y / determinant, -right.y / determinant}, {-up.x / determinant, right.x / determinant}, {}};
        return {linear.right, linear.up, -linear.Turn(origin)};
    }
    constexpr bool operator==(const Matrix&) const = default;
};

}  // namespace Engine
