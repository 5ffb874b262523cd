#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace Engine {

// Information about the device the game is running on, and functions that affect the device outside the game.
class DeviceState {
public:
  std::string Model() const;     // The computer's model name, or "Desktop" if unknown.
  std::string System() const;    // For example "Debian GNU/Linux 12 (bookworm)".
  std::string SystemOverride;    // If set, System() returns this. Tests use it to simulate a phone.
  std::string Language() const;  // The English name of the language: "German", "ChineseSimplified", "Unknown".

  float DotsPerInch = 0;  // 0 if unknown.

  // Callbacks that are set by the host and the game. By default, they do nothing or only log a message.
  std::function<void(const std::string& address)> OpenUrl;
  std::function<void(const std::string& subject, const std::string& text)> Share;
  std::function<void()> GoToBackground;
  std::function<void(const std::string& address)> OpenFailed;  // Called if the address can't be opened.
  std::function<void()> KeepScreenOn;                          // Keeps the screen from dimming or locking from now on.
  std::function<void(bool on)> ShowKeyboard;  // Shows or hides the on-screen keyboard, on devices that need one.
  // Returns the label of the key that has this letter on a US keyboard. Null if the game runs without a window.
  std::function<std::string(char letter)> KeyCap;
  bool IsSplashOver = true;  // Intros wait until this is true. Always true on desktops, which have no splash screen.

  DeviceState();
};
inline DeviceState Device;

// Returns the English name for a language code such as "de_DE.UTF-8", or "Unknown".
std::string LanguageName(std::string_view code);
std::string LanguageCode(std::string_view name);  // Returns "" for an unknown language.

// Open a URL, or share text by e-mail, using the desktop's default programs.
void OpenOnDesktop(const std::string& address);
void ShareOnDesktop(const std::string& subject, const std::string& text);

}  // namespace Engine
