/*
 * Shows two profiles with their cards and carries out the player's choice between them. Init
 * copies the parameters, which supply both the data to show and the callbacks that Choose needs
 * later. Choose doesn't talk to the server itself: it hands a response handler to
 * ChooseProfileNetworkAction, and the response decides whether the user is switched. The cards are
 * created at run time, so they are kept in a list until Destroyed removes them.
 */
#include "social/choose_profile_window.h"

#include <fmt/format.h>

#include "cards/base_card_content_loader.h"
#include "data/user.h"
#include "net/session.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

using Lib::Ui::Translate;

void ChooseProfileController::Created() {
  WindowController::Created();
  BtnChooseCurrent->Clicked.Add(this, [this] { Choose(true); });
  BtnChoosePrevious->Clicked.Add(this, [this] { Choose(false); });
}

static std::string FormatProfile(int level, const std::string& name, const std::string& id) {
  return fmt::format("{} {} / {}: {} / {} {}", Translate("STR_LEVEL"), level, Translate("STR_NAME"),
                     TextUtils::GetOwnName(name, id), Translate("STR_ACCOUNT_ID"), id);
}

void ChooseProfileController::Init(const std::any& param) {
  using enum SocialPlatformController::PlatformType;
  // The pointer form of any_cast gives null for an empty or differently typed parameter instead of
  // throwing, so the error below can name the type it needs.
  const auto* newParams = std::any_cast<Params>(&param);
  if (!newParams)
    throw Error("ExternalAccountChooseProfileWindow needs ChooseProfileController::Params as its parameter");
  params = *newParams;
  if (params.PlatformType == googleplaygames) {
    LblTitle->SetText(Translate("STR_FACEBOOK_PROFILE_CHOOSE_QUESTION_GOOGLE"));
    ImgNetwork->SetSprite(SprGoogle);
  } else if (params.PlatformType == gamecenter) {
    LblTitle->SetText(Translate("STR_FACEBOOK_PROFILE_CHOOSE_QUESTION_APPLE"));
    ImgNetwork->SetSprite(SprGameCenter);
  } else {
    LblTitle->SetText(Translate("STR_FACEBOOK_PROFILE_CHOOSE_QUESTION"));
    ImgNetwork->SetSprite(SprFacebook);
  }
  LblPreviousInfo->EnableTags(false);  // The other profile's name could contain tags.
  LblPreviousInfo->SetText(FormatProfile(params.PreviousLevel, params.PreviousName, params.PreviousId));
  LblCurrentInfo->SetText(FormatProfile(params.CurrentLevel, params.CurrentName, params.CurrentId));
  PreviousIcon->Init(params.PreviousCustomization);

  std::vector<Usr::Data::CardInfo> previousCards, currentCards;
  for (const Usr::Data::PublicUnit& unit : params.PreviousUnits) {
    // A unit without a definition in the local data is skipped, as its card couldn't be built.
    const Db::UnitDefinition* definition = Player().Data.Units.Find(unit.Id);
    if (definition) previousCards.push_back(BaseCardContentLoader::CreateUnitInfo(*definition, unit.Level));
  }
  // The team can contain null entries. Skipping them closes the gaps: a card, a null and a card
  // fill slots 0 and 1.
  for (const Usr::Data::CardInfo* card : Player().CurrentTeam()) {
    if (card) currentCards.push_back(*card);
  }
  ShowCards(previousCards, PreviousCardSlots);
  ShowCards(currentCards, CurrentCardSlots);
}

void ChooseProfileController::ShowCards(const std::vector<Usr::Data::CardInfo>& cards,
                                        const std::vector<Ref<Engine::Object>>& slots) {
  // Stops at the end of the shorter list: with eight cards and six slots, the last two cards
  // aren't shown.
  for (size_t i = 0; i < cards.size() && i < slots.size(); i++) {
    Ref<CardController> card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), cards[i].Id);
    card->NotUpgradable = true;
    card->SetOwned(false);  // Hides the number of copies.
    BaseCardContentLoader::FillCard(cards[i], *card);
    card->View->ShowEnergyEgg(false);
    card->View->CardButton->SetEnabled(false);
    card->SetDraggable(false);
    card->View->SetParent(slots[i]);
    instantiatedCards.push_back(card);
  }
}

void ChooseProfileController::Destroyed() {
  for (const Ref<CardController>& card : instantiatedCards) {
    if (card) card->Destroy();
  }
}

void ChooseProfileController::Choose(bool keepCurrent) {
  // Apply the choice even if the window has been closed in the meantime.
  auto onResponse = [close = MakeCloseCallback(*this), onProfileChosen = params.OnProfileChosen](const auto& response) {
    // The response decides, not the button: an empty UseKey means that the current profile stays.
    bool isCurrentKept = response.UseKey.empty();
    close();
    // The choice hasn't gone through in this case, so neither OnProfileChosen nor ChangeUser runs.
    if (response.NeedsDecision) return UiMessageBox::OpenMessage("", Translate("STR_FACEBOOK_EXPIRED_TOKEN"));
    // Runs before ChangeUser, so the caller has its result before the switch begins.
    onProfileChosen(isCurrentKept);
    Net::Session& session = *Game().Session;
    if (!isCurrentKept) session.ChangeUser(response.UseKey, response.UseSessionKey, response.LastResponseKey);
    else if (Game().WindowManager->IsOpen(KvUiConfig::Window::LoadingWindow))
      session.Services.Shell.Restart();  // The game has been waiting for this choice while loading.
  };
  params.ChooseProfileNetworkAction(keepCurrent, WithInputLock(onResponse));
}

}  // namespace App::Ui
