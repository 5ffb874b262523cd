/*
 * Mixes sounds by adding their samples, and brings a sound to a target loudness: libebur128
 * measures it, and the difference becomes a single gain for all samples.
 */
#include <ebur128.h>

#include <algorithm>
#include <cmath>

#include "sound.h"

void Stereo::Add(const Stereo& other) {
  Data.resize(std::max(Data.size(), other.Data.size()));
  for (size_t i = 0; i < other.Data.size(); i++) Data[i] += other.Data[i];
}

double Stereo::Loudness(bool isMusic) const {
  ebur128_state* meter = ebur128_init(2, Rate, EBUR128_MODE_I | EBUR128_MODE_M);
  double loudest = -HUGE_VAL, momentary = 0;
  constexpr size_t stepFrames = Rate / 100;
  std::vector<float> padded = Data;
  // Adds half a second of silence, so that even the shortest click can be measured.
  padded.resize(padded.size() + Rate);
  // `position` counts values, not frames, so a step of 441 frames (10 ms) advances it by 882.
  for (size_t position = 0; position + stepFrames * 2 <= padded.size(); position += stepFrames * 2) {
    ebur128_add_frames_float(meter, &padded[position], stepFrames);
    ebur128_loudness_momentary(meter, &momentary);
    loudest = std::max(loudest, momentary);
  }
  double loudness = loudest;
  if (isMusic) ebur128_loudness_global(meter, &loudness);
  ebur128_destroy(&meter);
  return loudness;
}

void Stereo::SetLoudness(double target, bool isMusic) {
  double loudness = Loudness(isMusic);
  // Silence measures as minus infinity, which no gain can raise to `target`.
  if (!std::isfinite(loudness)) throw Error("the sound is silent");
  // A sound that is 6 dB too quiet is multiplied by 10^0.3, about 2.
  for (float& value : Data) value *= float(std::pow(10, (target - loudness) / 20));
}
