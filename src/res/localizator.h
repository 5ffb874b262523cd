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

// Which language the game speaks: that of the device when it can, until the player chooses another. Newer texts come
// from the server.
class Localizator : public Tracked {
public:
  Localizator(const ServerController& server, Engine::HttpClient& http, Engine::Settings& dataSaver,
              Lib::Res::TextManager& texts)
      : server(server), http(http), dataSaver(dataSaver), texts(texts) {}

  std::string InitLocalization();  // The language to start with.
  std::string Language() const;    // The one that is stored: it changes when the player chooses another.
  Engine::Coroutine ReloadTextsFilesFromServer(std::function<void(bool isNew)> onFinish = {});
  // The player's own choice. It shows at once; onFinish comes when the server's texts are here, too.
  Engine::Coroutine ChangeLanguage(std::string language, std::function<void(bool isNew)> onFinish = {});

  // Everything that shows texts listens to this, and shows them anew.
  void RefreshTexts(const std::string& language) { TextsChanged(language); }
  Event<const std::string& /*language*/> TextsChanged;

private:
  const ServerController& server;
  Engine::HttpClient& http;
  Engine::Settings& dataSaver;
  Lib::Res::TextManager& texts;
};

}  // namespace App
