#pragma once

#include <string>

#include "base/fields.h"
#include "tools/mail.h"

namespace App {

// Who hears from the tools, and as whom they speak. It's read from "tools.json" in the folder of --data; what isn't
// there stays silent.
struct ToolSettings {
  struct ChatAccount {
    std::string Host;   // "https://chat.example"
    std::string Token;  // Of the bot.
    std::string Channel;
    FIELDS(Host, Token, Channel)
  } Chat;
  struct CollectorAccount {
    std::string Host;
    std::string Token;
    FIELDS(Host, Token)
  } Collector;
  Lib::Mail::SmtpServerInfo MailServer;
  Lib::Mail::CredentialInfo MailAccount;
  FIELDS(Chat, Collector, MailServer, MailAccount)
};

}  // namespace App
