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

// Makes the narrator (Wick) smaller during a battle, so that she doesn't hide the player's summoner. The speech
// bubble's long tail leads past the summoner to the narrator; with the short one, the summoner would seem to be
// speaking.
void NarratorView::MakeRoomInBattle() {
  const std::string& scene = Engine::World::Current().SceneName;
  if (scene != Ui::KvUiConfig::Scene::Game && scene != Ui::KvUiConfig::Scene::GameRandomDeck) return;
  if (Game().WindowManager->IsOpen(Ui::KvUiConfig::Window::PostBattleWindow())) return;  // The battle is over.
  Wick->SetLocalScale(0.56F);
  Bubble->Get<Engine::Rectangle>()->SetAnchoredPosition({360, 540});
  Tail->SetActive(false);
  LongTail->SetActive(true);
}

void NarratorView::Init(NaratorType type, NaratorEmotion emotion, const std::string& text, bool tapToContinue) {
  // Mirror the whole panel, and mirror its labels back, so that the text stays readable.
  Vector3 mirrored{type == NaratorType::UP_RIGHT ? -1.0F : 1.0F, 1, 1};
  MainPanel->SetLocalScale(mirrored);
  for (const Ref<Engine::Label>& label : MainPanel->FindAllInChildren<Engine::Label>(Engine::Include::Inactive))
    label->Owner()->SetLocalScale(mirrored);
  // The first line of a multi-line text is an instruction, such as "Tap the lightning!". It has its own label,
  // LblOrder.
  size_t firstLineEnd = text.find('\n');
  bool hasOrder = firstLineEnd != text.npos;
  LblOrder->Owner()->SetActive(hasOrder);
  LblOrder->SetText(hasOrder ? text.substr(0, firstLineEnd) : "");
  Text->SetText(hasOrder ? text.substr(firstLineEnd + 1) : text);
  constexpr size_t pointingImage = 5;  // The index of the image that shows the narrator pointing at what to do.
  bool isPointing = emotion == NaratorEmotion::NEUTRAL && !tapToContinue && Emotions.size() > pointingImage;
  size_t imageIndex = isPointing ? pointingImage : size_t(emotion);
  for (size_t i = 0; i < Emotions.size(); i++) Emotions[i]->SetActive(i == imageIndex);
  LblTapToContinue->Owner()->SetActive(tapToContinue);
}

void NarratorView::OnOpen() {
  MakeFullscreen();
  MakeRoomInBattle();
  if (Ref<Engine::Canvas> canvas = Get<Engine::Canvas>()) canvas->OverridesOrder = true;
  if (Ref<Lib::Snd::SoundManager> sounds = Game().SoundManager) sounds->PlaySfx("NarratorIn");
}

void NarratorController::Init(const std::any& param) {
  auto& view = static_cast<NarratorView&>(*View);
  view.Button->Clicked.Clear();
  const auto* newParams = std::any_cast<Param>(&param);
  if (!newParams) return;
  params = *newParams;
  view.Init(params.Type, params.Emotion, params.Text, params.TapToContinue);
  view.Veil->SetActive(params.UseOkButton && params.HasVeil);
  // Without the button, the player can act while the narrator is speaking, so touches have to pass through the window.
  Ref<Engine::IgnoreTouches> ignoreTouches = Get<Engine::IgnoreTouches>();
  if (!params.UseOkButton && !ignoreTouches) Owner()->Add<Engine::IgnoreTouches>();
  if (params.UseOkButton && ignoreTouches) ignoreTouches->DestroyNow();
  if (params.UseOkButton) view.Button->Clicked.Add<&NarratorController::OnTap>(this);
}

// OkAction is cleared before it is called, because it may show the next text and set a new OkAction.
void NarratorController::OnTap() {
  std::function<void()> okAction = std::exchange(params.OkAction, nullptr);
  if (params.CloseWindow) Context->WindowManager->CloseWindow(Name());
  if (okAction) okAction();
}

}  // namespace App::Tut
