// Renders one of the game's sounds from its description. See `make_sound --help`.

#include <fmt/format.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <string_view>

#include "base/files.h"
#include "sound.h"

namespace {

constexpr const char* help = R"(Usage: make_sound SOUNDFONT FILE.json OUT.ogg

Renders a sound from its description: an effect, or music that loops without a gap. content/sounds/README.md explains
the descriptions. Example:

  build/make_sound /usr/share/sounds/sf2/FluidR3_GM.sf2 content/sounds/Sfx/ButtonClick.json click.ogg
)";

// Removes the silence before and after the sound, and fades out its end.
void Trim(Stereo& sound) {
  float silenceLevel = 0;  // 40 dB below the peak.
  for (float value : sound.Data) silenceLevel = std::max(silenceLevel, std::abs(value) * 0.01f);
  size_t begin = 0, end = sound.Frames();
  auto isSilent = [&](size_t frame) {
    return std::abs(sound.Data[frame * 2]) < silenceLevel && std::abs(sound.Data[frame * 2 + 1]) < silenceLevel;
  };
  while (end > 0 && isSilent(end - 1)) end--;
  while (begin < end && isSilent(begin)) begin++;
  sound.Data.assign(sound.Data.begin() + long(begin * 2), sound.Data.begin() + long(end * 2));
  size_t fadeFrames = std::min<size_t>(sound.Frames(), Rate / 20);
  for (size_t i = 0; i < fadeFrames * 2; i++) sound.Data[sound.Data.size() - 1 - i] *= float(i) / float(fadeFrames * 2);
}

// Rounds off loud peaks and leaves everything else unchanged.
float SoftClip(float value) {
  constexpr float knee = 0.7f, ceiling = 0.92f;
  float magnitude = std::abs(value);
  if (magnitude <= knee) return value;
  float softened = knee + (ceiling - knee) * std::tanh((magnitude - knee) / (ceiling - knee));
  return std::copysign(softened, value);
}

void SaveOgg(const Stereo& sound, const std::string& path, double quality) {
  SF_INFO info{.samplerate = Rate, .channels = 2, .format = SF_FORMAT_OGG | SF_FORMAT_VORBIS};
  std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(sf_open(path.c_str(), SFM_WRITE, &info), sf_close);
  if (!file) throw Error("can't create " + path + ": " + sf_strerror(nullptr));
  sf_command(file.get(), SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
  for (size_t frame = 0; frame < sound.Frames();) {  // The encoder accepts only a limited number of frames at once.
    size_t count = std::min<size_t>(4096, sound.Frames() - frame);
    sf_writef_float(file.get(), &sound.Data[frame * 2], sf_count_t(count));
    frame += count;
  }
  file.reset();  // Closing the file doesn't report a full disk, so read it back to check it.
  info = {};
  file.reset(sf_open(path.c_str(), SFM_READ, &info));
  if (!file || info.frames != sf_count_t(sound.Frames())) throw Error("can't write " + path + ": is the disk full?");
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 4) {
    bool isHelpRequested = count == 2 && arguments[1] == std::string_view("--help");
    std::fputs(help, isHelpRequested ? stdout : stderr);
    return isHelpRequested ? 0 : 2;
  }
  std::string inputPath = arguments[2], outputPath = arguments[3];
  try {
    auto sound = ReadRecord<Sound>(Json::Parse(IOUtils::LoadText(inputPath), inputPath), {.ShouldRejectUnknown = true});
    Stereo stereo = Play(sound, arguments[1]);
    stereo.Add(Synthesise(sound.Layers));
    if (!sound.IsMusic()) Trim(stereo);
    stereo.SetLoudness(sound.Loudness, sound.IsMusic());
    for (float& value : stereo.Data) value = SoftClip(value);
    IOUtils::CreateFolder(std::filesystem::absolute(outputPath).parent_path());
    // Music is encoded at a lower quality, about 80 kbit/s, because it is three times as large as all other sounds
    // together.
    SaveOgg(stereo, outputPath, sound.IsMusic() ? 0.1 : 0.5);
  } catch (const std::exception& error) {
    fmt::print(stderr, "{}: {}\n", inputPath, error.what());
    return 1;
  }
}
