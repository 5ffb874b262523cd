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

// A clip's samples. A frame consists of one sample per channel. The mixer reads samples on its own thread.
class Samples {
public:
  virtual ~Samples() = default;
  int Channels = 1;
  size_t Frames = 0;
  // Returns the frame's sample for each channel, or null if the frame hasn't been loaded yet.
  virtual const int16_t* At(size_t frame) = 0;
};

class SoundFile {
public:
  // Both throw an Error if the file can't be used.
  explicit SoundFile(const std::string& path);
  SoundFile(std::shared_ptr<const std::string> bytes, const std::string& name);  // Reads an in-memory file.
  size_t Read(int16_t* buffer, size_t frames) {
    return size_t(std::max<sf_count_t>(0, sf_readf_short(file.get(), buffer, sf_count_t(frames))));
  }
  void Seek(size_t frame) { sf_seek(file.get(), sf_count_t(frame), SEEK_SET); }

  SF_INFO Info{};

private:
  struct Memory {
    std::shared_ptr<const std::string> Bytes;
    sf_count_t Position = 0;
  };
  void CheckFormat(const std::string& name) const;

  std::unique_ptr<Memory> memory;  // Null for a file on disk.
  std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file = {nullptr, sf_close};
};

// A short sound, which can be shared by many voices. The file is loaded on another thread.
class PreloadedSound final : public Samples {
public:
  explicit PreloadedSound(SoundFile file);
  explicit PreloadedSound(const std::vector<float>& mono);
  const int16_t* At(size_t frame) override { return frame < loadedFrames ? &data[frame * size_t(Channels)] : nullptr; }

private:
  std::vector<int16_t> data;
  std::atomic<size_t> loadedFrames = 0;
  std::jthread reader;
};

// A sound that is too long to be kept in memory. Each voice streams it from the file.
class StreamedSound final : public Samples {
public:
  explicit StreamedSound(SoundFile file);
  const int16_t* At(size_t frame) override;

private:
  SoundFile file;
  std::array<int16_t, 4096> block;
  size_t blockStart = 0, blockEnd = 0;  // The frames in `block`.
};

}  // namespace Engine
