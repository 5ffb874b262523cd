#pragma once

#include "cards/card_controller.h"
#include "clans/clan_window_controller.h"

namespace App::Ui {

class ChatController;

// Which card does the player need? Epic ones can only be asked for shortly before the clan's chest closes.
class CardRequestController final : public ClanWindowController {
public:
  using Label = Ref<Engine::Label>;

  RequiredRef<Engine::Object> PnlCards;
  RequiredRef<Engine::Object> PnlEpicTimer;  // While epic cards have to wait...
  RequiredRef<Engine::Object> PnlEpic;       // ... and while they don't.
  RequiredRef<Engine::Label> LblCommon, LblRare, LblEpic, LblEpic2, LblEpicTimer;
  FIELDS_WITH_BASE(ClanWindowController, PnlCards, PnlEpicTimer, PnlEpic, LblCommon, LblRare, LblEpic, LblEpic2,
                   LblEpicTimer)

  void Open(ClansContentController& clans, ChatController& chat);
  void Destroyed() override;

private:
  void OnTimeTick();
  void CreateCard(const Usr::Data::CardInfo& info, bool addAsFirst);
  void OnCardSelect(CardController& card);
  void ShowEpicTimer(bool state);

  Ref<ChatController> chatController;
  std::vector<Ref<CardController>> cardsList;
  bool canRequestEpic = false;
};

}  // namespace App::Ui
