#pragma once

#include <string>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "ui/main_frame.h"
#include "ui_common/small_widgets.h"

namespace App::Ui {

// The lobby's "Options" section: sound, language, linked accounts, support, legal documents and more. Also contains
// developer tools.
class OptionsController final : public Lib::Ui::MainFrameMiddleController {
public:
  using Button = Ref<Lib::Ui::Comp::CButton>;
  RequiredRef<SwitchController> SfxCntr, MusicCntr;
  RequiredRef<Lib::Ui::Comp::CButton> BtnPrevLang, BtnNextLang;
  RequiredRef<Engine::Image> ImgLangFlag;
  RequiredRef<Engine::Label> LblLanguage;
  RequiredRef<Lib::Ui::Comp::CButton> BtnFbLogin, BtnFriendInvite;
  RequiredRef<Lib::Ui::Comp::CButton> BtnGooglePlay, BtnGooglePlayAchievements;
  RequiredRef<Engine::Label> LblFacebook, LblGooglePlay;
  RequiredRef<Lib::Ui::Comp::CButton> BtnPrivacyPolicy, BtnTermsOfUse, BtnPrivacySettings, BtnRecover, BtnHelp,
      PromoBtn;
  RequiredRef<Engine::Label> LblServer;
  RequiredRef<Engine::Object> CheatPanel;  // Visible to developers only.
  RequiredRef<Lib::Ui::Comp::CButton> BtnReset, BtnUnlock, BtnCash;
  RequiredRef<Engine::Object> ServerPanel;
  RequiredRef<Lib::Ui::Comp::CButton> BtnPrevServer, BtnNextServer, BtnChangeServer;
  RequiredRef<Engine::Label> ServerName;
  FIELDS(SfxCntr, MusicCntr, BtnPrevLang, BtnNextLang, ImgLangFlag, LblLanguage, BtnFbLogin, BtnFriendInvite,
         BtnGooglePlay, BtnGooglePlayAchievements, LblFacebook, LblGooglePlay, BtnPrivacyPolicy, BtnTermsOfUse,
         BtnPrivacySettings, BtnRecover, BtnHelp, PromoBtn, LblServer, CheatPanel, BtnReset, BtnUnlock, BtnCash,
         ServerPanel, BtnPrevServer, BtnNextServer, BtnChangeServer, ServerName)

  void Created() override;
  void Load() override;
  void Refresh() override;
  void Close() override { View->ActivateQuitButton(false); }

  void OnChangeLanguageClick(bool isNext);

private:
  void OpenWindowOnClick(const Button& button, const char* window);
  void OnSwitchClick(SwitchController& option);
  void InitLanguage();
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
  void OnSelectServerClick(bool isNext);
  void ShowServer(const std::string& name);

  int currentLangIndex = -1;  // An index into the game's languages, or -1 if the saved language isn't one of them.
  bool canSwitchText = true;  // False while the texts of the selected language are being loaded.
  bool waitingForNet = false;
  std::string currentServer;  // The server whose name is displayed.
};

}  // namespace App::Ui
