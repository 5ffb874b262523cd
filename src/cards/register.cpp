#include "cards/register.h"

#include "cards/slot_controller.h"

namespace App {

void RegisterCards(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<Ui::CardController>("CardController");
  classes.Add<Ui::CardView>("CardView");
  classes.Add<Ui::CardCounterBar>("CardCounterBar");
  classes.Add<Ui::SlotController>("SlotController");
  classes.Add<Ui::SlotView>("SlotView");
}

}  // namespace App
