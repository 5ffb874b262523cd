/*
 * Moves a view by reparenting the object that owns it.
 */
#include "ui/controller.h"

namespace Lib::Ui {

void Component::SetParent(Ref<Engine::Object> parent) { Owner()->SetParent(parent); }

}  // namespace Lib::Ui
