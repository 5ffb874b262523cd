#pragma once

#include <string>
#include <vector>

#include "base/fields.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/core/animator.h"
#include "engine/core/coroutine.h"

namespace App::Ui {

// The bar below a card: how many copies there are of it, and how many its next level takes. It turns golden when they
// are enough, or when there is no next level.
class CardCounterBar final : public Engine::Component {
public:
  enum class Mode { Blue, Golden };

  // What one of the two looks has of its own.
  struct ModeVisualDef {
    CardCounterBar::Mode Mode = Mode::Blue;
    std::vector<Ref<Engine::Object>> ActiveGos;
    std::string Style;  // Of the fill.
    FIELDS(Mode, ActiveGos, Style)
  };

  Ref<Engine::Label> Text;
  Ref<Engine::Image> FillBar;
  Ref<Engine::Object> Arrow;  // "Make it better!"
  std::vector<Ref<Engine::Animator>> ForUpgradeAnimators;
  Ref<Engine::Object> CardCounterParticles;
  float MinFillWidth = 0;
  float SpeedCoef = 1;  // How fast copies are counted.
  std::vector<ModeVisualDef> ModeDefs;
  FIELDS(Text, FillBar, Arrow, ForUpgradeAnimators, CardCounterParticles, MinFillWidth, SpeedCoef, ModeDefs)

  // The id of the card that a chest reveals now. Its copies count up only while it is in sight.
  static inline std::string Revealed;

  void SetValues(int have, int need);
  void SetToMax();
  void SetColorMode(Mode mode);
  void SetFillProgress(int have, int need);
  void SetFillProgress(float value01);
  void SetTextPosition(float x);
  void UpdateMaxFillWidth();  // After the bar was given another size.
  void PlayForUpgradeAnims(bool play);
  void ShowConsumesParticles(bool show);
  void Show() { Owner()->SetActive(true); }
  void Hide() { Owner()->SetActive(false); }

  // Copies that come, and copies that a level takes. Times in seconds.
  Engine::Coroutine AddCoroutineAnim(float delay, float time, int fromActual, int valueAdded);
  Engine::Coroutine ConsumeCoroutineAnim(float time);

  void Created() override;

private:
  void ShowCount(int have);

  int haveValue = 0, needValue = 0;
  float consumeBarTime = 0;
  float fillBarMaxWidth = 0;
  Ref<Engine::Animator> animator;
};
ENUM_NAMES(CardCounterBar::Mode, Blue, Golden)

}  // namespace App::Ui
