#include "engine/sound/samples.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "base/error.h"
#include "engine/sound/audio_clip.h"

namespace Engine {

SoundFile::SoundFile(const std::string& path) : file(sf_open(path.c_str(), SFM_READ, &Info), sf_close) {
  if (!file) throw Error(fmt::format("{}: {}", path, sf_strerror(nullptr)));
  if (Info.samplerate != AudioClip::Rate || Info.channels > 2 || Info.frames <= 0) {
    throw Error(fmt::format("{}: expected a sound of one or two channels at {} Hz, found {} at {} Hz", path,
                            AudioClip::Rate, Info.channels, Info.samplerate));
  }
}

PreloadedSound::PreloadedSound(SoundFile file) {
  Channels = file.Info.channels;
  Frames = size_t(file.Info.frames);
  data.resize(Frames * size_t(Channels));
  reader = std::jthread([this, file = std::move(file)](std::stop_token stop) mutable {
    while (loadedFrames < Frames && !stop.stop_requested()) {
      size_t count = file.Read(&data[loadedFrames * size_t(Channels)], std::min<size_t>(4096, Frames - loadedFrames));
      if (count > 0) loadedFrames += count;
      else loadedFrames = Frames;  // If the file is incomplete, the rest is silent.
    }
  });
}

PreloadedSound::PreloadedSound(const std::vector<float>& mono) {
  for (float value : mono) data.push_back(int16_t(std::lround(std::clamp(value, -1.f, 1.f) * 32767)));
  loadedFrames = Frames = mono.size();
}

StreamedSound::StreamedSound(SoundFile opened) : file(std::move(opened)) {
  Channels = file.Info.channels;
  Frames = size_t(file.Info.frames);
}

const int16_t* StreamedSound::At(size_t frame) {
  if (frame < blockStart || frame >= blockEnd) {
    if (frame != blockEnd) file.Seek(frame);  // Usually not necessary, because the next block follows.
    size_t maxCount = block.size() / size_t(Channels), count = file.Read(block.data(), maxCount);
    if (count == 0) block.fill(0);  // The file is incomplete, so the rest is silent.
    blockStart = frame;
    blockEnd = frame + (count ? count : maxCount);
  }
  return &block[(frame - blockStart) * size_t(Channels)];
}

}  // namespace Engine
