/*
 * Implements three windows that are opened for inbox messages. Each Init unpacks its parameter
 * with GetParam and registers a button handler that calls the message's optional callback before
 * closing the window. The donation window also creates a card, which it has to destroy itself, and
 * a line for each donor.
 */
#include "clans/clan_mail_windows.h"

#include <fmt/format.h>

#include <algorithm>

#include "cards/base_card_content_loader.h"
#include "clans/clans_handler.h"
#include "data/chest_records.h"
#include "data/user.h"
#include "engine/core/templates.h"
#include "player/hud_helper.h"
#include "services/deep_linker.h"
#include "ui/full_screen_window_closer.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;

// Returns a reference into `param`, so it is only valid as long as that object. Handlers that run
// later therefore copy the callback they need. A parameter of another type throws an error that
// names the window.
template <class Param>
static const Param& GetParam(const std::any& param, const Lib::Ui::WindowController& window) {
  if (const auto* data = std::any_cast<Param>(&param)) return *data;
  throw Error(window.Name() + ": expected the data of an inbox message");
}

void ClanMessageController::Init(const std::any& param) {
  const auto& data = GetParam<ClamMsgData>(param, *this);
  const Usr::Data::ClanMessage& message = *data.ClanMsg;
  LblClanName->EnableTags(false);
  LblClanName->SetText(message.ClanName);
  ImgClanFlag->SetSprite(ClansUtils::GetFlag(message.ClanIcon));
  // With any other message type, the three labels keep the text they already have.
  if (message.ClanMsgType == "admin") {
    LblTitle->SetText(Translate("STR_CONGRATULATIONS"));
    LblMsg1->SetText(Translate("STR_NEW_ADMIN_SELECTED"));
    LblMsg2->SetText(Translate("STR_MANAGE_MEMBERS"));
  } else if (message.ClanMsgType == "kicked") {
    LblTitle->SetText(Translate("STR_WARNING"));
    LblMsg1->SetText(Translate("STR_YOU_HAVE_BEEN_KICKED"));
    LblMsg2->SetText(Translate("STR_DUE_TO", {{"reason", TextUtils::GetKickReason(message.KickReason)}}));
  }
  // Shared by the OK button and, if the window has one, the FullScreenWindowCloser, so both run
  // the callback and close the window.
  auto onClick = [this, onOK = data.OnOK] {
    if (onOK) onOK();
    Context->WindowManager->CloseWindow(Name());
  };
  BtnOK->BackKeyClick = true;
  BtnOK->Clicked.Add(this, onClick);
  if (Ref<Lib::Ui::FullScreenWindowCloser> windowCloser = Get<Lib::Ui::FullScreenWindowCloser>())
    windowCloser->OnClick = onClick;
}

void ClanChestMessageController::Init(const std::any& param) {
  BtnOK->Clicked.Add(this, [this, onOK = GetParam<ClanChestMsgData>(param, *this).OnOK] {
    if (onOK) onOK();
    Context->DeepLinker->LinkTo("vyx://openclan");
    Context->WindowManager->CloseWindow(Name());
  });
}

void ClanDonationWindowController::Init(const std::any& param) {
  const auto& data = GetParam<DonationParams>(param, *this);
  const Usr::Data::ClanDonationMessage& message = *data.Message;
  // Only the first unit of the reward is shown. Without a reward or units, `card` stays null.
  if (message.Reward && !message.Reward->Units.Empty()) {
    const auto& [id, count] = *message.Reward->Units.begin();
    ShowCard(id, count);
  }
  // The limit depends on the card's rarity, so ShowCard has to run first. Without a card or a
  // matching definition, the limit is 0.
  const Db::ClanDonationDefinition* definition =
      card ? Player().Data.ClanDonations.Find(card->Definition()->Rarity) : nullptr;
  int receiveLimit = definition ? definition->RequestAmount : 0;
  LblCardsReceived->SetText(message.Received < receiveLimit ? fmt::format("{} / {}", message.Received, receiveLimit)
                                                            : Translate("STR_MAX"));
  // 3 of 10 cards fill 0.3 of the bar, and 12 of 10 are capped at 1. Checking the limit first
  // avoids a division by zero.
  ImgBarFill->SetFill(receiveLimit > 0 ? std::min(float(message.Received) / float(receiveLimit), 1.0f) : 0);

  Ref<Engine::Object> lineTemplate = PnlDonors->Child(0);
  // The template itself stays hidden, and each copy is activated separately below.
  lineTemplate->SetActive(false);
  for (const auto& [name, count] : message.Donators) {
    Ref<Engine::Object> donorLine = Engine::Instantiate(lineTemplate, PnlDonors);
    donorLine->SetActive(true);
    // Donor names are written by players, so tags in them aren't interpreted.
    donorLine->Get<Engine::Label>()->EnableTags(false);
    donorLine->Get<Engine::Label>()->SetText(fmt::format("{}x {}", count, name));
  }
  BtnOk->BackKeyClick = true;
  BtnOk->Clicked.Add(this, [this, onClose = data.OnClose] {
    if (onClose) onClose();
    Context->WindowManager->CloseWindow(Name());
  });
}

void ClanDonationWindowController::ShowCard(const std::string& id, int count) {
  // An ID that isn't in the game data leaves `card` null, which Init and Destroyed both check for.
  if (!Player().Data.Units.Contains(id)) return;
  card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), id);
  card->SetOwned(Player().FindCard(id) != nullptr);
  BaseCardContentLoader::FillCard(BaseCardContentLoader::CreateUnitInfo(id, count), *card);
  card->SetDraggable(false);
  // Only the card's View is moved into this window, so Destroyed has to destroy the card
  // explicitly.
  card->View->SetParent(PnlCard);
}

void ClanDonationWindowController::Destroyed() {
  if (card) card->Destroy();
}

}  // namespace App::Ui
