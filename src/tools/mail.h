#pragma once

#include <string>

#include "base/fields.h"

namespace Lib {

// Sends emails from a developer account. Blocks until the mail server has responded, so never call it while somebody is
// playing.
class Mail {
public:
  struct SmtpServerInfo {
    std::string Smtp;
    std::string Host;  // The server to connect to. `Smtp` isn't used.
    int Port = 587;
    FIELDS(Smtp, Host, Port)
  };
  struct CredentialInfo {
    std::string UserName;  // Also the sender's address.
    std::string Password;
    FIELDS(UserName, Password)
  };

  static Mail CreateClient(SmtpServerInfo smtpServer, CredentialInfo credential) {
    return {std::move(smtpServer), std::move(credential)};
  }
  // Sends an email. Doesn't report errors: an email that can't be delivered is lost.
  void Send(const std::string& subject, const std::string& mailBody, const std::string& to) const;
  static std::string Write(const std::string& from, const std::string& to, const std::string& subject,
                           const std::string& mailBody);

  SmtpServerInfo SmtpServer;
  CredentialInfo Credential;
};

}  // namespace Lib

// Sends benchmark results from a mail account to itself.
struct Mail {
  static inline Lib::Mail Account;
  static void Send(const std::string& mailBody) {
    Account.Send("Benchmark email", mailBody, Account.Credential.UserName);
  }
};
