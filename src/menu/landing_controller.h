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

// The lobby's home page: the chapters of the campaign, the arena and the live events.
class LandingController final : public Lib::Ui::MainFrameMiddleController {
public:
  RequiredRef<Engine::Object> ArenaItem, EventItem, LeagueItem;  // JSON templates of the tiles.
  RequiredRef<Engine::Object> ChapterUnlockEffect;
  RequiredRef<Engine::Object> LeaguesContainer;  // Contains the chapter tiles.
  RequiredRef<Engine::Grid> OthersContainer;     // Contains the arena tile, followed by the live event tiles.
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

  Ref<LandingLeagueItem> GetLeagueItem(int league) const;      // Null if there is no such league.
  void ScrollToItem(const LandingItem& item, float duration);  // Doesn't animate if `duration` is 0.
  void CenterToCurrentChapter();

  void Created() override;
  void Frame() override;
  LandingController();
  ~LandingController() override;

private:
  void OnEventsChanged();
  void RefreshEvents();
  Ref<LandingEventItem> GetOrCreateEventItem(const std::string& eventId);
  void RefreshLeagues();
  void RefreshArena();
  void ArrangeArenaAndEvents();
  void HandleLeagueClick(const LandingLeagueItem& item);
  void HandleArenaClick();

  LandingModel model;
  Ref<LandingArenaItem> arenaItem;
  std::vector<Ref<LandingEventItem>> eventItems;    // In the order they were added.
  std::vector<Ref<LandingLeagueItem>> leagueItems;  // Sorted by number.
  std::unique_ptr<LandingChapterFinisher> finisher;
  int dragThreshold = 0;
  float pageHeight = 0;  // The height of the page when its tiles were last arranged.
};

}  // namespace App::Ui
