/*
 * Sets the sprites and the count of a small icon. A missing image, sprite or count label is
 * skipped, leaving what was there before.
 */
#include "cards/unit_icon.h"

namespace App::Ui {

void UnitIconController::SetIcon(Ref<const Engine::Sprite> icon, bool setNativeSize, Ref<const Engine::Sprite> iconBG) {
  if (ImgIcon && icon) {
    ImgIcon->SetSprite(icon);
    if (setNativeSize) ImgIcon->SetNativeSize();
  }
  if (ImgBg && iconBG) ImgBg->SetSprite(iconBG);
}

void UnitIconController::SetCount(int count) {
  if (!LblCount) return;
  SetCount(std::to_string(count) + "x");
  ShowCount(count > 1);
}

}  // namespace App::Ui
