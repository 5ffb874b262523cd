#include "ui/actions.h"

#include <utility>

#include "engine/core/coroutine.h"
#include "engine/core/input.h"
#include "res/sound_manager.h"

namespace Lib::Ui::Action {

void ActionBase::OnEventReceived(const Evt::Event& event) {
  if (event.Type == Type && event.Param == Param) Run();
}

void ActionBase::Run() {
  if (Delay > 0) Engine::CallLater(this, Delay, [this] { RunNow(); });
  else RunNow();
}

void ActionBase::RunNow() {
  OnRunAction();
  OnRun();
}

void ActionAnim::OnRun() {
  Animation->Owner()->SetActive(true);
  Animation->Play();
  isStarted = true;
}

void ActionAnim::Frame() {
  if (!isStarted || Animation->IsPlaying()) return;
  isStarted = false;
  Evt::Event{Evt::Types::ActionFinished, Name}.Send();
  if (DestroyAfterFinish) Destroy();
}

void ActionEnabler::OnRun() {
  for (const Ref<Engine::Object>& object : GameObjects) {
    if (object) object->SetActive(Enable);
  }
  Evt::Event{Evt::Types::ActionFinished, Name}.Send();
}

void ActionSound::OnRun() {
  if (Clip) Snd::SoundManager::Current()->PlaySfx(Clip);
  else if (!ClipName.empty()) Snd::SoundManager::Current()->PlaySfx(ClipName);
}

// Selects the sound for an event. Windows that close by themselves are silent, unless `Sounds` contains a sound for
// that particular window.
void EventSounds::OnEventReceived(const Evt::Event& event) {
  bool isUserInput = Engine::Input.WasReleased() || !Engine::Input.KeyEvents().empty();
  const auto& sounds = std::as_const(Sounds);
  const std::string* sound = sounds.Find(event.Describe());
  bool isClosingByItself = event.Type == Evt::Types::WindowClose && !isUserInput;
  if (!sound && !isClosingByItself) sound = sounds.Find(NameOf(event.Type));
  // If several events occur in the same frame, the sound that comes last in `Sounds` wins. The addresses can be
  // compared because `Sounds` stores its entries in order.
  if (sound && (!nextSound || sound > nextSound)) nextSound = sound;
}

void EventSounds::LateFrame() {
  const std::string* sound = std::exchange(nextSound, nullptr);
  Ref<Snd::SoundManager> sounds = Snd::SoundManager::Current();
  if (sound && !sound->empty() && !sounds->HasPlayedThisFrame()) sounds->PlaySfx(*sound);
}

}  // namespace Lib::Ui::Action
