#include "battle/view/sound_handler.h"

#include "engine/core/frame_time.h"
#include "engine/core/random.h"
#include "engine/core/world.h"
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

void SoundHandler::PlayNamed(std::string_view name) const {
  if (Clip clip = Table().GetSfxClip(name)) SoundManager::Current()->PlaySfx(clip);
}

void SoundHandler::PlayClip(std::string_view path, bool useSfxResolver) {
  Clip clip = Engine::World::Current().Assets.Load<Engine::AudioClip>(path);
  if (clip && (!useSfxResolver || CanPlaySfx(clip))) SoundManager::Current()->PlaySfx(clip);
}

// Of ten that strike at once one is enough: the same sound twice would only be louder.
bool SoundHandler::CanPlaySfx(const Clip& clip) {
  constexpr double Pause = 0.05;
  auto [last, isNew] = lastPlayed.try_emplace(clip.Get(), Engine::Time.Now);
  if (!isNew && Engine::Time.Now - last->second < Pause) return false;
  last->second = Engine::Time.Now;
  return true;
}

void SoundHandler::PlayOneOf(const std::vector<Clip>& clips) {
  if (clips.empty()) return;
  const Clip& clip = clips[static_cast<size_t>(Engine::Random.Int(static_cast<int>(clips.size())))];
  if (clip && CanPlaySfx(clip)) SoundManager::Current()->PlaySfx(clip);
}

void SoundHandler::OnUnitCreated(Battle::IVisualUnit* unit) {
  if (unit) PlayOneOf(static_cast<Visual*>(unit)->Prototype->SummonSfx);
}
void SoundHandler::OnUnitSummoned(Visual& owner) {
  PlayNamed(owner.Side == Battle::CombatSide::Player ? "unit_summon_player" : "unit_summon_opponent");
}
void SoundHandler::OnIntroduced(Visual& who) {
  PlayNamed("boss_shows_himself");
  if (who.Type == VisType::Character) PlayOneOf(who.Prototype->SummonSfx);
}
void SoundHandler::OnAttack(Visual& attacker) { PlayOneOf(attacker.Prototype->AttackSfx); }
void SoundHandler::OnImpact(Visual& attacker) { PlayOneOf(attacker.Prototype->ImpactSfx); }
void SoundHandler::OnDeath(Visual& unit) { PlayOneOf(unit.Prototype->DeathSfx); }

// The hard and the hellish kind of a mission sound like its usual one.
void SoundHandler::OnMissionStarted(const std::string& missionId) {
  std::string name = missionId;
  for (std::string_view kind : {"hard", "hell"}) {
    for (size_t at; (at = name.find(kind)) != name.npos;) name.replace(at, kind.size(), "main");
  }
  const ISoundDef::SoundInfo* music = Table().GetMusicClipInfo(name);
  if (!music) music = Table().GetMusicClipInfo("ep01_main01");
  if (music) SoundManager::Current()->PlayMusic(*music);
}

void SoundHandler::OnBattleWon() { End("victory"); }
void SoundHandler::OnBattleLost() { End("defeat"); }

void SoundHandler::End(std::string_view jingle) const {
  constexpr float overlap = 0.5f;  // The jingle's last note dies away while the music comes in.
  SoundManager::Current()->StopMusic(true);
  Clip clip = Table().GetSfxClip(jingle);
  if (clip) SoundManager::Current()->PlaySfx(clip);
  SoundManager::Current()->PlayMusic("RestMusic", clip ? clip->Length() - overlap : 0);
}

void SoundHandler::OnWinLooseOutroSkip() {
  for (std::string_view name : {"victory", "defeat"}) {
    if (Clip clip = Table().GetSfxClip(name)) SoundManager::Current()->StopSfx(clip->Name(), true);
  }
}

}  // namespace App::Vis
