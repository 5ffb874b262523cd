#pragma once

#include <functional>
#include <string>

#include "base/event.h"
#include "common/server_controller.h"
#include "engine/core/coroutine.h"
#include "engine/system/http.h"
#include "engine/system/settings.h"
#include "res/text_manager.h"

namespace App {

// Manages the game's language. Defaults to the device's language, or to English if the game doesn't support it. The
// player can choose another one. Also downloads newer texts from the server.
class Localizator : public Tracked {
public:
  Localizator(const ServerController& server, Engine::HttpClient& http, Engine::Settings& dataSaver,
              Lib::Res::TextManager& texts)
      : server(server), http(http), dataSaver(dataSaver), texts(texts) {}

  std::string InitLocalization();  // Returns the language to start with.
  std::string Language() const;    // The current language. Changes immediately when the player chooses another one.
  Engine::Coroutine ReloadTextsFilesFromServer(std::function<void(bool isNew)> onFinish = {});
  // Call this when the player chooses a language. The texts change immediately. The returned coroutine requests newer
  // texts from the server and then calls `onFinish`, even if the request fails.
  Engine::Coroutine ChangeLanguage(std::string language, std::function<void(bool isNew)> onFinish = {});

  // Raises TextsChanged, whose handlers have to update all visible texts.
  void RefreshTexts(const std::string& language) { TextsChanged(language); }
  Event<const std::string& /*language*/> TextsChanged;

private:
  const ServerController& server;
  Engine::HttpClient& http;
  Engine::Settings& dataSaver;
  Lib::Res::TextManager& texts;
};

}  // namespace App
