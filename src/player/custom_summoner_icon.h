#pragma once

#include <string>
#include <string_view>

#include "engine/canvas/image.h"
#include "figure/customisation.h"
#include "res/async_resource_factory.h"

namespace App::Ui {

// A summoner's portrait. Made up of layers, so that any hat can be combined with any hairstyle. Used by the portrait
// templates of the two customisable summoners.
class CustomSummonerIcon final : public Engine::Component, public SummonerIcon {
public:
  using Options = Vis::CustomOptions;

  // True for the player's portrait, false for an opponent's. The two have different default items, which are shown in
  // categories without a selected item.
  bool IsPlayerIcon = false;
  // Men have ImgBeard, women have ImgFringe and ImgPonytail.
  Ref<Engine::Image> ImgHair, ImgHat, ImgBeard, ImgFringe, ImgPonytail;
  Ref<Engine::Image> ImgHead, ImgNeck, ImgBra;  // Tinted with the skin colour.
  Ref<Vis::SkinColorsDef> Colors;
  FIELDS(ImgHair, ImgHat, ImgBeard, ImgFringe, ImgPonytail, ImgHead, ImgNeck, ImgBra, Colors)

  void Init(const std::string& bodyId, bool isPlayer) override;
  void Refresh(const std::string& bodyId);  // Shows what the player is wearing.
  void Refresh(const std::string& bodyId, const Options& options);

private:
  using Custom = Vis::SummonerCustomGroup::SummonerCustoms;
  void ApplyOption(const std::string& category, const std::string& name, const std::string& defaultName);
  void SetImage(std::string_view category, const Custom* option, const Ref<Engine::Object>& group);
  void SetSkinColor(std::string_view name);

  Options requestedOptions;   // The item last requested for each category.
  bool isHairHidden = false;  // True if the hat covers the hair.
};

}  // namespace App::Ui
