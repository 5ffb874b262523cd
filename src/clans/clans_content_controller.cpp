/*
 * Decides what the lobby's clan section contains: the player's clan if the profile has a clan key,
 * otherwise the content for joining one. Load and Refresh both go through ShowContent, which
 * keeps, replaces or creates the content. The class also creates and fills the clan rows that
 * controllers such as the leaderboard use, and their info buttons open ClanInfoWindow.
 */
#include "clans/clans_content_controller.h"

#include <fmt/format.h>

#include "clans/active_clan_controller.h"
#include "clans/join_clan_controller.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/templates.h"
#include "social/clan_info_data.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

// Replaces the row's previous scale and anchors, so that it sits centred in the new parent at
// normal size.
void ClanDetail::SetParent(Ref<Engine::Object> parent) {
  Component::SetParent(parent);
  Owner()->SetLocalScale(1);
  Ref<Engine::Rectangle> rectangle = Get<Engine::Rectangle>();
  rectangle->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
  rectangle->SetAnchoredPosition({0, 0});
}

void ClansContentController::Load() {
  ShowContent();
  View->InitQuitButton([this] { Context->WindowManager->OpenWindow(KvUiConfig::Window::QuitWindow); });
}

void ClansContentController::Refresh() {
  ShowContent();
  // Close turns the quit button off, so it has to be turned on again here. Its handler was already
  // set by Load.
  View->ActivateQuitButton(true);
}

// Windows of the clan section are children of PnlClanWindows, so a single open one prevents
// interruption.
bool ClansContentController::CanBeInterrupted() const { return PnlClanWindows->ChildCount() == 0; }

void ClansContentController::Close() {
  if (CurrentContent) CurrentContent->Close();
  View->ActivateQuitButton(false);
}

void ClansContentController::LanguageChanged(const std::string& locale) {
  MainFrameMiddleController::LanguageChanged(locale);
  if (Ref<ActiveClanController> clan = CurrentContent ? CurrentContent->Get<ActiveClanController>() : nullptr)
    clan->OnLanguageChanged();
}

// Keeps the current content if it still shows the right clan. Otherwise replaces it, for example if the player has been
// removed from one clan and joined another.
void ClansContentController::ShowContent() {
  const std::string& clanKey = Player().Profile.ClanKey;
  // An empty key means no clan, so joining and leaving a clan also count as changes.
  if (CurrentContent && clanKey != shownClanKey) {
    // The content is closed while it still exists. CurrentContent is then cleared, because
    // RefreshOrCreate uses it to decide whether to create new content.
    CurrentContent->Close();
    CurrentContent->Owner()->DestroyNow();
    CurrentContent = nullptr;
  }
  shownClanKey = clanKey;
  if (clanKey.empty()) RefreshOrCreate<JoinClanController>(JoinClanPrefab, "JoinClanContent");
  else RefreshOrCreate<ActiveClanController>(ActiveClanPrefab, "ActiveClanContent");
}

template <class Content>
void ClansContentController::RefreshOrCreate(const Ref<Engine::Object>& prefab, const char* name) {
  // Existing content has the type `Content` here, because ShowContent has already removed it if
  // the clan key changed.
  if (CurrentContent) return CurrentContent->Get<Content>()->Refresh();
  Ref<Engine::Object> contentObject = Engine::Instantiate(prefab, PnlClanContent);
  contentObject->Name = name;
  contentObject->Get<Engine::Rectangle>()->Fill();
  Ref<Content> content = contentObject->Get<Content>();
  // Set before Init, so the section already knows its new content while Init runs.
  CurrentContent = content;
  content->Init(*this);
}

// ---------- Clan rows

Ref<ClanDetail> ClansContentController::CreateClanDetail() {
  return Engine::Instantiate(ClanItemPrefab)->Get<ClanDetail>();
}

void ClansContentController::FillClanDetail(int position, const Net::Api::ClanOverview& clan, ClanDetail& row) {
  row.Key = clan.Key;
  row.PositionTxt->SetText(fmt::format("{}.", position));
  row.Name->SetText(clan.Name);
  if (row.CountryTxt) row.CountryTxt->SetText(clan.Country);
  row.MemberCount->SetText(fmt::format("{} / {}", clan.MemberCount, Player().Data.Globals.ClanMemberLimit));
  row.Trophies->SetText(TextUtils::GetNumberWithSpacing(clan.Trophies));
  row.Icon->SetSprite(ClansUtils::GetFlag(clan.Icon));
  // Alternates the background: positions 1, 3 and 5 have it, 2 and 4 don't.
  row.ImgBG->SetEnabled(position % 2 == 1);
  // Rows without an info button are complete at this point.
  if (!row.InfoBtn) return;
  row.InfoBtn->SetName(fmt::format("ClanInfo_{}", position));
  // Rows are filled again for other clans during scrolling. Without this, one tap would also run
  // the handlers of the clans shown before.
  row.InfoBtn->Clicked.Clear();
  // The key is copied because `clan` may be a temporary, such as the overview built in the
  // overload below.
  row.InfoBtn->Clicked.Add(this, [this, key = clan.Key] {
    constexpr bool immediately = true;  // OpenWindow does nothing while this window is still open for another clan.
    Context->WindowManager->CloseWindow(KvUiConfig::Window::ClanInfoWindow, immediately);
    Context->WindowManager->OpenWindow(KvUiConfig::Window::ClanInfoWindow,
                                       ClanInfoData{.ClanKey = key, .ClansCntr = this});
  });
}

// Converts the leaderboard record so that both kinds of rows are filled by the same code. Country
// isn't set, as no value for it is taken from the record.
void ClansContentController::FillClanDetail(int position, const Net::Api::GetClansLeaderboardResponse::Record& clan,
                                            ClanDetail& row) {
  Net::Api::ClanOverview overview{.Key = clan.Key,
                                  .Icon = clan.Icon,
                                  .Name = clan.Name,
                                  .MemberCount = clan.MemberCount,
                                  .Trophies = clan.Trophies};
  FillClanDetail(position, overview, row);
}

}  // namespace App::Ui
