#pragma once

#include "clans/clan_window_controller.h"
#include "engine/canvas/button.h"
#include "engine/canvas/text_field.h"

namespace App::Ui {

// Creates a clan, or edits the flag, description and password of an existing one. The name can't be changed later.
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
  RequiredRef<Engine::Image> ImgClanIcon;  // The selected flag.
  RequiredRef<Engine::Label> LblNameFail, LblDescFail, LblCost, LblTitle;
  RequiredRef<Engine::Object> ImgLock;   // Covers the name field when an existing clan is edited.
  RequiredRef<Engine::Object> Rules;     // The rules for names, shown when a new clan is created.
  RequiredRef<Engine::Object> PnlIcons;  // Its first child is the template for the flag buttons.
  FIELDS_WITH_BASE(ClanWindowController, BtnCreateClan, ClanNameInputField, ClanDescriptionInputField,
                   ClanPasswordInputField, PasswordToggle, ImgClanIcon, LblNameFail, LblDescFail, LblCost, LblTitle,
                   ImgLock, Rules, PnlIcons)

  void Open(ClansContentController& clans, const ModeData& data);

  // Accepts 2 to 20 letters, digits, "_" and spaces. The first character has to be a letter.
  static bool ValidateName(std::string_view name);
  // Removes all characters that take four bytes in UTF-8, which includes most emoji.
  static std::string RemoveEmoji(std::string_view text);

private:
  void SetPasswordInteractable(bool isInteractable);
  void LockNameField(bool isLocked);
  void CreateFlags(const std::string& selectedFlag);
  void ChooseFlag(const std::string& iconId);
  bool CheckName();
  void RefreshCreateButton();
  void OnCreateClick();
  void OnCreateFailed(const std::string& result);
  void OfferToBuyGems(const Db::Cost& cost);

  ModeData data;
  bool validName = false;
  std::string clanIconId;
  int clanCostHC = 0;
};

}  // namespace App::Ui
