#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace Engine {

// The machine that the game runs on: what it says of itself, and what it can be asked to do outside the game.
class DeviceState {
public:
  std::string Model() const;     // "iPhone5", or what this computer calls itself.
  std::string System() const;    // "Debian GNU/Linux 12 (bookworm)".
  std::string SystemOverride;    // What it says instead: tests let it be a phone.
  std::string Language() const;  // As its English name: "German", "ChineseSimplified", "Unknown".

  float DotsPerInch = 0;  // 0 when nobody knows.

  // Who shows the game's window puts in what really happens. Without one they only leave a line in the log.
  std::function<void(const std::string& address)> OpenUrl;
  std::function<void(const std::string& subject, const std::string& text)> Share;
  std::function<void()> GoToBackground;
  std::function<void(const std::string& address)> OpenFailed;  // The device has no program for it.
  std::function<void()> StayAwake;                             // The screen neither dims nor locks from now on.
  std::function<void(bool on)> ShowKeyboard;                   // On the screen, where there is no other.
  std::function<std::string(char letter)> KeyCap;              // Of the key that has it on an American keyboard.
  bool IsSplashOver = true;                                    // The system's own picture while the program starts.

  DeviceState();
};
inline DeviceState Device;

// The English name of a language code such as "de_DE.UTF-8".
std::string LanguageName(std::string_view code);
std::string LanguageCode(std::string_view name);  // Empty for an unknown one.

// Opens an address or shares a text with the desktop's own programs.
void OpenOnDesktop(const std::string& address);
void ShareOnDesktop(const std::string& subject, const std::string& text);

}  // namespace Engine
