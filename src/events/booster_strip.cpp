/*
 * Keeps a row of timed boosters and removes those whose time has run out. AddBooster updates the
 * entry with the same EffectType or creates a new one, then calls OnTimeTick, which also runs on
 * each UI timer tick once Created has subscribed it. The remaining time is computed from the clock
 * at each pass, so nothing drifts if ticks are missed.
 */
#include "events/booster_strip.h"

#include <algorithm>

#include "engine/core/templates.h"
#include "res/async_resource_factory.h"
#include "ui/game.h"
#include "ui/tooltip.h"
#include "ui/ui_manager.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

using Lib::Ui::TooltipController;

void BoosterItemController::Init(const Usr::Data::TimedUserEffect& effect) {
  BoosterEffect = effect;
  if (!ImgIcon) return;
  Context->AsyncFactory->LoadSprite("Sprites/Icons/" + effect.EffectType,
                                    [image = ImgIcon](Ref<const Engine::Sprite> icon) {
                                      if (image) image->SetSprite(std::move(icon));
                                    });
}

bool BoosterItemController::RefreshBoosterCountdown() {
  int64_t remainingMilliseconds = BoosterEffect.LastsUntil - TimeUtils::UnixTimeNowMilliseconds();
  // Whole seconds are rounded down: with 999 ms left this gives 0, and the booster already counts
  // as expired.
  int64_t remainingSeconds = std::max<int64_t>(remainingMilliseconds, 0) / 1000;
  LblCountdown->SetText(TimeUtils::FormatTime(float(remainingSeconds)));
  return remainingSeconds > 0;
}

static const char* GetTooltipTextId(const std::string& effectType) {
  if (effectType == "DropBoost") return "STR_BOOSTER_LOOT_TOOLTIP";
  if (effectType == "XPBoost") return "STR_BOOSTER_XP_TOOLTIP";
  if (effectType == "monthly") return "STR_GEMSHOP_ITEM_NAME_SUBSCRIPTION";
  return "STR_BOOSTER_COIN_TOOLTIP";
}

void BoostersController::Created() {
  Lib::Ui::UiManager::Current()->OnTimerTick.Add<&BoostersController::OnTimeTick>(this);
}

void BoostersController::AddBooster(const Usr::Data::TimedUserEffect& effect) {
  auto existingItem = std::ranges::find_if(
      boosters, [&](const auto& item) { return item->BoosterEffect.EffectType == effect.EffectType; });
  if (existingItem != boosters.end()) {
    (*existingItem)->BoosterEffect = effect;
  } else {
    Ref<BoosterItemController> item = Engine::Instantiate(BoosterRes, Owner())->Get<BoosterItemController>();
    item->InjectUiContext(&Game());
    item->Init(effect);
    Ref<TooltipController> tooltip = item->Owner()->GetOrAdd<TooltipController>();
    tooltip->TooltipPlacement = TooltipController::Placement::LEFT;
    tooltip->TextId = GetTooltipTextId(effect.EffectType);
    tooltip->ShowLanguage();
    boosters.push_back(std::move(item));
  }
  // Fills in the countdown at once instead of at the next tick. If the row is active, an effect
  // that has already expired is removed here.
  OnTimeTick();
}

void BoostersController::OnTimeTick() {
  if (!Owner()->IsActive()) return;
  std::erase_if(boosters, [](const Ref<BoosterItemController>& item) {
    if (item->RefreshBoosterCountdown()) return false;
    item->Owner()->Destroy();
    return true;
  });
}

}  // namespace App::Ui
