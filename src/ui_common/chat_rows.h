#pragma once

#include <string>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "net/clan_actions.h"
#include "res/text_manager.h"

// The rows of a clan's chat.
namespace App::Ui {

// What all of them have: who wrote it, and what the clan knows of them.
class Message : public Engine::Component {
public:
  static constexpr Color OnlineColor{0.427f, 0.973f, 0.114f, 1}, OfflineColor{0.973f, 0.239f, 0.114f, 1};

  Ref<Engine::Image> ImgOnline;  // A dot.
  Ref<Engine::Image> ImgLeaderIco;
  Ref<Engine::Image> ImgVipIco;
  FIELDS(ImgOnline, ImgLeaderIco, ImgVipIco)

  int Id = 0;               // Which message of the chat it shows.
  bool LayoutFlag = false;  // Its height depends on its text.

  virtual void Set(const Net::Api::ClanChatMessage&, const Net::Api::Clan&) {}      // Shows it for the first time...
  virtual void Refresh(const Net::Api::ClanChatMessage&, const Net::Api::Clan&) {}  // ... and again.
  void UpdateLayout();

protected:
  void ShowSender(const Net::Api::ClanChatMessage& message, const Net::Api::Clan& clan, Engine::Label& name);
};

// What a player wrote, or one of the made-up ones, who speak every language.
class TextMessage final : public Message {
public:
  RequiredRef<Engine::Label> MessageTxt;
  RequiredRef<Engine::Label> NickTxt;
  Ref<Engine::Rectangle> Bubble;  // Around both, and as wide as they need. Maybe none.
  FIELDS_WITH_BASE(Message, MessageTxt, NickTxt, Bubble)

  void Created() override;
  void Set(const Net::Api::ClanChatMessage& message, const Net::Api::Clan& clan) override;
  void Refresh(const Net::Api::ClanChatMessage& message, const Net::Api::Clan& clan) override;

private:
  void Translate();
  void FitBubble();
  void OnLanguageChanged(const std::string&);

  std::string textId;  // Empty for what somebody has written.
  float widestText = 0, margins = 0;
};

// What the clan itself has to say, in the language of whoever reads it: "Ann was kicked for being inactive".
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
