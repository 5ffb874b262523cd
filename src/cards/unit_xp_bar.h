#pragma once

#include <functional>
#include <optional>

#include "data/cards.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "ui/controller.h"

namespace App::Ui {

// A bar that counts up what was won, level by level: the summoner's experience, or the copies of a card.
//
//   bar.Init(xpBefore, xpGained, levelBefore);
//   bar.OnLevelUp = [](int level) { ... };
//   bar.StartAnimation();
class UnitXpBarController final : public Lib::Ui::Controller {
public:
  Ref<Engine::Image> ImgXpBarFill;
  Ref<Engine::Label> LblXpPercent;
  FIELDS(ImgXpBarFill, LblXpPercent)

  std::function<void(int level)> OnLevelUp;
  std::function<void(float progress, float need)> OnXpUp;
  std::function<void()> OnFinished;
  bool IsPlaying = false;
  float BarStepSpeed = 5;  // Per cent of a level in each frame.

  using Controller::Init;
  // None for the summoner.
  void Init(float actualXp, float xpGained, int level, const Usr::Data::CardInfo* stats = nullptr);
  void StartAnimation() { IsPlaying = true; }
  void StopAnimation() { IsPlaying = false; }
  void SetBarProgress(float xp, float levelUpXp);
  void SetFullBar();

  void Created() override;
  void Frame() override;

private:
  void UpdateXpBar();
  void Count();  // One step.
  float GetRequiredXp(int level) const;
  void Show(float fill, const std::string& text);

  std::optional<Usr::Data::CardInfo> unitStats;
  float xpCounter = 0;  // Counted so far...
  float totalXp = 0;    // ... of all this.
  float actualXP = 0;
  float levelUpXP = 0;
  int actualLevel = 1;
  int maxLevel = 1;
  float fullWidth = 0;
};

}  // namespace App::Ui
