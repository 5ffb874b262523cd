#pragma once

#include <string>

#include "base/fields.h"
#include "tools/mail.h"

namespace App {

// The accounts that the tools use to send reports. Read from "tools.json" in the data folder (option --data). Reports
// without an account aren't sent.
struct ToolSettings {
  struct ChatAccount {
    std::string Host;   // For example "https://chat.example".
    std::string Token;  // The bot's token.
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
