#pragma once

#include <any>
#include <functional>
#include <string>
#include <vector>

#include "data/inbox.h"
#include "framework/behaviour_god.h"
#include "ui/event.h"

namespace Lib::Ui {
struct UiContext;
}

namespace App {

// A part of the lobby over which messages may pop up, such as the landing section or the world map.
class MessagePlace {
public:
  virtual ~MessagePlace() = default;
  virtual bool CanShowMessage() const { return true; }  // Not while it shows something of its own.
  virtual void CancelAutomaticActions() {}              // A message comes: nothing else opens by itself now.
};

// Pops the server's messages up as windows in the lobby, one after the other and the most important first, when nothing
// else is in the way. What has been answered is deleted on the server; shop offers stay there, and are remembered as
// seen on this device.
class InboxController final : public Core::BehaviourGod, private Usr::Data::BaseInboxMessageVisitor {
public:
  void Init(const Lib::Ui::UiContext& context);
  using BehaviourGod::Init;

  void CheckInbox();           // New messages are only looked for here.
  void SaveMessageId(int id);  // The player has seen this one and all older ones.
  void DeleteMessage(int id);

  void Frame() override;

private:
  enum class Shown { Open, Refused, Nothing };
  struct MessageToShow {
    int Id;
    int Priority;
    std::function<Shown()> Show;
  };

  void Visit(const Usr::Data::DefaultTextMessage& message) override;
  void Visit(const Usr::Data::ShopOfferMessage& message) override;
  void Visit(const Usr::Data::TrophyExchangeMessage& message) override;
  void Visit(const Usr::Data::ClanMessage& message) override;
  void Visit(const Usr::Data::ClanDonationMessage& message) override;
  void Visit(const Usr::Data::EventResultMessage& message) override;
  void Visit(const Usr::Data::ClanChestInfoMessage& message) override;
  void Visit(const Usr::Data::VipRenewedMessage& message) override;
  void Queue(const Usr::Data::BaseInboxMessage& message, std::function<Shown()> show);
  Shown Open(const std::string& window, std::any param);
  std::function<void()> WhenDone(int id);  // Answered for good.
  std::function<void()> WhenSeen(int id);

  void ShowNextMessage();
  bool CanShowMessage();
  Ref<MessagePlace> Landing() const;
  void OnUiEvent(const Lib::Ui::Evt::Event& event);

  const Lib::Ui::UiContext* context = nullptr;
  std::vector<MessageToShow> messagesToShow;
  std::string currentMsgWindowName;
  int seenMessageId = -1;
  bool isFirstCheck = true;
  bool postponeShow = false;  // One waits for the screen to become free.
  bool regionReady = false;   // The map has been seen since the last battle.
};

}  // namespace App
