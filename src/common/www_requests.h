#pragma once

#include <string>

#include "engine/system/http.h"

namespace App {

// Creates requests to the game server, and decompresses its responses if necessary.
struct WwwRequests {
  static Engine::HttpRequest CreateServerGetRequest(std::string url);
  static Engine::HttpRequest CreateServerPostRequest(std::string url, Engine::HttpRequest::Pairs form);
  static std::string GetResponse(const Engine::HttpCall& call);
};

}  // namespace App
