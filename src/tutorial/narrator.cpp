#include "tutorial/narrator.h"

#include <utility>

#include "engine/canvas/canvas.h"
#include "engine/core/coroutine.h"
#include "engine/core/world.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Tut {

// Makes Wick smaller during a battle, so that she doesn't hide the player's summoner. The bubble's long tail leads past
// the summoner to her; with the short one, the summoner would seem to speak.
void NarratorView::StepAside() {
  const std::string& scene = Engine::World::Current().SceneName;
  if (scene != Ui::KvUiConfig::Scene::Game && scene != Ui::KvUiConfig::Scene::GameRandomDeck) return;
  if (Game().WindowManager->IsOpen(Ui::KvUiConfig::Window::PostBattleWindow())) return;  // The battle is over.
  Wick->SetLocalScale(0.56F);
  Bubble->Get<Engine::Rectangle>()->SetAnchoredPosition({360, 540});
  Tail->SetActive(false);
  LongTail->SetActive(true);
}

void NarratorView::Init(NaratorType type, NaratorEmotion emotion, const std::string& text, bool tapToContinue) {
  // Mirror the whole panel, and then its labels once more, so that the text stays readable.
  Vector3 turn{type == NaratorType::UP_RIGHT ? -1.0F : 1.0F, 1, 1};
  MainPanel->SetLocalScale(turn);
  for (const Ref<Engine::Label>& words : MainPanel->FindAllInChildren<Engine::Label>(Engine::Include::Inactive))
    words->Owner()->SetLocalScale(turn);
  size_t end = text.find('\n');
  bool hasOrder = end != text.npos;
  LblOrder->Owner()->SetActive(hasOrder);
  LblOrder->SetText(hasOrder ? text.substr(0, end) : "");
  Text->SetText(hasOrder ? text.substr(end + 1) : text);
  constexpr size_t points = 5;  // The index of the image in which Wick points at what to do.
  size_t shown =
      emotion == NaratorEmotion::NEUTRAL && !tapToContinue && Emotions.size() > points ? points : size_t(emotion);
  for (size_t i = 0; i < Emotions.size(); i++) Emotions[i]->SetActive(i == shown);
  LblTapToContinue->Owner()->SetActive(tapToContinue);
}

void NarratorView::OnOpen() {
  MakeFullscreen();
  StepAside();
  if (Ref<Engine::Canvas> canvas = Get<Engine::Canvas>()) canvas->OverridesOrder = true;
  if (Ref<Lib::Snd::SoundManager> sounds = Game().SoundManager) sounds->PlaySfx("NarratorIn");
}

void NarratorController::Init(const std::any& param) {
  auto& view = static_cast<NarratorView&>(*View);
  view.Button->Clicked.Clear();
  const auto* given = std::any_cast<Param>(&param);
  if (!given) return;
  shown = *given;
  view.Init(shown.Type, shown.Emotion, shown.Text, shown.TapToContinue);
  view.Veil->SetActive(shown.UseOkButton && shown.HasVeil);
  Ref<Engine::IgnoreTouches> ignores = Get<Engine::IgnoreTouches>();
  if (!shown.UseOkButton && !ignores) Owner()->Add<Engine::IgnoreTouches>();
  if (shown.UseOkButton && ignores) ignores->DestroyNow();
  if (shown.UseOkButton) view.Button->Clicked.Add<&NarratorController::OnTap>(this);
}

// OkAction is cleared before it is called, because it may show the next text and set a new OkAction.
void NarratorController::OnTap() {
  std::function<void()> next = std::exchange(shown.OkAction, nullptr);
  if (shown.CloseWindow) Context->WindowManager->CloseWindow(Name());
  if (next) next();
}

}  // namespace App::Tut
