#include "clans/join_clan_controller.h"

#include <fmt/format.h>

#include "clans/clan_password_window.h"
#include "clans/create_clan_controller.h"
#include "clans/search_clan_controller.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/scroll_view.h"
#include "engine/core/input.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "net/clan_actions.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/resource_lists.h"
#include "ui/ui_cache.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"

namespace App::Ui {

using Lib::Ui::UiManager;
using Net::Api::ClanOverview;

void JoinClanController::Init(ClansContentController& clans) {
  clansContentController = &clans;
  NoClans->SetActive(false);
  BtnCreateClan->Clicked.Add(this, [this] {
    Engine::Instantiate(CreateClanWindowPrefab, clansContentController->PnlClanWindows)
        ->Get<CreateClanController>()
        ->Open(*clansContentController, /*mode*/ {});
  });
  BtnSearchClan->Clicked.Add(this, [this] {
    Engine::Instantiate(SearchClanWindowPrefab, clansContentController->PnlClanWindows)
        ->Get<SearchClanController>()
        ->Open(*clansContentController);
  });
  Ref<Lib::Ui::KvUiCache> uiCache = Engine::World::Current().Get<Lib::Ui::KvUiCache>();
  if (!uiCache || uiCache->Finished) Refresh();  // While the lobby is still loading, there is no need to request clans.
}

void JoinClanController::Refresh() {
  clansContentController->Handler.GetSuggestedClans(
      IfAlive(this, [this](const auto& clans) { CreateClansItems(clans); }));
}

void JoinClanController::CreateClansItems(const std::vector<ClanOverview>& clans) {
  // Players who have just left a clan may still be tapping. Ignore taps on the list until the player pauses, so that
  // they don't join another clan by accident. Taps outside the list, for example on another section of the lobby, still
  // work.
  constexpr float maxDuration = 6, pause = 0.5f;
  Ref<Engine::ScrollView> list = PnlClans->FindInParents<Engine::ScrollView>();
  auto isInList = [&](const Engine::Object& object) { return object.FindInParents<Engine::ScrollView>() == list; };
  if (Engine::Canvas::Pick(Engine::Input.Pointer(), isInList).Object) Engine::Input.DebounceTaps(maxDuration, pause);
  for (size_t i = 0; i < clans.size(); i++) {
    if (i == clanDetails.size()) {
      clanDetails.push_back(clansContentController->CreateClanDetail());
      clanDetails[i]->SetParent(PnlClans);
    }
    clanDetails[i]->Owner()->SetActive(true);
    FillRow(int(i) + 1, clans[i], *clanDetails[i]);
  }
  for (size_t i = clans.size(); i < clanDetails.size(); i++) clanDetails[i]->Owner()->SetActive(false);
  NoClans->SetActive(clans.empty());
  Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::ActionFinished, "SuggestedClans"}.Send();
}

void JoinClanController::FillRow(int position, const ClanOverview& clan, ClanDetail& row) {
  clansContentController->FillClanDetail(position, clan, row);
  if (row.PasswordImage) row.PasswordImage->Owner()->SetActive(clan.UsePassword);
  if (!row.JoinBtn) return;
  bool isFull = clan.MemberCount >= Player().Data.Globals.ClanMemberLimit;
  row.JoinBtn->Owner()->SetActive(true);
  row.JoinBtn->SetName(fmt::format("BtnJoin_{}", position));
  row.JoinBtn->GreyUnless(!isFull);
  row.JoinBtn->Clicked.Clear();
  row.JoinBtn->Clicked.Add(this, [this, clan, isFull] {
    if (isFull) ClansUtils::JoinClanError("clanFull");
    else OnJoinClick(clan);
  });
}

// Joins a clan. Loads it first, because its password may have been added or removed since the list was loaded.
void JoinClanController::OnJoinClick(const ClanOverview& clan) {
  auto onClanLoaded = [clans = clansContentController, clan](const Net::Api::GetClanInfoResponse& response) {
    if (!response.Success()) return clans->Refresh();  // The clan no longer exists. Refresh the list to remove it.
    if (!response.Clan.UsePassword) return clans->Handler.OnJoinClan(clan.Key, "");
    auto onEnterPassword = [clans](const std::string& key, const std::string& password) {
      clans->Handler.OnJoinClan(key, password);
    };
    ClanPasswordWindowController::PasswordData data{clan, IfAlive(clans.Get(), onEnterPassword)};
    Game().WindowManager->OpenWindow(KvUiConfig::Window::ClanPasswordWindow, data);
  };
  Player().Actions->Clans->GetClanInfo(clan.Key, WithInputLock(clansContentController.Get(), onClanLoaded));
}

}  // namespace App::Ui
