#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "battle/sim/battle_params.h"
#include "battle/sim/visual.h"
#include "figure/context.h"
#include "res/sound_def.h"

namespace App::Vis {

// Makes a battle heard: its music, its buttons, and units as they come, strike and fall.
class SoundHandler final : public Tracked, public IBattleSounds {
public:
  // Without one units still have their own sounds.
  explicit SoundHandler(Ref<Lib::Snd::SoundDef> table) : table(table) {}
  ~SoundHandler() { StopJingles(); }  // The lobby has a tune of its own.

  void OnMissionStarted(const std::string& missionId, const Battle::BattleTimeLimits& limits);
  void OnContinued(int battleTime);  // Milliseconds: the clock runs, from 0 on or after a pause, and the music with it.
  void OnUnitUse() { PlayNamed("button_unit"); }
  void OnUnitCreated(Battle::IVisualUnit* unit, bool isSummoned);
  void OnUnitSummoned(Visual& owner);
  void OnBossEnters();
  void OnIntroduced(Visual& who);   // Light falls on a boss, or on a card that is new.
  void OnSpeech(Visual& summoner);  // Some have a voice.
  void OnSummonerHit();
  void OnAttack(Visual& attacker) override;
  void OnImpact(Visual& attacker) override;
  void OnDeath(Visual& unit) override;
  void PlayClip(std::string_view path) override;

  // "Audio/Sfx/Battle/CrownWon": what is great is heard alone, and waits until the last of its kind is over.
  static void PlayFanfare(const std::string& path);

  void OnDecided(bool byBlow);  // By a blow, or because the time is over.
  void OnBattleWon();           // 3 s later, with the result.
  void OnBattleLost();          // Also of a draw. Then it is quiet until the lobby.
  void OnWinLooseOutroSkip() { StopJingles(); }

private:
  using Clip = Ref<const Engine::AudioClip>;
  const Lib::Snd::ISoundDef& Table() const;
  void End(std::string_view jingle);
  void PlayNamed(std::string_view name);
  void PlayJingle(std::string_view name);
  void StopJingles();
  float GetAutoGain();
  void PlayRandom(const std::vector<Clip>& clips, float delay = 0, bool standsOut = false);

  Ref<Lib::Snd::SoundDef> table;
  bool isTimed = true;
  Lib::Snd::ISoundDef::SoundInfo music;  // None when the battle is decided.
  float musicOffset = 0;                 // At which second of its piece.
  std::optional<double> musicStartTime;  // When it would have had to begin at its first second.
  std::map<std::string, std::vector<Clip>, std::less<>> clipVariants;
  double nextSummonerHitTime = 0, lastVoiceTime = -2, lastHitTime = 0, recentHits = 0;
  float hitGain = 5;  // How much louder they are than drawn, in decibels.
};

}  // namespace App::Vis
