#include "common/www_requests.h"

#include "engine/system/gzip.h"

namespace App {

Engine::HttpRequest WwwRequests::CreateServerGetRequest(std::string url) {
  return CreateServerPostRequest(std::move(url), {});
}

// Requests a compressed response. Some hosting services only compress it if the user agent also contains "gzip".
Engine::HttpRequest WwwRequests::CreateServerPostRequest(std::string url, Engine::HttpRequest::Pairs form) {
  return {
      .Url = std::move(url), .Form = std::move(form), .Headers = {{"Accept-Encoding", "gzip"}, {"User-Agent", "gzip"}}};
}

std::string WwwRequests::GetResponse(const Engine::HttpCall& call) {
  return Engine::IsCompressed(call.Body) ? Engine::Decompress(call.Body) : call.Body;
}

}  // namespace App
