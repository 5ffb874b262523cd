#pragma once

#include <string>
#include <vector>

#include "base/fields.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/core/animator.h"
#include "engine/core/coroutine.h"

namespace App::Ui {

// The bar below a card. Shows how many copies the player has and how many are needed for the next level. Turns golden
// when there are enough copies, or when the card has reached its highest level.
class CardCounterBar final : public Engine::Component {
public:
  enum class Mode { Blue, Golden };

  // The bar's appearance in one of its two modes, blue or golden.
  struct ModeVisualDef {
    CardCounterBar::Mode Mode = Mode::Blue;
    std::vector<Ref<Engine::Object>> ActiveGos;
    std::string Style;  // The style of FillBar.
    FIELDS(Mode, ActiveGos, Style)
  };

  Ref<Engine::Label> Text;
  Ref<Engine::Image> FillBar;
  Ref<Engine::Object> Arrow;  // Marks a card that has enough copies for its next level.
  std::vector<Ref<Engine::Animator>> ForUpgradeAnimators;
  Ref<Engine::Object> CardCounterParticles;
  float MinFillWidth = 0;
  float SpeedCoef = 1;  // Multiplies the speed of the counting animations.
  std::vector<ModeVisualDef> ModeDefs;
  FIELDS(Text, FillBar, Arrow, ForUpgradeAnimators, CardCounterParticles, MinFillWidth, SpeedCoef, ModeDefs)

  // The ID of the card being revealed from a chest. When it changes, the previous card's bar stops counting up.
  static inline std::string Revealed;

  void SetValues(int have, int need);
  void SetToMax();
  void SetColorMode(Mode mode);
  void SetFillProgress(int have, int need);
  void SetFillProgress(float value01);
  void SetTextPosition(float x);
  void UpdateMaxFillWidth();  // Call this after the size of a full bar has changed.
  void PlayForUpgradeAnims(bool play);
  void ShowConsumesParticles(bool show);
  void Show() { Owner()->SetActive(true); }
  void Hide() { Owner()->SetActive(false); }

  // Animations that count up new copies, and count down the copies consumed by a level-up. Times are in seconds.
  Engine::Coroutine AddCoroutineAnim(float delay, float duration, int fromActual, int valueAdded);
  Engine::Coroutine ConsumeCoroutineAnim(float duration);

  void Created() override;

private:
  void ShowOwnedCopies(int have);
  float GetAnimationProgress(double startTime) const;  // From 0 to 1.

  int haveValue = 0, needValue = 0;
  float consumeBarTime = 0;
  float fillBarMaxWidth = 0;
  Ref<Engine::Animator> animator;
};
ENUM_NAMES(CardCounterBar::Mode, Blue, Golden)

}  // namespace App::Ui
