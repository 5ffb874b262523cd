#pragma once

#include <any>
#include <functional>
#include <set>
#include <string>

#include "data/inbox.h"
#include "framework/behaviour_god.h"

namespace Lib::Ui {
struct UiContext;
}

namespace App {

// Shows messages from the server in windows when the player isn't busy. Messages that the player has answered are
// deleted from the server. Shop offers stay there, and this device stores which ones the player has seen.
class InboxController final : public Core::BehaviourGod, private Usr::Data::BaseInboxMessageVisitor {
public:
  void Init(const Lib::Ui::UiContext& context);
  using BehaviourGod::Init;

  void CheckInbox();           // Queues new messages. Not called automatically.
  void SaveMessageId(int id);  // Marks this message and all older ones as seen.
  void DeleteMessage(int id);

private:
  void Visit(const Usr::Data::DefaultTextMessage& message) override;
  void Visit(const Usr::Data::ShopOfferMessage& message) override;
  void Visit(const Usr::Data::TrophyExchangeMessage& message) override;
  void Visit(const Usr::Data::ClanMessage& message) override;
  void Visit(const Usr::Data::ClanDonationMessage& message) override;
  void Visit(const Usr::Data::EventResultMessage& message) override;
  void Visit(const Usr::Data::ClanChestInfoMessage& message) override;
  void Visit(const Usr::Data::VipRenewedMessage& message) override;
  void QueueMessage(const Usr::Data::BaseInboxMessage& message, std::function<void()> showMessage);
  void OpenWindow(const std::string& window, std::any param);
  std::function<void()> GetDoneCallback(int id);  // Returns a function to call when the player has answered.
  std::function<void()> GetSeenCallback(int id);  // Returns a function to call when the player has seen the message.

  const Lib::Ui::UiContext* context = nullptr;
  std::set<int> queuedIds;   // IDs of messages in the popup queue.
  std::set<int> handledIds;  // IDs of answered messages, which the server is about to delete.
  int seenMessageId = -1;
  bool isFirstCheck = true;
};

}  // namespace App
