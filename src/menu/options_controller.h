#pragma once

#include <string>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "kit/small_widgets.h"
#include "ui/main_frame.h"

namespace App::Ui {

// The lobby's section "Options": what one hears, the language, other accounts, and the ways to the game's makers. Those
// who build the game find their own tools there too.
class OptionsController final : public Lib::Ui::MainFrameMiddleController {
public:
  using Button = Ref<Lib::Ui::Comp::CButton>;
  Ref<SwitchController> SfxCntr, MusicCntr;
  Button BtnPrevLang, BtnNextLang;
  Ref<Engine::Image> ImgLangFlag;
  Ref<Engine::Label> LblLanguage;
  Button BtnFbLogin, BtnFriendInvite;
  Button BtnGooglePlay, BtnGooglePlayAchievements;
  Ref<Engine::Label> LblFacebook, LblGooglePlay;
  Button BtnPrivacyPolicy, BtnTermsOfUse, BtnPrivacySettings, BtnRecover, BtnHelp, PromoBtn;
  Ref<Engine::Label> LblServer;
  Ref<Engine::Object> CheatPanel;  // For those who build the game.
  Button BtnReset, BtnUnlock, BtnCash;
  Ref<Engine::Object> ServerPanel;
  Button BtnPrevServer, BtnNextServer, BtnChangeServer;
  Ref<Engine::Label> ServerName;
  FIELDS(Required(SfxCntr), Required(MusicCntr), Required(BtnPrevLang), Required(BtnNextLang), Required(ImgLangFlag),
         Required(LblLanguage), Required(BtnFbLogin), Required(BtnFriendInvite), Required(BtnGooglePlay),
         Required(BtnGooglePlayAchievements), Required(LblFacebook), Required(LblGooglePlay),
         Required(BtnPrivacyPolicy), Required(BtnTermsOfUse), Required(BtnPrivacySettings), Required(BtnRecover),
         Required(BtnHelp), Required(PromoBtn), Required(LblServer), Required(CheatPanel), Required(BtnReset),
         Required(BtnUnlock), Required(BtnCash), Required(ServerPanel), Required(BtnPrevServer),
         Required(BtnNextServer), Required(BtnChangeServer), Required(ServerName))

  void Created() override;
  void Load() override;
  void Refresh() override;
  void Close() override { View->ActivateQuitButton(false); }

  void OnChangeLanguageClick(bool next);

private:
  void Opens(const Button& button, const char* window);
  void OnSwitchClick(SwitchController& option);
  void ShowLanguage(const std::string& language);
  void InitFacebook();
  void OnFacebookClick();
  void InitGooglePlay();
  void OnGooglePlayClick();
  void OnGoogleAchievementsClick();
  void GoogleLogin();
  void OnResetClick();
  void OnUnlockClick();
  void OnGimmeMoneyClick();
  void OnSelectServerClick(bool next);
  void ShowServer(const std::string& name);

  int currentLangIndex = -1;  // Of the game's languages; -1 when the stored one isn't among them.
  bool canSwitchText = true;  // The texts of the last one are here.
  bool waitingForNet = false;
  std::string currentServer;  // That is shown.
};

}  // namespace App::Ui
