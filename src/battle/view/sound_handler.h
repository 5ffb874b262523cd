#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "battle/sim/visual.h"
#include "figure/context.h"
#include "res/sound_def.h"

namespace App::Vis {

// Makes a battle heard: its music, its buttons, and units as they come, strike and fall.
class SoundHandler final : public Tracked, public IBattleSounds {
public:
  explicit SoundHandler(Ref<Lib::Snd::SoundDef> table)
      : table(table) {}  // Without one units still have their own sounds.

  void OnMissionStarted(const std::string& missionId);
  void OnUnitUse() { PlayNamed("button_unit"); }
  void OnUnitCreated(Battle::IVisualUnit* unit);
  void OnUnitSummoned(Visual& owner);
  void OnIntroduced(Visual& who);  // Light falls on a boss, or on a card that is new. Bosses have a voice.
  void OnAttack(Visual& attacker) override;
  void OnImpact(Visual& attacker) override;
  void OnDeath(Visual& unit) override;
  void PlayClip(std::string_view path, bool useSfxResolver) override;

  void OnBattleWon();
  void OnBattleLost();         // Also of a draw. Then it is quiet until the lobby.
  void OnWinLooseOutroSkip();  // The jingles of both end.

private:
  using Clip = Ref<const Engine::AudioClip>;
  const Lib::Snd::ISoundDef& Table() const;
  void End(std::string_view jingle) const;
  void PlayNamed(std::string_view name) const;
  void PlayOneOf(const std::vector<Clip>& clips);
  bool CanPlaySfx(const Clip& clip);

  Ref<Lib::Snd::SoundDef> table;
  std::map<const Engine::AudioClip*, double> lastPlayed;
};

}  // namespace App::Vis
