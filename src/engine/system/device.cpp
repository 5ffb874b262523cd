/*
 * Answers questions about the computer from Linux system files and locale variables, and hands web
 * and mail addresses to the desktop's default program. The queries read their source again on each
 * call and fall back to a fixed answer when it gives nothing. One table serves both directions of
 * the language lookup, so the order of its rows decides which match wins. If an address can't be
 * opened, the shared Device object's OpenFailed callback is called, either directly or later
 * through MainThread::Post, so it must never be empty.
 */
#include "engine/system/device.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <thread>
#include <utility>

#include "base/error.h"
#include "engine/system/log.h"
#include "engine/system/main_thread.h"
#include "engine/system/url.h"

// POSIX leaves this declaration to the program. The child process gets a copy of this environment,
// which tells it about the desktop session.
extern char** environ;

namespace Engine {

namespace {

// A file that is missing or can't be read gives an empty string, because getline then leaves the
// line empty. Callers must treat that as unknown.
std::string ReadFirstLine(const char* path) {
  std::ifstream file(path);
  std::string line;
  std::getline(file, line);
  return line;
}

// Both lookups take the first match. The Chinese codes with a country must precede plain "zh",
// otherwise "zh_TW" would already match there without its country. If a name has several codes,
// LanguageCode returns the first: "nb" for Norwegian, "sr" for SerboCroatian. "C" and "POSIX" come
// after "en", so that English gives "en".
constexpr std::pair<std::string_view, std::string_view> languages[] = {{"af", "Afrikaans"},
                                                                       {"ar", "Arabic"},
                                                                       {"eu", "Basque"},
                                                                       {"be", "Belarusian"},
                                                                       {"bg", "Bulgarian"},
                                                                       {"ca", "Catalan"},
                                                                       {"zh_TW", "ChineseTraditional"},
                                                                       {"zh_HK", "ChineseTraditional"},
                                                                       {"zh_CN", "ChineseSimplified"},
                                                                       {"zh", "Chinese"},
                                                                       {"cs", "Czech"},
                                                                       {"da", "Danish"},
                                                                       {"nl", "Dutch"},
                                                                       {"en", "English"},
                                                                       {"et", "Estonian"},
                                                                       {"fo", "Faroese"},
                                                                       {"fi", "Finnish"},
                                                                       {"fr", "French"},
                                                                       {"de", "German"},
                                                                       {"el", "Greek"},
                                                                       {"he", "Hebrew"},
                                                                       {"hu", "Hungarian"},
                                                                       {"is", "Icelandic"},
                                                                       {"id", "Indonesian"},
                                                                       {"it", "Italian"},
                                                                       {"ja", "Japanese"},
                                                                       {"ko", "Korean"},
                                                                       {"lv", "Latvian"},
                                                                       {"lt", "Lithuanian"},
                                                                       {"nb", "Norwegian"},
                                                                       {"nn", "Norwegian"},
                                                                       {"no", "Norwegian"},
                                                                       {"pl", "Polish"},
                                                                       {"pt", "Portuguese"},
                                                                       {"ro", "Romanian"},
                                                                       {"ru", "Russian"},
                                                                       {"sr", "SerboCroatian"},
                                                                       {"hr", "SerboCroatian"},
                                                                       {"bs", "SerboCroatian"},
                                                                       {"sk", "Slovak"},
                                                                       {"sl", "Slovenian"},
                                                                       {"es", "Spanish"},
                                                                       {"sv", "Swedish"},
                                                                       {"th", "Thai"},
                                                                       {"tr", "Turkish"},
                                                                       {"uk", "Ukrainian"},
                                                                       {"vi", "Vietnamese"},
                                                                       {"C", "English"},
                                                                       {"POSIX", "English"}};

}  // namespace

// The callbacks set here can be called without a check, even before a host replaces them. KeyCap
// isn't set and stays empty, so test it first: calling an empty std::function throws.
DeviceState::DeviceState()
    : OpenUrl([](const std::string& address) { Log(Severity::Log, "open URL " + address); }),
      Share([](const std::string& subject, const std::string& text) {
        Log(Severity::Log, "share " + subject + ": " + text);
      }),
      GoToBackground([] { Log(Severity::Log, "go to the background"); }),
      OpenFailed([](const std::string& address) { Log(Severity::Warning, "no program can open " + address); }),
      KeepScreenOn([] {}),
      ShowKeyboard([](bool) {}) {}

std::string DeviceState::Model() const {
  std::string name = ReadFirstLine("/sys/class/dmi/id/product_name");
  // On some computers, the name contains bytes that aren't printable ASCII characters.
  std::erase_if(name, [](unsigned char c) { return c < ' ' || c > '~'; });
  // The name is also empty if the file is missing or has no printable characters.
  return name.empty() ? "Desktop" : name;
}

std::string DeviceState::System() const {
  if (!SystemOverride.empty()) return SystemOverride;
  std::ifstream release("/etc/os-release");
  for (std::string line; std::getline(release, line);) {
    // The prefix has 13 characters and the closing quote is one more, hence 14.
    // PRETTY_NAME="Debian" has 20 characters, so 6 are returned from position 13.
    if (line.starts_with("PRETTY_NAME=\"")) return line.substr(13, line.size() - 14);  // Without the quotes.
  }
  return "Linux";
}

std::string DeviceState::Language() const {
  // This is the POSIX order of precedence: LC_ALL overrides the others, and LANG is the default.
  // The first variable that isn't empty decides, even if its language turns out to be "Unknown".
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* value = std::getenv(name);
    if (value && *value) return LanguageName(value);
  }
  return "English";
}

// Cuts off the encoding and the modifier, then compares each row with the code, both with and
// without its country. "de_DE.UTF-8" becomes "de_DE" and matches "de", while "zh_SG" has no row of
// its own and gives "Chinese". If a separator is missing, find returns npos and substr keeps the
// whole text.
std::string LanguageName(std::string_view code) {
  code = code.substr(0, code.find_first_of(".@"));
  std::string_view codeWithoutCountry = code.substr(0, code.find('_'));
  for (auto [knownCode, name] : languages) {
    if (code == knownCode || codeWithoutCountry == knownCode) return std::string(name);
  }
  return "Unknown";
}

std::string LanguageCode(std::string_view name) {
  for (auto [code, knownName] : languages) {
    if (knownName == name) return std::string(code);
  }
  return "";
}

void OpenOnDesktop(const std::string& address) {
  // Some addresses come from servers. With other schemes, they could start a program or read a file.
  static constexpr std::string_view allowedSchemes[] = {"https://", "http://", "mailto:"};
  if (std::ranges::none_of(allowedSchemes, [&](std::string_view scheme) { return address.starts_with(scheme); })) {
    throw Error("can't open \"" + address + "\": only web and mail addresses are allowed");
  }
  // The argument array needs pointers to non-const characters, so both strings are local copies.
  // The address is passed as a single argument without a shell command line, so characters such as
  // "&" need no quoting here.
  std::string program = "xdg-open", argument = address;
  char* arguments[] = {program.data(), argument.data(), nullptr};
  pid_t process = 0;
  // Discard the program's output. The game itself tells the player if the address can't be opened.
  posix_spawn_file_actions_t redirections;
  posix_spawn_file_actions_init(&redirections);
  for (int stream : {STDOUT_FILENO, STDERR_FILENO})
    posix_spawn_file_actions_addopen(&redirections, stream, "/dev/null", O_WRONLY, 0);
  // Searches PATH for the program and returns an error number instead of setting errno. Zero only
  // means that the process was started, so its exit status is checked below.
  int spawnError = posix_spawnp(&process, program.c_str(), &redirections, nullptr, arguments, environ);
  posix_spawn_file_actions_destroy(&redirections);
  if (spawnError) return Device.OpenFailed(address);
  // Waiting here would block the caller until the program exits, so a thread does it. Without the
  // wait, the finished child would remain as a zombie. The thread is detached and can outlive this
  // call, so it captures copies.
  std::thread([process, address] {
    int status = 0;
    waitpid(process, &status, 0);
    // The status is nonzero if the program returned an error code or was killed by a signal.
    // Posting keeps the callback off the waiting thread.
    if (status != 0) MainThread::Post([address] { Device.OpenFailed(address); });
  }).detach();
}

void ShareOnDesktop(const std::string& subject, const std::string& text) {
  // Encoding keeps an "&" in the subject or text from starting another field of the mail. The
  // result begins with "mailto:", so it passes the scheme check.
  OpenOnDesktop("mailto:?subject=" + UrlEncode(subject) + "&body=" + UrlEncode(text));
}

}  // namespace Engine
