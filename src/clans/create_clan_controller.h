#pragma once

#include "clans/clan_window_controller.h"
#include "engine/canvas/button.h"
#include "engine/canvas/text_field.h"

namespace App::Ui {

// Founds a clan, or changes one: its flag, what it says of itself, its password. The name stays forever.
class CreateClanController final : public ClanWindowController {
public:
  static constexpr int FLAGS_COUNT = 48;
  enum class WindowMode { CREATE, EDIT };

  struct ModeData {
    WindowMode Mode = WindowMode::CREATE;
    std::string ClanName;
    std::string ClanDescription;
    std::string ClanIcon = "ClanFlag0";
    bool UsePassword = false;
    std::string ClanPassword;
  };

  using Label = Ref<Engine::Label>;

  RequiredRef<Lib::Ui::Comp::CButton> BtnCreateClan;
  RequiredRef<Engine::TextField> ClanNameInputField, ClanDescriptionInputField, ClanPasswordInputField;
  RequiredRef<Engine::Toggle> PasswordToggle;
  RequiredRef<Engine::Image> ImgClanIcon;  // The chosen flag.
  RequiredRef<Engine::Label> LblNameFail, LblDescFail, LblCost, LblTitle;
  RequiredRef<Engine::Object> ImgLock;   // Over a name that stays.
  RequiredRef<Engine::Object> Rules;     // For one that doesn't.
  RequiredRef<Engine::Object> PnlIcons;  // Its first child is the button of a flag.
  FIELDS_WITH_BASE(ClanWindowController, BtnCreateClan, ClanNameInputField, ClanDescriptionInputField,
                   ClanPasswordInputField, PasswordToggle, ImgClanIcon, LblNameFail, LblDescFail, LblCost, LblTitle,
                   ImgLock, Rules, PnlIcons)

  void Open(ClansContentController& clans, const ModeData& data);

  static bool ValidateName(std::string_view name);        // Letters, digits, "_" and blanks, with a letter in front.
  static std::string RemoveEmoji(std::string_view text);  // And all else that stands beyond the letters of people.

private:
  void SetPasswordInteractable(bool state);
  void LockNameField(bool state);
  void CreateFlags(const std::string& chosen);
  void ChooseFlag(const std::string& iconId);
  bool CheckName();
  void RefreshCreateButton();
  void OnCreateClick();
  void OnCreateFailed(const std::string& result);
  void OpenShop(const Db::Cost& cost);

  ModeData data;
  bool validName = false;
  std::string clanIconId;
  int clanCostHC = 0;
};

}  // namespace App::Ui
