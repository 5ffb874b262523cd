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

const ISoundDef& SoundHandler::Table() const {
  static const Lib::Snd::EmptySoundDef none;
  return table ? static_cast<const ISoundDef&>(*table) : none;
}

void SoundHandler::PlayNamed(std::string_view name) {
  const ISoundDef::SoundInfo* sound = Table().GetSfxClipInfo(name);
  if (sound) SoundManager::Current()->PlaySfx(*sound);
}

void SoundHandler::PlayFanfare(const std::string& path) {
  static double isFree = 0;
  constexpr double most = 3;  // Seconds. If the wait would be longer, the sound is played immediately.
  Clip clip = Engine::World::Current().Assets.Load<Engine::AudioClip>(path);
  if (!clip) return Engine::World::Current().ReportProblem("there is no sound " + path);
  double wait = isFree - Engine::Time.Now;
  if (wait < 0 || wait > most) wait = 0;
  isFree = Engine::Time.Now + wait + clip->Length() + 0.05;
  SoundManager::Current()->PlayDelayedSfx(clip, float(wait));
}

// If there is no sound "Fall", plays one of "Fall1", "Fall2" and so on.
void SoundHandler::PlayClip(std::string_view path) {
  auto [known, isNew] = clipVariants.try_emplace(std::string(path));
  if (isNew) {
    Engine::Assets& assets = Engine::World::Current().Assets;
    auto take = [&](const std::string& one) {
      Clip clip = assets.Load<Engine::AudioClip>(one);
      if (clip) known->second.push_back(clip);
      return bool(clip);
    };
    if (!take(known->first)) {
      for (int i = 1; take(known->first + std::to_string(i)); i++) continue;
    }
    if (known->second.empty()) Engine::World::Current().ReportProblem("there is no sound " + known->first);
  }
  PlayRandom(known->second);
}

// Adjusts the volume slowly to the current loudness, so that small and large battles are about equally loud.
// Simultaneous hits are quieter.
float SoundHandler::GetAutoGain() {
  constexpr float wanted = -19, most = 8, perSecond = 0.2f;  // In LUFS, decibels, and decibels per second.
  constexpr double moment = 0.2, usual = 3;                  // Seconds; the usual number of hits in that time.
  double passed = Engine::Time.Now - std::exchange(lastHitTime, Engine::Time.Now);
  recentHits = recentHits * std::exp(-passed / moment) + 1;
  float missing = std::clamp(wanted - Engine::Effects.Lufs(), -most, most);
  hitGain = std::clamp(hitGain + missing * perSecond * float(std::min(passed, 1.0)), -most, most);
  return std::pow(10.f, hitGain / 20) * float(std::sqrt(std::min(usual / recentHits, 1.0)));
}

void SoundHandler::PlayRandom(const std::vector<Clip>& clips, float delay, bool standsOut) {
  if (clips.empty()) return;
  Clip clip = Engine::Random.Pick(clips);
  if (!clip) return;
  auto isVoice = [&] { return clip->Name().starts_with("Voice"); };
  constexpr double turn = 2;  // Seconds. Only one voice speaks at a time.
  if (isVoice() && Engine::Time.Now - lastVoiceTime < turn) clip = clips.front();
  if (isVoice()) {
    if (Engine::Time.Now - lastVoiceTime < turn) return;
    lastVoiceTime = Engine::Time.Now + delay;
  }
  if (SoundManager::Current()->IsDuplicate(clip)) return;
  if (delay > 0) SoundManager::Current()->PlayDelayedSfx(clip, delay);
  else SoundManager::Current()->PlaySfx(clip, standsOut || isVoice() ? 1 : GetAutoGain());
}

// After the summoning circle has opened, the unit drops from the sky. Delays the sound so that its thud coincides with
// the landing.
void SoundHandler::OnUnitCreated(Battle::IVisualUnit* unit, bool isSummoned) {
  constexpr float falls = 0.2f, thud = 0.29f;
  if (unit)
    PlayRandom(static_cast<Visual*>(unit)->Prototype->SummonSfx, isSummoned ? Visual::SummonDelay + falls - thud : 0);
}

// The player's own cards are silent here if the sound of their button was played in the same frame.
void SoundHandler::OnUnitSummoned(Visual& owner) {
  if (owner.Side != Battle::CombatSide::Player) PlayNamed("unit_summon_opponent");
  else if (!SoundManager::Current()->HasJustPlayed()) PlayNamed("unit_summon_player");
}

void SoundHandler::OnSummonerHit() {
  // Seconds. Irregular, so that a siege doesn't sound like a ticking clock.
  constexpr float shortest = 1, longest = 1.9f;
  constexpr int kinds = 3;
  if (Engine::Time.Now < nextSummonerHitTime) return;
  nextSummonerHitTime = Engine::Time.Now + Engine::Random.Float(shortest, longest);
  PlayNamed("summoner_hit" + std::to_string(1 + Engine::Random.Int(kinds)));
}

void SoundHandler::OnBossEnters() { PlayJingle("boss_enters"); }

void SoundHandler::OnIntroduced(Visual& who) {
  if (who.Type == VisType::Character) {
    PlayNamed("boss_shows_himself");
    return OnSpeech(who);
  }
  SoundManager::Current()->StopMusic(true);
  musicStartTime.reset();
  PlayNamed("card_shows_itself");
}

void SoundHandler::OnSpeech(Visual& summoner) {
  if (summoner.Prototype) PlayRandom(summoner.Prototype->SummonSfx);
}

// Summoning a unit triggers the same animation event as an attack, but has its own sound.
void SoundHandler::OnAttack(Visual& attacker) {
  if (attacker.AnimatorTrigger != Defs::Triggers::Summon) PlayRandom(attacker.Prototype->AttackSfx);
}
void SoundHandler::OnImpact(Visual& attacker) { PlayRandom(attacker.Prototype->ImpactSfx); }
void SoundHandler::OnDeath(Visual& unit) { PlayRandom(unit.Prototype->DeathSfx, 0, unit.Type == VisType::Character); }

// The "hard" and "hell" versions of a mission have the same music as the main one.
void SoundHandler::OnMissionStarted(const std::string& missionId, const Battle::BattleTimeLimits& limits) {
  std::string name = missionId;
  for (std::string_view kind : {"hard", "hell"}) {
    for (size_t at; (at = name.find(kind)) != name.npos;) name.replace(at, kind.size(), "main");
  }
  const ISoundDef::SoundInfo* found = Table().GetMusicClipInfo(name);
  if (!found) found = Table().GetMusicClipInfo("ep01_main01");
  music = found ? *found : ISoundDef::SoundInfo();
  // Seconds. All pieces end at this time, so shorter battles start later in the piece.
  constexpr float finale = 180;
  isTimed = limits.Enabled;
  musicOffset = isTimed ? std::max(0.f, finale - float(limits.MatchDuration) / 1000) : 0;
}

void SoundHandler::OnContinued(int battleTime) {
  constexpr double unheard = 3;  // Seconds. Smaller differences don't interrupt the music.
  double second = musicOffset + battleTime / 1000.0, zero = Engine::Time.Now - second;
  if (music.Name.empty() || (musicStartTime && (!isTimed || std::abs(*musicStartTime - zero) < unheard))) return;
  bool isPlaying = musicStartTime.has_value();
  musicStartTime = zero;
  music.Starts = {float(second)};
  StopJingles();
  if (isPlaying) SoundManager::Current()->StopMusic(true);
  SoundManager::Current()->PlayMusic(music);
}

void SoundHandler::OnDecided(bool byBlow) {
  constexpr float breath = 0.5f, lastChord = 1.5f;  // Seconds.
  music = {};
  SoundManager::Current()->StopMusic(true, {}, byBlow ? breath : lastChord);
}

void SoundHandler::OnBattleWon() { End("victory"); }
void SoundHandler::OnBattleLost() { End("defeat"); }

void SoundHandler::End(std::string_view jingle) {
  SoundManager::Current()->StopMusic(true);
  PlayJingle(jingle);
  const ISoundDef::SoundInfo* sound = Table().GetSfxClipInfo(jingle);
  bool isHeard = sound && sound->Clip && !SoundManager::Current()->IsSfxMute();
  SoundManager::Current()->PlayMusic("RestMusic", isHeard ? sound->Clip->Length() : 0);
}

// Played as a delayed sound, because those can be stopped when the player skips the scene.
void SoundHandler::PlayJingle(std::string_view name) {
  const ISoundDef::SoundInfo* sound = Table().GetSfxClipInfo(name);
  if (sound && sound->Clip) SoundManager::Current()->PlayDelayedSfx(sound->Clip, 0);
}

void SoundHandler::StopJingles() {
  if (!SoundManager::Current()) return;  // The game is closing.
  for (std::string_view name : {"boss_enters", "victory", "defeat"}) {
    const ISoundDef::SoundInfo* sound = Table().GetSfxClipInfo(name);
    if (sound && sound->Clip) SoundManager::Current()->StopSfx(sound->Clip->Name(), true);
  }
}

}  // namespace App::Vis
