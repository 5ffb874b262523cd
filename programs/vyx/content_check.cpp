/*
 * Looks for gaps between the game's database and its assets, such as a card without a portrait or
 * a mission without a place on the map. CheckContent creates one checker, which parses the
 * database once, and runs its checks in turn. They share the world, the parsed data and a list of
 * problems. A gap adds a readable sentence to that list and the check goes on, so one run can
 * report many gaps. An empty list means that these checks found nothing.
 */
#include "content_check.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>
#include <set>

#include "battle/skills/skill_factory.h"
#include "battle/view/mission_env_param.h"
#include "data/chest_records.h"
#include "data/data.h"
#include "data/event_records.h"
#include "data/shop_records.h"
#include "engine/canvas/styles.h"
#include "engine/draw/texture.h"
#include "engine/system/program_folder.h"
#include "figure/customisation.h"
#include "figure/paths.h"
#include "figure/prototype.h"
#include "map/region.h"
#include "res/data_downloader.h"
#include "res/text_manager.h"
#include "ui/resource_lists.h"

using namespace App;

namespace {

// The public checks walk through the data and decide what an entry needs. The private Require
// methods look for it and add the message, in which the owner argument names the entry at fault.
class ContentCheck {
public:
  explicit ContentCheck(Engine::World& world)
      : world(world), data(Db::JSONDataFactory().Create(world.Assets.Read("Data/gamedb", ".json"))) {}

  std::vector<std::string> Problems;

  void CheckCards() {
    for (const auto& [id, perk] : data->Perks) {
      if (perk.ShowInGUI) RequireImage(Paths::PerkIconsPath + perk.Icon, "the perk " + id);
    }
    for (const auto& [id, card] : data->Units) {
      // Only cards that are in the game need a portrait, but a body is required of the others too.
      // Spells are exempt from the body.
      if (card.InTheGame) RequireImage(fmt::format("{}img_{}_1", Paths::CardPortraitSpriteDir, id), "the card " + id);
      if (card.UnitType != "Spell") RequireBody(Paths::UnitPrototypeDir + id, "the card " + id);
    }
    for (const auto& [id, summoner] : data->EnemySummoners) {
      RequireImage(Paths::ProfileSpriteDir + id, "the summoner " + id);
      RequireBody(Paths::CharacterPrototypeDir + id, "the summoner " + id);
    }
  }

  // Checks that the intros of units and bosses contain their names.
  void CheckBossIntros() {
    const std::string scenes = "Prefabs/Battle/Env/CutScenes/";
    auto requireName = [&](const std::string& scene, const std::string& id) {
      // The name is an object in the scene, called after the ID: for a unit "Ogre", BossIntroBG2
      // must contain "OgreText".
      if (!world.Templates.Load(scenes + scene)->Find(id + "Text"))
        Problems.push_back(fmt::format("{} has no name in its intro: {}{} contains no {}Text", id, scenes, scene, id));
    };
    for (const auto& [id, card] : data->Units) {
      if (card.UnitType == "Spell") continue;
      Ref<Engine::Object> unit = world.Templates.Load(Paths::UnitPrototypeDir + id);
      // A unit without a prototype is skipped here, since CheckCards already reports it.
      const auto* intro = unit ? unit->Get<Vis::Prototype>()->GetCustomData("intro") : nullptr;
      if (intro && intro->Value == "true") requireName("BossIntroBG2", id);
    }
    auto bosses = world.Templates.Load("Prefabs/Battle/Env/MissionEnvParam")->Get<Vis::MissionEnvParam>();
    for (const std::string& id : bosses->BossIntroMissions) {
      const Db::Mission* mission = data->Missions.Find(id);
      // A boss is named by the skin of the mission's enemy team, not by the mission. Listed
      // missions that are not in the data, or have no enemy team, are skipped.
      if (mission && mission->EnemyTeam) requireName("BossIntroBG1", mission->EnemyTeam->SkinId);
    }
  }

  // Checks that battles support all perks. Battles ignore unsupported perks, so a mistake could go unnoticed.
  void CheckPerks() {
    for (const auto& [id, perk] : data->PerkConstructs) {
      // A new factory for each perk keeps its list of unsupported entries separate, so that they
      // are reported under the right perk.
      Battle::Skills::SkillFactory skills;
      try {
        skills.Compile(*data, {id});
      } catch (const Error& error) {
        Problems.push_back(fmt::format("the perk {} can't be read: {}", id, error.what()));
      }
      for (const std::string& entry : skills.Unsupported)
        Problems.push_back(fmt::format("the perk {} doesn't work: battles don't support {}", id, entry));
    }
  }

  void CheckWardrobe() {
    for (const Db::SummonerGearDefinition& gear : data->SummonerGear) {
      // A "bodyId" is a complete character with its own prototype. Other gear is an entry in the
      // customisation group of its type, so both the group and the ID in it must exist.
      if (gear.Type == "bodyId") {
        RequireBody(Paths::CharacterPrototypeDir + gear.ID, "the wardrobe's " + gear.ID);
        continue;
      }
      Ref<Engine::Object> options = world.Templates.Load("Prefabs/Battle/Characters/Customisations/" + gear.Type);
      if (!options || !options->Get<Vis::SummonerCustomGroup>()->Find(gear.ID))
        Problems.push_back(fmt::format(
            "the clothes {} can't be worn: content/art_scripts/wardrobe has no {} with this ID", gear.ID, gear.Type));
    }
  }

  // Checks images that the game looks up by name in a list. If the list doesn't contain the name, it returns its first
  // image, so players would see the wrong one.
  void CheckListedSprites() {
    Ref<Engine::Object> resources = world.Templates.Load("Prefabs/Ui/UiResources");
    auto requireSprite = [&](const char* list, const std::string& name, const std::string& owner) {
      Ref<const Engine::Sprite> sprite = resources->Get<Lib::Ui::ResourceLists>()->GetSprite(list, name);
      // Comparing the path exposes the fallback image: a request for "league_2" that returns
      // ".../league_1" is reported. The slash makes the whole file name count, so
      // ".../old_league_2" doesn't pass either.
      if (!sprite || !sprite->Path.ends_with("/" + name))
        Problems.push_back(fmt::format("{} has no image {} in Prefabs/Ui/UiResources", owner, name));
    };
    for (const auto& [id, chest] : data->SlotChests)
      requireSprite("chests", "battlechest_" + chest.ChestType, "the chest " + id);
    for (const auto& [arena, leagues] : data->Leagues) {
      for (size_t i = 0; i < leagues.size(); i++) {
        std::string owner = fmt::format("the league {} of {}", leagues[i].League, arena);
        requireSprite("pvp_leagues", "league_" + leagues[i].League, owner);
        // The emblem is numbered by the position in the arena's list, starting at 0, whereas the
        // sprite above uses the league's own name.
        if (std::string emblem = fmt::format("{}League_{}", Paths::ArenaImageDir, i); !world.Templates.Load(emblem))
          Problems.push_back(owner + " has no " + emblem);
      }
    }
  }

  void CheckQuests() {
    for (const auto& [id, quest] : data->Quests) {
      if (!quest.QuestIcon.empty()) RequireImage("Sprites/Quests/" + quest.QuestIcon, "the quest " + id);
    }
  }

  void CheckLanguages() {
    constexpr std::string_view texts = "texts/";
    std::set<std::string> languages;
    // The language is the folder below "texts/". In "texts/en/ui.json" the next slash is at 8, so
    // 8 - 6 = 2 characters are taken from position 6: "en". The set merges the many files of a
    // language.
    for (const std::string& path : world.Assets.List(texts, ".json"))
      languages.insert(path.substr(texts.size(), path.find('/', texts.size()) - texts.size()));
    Engine::DataFolder device(Engine::ProgramFolder() + "/content");
    const std::vector<std::string> supported =
        Lib::Res::TextManager(world.Assets, device).RefreshAvailableLocalizations();
    for (const std::string& language : languages) {
      RequireImage(fmt::format("{}flag_{}", Paths::LanguageFlagsPath, language), "the language " + language);
      // This works in one direction: a language with texts must be supported, but a supported
      // language without texts is not reported.
      if (std::ranges::find(supported, language) == supported.end())
        Problems.push_back(fmt::format("the language {} is missing in res/text_manager.cpp", language));
    }
  }

  void CheckMap() {
    for (size_t league = 0; league < data->MapProgress.size(); league++) {
      // Missions count leagues and tiers from 1, the lists from 0. MapProgress[1][0] is therefore
      // checked as league 2, tier 1.
      for (size_t tier = 0; tier < data->MapProgress[league].size(); tier++)
        CheckRegion(int(league) + 1, int(tier) + 1, data->MapProgress[league][tier].MapId);
    }
  }

  void CheckPacks() {
    for (auto [unusedKey, pack] : Json::Parse(world.Assets.Read("Data/packs", ".json"), "Data/packs")) {
      std::string owner = "the pack " + pack["key"].Text();
      if (std::string shelf = Paths::ShopOffers + pack["asset"].Text(); !world.Templates.Load(shelf))
        Problems.push_back(owner + " has no " + shelf);
      // The units are keyed by card ID with a count as the value, while the gear below is a list
      // whose values are the IDs. The counts are not checked.
      for (auto [id, count] : pack["reward"]["Units"]) {
        if (!data->Units.Contains(id))
          Problems.push_back(fmt::format("{} contains the card {}, which doesn't exist", owner, id));
      }
      for (auto [unusedKey, gear] : pack["reward"]["SummonerGear"]) {
        if (std::ranges::find(data->SummonerGear, gear.Text(), &Db::SummonerGearDefinition::ID) ==
            data->SummonerGear.end())
          Problems.push_back(fmt::format("{} contains the clothes {}, which don't exist", owner, gear.Text()));
      }
    }
  }

  void CheckEvents() {
    for (const auto& [id, event] : data->LiveOpsEvents) {
      if (!world.Templates.Load("Prefabs/Ui/Events/" + event.EventSkin))
        Problems.push_back(fmt::format("the event {} has no background {}", id, event.EventSkin));
      // An event needs two box styles. The skin "Blue", for example, needs "panel Blue" and "panel
      // deepBlue".
      for (const std::string& colors : {event.EventSkin, "deep" + event.EventSkin}) {
        if (!Engine::Styles::Instance().HasBoxStyle("panel " + colors))
          Problems.push_back(fmt::format("the event {} has no colours {}", id, colors));
      }
    }
  }

  // Checks the images that the local server offers for download.
  void CheckDownloads() {
    // Each folder is paired with the list that names its images. The entry's key serves as the
    // owner in messages.
    for (auto [folder, list] : {std::pair("Events/", "Data/news"), std::pair("Offers/", "Data/packs")}) {
      for (auto [unusedKey, entry] : Json::Parse(world.Assets.Read(list, ".json"), list))
        RequireDownload(folder, entry["image"].RawText(), entry["key"].Text());
    }
    for (const auto& [id, event] : data->LiveOpsEvents) {
      RequireDownload("LiveOpsEvents/", event.EventSkin, "the event " + id);
      RequireDownload("LiveOpsEvents/", event.Icon, "the event " + id);
    }
  }

private:
  // Checks that the region has a position for each of its missions.
  void CheckRegion(int league, int tier, const std::string& map) {
    Ref<Engine::Object> region = world.Templates.Load(Paths::MapLeaguesDir + map);
    if (!region) {
      Problems.push_back("the region " + map + " doesn't exist");
      return;
    }
    auto& controller = *region->Get<Map::MapRegionController>();
    // These count the positions that are still free. Camps have their own positions, and all other
    // mission types share the pins.
    size_t freePins = controller.PvpSlotsRoot->Children().size();
    size_t freeCamps = controller.PveSlotsRoot->Children().size();
    for (const Db::Mission* mission : data->Utils.GetSortedMissions(league)) {
      if (mission->Tier != tier) continue;
      // This must be a reference, so that the decrement below reaches the chosen counter. With 3
      // pins and 4 such missions, the first three bring it to 0 and the fourth is reported.
      // Testing for 0 first keeps the unsigned counter from wrapping around.
      size_t& remaining = mission->MissionType == Db::MissionTypes::MapCamp ? freeCamps : freePins;
      if (remaining == 0)
        Problems.push_back(fmt::format("the mission {} has no position in the region {}", mission->Id, map));
      else remaining--;
    }
  }
  void RequireImage(const std::string& path, const std::string& owner) {
    if (!world.Assets.Load<const Engine::Sprite>(path)) Problems.push_back(owner + " has no image " + path);
  }
  // A missing prototype and a prototype without a visual give different messages. The second test
  // is only reached if the prototype was loaded.
  void RequireBody(const std::string& path, const std::string& owner) {
    Ref<Engine::Object> prototype = world.Templates.Load(path);
    if (!prototype) Problems.push_back(owner + " has no " + path);
    else if (!prototype->Get<Vis::Prototype>()->GetBattleVisual(1)) Problems.push_back(owner + " has no body");
  }
  void RequireDownload(const std::string& folder, std::string_view name, const std::string& owner) {
    static const auto downloads = std::filesystem::path(Engine::ProgramFolder()) / "downloads";
    // An empty name means that the entry has no image to download, which is not a problem.
    if (name.empty()) return;
    std::string file = folder + Res::LocalizedDataDownloader::GetLocalizedName(name, "default");
    // Downloads are looked up on the disk next to the program, not through the world's assets like
    // the other images.
    if (!std::filesystem::exists(downloads / file)) Problems.push_back(owner + " has no image " + file);
  }

  Engine::World& world;
  std::unique_ptr<const Db::Data> data;
};

}  // namespace

std::vector<std::string> CheckContent(Engine::World& world) {
  // The checks don't use each other's results, so their order only decides the order of the
  // messages. A new check has to be called here to take part.
  ContentCheck check(world);
  check.CheckCards();
  check.CheckBossIntros();
  check.CheckPerks();
  check.CheckWardrobe();
  check.CheckListedSprites();
  check.CheckQuests();
  check.CheckLanguages();
  check.CheckMap();
  check.CheckPacks();
  check.CheckEvents();
  check.CheckDownloads();
  return check.Problems;
}
