/*
 * Plays a card's level-up, starting from the card as it was before. Init fills in the old state
 * and then starts PlayLevelUp, a coroutine that awaits its steps in turn. ShowStats and
 * ShowNextPerk must run before it, because they leave behind what it reveals at the end: the rows
 * in improvedStats and the flag isPerkUnlocked. Frame turns touches and the Back key into Tap,
 * which steers the running coroutine through the timers, the bar's speed and stepDelay.
 */
#include "cards/hero_level_up.h"

#include <fmt/format.h>

#include <algorithm>

#include "cards/card_info_utils.h"
#include "data/spell_kinds.h"
#include "data/user.h"
#include "engine/canvas/canvas.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "res/async_resource_factory.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;
using StatsUtils::FormatFloat;

constexpr int CanvasOrderOffset = 60;

void HeroLevelUpController::Init(const std::any& param) {
  // Keeps a copy, because the coroutine and Destroyed need the card and the figure after Init has
  // returned.
  params = std::any_cast<const Param&>(param);
  const Usr::Data::CardInfo& card = params.UnitInfo;
  HeroNameTxt->SetText(TextUtils::GetUnitName(card.Definition().Name, card.Stars()));
  // The level text shows the new level from the start, while the name and the counter still show
  // the old state.
  HeroLevelTxt->SetText(fmt::format("{} {}", Translate("STR_LEVEL"), card.Level + 1));
  CardCounterBar->SetValues(card.Count, card.CopiesRequired());
  if (params.CurrentVisual) {
    constexpr bool destroyOld = true;
    int order = Get<Engine::Canvas>()->SortingCanvas()->Order + CanvasOrderOffset;
    HeroUiSprite->InsertSprite(params.CurrentVisual, destroyOld, order);
  }
  ShowStats();
  ShowNextPerk();
  isAnimRunning = true;
  Engine::Run(this, PlayLevelUp());
}

// Fills one row but leaves its gain hidden; PlayLevelUp reveals it later if the row is in
// improvedStats. From 10 to 12, the value shows 10 and the hidden gain is 2 with a plus sign. If
// nothing changes, the gain stays hidden.
void HeroLevelUpController::ShowStat(const StatRow& row, float before, float after, const char* unitKey) {
  float gain = after - before;
  std::string unitText = *unitKey ? Translate(unitKey) : "";
  row.Row->SetActive(true);
  row.Value->SetText(FormatFloat(before) + unitText);
  row.Addon->Owner()->SetActive(false);
  row.Addon->SetText((gain > 0 ? "+" : "") + FormatFloat(gain) + unitText);
  // Compares addresses, so callers must pass the Cooldown member itself, not a copy. A cooldown
  // that goes from 8 to 7 has a gain of -1 and counts as improved.
  bool isImproved = gain > 0 || (&row == &Cooldown && gain < 0);  // A shorter cooldown is better.
  if (isImproved) improvedStats.push_back(&row);
}

void HeroLevelUpController::ShowStats() {
  const Db::UnitDefinition& unit = params.UnitInfo.Definition();
  int level = params.UnitInfo.Level;
  int nextLevel = level + 1;
  improvedStats.clear();
  // ShowStat switches the rows that apply back on, so a row without a call stays hidden.
  for (const StatRow* row : {&Heal, &Duration, &Aoe, &Cooldown, &Hp, &Attack}) row->Row->SetActive(false);
  // Both levels are calculated without perks, so the gain comes from the level alone.
  constexpr StatsUtils::Perks noEquippedPerks;
  auto attackAt = [&](int atLevel) { return float(StatsUtils::GetAttack(unit, atLevel, noEquippedPerks)); };
  auto healthAt = [&](int atLevel) { return float(StatsUtils::GetHp(unit, atLevel, noEquippedPerks)); };
  auto showAttack = [&](const StatRow& row) { ShowStat(row, attackAt(level), attackAt(nextLevel)); };
  if (!StatsUtils::IsSpell(unit)) {
    ShowStat(Hp, healthAt(level), healthAt(nextLevel));
    return showAttack(Attack);
  }
  using Db::SpellKind;
  // LevelUpRows is a bit mask in which each tested bit turns on one row. The order of these tests
  // is also the order in which the gains are revealed.
  unsigned visibleRows = SpellKind::OfCard(unit.PrototypeId).LevelUpRows;
  if (visibleRows & SpellKind::Heal) showAttack(Heal);  // A healing spell's attack is the health that it restores.
  if (visibleRows & SpellKind::Duration)
    ShowStat(Duration, StatsUtils::GetSpellDuration(unit, level), StatsUtils::GetSpellDuration(unit, nextLevel),
             "STR_SECOND_S");
  if (visibleRows & SpellKind::Area)
    ShowStat(Aoe, StatsUtils::GetAoe(unit, level), StatsUtils::GetAoe(unit, nextLevel));
  if (visibleRows & SpellKind::Cooldown)
    ShowStat(Cooldown, StatsUtils::GetCooldown(unit, level), StatsUtils::GetCooldown(unit, nextLevel), "STR_SECOND_S");
  if (visibleRows & SpellKind::Attack) showAttack(Attack);
}

// Shows the next perk that the hero doesn't have yet. Ignores perks that are only unlocked at the highest level.
void HeroLevelUpController::ShowNextPerk() {
  const Db::Data& data = Player().Data;
  const Usr::Data::CardInfo& card = params.UnitInfo;
  std::vector<std::string> knownPerks = data.Utils.GetUnlockedPerkIds(card.Definition(), card.Level);
  std::vector<std::string> newPerks;
  int level = card.Level + 1;
  // Stops at the first level that brings an unknown perk, and `level` keeps that value for the
  // code below. At level 4, with the next new perk at 7, levels 5 and 6 yield nothing and the loop
  // ends with 7, so the perk is shown as locked. If it finds nothing, newPerks is empty and the
  // panel is hidden.
  for (; level < card.MaxLevel(); level++) {
    newPerks = data.Utils.GetUnlockedPerkIds(card.Definition(), level);
    std::erase_if(newPerks,
                  [&](const std::string& id) { return std::ranges::find(knownPerks, id) != knownPerks.end(); });
    if (!newPerks.empty()) break;
  }
  PerksPanel->SetActive(!newPerks.empty());
  isPerkUnlocked = !newPerks.empty() && level == card.Level + 1;
  if (newPerks.empty()) return;
  // If a level brings several new perks, the panel shows the first one.
  const Db::PerkDefinition& perk = data.Perks[newPerks.front()];
  Ref<const Engine::Sprite> icon =
      Engine::World::Current().Assets.Load<const Engine::Sprite>("Sprites/Perks/" + perk.Icon);
  NewPerkImg->SetSprite(icon ? icon : Context->AsyncFactory->GetPlaceholderIcon());
  if (!isPerkUnlocked) NewPerkImg->Color = LockedPerkColor;
  PerksDescTxt->SetText(TextUtils::GetPerkDescription(perk, card.Definition().Rarity, data));
  // The description of an unlocked perk appears at the end of the animation.
  PerksDescTxt->SetEnabled(!isPerkUnlocked);
  PerksTitleTxt->SetText(isPerkUnlocked
                             ? TextUtils::GetPerkName(perk.Name)
                             : Translate("STR_LEVELUP_HERO_SKILLS_AT_LEVEL", {{"level", std::to_string(level)}}));
}

// `card` refers to the params member, not to a local, so it stays valid across the waits. It keeps
// describing the old level throughout, which is why the new values are worked out from Level + 1.
Engine::Coroutine HeroLevelUpController::PlayLevelUp() {
  constexpr float consumeTime = 2.5f, fadeToWhiteTime = 0.1f, fadeToNormalTime = 0.4f;
  const Usr::Data::CardInfo& card = params.UnitInfo;
  const Db::UnitDefinition& unit = card.Definition();
  int requiredCopies = card.CopiesRequired();
  int starsAfter = CardInfoUtils::GetStars(unit, card.Level + 1);
  Shine->SetActive(false);
  CardCounterBar->SetValues(requiredCopies, requiredCopies);  // Leaves out the copies that the player keeps.
  co_await stepDelay.Start(StatsAnimTimer);

  // Loads the hero's new figure while the bar counts down the copies.
  auto onCreated = [self = Ref(this)](Ref<Engine::Object> figure) {
    if (!figure) return;
    // Loading can outlast the window. The figure then has no owner, so it is destroyed here.
    if (!self) return figure->Destroy();
    // Stays hidden until the fade swaps it in.
    figure->SetActive(false);
    self->visualAfter = figure;
  };
  Engine::Run(Context->AsyncFactory, Context->AsyncFactory->CreateUnit(unit.PrototypeId, starsAfter, onCreated));
  UpgradeSparks->Owner()->SetActive(true);
  UpgradeSound->Owner()->SetActive(true);
  CardCounterBar->ShowConsumesParticles(true);
  co_await CardCounterBar->ConsumeCoroutineAnim(consumeTime);
  CardCounterBar->ShowConsumesParticles(false);
  int nextLevel = card.Level + 1;
  bool isNextMaxed = nextLevel >= card.MaxLevel();
  // At the highest level there is no further level-up to collect for, so the requirement is 0.
  int nextRequiredCopies = isNextMaxed ? 0 : Player().Data.Utils.GetLevelUpCount(nextLevel, unit.Rarity);
  // With 25 copies and 20 required, the bar has counted down from 20 and now shows the 5 that are
  // left against the next requirement.
  CardCounterBar->SetValues(card.Count - requiredCopies, nextRequiredCopies);
  UpgradeSound->Stop();
  Lib::Snd::SoundManager::Current()->PlaySfx("Player_levelup");
  if (starsAfter != card.Stars()) {
    Shine->SetActive(true);
    HeroNameTxt->SetText(TextUtils::GetUnitName(unit.Name, starsAfter));
  }
  // The load isn't awaited. If the figure hasn't arrived by now, the fade is skipped and the old
  // figure stays; a late arrival remains hidden until Destroyed removes it.
  if (visualAfter) {
    auto showNewFigure = [this] {
      visualAfter->SetActive(true);
      constexpr bool destroyOld = true;
      int order = Get<Engine::Canvas>()->SortingCanvas()->Order + CanvasOrderOffset;
      HeroUiSprite->InsertSprite(visualAfter, destroyOld, order);
    };
    // Without an old figure, the new one takes both parts in the fade.
    Ref<Engine::Object> oldFigure = params.CurrentVisual ? params.CurrentVisual : visualAfter;
    co_await FadeEffect->Run(oldFigure, visualAfter, fadeToWhiteTime, fadeToNormalTime, showNewFigure);
  }
  UpgradeSparks->IsEmitting = false;
  // Waits before each gain, so three gains take 1.5 seconds at the default of 0.5. The timer is
  // read again each time, so a tap that sets it to 0 also affects the remaining gains.
  for (size_t i = 0; i < improvedStats.size(); i++) {
    co_await stepDelay.Start(StatsAnimTimer);
    improvedStats[i]->Addon->Owner()->SetActive(true);
  }
  co_await stepDelay.Start(PerkAnimTimer);
  if (isPerkUnlocked) PerksDescTxt->SetEnabled(true);
  isAnimRunning = false;
}

void HeroLevelUpController::Frame() {
  // Only consider touches that begin in this window, because the touch that opened it may not have ended yet.
  if (Engine::Input.WasPressed()) wasTouched = true;
  // wasTouched stays set after the first press, so from then on a release counts as a tap.
  bool isTap = wasTouched && Engine::Input.WasReleased();
  if (isTap || Engine::Input.WasKeyPressed(Engine::Key::Back)) Tap();
}

void HeroLevelUpController::Tap() {
  if (!isAnimRunning) return Context->WindowManager->CloseWindow(Name());

  constexpr float fastCounting = 5;
  isAnimRunning = false;  // The animation keeps running, only faster, but the next tap closes the window.
  // Zero timers shorten the waits still to come, while Skip below deals with the one in progress.
  // The bar doesn't use stepDelay, so it needs its own speed-up.
  StatsAnimTimer = PerkAnimTimer = 0;
  CardCounterBar->SpeedCoef = fastCounting;
  stepDelay.Skip();
}

// Also covers a new figure that was loaded but not yet shown, for example when the window closes
// early.
void HeroLevelUpController::Destroyed() {
  for (const Ref<Engine::Object>& visual : {params.CurrentVisual, visualAfter}) {
    if (visual) visual->Destroy();
  }
}

}  // namespace App::Ui
