#pragma once

#include "cards/card_controller.h"
#include "clans/clan_window_controller.h"

namespace App::Ui {

class ChatController;

// Lets the player choose which card to request from the clan. Epic cards can only be requested on the last day before
// the clan chest can be claimed.
class CardRequestController final : public ClanWindowController {
public:
  using Label = Ref<Engine::Label>;

  RequiredRef<Engine::Object> PnlCards;
  RequiredRef<Engine::Object> PnlEpicTimer;  // Counts down until epic cards can be requested.
  RequiredRef<Engine::Object> PnlEpic;       // Visible while epic cards can be requested.
  RequiredRef<Engine::Label> LblCommon, LblRare, LblEpic, LblEpic2, LblEpicTimer;
  FIELDS_WITH_BASE(ClanWindowController, PnlCards, PnlEpicTimer, PnlEpic, LblCommon, LblRare, LblEpic, LblEpic2,
                   LblEpicTimer)

  void Open(ClansContentController& clans, ChatController& chat);
  void Destroyed() override;

private:
  void OnTimeTick();
  void UpdateEpicCards();  // Adds or removes the epic cards, depending on whether they can be requested.
  void CreateCard(const Usr::Data::CardInfo& info, bool addAsFirst);
  void OnCardSelect(CardController& card);
  void ShowEpicTimer(bool show);

  Ref<ChatController> chatController;
  std::vector<Ref<CardController>> cardsList;
  bool canRequestEpic = false;
};

}  // namespace App::Ui
