#pragma once

#include <functional>
#include <string>

#include "engine/draw/texture.h"
#include "net/clan_actions.h"
#include "net/leaderboard_actions.h"

namespace App::Ui {

class ClansContentController;

// What the screens of a clan ask of the server. The screen is busy meanwhile, and the section shows what came of it.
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

// The same for whoever has no section of clans at hand.
namespace ClansUtils {

bool CanRequestEpicCards(const Net::Api::Clan& clan);  // Now: only shortly before its chest closes.
int GetClanTrophies(const std::vector<Usr::Data::UserInfo>& members);
Ref<const Engine::Sprite> GetFlag(const std::string& iconId);

void JoinClanError(const std::string& error);  // Tells why one can't come in.
void GetClanInfo(const std::string& clanKey, std::function<void(const Net::Api::Clan&)> clanInfo,
                 std::function<void()> answered = {});
void KickClanMember(const std::string& memberKey, Net::Api::KickFromClanRequest::KickReason reason);
// The clan doesn't know the player any longer: back to the lobby, where the mail says why.
void OnPlayerKickOutError();

}  // namespace ClansUtils

}  // namespace App::Ui
