/*
 * Adds the components of the inbox message and gift windows to the world's registry, and provides
 * sample parameters with which a tool can open either window by itself.
 */
#include "inbox/register.h"

#include "inbox/gift_message_window.h"
#include "inbox/inbox_message_window.h"
#include "ui/text_ext.h"
#include "ui/window_samples.h"

namespace App::Ui {

void RegisterInbox(Engine::World& world) {
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<Banner, InboxMsgController, InboxMsgView, GiftMessageData, GiftMessageController, GiftMessageView>();

  // Sample parameters for tools that open a single window.
  Lib::Ui::WindowSamples["InboxMessageWindow"] = [] {
    auto message = std::make_shared<Usr::Data::DefaultTextMessage>();
    message->Text = Lib::Ui::Translate("STR_INBOX_NEW_LEAGUE");
    message->ButtonLabel = Lib::Ui::Translate("STR_PVP");
    message->Url = "vyx://openarena";
    // Both callbacks are empty std::function objects. Calling one without testing it first would
    // throw std::bad_function_call.
    return InboxMsgController::MessageParams{message, {}, {}};
  };
  Lib::Ui::WindowSamples["GiftMessageWindow"] = [] {
    auto offer = std::make_shared<Usr::Data::ShopOfferMessage>();
    offer->PrefabName = "Gift";
    offer->LocalizedSubtitle = "STR_INBOX_WELCOME";
    return GiftData{offer, {}};
  };
}

}  // namespace App::Ui
