/*
 * Lets the player set a clan's name, flag, description and password, and sends them to the server
 * as a new clan or as an edit. Open fills the fields, and later input updates validName and
 * clanIconId, from which RefreshCreateButton decides whether the button can be clicked. A click
 * passes a cost check and a last name check before it reaches ClansHandler, whose callbacks close
 * the window or show an error. If the player can't pay, the click leads to an offer to visit the
 * shop instead.
 */
#include "clans/create_clan_controller.h"

#include <algorithm>
#include <memory>

#include "base/if_alive.h"
#include "data/globals.h"
#include "data/player_text.h"
#include "data/user.h"
#include "engine/core/templates.h"
#include "player/hud_helper.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/shop_flow.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;

void CreateClanController::Open(ClansContentController& clans, const ModeData& mode) {
  ClanWindowController::Open(clans);
  data = mode;
  bool isEdit = data.Mode == WindowMode::EDIT;
  const Db::Globals& globals = Player().Data.Globals;
  clanCostHC = isEdit ? globals.ClanEditCost : globals.ClanCost;
  validName = isEdit;  // An existing clan keeps its name.
  ClanNameInputField->SetValue(data.ClanName);
  ClanDescriptionInputField->SetValue(data.ClanDescription);
  ClanPasswordInputField->SetValue(data.ClanPassword);
  LockNameField(isEdit);
  // Added after SetValue, so filling in an empty starting name can't mark the field as wrong
  // before the player types.
  if (!isEdit) ClanNameInputField->Changed.Add(this, [this](const std::string&) { CheckName(); });
  PasswordToggle->Switch(data.UsePassword);
  // The toggle's handler is only added below, so the field's starting state has to be set here.
  SetPasswordInteractable(data.UsePassword);
  PasswordToggle->Changed.Add<&CreateClanController::SetPasswordInteractable>(this);
  PasswordToggle->Changed.Add(this, [](bool) { Lib::Snd::SoundManager::Current()->PlaySfx("SwitchFlip"); });
  ClanPasswordInputField->Changed.Add(this, [this](const std::string&) { RefreshCreateButton(); });
  LblNameFail->Owner()->SetActive(false);
  LblDescFail->Owner()->SetActive(false);
  LblCost->SetText(TextUtils::GetNumberWithSpacing(clanCostHC));
  LblTitle->SetText(Translate(isEdit ? "STR_EDIT_CLAN" : "STR_CREATE_CLAN"));
  BtnCreateClan->Clicked.Add<&CreateClanController::OnCreateClick>(this);
  // Preselects the stored flag. If no flag matches, clanIconId stays empty and the button stays
  // disabled.
  CreateFlags(data.ClanIcon);
  RefreshCreateButton();
}

static void SetInteractable(Engine::TextField& field, bool isInteractable) {
  constexpr float grayLevel = 191 / 255.0f;
  field.IsInteractable = isInteractable;
  field.Get<Engine::Image>()->Color = isInteractable ? Color{1, 1, 1, 1} : Color{grayLevel, grayLevel, grayLevel, 1};
}

// Also runs on each flip of the toggle. The button has to be refreshed because a blank password
// only matters while the toggle is on.
void CreateClanController::SetPasswordInteractable(bool isInteractable) {
  SetInteractable(*ClanPasswordInputField, isInteractable);
  RefreshCreateButton();
}

void CreateClanController::LockNameField(bool isLocked) {
  ImgLock->SetActive(isLocked);
  Rules->SetActive(!isLocked);
  SetInteractable(*ClanNameInputField, !isLocked);
}

// ---------- Flag

void CreateClanController::CreateFlags(const std::string& selectedFlag) {
  // The template itself becomes the button for ClanFlag0, and the other buttons are copies of it.
  Ref<Engine::Object> buttonTemplate = PnlIcons->Child(0);
  for (int i = 0; i < FLAGS_COUNT; i++) {
    std::string name = "ClanFlag" + std::to_string(i);
    Ref<const Engine::Sprite> flag = ClansUtils::GetFlag(name);
    if (!flag) continue;
    Ref<Engine::Object> flagObject = i == 0 ? buttonTemplate : Engine::Instantiate(buttonTemplate, PnlIcons);
    Ref<Lib::Ui::Comp::CButton> button = flagObject->Get<Lib::Ui::Comp::CButton>();
    button->SetName(name);
    // The copies come from a button that already has a handler for ClanFlag0. Clearing first
    // ensures that a click chooses only this button's own flag.
    button->Clicked.Clear();
    button->Clicked.Add(this, [this, name] { ChooseFlag(name); });
    flagObject->Find("Flag")->Get<Engine::Image>()->SetSprite(flag);
    if (name == selectedFlag) ChooseFlag(name);
  }
}

void CreateClanController::ChooseFlag(const std::string& iconId) {
  clanIconId = iconId;
  ImgClanIcon->SetSprite(ClansUtils::GetFlag(iconId));
  RefreshCreateButton();
}

// ---------- Name

bool CreateClanController::ValidateName(std::string_view name) { return Usr::PlayerText::IsClanName(name); }

// Stores the result for RefreshCreateButton and also returns it, so that OnCreateClick can stop on
// a bad name.
bool CreateClanController::CheckName() {
  validName = ValidateName(ClanNameInputField->Value());
  ClanNameInputField->Text->SetStyle(validName ? "line ink" : "line wrong");
  RefreshCreateButton();
  return validName;
}

// Call this after any change to the name, flag, password or toggle. For example, with a valid name
// and a flag, but the toggle on and an empty password, lacksPassword is true and the button is
// disabled.
void CreateClanController::RefreshCreateButton() {
  bool lacksPassword = PasswordToggle->IsSwitchedOn() && Usr::PlayerText::IsBlank(ClanPasswordInputField->Value());
  bool isReady = validName && !clanIconId.empty() && !lacksPassword;
  BtnCreateClan->SetInteractable(isReady);
  BtnCreateClan->GreyUnless(isReady);
}

// ---------- Creating and editing

// In UTF-8, every byte of a character except the first is a continuation byte.
static bool IsContinuationByte(char byte) { return (byte & 0xC0) == 0x80; }

// Copies the text one character at a time, each being a first byte plus its continuation bytes.
// For the bytes 48 69 F0 9F 98 80 21, the character at i = 2 ends at 6 and is dropped, which
// leaves "Hi!". Three-byte symbols start below 0xF0 and are kept.
std::string CreateClanController::RemoveEmoji(std::string_view text) {
  std::string result;
  for (size_t i = 0; i < text.size();) {
    // The cast matters: where char is signed, bytes from 0x80 are negative and would never reach
    // 0xF0.
    bool isFourBytes = uint8_t(text[i]) >= 0xF0;  // The first byte of a four-byte character.
    size_t end = i + 1;
    while (end < text.size() && IsContinuationByte(text[end])) end++;
    if (!isFourBytes) result += text.substr(i, end - i);
    i = end;
  }
  return result;
}

// The cost comes first, so a player who can't pay gets the gem offer before the name is checked.
void CreateClanController::OnCreateClick() {
  Db::Cost cost{.Hard = clanCostHC};
  if (!Player().CanPay(cost)) return OfferToBuyGems(cost);
  LblNameFail->Owner()->SetActive(false);
  LblDescFail->Owner()->SetActive(false);
  if (!CheckName()) return;
  std::string description = RemoveEmoji(ClanDescriptionInputField->Value());
  // The field keeps its text when the toggle is switched off, so the toggle decides whether a
  // password is sent.
  std::string password = PasswordToggle->IsSwitchedOn() ? ClanPasswordInputField->Value() : "";
  // The response arrives later, when this window may already be gone.
  auto onDone = IfAlive(this, [this] { Close(); });
  auto onFailed = IfAlive(this, [this](const std::string& result) { OnCreateFailed(result); });
  ClansHandler& handler = clansController->Handler;
  if (data.Mode == WindowMode::EDIT) handler.OnEditClan(description, clanIconId, password, onDone, onFailed);
  else handler.OnCreateClan(ClanNameInputField->Value(), description, clanIconId, password, onDone, onFailed);
}

// The window stays open, so the player can correct the input and try again. Results not listed
// here show no message.
void CreateClanController::OnCreateFailed(const std::string& result) {
  auto showError = [](const Label& label, const char* textKey) {
    label->Owner()->SetActive(true);
    label->SetText(Translate(textKey));
  };
  if (result == "clanNameUsed") showError(LblNameFail, "STR_CLAN_NAME_USED");
  else if (result == "invalidClanName") showError(LblNameFail, "STR_CLAN_NAME_INVALID");
  else if (result == "alreadyInClan") showError(LblNameFail, "STR_ALREADY_IN_CLAN");
  else if (result == "invalidClanDescription") showError(LblDescFail, "STR_CLAN_DESC_INVALID");
}

// Suggests buying gems in the shop. Hides this window while the player is there. Shows it again if they buy gems, and
// closes it if they don't.
void CreateClanController::OfferToBuyGems(const Db::Cost& cost) {
  auto visitShop = [this, self = Ref(this)] {
    Show(false);
    auto flow = std::make_shared<NotEnoughResFlow>();
    flow->OnClose = IfAlive(this, [this] { Close(); });
    // Not wrapped in IfAlive, so the clan section opens even if this window is gone. The window is
    // checked only after the section has been opened.
    flow->OnSuccess = [self] {
      HudHelper::OpenMainFrameContent("Clans");
      if (self) self->Show(true);
    };
    HudHelper::OpenShop("GemsShopCategory", flow);
  };
  UiMessageBox::OpenNotEnoughResources(cost, IfAlive(this, visitShop));
}

}  // namespace App::Ui
