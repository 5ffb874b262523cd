/*
 * Checks the sound manager and the components that play sounds. Effects take turns on a row of
 * audio sources, while music has a source of its own, where one piece can fade out before the next
 * begins. Running frames moves the fades on, and mixing samples moves the playback on. Most checks
 * look at the state of the sources, and a few at the mixed samples.
 */
#include <algorithm>

#include "game.h"
#include "res/sound_manager.h"
#include "res/sound_triggers.h"

using Engine::AudioClip;
using Engine::AudioSource;
using Lib::Snd::SoundManager;

namespace {

struct SoundManagerTest : ResourceTest {
  SoundManagerTest() {
    world.Assets.AddFolder(BINARY_DIR "/content");
    sound = SoundManager::CreateInstance();
    sound->Init("Prefabs/Snd/UiSoundDefs");
    sound->LoadSoundDef();
    music = sound->MusicSource;
    Engine::Speakers.Mix(leftovers);
  }
  // Returns the index of the source that plays the delayed sound.
  int LastUsed() {
    std::vector<Ref<AudioSource>> all = sound->Owner()->GetAll<AudioSource>();
    // The first source isn't one of those for effects, so the second one counts as number 0.
    for (size_t i = 1; i < all.size(); i++) {
      if (all[i]->Clip() == tone) return int(i) - 1;
    }
    return -1;
  }
  std::string_view Music() const { return music->IsPlaying() ? music->Clip()->Name() : "none"; }

  std::vector<float> leftovers = std::vector<float>(200);  // Receives what is left of the previous test's sounds.
  Ref<SoundManager> sound;
  Ref<AudioSource> music;
  // Owns the clip that tone refers to, so it has to be declared before tone.
  std::unique_ptr<AudioClip> ownTone = AudioClip::Make("Tone", std::vector<float>(44100 * 10, 0.1f));
  Ref<const AudioClip> tone = ownTone.get();
};

}  // namespace

TEST_F(SoundManagerTest, UsesSourcesInTurn) {
  // Ten sounds go round the whole row, whether given by name or as a clip, so the next one gets
  // source 0 again.
  for (int i = 0; i < 10; i++) {
    if (i == 5) sound->PlaySfx("ButtonClick");
    else sound->PlaySfx(tone);
  }
  sound->PlayDelayedSfx(tone, 1);
  EXPECT_EQ(LastUsed(), 0);
  sound->StopSfx();
  sound->MuteSfx(true);
  // Neither a sound played while muted nor an unknown name uses up a source, so after source 0
  // comes source 1.
  sound->PlaySfx("ButtonClick");
  sound->PlayDelayedSfx(tone, 1);
  sound->MuteSfx(false);
  sound->PlaySfx("NoSuchSound");
  sound->PlayDelayedSfx(tone, 1);
  EXPECT_EQ(LastUsed(), 1);
}

TEST_F(SoundManagerTest, StoppedSourceRegainsVolume) {
  sound->PlayDelayedSfx(tone, 0);
  Ref<AudioSource> source = sound->Owner()->GetAll<AudioSource>()[1];
  sound->StopSfx("Tone", true);
  Frames(1, 0.05);
  EXPECT_LT(source->Volume(), 1);
  // Makes 0.25 seconds in all, after which the fade has to be over. The source must be back at
  // full volume, or the next sound that gets it would be too quiet.
  Frames(4, 0.05);
  EXPECT_FALSE(source->Clip());
  EXPECT_EQ(source->Volume(), 1);
}

// The same jingle was played before, by another source.
TEST_F(SoundManagerTest, StopsSoundOnItsCurrentSource) {
  std::unique_ptr<AudioClip> jingle = AudioClip::Make("Jingle", std::vector<float>(50, 0.1f));
  sound->PlayDelayedSfx(jingle.get(), 0);
  // Mixing 200 values plays the 50 samples of the jingle to their end, so the first source falls
  // silent.
  Engine::Speakers.Mix(leftovers);
  sound->PlayDelayedSfx(jingle.get(), 0);
  Ref<AudioSource> second = sound->Owner()->GetAll<AudioSource>()[2];
  EXPECT_TRUE(second->IsPlaying());
  sound->StopSfx("Jingle", false);
  EXPECT_FALSE(second->IsPlaying());
}

TEST_F(SoundManagerTest, CountsSoundVariants) {
  Lib::Snd::SoundDef defs;
  // Names that differ in the number at their end are variants of one sound. Hit has two of them,
  // but there is no entry that is called just Solo.
  for (const char* name : {"Hit1", "Hit2", "Solo1"}) defs.Sfx.push_back({name, tone, "", 1});
  EXPECT_EQ(defs.GetSfxCount("Hit"), 2);
  EXPECT_EQ(defs.GetSfxCount("Solo"), 1);
  EXPECT_FALSE(defs.GetSfxClipInfo("Solo"));
  EXPECT_FALSE(defs.GetMusicClipInfo("Hit1"));
  const auto* music = Lib::Snd::EmptySoundDef().GetMusicClipInfo("ep02_main07");
  bool isLoaded = false;
  // No frame is run afterwards, so the clip has to be loaded by the time Run returns.
  Engine::Run(
      res, res->LoadAsync<const AudioClip>(music->ClipName, [&](Ref<const AudioClip> clip) { isLoaded = bool(clip); }));
  EXPECT_TRUE(isLoaded);
}

TEST_F(SoundManagerTest, MusicFadesOutBeforeNextBegins) {
  std::string musicAtEnd;
  sound->PlayMusic("MenuMusic");
  EXPECT_EQ(Music(), "Menu");
  // An unknown name leaves the current music playing.
  sound->PlayMusic("NoSuchMusic");
  EXPECT_EQ(Music(), "Menu");
  float volume = sound->MusicVolume();
  // The callback runs between the two pieces, when the old one has ended and the new one hasn't
  // begun, so it sees "none".
  sound->StopMusic(true, [&] { musicAtEnd += Music(); });
  // Requested during the fade, so the tone has to wait until Menu has faded out.
  sound->PlayMusic(tone, 0.4f);
  Frames(1, 0.05);
  EXPECT_EQ(Music(), "Menu");
  EXPECT_LT(sound->MusicVolume(), volume);
  Frames(4, 0.05);
  EXPECT_EQ(musicAtEnd, "none");
  EXPECT_EQ(Music(), "Tone");
  EXPECT_FLOAT_EQ(sound->MusicVolume(), 0.4f);

  sound->PlayMusic("MenuMusic");
  sound->StopMusic(true);
  sound->PlayMusic("MenuMusic");  // The same music again, from the beginning.
  Frames(5, 0.05);
  EXPECT_EQ(Music(), "Menu");
  sound->StopMusic(true);
  sound->PlayMusic("MenuMusic");
  sound->StopMusic(true);  // The last call determines the result.
  Frames(5, 0.05);
  EXPECT_EQ(Music(), "none");
  bool isStopped = false;
  // Nothing is playing, so there is nothing to fade and the callback runs immediately.
  sound->StopMusic(true, [&] { isStopped = true; });
  EXPECT_TRUE(isStopped);
}

TEST_F(SoundManagerTest, RepeatedMusicStartsAtDifferentPosition) {
  // One second of silence followed by one second of sound, so the samples tell where the playback
  // began.
  std::vector<float> halfSilent(44100 * 2);
  std::fill(halfSilent.begin() + 44100, halfSilent.end(), 0.1f);
  std::unique_ptr<AudioClip> clip = AudioClip::Make("Piece", halfSilent);
  const Lib::Snd::SoundDef::SoundInfo piece{.Name = "Piece", .Clip = clip.get(), .Starts = {1, 0}};
  auto isAudible = [] {
    std::vector<float> samples(4410);
    Engine::Speakers.Mix(samples);
    return std::ranges::any_of(samples, [](float value) { return value != 0; });
  };
  // The starts are taken in turn: at second 1, which is audible, at second 0, which is silent, and
  // then at second 1 again.
  for (bool isLoudPart : {true, false, true}) {
    sound->StopMusic(false);
    sound->PlayMusic(piece);
    isAudible();  // Skips the end of the previous music.
    EXPECT_EQ(isAudible(), isLoudPart);
  }
  // The clip is destroyed at the end of this test, so it must not go on playing.
  sound->StopMusic(false);
}

TEST_F(SoundManagerTest, NotesRiseAndStayAmongTheHighest) {
  std::string playedNotes;
  // The handler refers to a local string, and Started is shared by all sources, so it has to be
  // cleared before the test ends.
  AudioSource::Started.Add([&](const AudioClip& clip, float) { playedNotes += std::string(clip.Name()) + " "; });
  // Notes up to 8 are played as they are. Higher ones repeat the top three: 9 gives 7, 10 gives 6,
  // 11 gives 8, and 12 gives 7 again.
  for (int i : {1, 2, 8, 9, 10, 11, 12}) {
    sound->PlayNote("CoinLand", i);
    Frames(1, 0.1);
  }
  // The number is dropped here, and the sound with the plain name is played.
  sound->PlayNote("TrophyLand", 3);
  AudioSource::Started.Clear();
  EXPECT_EQ(playedNotes, "CoinLand1 CoinLand2 CoinLand8 CoinLand7 CoinLand6 CoinLand8 CoinLand7 TrophyLand ");
}

TEST_F(SoundManagerTest, RestoresPreviousMusic) {
  sound->PlayMusic(tone, 0.3f);
  sound->PushMusic();
  sound->PlayMusic("MenuMusic");
  EXPECT_EQ(Music(), "Menu");
  sound->PopMusic();
  EXPECT_EQ(Music(), "Tone");
  // The piece is restored but its volume isn't: it was 0.3 before PushMusic.
  EXPECT_EQ(sound->MusicVolume(), 1);
  sound->PauseMusic();
  EXPECT_EQ(Music(), "none");
  sound->UnPauseMusic();
  EXPECT_EQ(Music(), "Tone");
}

TEST_F(SoundManagerTest, MutedMusicStartsSilent) {
  sound->MuteMusic(true);
  sound->PlayMusic(tone, 1);
  // Filled with ones, so that the zeros expected below can only come from the mixer.
  std::vector<float> samples(2000, 1.f);
  Engine::Speakers.Mix(samples);
  EXPECT_EQ(samples, std::vector<float>(2000, 0.f));
}

TEST_F(SoundManagerTest, ObjectsPlayTheirOwnSounds) {
  Ref<Engine::Object> bell = Engine::Object::New("Bell");
  auto triggers = bell->Add<Kelvar::Sounds::AnimatorTriggerSounds>();
  triggers->UseGlobalSounds = false;
  triggers->SoundDefinitions = {{"Ring", tone}};
  EXPECT_TRUE(bell->Call({.Call = "PlaySound", .Text = "Ring"}));

  auto source = bell->Add<AudioSource>();
  source->SetClip(tone);
  bell->Add<App::AudioSourceController>();
  // The controller starts the source in the next frame, not at the moment when it is added.
  EXPECT_FALSE(source->IsPlaying());
  Frames(1);
  EXPECT_TRUE(source->IsPlaying());
}
