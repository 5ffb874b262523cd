/*
 * Shows news items in a window: a menu of buttons on one side of the logic, and one content panel
 * that is refilled for whichever item is selected. Init creates a button for each active item, and
 * the buttons report back when they are tapped, when their image has loaded or failed, and when
 * their item expires. The first selection waits for the image of the item chosen in Init. After
 * that, selecting an item either loads the content template or reuses the one already loaded, so
 * filling it must first clear what the previous item left.
 */
#include "events/event_info.h"

#include <algorithm>

#include "base/if_alive.h"
#include "engine/core/world.h"
#include "engine/system/device.h"
#include "res/async_resource_factory.h"
#include "services/analytics_manager.h"
#include "services/deep_linker.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;

// If there is only one news item, the buttons are hidden and the content moves up by this much.
constexpr float ButtonsHeight = 90;

// Accepts null, because a template may leave out some labels and buttons.
static void HideObject(const Ref<Engine::Component>& component) {
  if (component) component->Owner()->SetActive(false);
}

// Fills the panel for one message. It may run several times on the same object, so all texts and
// buttons are hidden first, and only those the message uses are shown again.
void EventInfoData::Init(const Usr::Data::EventMessage& message, Ref<const Engine::Sprite> banner) {
  ImgBanner->SetSprite(banner);
  ImgBanner->SetEnabled(bool(banner));  // Without an image, the text is shown on the dark background.
  for (const Ref<Engine::Label>& label : {LblTitle, LblSubTitle, LblText}) HideObject(label);
  for (const Button& button : {BtnGoToFacebook, BtnGoToInstagram}) HideObject(button);
  for (const Button& button : BtnActions) HideObject(button);
  ShowText(LblTitle, message.LocalizedTitle);
  ShowText(LblSubTitle, message.LocalizedSubtitle);
  ShowText(LblText, message.LocalizedText);
  // Dragging is allowed only if there is body text to scroll.
  if (ScrollPanel) ScrollPanel->Vertical = !message.LocalizedText.empty();
  for (size_t i = 0; i < message.ButtonUrls.size(); i++) {
    const std::string& url = message.ButtonUrls[i];
    Button button = FindButton(url, i);
    if (!button) continue;
    button->Owner()->SetActive(true);
    // Removes the action of the previously shown item. Otherwise one tap would also open that
    // item's link.
    button->Clicked.Clear();
    button->Clicked.Add([url] { OnClick(url); });
    if (i < message.ButtonLabels.size())
      button->Owner()->FindInChildren<Engine::Label>()->SetText(Lib::Ui::TranslateIfKey(message.ButtonLabels[i]));
  }
}

// The index is the URL's place in the whole list, not a count of plain buttons. For a Facebook
// link followed by an ordinary link, the first gets BtnGoToFacebook and the second, with index 1,
// gets BtnActions[1]; BtnActions[0] stays hidden.
EventInfoData::Button EventInfoData::FindButton(const std::string& url, size_t index) const {
  if (url.find("facebook.com") != url.npos) return BtnGoToFacebook;
  if (url.find("instagram.com") != url.npos) return BtnGoToInstagram;
  return index < BtnActions.size() ? BtnActions[index] : nullptr;
}

// Leaves the label hidden if the message has no such text or the template has no such label.
void EventInfoData::ShowText(const Ref<Engine::Label>& label, const std::string& key) {
  if (!label || key.empty()) return;
  label->Owner()->SetActive(true);
  label->SetText(Translate(key));
}

void EventInfoData::OnClick(const std::string& url) {
  Lib::Ui::UiContext& context = Game();
  context.WindowManager->CloseWindow(KvUiConfig::Window::EventInfoWindow);
  AnalyticsManager::Instance().Track(AnalyticsManager::AnalyticsEvent::game_event_url_click,
                                     Json::Object({{"url", url}}));
  // A link that leads to a place in the game is handled there. The device opens the URL only if
  // the deep linker doesn't take it.
  if (!context.DeepLinker->LinkTo(url)) Engine::Device.OpenUrl(url);
}

void EventInfoController::Created() {
  WindowController::Created();
  BtnBack->Clicked.Add(this, [this] { Context->WindowManager->CloseWindow(Name()); });
}

void EventInfoController::Init(const std::any& param) {
  // This form of any_cast returns null instead of throwing, so a missing or different parameter
  // counts as opened by the player.
  const bool* isAutomatic = std::any_cast<bool>(&param);
  const GameEventsController& news = *Context->GameEventsController;
  std::vector<GameEventsController::News> activeNews = news.GetActiveEvents();
  openEventId = news.GetUnseenEventId(isAutomatic && *isAutomatic);
  // The unseen item may not be among the active ones. The first active item is selected then, or 0
  // is stored if there is none.
  if (std::ranges::find(activeNews, openEventId, &Usr::Data::EventMessage::Id) == activeNews.end())
    openEventId = activeNews.empty() ? 0 : activeNews.front()->Id;
  Selected->SetActive(false);
  NetLoadingGo->SetActive(!activeNews.empty());
  LblNoEvents->SetActive(activeNews.empty());
  // Hide a single button by scaling it to 0 instead of deactivating it, because it still has to load the image.
  PnlEventButtons->SetLocalScale(activeNews.size() > 1 ? 1 : 0);
  if (activeNews.size() == 1) PnlContent->SetLocalY(PnlContent->LocalPosition().y + ButtonsHeight);
  // The ribbon belongs to the window, not to an item, so it appears only if there is exactly one
  // item, and that item has a timer and an end time other than -1.
  PnlTimeRibbon->SetActive(activeNews.size() == 1 && activeNews.front()->ShowTimer &&
                           activeNews.front()->LastsUntil != -1);
  for (const GameEventsController::News& newsMessage : activeNews) {
    Ref<EventButtonController> button =
        Engine::Instantiate(EventButtonRes, EventButtonsContent)->Get<EventButtonController>();
    button->InjectUiContext(Context);
    button->BtnEvent->SetName("Event_" + std::to_string(newsMessage->Id));
    eventButtons.push_back(button);
  }
  // A copy, because Init removes the button from `eventButtons` if its news item has just expired.
  std::vector<Ref<EventButtonController>> buttons = eventButtons;
  // All buttons must be in the list before the first Init. If creation and Init shared one loop
  // and the first of two items had just expired, OnEventEnded would find the list empty and close
  // the window.
  for (size_t i = 0; i < activeNews.size(); i++) {
    buttons[i]->Init(
        activeNews[i], [this](EventButtonController& button) { OnEventMenuButtonClick(button); },
        [this](EventButtonController& button) { OnEventEnded(button); },
        [this](EventButtonController& button) { OnEventBannerLoaded(button); },
        // If the image can't be loaded, the text is still shown.
        [this](EventButtonController& button) { OnEventBannerLoaded(button); });
  }
  Context->UiManager->OnTimerTick.Add<&EventInfoController::UpdateTimer>(this);
  // Fills in the time right away instead of leaving the label as it is until the next tick.
  UpdateTimer();
}

void EventInfoController::OnEventBannerLoaded(EventButtonController& button) {
  // The selected item may have been shown before its image arrived, so it is filled again. If the
  // template is still loading, eventData is null, and LoadContent takes the image later.
  if (activeEventButton.Get() == &button && eventData) eventData->Init(*button.EventMsg, button.GetEventSprite());
  // When the window opens, select the item `openEventId` as soon as its image has loaded or failed to load.
  if (activeEventButton || button.EventMsg->Id != openEventId) return;
  OnEventMenuButtonClick(button);
  if (MenuScrollRect->IsEnabled()) MenuScrollRect->Show(*button.Get<Engine::Rectangle>());
}

// Selects an item. The mark of the item being left is cleared here, so the mark on the new one
// isn't touched until the player moves on, although it is saved as seen at once.
void EventInfoController::OnEventMenuButtonClick(EventButtonController& button) {
  if (activeEventButton) activeEventButton->ShowNewExlamationMark(false);
  activeEventButton = &button;
  Selected->SetActive(true);
  LoadContent(button);
  Context->GameEventsController->SaveSeenMessageId(button.EventMsg->Id);
}

// Shows the content of a news item. Its JSON template is loaded for the first item, and reused for the others.
void EventInfoController::LoadContent(const EventButtonController& button) {
  NetLoadingGo->SetActive(false);
  if (eventData) return eventData->Init(*button.EventMsg, button.GetEventSprite());
  auto onLoaded = [this](Ref<Engine::Object> content) {
    if (!content) return Context->WindowManager->CloseWindow(Name());
    content->SetParent(PnlContent, Engine::KeepTransform::Local);
    content->Get<Engine::Rectangle>()->Fill();
    eventData = content->Get<EventInfoData>();
    // Uses the button selected now, not the one that started the loading, because the player may
    // have tapped another in the meantime.
    if (eventData && activeEventButton)
      eventData->Init(*activeEventButton->EventMsg, activeEventButton->GetEventSprite());
  };
  Context->AsyncFactory->GetEventInfo(button.EventMsg->PrefabName, IfAlive(this, onLoaded));
}

// Removes an expired item. The window closes with the last one, and the selection moves only if
// the expired item was the selected one.
void EventInfoController::OnEventEnded(EventButtonController& button) {
  std::erase_if(eventButtons, [&](const auto& other) { return other.Get() == &button; });
  if (eventButtons.empty()) return Context->WindowManager->CloseWindow(Name());
  if (activeEventButton.Get() != &button) return;
  // Cleared first, so that the selection below doesn't try to update the mark of the expired
  // button.
  activeEventButton = nullptr;
  OnEventMenuButtonClick(*eventButtons.front());
}

void EventInfoController::UpdateTimer() {
  if (!PnlTimeRibbon->IsActiveSelf() || eventButtons.empty()) return;
  // LastsUntil is in milliseconds and the clock in seconds: 1700000090000 / 1000 - 1700000000
  // leaves 90. The first button is the right one, because the ribbon is shown only for a single
  // item.
  int64_t secondsLeft = eventButtons.front()->EventMsg->LastsUntil / 1000 - TimeUtils::UnixTimeNow();
  LblTimer->SetText(TimeUtils::FormatTime(float(std::max<int64_t>(secondsLeft, 0))));
}

// The marker isn't attached to the selected button, so it has to follow when the menu scrolls or
// its layout changes.
void EventInfoController::LateFrame() {
  if (activeEventButton) Selected->SetPosition(activeEventButton->Owner()->Position());
}

}  // namespace App::Ui
