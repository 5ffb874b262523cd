#pragma once

#include <string_view>

#include "base/vector.h"

// Red, green, blue and opacity, usually from 0 to 1.
struct Color {
  float r = 1;
  float g = 1;
  float b = 1;
  float a = 1;

  constexpr bool operator==(const Color&) const = default;
  constexpr Color operator*(Color other) const { return {r * other.r, g * other.g, b * other.b, a * other.a}; }

  static constexpr Color FromHex(unsigned rrggbbaa) {
    return {float(rrggbbaa >> 24) / 255, float(rrggbbaa >> 16 & 255) / 255, float(rrggbbaa >> 8 & 255) / 255,
            float(rrggbbaa & 255) / 255};
  }

  // Accepts "#3fa7f5", "#3fa7f580" or a name from the palette. Returns false for any other string.
  static bool Parse(std::string_view text, Color& color);
  static void AddToPalette(std::string_view name, Color color);
};

constexpr Color Lerp(Color a, Color b, float t) {
  return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

// In JSON files, a colour is a string that Parse accepts, or a list of 3 or 4 numbers.
template <>
const ValueType& TypeOf<Color>();
