#include "ui/actions.h"

#include "engine/core/routine.h"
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

void EventSounds::OnEventReceived(const Evt::Event& event) {
  if (const std::string* sound = Sounds.Find(NameOf(event.Type))) Snd::SoundManager::Current()->PlaySfx(*sound);
}

}  // namespace Lib::Ui::Action
