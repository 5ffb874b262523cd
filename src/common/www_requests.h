#pragma once

#include <string>

#include "engine/system/http.h"

namespace App {

// How the game asks its server, and reads what comes back packed or not.
struct WwwRequests {
  static Engine::HttpRequest CreateServerGetRequest(std::string url);
  static Engine::HttpRequest CreateServerPostRequest(std::string url, Engine::HttpRequest::Pairs form);
  static std::string GetResponse(const Engine::HttpCall& call);
};

}  // namespace App
