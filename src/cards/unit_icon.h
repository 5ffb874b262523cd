#pragma once

#include "cards/stars_controller.h"
#include "engine/canvas/label.h"

namespace App::Ui {

// A small icon of a unit or an item, optionally with a count and stars.
class UnitIconController final : public Lib::Ui::Controller {
public:
  Ref<Engine::Image> ImgBg;
  Ref<Engine::Image> ImgIcon;
  Ref<Engine::Label> LblCount;
  Ref<UnitStarsController> Stars;
  FIELDS(ImgBg, ImgIcon, LblCount, Stars)

  void SetIcon(Ref<const Engine::Sprite> icon, bool setNativeSize = false, Ref<const Engine::Sprite> iconBG = nullptr);
  void SetCount(int count);  // Shows the count as "3x", or nothing for a single item.
  void SetCount(std::string_view text) { LblCount->SetText(text); }
  void SetFontColor(Color color) { LblCount->Color = color; }
  void ShowCount(bool show) { LblCount->Owner()->SetActive(show); }
  void SetStars(int stars, float starPreferredWidth = -1) { Stars->AddStars(stars, starPreferredWidth); }
};

}  // namespace App::Ui
