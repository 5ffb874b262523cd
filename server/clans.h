#pragma once

#include "server/turn.h"

namespace Server {

struct ClanState {
  struct Line {
    std::string Sender;  // None for what the server says.
    int Index = 0;
    int64_t Created = 0;
    std::string Type;
    std::string Name;
    Json Payload;
    FIELDS(Sender, Index, Created, Type, Name, Payload)
  };

  std::string Key;
  std::string Name;
  std::string Icon;
  std::string Description;
  std::string Password;
  std::vector<std::string> Members;  // Their accounts' keys.
  std::string Leader;
  std::vector<Line> Chat;
  int64_t LastUpdate = 0;  // Changes with every change of the chat.
  FIELDS(Key, Name, Icon, Description, Password, Members, Leader, Chat, LastUpdate)
};

std::optional<ClanState> ReadClan(Store& store, const std::string& key);

}  // namespace Server
