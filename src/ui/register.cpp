#include "ui/register.h"

#include "ui/actions.h"
#include "ui/full_screen_window_closer.h"
#include "ui/main_frame.h"
#include "ui/resource_lists.h"
#include "ui/sprite_renderer_group.h"
#include "ui/ui_manager.h"

namespace Lib::Ui {

void RegisterUi(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<UiManager>("UiManager");
  classes.Add<Comp::SceneCanvas>("SceneCanvas");
  classes.Add<Comp::NetActionLoading>("NetActionLoading");
  classes.Add<Comp::WindowBackground>("WindowBackground");
  classes.Add<Comp::TransitionBackground>("TransitionBackground");
  classes.Add<ResourceLists>("ResourceLists");

  classes.Add<Window>("Window");
  classes.Add<WindowController>("WindowController");
  classes.Add<UiSceneView>("UiSceneView");
  classes.Add<UiSceneController>("UiSceneController");
  classes.Add<SpriteRendererGroup>("SpriteRendererGroup");

  classes.Add<Comp::CButton>("Button");
  classes.Add<Comp::CBackButton>("BackButton");
  classes.Add<Action::ActionAnim>("ActionAnim");
  classes.Add<Action::ActionEnabler>("ActionEnabler");
  classes.Add<Action::ActionSound>("ActionSound");
}

}  // namespace Lib::Ui
