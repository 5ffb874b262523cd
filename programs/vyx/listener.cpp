/*
 * Measures and logs what the speakers play, for scripts. Starting a recording replaces the
 * recorder, which discards the old log and measurements. From then on, the mixer's callback feeds
 * samples to the recorder, and the audio sources' event adds lines to its log. The two query
 * functions read from the same recorder and clear only the part that they report, so they can be
 * called independently.
 */
#include "listener.h"

#include <ebur128.h>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <sndfile.h>

#include <algorithm>
#include <memory>
#include <span>
#include <utility>

#include "base/error.h"
#include "engine/core/frame_time.h"
#include "engine/sound/audio_source.h"
#include "engine/sound/mixer.h"

namespace {

class LoudnessMeter {
public:
  // Splits the samples into blocks of 20 ms and asks for the momentary loudness after each one,
  // since a single query after a long buffer would miss a short peak in its middle. At 48000 Hz,
  // for example, a block would have 960 frames, which are 1920 floats. The last block can be
  // shorter.
  void Add(std::span<const float> stereo) {
    constexpr size_t blockSize = AudioClip::Rate / 50 * 2;
    while (!stereo.empty()) {
      std::span<const float> block = stereo.first(std::min(blockSize, stereo.size()));
      stereo = stereo.subspan(block.size());
      ebur128_add_frames_float(state.get(), block.data(), block.size() / 2);
      double momentary = 0;
      ebur128_loudness_momentary(state.get(), &momentary);
      maxMomentary = std::max(maxMomentary, momentary);
    }
  }
  // If nothing louder than the gate of the standard was added, the result is minus infinity, which
  // the report prints as "-inf".
  double Integrated() const {
    double loudness = 0;
    ebur128_loudness_global(state.get(), &loudness);
    return loudness;
  }
  double MaxMomentary() const { return maxMomentary; }

private:
  using AudioClip = Engine::AudioClip;
  struct DestroyState {
    // The library wants the address of a pointer, which it sets to null. Here that is only the
    // local copy.
    void operator()(ebur128_state* state) const { ebur128_destroy(&state); }
  };
  // The histogram mode keeps the memory constant, however long the recording gets.
  std::unique_ptr<ebur128_state, DestroyState> state{
      ebur128_init(2, AudioClip::Rate, EBUR128_MODE_I | EBUR128_MODE_M | EBUR128_MODE_HISTOGRAM)};
  // Also the lowest value that can be reported: silence measures as minus infinity and doesn't
  // replace it.
  double maxMomentary = -70;
};

struct SoundRecorder {
  // Closing completes the file. This happens when the next recording replaces the recorder, before
  // the new file is opened.
  std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> File{nullptr, sf_close};
  std::string SoundLog;
  LoudnessMeter Total, Music, Effects;

  // The effects are what remains of the mix without the music: a sample of 0.5 with music of 0.3
  // leaves 0.2. If the music is shorter than the mix, the rest counts as effects. The file gets
  // the full mix, and its size is counted in floats, not frames.
  void Record(std::span<const float> stereo, std::span<const float> music) {
    if (File) sf_write_float(File.get(), stereo.data(), sf_count_t(stereo.size()));
    std::vector<float> effects(stereo.begin(), stereo.end());
    std::ranges::transform(effects, music, effects.begin(), std::minus());
    Total.Add(stereo);
    Music.Add(music);
    Effects.Add(effects);
  }
};
std::unique_ptr<SoundRecorder> recorder;

SoundRecorder& CurrentRecorder() {
  if (!recorder) throw Error("no sound is being recorded: call \"listen\" first");
  return *recorder;
}

}  // namespace

std::string Listen(const std::vector<std::string>& arguments) {
  bool isFirst = !recorder;
  recorder = std::make_unique<SoundRecorder>();
  if (!arguments.empty()) {
    SF_INFO info{.samplerate = Engine::AudioClip::Rate, .channels = 2, .format = SF_FORMAT_OGG | SF_FORMAT_VORBIS};
    recorder->File.reset(sf_open(arguments[0].c_str(), SFM_WRITE, &info));
    if (!recorder->File) throw Error(fmt::format("can't create {}: {}", arguments[0], sf_strerror(nullptr)));
  }
  if (!isFirst) return "";  // The handlers below already exist, and always use the current recorder.
  Engine::Speakers.Listener = [](auto stereo, auto music) { recorder->Record(stereo, music); };
  Engine::AudioSource::Started.Add([](const Engine::AudioClip& clip, float delay) {
    std::string_view name = clip.Path;
    constexpr std::string_view folder = "Audio/";
    if (name.starts_with(folder)) name.remove_prefix(folder.size());
    // A delayed sound is logged with the time at which it becomes audible, so the lines aren't
    // necessarily in order of time.
    recorder->SoundLog +=
        fmt::format("{:.2f} {} {:.2f}\n", Engine::Time.UnscaledNow + double(delay), name, clip.Length());
  });
  return "";
}

std::string TakeSoundLog(const std::vector<std::string>&) { return std::exchange(CurrentRecorder().SoundLog, {}); }

std::string MeasureLoudness(const std::vector<std::string>& arguments) {
  SoundRecorder& sounds = CurrentRecorder();
  std::string title = fmt::format("{}", fmt::join(arguments, " "));
  std::string report =
      fmt::format("{}: {:.1f} LUFS, music {:.1f}, effects {:.1f} (max. {:.1f})\n", title, sounds.Total.Integrated(),
                  sounds.Music.Integrated(), sounds.Effects.Integrated(), sounds.Effects.MaxMomentary());
  // A new meter also forgets the maximum. This must follow the report, which reads the old values.
  // The sound log and the file continue.
  for (LoudnessMeter* meter : {&sounds.Total, &sounds.Music, &sounds.Effects}) *meter = {};
  return report;
}
