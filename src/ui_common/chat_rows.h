#pragma once

#include <string>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "net/clan_actions.h"
#include "res/text_manager.h"

// The rows of the clan chat.
namespace App::Ui {

// Base class of all rows. Can show the sender and their status in the clan.
class Message : public Engine::Component {
public:
  static constexpr Color OnlineColor{0.427f, 0.973f, 0.114f, 1}, OfflineColor{0.973f, 0.239f, 0.114f, 1};

  Ref<Engine::Image> ImgOnline;  // A coloured dot.
  Ref<Engine::Image> ImgLeaderIco;
  Ref<Engine::Image> ImgVipIco;
  FIELDS(ImgOnline, ImgLeaderIco, ImgVipIco)

  int Id = 0;               // Index of the message in the chat.
  bool LayoutFlag = false;  // If true, the row's height depends on its text.

  virtual void Set(const Net::Api::ClanChatMessage&, const Net::Api::Clan&) {}  // Shows a message for the first time.
  virtual void Refresh(const Net::Api::ClanChatMessage&, const Net::Api::Clan&) {}  // Updates the message.
  void UpdateLayout();

protected:
  void ShowSender(const Net::Api::ClanChatMessage& message, const Net::Api::Clan& clan, Engine::Label& name);
};

// A message from a player or bot. Messages from bots are translated.
class TextMessage final : public Message {
public:
  RequiredRef<Engine::Label> MessageTxt;
  RequiredRef<Engine::Label> NickTxt;
  Ref<Engine::Rectangle> Bubble;  // Optional. Surrounds both labels and fits their width.
  FIELDS_WITH_BASE(Message, MessageTxt, NickTxt, Bubble)

  void Created() override;
  void Set(const Net::Api::ClanChatMessage& message, const Net::Api::Clan& clan) override;
  void Refresh(const Net::Api::ClanChatMessage& message, const Net::Api::Clan& clan) override;

private:
  void Translate();
  void FitBubble();
  void OnLanguageChanged(const std::string&);

  std::string textId;  // Empty for messages from players.
  float maxTextWidth = 0;
  float margins = 0;  // Total space between the text and the left and right edges of the bubble.
};

// A message from the clan itself, in the player's language: "Ann was kicked for being inactive".
class LocalizedMessage final : public Message {
public:
  RequiredRef<Engine::Label> MessageTxt;
  FIELDS_WITH_BASE(Message, MessageTxt)

  void Created() override;
  void Set(const Net::Api::ClanChatMessage& message, const Net::Api::Clan& clan) override;
  void Refresh(const Net::Api::ClanChatMessage& message, const Net::Api::Clan& clan) override { Set(message, clan); }

private:
  void RefreshText();
  void OnLanguageChanged(const std::string&);

  std::string textId;
  Lib::Res::TextManager::Tokens textParams;
};

}  // namespace App::Ui
