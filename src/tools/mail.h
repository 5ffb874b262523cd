#pragma once

#include <string>

#include "base/fields.h"

namespace Lib {

// Sends letters from an account of the developers. It waits for the mail server, so never call it while somebody plays.
class Mail {
public:
  struct SmtpServerInfo {
    std::string Smtp;
    std::string Host;  // The one that is called.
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
  // What can't be delivered is dropped.
  void Send(const std::string& subject, const std::string& mailBody, const std::string& to) const;
  static std::string Write(const std::string& from, const std::string& to, const std::string& subject,
                           const std::string& mailBody);

  SmtpServerInfo SmtpServer;
  CredentialInfo Credential;
};

}  // namespace Lib

// Results of benchmarks, from their own account to itself.
struct Mail {
  static inline Lib::Mail Account;
  static void Send(const std::string& mailBody) {
    Account.Send("Benchmark email", mailBody, Account.Credential.UserName);
  }
};
