#pragma once

#include <string>

#include "base/fields.h"

namespace App {

// The server that this build of the game connects to, and the keys that the game shares with it. The default is a
// server on the same device.
struct ServerController {
  std::string Name = "Live";
  std::string Url = "http://127.0.0.1:8503";     // Requests go to Url + "/api", Url + "/world" and so on.
  std::string SigningKey = "dev-signing-key";    // Signs every batch of actions.
  std::string DatabaseKey;                       // Signs the game database. If empty, the default key is used.
  std::string SupportMail = "help@vyx.example";  // The email address for player support.
  // URLs of web pages. If a URL is empty, the button for the page is hidden.
  std::string RewardsPage;      // Lists all of a player's rewards. The player's ID is appended to the URL.
  std::string DropChancesPage;  // Lists what chests can contain. "?" and the player's ID are appended to the URL.
  FIELDS(Name, Url, SigningKey, DatabaseKey, SupportMail, RewardsPage, DropChancesPage)

  std::string PicturesUrl() const { return Url + "/pictures"; }     // For banners, event images and message images.
  std::string AssetBundlesUrl() const { return Url + "/bundles"; }  // The folder with all sets of asset bundles.
  // Returns the game's version for the loading screen, such as "Ver. 1.0.000(503)". For the options screen,
  // `withServerType` adds the server's name, such as " - Live".
  std::string GetClientVersionTxt(bool withServerType) const;
};

}  // namespace App
