/*
 * Gives card tests a small but complete game: registered classes, a database, a player and a
 * session that records what would go to the server. The constructor connects them in that order,
 * on top of the world and the interface that UiCommonTest provides. Tests then add units or owned
 * cards, build views from the real templates, and read sent actions back through Sent. The
 * interface, user and session share the same objects, so a change to the profile or database is
 * seen by all of them.
 */
#pragma once

#include "../net/game.h"
#include "../ui_common/ui_common_test.h"
#include "cards/base_card_content_loader.h"
#include "cards/card_info_controller.h"
#include "cards/cards_content_controller.h"
#include "cards/cards_notif_controller.h"
#include "cards/register.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/tween.h"
#include "figure/register.h"
#include "motion/register.h"
#include "res/async_resource_factory.h"
#include "ui_common/card_memory.h"

using namespace App::Ui;
namespace NewUnitsHelper = App::Ui::Data::NewUnitsHelper;

// A small game database with a dozen cards, a player, and the real templates of the screens.
struct CardsTest : UiCommonTest {
  CardsTest() {
    RegisterMotion(world);
    RegisterFigure(world);
    RegisterCards(world);
    // Settings stored earlier must not influence the test.
    settings.DeleteAll();
    // Costs such as Copies have four entries, one for each step between five levels, while Damage
    // and HP have one for each level.
    database.UnitStats.Progressions.Set("Common", {.Copies = {2, 4, 10, 20},
                                                   .SC = {5, 20, 50, 100},
                                                   .Damage = {4, 5, 6, 7, 8},
                                                   .HP = {30, 33, 37, 41, 45},
                                                   .Evo = {1, 1, 2, 2, 3},
                                                   .XpGain = {4, 5, 20, 40}});
    database.UnitStats.Progressions.Set("Epic", *database.UnitStats.Progressions.Find("Common"));
    // A1 to A5 are Villagers and A6 to A10 belong to the Horde. A4 and A8 are epic, because their
    // numbers are divisible by 4.
    for (int i = 1; i <= 10; i++)
      AddUnit("A" + std::to_string(i), i < 6 ? "Villagers" : "Horde", i % 4 ? "Common" : "Epic");
    AddUnit("Freeze1", "Misc", "Common", "Spell");
    AddUnit("MB_Boss", "Misc", "Common", "Spell");
    Lib::DbDictionary<std::string, std::string> globals;
    // The highest level is 5 for both rarities, in line with the five values of the progressions.
    for (const char* rarity : {"Common", "Epic"}) globals.Set(std::string("MinionMaxLevel") + rarity, "5");
    database.SetGlobals(App::Db::Globals(globals));
    for (const char* kind : {"Movement", "Attack"})
      database.SpeedTexts.Set(kind, {{.Min = -1, .Max = 100, .Text = "STR_FAST"}});
    database.Spells.Set("Freeze1", {.Id = "Freeze1"});
    // Tests write to Teams[0] directly, so the teams have to exist beforehand.
    profile.Cards.Teams.resize(3);
    session.Session->Queue = std::make_unique<App::Net::ServerQueue>(*session.Session, session.Session->Connection);
    user.Actions = &session.Session->Actions;
    user.HasFeature = [](std::string_view) { return true; };
    ui->Context.User = &user;
    ui->Context.AsyncFactory = Engine::Object::New("Factory")->Add<App::AsyncResourceFactory>();
  }

  // The id also serves as name and prototype, so tests can recognise a unit by any of them. A
  // spell's Speciality is its id as well, the key under which Freeze1 is stored in the Spells
  // table.
  void AddUnit(const std::string& id, const std::string& faction, const std::string& rarity,
               const std::string& type = "Fighter") {
    database.Units.Set(id, {.Id = id,
                            .PrototypeId = id,
                            .Name = id,
                            .Faction = faction,
                            .Rarity = rarity,
                            .UnitType = type,
                            .EnergyCost = 3,
                            .AttackCoef = 1.25f,
                            .HealthCoef = 1.5f,
                            .Speciality = type == "Spell" ? id : "",
                            .InTheGame = true});
  }
  // The card is linked to its unit in the database, so the id has to be one that AddUnit has
  // stored.
  void AddCard(const std::string& id, int level = 1, int count = 0) {
    App::Usr::Data::CardInfo card;
    card.Id = id;
    card.Level = level;
    card.Count = count;
    card.SetUnitDefinition(database);
    profile.Cards.OwnedCards.Set(id, card);
  }
  // Also works for a card that the player doesn't own; such a card has no Info.
  Ref<CardController> MakeCard(const std::string& id) {
    Ref<CardController> card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), id);
    BaseCardContentLoader::FillCard(id, *card);
    return card;
  }
  // Returns the actions that the game has sent since the last call.
  std::string Sent() {
    // The queue sends only when it is updated, so without this the latest actions would be
    // missing.
    session.Session->Queue->Update();
    std::optional last = session.Session->Store.ReadLastRequest();
    if (!last) return "";
    session.Session->Store.ClearLastRequest();
    // Clearing the stored request keeps the next call from reading it again, and a new queue
    // carries nothing over from it.
    session.Session->Queue = std::make_unique<App::Net::ServerQueue>(*session.Session, session.Session->Connection);
    return Json(Json::Parse(last->Data)["actions"]).Write();
  }

  App::Db::Data database;
  App::Usr::Data::UserProfile profile;
  App::Usr::User user{profile, database};
  Folder device;
  // The session is created from the device's path and the user from profile and database, so those
  // members have to be declared first.
  Game session{device.Path};
};
