#include "content_check.h"

#include <fmt/format.h>

#include <filesystem>
#include <set>

#include "data/data.h"
#include "engine/draw/texture.h"
#include "figure/paths.h"
#include "figure/prototype.h"
#include "map/region.h"
#include "res/data_downloader.h"

using namespace App;

namespace {

class PictureCheck {
public:
  explicit PictureCheck(Engine::World& world)
      : world(world), data(Db::JSONDataFactory().Create(world.Assets.Read("Data/gamedb", ".json"))) {}

  std::vector<std::string> Problems;

  void CheckCards() {
    for (const auto& [id, perk] : data->Perks) {
      if (perk.ShowInGUI) WantPicture(Paths::PerkIconsPath + perk.Icon, "the perk " + id);
    }
    for (const auto& [id, card] : data->Units) {
      if (card.InTheGame) WantPicture(fmt::format("{}img_{}_1", Paths::CardPortraitSpriteDir, id), "the card " + id);
      if (card.UnitType != "Spell") WantBody(Paths::UnitPrototypeDir + id, "the card " + id);
    }
    for (const auto& [id, summoner] : data->EnemySummoners) {
      WantPicture(Paths::ProfileSpriteDir + id, "the summoner " + id);
      WantBody(Paths::CharacterPrototypeDir + id, "the summoner " + id);
    }
  }

  void CheckQuests() {
    for (const auto& [id, quest] : data->Quests) {
      if (!quest.QuestIcon.empty()) WantPicture("Sprites/Quests/" + quest.QuestIcon, "the quest " + id);
    }
  }

  void CheckLanguages() {
    constexpr std::string_view texts = "texts/";
    std::set<std::string> languages;
    for (const std::string& path : world.Assets.List(texts, ".json"))
      languages.insert(path.substr(texts.size(), path.find('/', texts.size()) - texts.size()));
    for (const std::string& language : languages)
      WantPicture(std::string(Paths::LanguageFlagsPath) + "flag_" + language, "the language " + language);
  }

  void CheckMap() {
    for (size_t league = 0; league < data->MapProgress.size(); league++) {
      for (size_t tier = 0; tier < data->MapProgress[league].size(); tier++) {
        const std::string& map = data->MapProgress[league][tier].MapId;
        Ref<Engine::Object> region = world.Templates.Load(Paths::MapLeaguesDir + map);
        if (!region) {
          Problems.push_back("there is no region " + map);
          continue;
        }
        auto& places = *region->Get<Map::MapRegionController>();
        size_t onPath = places.PvpSlotsRoot->Children().size(), camps = places.PveSlotsRoot->Children().size();
        for (const Db::Mission* mission : data->Utils.GetSortedMissions(static_cast<int>(league) + 1)) {
          if (mission->Tier != static_cast<int>(tier) + 1) continue;
          size_t& left = mission->MissionType == Db::MissionTypes::MapCamp ? camps : onPath;
          if (left == 0) Problems.push_back(fmt::format("the mission {} has no place on the map {}", mission->Id, map));
          else left--;
        }
      }
    }
  }

  // The local server gives these away.
  void CheckDownloads() {
    for (auto [folder, list] : {std::pair("Events/", "Data/news"), std::pair("Offers/", "Data/packs")}) {
      for (auto [none, one] : Json::Parse(world.Assets.Read(list, ".json"), list))
        WantDownload(folder, one["image"].RawText(), one["key"].Text());
    }
    for (const auto& [id, event] : data->LiveOpsEvents) {
      WantDownload("LiveOpsEvents/", event.EventSkin, "the event " + id);
      WantDownload("LiveOpsEvents/", event.Icon, "the event " + id);
    }
  }

private:
  void WantPicture(const std::string& path, const std::string& whose) {
    if (!world.Assets.Load<const Engine::Sprite>(path)) Problems.push_back(whose + " has no picture " + path);
  }
  void WantBody(const std::string& path, const std::string& whose) {
    Ref<Engine::Object> prototype = world.Templates.Load(path);
    if (!prototype) Problems.push_back(whose + " has no " + path);
    else if (!prototype->Get<Vis::Prototype>()->GetBattleVisual(1)) Problems.push_back(whose + " has no body");
  }
  void WantDownload(const std::string& folder, std::string_view name, const std::string& whose) {
    static const auto downloads = std::filesystem::path(BUILT_CONTENT_DIR).parent_path() / "downloads";
    if (name.empty()) return;
    std::string file = folder + Res::LocalizedDataDownloader::GetLocalizedName(name, "default");
    if (!std::filesystem::exists(downloads / file)) Problems.push_back(whose + " has no picture " + file);
  }

  Engine::World& world;
  std::unique_ptr<const Db::Data> data;
};

}  // namespace

std::vector<std::string> CheckPictures(Engine::World& world) {
  PictureCheck check(world);
  check.CheckCards();
  check.CheckQuests();
  check.CheckLanguages();
  check.CheckMap();
  check.CheckDownloads();
  return check.Problems;
}
