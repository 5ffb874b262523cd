#pragma once

#include "base/ref.h"
#include "common/persistent_data.h"

namespace Engine {
class Settings;
}
namespace Lib::Res {
class ResourceManager;
class TextManager;
}  // namespace Lib::Res
namespace Lib::Snd {
class SoundManager;
}
namespace App {
class AdController;
class AppDeepLinker;
class AsyncResourceFactory;
class GameEventsController;
class IapController;
class InboxController;
class Localizator;
class NotificationManager;
class Options;
class SocialPlatformController;
}  // namespace App
namespace App::Net {
class Session;
}
namespace App::Usr {
class User;
}
namespace App::Vis {
class IUiBattleFactory;
}

namespace Lib::Ui {

class UiFactory;
class UiManager;
class WindowManager;

// The services that are available to every screen. Owned by the UI manager.
struct UiContext : Tracked {
  Ref<Res::TextManager> TextManager;
  Ref<Res::ResourceManager> ResourceManager;
  Ref<Snd::SoundManager> SoundManager;
  App::PersistentData* PersistentData = nullptr;  // Passes data to the next scene or window.
  Engine::Settings* DataSaver = nullptr;          // Settings that are stored on this device.
  Ref<App::Usr::User> User;                       // Null while no player is signed in, for example in the gallery.
  App::Net::Session* Session = nullptr;  // The connection to the server. Its Services.Shell can restart the game.
  Ref<App::AsyncResourceFactory> AsyncFactory;
  Ref<App::Localizator> Localizator;
  Ref<App::Options> GameOptions;
  Ref<App::InboxController> InboxController;
  Ref<App::AppDeepLinker> DeepLinker;
  Ref<App::IapController> IapController;
  Ref<App::GameEventsController> GameEventsController;
  Ref<App::AdController> AdController;
  Ref<App::NotificationManager> NotificationManager;
  Ref<App::SocialPlatformController> SocialPlatformController;
  Ref<App::Vis::IUiBattleFactory> UiBattleFactory;

  Ref<Ui::UiManager> UiManager;
  Ref<Ui::WindowManager> WindowManager;
  Ref<UiFactory> Factory;
};

}  // namespace Lib::Ui
