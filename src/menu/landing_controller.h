#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/canvas/layout.h"
#include "engine/canvas/scroll_view.h"
#include "menu/landing_items.h"
#include "ui/main_frame.h"

namespace App::Ui {

class LandingChapterFinisher;

// The page that greets the player: the chapters of the campaign, the arena, and the events that go on.
class LandingController final : public Lib::Ui::MainFrameMiddleController {
public:
  RequiredRef<Engine::Object> ArenaItem, EventItem, LeagueItem;  // Templates...
  RequiredRef<Engine::Object> ChapterUnlockEffect;
  RequiredRef<Engine::Object> LeaguesContainer;  // ... and where copies of them lie.
  RequiredRef<Engine::Grid> OthersContainer;     // The arena comes first.
  RequiredRef<Engine::ScrollView> ScrollRect;
  FIELDS(ArenaItem, EventItem, LeagueItem, ChapterUnlockEffect, LeaguesContainer, OthersContainer, ScrollRect)

  void Load() override;
  void Refresh() override;
  void Close() override;
  void LanguageChanged(const std::string& locale) override;
  bool CanBeInterrupted() const override { return !IsPlayingChapterUnlock(); }
  bool CanShowMessages() const override { return true; }
  bool IsPlayingChapterUnlock() const;
  LandingChapterFinisher& ChapterFinisher() { return *finisher; }

  Ref<LandingLeagueItem> GetLeagueItem(int league) const;     // None for one that there isn't.
  void ScrollToItem(const LandingItem& item, float seconds);  // 0 is at once.
  void CenterToCurrentChapter();

  void Created() override;
  void Frame() override;
  LandingController();
  ~LandingController() override;

private:
  void OnEventsChanged();
  void RefreshEvents();
  void RefreshLeagues();
  void RefreshArena();
  void ArrangeOthers();
  void HandleLeagueClick(const LandingLeagueItem& item);
  void HandleArenaClick();

  LandingModel model;
  Ref<LandingArenaItem> arena;
  std::vector<Ref<LandingEventItem>> events;    // In the order in which they came.
  std::vector<Ref<LandingLeagueItem>> leagues;  // By their numbers.
  std::unique_ptr<LandingChapterFinisher> finisher;
  int dragThreshold = 0;
  float pageHeight = 0;  // From top to bottom, for which the others were arranged.
};

}  // namespace App::Ui
