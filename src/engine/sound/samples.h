#pragma once

#include <sndfile.h>

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <thread>
#include <vector>

namespace Engine {

// What a clip sounds like, for the mixer's thread.
class Samples {
public:
  virtual ~Samples() = default;
  int Channels = 1;
  size_t Frames = 0;
  virtual const int16_t* At(size_t frame) = 0;  // A value for each channel. Null while it is still being read.
};

class SoundFile {
public:
  explicit SoundFile(const std::string& path);  // An Error that tells what is wrong with it.
  size_t Read(int16_t* to, size_t frames) {
    return size_t(std::max<sf_count_t>(0, sf_readf_short(file.get(), to, sf_count_t(frames))));
  }
  void Seek(size_t frame) { sf_seek(file.get(), sf_count_t(frame), SEEK_SET); }

  SF_INFO Info{};

private:
  std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file;
};

// A short sound, which many voices share. Another thread reads it.
class PreloadedSound final : public Samples {
public:
  explicit PreloadedSound(SoundFile file);
  explicit PreloadedSound(const std::vector<float>& mono);
  const int16_t* At(size_t frame) override { return frame < ready ? &data[frame * size_t(Channels)] : nullptr; }

private:
  std::vector<int16_t> data;
  std::atomic<size_t> ready = 0;
  std::jthread reader;
};

// A long one, which would fill the memory. Each voice reads its own while it sounds.
class StreamedSound final : public Samples {
public:
  explicit StreamedSound(SoundFile file);
  const int16_t* At(size_t frame) override;

private:
  SoundFile file;
  std::array<int16_t, 4096> block;
  size_t first = 0, end = 0;  // The frames that are in it.
};

}  // namespace Engine
