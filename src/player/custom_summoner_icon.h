#pragma once

#include <string>
#include <string_view>

#include "engine/canvas/image.h"
#include "figure/customisation.h"
#include "res/async_resource_factory.h"

namespace App::Ui {

// A summoner's head and shoulders in layers, so that every look fits together. On the two portrait templates.
class CustomSummonerIcon final : public Engine::Component, public SummonerIcon {
public:
  using Options = Vis::CustomOptions;

  bool IsPlayerIcon = false;  // What isn't chosen is then as on the player, else as on their opponents.
  Ref<Engine::Image> ImgHair, ImgHat, ImgBeard, ImgFringe, ImgPonytail;  // A man has a beard, a woman the last two.
  Ref<Engine::Image> ImgHead, ImgNeck, ImgBra;                           // Of the skin's colour.
  Ref<Vis::SkinColorsDef> Colors;
  FIELDS(ImgHair, ImgHat, ImgBeard, ImgFringe, ImgPonytail, ImgHead, ImgNeck, ImgBra, Colors)

  void Init(const std::string& bodyId, bool isPlayer) override;
  void Refresh(const std::string& bodyId);  // As the player is dressed.
  void Refresh(const std::string& bodyId, const Options& options);

private:
  using Custom = Vis::SummonerCustomGroup::SummonerCustoms;
  void ApplyOption(const std::string& category, const std::string& wanted, const std::string& usual);
  void SetImage(std::string_view category, const Custom* option, const Ref<Engine::Object>& group);
  void SetSkinColor(std::string_view name);

  Options requested;          // Of each category, what was asked for last.
  bool isHairHidden = false;  // The hat.
};

}  // namespace App::Ui
