#pragma once

#include "app/persistent_data.h"
#include "base/ref.h"

namespace Lib::Res {
class ResourceManager;
class TextManager;
}
namespace Lib::Snd {
class SoundManager;
}
namespace App::Usr {
class User;
}

namespace Lib::Ui {

class UiFactory;
class UiManager;
class WindowManager;

// The services that every screen gets. There is one of it, which the UI manager owns.
struct UiContext : Tracked {
  Ref<Res::TextManager> TextManager;
  Ref<Res::ResourceManager> ResourceManager;
  Ref<Snd::SoundManager> SoundManager;
  App::PersistentData* PersistentData = nullptr;  // From one scene to the next.
  Ref<App::Usr::User> User;                       // None before the boot has finished.

  Ref<Ui::UiManager> UiManager;
  Ref<Ui::WindowManager> WindowManager;
  Ref<UiFactory> Factory;
};

}  // namespace Lib::Ui
