/*
 * Shows the arena leagues as a list of folding headers and fills an opened one with its ranked
 * players. Init creates a LeagueController per league and opens the player's own, using a response
 * passed in or requesting one. An opened league reserves height for all its rows but creates no
 * row objects: every frame the window works out which rows are in view and moves pooled
 * LeaderboardItems there. Scrolling, to the player at first and to a league's header after a tap,
 * therefore waits until the league has its records and height.
 */
#include "arena/leaderboard_window.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/canvas/layout.h"
#include "engine/core/frame_time.h"
#include "engine/core/templates.h"
#include "engine/core/tween.h"
#include "engine/system/clock.h"
#include "framework/service_locator.h"
#include "net/leaderboard_actions.h"
#include "progress/arena_utils.h"
#include "services/analytics_manager.h"
#include "services/services.h"
#include "social/leaderboard_utils.h"
#include "social/login_flow.h"
#include "social/social_platform_controller.h"
#include "ui/event.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;
using Lib::Ui::Evt::Types;
using Net::Api::GetLeaderboardResponse;

void LeaderboardItem::Init(const GetLeaderboardResponse::Record& record, int index) {
  const Usr::Data::UserProfile& player = Player().Profile;
  bool isPlayer = record.Id == player.Id;
  // A copy, because the position and name shown may differ from the loaded record, which must stay
  // as it is for later use.
  GetLeaderboardResponse::Record displayedRecord = record;
  displayedRecord.Position = index + 1;
  // The name may have changed since the list was loaded.
  if (isPlayer && !player.Name.empty()) displayedRecord.Nick = player.Name;
  FillMember(displayedRecord, [](const std::string& key) { LeaderboardUtils::ShowUserDetail(key); });
  ImgBG->SetEnabled(true);  // FillMember hides the background of every second row.
  Trophies->SetText(TextUtils::GetNumberWithSpacing(record.Trophies));
  // With three sprites, indexes 0 to 2 get a medal, and index 3 is the first to show its position
  // as text.
  bool hasMedal = size_t(index) < PositionSprites.size();
  PositionImage->Owner()->SetActive(hasMedal);
  MemberPositionTxt->Owner()->SetActive(!hasMedal);
  if (hasMedal) PositionImage->SetSprite(PositionSprites[size_t(index)]);
  bool hasVips = Player().HasFeature(Experimentation::VipSubscription);
  // The player's own badge follows the current profile, since the loaded record may be older.
  if (VipBadge) VipBadge->SetActive(hasVips && (isPlayer ? player.Vip : record.Vip));
}

constexpr float ArrowRotationClosed = 180, ArrowRotationOpen = 0;
constexpr float ArrowTurnDuration = 0.2f;

void LeagueController::Created() {
  headerHeight = Get<Engine::Rectangle>()->SizeDelta().y;  // The layout hasn't calculated Size() yet.
  Header->Clicked.Add(this, [this] {
    if (isOpen) Close();
    else Open(/*byTap*/ true);
  });
}

void LeagueController::Init(const Db::LeagueDefinition& definition, int leagueIndex, bool isPlayersLeague) {
  constexpr int unlimited = 999999;
  league = &definition;
  index = leagueIndex;
  isPlayerLeague = isPlayersLeague;
  // The remainder makes the styles repeat: with 3 styles, league index 4 gets style 1.
  if (!Styles.empty()) Bg->SetStyle(Styles[size_t(index) % Styles.size()]);
  LeagueName->SetText(Translate(league->LeagueName));
  LeagueNumber->SetText(fmt::format("{} {}", Translate("STR_LANDING_ARENA"), index + 1));
  std::string startText = TextUtils::GetNumberWithSpacing(league->Start);
  // An End of 999999 or more counts as open-ended, so only the start is shown, followed by a plus
  // sign.
  bool hasEnd = league->End < unlimited;
  TrophiesInterval->SetText(hasEnd ? startText + " - " + TextUtils::GetNumberWithSpacing(league->End)
                                   : startText + "+");
  Image->SetSprite(UiManager::Current()->Resources->GetSprite("pvp_leagues", "league_" + league->League));
  Arrow->SetLocalRotation(ArrowRotationClosed);
}

void LeagueController::SetHeight() {
  // Room is reserved for all records, even though only the visible ones get row objects. At a
  // RowHeight of 92, ten records add 920 to the header's height.
  float rowsHeight = isOpen ? float(records.size()) * RowHeight : 0;
  Get<Engine::Rectangle>()->SetHeight(headerHeight + rowsHeight);
}

void LeagueController::Open(bool byTap, std::function<void()> onOpened) {
  // Set before any request goes out, so that the response can tell whether the league was closed
  // in the meantime.
  isOpen = true;
  Engine::RotateTo(Arrow, ArrowRotationOpen, ArrowTurnDuration);
  // Shared by the immediate path and the response path. The height is set first because the
  // callbacks scroll to positions that depend on it. `onOpened` has been moved in here and must
  // not be used further down.
  auto showRows = [this, byTap, onOpened = std::move(onOpened)] {
    SetHeight();
    if (byTap) Opened(*this);
    if (onOpened) onOpened();
  };
  if (!records.empty()) return showRows();
  // The rows will be shown when the pending response arrives. `onOpened` is empty here, because only a tap can reopen a
  // league while it is loading.
  if (isLoading) return;
  isLoading = true;
  // If the league was closed while loading, the records are still stored, and the next opening
  // shows them without a new request. An empty response stores nothing to show, so the next
  // opening asks again.
  auto onResponse = [this, showRows](const GetLeaderboardResponse& response) {
    isLoading = false;
    OnGetLeaderboards(response);
    if (isOpen) showRows();
  };
  auto callback = WithInputLock(this, onResponse, "LeagueController_" + league->LeagueName);
  // The player's own league is requested as a cohort, by arena alone. The others are requested by
  // arena and league index.
  if (isPlayerLeague)
    Player().Actions->Leaderboards->GetLeaderboard(Net::Api::LeaderboardTypes::Cohort, league->Arena, callback);
  else Player().Actions->Leaderboards->GetLeagueLeaderboard(league->Arena, index, callback);
}

void LeagueController::Close() {
  isOpen = false;
  Engine::RotateTo(Arrow, ArrowRotationClosed, ArrowTurnDuration);
  SetHeight();
}

void LeagueController::OnGetLeaderboards(const GetLeaderboardResponse& response) {
  records = response.Records;
  playersPosition = response.PlayersPosition;
}

int LeagueController::GetLeaderboardItemIndex(std::string_view playerId) const {
  auto record = std::ranges::find(records, playerId, &Record::Id);
  return record == records.end() ? -1 : int(record - records.begin());
}

void LeaderboardWindowController::Created() {
  WindowController::Created();
  DestroyOnSceneLoad = false;
  // The HUD is acquired and released in pairs, once per opening and closing of the window.
  View->OpenStart.Add(this, [](Lib::Ui::Window&) { UiUtils::AcquireHud(); });
  View->CloseFinished.Add(this, [](Lib::Ui::Window&) { UiUtils::ReleaseHud(/*toBaseLayer*/ false); });
  ProfileButton->Clicked.Add(this,
                             [this] { Context->WindowManager->OpenWindow(KvUiConfig::Window::PlayerProfileWindow); });
  InviteFriends->Clicked.Add(this, [] { UiHelper::FriendInvite(); });
  SocialButton->Owner()->SetActive(bool(Kelvar::AGame::Service<IGameService>()));
  SocialButton->Clicked.Add(this, [this] {
    if (Context->SocialPlatformController->IsLoggedIn()) Context->SocialPlatformController->OpenLeaderboards();
    else SocialPlatformLoginFlow::Start({});
  });
  Lib::Ui::Evt::Event::Register<&LeaderboardWindowController::OnEventReceived>(this);
}

void LeaderboardWindowController::Destroyed() {
  Lib::Ui::Evt::Event::Unregister<&LeaderboardWindowController::OnEventReceived>(this);
}

void LeaderboardWindowController::Init(const std::any& param) {
  // The pointer form of any_cast gives null instead of throwing when `param` is empty or holds
  // another type. The window then simply opens without preloaded records.
  const auto* params = std::any_cast<ArenaContentControllerParams>(&param);
  double startTime = Engine::Clock::RealSeconds();
  currentLeagueIndex = ArenaUtils::GetCurrentLeagueIndex(Db::Globals::FIRST_ARENA);
  InviteFriends->Owner()->SetActive(Player().HasFeature(Experimentation::AppInvites));
  const std::vector<Db::LeagueDefinition>& definitions = ArenaUtils::GetLeaguesDefinition(Db::Globals::FIRST_ARENA);
  // The test comes before the decrement, so three definitions give i = 2, 1, 0, and an empty list
  // gives no pass. PlayerLeague relies on this reversed order: with 10 leagues, league index 2
  // lies at position 10 - 1 - 2 = 7.
  for (size_t i = definitions.size(); i-- > 0;) {  // The highest league comes first.
    Ref<LeagueController> league =
        leagues.emplace_back(Engine::Instantiate(LeaguePrefab, ScrollRect->Content->Owner())->Get<LeagueController>());
    league->Init(definitions[i], int(i), int(i) == currentLeagueIndex);
    // Raised only for taps, so the opening of the player's league below doesn't also scroll to its
    // header.
    league->Opened.Add(this, [this](LeagueController& opened) { Engine::Run(this, ScrollToLeague(&opened)); });
  }
  // Must come before Open, which skips the request when it finds records.
  if (params && params->Response) PlayerLeague().OnGetLeaderboards(*params->Response);
  // Fills the labels while a request may still be pending. The callback below repeats this once
  // the records are there.
  ShowPlayerStatus();
  PlayerLeague().Open(/*byTap*/ false, IfAlive(this, [this] {
                        ShowPlayerStatus();
                        ScrollToPlayer();
                        Lib::Ui::Evt::Event{Types::ArenaLeaderboardsLoaded}.Send();
                      }));
  AnalyticsManager::Instance().TrackArenaLoadTime(float(Engine::Clock::RealSeconds() - startTime));
}

// Shows the player's league, rank and trophies. The rank is known as soon as the player's league has been loaded.
void LeaderboardWindowController::ShowPlayerStatus() {
  // A listed player at index 4 has rank 5. An unlisted one gives -1 + 1 = 0 and falls back to the
  // rank sent with the response. If that is 0 too, the label shows dots.
  int rank = PlayerLeague().GetLeaderboardItemIndex(Player().Profile.Id) + 1;
  if (rank < 1) rank = PlayerLeague().PlayersPosition();
  LeagueText->SetText(fmt::format("{} {}", Translate("STR_LANDING_ARENA"), currentLeagueIndex + 1));
  RankText->SetText(fmt::format("{} {}", Translate("STR_PVP_YOUR_RANK"), rank > 0 ? std::to_string(rank) : "..."));
  TrophiesText->SetText(TextUtils::GetNumberWithSpacing(ArenaUtils::GetTrophies(Db::Globals::FIRST_ARENA)));
}

std::vector<LeaderboardWindowController::RowKey> LeaderboardWindowController::FindVisibleRows() const {
  const Engine::Rectangle& viewport = *ScrollRect->Viewport;
  float top = viewport.Area().Max().y;
  float bottom = viewport.Area().Min().y;
  std::vector<RowKey> visibleKeys;
  for (const Ref<LeagueController>& league : leagues) {
    if (!league->IsOpen() || league->Records().empty()) continue;
    float firstRowTop = viewport.Owner()->ToLocal(league->Container->Position()).y;
    int rowCount = int(league->Records().size());
    // Counts rows down from the top of the view. If the first row lies 200 above a view that is
    // 500 high, with rows of 92, then 200 / 92 rounds down to 2 and 700 / 92 rounds up to 8, so
    // rows 2 to 7 are visible. For a league wholly above or below the view, both ends clamp to the
    // same value and no row is added.
    int firstIndex = std::clamp(int(std::floor((firstRowTop - top) / league->RowHeight)), 0, rowCount);
    int endIndex = std::clamp(int(std::ceil((firstRowTop - bottom) / league->RowHeight)), 0, rowCount);
    for (int i = firstIndex; i < endIndex; i++) visibleKeys.push_back({league.Get(), i});
  }
  // The keys compare by league address first, which needn't match the order on screen. LateFrame's
  // binary search needs them sorted.
  std::ranges::sort(visibleKeys);
  return visibleKeys;
}

// Creates or reuses rows so that each visible player has one.
void LeaderboardWindowController::LateFrame() {
  std::vector<RowKey> visibleKeys = FindVisibleRows();
  // Rows that left the view go back to the pool first, so that the loop below can reuse them in
  // the same frame. They are deactivated, not destroyed.
  std::erase_if(visibleRows, [&](const auto& row) {
    if (std::ranges::binary_search(visibleKeys, row.first)) return false;
    row.second->Owner()->SetActive(false);
    rowPool.push_back(row.second);
    return true;
  });
  for (const RowKey& key : visibleKeys) {
    // Indexing the map adds an empty reference for a key that has no row yet, and the lines below
    // fill it. Rows that stay in view are left untouched.
    Ref<LeaderboardItem>& row = visibleRows[key];
    if (row) continue;
    if (rowPool.empty()) rowPool.push_back(Engine::Instantiate(LeaderboardItemPrefab)->Get<LeaderboardItem>());
    row = rowPool.back();
    rowPool.pop_back();
    // A pooled row may come from another league, so its parent, scale and position are all set
    // again. Row 3 of height 92 lies at -276.
    row->Owner()->SetParent(key.League->Container, Engine::KeepTransform::Local);
    row->Owner()->SetLocalScale(1);
    row->Get<Engine::Rectangle>()->SetAnchoredPosition({0, -float(key.Index) * key.League->RowHeight});
    row->Owner()->SetActive(true);
    row->Init(key.League->Records()[size_t(key.Index)], key.Index);
  }
}

float LeaderboardWindowController::GetScrollPosition(const LeagueController& league, int row) const {
  constexpr float headerGap = 16;  // Between the top of the view and a league's header.
  // Opening or closing a league has just changed heights, and the measurements below need the new
  // layout.
  Engine::Layout::Rebuild(ScrollRect->Content->Owner());
  float contentHeight = ScrollRect->Content->Size().y;
  float viewHeight = ScrollRect->Viewport->Size().y;
  // Everything fits, so there is nothing to scroll. This also keeps the divisor below above zero.
  if (contentHeight <= viewHeight) return 1;
  float listTop = ScrollRect->Content->Area().Max().y;
  float firstRowTop = ScrollRect->Content->Owner()->ToLocal(league.Container->Position()).y;
  // The distance to scroll down from the top of the list. The initial value shows the league's first row at the top of
  // the view. It is then adjusted for the header or the requested row.
  float viewOffset = listTop - firstRowTop;
  bool isHeader = row < 0;
  // For row 10 of height 92 in a view of 500, the offset grows by 10.5 * 92 - 250 = 716.
  if (isHeader) viewOffset -= league.Header->Get<Engine::Rectangle>()->Size().y + headerGap;
  else viewOffset += (float(row) + 0.5f) * league.RowHeight - viewHeight / 2;  // Centres the row in the view.
  // With a content height of 2000, a view of 500 and an offset of 300, the result is 1 - 300 /
  // 1500 = 0.8. Rows near either end of the list can't be centred, so the value is clamped.
  return std::clamp(1 - viewOffset / (contentHeight - viewHeight), 0.0f, 1.0f);
}

void LeaderboardWindowController::ScrollToPlayer() {
  int row = PlayerLeague().GetLeaderboardItemIndex(Player().Profile.Id);
  // A player who isn't listed leaves the scroll position unchanged.
  if (row >= 0) ScrollRect->SetVerticalPosition(GetScrollPosition(PlayerLeague(), row));
}

Engine::Coroutine LeaderboardWindowController::ScrollToLeague(Ref<LeagueController> league) {
  constexpr float duration = 0.3f;
  co_await Engine::NextFrame();
  // The league may have been destroyed during the wait.
  if (!league) co_return;
  float startPosition = ScrollRect->NormalizedPosition().y;
  constexpr int header = -1;  // Selects the league's header instead of a row.
  float endPosition = GetScrollPosition(*league, header);
  float progress = 0;
  while (progress < 1) {
    // Capped at 1 so that the last step lands exactly on the end position. The curve below turns
    // 0.25 into 0.1, 0.5 into 0.5 and 1 into 1.
    progress = std::min(1.0f, progress + Engine::Time.Step / duration);
    // Ease in and out.
    float easedProgress = progress * progress / (2 * progress * progress - 2 * progress + 1);
    ScrollRect->SetVerticalPosition(Lerp(startPosition, endPosition, easedProgress));
    co_await Engine::NextFrame();
  }
}

// Deactivates the leaderboard while a full-screen window covers it.
void LeaderboardWindowController::UpdateVisibility() {
  const auto& windows = Context->WindowManager->Windows();
  // Must come before back(), which needs a list that isn't empty.
  if (!Context->WindowManager->IsOpen(Name())) return;
  Owner()->SetActive(windows.back().Get() == this || !windows.back()->View->FullScreen);
}

void LeaderboardWindowController::OnEventReceived(const Lib::Ui::Evt::Event& event) {
  if (event.Type == Types::WindowOpenFinished || event.Type == Types::WindowCloseFinisihed) return UpdateVisibility();
  if (event.Type != Types::PlayerNameChanged) return;
  for (const auto& [key, row] : visibleRows) {
    // Only the player's own rows are filled again, and Init takes the new name from the profile.
    // Rows out of view pick it up when they are next filled.
    if (row->MemberId == Player().Profile.Id) row->Init(key.League->Records()[size_t(key.Index)], key.Index);
  }
}

}  // namespace App::Ui
