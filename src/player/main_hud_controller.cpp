#include "player/main_hud_controller.h"

#include "data/user.h"
#include "kit/text_utils.h"
#include "kit/ui_message_box.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void MainHudController::Init() {
  if (!Context->User) return;  // In the gallery.
  Context->User->Events.OnCurrencyChanged.Add<&MainHudController::RefreshHUD>(this);
  Context->User->Events.OnTrophiesChanged.Add<&MainHudController::RefreshHUD>(this);
  Context->User->Events.OnXpChanged.Add<&MainHudController::OnXpChanged>(this);
  BtnProfile->Clicked.Add(this, [this] {
    Context->WindowManager->OpenWindow(KvUiConfig::Window::PlayerProfileWindow, {}, {.AddBg = true});
  });
  BtnBuySC->Clicked.Add(this, [] { UiMessageBox::OpenShop("CoinsShopCategory", {}); });
  BtnBuyHC->Clicked.Add(this, [] { UiMessageBox::OpenShop("GemsShopCategory", {}); });
  Refresh();
}

void MainHudController::Refresh() {
  if (!Context->User) return;
  RefreshHUD();
  OnXpChanged(0);
}

void MainHudController::RefreshHUD() {
  const Usr::Data::UserProfile& player = Context->User->Profile;
  const int* trophies = player.Trophies.Find("arena");
  LblTrophies->SetText(TextUtils::GetNumberWithSpacing(trophies ? *trophies : 0));
  LblSoftCurrency->SetText(TextUtils::GetNumberWithSpacing(player.SoftCurrency));
  LblHardCurrency->SetText(TextUtils::GetNumberWithSpacing(player.HardCurrency));
}

void MainHudController::OnXpChanged(int) {
  const Usr::Data::UserProfile& player = Context->User->Profile;
  int needed = Context->User->XpToNextLevel();
  LblName->SetText(player.Name.empty() ? Lib::Ui::Translate("STR_NEW_SUMMONER") : player.Name);
  LblLevelInHud->SetText(std::to_string(player.Level));
  LblXpProgress->SetText(std::to_string(player.CurrentXp) + "/" + std::to_string(needed));
  ImgXpBarFill->SetFill(needed > 0 ? float(player.CurrentXp) / float(needed) : 1);
}

}  // namespace App::Ui
