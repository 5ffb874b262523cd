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

// Pops the server's messages up as windows when the player is free for them. What has been answered is deleted on the
// server; shop offers stay there, and are remembered as seen on this device.
class InboxController final : public Core::BehaviourGod, private Usr::Data::BaseInboxMessageVisitor {
public:
  void Init(const Lib::Ui::UiContext& context);
  using BehaviourGod::Init;

  void CheckInbox();           // New messages are only looked for here.
  void SaveMessageId(int id);  // The player has seen this one and all older ones.
  void DeleteMessage(int id);
  bool IsHandled(int id) const { return handledIds.contains(id); }

private:
  void Visit(const Usr::Data::DefaultTextMessage& message) override;
  void Visit(const Usr::Data::ShopOfferMessage& message) override;
  void Visit(const Usr::Data::TrophyExchangeMessage& message) override;
  void Visit(const Usr::Data::ClanMessage& message) override;
  void Visit(const Usr::Data::ClanDonationMessage& message) override;
  void Visit(const Usr::Data::EventResultMessage& message) override;
  void Visit(const Usr::Data::ClanChestInfoMessage& message) override;
  void Visit(const Usr::Data::VipRenewedMessage& message) override;
  void Queue(const Usr::Data::BaseInboxMessage& message, std::function<void()> show);
  void Open(const std::string& window, std::any param);
  std::function<void()> GetDoneCallback(int id);  // Answered for good.
  std::function<void()> GetSeenCallback(int id);

  const Lib::Ui::UiContext* context = nullptr;
  std::set<int> waiting;     // For their turn.
  std::set<int> handledIds;  // The server is about to delete them.
  int seenMessageId = -1;
  bool isFirstCheck = true;
};

}  // namespace App
