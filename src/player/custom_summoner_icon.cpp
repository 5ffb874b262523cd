/*
 * Assembles a portrait from image layers, using the selected item of each category or a default
 * one. Refresh picks the categories that fit the body and hands each to ApplyOption, which notes
 * the wanted item in requestedOptions and starts an asynchronous load. When a load finishes and
 * its item is still wanted, SetImage puts the sprites into the layers. Init should run before
 * Refresh, because IsPlayerIcon decides which defaults are used.
 */
#include "player/custom_summoner_icon.h"

#include <algorithm>
#include <vector>

#include "base/if_alive.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/coroutine.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

using Engine::Image, Engine::Object;
using Lib::Ui::UiManager;
using Vis::SummonerCustomGroup;

// A missing category gives an empty string, so callers handle it just like an empty name.
static std::string GetOption(const CustomSummonerIcon::Options& options, std::string_view category) {
  const std::string* option = options.Find(category);
  return option ? *option : "";
}

// Shows the first sprite of an item in a layer. Hides the layer if there is no item or sprite.
static void ShowLayer(const Ref<Image>& layer, const SummonerCustomGroup::SummonerCustoms* option) {
  // Templates differ in their layers, so a reference may be null.
  if (!layer) return;
  bool hasSprite = option && !option->Sprites.empty();
  layer->SetEnabled(hasSprite);
  layer->SetSprite(hasSprite ? option->Sprites.front() : nullptr);
  if (!hasSprite) return;
  layer->Color = option->Color;
  layer->SetNativeSize();
  // Sprites differ in size and pivot. Taking over the sprite's pivot and resetting the position
  // lines them up at a common origin.
  layer->Get<Engine::Rectangle>()->SetPivot(option->Sprites.front()->Pivot);
  layer->Owner()->SetLocalPosition({});
}

void CustomSummonerIcon::Init(const std::string& bodyId, bool isPlayer) {
  IsPlayerIcon = isPlayer;
  // For an opponent only the flag is stored. The items have to be passed to the Refresh overload
  // that takes options.
  if (isPlayer) Refresh(bodyId);
}

void CustomSummonerIcon::Refresh(const std::string& bodyId) {
  const Usr::User* player = Game().User.Get();
  // Without a user, the empty options make every category fall back to its default item.
  Refresh(bodyId, player ? player->Profile.Customization.SpriteOptions : Options());
}

void CustomSummonerIcon::Refresh(const std::string& bodyId, const Options& options) {
  bool isMan = bodyId == Db::Globals::SummonerMale;
  // For any other body, the template decides: only the template for men has a beard.
  if (!isMan && bodyId != Db::Globals::SummonerFemale) isMan = bool(ImgBeard);
  bool isEnemy = !IsPlayerIcon;
  Options defaults =
      UiHelper::GetDefaultCustoms(isMan ? Db::Globals::SummonerMale : Db::Globals::SummonerFemale, isEnemy);
  std::vector<std::string> categories = {"f_hair", "f_hat"};
  if (isMan) categories = {"hair", "hat", "beard"};
  for (const std::string& category : categories) {
    ApplyOption(category, GetOption(options, category), GetOption(defaults, category));
  }
  SetSkinColor(GetOption(options, isMan ? "skin_color" : "f_skin_color"));
}

void CustomSummonerIcon::ApplyOption(const std::string& category, const std::string& name,
                                     const std::string& defaultName) {
  std::string selectedName = name.empty() ? defaultName : name;
  // An empty name never counts as requested, so clearing a category always reaches SetImage.
  bool isAlreadyRequested = !selectedName.empty() && selectedName == GetOption(requestedOptions, category);
  if (isAlreadyRequested) return;
  // Has to be stored before loading starts, because the callback compares its item with this
  // entry.
  requestedOptions.Set(category, selectedName);
  if (selectedName.empty()) return SetImage(category, nullptr, nullptr);
  auto onLoaded = IfAlive(this, [this, category, selectedName, defaultName](Ref<Object> group) {
    // If hat A is requested and then hat B, the result for A no longer matches and is dropped,
    // even if it arrives last.
    if (!group || GetOption(requestedOptions, category) != selectedName) return;
    Ref<SummonerCustomGroup> options = group->Get<SummonerCustomGroup>();
    const Custom* option = options ? options->Find(selectedName) : nullptr;
    // If the group has neither the item nor the default, the layer keeps what it showed before.
    if (!option && options) option = options->Find(defaultName);
    if (option) SetImage(category, option, group);
  });
  Engine::Run(UiManager::Current(), Game().AsyncFactory->LoadSummonerCustoms(category, onLoaded));
}

void CustomSummonerIcon::SetImage(std::string_view category, const Custom* option, const Ref<Object>& group) {
  if (category == "beard") return ShowLayer(ImgBeard, option);
  if (category == "hair" || category == "f_hair") {
    ShowLayer(ImgHair, option);
    // Fringe and ponytail are groups nested in the hair group and list their items under the
    // hairstyle's name. Without a match, the layer is hidden.
    auto findConnectedOption = [&](const char* id) {
      Ref<Object> part = option ? group->Find(id) : nullptr;
      return part ? part->Get<SummonerCustomGroup>()->Find(option->Name) : nullptr;
    };
    if (category == "f_hair") {
      ShowLayer(ImgFringe, findConnectedOption("f_hair_fringe"));
      ShowLayer(ImgPonytail, findConnectedOption("f_hair_ponytail"));
    }
  } else {
    ShowLayer(ImgHat, option);
    // Recalculated for each hat, so taking the hat off makes this false again. A hat without a
    // "ShowHair" entry leaves the hair visible.
    isHairHidden = option && std::ranges::any_of(option->ExtraParams, [](const auto& extra) {
                     return extra.Id == "ShowHair" && !extra.Value;
                   });
  }
  // Hide the hair if the hat covers it. Hair and hat can finish loading in any order.
  for (const Ref<Image>& layer : {ImgHair, ImgPonytail}) {
    // A layer without a sprite has no item and must stay disabled. The fringe isn't in this list,
    // so it remains visible under a hat.
    if (layer) layer->SetEnabled(!isHairHidden && layer->GetSprite());
  }
}

void CustomSummonerIcon::SetSkinColor(std::string_view name) {
  if (!Colors || Colors->Colors.empty()) return;
  // An empty or unknown name selects the first colour, which is why an empty palette has to be
  // ruled out above.
  auto skinColor =
      std::ranges::find(Colors->Colors, name, [](const auto& color) { return std::string_view(color.Name); });
  Color color = skinColor == Colors->Colors.end() ? Colors->Colors.front().Color : skinColor->Color;
  for (const Ref<Image>& layer : {ImgHead, ImgNeck, ImgBra}) {
    if (layer) layer->Color = color;
  }
}

}  // namespace App::Ui
