#include "kit/register.h"

#include "kit/closes_window.h"
#include "kit/message_windows.h"
#include "kit/quit_window.h"
#include "kit/rarity_colors.h"

namespace App::Ui {

void RegisterKit(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<ClosesWindow>("ClosesWindow");
  classes.Add<RarityColors>("RarityColors");
  classes.Add<MessageController>("MessageController");
  classes.Add<QuestionController>("QuestionController");
  classes.Add<ConfirmationController>("ConfirmationController");
  classes.Add<QuitController>("QuitController");
}

}  // namespace App::Ui
