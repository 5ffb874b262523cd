#include "engine/sound/loudness.h"

#include <cmath>

#include "engine/sound/audio_clip.h"

namespace Engine {

namespace {

// A biquad filter. The coefficients apply to the current sample, the last two inputs and the last two outputs. The
// values below are for 44,100 samples per second.
struct Filter {
  double current, in1, in2, out1, out2;
  double Apply(double sample, double* history) const {
    double output = current * sample + in1 * history[0] + in2 * history[1] + out1 * history[2] + out2 * history[3];
    history[1] = history[0];
    history[0] = sample;
    history[3] = history[2];
    history[2] = output;
    return output;
  }
};
// Both filters, and the constant in Lufs, are defined by the ITU-R BS.1770 standard.
constexpr Filter highShelf{1.530841, -2.650979, 1.169079, 1.663655, -0.712595};
constexpr Filter highPass{1, -2, 1, 1.989170, -0.989199};

}  // namespace

void Loudness::AddSamples(std::span<const float> stereo) {
  constexpr double averagingTime = 5;  // In seconds.
  if (stereo.empty()) return;
  double sum = 0;
  for (size_t i = 0; i < stereo.size(); i++) {
    double* shelfHistory = filterState[i % 2].data();
    double* passHistory = shelfHistory + 4;  // Each filter remembers four values.
    double shelved = highShelf.Apply(stereo[i], shelfHistory);
    double weighted = highPass.Apply(shelved, passHistory);
    sum += weighted * weighted;
  }
  if (sum < 1e-12) filterState = {};  // Prevents denormal numbers, which are very slow to process.
  double frames = double(stereo.size()) / 2;
  double newPower = sum / frames;
  double newShare = 1 - std::exp(-frames / AudioClip::Rate / averagingTime);
  power = power + float((newPower - power) * newShare);
}

// Follows the ITU-R BS.1770 standard. Adding 1e-9 avoids taking the logarithm of 0.
float Loudness::Lufs() const { return 10 * std::log10(power + 1e-9f) - 0.691f; }

}  // namespace Engine
