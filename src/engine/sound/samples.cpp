/*
 * Decodes sound files into 16-bit samples, either in full on a background thread or block by block
 * as a voice asks for them. Both SoundFile constructors end with CheckFormat, so the sample
 * classes can rely on one or two channels and at least one frame. Voices can share a preloaded
 * sound, but a streamed one has a single block and read position, so it serves one voice.
 */
#include "engine/sound/samples.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "base/error.h"
#include "engine/sound/audio_clip.h"

namespace Engine {

SoundFile::SoundFile(const std::string& path) : file(sf_open(path.c_str(), SFM_READ, &Info), sf_close) {
  CheckFormat(path);
}

SoundFile::SoundFile(std::shared_ptr<const std::string> bytes, const std::string& name)
    : memory(std::make_unique<Memory>(std::move(bytes))) {
  SF_VIRTUAL_IO access{
      .get_filelen = [](void* source) { return sf_count_t(static_cast<Memory*>(source)->Bytes->size()); },
      .seek =
          [](sf_count_t offset, int origin, void* source) {
            auto& [bytes, position] = *static_cast<Memory*>(source);
            auto size = sf_count_t(bytes->size());
            sf_count_t start = origin == SEEK_SET ? 0 : origin == SEEK_CUR ? position : size;
            // Keep the position inside the content, because std::string::copy throws if it starts
            // past the end.
            return position = std::clamp<sf_count_t>(start + offset, 0, size);
          },
      .read =
          [](void* target, sf_count_t count, void* source) {
            auto& [bytes, position] = *static_cast<Memory*>(source);
            auto copied = sf_count_t(bytes->copy(static_cast<char*>(target), size_t(count), size_t(position)));
            position += copied;
            return copied;
          },
      .write = nullptr,
      .tell = [](void* source) { return static_cast<Memory*>(source)->Position; }};
  // The callbacks get a pointer to the heap object, which stays valid when the SoundFile is moved.
  file.reset(sf_open_virtual(&access, SFM_READ, &Info, memory.get()));
  CheckFormat(name);
}

void SoundFile::CheckFormat(const std::string& name) const {
  if (!file) throw Error(fmt::format("{}: {}", name, sf_strerror(nullptr)));
  if (Info.samplerate != AudioClip::Rate || Info.channels > 2 || Info.frames <= 0) {
    throw Error(fmt::format("{}: expected a sound of one or two channels at {} Hz, found {} at {} Hz", name,
                            AudioClip::Rate, Info.channels, Info.samplerate));
  }
}

PreloadedSound::PreloadedSound(SoundFile file) {
  Channels = file.Info.channels;
  Frames = size_t(file.Info.frames);
  // Reach the full size before the thread starts, so that pointers returned by At stay valid while
  // it loads.
  data.resize(Frames * size_t(Channels));
  reader = std::jthread([this, file = std::move(file)](std::stop_token stop) mutable {
    while (loadedFrames < Frames && !stop.stop_requested()) {
      size_t count = file.Read(&data[loadedFrames * size_t(Channels)], std::min<size_t>(4096, Frames - loadedFrames));
      // Raised only after the samples are in place, because At hands out any frame below this
      // count.
      if (count > 0) loadedFrames += count;
      else loadedFrames = Frames;  // If the file is incomplete, the rest is silent.
    }
  });
}

PreloadedSound::PreloadedSound(const std::vector<float>& mono) {
  // Clamping first keeps the result within 16 bits: 1.5 becomes 1 and is stored as 32767.
  for (float value : mono) data.push_back(int16_t(std::lround(std::clamp(value, -1.f, 1.f) * 32767)));
  loadedFrames = Frames = mono.size();
}

StreamedSound::StreamedSound(SoundFile opened) : file(std::move(opened)) {
  Channels = file.Info.channels;
  Frames = size_t(file.Info.frames);
}

const int16_t* StreamedSound::At(size_t frame) {
  // The block is empty at first, so the first call reads. A returned pointer is valid until
  // another block is read.
  if (frame < blockStart || frame >= blockEnd) {
    if (frame != blockEnd) file.Seek(frame);  // Usually unnecessary, because blocks are read in order.
    // The 4096 values hold 2048 stereo frames or 4096 mono ones.
    size_t maxCount = block.size() / size_t(Channels), count = file.Read(block.data(), maxCount);
    if (count == 0) block.fill(0);  // The file is incomplete, so the rest is silent.
    blockStart = frame;
    blockEnd = frame + (count ? count : maxCount);
  }
  return &block[(frame - blockStart) * size_t(Channels)];
}

}  // namespace Engine
