#include "tools/mail.h"

#include <curl/curl.h>

#include <algorithm>
#include <memory>
#include <string_view>

namespace Lib {
namespace {

std::string RemoveLineBreaks(std::string text) {  // Prevents a text from adding another header.
  std::ranges::replace_if(
      text, [](char c) { return c == '\r' || c == '\n'; }, ' ');
  return text;
}

size_t ReadCallback(char* buffer, size_t, size_t size, void* userData) {
  auto& rest = *static_cast<std::string_view*>(userData);
  size_t count = rest.copy(buffer, size);
  rest.remove_prefix(count);
  return count;
}

}  // namespace

std::string Mail::Write(const std::string& from, const std::string& to, const std::string& subject,
                        const std::string& mailBody) {
  std::string message = "From: <" + RemoveLineBreaks(from) + ">\r\nTo: <" + RemoveLineBreaks(to) +
                        ">\r\nSubject: " + RemoveLineBreaks(subject) +
                        "\r\nMIME-Version: 1.0\r\nContent-Type: text/plain; charset=utf-8\r\n\r\n";
  for (char c : mailBody) {
    if (c == '\n' && message.back() != '\r') message += '\r';
    message += c;
  }
  return message + "\r\n";
}

void Mail::Send(const std::string& subject, const std::string& mailBody, const std::string& to) const {
  if (SmtpServer.Host.empty()) return;
  std::unique_ptr<CURL, void (*)(CURL*)> curl(curl_easy_init(), curl_easy_cleanup);
  std::string from = "<" + RemoveLineBreaks(Credential.UserName) + ">";
  std::unique_ptr<curl_slist, void (*)(curl_slist*)> recipients(
      curl_slist_append(nullptr, ("<" + RemoveLineBreaks(to) + ">").c_str()), curl_slist_free_all);
  std::string message = Write(Credential.UserName, to, subject, mailBody);
  std::string_view rest = message;
  auto set = [&](CURLoption option, auto value) { curl_easy_setopt(curl.get(), option, value); };
  set(CURLOPT_URL, ("smtp://" + SmtpServer.Host + ":" + std::to_string(SmtpServer.Port)).c_str());
  set(CURLOPT_PROTOCOLS_STR, "smtp");
  set(CURLOPT_USE_SSL, long(CURLUSESSL_ALL));  // Never send the password unencrypted.
  set(CURLOPT_USERNAME, Credential.UserName.c_str());
  set(CURLOPT_PASSWORD, Credential.Password.c_str());
  set(CURLOPT_MAIL_FROM, from.c_str());
  set(CURLOPT_MAIL_RCPT, recipients.get());
  set(CURLOPT_UPLOAD, 1L);
  set(CURLOPT_READFUNCTION, &ReadCallback);
  set(CURLOPT_READDATA, &rest);
  set(CURLOPT_NOSIGNAL, 1L);
  set(CURLOPT_TIMEOUT, 30L);
  curl_easy_perform(curl.get());
}

}  // namespace Lib
