#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

#include "sound.h"

namespace {

// Interpolates between evenly spaced values. `progress` is 0 at the first value and 1 at the last one.
float Interpolate(const std::vector<float>& values, float progress, bool isPitch) {
  float position = progress * float(values.size() - 1);
  size_t leftIndex = std::min(size_t(position), values.size() - 1),
         rightIndex = std::min(leftIndex + 1, values.size() - 1);
  float fraction = position - float(leftIndex), left = values[leftIndex], right = values[rightIndex];
  if (isPitch) return left * std::pow(right / left, fraction);  // Equal intervals are equal frequency ratios.
  return std::lerp(left, right, fraction);
}

}  // namespace

Stereo Synthesise(const std::vector<Layer>& layers) {
  Stereo mix;
  std::mt19937 random(1);  // A fixed seed, so that every build makes the same sound.
  std::uniform_real_distribution<float> noise(-1, 1);
  for (const Layer& layer : layers) {
    Stereo layerSound;
    size_t firstFrame = size_t(layer.At * Rate), frameCount = size_t(layer.Duration * Rate);
    layerSound.Data.resize((firstFrame + frameCount) * 2);
    float phase = 0, lowPass = 0, bandPass = 0;
    for (size_t i = 0; i < frameCount; i++) {
      float progress = float(i) / float(frameCount), pitch = Interpolate(layer.Pitch, progress, true);
      phase += pitch / Rate;
      phase -= std::floor(phase);
      float value = 0;
      if (layer.Wave == "sine") {
        value = std::sin(phase * 2 * std::numbers::pi_v<float>);
      } else if (layer.Wave == "triangle") {
        value = 4 * std::abs(phase - 0.5f) - 1;
      } else if (layer.Wave == "noise") {  // White noise through a band-pass filter around the pitch.
        // The pitch is limited, because this filter becomes unstable near a quarter of the sample rate.
        float bandwidth = 2 * std::sin(std::numbers::pi_v<float> * std::min(pitch, Rate / 6.5f) / Rate);
        lowPass += bandwidth * bandPass;
        bandPass += bandwidth * (noise(random) - lowPass - 0.9f * bandPass);
        value = bandPass;
      } else {
        throw Error("unknown wave \"" + layer.Wave + "\": expected sine, triangle or noise");
      }
      float fade =
          std::min({1.f, float(i) / 60, float(frameCount - i) / 200});  // A short fade at both ends avoids clicks.
      value *= Interpolate(layer.Volume, progress, false) * fade;
      layerSound.Data[(firstFrame + i) * 2] = layerSound.Data[(firstFrame + i) * 2 + 1] = value * 0.5f;
    }
    mix.Add(layerSound);
  }
  return mix;
}
