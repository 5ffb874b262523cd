#include "inbox/register.h"

#include "inbox/gift_message_window.h"
#include "inbox/inbox_message_window.h"

namespace App::Ui {

void RegisterInbox(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<Banner>("Banner");
  classes.Add<InboxMsgController>("InboxMsgController");
  classes.Add<InboxMsgView>("InboxMsgView");
  classes.Add<GiftMessageData>("GiftMessageData");
  classes.Add<GiftMessageController>("GiftMessageController");
  classes.Add<GiftMessageView>("GiftMessageView");
}

}  // namespace App::Ui
