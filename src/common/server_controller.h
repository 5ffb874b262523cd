#pragma once

#include <string>

#include "base/fields.h"

namespace App {

// The server that this build of the game plays on, and what the two share. As it stands it is the local one.
struct ServerController {
  std::string Name = "Live";
  std::string Url = "http://127.0.0.1:8503";     // "/api", "/world" and the rest follow it.
  std::string SigningKey = "dev-signing-key";    // Signs every batch of actions.
  std::string DatabaseKey;                       // Signs the game database; its own usual one when empty.
  std::string SupportMail = "help@vyx.example";  // Where players' letters go.
  FIELDS(Name, Url, SigningKey, DatabaseKey, SupportMail)

  std::string PicturesUrl() const { return Url + "/pictures"; }  // Banners, and the pictures of events and messages.
  // "Ver. 1.0.000(503)" on the loading screen; the options add " - Live".
  std::string GetClientVersionTxt(bool withServerType) const;
};

}  // namespace App
