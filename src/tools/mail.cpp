/*
 * Builds a plain text email and hands it to an SMTP server through libcurl, in one blocking call.
 * Send lets Write compose the headers and the body, then libcurl pulls the finished text through
 * ReadCallback piece by piece. The text and the recipient list have to outlive the transfer,
 * because libcurl only holds pointers to them.
 */
#include "tools/mail.h"

#include <curl/curl.h>

#include <algorithm>
#include <memory>
#include <string_view>

namespace Lib {
namespace {

// Prevents header injection.
std::string RemoveLineBreaks(std::string text) {
  std::ranges::replace_if(
      text, [](char c) { return c == '\r' || c == '\n'; }, ' ');
  return text;
}

// Passes the next part of the message to the mail server. `userData` points to the part that hasn't been sent yet.
size_t ReadCallback(char* buffer, size_t, size_t size, void* userData) {
  auto& unsentText = *static_cast<std::string_view*>(userData);
  // Copies at most `size` bytes. Once the text is used up this returns 0, which tells libcurl that
  // the message is complete.
  size_t count = unsentText.copy(buffer, size);
  unsentText.remove_prefix(count);
  return count;
}

}  // namespace

std::string Mail::Write(const std::string& from, const std::string& to, const std::string& subject,
                        const std::string& mailBody) {
  std::string message = "From: <" + RemoveLineBreaks(from) + ">\r\nTo: <" + RemoveLineBreaks(to) +
                        ">\r\nSubject: " + RemoveLineBreaks(subject) +
                        "\r\nMIME-Version: 1.0\r\nContent-Type: text/plain; charset=utf-8\r\n\r\n";
  // Mail servers expect "\r\n" at the end of each line.
  for (char c : mailBody) {
    // "a\nb" gets a '\r', while "a\r\nb" stays as it is. The headers come first, so `message` is
    // never empty here.
    if (c == '\n' && message.back() != '\r') message += '\r';
    message += c;
  }
  return message + "\r\n";
}

void Mail::Send(const std::string& subject, const std::string& mailBody, const std::string& to) const {
  // An account that hasn't been set up has no host, so sending with it does nothing.
  if (SmtpServer.Host.empty()) return;
  std::unique_ptr<CURL, void (*)(CURL*)> curl(curl_easy_init(), curl_easy_cleanup);
  std::string sender = "<" + RemoveLineBreaks(Credential.UserName) + ">";
  std::unique_ptr<curl_slist, void (*)(curl_slist*)> recipients(
      curl_slist_append(nullptr, ("<" + RemoveLineBreaks(to) + ">").c_str()), curl_slist_free_all);
  std::string message = Write(Credential.UserName, to, subject, mailBody);
  std::string_view unsentText = message;
  // curl_easy_setopt is variadic and doesn't convert its arguments, so numbers must be passed as
  // `long`. It copies strings, which is why the temporary URL below may be destroyed right after
  // the call.
  auto setOption = [&](CURLoption option, auto value) { curl_easy_setopt(curl.get(), option, value); };
  setOption(CURLOPT_URL, ("smtp://" + SmtpServer.Host + ":" + std::to_string(SmtpServer.Port)).c_str());
  setOption(CURLOPT_PROTOCOLS_STR, "smtp");
  setOption(CURLOPT_USE_SSL, long(CURLUSESSL_ALL));  // Never send the password unencrypted.
  setOption(CURLOPT_USERNAME, Credential.UserName.c_str());
  setOption(CURLOPT_PASSWORD, Credential.Password.c_str());
  setOption(CURLOPT_MAIL_FROM, sender.c_str());
  setOption(CURLOPT_MAIL_RCPT, recipients.get());
  setOption(CURLOPT_UPLOAD, 1L);
  setOption(CURLOPT_READFUNCTION, &ReadCallback);
  setOption(CURLOPT_READDATA, &unsentText);
  // Keeps libcurl from using signals for its timeouts, since those would affect the whole process.
  setOption(CURLOPT_NOSIGNAL, 1L);
  setOption(CURLOPT_TIMEOUT, 30L);
  curl_easy_perform(curl.get());
}

}  // namespace Lib
