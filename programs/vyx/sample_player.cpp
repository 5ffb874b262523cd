/*
 * Fills a session with the parsed game database and an invented player. The database has to be
 * loaded first, because the completed missions, the cards and the User are all derived from it.
 * The cards are set up before the User is built from the profile.
 */
#include "sample_player.h"

#include "engine/core/world.h"
#include "net/session.h"

using namespace App;

void MakeSamplePlayer(Net::Session& session) {
  std::string document = Engine::World::Current().Assets.Read("Data/gamedb", ".json");
  session.Data = Db::JSONDataFactory().Create(document);
  const Db::Data& data = *session.Data;

  session.UserProfile = std::make_unique<Usr::Data::UserProfile>();
  Usr::Data::UserProfile& player = *session.UserProfile;
  player.Name = "Ann";
  player.Id = "ann-1240";
  player.Level = 7;
  player.SoftCurrency = 18450;
  player.HardCurrency = 320;
  player.Trophies.Set("arena", 1240);
  player.Progress.PvpBattlesWon = 31;
  player.Progress.MinionsKilled = 1873;
  for (const Db::Mission* mission : data.Utils.GetSortedMissions(1))
    player.Progress.CompletedMissions.Add({mission->Id});

  Usr::Data::Team team;
  int cardCount = 0;
  for (const auto& [id, unit] : data.Units) {
    // At most 24 units become cards. The first MaxInTeam of them also fill the first team.
    if (!unit.InTheGame || cardCount == 24) continue;
    Usr::Data::CardInfo card;
    card.Id = id;
    // Varies the cards: the tenth one, with cardCount 9, gets a count of 6 and level 5.
    card.Count = cardCount % 7 * 3;
    card.Level = 1 + cardCount % 5;
    player.Cards.OwnedCards.Set(id, card);
    if (cardCount < Usr::Data::CardTeams::MaxInTeam) team[cardCount] = id;
    cardCount++;
  }
  player.Cards.Teams = {team, {}, {}};
  player.Cards.SetUnitDefinitions(data);

  session.User = std::make_unique<Usr::User>(player, data);
  player.CurrentXp = session.User->XpToNextLevel() * 2 / 3;
  session.User->Actions = &session.Actions;
  session.User->HasFeature = [](std::string_view) { return true; };
}
