#pragma once

#include <string>
#include <vector>

#include "engine/canvas/scroll_view.h"
#include "events/event_button.h"
#include "ui/window.h"

namespace App::Ui {

// The content of a news item: an image, texts and buttons. Its JSON template is in Prefabs/Events.
class EventInfoData final : public Engine::Component {
public:
  using Button = Ref<Lib::Ui::Comp::CButton>;
  RequiredRef<Engine::Image> ImgBanner;
  Ref<Engine::Label> LblTitle, LblSubTitle, LblText;
  Button BtnGoToFacebook, BtnGoToInstagram;  // Optional buttons with their own design.
  std::vector<Button> BtnActions;
  Ref<Engine::ScrollView> ScrollPanel;
  FIELDS(ImgBanner, LblTitle, LblSubTitle, LblText, BtnGoToFacebook, BtnGoToInstagram, BtnActions, ScrollPanel)

  void Init(const Usr::Data::EventMessage& message, Ref<const Engine::Sprite> banner);

private:
  Button FindButton(const std::string& url, size_t index) const;  // Returns null if there is no such button.
  void ShowText(const Ref<Engine::Label>& label, const std::string& key);
  static void OnClick(const std::string& url);
};

// "EventInfoWindow": a button for each news item, and the content of the selected one.
class EventInfoController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::Object> EventButtonRes;  // The JSON template of an EventButtonController.
  RequiredRef<Engine::Object> NetLoadingGo, Selected, PnlContent, PnlEventButtons, PnlTimeRibbon, EventButtonsContent,
      LblNoEvents;
  RequiredRef<Engine::ScrollView> MenuScrollRect;
  RequiredRef<Engine::Label> LblTimer;
  RequiredRef<Lib::Ui::Comp::CButton> BtnBack;
  FIELDS_WITH_BASE(WindowController, EventButtonRes, NetLoadingGo, Selected, PnlContent, PnlEventButtons, PnlTimeRibbon,
                   EventButtonsContent, LblNoEvents, MenuScrollRect, LblTimer, BtnBack)

  using WindowController::Init;
  void Init(const std::any& param) override;  // Expects a bool: true if the game opens the window automatically.
  void Created() override;
  void LateFrame() override;

private:
  void OnEventMenuButtonClick(EventButtonController& button);
  void OnEventBannerLoaded(EventButtonController& button);
  void OnEventEnded(EventButtonController& button);
  void LoadContent(const EventButtonController& button);
  void UpdateTimer();

  int openEventId = GameEventsController::NoEvent;
  std::vector<Ref<EventButtonController>> eventButtons;
  Ref<EventButtonController> activeEventButton;
  Ref<EventInfoData> eventData;
};

}  // namespace App::Ui
