#pragma once

#include <functional>
#include <optional>

#include "data/cards.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "ui/controller.h"

namespace App::Ui {

// A bar that fills up with a reward, level by level: the summoner's XP, or copies of a card.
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
  float BarStepSpeed = 5;  // How far the bar moves per frame, as a percentage of a level.

  using Controller::Init;
  // `stats` is the card whose copies are counted, or null for the summoner.
  void Init(float actualXp, float xpGained, int level, const Usr::Data::CardInfo* stats = nullptr);
  void StartAnimation() { IsPlaying = true; }
  void StopAnimation() { IsPlaying = false; }
  void SetBarProgress(float xp, float levelUpXp);
  void SetFullBar();

  void Created() override;
  void Frame() override;

private:
  void UpdateXpBar();
  void AddXpOfOneFrame();
  float GetRequiredXp(int level) const;
  void SetFillAndText(float fill, const std::string& text);

  std::optional<Usr::Data::CardInfo> unitStats;
  float xpCounter = 0;  // How much of totalXp the animation has added to the bar so far.
  float totalXp = 0;
  float actualXP = 0;
  float levelUpXP = 0;
  int actualLevel = 1;
  int maxLevel = 1;
  float fullWidth = 0;
};

}  // namespace App::Ui
