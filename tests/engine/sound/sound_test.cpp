/*
 * Plays clips through the shared mixer and measures the samples that it returns, mostly without an
 * audio device. A test sets up a source, then pulls a number of frames, and the peak level tells
 * which sounds are audible. Time advances only as frames are mixed, except where a device or the
 * world's frames drive playback. Because the mixer outlives each test, the fixture first drains
 * it, and tests that pause or open it must undo that. Further tests cover the loudness meter and
 * the game's own sound files.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>

#include "base/files.h"
#include "engine/core/world.h"
#include "engine/sound/audio_source.h"
#include "engine/sound/loudness.h"
#include "engine/sound/register.h"

namespace {

using namespace Engine;

struct SoundTest : testing::Test {
  SoundTest() {
    RegisterSound(world);
    PlayFrames(3 * AudioClip::Rate);  // Sounds of the previous test fade out, and the mixer returns to full volume.
  }

  // Returns the peak level of the next `frames` frames.
  static float PlayFrames(size_t frames) {
    // A frame consists of two samples, one for each channel.
    std::vector<float> samples(frames * 2);
    Speakers.Mix(samples);
    float loudest = 0;
    for (float value : samples) loudest = std::max(loudest, std::abs(value));
    return loudest;
  }
  // A constant level instead of a wave makes the measured peak equal to level times volume,
  // whichever part of the clip is played.
  static std::unique_ptr<AudioClip> Tone(size_t frames, float level = 0.5f) {
    return AudioClip::Make("Audio/Tone", std::vector<float>(frames, level));
  }

  World world;
  Ref<AudioSource> source = Object::New("Radio")->Add<AudioSource>();
  std::unique_ptr<AudioClip> tone = Tone(1000);
};

}  // namespace

TEST_F(SoundTest, PlaysClipOnceOrLooped) {
  source->SetClip(tone.get());
  source->SetVolume(0.5f);
  source->Play();
  EXPECT_TRUE(source->IsPlaying());
  // The clip's level of 0.5 at volume 0.5 gives 0.25. After 900 of its 1000 frames, the next 200
  // still contain its end, and then it is silent.
  EXPECT_NEAR(PlayFrames(900), 0.25f, 0.01f);
  EXPECT_GT(PlayFrames(200), 0);
  EXPECT_EQ(PlayFrames(100), 0);
  EXPECT_FALSE(source->IsPlaying());

  source->Loop = true;
  source->Play();
  // 9990 frames are almost ten rounds of the clip, so a gap after any round would show up as
  // silence.
  for (int i = 0; i < 10; i++) EXPECT_GT(PlayFrames(999), 0);
  source->Pause();
  EXPECT_EQ(PlayFrames(100), 0);
  source->Resume();
  EXPECT_GT(PlayFrames(100), 0);
  source->Stop();
  PlayFrames(100);  // The sound fades out to avoid a click.
  EXPECT_EQ(PlayFrames(100), 0);
}

TEST_F(SoundTest, RespectsStartDelay) {
  source->SetClip(tone.get());
  source->Play(0.01f);
  // At 44,100 frames per second, a delay of 0.01 seconds lasts 441 frames.
  EXPECT_EQ(PlayFrames(441), 0);
  EXPECT_GT(PlayFrames(10), 0);
}

TEST_F(SoundTest, IsSilentFromTheFirstSampleWhenMuted) {
  // Muted before anything starts, so there is nothing to fade out and even the first sample must
  // be 0. The muted clip still advances, and its second half is heard after unmuting.
  source->Mute(true);
  source->SetClip(tone.get());
  source->Play();
  source->PlayOnce(tone.get());
  EXPECT_EQ(PlayFrames(500), 0);
  source->Mute(false);
  EXPECT_GT(PlayFrames(500), 0);
}

TEST_F(SoundTest, PlaysOverlappingSounds) {
  source->PlayOnce(tone.get(), 0.5f);
  source->PlayOnce(tone.get(), 0.5f);
  EXPECT_FALSE(source->IsPlaying());
  // Two sounds of 0.5 * 0.5 add up to 0.5. Sounds started by PlayOnce don't make the source count
  // as playing.
  EXPECT_NEAR(PlayFrames(500), 0.5f, 0.01f);
  source->Owner()->SetActive(false);
  PlayFrames(100);
  EXPECT_EQ(PlayFrames(100), 0);
}

// However many sounds are played, the music continues: if necessary, a new sound replaces the oldest of the others.
TEST_F(SoundTest, MusicSurvivesManySounds) {
  // The different levels show which sounds are still alive: 0.11 means music and first sound, 0.01
  // means music alone.
  std::unique_ptr<AudioClip> piece = Tone(10'000, 0.01f), first = Tone(10'000, 0.1f), silence = Tone(10'000, 0);
  Ref<AudioSource> others = Object::New("Battle")->Add<AudioSource>();
  others->Priority = 0;
  source->Loop = true;
  source->SetClip(piece.get());
  source->Play();
  others->PlayOnce(first.get());
  // Starts at 2 because the music and the first sound already use two voices. After this loop all
  // voices are taken.
  for (size_t i = 2; i < Mixer::MaxVoices; i++) others->PlayOnce(silence.get());
  EXPECT_NEAR(PlayFrames(100), 0.11f, 0.005f);
  // One sound too many. It must replace the first sound, the oldest one that isn't music.
  others->PlayOnce(silence.get());
  PlayFrames(100);
  EXPECT_NEAR(PlayFrames(100), 0.01f, 0.001f);
  for (int i = 0; i < 100; i++) others->PlayOnce(silence.get());
  PlayFrames(100);
  EXPECT_NEAR(PlayFrames(100), 0.01f, 0.001f);
}

TEST_F(SoundTest, FadesInWhenStartedMidway) {
  source->SetClip(tone.get());
  // Starts 0.01 seconds into the clip, where its level is already 0.5. Without a fade, the jump
  // from silence would click.
  source->Play(0, 0.01f);
  std::vector<float> samples(200);
  Speakers.Mix(samples);
  EXPECT_LT(samples[0], 0.01f);
  // Sample 198 belongs to the 100th frame, so the fade must be over by then.
  EXPECT_NEAR(samples[198], 0.5f, 0.01f);
}

TEST_F(SoundTest, LimitsLoudSounds) {
  // Unlimited, the sum would be 100 * 0.5 = 50.
  for (int i = 0; i < 100; i++) source->PlayOnce(tone.get());
  EXPECT_LE(PlayFrames(500), 1);
}

TEST_F(SoundTest, PausedMixerPlaysOnlyMarkedSources) {
  source->SetClip(tone.get());
  source->Play();
  Speakers.Pause(true);
  EXPECT_EQ(PlayFrames(100), 0);
  source->PlaysWhilePaused = true;
  source->PlayOnce(tone.get());
  EXPECT_GT(PlayFrames(100), 0);
  // The mixer is shared, so the next test would otherwise start paused.
  Speakers.Pause(false);
}

TEST_F(SoundTest, ClipsEndWithoutAudioDevice) {
  source->SetClip(tone.get());
  source->Play();
  // Nothing pulls samples here, so the world's frames must move playback on. The clip lasts about
  // 0.023 seconds: it still plays after 0.01 and has ended after 0.04.
  world.RunFrame(0.01);
  EXPECT_TRUE(source->IsPlaying());
  world.RunFrame(0.03);
  EXPECT_FALSE(source->IsPlaying());
}

TEST_F(SoundTest, AudioDevicePullsSamples) {
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  ASSERT_TRUE(Speakers.Open());
  source->SetClip(tone.get());
  source->Play();
  // Waits for at most 5 seconds, so a device that pulls nothing fails the test instead of blocking
  // it.
  for (int i = 0; i < 500 && source->IsPlaying(); i++) usleep(10'000);
  EXPECT_FALSE(source->IsPlaying());
  Speakers.Close();
}

TEST_F(SoundTest, RetriesAudioDeviceLessAndLessOften) {
  auto opensAt = [](double now, const char* driver) {
    setenv("SDL_AUDIODRIVER", driver, 1);
    Speakers.EnsureOpen(now);
    return Speakers.IsOpen();
  };
  // The failure at 1 blocks attempts for 2 seconds, the failure at 3 for 4 seconds. At 2.9 and 6.9
  // the driver would work, so a closed device proves that nothing was tried.
  EXPECT_FALSE(opensAt(1, "nobody"));
  EXPECT_FALSE(opensAt(2.9, "dummy"));
  EXPECT_FALSE(opensAt(3, "nobody"));
  EXPECT_FALSE(opensAt(6.9, "dummy"));
  EXPECT_TRUE(opensAt(7, "dummy"));
  Speakers.Close();
}

TEST(Loudness, MatchesLufsStandard) {
  struct Case {
    double pitch, loudness;  // In Hz, and in LUFS according to the standard.
  };
  // A sine with amplitude 0.1 has a power of -23 dB per channel, and both channels together give
  // -20. The other two pitches check the weighting, which lowers deep tones and raises high ones.
  for (const Case& tone : {Case{1000, -20}, Case{40, -26.25}, Case{8000, -16.65}}) {
    Loudness meter;
    std::vector<float> second(AudioClip::Rate * 2);
    // Each value of i / 2 occurs twice, so both channels get the same wave.
    for (size_t i = 0; i < second.size(); i++)
      second[i] = 0.1f * float(std::sin(2 * 3.14159265 * tone.pitch * double(i / 2) / AudioClip::Rate));
    for (int i = 0; i < 40; i++) meter.AddSamples(second);
    EXPECT_NEAR(meter.Lufs(), tone.loudness, 0.1) << tone.pitch;
    std::ranges::fill(second, 0.f);
    for (int i = 0; i < 40; i++) meter.AddSamples(second);
    EXPECT_LT(meter.Lufs(), -50);  // Older sounds no longer count.
  }
}

// Music is streamed, even if its file exists only in memory.
TEST_F(SoundTest, PlaysFilesInMemory) {
  std::string file = BINARY_DIR "/content/Audio/Music/Menu.ogg";
  auto playSecond = [&](const std::unique_ptr<AudioClip>& clip) {
    source->SetClip(clip.get());
    source->Play();
    float loudest = PlayFrames(AudioClip::Rate);
    source->Stop();
    PlayFrames(100);  // The sound fades out.
    return loudest;
  };
  float loudest = playSecond(AudioClip::Open(file));
  EXPECT_GT(loudest, 0);
  // The levels must be exactly equal, since both clips are decoded from the same bytes.
  EXPECT_EQ(playSecond(AudioClip::FromBytes("Menu", IOUtils::LoadText(file))), loudest);
  EXPECT_THROW(AudioClip::FromBytes("Menu", "not a sound"), Error);
}

// Checks the length and the volume of all sounds in the game.
TEST_F(SoundTest, GameSoundsHaveValidLevelsAndLengths) {
  world.Assets.AddFolder(BINARY_DIR "/content");
  std::vector<std::string> paths = world.Assets.List("Audio/", ".ogg");
  // With an empty list, the loop below would check nothing and pass.
  EXPECT_GT(paths.size(), 12u);
  for (const std::string& path : paths) {
    Ref<AudioClip> clip = world.Assets.Load<AudioClip>(path);
    ASSERT_TRUE(clip) << path;
    bool isMusic = path.starts_with("Audio/Music/");
    EXPECT_GT(clip->Length(), isMusic ? 20 : 0.05f) << path;
    EXPECT_LT(clip->Length(), isMusic ? 200 : 7) << path;
    source->SetClip(clip);
    // A looping source would never stop, and neither would the loop that waits for it.
    source->Loop = false;
    source->Play();
    float loudest = 0;
    while (source->IsPlaying()) {
      float now = PlayFrames(AudioClip::Rate / 10);
      loudest = std::max(loudest, now);
    }
    EXPECT_GT(loudest, 0.05f) << path;
    EXPECT_LT(loudest, 0.97f) << path;
  }
}
