#include "battle/view/sound_handler.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/frame_time.h"
#include "engine/core/random.h"
#include "engine/core/world.h"
#include "engine/sound/loudness.h"
#include "figure/defs.h"
#include "figure/prototype.h"
#include "figure/visual.h"
#include "res/sound_manager.h"

namespace App::Vis {

using Lib::Snd::ISoundDef;
using Lib::Snd::SoundManager;

const ISoundDef& SoundHandler::Sounds() const {
  static const Lib::Snd::EmptySoundDef none;
  return soundTable ? static_cast<const ISoundDef&>(*soundTable) : none;
}

void SoundHandler::PlayNamed(std::string_view name) {
  const ISoundDef::SoundInfo* sound = Sounds().GetSfxClipInfo(name);
  if (sound) SoundManager::Current()->PlaySfx(*sound);
}

void SoundHandler::PlayFanfare(const std::string& path) {
  static double nextFreeTime = 0;
  constexpr double maxWait = 3;  // In seconds. If the wait would be longer, the sound is played immediately.
  Clip clip = Engine::World::Current().Assets.Load<Engine::AudioClip>(path);
  if (!clip) return Engine::World::Current().ReportProblem("Can't load the sound " + path);
  constexpr double pause = 0.05;  // Silence between two fanfares, in seconds.
  double wait = nextFreeTime - Engine::Time.Now;
  if (wait < 0 || wait > maxWait) wait = 0;
  nextFreeTime = Engine::Time.Now + wait + clip->Length() + pause;
  SoundManager::Current()->PlayDelayedSfx(clip, float(wait));
}

// Returns the sound or, if it doesn't exist, its variants. For "Fall", these are "Fall1", "Fall2" and so on.
static std::vector<Ref<const Engine::AudioClip>> LoadVariants(const std::string& path) {
  Engine::Assets& assets = Engine::World::Current().Assets;
  if (Ref<const Engine::AudioClip> clip = assets.Load<Engine::AudioClip>(path)) return {clip};
  std::vector<Ref<const Engine::AudioClip>> variants;
  while (Ref<const Engine::AudioClip> clip = assets.Load<Engine::AudioClip>(path + std::to_string(variants.size() + 1)))
    variants.push_back(clip);
  return variants;
}

void SoundHandler::PlayClip(std::string_view path) {
  auto [entry, isNew] = clipVariants.try_emplace(std::string(path));
  auto& [name, clips] = *entry;
  if (isNew) {
    clips = LoadVariants(name);
    if (clips.empty()) Engine::World::Current().ReportProblem("Can't load the sound " + name);
  }
  PlayRandom(clips);
}

// Returns the volume of the next hit. Adjusts it gradually, based on the current loudness, so that small and large
// battles are about equally loud. Simultaneous hits are quieter.
float SoundHandler::UpdateHitGain() {
  constexpr float targetLoudness = -19;               // The loudness to aim for, in LUFS.
  constexpr float maxGain = 8, gainPerSecond = 0.2f;  // Decibels.
  constexpr double hitWindow = 0.2;                   // Seconds.
  constexpr double usualHits = 3;                     // Hits in this window. If there are more, each is quieter.
  double elapsed = Engine::Time.Now - lastHitTime;
  lastHitTime = Engine::Time.Now;
  recentHits = recentHits * std::exp(-elapsed / hitWindow) + 1;
  float difference = std::clamp(targetLoudness - Engine::EffectsLoudness.Lufs(), -maxGain, maxGain);
  hitGain = std::clamp(hitGain + difference * gainPerSecond * float(std::min(elapsed, 1.0)), -maxGain, maxGain);
  // The first factor is hitGain, converted from decibels. The second one makes simultaneous hits quieter.
  return std::pow(10.f, hitGain / 20) * float(std::sqrt(std::min(usualHits / recentHits, 1.0)));
}

void SoundHandler::PlayRandom(const std::vector<Clip>& clips, float delay, bool isFullVolume) {
  if (clips.empty()) return;
  Clip clip = Engine::Random.Pick(clips);
  if (!clip) return;
  constexpr double voicePause = 2;  // In seconds. Only one voice speaks at a time.
  bool wasVoiceRecent = Engine::Time.Now - lastVoiceTime < voicePause;
  auto isVoice = [&] { return clip->Name().starts_with("Voice"); };
  if (isVoice() && wasVoiceRecent) clip = clips.front();  // Try the first clip, which may not be a voice.
  if (isVoice()) {
    if (wasVoiceRecent) return;
    lastVoiceTime = Engine::Time.Now + delay;
  }
  if (SoundManager::Current()->IsDuplicate(clip)) return;
  if (delay > 0) SoundManager::Current()->PlayDelayedSfx(clip, delay);
  else SoundManager::Current()->PlaySfx(clip, isFullVolume || isVoice() ? 1 : UpdateHitGain());
}

// Plays the sound of a new unit. After the summoning circle has opened, the unit drops from the sky. Delays the sound
// so that its thud coincides with the landing.
void SoundHandler::OnUnitCreated(Battle::IVisualUnit* unit, bool isSummoned) {
  constexpr float fallTime = 0.2f, thudTime = 0.29f;
  if (unit)
    PlayRandom(static_cast<Visual*>(unit)->Prototype->SummonSfx,
               isSummoned ? Visual::SummonDelay + fallTime - thudTime : 0);
}

// Plays the summoning sound. Skipped for the player's own cards if the card's button made a sound in the same frame.
void SoundHandler::OnUnitSummoned(Visual& owner) {
  if (owner.Side != Battle::CombatSide::Player) PlayNamed("unit_summon_opponent");
  else if (!SoundManager::Current()->HasPlayedThisFrame()) PlayNamed("unit_summon_player");
}

void SoundHandler::OnSummonerHit() {
  // In seconds. Irregular, so that a siege doesn't sound like a ticking clock.
  constexpr float minPause = 1, maxPause = 1.9f;
  constexpr int variants = 3;
  if (Engine::Time.Now < nextSummonerHitTime) return;
  nextSummonerHitTime = Engine::Time.Now + Engine::Random.Float(minPause, maxPause);
  PlayNamed("summoner_hit" + std::to_string(1 + Engine::Random.Int(variants)));
}

void SoundHandler::OnBossEnters() { PlayJingle("boss_enters"); }

void SoundHandler::OnIntroduced(Visual& body) {
  if (body.Type == VisType::Character) {
    PlayNamed("boss_shows_himself");
    return OnSpeech(body);
  }
  SoundManager::Current()->StopMusic(/*useFade*/ true);
  isMusicPlaying = false;
  PlayNamed("card_shows_itself");
}

void SoundHandler::OnSpeech(Visual& summoner) {
  if (summoner.Prototype) PlayRandom(summoner.Prototype->SummonSfx);
}

// Plays the sound of an attack. Ignores summoners that are summoning a unit: this triggers the same animation event as
// an attack, but has its own sound.
void SoundHandler::OnAttack(Visual& attacker) {
  if (attacker.AnimatorTrigger != Defs::Triggers::Summon) PlayRandom(attacker.Prototype->AttackSfx);
}
void SoundHandler::OnImpact(Visual& attacker) { PlayRandom(attacker.Prototype->ImpactSfx); }
void SoundHandler::OnDeath(Visual& unit) { PlayRandom(unit.Prototype->DeathSfx, 0, unit.Type == VisType::Character); }

// Chooses the battle music. The "hard" and "hell" versions of a mission have the same music as the main one.
void SoundHandler::OnMissionStarted(const std::string& missionId, const Battle::BattleTimeLimits& limits) {
  std::string name = missionId;
  for (std::string_view difficulty : {"hard", "hell"}) {
    size_t position = name.find(difficulty);
    while (position != name.npos) {
      name.replace(position, difficulty.size(), "main");
      position = name.find(difficulty);
    }
  }
  const ISoundDef::SoundInfo* musicInfo = Sounds().GetMusicClipInfo(name);
  if (!musicInfo) musicInfo = Sounds().GetMusicClipInfo("ep01_main01");
  music = musicInfo ? *musicInfo : ISoundDef::SoundInfo();
  // In seconds. All tracks end at this time. In shorter battles, the music starts partway through the track, so that
  // both end together.
  constexpr float musicLength = 180;
  musicOffset = limits.Enabled ? std::max(0.f, musicLength - float(limits.MatchDuration) / 1000) : 0;
}

void SoundHandler::OnBattleContinued(int battleTime) {
  if (music.Name.empty() || isMusicPlaying) return;
  isMusicPlaying = true;
  music.Starts = {musicOffset + float(battleTime) / 1000};
  StopJingles();
  SoundManager::Current()->PlayMusic(music);
}

void SoundHandler::OnBattleDecided(bool byFatalHit) {
  constexpr float shortFade = 0.5f, longFade = 1.5f;  // Seconds.
  music = {};
  SoundManager::Current()->StopMusic(/*useFade*/ true, {}, byFatalHit ? shortFade : longFade);
}

void SoundHandler::OnBattleWon() { PlayOutcomeMusic("victory"); }
void SoundHandler::OnBattleLost() { PlayOutcomeMusic("defeat"); }

void SoundHandler::PlayOutcomeMusic(std::string_view jingle) {
  SoundManager::Current()->StopMusic(/*useFade*/ true);
  PlayJingle(jingle);
  const ISoundDef::SoundInfo* sound = Sounds().GetSfxClipInfo(jingle);
  bool isHeard = sound && sound->Clip && !SoundManager::Current()->IsSfxMute();
  float delay = isHeard ? sound->Clip->Length() : 0;  // The music starts after the jingle.
  SoundManager::Current()->PlayMusic("RestMusic", delay);
}

// Plays the jingle as a delayed sound, because only delayed sounds can be stopped when the player skips the scene.
void SoundHandler::PlayJingle(std::string_view name) {
  const ISoundDef::SoundInfo* sound = Sounds().GetSfxClipInfo(name);
  if (sound && sound->Clip) SoundManager::Current()->PlayDelayedSfx(sound->Clip, 0);
}

void SoundHandler::StopJingles() {
  if (!SoundManager::Current()) return;  // The game is closing.
  for (std::string_view name : {"boss_enters", "victory", "defeat"}) {
    const ISoundDef::SoundInfo* sound = Sounds().GetSfxClipInfo(name);
    if (sound && sound->Clip) SoundManager::Current()->StopSfx(sound->Clip->Name(), /*useFade*/ true);
  }
}

}  // namespace App::Vis
