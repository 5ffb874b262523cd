/*
 * Supplies small float value types for points, directions and rectangles, with arithmetic that
 * also works in constant expressions. The operators return new values, and the compound forms
 * assign the result of the plain ones, so a formula is written once per type. Lerp is built on
 * these operators in turn. The TypeOf specialisations at the end are only declared here, which
 * ties the types to their JSON form without the definition of ValueType.
 */
#pragma once

#include <cmath>

class ValueType;
template <class T>
const ValueType& TypeOf();

struct Vector2 {
  float x = 0;
  float y = 0;

  constexpr Vector2() = default;
  constexpr Vector2(float x, float y) : x(x), y(y) {}

  constexpr Vector2 operator+(Vector2 other) const { return {x + other.x, y + other.y}; }
  constexpr Vector2 operator-(Vector2 other) const { return {x - other.x, y - other.y}; }
  constexpr Vector2 operator-() const { return {-x, -y}; }
  constexpr Vector2 operator*(float factor) const { return {x * factor, y * factor}; }
  constexpr Vector2 operator/(float factor) const { return {x / factor, y / factor}; }
  constexpr Vector2& operator+=(Vector2 other) { return *this = *this + other; }
  constexpr Vector2& operator-=(Vector2 other) { return *this = *this - other; }
  constexpr Vector2& operator*=(float factor) { return *this = *this * factor; }
  constexpr bool operator==(const Vector2&) const = default;

  float Length() const { return std::sqrt(x * x + y * y); }
  Vector2 Normalized() const;  // Returns a unit vector, or zero if this vector is (nearly) zero.
};

struct Vector3 {
  float x = 0;
  float y = 0;
  float z = 0;

  constexpr Vector3() = default;
  constexpr Vector3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
  // Not explicit, so a Vector2 can be passed wherever a Vector3 is expected and gets z = 0. There
  // is no conversion back: use xy() to drop z.
  constexpr Vector3(Vector2 flat, float z = 0) : x(flat.x), y(flat.y), z(z) {}
  constexpr Vector2 xy() const { return {x, y}; }
  constexpr Vector2 xz() const { return {x, z}; }
  constexpr Vector2 yz() const { return {y, z}; }
  constexpr Vector2 yx() const { return {y, x}; }
  constexpr Vector2 zx() const { return {z, x}; }
  constexpr Vector2 zy() const { return {z, y}; }

  constexpr Vector3 operator+(Vector3 other) const { return {x + other.x, y + other.y, z + other.z}; }
  constexpr Vector3 operator-(Vector3 other) const { return {x - other.x, y - other.y, z - other.z}; }
  constexpr Vector3 operator-() const { return {-x, -y, -z}; }
  constexpr Vector3 operator*(float factor) const { return {x * factor, y * factor, z * factor}; }
  constexpr Vector3 operator/(float factor) const { return {x / factor, y / factor, z / factor}; }
  constexpr Vector3& operator+=(Vector3 other) { return *this = *this + other; }
  constexpr Vector3& operator-=(Vector3 other) { return *this = *this - other; }
  constexpr Vector3& operator*=(float factor) { return *this = *this * factor; }
  constexpr bool operator==(const Vector3&) const = default;

  float Length() const { return std::sqrt(x * x + y * y + z * z); }
  Vector3 Normalized() const;
};

struct Vector4 {
  float x = 0;
  float y = 0;
  float z = 0;
  float w = 0;
  constexpr bool operator==(const Vector4&) const = default;
};

constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
constexpr float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

// Returns a for t = 0 and b for t = 1. Values of t outside this range extrapolate.
constexpr float Lerp(float a, float b, float t) { return a + (b - a) * t; }
// Lerp({0, 10}, {10, 20}, 0.25f) is {2.5, 12.5}.
constexpr Vector2 Lerp(Vector2 a, Vector2 b, float t) { return a + (b - a) * t; }
constexpr Vector3 Lerp(Vector3 a, Vector3 b, float t) { return a + (b - a) * t; }

// An axis-aligned rectangle. The y axis points up.
struct Rect {
  float x = 0;  // The lower left corner.
  float y = 0;
  float width = 0;
  float height = 0;

  constexpr Vector2 Min() const { return {x, y}; }
  constexpr Vector2 Max() const { return {x + width, y + height}; }
  constexpr Vector2 Center() const { return {x + width / 2, y + height / 2}; }
  constexpr Vector2 Size() const { return {width, height}; }
  // The left and lower edges belong to the rectangle, the right and upper ones don't: {0, 0, 2, 1}
  // contains (0, 0) but not (2, 0.5). With a width or height of 0 or less, no point is inside.
  constexpr bool Contains(Vector2 p) const { return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height; }
  constexpr bool Overlaps(const Rect& other) const {
    // The comparisons are strict, so rectangles that only share an edge don't overlap: for {0, 0,
    // 2, 1} and {2, 0, 1, 1}, 2 < 0 + 2 is false.
    return other.x < x + width && x < other.x + other.width && other.y < y + height && y < other.y + other.height;
  }
  constexpr bool operator==(const Rect&) const = default;
  // The corners must be in order, because swapped ones give a negative size. Between({1, 2}, {4,
  // 6}) is {1, 2, 3, 4}.
  static constexpr Rect Between(Vector2 min, Vector2 max) { return {min.x, min.y, max.x - min.x, max.y - min.y}; }
};

// In JSON files, vectors are lists such as [1, 2.5], and a rectangle is [x, y, width, height].
template <>
const ValueType& TypeOf<Vector2>();
// A specialisation has to be declared before its first use, so these stay next to the types.
template <>
const ValueType& TypeOf<Vector3>();
template <>
const ValueType& TypeOf<Vector4>();
template <>
const ValueType& TypeOf<Rect>();
