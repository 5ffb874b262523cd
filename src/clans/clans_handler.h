#pragma once

#include <functional>
#include <string>

#include "engine/draw/texture.h"
#include "net/clan_actions.h"
#include "net/leaderboard_actions.h"

namespace App::Ui {

class ClansContentController;

// Sends requests from the lobby's clan section to the server, for example to join a clan. Blocks input until the server
// responds, and then shows the result in the section.
class ClansHandler {
public:
  using Clans = std::vector<Net::Api::ClanOverview>;
  using Finished = std::function<void()>;
  using Failed = std::function<void(const std::string& result)>;

  explicit ClansHandler(ClansContentController& clans) : clans(clans) {}

  void OnJoinClan(const std::string& clanKey, const std::string& password);
  void OnCreateClan(const std::string& clanName, const std::string& description, const std::string& iconId,
                    const std::string& password, Finished onClanCreated, Failed onFailed);
  void OnEditClan(const std::string& description, const std::string& iconId, const std::string& password,
                  Finished onClanEdited, Failed onFailed);
  void OnLeaveClan();
  void OnClanSearch(const std::string& query, const std::string& country, int minTrophies, int maxTrophies, int minSize,
                    int maxSize);
  void GetSuggestedClans(std::function<void(const Clans&)> onGetClans);
  void GetClansLeaderboard(std::function<void(const Net::Api::GetClansLeaderboardResponse&)> onGetClans);

private:
  ClansContentController& clans;
};

// Clan functions that don't need the lobby's clan section.
namespace ClansUtils {

bool CanRequestEpicCards(const Net::Api::Clan& clan);  // True on the last day before the clan chest can be claimed.
int GetClanTrophies(const std::vector<Usr::Data::UserInfo>& members);
Ref<const Engine::Sprite> GetFlag(const std::string& iconId);

void JoinClanError(const std::string& error);  // Explains why the player can't join a clan, if the error is known.
void GetClanInfo(const std::string& clanKey, std::function<void(const Net::Api::Clan&)> onClanLoaded,
                 std::function<void()> onResponse = {});
void KickClanMember(const std::string& memberKey, Net::Api::KickFromClanRequest::KickReason reason);
// Call this if the server reports that the player is no longer in their clan. If the lobby is open, switches to its
// "Battle" section, where an inbox message gives the reason.
void OnPlayerKickOutError();

}  // namespace ClansUtils

}  // namespace App::Ui
