#include "engine/sound/audio_clip.h"

#include <fmt/format.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>

#include "base/error.h"
#include "engine/sound/samples.h"

namespace Engine {

std::unique_ptr<AudioClip> AudioClip::Open(const std::string& file) {
  SF_INFO info{};
  std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> reader(sf_open(file.c_str(), SFM_READ, &info), sf_close);
  if (!reader) throw Error(fmt::format("{}: {}", file, sf_strerror(nullptr)));
  if (info.samplerate != Rate || info.channels > 2 || info.frames <= 0) {
    throw Error(fmt::format("{}: expected a sound of one or two channels at {} Hz, found {} at {} Hz", file, Rate, info.channels, info.samplerate));
  }
  auto samples = std::make_shared<Samples>();
  samples->Channels = info.channels;
  samples->Frames = size_t(info.frames);
  samples->Data.resize(samples->Frames * size_t(info.channels));

  // False when there is no more.
  auto read = [to = samples.get(), reader = std::shared_ptr<SNDFILE>(std::move(reader))] {
    sf_count_t most = std::min<sf_count_t>(Rate, sf_count_t(to->Frames - to->Ready));
    sf_count_t count = sf_readf_short(reader.get(), &to->Data[to->Ready * size_t(to->Channels)], most);
    if (count <= 0) to->Ready = to->Frames;  // A file cut short ends in silence.
    else to->Ready += size_t(count);
    return to->Ready < to->Frames;
  };
  if (read()) {
    samples->Reader = std::jthread([read](std::stop_token stop) {
      while (!stop.stop_requested() && read()) {}
    });
  }
  auto clip = std::make_unique<AudioClip>();
  clip->samples = std::move(samples);
  return clip;
}

std::unique_ptr<AudioClip> AudioClip::Make(std::string name, const std::vector<float>& mono) {
  auto samples = std::make_shared<Samples>();
  for (float value : mono) samples->Data.push_back(int16_t(std::lround(std::clamp(value, -1.f, 1.f) * 32767)));
  samples->Ready = samples->Frames = mono.size();
  auto clip = std::make_unique<AudioClip>();
  clip->Path = std::move(name);
  clip->samples = std::move(samples);
  return clip;
}

float AudioClip::Length() const { return float(samples->Frames) / Rate; }

}  // namespace Engine
