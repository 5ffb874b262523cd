/*
 * Moves a text object to the top panel of the scene canvas and animates it there until it destroys
 * itself. Height and alpha are both computed from the progress t, which runs linearly from 0 to 1.
 */
#include "ui_common/fly_up_and_fade.h"

#include <algorithm>

#include "engine/core/tween.h"
#include "engine/draw/sprite_renderer.h"
#include "ui/ui_manager.h"

namespace App::Ui {

static void SetAlpha(const Engine::Object& object, float alpha) {
  for (const auto& graphic : object.FindAllInChildren<Engine::Graphic>(Engine::Include::Inactive))
    graphic->Color.a = alpha;
  for (const auto& sprite : object.FindAllInChildren<Engine::SpriteRenderer>(Engine::Include::Inactive))
    sprite->Color.a = alpha;
}

void FlyUpAndFade::Init(const std::string& text, Vector3 worldPosition) {
  constexpr float fadeShare = 0.3f;  // The text only fades during this last part of the duration, to stay readable.
  Txt->SetText(text);
  Engine::Object& object = *Owner();
  object.SetParent(Lib::Ui::UiManager::Current()->SceneCanvas->TopPanel);
  object.SetLocalScale({1, 1, 1});
  object.SetPosition(worldPosition);
  // Read only after the object has its new parent and position, because the local height depends
  // on both.
  float startY = object.LocalPosition().y;
  Engine::Animate(this, Duration,
                  [this, startY](float t) {
                    // Opaque until t = 0.7, because the quotient is capped at 1. At t = 0.85 it is
                    // 0.15 / 0.3 = 0.5, and at the end 0.
                    SetAlpha(*Owner(), std::min((1 - t) / fadeShare, 1.f));
                    Owner()->SetLocalY(startY + Distance * t);
                  })
      ->With(Engine::Ease::Linear)
      .Then([this] { Owner()->Destroy(); });
}

}  // namespace App::Ui
