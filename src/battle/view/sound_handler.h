#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "battle/sim/battle_params.h"
#include "battle/sim/visual.h"
#include "figure/context.h"
#include "res/sound_def.h"

namespace App::Vis {

// Plays a battle's sounds: the music, the buttons, and units arriving, hitting and dying.
class SoundHandler final : public Tracked, public IBattleSounds {
public:
  // `soundTable` defines the battle's music and some of the sounds. If it is null, they aren't played.
  explicit SoundHandler(Ref<Lib::Snd::SoundDef> soundTable) : soundTable(soundTable) {}
  ~SoundHandler() { StopJingles(); }  // The lobby has its own music.

  void OnMissionStarted(const std::string& missionId, const Battle::BattleTimeLimits& limits);
  // Called when the battle starts or continues. If the music isn't playing yet, starts it at the position that
  // corresponds to `battleTime` (in milliseconds).
  void OnBattleContinued(int battleTime);
  void OnUnitUse() { PlayNamed("button_unit"); }
  void OnUnitCreated(Battle::IVisualUnit* unit, bool isSummoned);
  void OnUnitSummoned(Visual& owner);
  void OnBossEnters();
  void OnIntroduced(Visual& body);  // Called when a boss or a new card is introduced.
  void OnSpeech(Visual& summoner);  // Plays the summoner's voice, if it has one.
  void OnSummonerHit();
  void OnAttack(Visual& attacker) override;
  void OnImpact(Visual& attacker) override;
  void OnDeath(Visual& unit) override;
  void PlayClip(std::string_view path) override;

  // Plays a fanfare: an important sound such as "Audio/Sfx/Battle/CrownWon". Waits for the previous fanfare to end,
  // unless that would take too long.
  static void PlayFanfare(const std::string& path);

  // Called when the battle is decided. `byFatalHit` is true if a summoner died, and false if, for example, time ran
  // out.
  void OnBattleDecided(bool byFatalHit);
  void OnBattleWon();   // Called three seconds later, when the result is shown.
  void OnBattleLost();  // Also called after a draw.
  void OnWinLooseOutroSkip() { StopJingles(); }

private:
  using Clip = Ref<const Engine::AudioClip>;
  const Lib::Snd::ISoundDef& Sounds() const;
  void PlayOutcomeMusic(std::string_view jingle);
  void PlayNamed(std::string_view name);
  void PlayJingle(std::string_view name);
  void StopJingles();
  float UpdateHitGain();
  void PlayRandom(const std::vector<Clip>& clips, float delay = 0, bool isFullVolume = false);

  Ref<Lib::Snd::SoundDef> soundTable;
  Lib::Snd::ISoundDef::SoundInfo music;  // Empty after the battle has been decided.
  float musicOffset = 0;                 // The playback position at the start of the battle, in seconds.
  bool isMusicPlaying = false;           // False before the battle starts, and while a new card is being introduced.
  std::map<std::string, std::vector<Clip>, std::less<>> clipVariants;
  double nextSummonerHitTime = 0, lastVoiceTime = -2, lastHitTime = 0, recentHits = 0;
  float hitGain = 5;  // The volume of the units' sounds in decibels. Adjusted by UpdateHitGain.
};

}  // namespace App::Vis
